"""A disk that stops answering while it is used. Neither the windows nor the robot wait for it."""
# not under the sanitizers: they refuse a preloaded library

import shutil
import subprocess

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

    def test_what_is_dropped_waits_for_its_disk_alone(self):
        slow = [self.make_tone(self.music / "Band/slow.mp3", 400, 60), self.music / "list.wpl", self.music / "Band"]
        slow[1].write_text("<smil><head><title>Trip</title></head><body><seq><media src='Band/slow.mp3'/></seq></body></smil>")
        quick = [self.make_tone(self.user / f"{name}.mp3", hertz, 60) for name, hertz in (("quick", 600), ("next", 800))]
        self.start_in_library()
        self.hanging.touch()
        for offer in 2 * slow:  # again, since nothing happens
            self.drop(self.find(LIST).point(), offer)
            self.wait_hanging(offer.name)
        self.drop(self.find(LIST).point(), *quick)
        self.robot.wait_for_tone(600)
        self.hanging.write_text("")
        self.drop(self.find(LIST).point(), slow[0])
        self.wait_hanging("slow.mp3")
        self.find(NEXT).click()
        self.robot.wait_for_tone(800)

        self.hanging.unlink()
        self.find("IDD_FILENEWDLG1 #cancel").click()
        self.main.wait(enabled=True, active=True)
        self.choose(PLAYLISTS)
        self.key("Right")
        self.find(TREE, "Trip")
        self.assertEqual([node.name for node in self.find(TREE).children()].count("Trip"), 1)
        holds_for(1, lambda: self.find(TITLE).text == "Files: next", "what was asked for last plays")

    def test_it_starts_without_the_picture_behind_the_figure(self):
        shutil.copy(BIN / "ModelData/Background.bmp", self.music / "sky.bmp")
        self.start_connected()
        self.find(SETTINGS).click()
        self.find("SheetWnd SysTabControl32").rows()[6].click()
        self.find("IDD_KOVA3DSETPAGE1 #back").type(str(self.music / "sky.bmp"))
        self.find("SheetWnd BUTTON#ok").click()
        self.wait_gone("SheetWnd")
        self.close()
        self.hanging.touch()
        self.start_connected()
        self.wait_hanging("sky.bmp")

    def test_a_film_is_in_step_after_a_slow_start_and_its_copy_outlasts_the_program(self):
        self.start_connected()
        film = self.find(FILM)
        self.hanging.touch()
        film.click()
        self.wait_hanging("movies")
        holds_for(4, lambda: film.checked, "it waits for the disk")
        self.hanging.unlink()
        wait_until(lambda: any(file.stat().st_size > 60000 for file in self.home.glob("movies/*/REC_0/movies/*")),
                   "the film to grow")
        film.click()
        [path] = wait_until(lambda: list(self.home.glob("movies/*/REC_0/movies/*.wmv")), "the film")
        picture, sound = (float(subprocess.run(
            ["ffprobe", "-v", "error", "-select_streams", stream, "-show_entries", "packet=pts_time", "-of", "csv=p=0", path],
            check=True, capture_output=True, text=True).stdout.split()[-1].strip(",")) for stream in "va")
        self.assertAlmostEqual(picture, sound, delta=1.5)

        self.find(ALBUM).click()
        self.find("AlbumWnd1", self.text(171901)).click()
        wait_until(self.find("MovieWnd1 #films").rows, "the film in the album")
        self.find("MovieWnd1 #films").click(0.5, 0.15)
        self.hanging.touch()
        self.find("MovieWnd1 #save").click()
        self.choose_file(self.user / "copy.wmv")
        self.wait_hanging(path.name)
        self.key("alt+F4")
        self.wait_gone("AlbumWnd1")
        self.find(CLOSE).click()
        holds_for(4, lambda: self.program.poll() is None, "it finishes the copy")
        self.hanging.unlink()
        self.wait_for_exit()
        self.assertEqual((self.user / "copy.wmv").read_bytes(), path.read_bytes())


main()
