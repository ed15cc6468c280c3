#!/usr/bin/python3
"""monkey.py [ACTIONS]: random clicks and keys at the connected program, until it crashes or hangs.

A tool to be run by hand, best with QUILLON_BIN=build/asan/bin; on a real X server no seed repeats a run. It has a network
of its own with nothing but loopback, a new home every thousand actions, and cancels every file dialog.
"""

import collections
import random

from harness import *
from harness.names import id_of
from harness.hands import Hands

ACTIONS_IN_A_HOME, ACTIONS_IN_A_LOOK = 1000, 4
LONGEST_STALL = 60  # seconds; a robot's command may be waited for 50
SELDOM = tuple(f"#{id_of(name, MAIN)}" for name in ("minimize", "close", "connect", "free"))  # little happens after them
KEYS = ([[name] for name in "Up Down Left Right Tab Tab Return Escape space Delete BackSpace Home End Prior Next Menu "
                            "F1 F2 F3 F4 F5 F6 F7 F8 F9 F11 F12 a e k 0 1 7 period slash".split()] +
        [["Control_L", name] for name in "Up Down Left Right Tab a b c f g h o p r s v x z".split()] +
        [["Shift_L", name] for name in ("Tab", "Up", "Down")])
TEXTS = ("こんにちは、元気？", "http://127.0.0.1:9/feed.xml", "<b>&amp;</b> %s \\ ../..", "あ" * 300, "𠮷 ½ \n 99999999999")
ORDERS = ("pat head", "pat chin", "pat back", "hear music", "hear news", "hear diary", "hear plans", "hear yes", "card 1",
          "card off", "battery 25", "battery 90", "lift", "fall", "put down", "put down", "noise", "show ball", "restart 1")


class Monkey(Journey):
    robot_options = WITH_A_PAST
    actions_left = 0
    seen = collections.Counter()  # windows, by the actions that they got

    def runTest(self):
        for name in ("ASAN_OPTIONS", "UBSAN_OPTIONS"):  # the link server's reports too
            self.environment[name] = f"detect_leaks=0:print_stacktrace=1:log_path={self.folder}/report"
        for number in range(4):
            self.make_tone(self.music / f"{number}.mp3", 400 + 100 * number, 8, artist="Monkey", album=f"Noise {number // 2}")
        self.tame_window_manager()
        self.hands = Hands(self.desktop)
        self.start_connected()
        try:
            for _ in range(0, min(ACTIONS_IN_A_HOME, Monkey.actions_left), ACTIONS_IN_A_LOOK):
                self.play()
            self.program.terminate()
            self.wait_for_exit()
        finally:
            self.assertEqual([report.read_text() for report in self.folder.glob("report.*")], [])
        Monkey.actions_left -= ACTIONS_IN_A_HOME

    def tame_window_manager(self):
        """No menu that starts programs, and no other desktops."""
        file = pathlib.Path(self.desktop.folder, ".config/openbox/rc.xml")
        file.parent.mkdir(parents=True, exist_ok=True)
        file.write_text('<openbox_config><desktops><number>1</number></desktops><keyboard/><mouse><context name="Client">'
                        '<mousebind button="Left" action="Press"><action name="Focus"/><action name="Raise"/></mousebind>'
                        '</context></mouse></openbox_config>')
        self.desktop.run("openbox", "--reconfigure")

    def front_window(self):
        """Once the program has answered. One that the monkey has closed or hidden is brought back."""
        def look():
            if self.program.poll() is not None:
                self.wait_for_exit()
                self.program = self.launch()
            windows = [window for window in self.desktop.children() if window.showing]
            front = next((window for window in windows if window.active), None)
            if not front:
                self.desktop.xdotool("search", "--name", "^Quillon$", "windowactivate", "%@")
                return next((window for window in windows if window.enabled and window.key), None)
            if not front.key:  # a file dialog
                return self.hands.press("Escape")
            return front
        return wait_until(look, "the program to answer", LONGEST_STALL)

    def play(self):
        window = self.front_window()
        self.seen[next((page.key for page in window.children() if page.key.startswith("IDD")), window.key)] += 1
        if window.key.startswith(MAIN) and random.random() < 0.5:
            if (connect := window.look_for(CONNECT.split()[1])) and not connect.checked:
                self.hands.press("Control_L", "d")
            elif random.random() < 0.15 and (view := self.look_for(random.choice((MEDIA_VIEW, MEDIA_VIEW, DIARY_VIEW)))):
                self.hands.move(*view.point())
                self.hands.click()
        if random.random() < 0.03:
            self.robot.order(random.choice(ORDERS))
        if random.random() < 0.01:
            self.desktop.copy(random.choice(TEXTS))
        for _ in range(ACTIONS_IN_A_LOOK):
            self.act(window)
            window = self.front_window()

    def act(self, window):
        chance = random.random()
        if chance < 0.35:
            return self.hands.press(*random.choice(KEYS))
        self.hands.move(*self.some_point(window))
        if chance < 0.8:
            self.hands.click()
        elif chance < 0.87:
            self.hands.click(), self.hands.click()
        elif chance < 0.94:
            self.hands.click(random.choice((3, 3, 4, 5)))
        else:
            self.hands.button(1, True)
            for _ in range(3):
                self.hands.move(*self.some_point(window))
            self.hands.button(1, False)

    @staticmethod
    def some_point(element):
        """Mostly on a control, which a blind click seldom hits."""
        while random.random() < 0.9:
            children = element.children()
            child = next((each for each in random.sample(children, min(len(children), 8)) if each.showing), None)
            if not child or (child.key.endswith(SELDOM) and element.key.startswith(MAIN) and random.random() < 0.9):
                break
            element = child
        return element.point(random.uniform(0.1, 0.9), random.uniform(0.1, 0.9))


if "MONKEY_IS_CAGED" not in os.environ:
    os.execvpe("unshare", ["unshare", "--net", "--map-root-user", "sh", "-c", 'ip link set lo up && exec "$@"', "-",
                           sys.executable, "-B", *sys.argv], {**os.environ, "MONKEY_IS_CAGED": "1"})
Monkey.actions_left = int(sys.argv[1]) if len(sys.argv) > 1 else 20000
stories = unittest.TestSuite(Monkey() for _ in range(0, Monkey.actions_left, ACTIONS_IN_A_HOME))
result = unittest.TextTestRunner(failfast=True, warnings="ignore").run(stories)
print(*(f"{count * ACTIONS_IN_A_LOOK:6} {window}" for window, count in Monkey.seen.most_common()), sep="\n")
sys.exit(not result.wasSuccessful())
