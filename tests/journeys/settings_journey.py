"""What is confirmed in the settings acts at once, and is there at the next start."""

import re

from harness import *
from harness.sheet import *

DICTIONARY = "IDD_DICTIONARYEDITDLG1"
SPEAK, SENSORS_SELDOM, VOLUME_SOFT, VOLUME_OFF = 169001, 171403, 171408, 171409


class Choosing(SheetJourney):
    def test_the_robot_that_is_chosen_from_a_search_gets_the_link_and_the_volume(self):
        first, second = (self.add_robot(name=name, answers_search=True) for name in ("Aki & Co", "Bo"))
        self.start()
        page = self.find(ROBOT[1])
        aki, bo = f"Aki & Co({first.address})", f"Bo({second.address})"
        self.search_for(aki, bo)
        self.pick(page.find("#robots"), aki)
        page.find("#logIn").click()
        page.find("#user").type(USER)
        page.find("#password").type(PASSWORD)
        self.assertNotIn(PASSWORD, self.desktop.tree())
        page.find("#connectNow").click()
        first.wait_for("login accepted")
        self.wait_connected()

        page = self.open_page(ROBOT)
        self.pick(page.find("#robots"), bo)
        page.find("#connectNow").click()
        first.wait_for("disconnected")
        second.wait_for("remote on")
        self.wait_connected()

        volume = self.open_page(OPTIONS).find("#volume")
        level = int(second.state()["volume"])
        volume.wait_text(self.text(VOLUME_OFF - level))
        self.pick(volume, self.text(VOLUME_SOFT))
        self.pick(self.find(f"{OPTIONS[1]} #sensorRate"), self.text(SENSORS_SELDOM))
        mark = second.mark()
        self.close_sheet()
        wait_until(lambda: {"volume 1", "sensors skip=10"} <= set(second.log(since=mark)), "the options at the robot")
        self.assertEqual(self.saved()["settings.sensorSkipRate"], "10")

        second.close()
        page = self.open_page(ROBOT)
        self.search_for(aki)
        page.find("#robots").wait(text="---", focused=True)  # the login is not for whoever answers


class Speaking(SheetJourney):
    def test_a_keyword_makes_the_robot_gesture_after_a_restart_too(self):
        self.start_connected()
        page = self.open_page(KEYWORDS)
        page.find("#keyword").type("biscuit")
        self.pick(page.find("ComboWnd2"), "Bark")
        page.find("#add").click()
        self.close_sheet()
        for is_last in (False, True):
            self.say("Is there a biscuit for me?")
            self.robot.wait_for("motion .* Bark")
            self.close()
            if not is_last:
                self.start_connected()

    def test_a_voice_is_tried_before_ok_and_learns_a_word(self):
        self.start_connected()
        page = self.open_page(VOICES)

        def seconds_of(sentence):
            before = self.robot.loud_seconds()
            page.find("#testText").type(sentence)
            button = page.find("#test").click()
            wait_until(lambda: self.robot.loud_seconds() > before, "the sentence at the robot")
            button.wait_text(self.text(SPEAK))
            wait_until(lambda: max(self.robot.heard()[1][-8000:]) < 0.01, "its end")
            return self.robot.loud_seconds() - before

        self.pick(page.find("#voice"), "Velt")
        plain = seconds_of("月見里です")
        page.find("#dictionary").click()
        dictionary = self.find(DICTIONARY)
        dictionary.find("#word").type("月見里")
        dictionary.find("#reading").type("やまなしやまなしやまなしやまなし")
        dictionary.find("#add").click()
        dictionary.find("#words", "月見里")
        dictionary.find("#close").click()
        self.wait_gone(DICTIONARY)
        learnt = seconds_of("月見里です")
        self.assertGreater(learnt, plain * 1.5)

        page.find("#speed").click()
        self.key("End")
        self.assertLess(seconds_of("月見里です"), learnt * 0.8)


class About(Journey):
    def test_the_version_names_the_licences_and_closes_by_mouse_and_key(self):
        self.prepare_home(connectCheck=False)
        self.start()
        for close in (lambda: version.find("ImageButton2").click(), lambda: self.key("Escape")):
            self.main.wait(enabled=True)
            self.find(LOGO).click()
            version = self.find("DialogWnd").wait(active=True)
            folders = re.findall(r"VELTTTS/\w+", version.find("#text").text, re.ASCII)
            self.assertTrue(folders and all((BIN / folder).is_dir() for folder in folders), folders)
            close()
            self.wait_gone("DialogWnd")


if __name__ == "__main__":
    main()
