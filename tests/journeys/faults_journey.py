"""What can go wrong in the middle of playing, filming and driving."""
# only with --full

from harness import *

DISCONNECTED, DISK_FULL = 100127, 100172  # texts
COMPUTER_SOUND = f"{MAIN} #computerSound"


class Faults(Journey):
    def setUp(self):
        super().setUp()
        self.make_tone(self.music / "song.mp3", 500, 300, artist="Somebody", album="Songs")
        self.start_connected()
        self.do_everything()

    def films(self, pattern="*.wmv"):
        return list(self.home.glob(f"movies/*/REC_*/movies/{pattern}"))

    def do_everything(self):
        self.desktop.xdotool("keyup", "Up")
        self.robot.mark()
        earlier = self.films("*")
        self.robot.order("hear music")
        self.find(PLAY).wait(value=1)
        heard = self.robot.loud_seconds()
        wait_until(lambda: self.robot.loud_seconds() != heard, "the music")
        self.robot.wait_for_tone(500)
        self.find(FILM).click().wait(checked=True)
        wait_until(lambda: any(film.stat().st_size > 20000 for film in self.films("*") if film not in earlier),
                   "the film to grow")
        self.desktop.xdotool("keydown", "Up")
        self.robot.wait_for("walk forward")

    def expect_a_whole_film(self):
        [film] = wait_until(self.films, "the film")
        subprocess.run(["ffmpeg", "-v", "error", "-nostdin", "-xerror", "-i", film, "-f", "null", "-"], check=True)

    def expect_a_lost_link_and_its_return(self):
        self.find(STATUS).wait_text(self.text(DISCONNECTED))
        self.find(FILM).wait(checked=False)
        self.expect_a_whole_film()
        self.main.wait(enabled=True)
        self.find(CONNECT).wait(checked=False).click()
        self.wait_connected()
        self.do_everything()
        self.close()

    def test_the_robot_vanishes(self):
        self.robot.order("drop")
        self.expect_a_lost_link_and_its_return()

    def test_the_link_server_is_killed(self):
        os.kill(*self.processes("LUMEXServer"), signal.SIGKILL)
        self.expect_a_lost_link_and_its_return()

    def test_the_disk_is_full(self):
        def limit_files(size):
            subprocess.run(["prlimit", f"--pid={self.program.pid}", f"--fsize={size}:"], check=True)
        limit_files(self.films("*")[0].stat().st_size + 10000)
        self.answer(self.text(DISK_FULL))
        self.robot.wait_for("stop")
        self.find(FILM).wait(checked=False)
        self.find(PLAY).wait(value=1)
        limit_files("unlimited")
        self.main.wait(active=True)
        self.do_everything()
        self.close()

    def test_the_session_ends(self):
        self.program.terminate()
        self.robot.wait_for("stop")
        self.wait_for_exit()
        self.expect_a_whole_film()

    def test_the_display_is_lost(self):
        self.key("F7")  # kept by the last save alone
        self.find(COMPUTER_SOUND).wait(checked=False)
        self.desktop, Journey.desktop = Journey.desktop, None  # the next story needs a new one
        self.desktop.processes[0].terminate()
        self.wait_for_exit(1)
        self.expect_a_whole_film()
        self.assertEqual(self.saved()["stream.localMute"], "1")

    def test_the_program_is_killed(self):
        self.program.kill()
        self.robot.wait_for("stop")
        self.wait_for_exit(-signal.SIGKILL)
        self.robot.wait_for("disconnected")
        self.desktop.xdotool("keyup", "Up")
        self.start_connected()
        self.do_everything()
        self.close()


main()
