"""Photos, films and cards."""

import subprocess

from harness import *

ALBUM_WINDOW, CARD_EDITOR, ACTION_DIALOG = "AlbumWnd1", "IDD_VPREDITDLG1", "IDD_ACTIONSELECTDLG1"
SHEET, CAMERA_SWITCH, CARDS = "SheetWnd", "ImagePanel1 #switch", "MediaPanel1 #cards"
PICTURE_DIALOG = "DialogWnd"
DELETE, DELETE_THE_DAY, NO_FOLDER = 191903, 191911, 100130  # texts


def probe(path, entries):
    return subprocess.run(["ffprobe", "-v", "error", "-select_streams", "v", "-show_entries", entries, "-of", "csv=p=0",
                           path], check=True, capture_output=True, text=True).stdout.strip()


class Camera(Journey):
    def test_a_photo_during_a_film_and_both_in_the_album(self):
        self.start_connected()
        self.find(FILM).click().wait(checked=True)
        self.robot.wait_for("microphone on")
        self.find(PHOTO).click()
        for step in ("speaker off", "camera on 412x318", "motion .* Capture", "speaker on", "camera on 204x159"):
            self.robot.wait_for(step)
        self.main.wait(enabled=True)
        [photo] = (self.home / "Album").iterdir()
        self.assertEqual(probe(photo, "stream=width,height"), "412,318")
        wait_until(lambda: any(file.stat().st_size > 20000 for file in self.home.glob("movies/*/REC_0/movies/*")),
                   "the film to grow")
        self.find(FILM).wait(checked=True).click()
        [film] = wait_until(lambda: list(self.home.glob("movies/*/REC_0/movies/*.wmv")), "the film")
        self.assertEqual(probe(film, "stream=width,height"), "204,160")

        self.find(ALBUM).click()
        self.find("AlbumImageWnd1").wait_text(photo.name)
        since = self.robot.mark()
        self.find(ALBUM_WINDOW).wait(active=True)
        self.key("Up")  # no list has the focus yet
        self.find("PhotoListWnd1").click(0.05, 0.3)
        self.key("Left", "Right")
        self.find(ALBUM_WINDOW, self.text(171901)).click()
        wait_until(self.find("MovieWnd1 #films").rows, "the film in the album")
        self.find("MovieWnd1 #films").double_click(0.5, 0.15)
        wait_until(lambda: self.opened.exists() and self.opened.read_text() == f"{film}\n", "the film to be opened")
        self.key("Up")
        self.find("MovieWnd1 #delete").click()
        self.answer(self.text(200026))
        wait_until(lambda: not any((self.home / "movies").iterdir()), "the day's folder to go")
        self.assertEqual(self.robot.log("walk", since), [], "the album's arrow keys are its own")
        self.key("alt+F4")
        self.wait_gone(ALBUM_WINDOW)
        self.main.wait(active=True)
        self.key("Up")
        self.robot.wait_for("walk forward")

    def test_a_film_that_the_robot_asks_for_outlasts_the_settings_and_the_card_editor(self):
        def film_under(dialog, button):
            self.find(dialog).wait(active=True)
            self.robot.order("record 1 1")
            film.wait(checked=True)
            self.find(f"{dialog} BUTTON#{button}").click()
            self.wait_gone(dialog)
            holds_for(1, lambda: film.checked, "it films")
            self.robot.order("record off")
            film.wait(checked=False)
        self.start_connected()
        film = self.find(FILM)
        self.find(SETTINGS).click()
        film_under(SHEET, "ok")
        self.find(CAMERA_SWITCH).double_click()  # by way of the picture without marks
        self.robot.wait_for("camera off")
        self.find(MEDIA_VIEW).click()
        self.find(CARDS).click()
        self.robot.wait_for("camera on")
        film_under(CARD_EDITOR, "close")

    def test_a_film_that_cannot_be_made_is_told_once_for_the_robot_and_each_time_for_the_owner(self):
        self.prepare_home()
        (self.home / "movies").write_text("in the way of the folder")
        self.start_connected()
        film = self.find(FILM)
        for _ in range(3):
            self.robot.order("record 1 1")
            self.robot.order("record off")
        self.answer(self.text(NO_FOLDER))
        self.robot.order("record 1 1")
        holds_for(1, lambda: not self.look_for(MESSAGE), "nothing more is said")
        film.click()
        self.answer(self.text(NO_FOLDER))
        film.wait(checked=False)

    def test_the_wait_for_a_restarting_robot_comes_before_a_question_of_the_album(self):
        self.start_connected()
        self.find(PHOTO).click()
        self.robot.wait_for("motion .* Capture")
        self.main.wait(enabled=True)
        self.find(ALBUM).click()
        self.find("PhotoWnd1", self.text(DELETE)).click()
        self.find(MESSAGE).wait(active=True)
        self.robot.order("restart")
        waiting = self.find(PICTURE_DIALOG).wait(active=True)
        waiting.children()[0].click()
        waiting.wait(showing=False)
        self.answer(self.text(DELETE_THE_DAY))
        wait_until(lambda: not any((self.home / "Album").iterdir()), "the photo to go")

    def test_a_taught_card_plays_its_action_also_after_a_restart(self):
        self.make_tone(self.music / "a.mp3", 440, 30, title="Concert pitch", artist="Tuning fork", album="Tones")
        self.start_connected()
        self.find(MEDIA_VIEW).click()
        self.find(CARDS).click()
        self.find(f"{CARD_EDITOR} #teach").click()
        self.find(f"{CARD_EDITOR} #firstCard").wait_text(self.text(173001)).click()
        self.find(f"{CARD_EDITOR} #choose").click()
        self.find(ACTION_DIALOG, "Tuning fork").click()
        self.find(f"{ACTION_DIALOG} #ok").click()
        self.find(f"{CARD_EDITOR} #action").wait_text("Tuning fork")
        self.find(f"{CARD_EDITOR} #close").click()
        self.wait_gone(CARD_EDITOR)

        for is_last in (False, True):
            self.robot.order("card off")
            self.robot.wait_for("loses card 0")
            self.robot.order("card 1")
            wait_until(lambda: "Concert pitch" in self.find(TITLE).text, "the action to play")
            self.robot.wait_for_tone(440)
            self.close()
            if not is_last:
                self.start()
                self.find(ROBOT_VIEW).click()
                self.wait_connected()


main()
