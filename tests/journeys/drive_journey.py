"""Driving the robot, and that it always stops."""

from harness import *

WHEEL = "ControlPanel1 {}".format
ACTION = "BehavePanel1 {}".format
MOVES = "walk|stop|take|head|approach"
ON_STATION = 100168  # a text


class Driving(Journey):
    def test_each_button_and_key_reaches_the_robot_once(self):
        self.start_connected()
        since = self.robot.mark()
        expected = []

        def step(action, record):
            self.find(WHEEL(action)).click() if action.startswith("#") else self.key(action)
            expected.append(self.robot.wait_for(record))

        for button, walk in (("#forward", "forward"), ("#curveRight", "curve-right"), ("#curveLeft", "curve-left"),
                             ("#turnRight", "turn-right"), ("#turnLeft", "turn-left"), ("#back", "back")):
            step(button, f"walk {walk} .* endless")
            self.find(WHEEL(button)).wait(checked=True)
            step("#stop", "stop")
            self.find(WHEEL(button)).wait(checked=False)
        step("#forward", "walk forward normal")
        for action, speed in (("#slow", "slow"), ("#fast", "fast"), ("#normal", "normal"),
                              ("F1", "slow"), ("F3", "fast"), ("F2", "normal")):
            step(action, f"walk forward {speed}")
        step("#stop", "stop")
        for action, posture, text in (("#lie", "lying", 220008), ("#sit", "sitting", 220007), ("#stand", "standing", 220006),
                                      ("F4", "lying", 220008), ("F5", "sitting", 220007), ("F6", "standing", 220006)):
            step(action, f"take {posture}")
            self.find(STATUS).wait_text(self.text(text))
        step("ctrl+Left", r"head pan=[1-9]")
        step("ctrl+Up", r"head pan=\S+ tilt=[1-9]")

        # The X server repeats a held key.
        self.desktop.xdotool("keydown", "F6", "sleep", 1, "keyup", "F6", "keydown", "Up", "sleep", 3, "keyup", "Up")
        expected.append(self.robot.wait_for("take standing"))
        expected += [self.robot.wait_for("walk forward"), self.robot.wait_for("stop")]
        self.assertEqual(self.robot.log(MOVES, since), expected)

        pad = self.find("NeckPanel1 #pad")
        self.desktop.drag(pad.point(), pad.point(0.95, 0.5))
        wait_until(lambda: float(self.robot.state()["pan"]) < -60, "the head to turn right")
        self.find("NeckPanel1 #turnBody").click()
        self.robot.wait_for("walk turn-right .* measured")

        self.robot.order("fault motions")  # the next click is a new walk, also before the stop is answered
        forward = self.find(WHEEL("#forward")).click().wait(checked=True)
        self.find(WHEEL("#stop")).click()
        forward.wait(checked=False)

    def expect_stop(self, interrupt):
        """While the robot walks by a held key."""
        self.robot.mark()
        self.desktop.xdotool("keydown", "Up")
        self.robot.wait_for("walk forward")
        interrupt()
        self.robot.wait_for("stop")
        since = self.robot.seen
        holds_for(0.8, lambda: not self.robot.log("walk", since), "the robot stands")  # longer than the key's delay
        self.desktop.xdotool("keyup", "Up", "alt")

    def test_it_stops_whatever_hides_the_release_of_the_key(self):
        tray = self.show_tray()
        (self.home / "Album").mkdir()
        for number in range(200):  # one more photo is refused with a message
            (self.home / f"Album/photo_{time.strftime('%Y%m%d')}_{number:04}.jpg").touch()
        self.start_connected()
        self.find(CHAT_TAB).click()
        other_window = self.other_program()

        def back_to_the_wheel():
            self.find(ROBOT_VIEW).click()
            self.find("ControlPanel1").click(0.95, 0.9)
            self.main.wait(active=True)

        def by_escape(path):
            return lambda: (self.find(path), self.key("Escape"), self.wait_gone(path))

        def tray_click(button):
            return lambda: self.desktop.xdotool("mousemove", *tray, "click", button)

        for what, interrupt, undo in (
                ("released", lambda: self.desktop.xdotool("keyup", "Up"), None),
                ("released under Alt", lambda: self.desktop.xdotool("keydown", "alt", "keyup", "Up"), None),
                ("another program", other_window.click, None),
                ("another view", self.find(MEDIA_VIEW).click, None),
                ("the chat box", lambda: self.find(CHAT_BOX).click(), None),
                ("minimised", self.find(MINIMIZE).click, tray_click(1)),
                ("the tray's menu", tray_click(3), lambda: self.key("Escape")),
                ("the settings", self.find(SETTINGS).click, by_escape("IDD_KOVASETPAGE1")),
                ("a message", self.find(PHOTO).click, by_escape(MESSAGE)),
                ("disconnected", self.find(CONNECT).click, None)):
            with self.subTest(what):
                back_to_the_wheel()
                self.expect_stop(interrupt)
                if undo:
                    undo()

    def test_it_stops_however_the_program_ends(self):
        for what, end, code in (("closed", lambda: self.find(CLOSE).click(), 0),
                                ("terminated", lambda: self.program.terminate(), 0),
                                ("interrupted", lambda: self.program.send_signal(signal.SIGINT), 0),
                                ("killed", lambda: self.program.kill(), -signal.SIGKILL)):
            with self.subTest(what):
                self.start_connected()
                self.expect_stop(end)
                self.wait_for_exit(code)
                self.robot.wait_for("disconnected")

        self.start_connected()
        self.second_client()
        since = self.robot.mark()
        self.expect_stop(self.program.kill)
        self.wait_for_exit(-signal.SIGKILL)
        self.assertEqual(self.robot.log("disconnected", since), [])


