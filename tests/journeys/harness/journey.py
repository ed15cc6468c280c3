import os
import pathlib
import re
import shutil
import signal
import subprocess
import sys
import tempfile
import time
import unittest

from .desktop import Desktop, spawn
from .robot import PASSWORD, USER, Robot
from .waiting import wait_until

SOURCES = pathlib.Path(__file__).resolve().parents[3]
BIN = pathlib.Path(os.environ.get("QUILLON_BIN", SOURCES / "build/release/bin")).resolve()
LOCALES = {"default": "en_US.UTF-8", "Japan": "ja_JP.UTF-8"}

# Where the things are that most journeys need.
MAIN = "WinMain1"
ROBOT_VIEW, MEDIA_VIEW, DIARY_VIEW = (f"{MAIN} #{name}" for name in ("robotView", "mediaView", "diaryView"))
MINIMIZE, CLOSE, LOGO, SETTINGS, HELP = (
    f"{MAIN} #{name}" for name in ("minimize", "close", "logo", "settings", "help"))
ROBOT_SOUND, CONNECT, DRIVE, STATION, BATTERY, FREE = (
    f"{MAIN} #{name}" for name in ("robotSound", "connect", "drive", "station", "battery", "free"))
STATUS, TITLE = "InfoPanel1 InfoWnd1", "SoundPanel1 InfoWnd1"
PLAY, PREVIOUS, STOP, NEXT, RECORD, REPEAT = (
    f"SoundPanel1 #{name}" for name in ("play", "previous", "stop", "next", "record", "repeat"))
CAMERA, PHOTO, ALBUM, FILM = "KovaCameraWnd1", "NeckPanel1 #photo", "NeckPanel1 #album", "NeckPanel1 #film"
CHAT_TAB, CHAT_BOX = "ActionCtrlPanel1 #chatTab", "ChatPanel1 #box"
MESSAGE = "MessageBox"

WITH_A_PAST = {"options": []}  # of a robot: six weeks of diary


def read_quietly(path):
    try:
        return path.read_bytes()
    except OSError:
        return b""


