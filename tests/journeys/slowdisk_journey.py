"""A disk that stops answering while it is used. Neither the windows nor the robot wait for it."""
# not under the sanitizers: they refuse a preloaded library

from harness import *
from harness.library import *


class SlowDisk(LibraryJourney):
    def setUp(self):
        super().setUp()
        self.hanging = self.folder / "hanging"  # while it exists; it names what waits
        self.environment |= {"LD_PRELOAD": str(BIN / "slowdisk.so"), "SLOW_DISK": f"{self.music}:{self.home / 'movies'}",
                             "SLOW_DISK_SWITCH": str(self.hanging)}

    def wait_hanging(self, name):
        wait_until(lambda: name in self.hanging.read_text(), lambda: f"{name} to hang, not {self.hanging.read_text()}")

    def test_the_robot_stops_the_views_answer_and_the_program_ends(self):
        songs = [self.make_tone(self.music / f"Band/{name}.mp3", hertz, 60) for name, hertz in (("one", 400), ("two", 600))]
        self.start_in_library()
        self.import_folder(self.music)
        self.choose(LIBRARY, MY_MUSIC, "Band")
        self.play_row("one")
        self.robot.wait_for_tone(400)
        self.find(ROBOT_VIEW).click()
        self.find("ControlPanel1").click(0.95, 0.9)

        self.hanging.touch()
        self.desktop.xdotool("keydown", "Up")
        self.robot.wait_for("walk forward")
        self.find(NEXT).click()
        self.wait_hanging("two.mp3")
        self.desktop.xdotool("keyup", "Up")
        self.robot.wait_for("stop")

        self.find(ALBUM).click()
        self.find("AlbumWnd1", self.text(171901)).click()
        self.wait_hanging("movies")
        self.key("alt+F4")
        self.wait_gone("AlbumWnd1")
        self.find(DIARY_VIEW).click().wait(checked=True)
        self.find(MEDIA_VIEW).click().wait(checked=True)
        self.choose(LIBRARY, MY_MUSIC, "Band")
        self.wait_titles("one", "two")
        self.find(STOP).click()
        self.find(PLAY).wait(value=0)
        self.close()
        self.assertTrue(self.hanging.exists())


main()
