"""What ./run shows to a newcomer."""

from harness import *
from harness.calendar_view import *


class Showroom(CalendarJourney):
    def run_it(self):
        environment = {name: value for name, value in self.environment.items() if not name.startswith("QUILLON_")}
        environment.update(QUILLON_BIN=str(BIN), QUILLON_RUN_HOME=str(self.home), QUILLON_WINDOW_IDS="1",
                           TMPDIR=str(self.session))
        # A browser, which stays open.
        (self.folder / "bin/xdg-open").write_text(f"#!/bin/sh\necho $$ $XDG_CONFIG_HOME >'{self.opened}'\nexec sleep 600\n")
        self.program = spawn(["env", "--default-signal", SOURCES / "run"], env=environment, start_new_session=True,
                             stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True, bufsize=1)
        self.main = self.find(MAIN)
        self.wait_connected()

    def test_it_ends_connected_with_things_to_try_and_leaves_nothing_behind(self):
        self.run_it()
        self.key("ctrl+h")
        browser, settings = wait_until(lambda: read_quietly(self.opened).decode().split(), "the browser")
        self.assertEqual(settings, self.environment["XDG_CONFIG_HOME"])
        self.find(PLAY).click()
        self.find(TITLE).wait_text("Morning song")
        self.find(STOP).click()
        self.find(PLAY).wait(value=0)
        print("hear music", file=self.program.stdin)
        self.find(PLAY).wait(value=1)
        os.killpg(self.program.pid, signal.SIGINT)  # as Ctrl+C in its terminal
        self.wait_for_exit()

        self.assertEqual(list(self.session.iterdir()), [])
        wait_until(lambda: self.processes() == [int(browser)], "all but the browser to end")
        self.assertFalse((self.user / ".local/share/quillon").exists())
        kept = " ".join(self.saved().values())
        for name in ("/radio.mp3.m3u", "/news.xml", "Hello"):
            self.assertIn(name, kept)
        self.assertEqual(set(re.findall(r"://([^:/]+)", kept)), {"127.0.0.2"})

    def test_what_is_being_typed_outlives_the_terminal_and_the_session(self):
        self.run_it()
        self.find(DIARY_VIEW).click()
        self.find(PREVIOUS_DAY).click()
        self.find(ROBOT_NAME).wait_text("KOVA")  # its page has been fetched
        self.find(COMMENT).click().wait(focused=True)
        self.desktop.type("Precious")
        for each in (signal.SIGHUP, signal.SIGTERM):  # to all that it has started
            os.killpg(self.program.pid, each)
        self.wait_for_exit()
        self.assertEqual([day_file(file) for file in self.home.glob("diary/*/comment.dat")], ["Precious"])

    def test_the_small_host_for_a_computer_without_a_display_looks_nods_and_walks(self):
        del self.environment["DISPLAY"]
        self.program = self.launch("kovademo", self.robot.address, USER, PASSWORD, stdout=subprocess.PIPE, text=True)
        output = self.program.stdout
        for record in ("camera on", "camera off", "remote on", "head ", "head ", "walk forward .* measured",
                       "remote off", "disconnected"):
            self.robot.wait_for(record)
        self.wait_for_exit()
        self.assertRegex(output.read(), r"(?s)\d\d pictures of 412 x 318.*battery: \d+ %.*disconnected")


main()
