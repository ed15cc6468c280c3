"""The settings sheet, for the journeys that set something."""

from .journey import MESSAGE, SETTINGS, Journey
from .waiting import wait_until

SHEET, SEARCH = "SheetWnd", "IDD_KOVASEARCHDLG1"
# The place of each tab, and its page.
ROBOT, OPTIONS, WEBLOG, VOICES, KEYWORDS = ((0, "IDD_KOVASETPAGE1"), (1, "IDD_OPTIONPAGE1"), (3, "IDD_BLOGSETPAGE1"),
                                            (4, "IDD_TTSSETPAGE1"), (5, "IDD_KEYWORDSETPAGE1"))
NOBODY_FOUND, CHOOSE_ROBOT = 101100, 101101  # texts


class SheetJourney(Journey):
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

    def pick(self, box, start):
        """The first line of a drop-down list that begins so, by the keys."""
        index, line = next(each for each in enumerate(self.lines_of(box)) if each[1].startswith(start))
        box.click()
        self.key("Home", *["Down"] * index, "Return")
        box.wait_text(line)

    def close_sheet(self):
        self.find(f"{SHEET} #ok").click()
        self.wait_gone(SHEET)

    def search_for(self, *lines):
        """Until the robot page lists them all: on a busy machine a robot may answer too late."""
        page = self.find(ROBOT[1])

        def finds_all():
            page.find("#search").click()
            self.find(SEARCH)
            self.wait_gone(SEARCH)
            wait_until(lambda: self.look_for(MESSAGE) or page.find("#robots").text != "---", "the result")
            if self.look_for(MESSAGE):
                has_found = self.look_for(MESSAGE, self.text(CHOOSE_ROBOT))
                self.answer(self.text(CHOOSE_ROBOT if has_found else NOBODY_FOUND))
            missing = set(lines) - set(self.lines_of(page.find("#robots")))
            if missing:
                self.note_second_try(f"the search did not find {missing}")
            return not missing
        wait_until(finds_all, lines)
