"""The stand-in as a process: orders go to its input, and its log says what it received."""

import array
import re
import subprocess

from .desktop import spawn
from .waiting import wait_until

USER, PASSWORD = "owner", "biscuit"


class Robot:
    def __init__(self, program, folder, name="KOVA", web_port=0, pace=3, answers_search=False, options=()):
        folder.mkdir()
        self.log_file, self.speaker_file, output = folder / "log", folder / "speaker.wav", folder / "output"
        with open(output, "w") as file:
            self.process = spawn([program, "--address", "any", "--web-port", web_port, "--name", name, "--user", USER,
                                  "--password", PASSWORD, "--pace", pace, "--search", "yes" if answers_search else "no",
                                  "--log", self.log_file, "--speaker-file", self.speaker_file, *options],
                                 stdin=subprocess.PIPE, stdout=file, text=True)
        place = wait_until(lambda: re.search(r"http://([\d.]+):(\d+)/", output.read_text()), "the robot to start")
        self.address, self.web_port = place[1], int(place[2])
        self.seen = 0  # lines that `wait_for` has passed

    def close(self):
        self.process.kill()
        self.process.wait()
        self.process.stdin.close()

    def timed_log(self):
        lines = self.log_file.read_text().split("\n")[:-1] if self.log_file.exists() else []
        return [(float(time), line) for time, _, line in (line.partition(" ") for line in lines)]

    def log(self, pattern="", since=0):
        """The lines that begin with the regular expression."""
        return [line for _, line in self.timed_log()[since:] if re.match(pattern, line)]

    def mark(self):
        """`wait_for` looks only at what comes from now on. Returns the place, for `log(since=)`."""
        self.seen = len(self.timed_log())
        return self.seen

    def wait_for(self, pattern, **options):
        """The next line that begins so, behind the one that was waited for last."""
        def look():
            lines = self.log()
            return next(((i, lines[i]) for i in range(self.seen, len(lines)) if re.match(pattern, lines[i])), None)
        index, line = wait_until(look, lambda: f"the robot to log {pattern!r}; it has {self.log(since=self.seen)[-30:]}", **options)
        self.seen = index + 1
        return line

    def order(self, line):
        """Returns when it has been carried out."""
        since = len(self.timed_log())
        self.process.stdin.write(line + "\n")
        self.process.stdin.flush()
        answer = wait_until(lambda: self.log("(wrong )?order ", since), f"the order {line!r}")
        assert answer[0].startswith("order"), answer

    def state(self):
        """Place, head and volume, by the names of the order "state"."""
        self.order("state")
        return dict(re.findall(r"(\w+)=(\S+)", self.log("state ")[-1]))

    def heard(self):
        """Rate and first channel (-1 to 1) of what its speaker was sent since the format last changed."""
        data = self.speaker_file.read_bytes() if self.speaker_file.exists() else b""
        if len(data) <= 44:
            return 0, []
        channels, rate, bits = data[22], int.from_bytes(data[24:28], "little"), data[34]
        if bits == 8:
            return rate, [(sample - 128) / 128 for sample in data[44::channels]]
        return rate, [sample / 32768 for sample in array.array("h", data[44:len(data) & ~1])[::channels]]

    def loud_seconds(self):
        """How much of that was no silence."""
        rate, samples = self.heard()
        step = rate // 50 or 1
        return sum(max(samples[i:i + step]) > 0.01 for i in range(0, len(samples), step)) / 50

    def pitch(self):
        """In Hz, of a plain tone in the last quarter of a second; 0 for silence."""
        rate, samples = self.heard()
        last = samples[-(rate // 4):]
        if not last or max(last) < 0.01:
            return 0
        return 4 * sum(a < 0 <= b for a, b in zip(last, last[1:]))

    def wait_for_tone(self, hertz):
        wait_until(lambda: abs(self.pitch() - hertz) < hertz * 0.04, lambda: f"{hertz} Hz at the robot, not {self.pitch()}")