class Journey(unittest.TestCase):
    """Each story has an empty home, a session and a robot of its own."""

    desktop = None
    language = os.environ.get("JOURNEY_LANGUAGE", "default")
    robot_options = {}  # for `Robot`

    def setUp(self):
        Journey.desktop = Journey.desktop or Desktop()
        self.folder = pathlib.Path(tempfile.mkdtemp(prefix="quillon-journey-"))
        self.addCleanup(shutil.rmtree, self.folder, ignore_errors=True)
        self.addCleanup(self._end_programs)
        self.user, self.home, self.session = (self.folder / name for name in ("user", "home", "session"))
        self.music, self.opened = self.user / "Music", self.folder / "opened"
        for folder in (self.music, self.home, self.session, self.folder / "bin"):
            folder.mkdir(mode=0o700, parents=True)
        opener = self.folder / "bin/xdg-open"  # notes each argument in a line of `opened`
        opener.write_text(f"#!/bin/sh\nprintf '%s\\n' \"$@\" >> '{self.opened}'\n")
        opener.chmod(0o755)

        self.robots, self.program = [], None
        self.zone = f"NOON{time.gmtime().tm_hour - 12:+d}"
        os.environ["TZ"] = self.zone  # the journey's own clock reads the same
        time.tzset()
        self.robot = self.add_robot(**self.robot_options)
        self.environment = {
            **self.desktop.environment, **{name: value for name, value in os.environ.items() if name.endswith("SAN_OPTIONS")},
            "PATH": f"{opener.parent}:{os.environ['PATH']}", "HOME": str(self.user), "TZ": self.zone,
            "XDG_CONFIG_HOME": str(self.user / ".config"), "XDG_DATA_HOME": str(self.user / ".local/share"),
            "XDG_CACHE_HOME": self.desktop.folder + "/cache", "LANG": LOCALES[self.language], "LC_CTYPE": "C.UTF-8",
            "QUILLON_HOME": str(self.home), "QUILLON_SESSION": str(self.session), "QUILLON_SEARCH_FROM": "127.0.0.1",
            "QUILLON_ROBOT_WEB_PORT": str(self.robot.web_port), "QUILLON_LOG": os.environ.get("QUILLON_LOG", ""),
            "SDL_AUDIODRIVER": "dummy"}

    def add_robot(self, **options):
        """A new one, unless its options say otherwise: the window that shows while a diary is fetched covers others."""
        options.setdefault("options", ["--start-day", time.strftime("%Y%m%d")])
        port = self.robots[0].web_port if self.robots else 0
        self.robots.append(Robot(BIN / "standin", self.folder / f"robot{len(self.robots)}", web_port=port, **options))
        self.addCleanup(self.robots[-1].close)
        return self.robots[-1]

    # --- the program ---

    def prepare_home(self, password=PASSWORD, **settings):
        """As after a first start with `self.robot`. Numbers of the data file can be set by the ends of their
        names, as `saved()` gives them."""
        subprocess.run([BIN / "preparehome", self.robot.address, USER, password], env=self.environment, check=True)
        if settings:
            self._data_file(*(f"*.{name}={int(value)}" for name, value in settings.items()))

    def saved(self):
        """Every field of the data file, by its name."""
        return dict(line.partition(" = ")[::2] for line in self._data_file().splitlines())

    def _data_file(self, *changes):
        return subprocess.run([sys.executable, "-B", SOURCES / "tests/player/datafile/quillon_dat.py",
                               self.home / "Quillon.dat", *changes], check=True, capture_output=True, text=True).stdout

    def launch(self, program="Quillon", *arguments, before=(), **options):
        """Any of our programs in this story's session; `before` stands in front of the command."""
        return spawn([*before, BIN / program, *arguments], env=self.environment, **options)

    def start(self, **options):
        """Returns when the main window shows, and it or one of its dialogs has the keys."""
        self.program = self.launch(**options)
        self.main = self.find(MAIN)
        wait_until(lambda: any(window.owner == self.main.owner and window.active for window in self.desktop.children()),
                   "the program to get the keys")

    def start_connected(self, **settings):
        """Returns under remote control, with the camera running and the keys at the main window."""
        if not (self.home / "Quillon.dat").exists():
            self.prepare_home(**settings)
        self.start()
        self.wait_connected()

    def wait_connected(self):
        self.find(CAMERA)
        self.find(DRIVE).wait(checked=True)
        self.main.wait(enabled=True, active=True)

    def close(self):
        """By its button; it has to end well."""
        self.find(CLOSE).click()
        self.wait_for_exit()

    def wait_for_exit(self, code=0):
        wait_until(lambda: self.program.poll() is not None, "the program to end")
        self.assertEqual(self.program.returncode, code)
        self.program = None

    def processes(self, name=None):
        """The ids of all that run with this story's home."""
        return [int(process.name) for process in pathlib.Path("/proc").glob("[0-9]*")
                if f"QUILLON_HOME={self.home}\0".encode() in read_quietly(process / "environ")
                and name in (None, read_quietly(process / "comm").decode().strip())]

    def _end_programs(self):
        self.desktop.xdotool("keyup", "Up", "Down", "Left", "Right", "alt", "ctrl", "shift", "mouseup", 1)

        def are_gone():
            left = self.processes()
            for process in left:
                try:
                    os.kill(process, signal.SIGKILL)
                except ProcessLookupError:
                    pass
            return not left
        wait_until(are_gone, "the programs to end")

    def _callTestMethod(self, method):
        try:
            method()
            self.assertIn(self.program and self.program.poll(), (None, 0), "the program has died")
        except unittest.SkipTest:
            raise
        except Exception:
            picture = self.shot(self.id().partition(".")[2])
            picture.with_suffix(".txt").write_text(self.desktop.tree())
            print(f"\nThe screen and its controls: {picture}, .txt", file=sys.stderr)
            raise

    def note_second_try(self, why):
        """./test shows these lines even when all has passed: one that comes often points to a fault."""
        print(f"\nSecond try: {self.id().partition('.')[2]}: {why}", flush=True)

    # --- the screen ---

    def find(self, path, text=None):
        return self.desktop.find(path, text)

    def look_for(self, path, text=None):
        return self.desktop.look_for(path, text)

    def wait_gone(self, path):
        wait_until(lambda: not self.look_for(path), f"{path} to go")

    def key(self, *keys):
        self.desktop.key(*keys)

    def answer(self, text, button="ok"):
        """Waits for a message box with this text, and presses the button of that name."""
        self.find(MESSAGE, text)
        self.find(MESSAGE).wait(active=True).find(f"#{button}").click()
        self.wait_gone(MESSAGE)

    def say(self, sentence):
        self.main.wait(enabled=True)
        self.find(CHAT_TAB).click()
        self.find(CHAT_BOX).type(sentence)
        self.key("Return")

    def choose_file(self, path):
        """In the file or folder dialog that is opening."""
        def name_box():
            return next((each for window in self.desktop.children() if window.active and not window.key
                         for each in window.descendants() if each.focused and each.role == "text"), None)
        box = wait_until(name_box, "a file dialog")
        self.key("ctrl+a")
        self.desktop.type(str(path))
        box.wait_text(str(path))
        self.key("Return")
        box.wait(showing=False)

    def other_program(self, *offers):
        """A window that takes the focus; these files, or this link, can be dragged from it."""
        others = [window.owner for window in self.desktop.children()]
        self.launch("dragsource", *offers)
        return wait_until(lambda: next((window for window in self.desktop.children()
                                        if window.owner not in others and window.active), None), "the other program")

    def second_client(self):
        """Another program at the same robot; secondclient.cpp says what it does."""
        client = self.launch("secondclient", self.robot.address, USER, PASSWORD,
                             stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True, bufsize=1)
        self.assertEqual(client.stdout.readline(), "connected\n")
        return client

    def drop(self, point, *offers):
        """From another program. That gives up a drag which is let go before the target has answered."""
        source = self.other_program(*offers)
        self.desktop.xdotool("mousemove", *source.point(), "mousedown", 1)

        def is_welcome():
            self.desktop.xdotool("mousemove", point[0] + 1, point[1], "mousemove", *point)
            return source.name == "Welcome"
        wait_until(is_welcome, "the drop to be welcome")
        self.desktop.xdotool("mouseup", 1)

    def show_tray(self):
        """Before the program starts. Returns the point at which its icon will lie, behind the link server's."""
        self.tray = self.desktop.start("trayer", "--edge", "bottom", "--align", "left", "--widthtype", "pixel", "--width", 60)
        self.addCleanup(self.tray.kill)
        wait_until(lambda: self.desktop.xdotool("search", "--onlyvisible", "--class", "trayer"), "the tray")
        return 36, self.desktop.picture().height - 12

    def text(self, number):
        """Of the language that the story runs in."""
        for file in (SOURCES / "resources/language" / self.language / "texts").glob("*.txt"):
            if found := re.search(rf"^{number} = (.*)$", file.read_text(), re.MULTILINE):
                return found[1].replace("\\n", "\n")
        raise KeyError(number)

    def shot(self, name):
        path = BIN.parent / "journeys" / f"{name}.png"
        path.parent.mkdir(exist_ok=True)
        self.desktop.picture().save(path)
        return path

    # --- things to play with ---

    @staticmethod
    def make_tone(path, hertz, seconds, **tags):
        path.parent.mkdir(parents=True, exist_ok=True)
        metadata = [word for name, value in tags.items() for word in ("-metadata", f"{name}={value}")]
        subprocess.run(["ffmpeg", "-v", "error", "-nostdin", "-f", "lavfi", "-i", f"sine={hertz}:d={seconds}",
                        "-af", "volume=4", *metadata, path], check=True)
        return path


def main():
    unittest.main(warnings="ignore")
