"""The robot's diary: how it is fetched, and what it knows about the owners."""

import datetime
import xml.etree.ElementTree as ElementTree

from harness import *

STATUS_WINDOW, FIRST_PAGE, OWNER_PAGE, OWNER_TAB = "DiaryStatusWnd1", "IDD_KOVASETPAGE1", "IDD_OWNERSETPAGE1", 2
PREVIOUS_DAY, ROBOT_TEXT = "ScheduleCtrlWnd1 #previousDay", "ScheduleCtrlWnd1 #robotText"
SECOND_NAME, SECOND_MONTH, SECOND_DAY = (f"{OWNER_PAGE} #{name}" for name in ("name2", "month2", "day2"))
FETCHING_DAY, LOGIN_REFUSED, LOGIN_REFUSED_TITLE = 302002, 302004, 302006  # texts
AGE = 6  # in its first week the robot is on every day


def days_ago(count):
    return datetime.date.today() - datetime.timedelta(count)


class Diary(Journey):
    def add_robot(self, **options):
        return super().add_robot(options=["--start-day", f"{days_ago(AGE):%Y%m%d}"])

    def pages(self):
        return {file.parent.name: file.read_bytes()[4:-2].decode("utf-16-le")
                for file in self.home.glob("diary/*/diary.dat")}

    def open_settings(self):
        self.find(SETTINGS).click()
        return wait_until(lambda: next((window for window in self.desktop.children()
                                        if window.look_for(FIRST_PAGE)), None), "the settings")

    def choose(self, box, index):
        self.find(box).click()
        self.key("Home", *["Down"] * index, "Return")

    def test_the_first_meeting_and_a_birthday(self):
        yesterday = days_ago(1)
        self.environment["http_proxy"] = "http://127.0.0.1:9"  # nobody is there; the robot is asked directly
        self.robot.order(f"fault page /DIARY/{yesterday:%Y%m%d}.XML held")
        self.prepare_home(connectCheck=False)  # the diary needs no link, and waits only so long for an answer
        self.start()
        self.find(STATUS_WINDOW).wait_text(self.text(FETCHING_DAY).replace("[COUNT]", str(AGE)).replace("[NUM]", str(AGE)))
        self.shot("diary_status")

        sheet = self.open_settings()
        sheet.rows()[OWNER_TAB].click()
        self.find(SECOND_NAME).type("Jonas")
        self.choose(SECOND_MONTH, yesterday.month)
        self.choose(SECOND_DAY, yesterday.day)
        wait_until(lambda: len(list(self.home.glob("work/OwnerImages/owner?.jpg"))) == 3, "the owners' pictures")
        self.shot("diary_owners")
        sheet.find("#ok").click()
        self.main.wait(enabled=True, active=True)
        self.find(CONNECT).click()
        self.wait_connected()
        self.key("Up")
        self.robot.wait_for("walk")
        self.close()  # does not wait for the silent robot
        self.assertEqual(sorted(self.pages()), [f"{days_ago(age):%Y%m%d}" for age in range(AGE, 1, -1)])
        self.assertEqual(ElementTree.parse(self.home / "diary/DiaryZvkLog.xml").find("zvk_log").get("navicount"), "1")

        since = self.robot.mark()
        self.start()
        self.find(STATUS_WINDOW)
        self.find(DIARY_VIEW).click()
        self.find(PREVIOUS_DAY).click()
        self.robot.order("fault none")
        self.wait_gone(STATUS_WINDOW)
        wait_until(lambda: "Jonas" in self.find(ROBOT_TEXT).text, "the birthday's page")
        self.shot("diary_birthday")
        self.assertEqual(len(self.pages()), AGE)
        self.assertRegex(" ".join(self.robot.log("web /PHOTO", since)), r"^web /PHOTO/IMG4\w+.JPG$")

    def test_a_refused_login_is_told(self):
        self.robot.order("fault page /ALBUM/ALBUM.FRM 401")
        self.start_connected()
        self.find(STATUS_WINDOW).wait_text(f"{self.text(LOGIN_REFUSED_TITLE)}\n{self.text(LOGIN_REFUSED)}")
        self.shot("diary_refused")
        self.main.wait(active=True)

        sheet = self.open_settings()
        self.wait_gone(STATUS_WINDOW)  # it would cover the fields that it speaks of
        sheet.find("#cancel").click()
        self.find(STATUS_WINDOW).find("#close").click()
        self.wait_gone(STATUS_WINDOW)


if __name__ == "__main__":
    main()
