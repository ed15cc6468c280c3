"""What is confirmed in the settings acts at once, and is there at the next start."""

import re

from harness import *

SHEET, OK = "SheetWnd", "SheetWnd #1"
ROBOT, OPTIONS, VOICES, KEYWORDS = ((0, "IDD_KOVASETPAGE1"), (1, "IDD_OPTIONPAGE1"), (4, "IDD_TTSSETPAGE1"),
                                    (5, "IDD_KEYWORDSETPAGE1"))
DICTIONARY, SEARCH = "IDD_DICTIONARYEDITDLG1", "IDD_KOVASEARCHDLG1"
NOBODY_FOUND, SPEAK, SENSORS_SELDOM, VOLUME_SOFT, VOLUME_OFF = 101100, 169001, 171403, 171408, 171409


class InTheSheet(Journey):
    def open_page(self, tab):
        self.main.wait(enabled=True)
        self.find(SETTINGS).click()
        return self.turn_to(tab)

    def turn_to(self, tab):
        index, template = tab
        self.find(SHEET).wait(active=True).find("SysTabControl32").rows()[index].click()
        return self.find(template)

    @staticmethod
    def lines_of(box):
        return [line.name for popup in box.children() for line in popup.children()]

    def choose(self, box, start):
        """The first line of a drop-down list that begins so, by the keys."""
        index, line = next(each for each in enumerate(self.lines_of(box)) if each[1].startswith(start))
        box.click()
        self.key("Home", *["Down"] * index, "Return")
        box.wait_text(line)

    def confirm(self):
        self.find(OK).click()
        self.wait_gone(SHEET)

    def say(self, sentence):
        self.main.wait(enabled=True)
        self.find(CHAT_TAB).click()
        self.find(CHAT_BOX).type(sentence)
        self.key("Return")


class Choosing(InTheSheet):
    def test_the_robot_that_is_chosen_from_a_search_gets_the_link_and_the_volume(self):
        first, second = (self.add_robot(name=name, answers_search=True) for name in ("Aki & Co", "Bo"))
        self.start()
        page = self.find(ROBOT[1])
        aki, bo = f"Aki & Co({first.address})", f"Bo({second.address})"

        def search_finds_both():  # on a busy machine a robot may answer too late
            page.find("#1038").click()
            self.find(SEARCH)
            self.wait_gone(SEARCH)
            wait_until(lambda: self.look_for(MESSAGE) or len(self.lines_of(page.find("#1037"))) > 1, "the result")
            if self.look_for(MESSAGE):
                self.answer(self.text(NOBODY_FOUND))
            return {aki, bo} <= set(self.lines_of(page.find("#1037")))
        wait_until(search_finds_both, "both robots")
        self.choose(page.find("#1037"), aki)
        page.find("#1044").click()
        page.find("#1045").type(USER)
        page.find("#1046").type(PASSWORD)
        self.assertNotIn(PASSWORD, self.desktop.tree())
        page.find("#1049").click()
        first.wait_for("login accepted")
        self.wait_connected()

        page = self.open_page(ROBOT)
        self.choose(page.find("#1037"), bo)
        page.find("#1049").click()
        first.wait_for("disconnected")
        second.wait_for("remote on")
        self.wait_connected()

        volume = self.open_page(OPTIONS).find("#1055")
        level = int(second.state()["volume"])
        volume.wait_text(self.text(VOLUME_OFF - level))
        self.choose(volume, self.text(VOLUME_SOFT))
        self.choose(self.find(f"{OPTIONS[1]} #1045"), self.text(SENSORS_SELDOM))
        mark = second.mark()
        self.confirm()
        wait_until(lambda: {"volume 1", "sensors skip=10"} <= set(second.log(since=mark)), "the options at the robot")
        self.assertEqual(self.saved()["settings.sensorSkipRate"], "10")


class Speaking(InTheSheet):
    def test_a_keyword_makes_the_robot_gesture_after_a_restart_too(self):
        self.start_connected()
        page = self.open_page(KEYWORDS)
        page.find("#1057").type("biscuit")
        self.choose(page.find("ComboWnd2"), "Bark")
        page.find("#1059").click()
        self.confirm()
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
            page.find("#1054").type(sentence)
            button = page.find("#1053").click()
            wait_until(lambda: self.robot.loud_seconds() > before, "the sentence at the robot")
            button.wait_text(self.text(SPEAK))
            wait_until(lambda: max(self.robot.heard()[1][-8000:]) < 0.01, "its end")
            return self.robot.loud_seconds() - before

        self.choose(page.find("#1044"), "Velt")
        plain = seconds_of("月見里です")
        page.find("#1058").click()
        dictionary = self.find(DICTIONARY)
        dictionary.find("#1071").type("月見里")
        dictionary.find("#1072").type("やまなしやまなしやまなしやまなし")
        dictionary.find("#1074").click()
        dictionary.find("#100", "月見里")
        dictionary.find("#2").click()
        self.wait_gone(DICTIONARY)
        learnt = seconds_of("月見里です")
        self.assertGreater(learnt, plain * 1.5)

        page.find("#1055").click()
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
            folders = re.findall(r"VELTTTS/\w+", version.find("#100").text, re.ASCII)
            self.assertTrue(folders and all((BIN / folder).is_dir() for folder in folders), folders)
            close()
            self.wait_gone("DialogWnd")


if __name__ == "__main__":
    main()
