#!/usr/bin/python3
"""program_bench.py [--brief] [-k WORD]: the program as a whole, on the desktop of the journeys."""

import pathlib
import statistics
import sys
import threading

sys.path.insert(0, str(pathlib.Path(__file__).resolve().parents[3] / "tests/journeys"))
import day_journey
from harness import *
from harness.hands import Hands

BRIEF = "--brief" in sys.argv
ROUNDS, SECONDS = (1, 0.5) if BRIEF else (9, 15)
CAMERA_FRAME = 0.066


def report(what, ours, theirs, unit="ms", factor=1000):
    if not BRIEF:
        print(f"\n{what:56} {ours / theirs:8.3f} times ({ours * factor:.3f} {unit} against {theirs * factor:.3f} {unit})")


def processor_seconds(process):
    return sum(int(file.read_text().split()[0]) for file in pathlib.Path(f"/proc/{process}/task").glob("*/schedstat")) / 1e9


def megabytes(process):
    return int(re.search(r"VmRSS:\s*(\d+)", pathlib.Path(f"/proc/{process}/status").read_text())[1]) / 1024


class Program(Journey):
    def without_screen_reader(self):
        del self.environment["QT_LINUX_ACCESSIBILITY_ALWAYS_ON"], self.environment["DBUS_SESSION_BUS_ADDRESS"]

    def open(self, program, title):
        """Returns the process, and the time until its window had the keys."""
        start = time.monotonic()
        process = self.launch(program)
        while self.desktop.xdotool("getwindowfocus", "getwindowname").strip() != title:
            self.assertIsNone(process.poll())
        return process, time.monotonic() - start

    def processor_share(self, what):
        processes = self.processes("Quillon") + self.processes("LUMEXServer")
        before = sum(map(processor_seconds, processes))
        time.sleep(SECONDS)
        report(what, sum(map(processor_seconds, processes)) - before, SECONDS)

    def test_start(self):
        self.without_screen_reader()
        self.prepare_home(connectCheck=False)
        for number in range(100 if BRIEF else 5000):  # each stands under its artist and in its album
            tags = b"".join(text.encode().ljust(30, b"\0") for text in (f"Song {number}", f"Artist {number // 50}", f"Album {number // 10}"))
            sound = sound if number else self.make_tone(self.folder / "tone.mp3", 440, 0.2).read_bytes()
            (self.music / f"{number}.mp3").write_bytes(sound + b"TAG" + tags + bytes(35))
        self.launch("medialister", self.folder / "known.xml").wait()
        times = {"Quillon": [], "Bare": []}
        for _ in range(ROUNDS + 1):
            for program, title in (("Quillon", "Quillon"), ("barewindow", "Bare")):
                process, seconds = self.open(program, title)
                times[title].append(seconds)
                process.terminate()
                process.wait()
        report("start with 10000 items / a bare window", *(statistics.median(each[1:]) for each in times.values()))

    def test_rest(self):
        self.without_screen_reader()
        self.prepare_home(connectCheck=False)
        self.open("Quillon", "Quillon")
        time.sleep(SECONDS / 5)
        self.processor_share("processor, not connected / one core")

    def test_load(self):
        self.without_screen_reader()
        self.make_tone(self.music / "song.mp3", 500, 60, artist="Somebody", album="Songs")
        bare = megabytes(self.open("barewindow", "Bare")[0].pid)
        self.prepare_home()
        program = self.launch()
        self.robot.wait_for("camera on")
        self.robot.order("show ball")
        self.robot.order("hear music")
        self.robot.wait_for_tone(500)
        time.sleep(SECONDS / 5)
        self.processor_share("processor with camera, 3D view and music / one core")
        report("memory with all of that / a bare window", megabytes(program.pid), bare, "MB", 1)

    def test_key(self):
        self.start_connected()
        hands, client = Hands(self.desktop), self.second_client()

        def arrival(record):
            self.robot.wait_for(record)
            seconds = self.robot.timed_log()[self.robot.seen - 1][0]
            time.sleep(0.5)  # until it has answered
            return seconds

        def by_key(is_down):
            start = time.time()
            hands.key("Up", is_down)
            return start

        def by_client(_):
            print(file=client.stdin)
            return float(client.stdout.readline())

        times = {(ask, record): [] for record in ("walk", "stop") for ask in (by_key, by_client)}
        for _ in range(ROUNDS):
            for ask in (by_key, by_client):
                for record in ("walk", "stop"):
                    start = ask(record == "walk")
                    times[ask, record].append(arrival(record) - start)
        for record in ("walk", "stop"):
            report(f"key until the {record} reaches the robot / link client alone",
                   *(statistics.median(times[ask, record]) for ask in (by_key, by_client)))


@unittest.skipIf(BRIEF, "it is a journey")
class Stall(day_journey.Day):
    """The window is asked for its state all day long, which its one thread has to answer."""

    def step(self, action):
        longest, has_ended = 0, threading.Event()

        def ask():
            nonlocal longest
            while not has_ended.wait(0.005):
                start = time.monotonic()
                if self.main.showing:
                    longest = max(longest, time.monotonic() - start)
        asker = threading.Thread(target=ask)
        asker.start()
        try:
            action()
        finally:
            has_ended.set()
            asker.join()
        report(f"longest stall: {action.__name__.replace('_', ' ')} / a frame", longest, CAMERA_FRAME)


unittest.main(argv=[word for word in sys.argv if word != "--brief"], warnings="ignore")