class Acting(Journey):
    def test_it_kicks_fetches_its_bone_and_plays_what_suits_its_mouth(self):
        self.start_connected()
        self.find("ActionCtrlPanel1 #motionTab").click()
        motions = lambda: [row.text for row in self.find("MotionPanel1 #motions").rows()]
        plain = motions()
        self.find("MotionPanel1 #motions").rows()[1].click()
        self.find("MotionPanel1 #play").click()
        self.assertIn(plain[1], self.robot.wait_for(r"motion \S+ \S"))
        self.find("MotionPanel1 #play").wait(checked=False)

        self.find("ActionCtrlPanel1 #playTab").click()
        self.find(ACTION("#hold")).click()
        self.robot.wait_for("holding on")
        self.find(ACTION("#hold")).wait(checked=False, enabled=True)
        self.find("ActionCtrlPanel1 #motionTab").click()
        wait_until(lambda: motions() and motions() != plain, "the motions with the bone")
        self.find("ActionCtrlPanel1 #playTab").click()
        self.find(ACTION("#hold")).click()
        self.robot.wait_for("holding off")

        self.robot.order("show ball")
        played = set()
        for button in ("#trick", "#kickLeft", "#header", "#kickRight", "#dance"):
            self.find(ACTION(button)).click()
            played.add(self.robot.wait_for("motion 0x1"))
        self.assertEqual(len(played), 5)
        self.robot.order("put 0 0 0")
        # Its button is off for a moment whenever the ball leaves the sight.
        wait_until(lambda: self.find(ACTION("#approach")).click() and self.robot.log("approach"), "the approach")

    def test_it_says_what_is_typed_and_goes_to_its_station_and_back(self):
        self.start_connected()
        since = self.robot.mark()
        self.find(CHAT_TAB).click()
        box = self.find(CHAT_BOX).type("Hello friend")
        self.key(*["Left"] * 7, "comma")
        box.wait_text("Hello, friend")
        self.key("Return")
        box.wait_text("")
        self.robot.wait_for(r"motion \S+ \S")
        wait_until(lambda: self.robot.loud_seconds() > 0.4, "the sentence")
        self.assertEqual(self.robot.log("walk", since), [])

        self.find(STATION).click()
        self.robot.wait_for("posture station")
        self.find(STATION).wait(checked=False, enabled=True, value=2)
        self.find(STATUS).wait_text(self.text(ON_STATION))
        self.key("ctrl+g")
        self.robot.wait_for("posture standing")
        self.find(STATION).wait(checked=False, enabled=True, value=0)


class GoingHome(Journey):
    robot_options = {"pace": 1}

    def set_battery(self, percent):
        self.robot.order(f"battery {percent}")
        wait_until(lambda: abs(self.find(BATTERY).value - (percent - 20) / 75) < 0.02, "the gauge")

    def test_a_low_battery_sends_it_home_once_and_the_owner_can_call_it_back(self):
        self.start_connected(lowBatteryAction=True)
        self.set_battery(60)
        talk, station = self.find("NeckPanel1 #talk"), self.find(STATION)
        talk.click().wait(checked=True)
        self.find("ActionCtrlPanel1 #playTab").click()
        self.find(ACTION("#hold")).wait(enabled=True).click()
        self.robot.wait_for("function hold")
        talk.wait(checked=False)

        self.set_battery(34)
        self.robot.wait_for("function station")
        station.wait(checked=True, enabled=True)
        self.set_battery(60)
        self.set_battery(34)
        station.click()
        self.robot.wait_for("function given up")
        station.wait(checked=False, enabled=True)
        self.assertEqual([line.partition(" ")[2] for line in self.robot.log("function")],
                         ["hold", "given up", "station", "given up"])


main()
