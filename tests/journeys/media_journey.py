"""Music, playlists and feeds in the library's windows."""

import http.server
import subprocess

from harness import *
from harness.desktop import SCALE
from harness.library import *

PLAYING = (210, 230, 240)
LIST_UNREADABLE, MY_VOICE, VOICE_NOT_WRITTEN = 159021, 159005, 100186


class Library(LibraryJourney):
    def marked_titles(self):
        screen = self.desktop.picture()
        return [cell.name for cell in self.cells()[::3] if screen.getpixel(cell.point(0.9, 0.2))[:3] == PLAYING]

    def last_menu_entry(self, node):
        """Of those that can be chosen."""
        def windows():
            return self.desktop.xdotool("search", "--onlyvisible", "--pid", self.program.pid)
        before = windows()
        node.click(button=3)
        wait_until(lambda: windows() != before, "the menu")
        self.key("Up", "Return")

    def test_music_is_found_dropped_played_and_deleted(self):
        tones = {"1 a.b.wav": 400, "2.mp3": 600, "3.wma": 800, "4.wmv": 1000, "5.asf": 1200}
        for number, (name, hertz) in enumerate(tones.items(), 1):
            self.make_tone(self.music / "Live 1.0" / name, hertz, 2.4 if number < 3 else 60.4 + number,
                           artist="歌手", album="朝の歌", title=f"曲{number}", track=number)
        (self.music / "Live 1.0/6.mp3").write_text("damaged")
        self.make_tone(self.music / "Other/x.mp3", 500, 1)
        self.start_in_library()
        for path in ((ARTISTS, "歌手"), (ALBUMS, "朝の歌")):
            self.choose(LIBRARY, *path)
            self.wait_titles("曲1", "曲2", "曲3", "曲4", "曲5")

        self.import_folder(self.music)
        self.choose(LIBRARY, MY_MUSIC, "Other")
        self.choose(LIBRARY, MY_MUSIC, "Live 1.0")
        expected = [("1 a.b", "00:02", "WAV"), ("2", "00:02", "MP3"), ("3", "01:03", "WMA"), ("4", "01:04", "WMV"),
                    ("5", "01:05", "ASF"), ("6", "---", "MP3")]
        wait_until(lambda: self.rows() == expected, self.rows)

        self.play_row("1 a.b")
        for title, hertz, button in (("3", 800, NEXT), ("4", 1000, STOP)):  # the first two are short
            self.robot.wait_for_tone(hertz)
            wait_until(lambda: self.marked_titles() == [title], self.marked_titles)
            self.find(button).click()
        self.find(PLAY).wait(value=0)
        self.assertEqual(self.marked_titles(), ["4"], "the mark stays until the next play")

        self.row("2").click()
        self.other_program("/")
        self.find(DELETE).click()
        self.wait_titles("1 a.b", "3", "4", "5", "6")
        self.drop(self.find(LIST).point(), self.music)
        self.find("IDD_FILENEWDLG1 #cancel").click()
        self.find(DELETE).click()
        self.wait_titles("1 a.b", "4", "5", "6")
        self.find(ROBOT_VIEW).click()
        self.find(MEDIA_VIEW).click()
        self.find(DELETE).double_click()
        self.row("1 a.b").click().wait(selected=True)  # behind both clicks
        self.wait_titles("1 a.b", "5", "6")
        self.choose(LIBRARY, MY_MUSIC, "Live 1.0")
        self.row("1 a.b").wait(selected=False)
        self.key("ctrl+space")
        holds_for(0.5, lambda: self.find(TREE, "Live 1.0").selected, "the folder that Delete means shows as chosen")
        my_music = self.find(TREE, self.text(MY_MUSIC))
        x, y = my_music.point(x=0)
        self.desktop.xdotool("mousemove", x - 9 * SCALE, y, "click", 1)  # its arrow
        my_music.wait(expanded=False, selected=True)
        self.find(DELETE).wait(enabled=False)
        wait_until(lambda: "4.wmv" not in str(self.saved()) and "5.asf" in str(self.saved()), "the save, unasked")

    def test_a_voice_recording_that_is_made_anew_has_one_row_and_a_cut_one_is_told(self):
        def record(name):
            (self.user / name).unlink(missing_ok=True)  # else the file dialog asks
            self.find(RECORD).click()
            self.choose_file(self.user / name)
            wait_until(lambda: (self.user / name).stat().st_size > 100_000, "some sound")
        self.start_in_library()
        self.choose(LIBRARY, MY_VOICE)
        for _ in range(2):
            record("me.wav")
            self.find(STOP).click()
            self.find(RECORD).wait(checked=False)
            self.wait_titles("me")
        subprocess.run(["prlimit", f"--pid={self.program.pid}", "--fsize=300000:"], check=True)  # as on a full disk
        record("cut.wav")
        self.answer(self.text(VOICE_NOT_WRITTEN))
        self.wait_titles("me", "cut")

    def test_a_playlist_is_put_together_and_travels(self):
        trip = self.folder / "trip"
        self.make_tone(trip / "Songs/song.mp3", 500, 60)
        self.make_tone(self.folder / "web/live.mp3", 900, 60)
        address = self.serve(http.server.SimpleHTTPRequestHandler, directory=self.folder / "web") + "/live"
        (self.folder / "web/live.m3u").write_text(address + ".mp3\n")
        self.start_in_library()
        self.import_folder(trip / "Songs")
        self.add_station(address + ".m3u")

        self.choose(SPEECH_TEXTS)
        self.find(NEW).click()
        speech = self.find("IDD_TTSEDITDLG1")
        speech.find("#speech").type("Good morning")
        speech.find("#listen").click()
        wait_until(lambda: self.robot.loud_seconds() > 0.3, "the text to be heard")
        self.confirm(speech)

        self.choose(PLAYLISTS)
        self.find(NEW).click()
        dialog = self.find("IDD_PLAYLISTEDITDLG1")
        dialog.find("#name").type("Trip")
        for top, path in ((2, ("Songs", "song")), (4, ("live",)), (6, ("Greetings", "Bow")), (7, ("Good morning",))):
            dialog.find("#folders").click()
            self.key("Home", *["Down"] * top, "Return")
            self.choose(*path, tree="IDD_PLAYLISTEDITDLG1 TreeViewWnd3")
            dialog.find("#add").click()
        self.confirm(dialog)
        self.choose(PLAYLISTS, "Trip")
        self.wait_titles("song", "live", "Bow", "Good morning")
        self.desktop.drag(self.row("live").point(), self.row("Good morning").point(y=0.8))
        self.wait_titles("song", "Bow", "Good morning", "live")

        self.choose(SPEECH_TEXTS)
        self.row("Good morning").click()
        self.find(EDIT).click()
        speech = self.find("IDD_TTSEDITDLG1")
        speech.find("#speech").type("Hello")
        self.confirm(speech)
        self.last_menu_entry(self.choose(PLAYLISTS, "Trip"))
        self.choose_file(trip / "Trip 1.0")
        wait_until((trip / "Trip 1.0.zvkl").exists, "the list")
        subprocess.run(["xmllint", "--noout", trip / "Trip 1.0.zvkl"], check=True)
        self.find(DELETE).click()

        moved = trip.rename(self.folder / "elsewhere")
        (moved / "cut.zvkl").write_bytes((moved / "Trip 1.0.zvkl").read_bytes()[:-20])
        self.last_menu_entry(self.choose(PLAYLISTS))
        self.choose_file(moved / "cut.zvkl")
        self.answer(self.text(LIST_UNREADABLE))
        self.last_menu_entry(self.choose(PLAYLISTS))
        self.choose_file(moved / "Trip 1.0.zvkl")
        self.choose(PLAYLISTS, "Trip")
        self.wait_titles("song", "Bow", "Hello", "live")
        self.play_row("song")
        self.robot.wait_for_tone(500)
        self.robot.mark()
        self.find(NEXT).click()
        self.robot.wait_for(r"motion \S+ Bow")
        self.robot.wait_for(r"motion \S+ Hello")  # the gesture that goes with the word
        self.robot.wait_for_tone(900)

    def test_feeds_are_dropped_and_the_view_comes_back_as_it_was_left(self):
        first, second = self.text(300600), self.text(300601)
        self.prepare_home()
        self._data_file("*.readDate=1234")
        self.start_in_library()
        self.choose(NEWS, first)
        feed = wait_until(self.rows, "the shipped feeds")[0][0]
        target = self.find(TREE, second)
        self.desktop.drag(self.row(feed).point(), target.point())
        target.wait(selected=True)
        wait_until(lambda: self.rows()[-1][0] == feed, self.rows)

        self.drop(target.point(), "http://127.0.0.1:9/feed.xml")
        self.find("IDD_RSSEDITDLG1 #address").wait_text("http://127.0.0.1:9/feed.xml")
        self.find("IDD_RSSEDITDLG1 #cancel").click()
        self.wait_gone("IDD_RSSEDITDLG1")

        tree = self.find(TREE)
        width, (x, y) = tree.box[2], tree.point(x=1)
        self.desktop.drag((x + 2 * SCALE, y), (x - 38 * SCALE, y))
        wait_until(lambda: tree.box[2] == width - 40 * SCALE, "the divider to move")
        self.close()
        self.assertEqual({value for name, value in self.saved().items() if name.endswith("readDate")}, {"1234"})
        self.start_in_library()
        self.find(TREE, second).wait(selected=True)
        self.assertEqual(self.find(TREE).box[2], width - 40 * SCALE)
        self.assertEqual(self.rows()[-1][0], feed)


if __name__ == "__main__":
    main()
