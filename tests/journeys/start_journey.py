"""Starting, connecting and closing."""

from harness import *

ROBOT_PAGE, LOGIN, CHOOSE_ROBOT = "IDD_KOVASETPAGE1", "LOGIN", 101101
CANCEL_CONNECTING = "DialogWnd ImageButton2#close"
NOT_CONNECTED, DISCONNECTED, NO_LINK_SERVER, CANCELLED, SAVE_FAILED = 100124, 100127, 100169, 100177, 100178


class Starting(Journey):
    def choose_address(self, address):
        page = self.find(ROBOT_PAGE)
        page.find("#useAddress").click()
        page.find("#address").type(address)
        self.key("Return")

    def log_in(self, password):
        login = self.find(LOGIN).wait(active=True)
        login.find("#user").type(USER)
        login.find("#password").type(password)
        self.key("Return")

    def expect_not_connected(self, text):
        self.find(STATUS).wait_text(self.text(text))
        self.main.wait(enabled=True)
        self.find(CONNECT).wait(checked=False, enabled=True)
        self.assertFalse(self.find(DRIVE).enabled)

    def test_the_first_start_asks_for_the_robot_and_the_second_does_not(self):
        self.start()
        self.find(ROBOT_PAGE)
        self.key("Escape")
        self.expect_not_connected(CANCELLED)

        self.find(CONNECT).click()
        self.find(ROBOT_PAGE)
        self.key("Return")
        self.answer(self.text(CHOOSE_ROBOT))
        self.choose_address(self.robot.address)
        self.find(LOGIN).wait(active=True).find("#cancel").click()
        self.expect_not_connected(NOT_CONNECTED)

        self.find(CONNECT).click()
        self.log_in(PASSWORD)
        self.wait_connected()
        self.robot.wait_for("remote on")
        first = self.find(CAMERA).picture()
        wait_until(lambda: self.find(CAMERA).picture() != first, "the picture to move")
        self.assertEqual((self.home / "system/check.dat").read_bytes(), b"Quillon 2.0")

        place = self.main.box
        self.desktop.drag(self.main.point(0.6, 0.12), self.main.point(0.7, 0.25))
        moved = wait_until(lambda: self.main.box != place and self.main.box, "the window to move")
        self.close()
        self.robot.wait_for("disconnected")
        self.start()
        self.log_in(PASSWORD)
        self.wait_connected()
        self.assertEqual(self.main.box, moved)

    def test_a_wrong_password_and_a_silent_robot_leave_a_usable_window(self):
        self.prepare_home(password="wrong")
        self.start()
        self.expect_not_connected(NOT_CONNECTED)  # without waiting for the link server's box
        self.answer("ID, PWD error")

        self.robot.order("fault silent")
        self.find(CONNECT).click()
        self.find(CANCEL_CONNECTING).click()
        self.expect_not_connected(CANCELLED)

        self.robot.close()  # nobody is at that address any more
        self.find(CONNECT).click()
        self.expect_not_connected(NOT_CONNECTED)
        self.close()

    def test_without_its_link_server_it_offers_to_close(self):
        self.prepare_home()
        installed = self.folder / "installed"
        installed.mkdir()
        for file in BIN.iterdir():
            if file.name == "Quillon":
                shutil.copy(file, installed)
            elif file.name != "LUMEXServer":
                (installed / file.name).symlink_to(file)
        self.start(program=installed / "Quillon")
        self.find(MESSAGE, "Server error.")  # the link client's
        self.find(MESSAGE).wait(active=True).find("#ok").click()
        self.answer(self.text(NO_LINK_SERVER), button="no")
        self.expect_not_connected(NO_LINK_SERVER)
        self.find(CONNECT).click()
        self.answer(self.text(NO_LINK_SERVER), button="yes")
        self.wait_for_exit()

    def test_of_many_starts_one_stays_and_a_later_one_brings_it_back_from_the_tray(self):
        self.prepare_home(connectCheck=False)
        self.show_tray()
        copies = [self.launch() for _ in range(10)]
        wait_until(lambda: sum(copy.poll() is None for copy in copies) == 1, "nine copies to end")
        self.assertEqual([copy.returncode for copy in copies].count(0), 9)
        self.program = next(copy for copy in copies if copy.returncode is None)
        self.find(MINIMIZE).click()
        self.wait_gone(MAIN)
        self.assertEqual(self.launch().wait(), 0)
        # The desktop is asked: now and then a screen reader is not told that it is active again.
        wait_until(lambda: self.desktop.xdotool("getactivewindow", "getwindowname") == "Quillon\n", "it to be in front")
        self.close()

    def test_when_the_tray_has_gone_the_minimised_window_stays_in_the_task_bar(self):
        self.prepare_home(connectCheck=False)
        self.show_tray()
        self.start()
        self.main.wait(active=True)
        window = self.desktop.xdotool("getactivewindow").strip()
        self.tray.kill()
        self.tray.wait()
        self.find(MINIMIZE).click()

        def is_minimised():
            return b"Iconic" in self.desktop.run("xprop", "-id", window, "WM_STATE")
        wait_until(is_minimised, "the window to be minimised")
        holds_for(1, is_minimised, "it can be brought back")

    def test_the_end_of_the_session_saves_and_closes_under_any_dialog(self):
        self.start_connected()
        self.key("F7", "ctrl+o")
        self.find(ROBOT_PAGE)
        before = self.saved()
        self.program.terminate()
        self.wait_for_exit()
        self.robot.wait_for("disconnected")
        self.assertNotEqual(self.saved(), before)
        self.start()
        self.find(f"{MAIN} #computerSound").wait(checked=False)

    def test_a_save_that_fails_is_told_and_costs_nothing(self):
        self.prepare_home(connectCheck=False)
        kept = (self.home / "Quillon.dat").read_bytes()
        self.start()
        subprocess.run(["prlimit", f"--pid={self.program.pid}", "--fsize=2000"], check=True)
        self.find(CLOSE).click()
        self.answer(self.text(SAVE_FAILED))
        self.wait_for_exit()
        self.assertEqual((self.home / "Quillon.dat").read_bytes(), kept)


main()
