"""What plays, while something else happens to it or to the robot."""

import http.server

from harness import *
from harness.library import *

TECHNOLOGY, SPORT = 300601, 300602  # texts
DANCES, DANCE_STEP, DANCE = "Dances", "motion .* Breathe", "NeckPanel1 #dance"
SENTENCE = "The ball is under the sofa, and the dog looks for it in the garden and in the kitchen"
TONES = {"a": 400, "b": 550, "c": 700, "d": 900}


class Server(http.server.SimpleHTTPRequestHandler):
    requests = []

    def do_GET(self):
        self.requests.append(self.path)
        super().do_GET()


class Playing(LibraryJourney):
    robot_options = {"pace": 1}  # motions take their time

    def add_songs(self):
        for name, hertz in TONES.items():
            self.make_tone(self.music / f"Songs/{name}.wav", hertz, 300)
        self.import_folder(self.music / "Songs")

    def edit(self, *changes):
        """Opens the dialog of what is chosen, carries out the changes in it, and confirms."""
        self.find(EDIT).click()
        dialog = wait_until(lambda: next((window for window in self.desktop.children()
                                          if window.active and window.name != self.main.name), None), "the dialog")
        for change in changes:
            change(dialog)
        self.confirm(dialog)

    def go_on(self, title):
        self.find(NEXT).click()
        self.robot.wait_for_tone(TONES[title])

    def wait_title(self, start):
        title = self.find(TITLE)
        wait_until(lambda: title.text.startswith(start[:25]), lambda: f"{start}, not {title.text}")

    def loudness(self):
        """Of the last second at the robot."""
        rate, samples = self.robot.heard()
        return max(samples[-rate:])

    def expect_walk(self):
        """While the arrow key is held, and once earlier motions are over."""
        self.find(ROBOT_VIEW).click()
        self.find("ControlPanel1").click(0.95, 0.9)
        start = self.robot.state()

        def has_walked():
            now = self.robot.state()
            return sum(abs(float(now[axis]) - float(start[axis])) for axis in "xy") > 300  # three seconds
        self.desktop.xdotool("keydown", "Up")
        wait_until(has_walked, "the robot to walk")
        self.desktop.xdotool("keyup", "Up")

    def test_songs_go_on_whatever_becomes_of_their_list(self):
        self.start_in_library()
        self.add_songs()
        self.choose(LIBRARY, MY_MUSIC, "Songs")
        self.play_row("a")
        self.robot.wait_for_tone(TONES["a"])
        self.choose(LIBRARY, MY_MUSIC, "Songs")
        self.edit()
        self.go_on("b")
        self.import_folder(self.music / "Songs")
        self.go_on("c")
        self.choose(LIBRARY, MY_MUSIC, "Songs")
        self.row("c").click()
        self.find(DELETE).click()
        self.wait_titles("a", "b", "d")
        self.find("SoundPanel1 #seek").click(0.96)
        self.robot.wait_for_tone(TONES["d"])

    def test_each_kind_of_item_goes_on_while_its_playlist_changes(self):
        self.start_in_library()
        self.add_songs()
        self.choose(SPEECH_TEXTS)
        self.find(NEW).click()
        speech = self.find("IDD_TTSEDITDLG1")
        speech.find("#speech").type(SENTENCE)
        self.confirm(speech)
        self.choose(PLAYLISTS)
        self.find(NEW).click()
        dialog = self.find("IDD_PLAYLISTEDITDLG1")
        for top, path in ((6, (DANCES, "Waltz")), (2, ("Songs", "a")), (7, (SENTENCE,)), (2, ("Songs", "b")), (2, ("Songs", "c"))):
            dialog.find("#folders").click()
            self.key("Home", *["Down"] * top, "Return")
            self.choose(*path, tree="IDD_PLAYLISTEDITDLG1 TreeViewWnd3")
            dialog.find("#add").click()
        dialog.find("#name").type("Trip")
        self.confirm(dialog)

        self.choose(PLAYLISTS, "Trip")
        self.play_row("Waltz")
        self.robot.wait_for("motion .* Waltz")
        self.choose(PLAYLISTS, "Trip")
        self.edit()
        self.go_on("a")
        self.robot.wait_for(DANCE_STEP)
        self.expect_walk()  # it ends the dance

        self.find(MEDIA_VIEW).click()
        self.find(NEXT).click()
        self.wait_title(SENTENCE)
        self.choose(PLAYLISTS, "Trip")
        self.edit(lambda dialog: (dialog.find("ListViewWnd1", SENTENCE).click(), dialog.find("#remove").click()))
        self.wait_title(SENTENCE)
        self.go_on("b")
        self.desktop.drag(self.row("b").point(), self.row("a").point(y=0.1))
        self.wait_titles("Waltz", "b", "a", "c")
        self.go_on("a")
        self.choose(PLAYLISTS, "Trip")
        self.find(DELETE).click()
        self.find(NEXT).click()
        self.wait_title("a")
        self.robot.wait_for_tone(TONES["a"])

    def test_the_programs_own_motions_end_neither_the_dance_nor_a_walk(self):
        self.start_in_library()
        self.add_songs()
        self.choose(MOTIONS, DANCES)
        self.play_row("Twist")
        for button in (NEXT, NEXT, STOP):  # faster than the robot can begin
            time.sleep(0.7)
            self.find(button).click()
        self.expect_walk()

        self.find(MEDIA_VIEW).click()
        self.play_row("Waltz")
        self.robot.wait_for("motion .* Waltz")
        self.choose(LIBRARY, MY_MUSIC, "Songs")
        self.row("a").double_click()
        self.robot.wait_for_tone(TONES["a"])
        self.robot.wait_for(DANCE_STEP)
        song_alone = self.loudness()
        self.find(ROBOT_VIEW).click()
        self.say("Good dog")
        wait_until(lambda: self.loudness() > 1.1 * song_alone, "the sentence on top of the song")
        wait_until(lambda: self.loudness() < 1.1 * song_alone, "the sentence to end")
        self.robot.wait_for_tone(TONES["a"])
        self.wait_title("a")
        self.find(DANCE).wait(checked=True)

    def test_a_motion_or_a_pat_is_answered_soon_whatever_the_robot_does(self):
        self.start_in_library()
        self.add_songs()
        self.choose(LIBRARY, MY_MUSIC, "Songs")
        self.play_row("a")
        self.find(ROBOT_VIEW).click()
        self.find("ActionCtrlPanel1 #motionTab").click()
        self.find("MotionPanel1 #motions", "Bow").click()
        self.robot.wait_for(DANCE_STEP)
        self.find("MotionPanel1 #play").click()
        self.robot.wait_for("motion .* Bow", patience=10)
        self.robot.wait_for(DANCE_STEP)
        forward = self.find("ControlPanel1 #forward").click()
        self.robot.wait_for("walk")
        self.robot.order("pat head chin")
        self.robot.wait_for("motion .* TouchSensor", patience=10)
        forward.wait(checked=False)

    def test_stations_and_feeds_go_on(self):
        web = self.folder / "web"
        site = self.serve(Server, directory=web)
        entries = ""
        for name, hertz in TONES.items():
            self.make_tone(web / f"{name}.mp3", hertz, 300)
            entries += f"<entry><title>{name}</title><ref href='{site}/{name}.mp3'/></entry>"
            text = f"This is the {name} feed, and it has so much to tell that it takes a while"
            (web / f"feed-{name}.xml").write_text(
                f"<rss><channel><title>feed {name}</title><item><title>{text}</title></item></channel></rss>")
        self.make_tone(web / "short.mp3", 500, 1)
        (web / "short.asx").write_text(f"<asx version='3.0'><title>Short</title><entry><title>short</title>"
                                       f"<ref href='{site}/short.mp3'/><moreinfo href='{site}/page'/></entry></asx>")
        (web / "all.asx").write_text(f"<asx version='3.0'><title>All</title>{entries}</asx>")

        self.start_in_library()
        self.add_station(f"{site}/all.asx")
        self.choose(RADIO, "All")
        self.play_row("a")
        self.robot.wait_for_tone(TONES["a"])
        self.choose(RADIO, "All")
        self.edit(lambda dialog: (dialog.find("#download").click(), dialog.find("ListViewWnd1", "d"), dialog.wait(active=True)))
        self.go_on("b")
        self.choose(RADIO, "All")
        self.edit()
        self.wait_titles(*TONES)
        self.go_on("c")
        self.choose(RADIO, "All")
        self.find(DELETE).click()
        self.find(STOP).click()

        self.add_station(f"{site}/short.asx")
        self.choose(RADIO, "Short")
        self.find(REPEAT).click()
        self.play_row("short")
        wait_until(lambda: Server.requests.count("/short.mp3") > 5, "the station to break off a few times")
        self.assertEqual(self.opened.read_text(), f"{site}/page\n", "its page opens once")
        self.find(REPEAT).click()

        self.choose(NEWS, TECHNOLOGY)
        for name in TONES:
            self.find(NEW).click()
            dialog = self.find("IDD_RSSEDITDLG1").wait(active=True)
            dialog.find("#address").type(f"{site}/feed-{name}.xml")
            dialog.find("#fetch").click()
            dialog.find("#title").wait_text(f"feed {name}")
            self.confirm(dialog.wait(active=True))
        self.play_row("feed a")
        self.wait_title("This is the a feed")
        self.find(DELETE).click()
        self.find(NEXT).click()
        self.wait_title("This is the b feed")
        self.row("feed b").click()
        self.edit(lambda dialog: (dialog.find("#category").click(), self.key("Down", "Return")))
        self.find(NEXT).click()
        self.wait_title("This is the c feed")
        self.desktop.drag(self.row("feed c").point(), self.find(TREE, self.text(SPORT)).point())
        self.find(NEW).wait(enabled=True)
        self.find(NEXT).click()
        self.wait_title("This is the d feed")
        wait_until(lambda: [row[0] for row in self.rows()][-2:] == ["feed b", "feed c"], self.rows)


if __name__ == "__main__":
    main()
