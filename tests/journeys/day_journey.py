"""A day with the robot, from an empty home to the next start."""

import html
import http.server

from harness import *
from harness.calendar_view import *
from harness.library import *
from harness.sheet import *

FEED_DIALOG, ALBUM_WINDOW, CAMERA_SWITCH = "IDD_RSSEDITDLG1", "AlbumWnd1", "ImagePanel1 #switch"
SITTING, FILMS, TECHNOLOGY, SENSORS_SELDOM = 220007, 171901, 300601, 171403  # texts


class Day(CalendarJourney, LibraryJourney, SheetJourney):
    robot_options = dict(name="Aki", answers_search=True)
    sentence, news, subject = "Hello, my friend", "The ball is back", "Time for a song"

    def test_from_morning_to_morning(self):
        self.start()
        for action in (self.find_the_robot, self.drive, self.film, self.dance, self.talk, self.hear_the_news,
                       self.change_settings, self.post_the_diary, self.keep_an_appointment):
            self.step(action)
        self.close()
        self.start()
        self.step(self.find_all_again)
        self.close()

    def step(self, action):
        action()

    def expect_speech(self, begin):
        before = self.robot.loud_seconds()
        begin()
        wait_until(lambda: self.robot.loud_seconds() > before + 0.5, "the robot to speak")

    def stop_playing(self):
        self.find(STOP).click()
        self.find(PLAY).wait(value=0)
        wait_until(lambda: self.robot.pitch() == 0, "silence")

    def find_the_robot(self):
        line, page = f"Aki({self.robot.address})", self.find(ROBOT[1])
        self.search_for(line)
        self.pick(page.find("#robots"), line)
        page.find("#logIn").click()
        page.find("#user").type(USER)
        page.find("#password").type(PASSWORD)
        self.close_sheet()
        self.robot.wait_for("login accepted")
        self.wait_connected()

    def drive(self):
        self.desktop.xdotool("keydown", "Up")
        self.robot.wait_for("walk forward")
        self.desktop.xdotool("keyup", "Up")
        self.robot.wait_for("stop")
        self.key("ctrl+Left")
        self.robot.wait_for("head pan=[1-9]")
        self.find("ControlPanel1 #sit").click()
        self.find(STATUS).wait_text(self.text(SITTING))

    def film(self):
        self.robot.order("show ball")
        self.find(CAMERA_SWITCH).wait(value=1)  # with its marks
        self.find(PHOTO).click()
        wait_until(lambda: list(self.home.glob("Album/*.jpg")), "the photo")
        self.main.wait(enabled=True)
        self.find(FILM).click().wait(checked=True)
        holds_for(10, lambda: not self.look_for(MESSAGE), "it films")
        self.find(FILM).wait(checked=True).click()
        wait_until(lambda: list(self.home.glob("movies/*/REC_0/movies/*.wmv")), "the film")
        self.look_into_the_album()

    def look_into_the_album(self):
        [photo] = (self.home / "Album").iterdir()
        self.find(ALBUM).click()
        self.find("AlbumImageWnd1").wait_text(photo.name)
        self.find(ALBUM_WINDOW, self.text(FILMS)).click()
        wait_until(self.find("MovieWnd1 #days").rows, "the day of the film")[0].click()
        wait_until(self.find("MovieWnd1 #films").rows, "the film in the album")
        self.key("alt+F4")
        self.wait_gone(ALBUM_WINDOW)
        self.main.wait(active=True)

    def dance(self):
        folder = self.folder / "Dances"
        folder.mkdir()
        shutil.copy(BIN.parent / "showroom/Music/Walk in the park.mp3", folder / "Walk.mp3")
        self.make_tone(folder / "Whistle.mp3", 700, 60)
        self.find(MEDIA_VIEW).click()
        self.choose(LIBRARY, MY_MUSIC)
        self.import_folder(folder)
        self.choose(LIBRARY, MY_MUSIC, "Dances")
        self.robot.mark()
        self.play_row("Walk")
        for _ in range(2):
            self.robot.wait_for(r"motion \S+ \S")
        self.stop_playing()

    def talk(self):
        self.find(ROBOT_VIEW).click()
        self.expect_speech(lambda: self.say(self.sentence))
        self.stop_playing()

    def hear_the_news(self):
        (self.folder / "news.xml").write_text(
            f"<rss><channel><title>Garden</title><item><title>{self.news}</title></item></channel></rss>", "utf-8")
        address = self.serve(http.server.SimpleHTTPRequestHandler, directory=self.folder) + "/news.xml"
        self.find(MEDIA_VIEW).click()
        self.choose(NEWS, TECHNOLOGY)
        self.find(NEW).click()
        dialog = self.find(FEED_DIALOG).wait(active=True)
        dialog.find("#address").type(address).wait_text(address)
        dialog.find("#fetch").click()
        dialog.find("#articles", self.news)
        self.confirm(dialog.wait(active=True))
        self.expect_speech(lambda: self.play_row("Garden"))
        self.stop_playing()

    def change_settings(self):
        address, self.posts = self.serve_weblog()
        self.pick(self.open_page(OPTIONS).find("#sensorRate"), self.text(SENSORS_SELDOM))
        page = self.turn_to(WEBLOG)
        self.pick(page.find("#tool"), "MetaWeblog")
        for control, text in (("#address", address), ("#user", "me"), ("#password", "secret")):
            page.find(control).type(text)
        page.find("#fetch").click()
        page.find("#blog").wait_text("Dog")
        self.find(SHEET).wait(active=True)
        self.close_sheet()
        self.robot.wait_for("sensors skip=10")
        self.main.wait(enabled=True)

    def read_the_diary(self):
        text = wait_until(lambda: day_file(self.home / f"diary/{yesterday():%Y%m%d}/diary.dat"), "yesterday's page")
        self.find(DIARY_VIEW).click()
        self.find(PREVIOUS_DAY).click()
        self.find(ROBOT_TEXT).wait_text(text)
        return text

    def post_the_diary(self):
        text = self.read_the_diary()
        self.assertEqual(text.isascii(), self.language == "default")
        self.find(UPLOAD).click()
        self.find(MESSAGE).wait(active=True).find("#yes").click()
        self.answer(self.text(POSTED))
        self.assertIn(text.splitlines()[0], html.unescape(self.posts[0]["description"]))

    def keep_an_appointment(self):
        self.find(GRID).double_click(*self.place_of(datetime.date.today()))
        dialog = self.find(EVENT_DIALOG).wait(active=True)
        dialog.find(SUBJECT).type(self.subject)
        dialog.find(BROWSE).click()
        actions = self.find(ACTION_DIALOG).wait(active=True)
        self.pick(actions.find("#folders"), self.text(MY_MUSIC))
        self.choose("Dances", "Whistle", tree=f"{ACTION_DIALOG} TreeViewWnd3")
        self.confirm(actions)
        # An appointment of the present minute comes due at once.
        self.enter_time(dialog.wait(active=True).find(START), datetime.datetime.now() + datetime.timedelta(seconds=20))
        self.confirm(dialog)
        wait_until(lambda: abs(self.robot.pitch() - 700) < 20, "the song of the appointment", patience=120)

    def find_all_again(self):
        self.wait_connected()
        self.robot.wait_for("sensors skip=10")
        self.look_into_the_album()
        self.find(MEDIA_VIEW).click()
        self.choose(LIBRARY, MY_MUSIC, "Dances")
        self.wait_titles("Walk", "Whistle")
        self.choose(NEWS, TECHNOLOGY)
        self.row("Garden")
        self.find(DIARY_VIEW).click()
        wait_until(lambda: any(self.subject in row.text for row in self.find(APPOINTMENTS).rows()), "the appointment")
        self.read_the_diary()


if __name__ == "__main__":
    main()
