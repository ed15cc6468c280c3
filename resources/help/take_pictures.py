"""Takes the pictures of the help anew, from the running program. Once for each language:

    QUILLON_BIN=build/release/bin JOURNEY_LANGUAGE=Japan /usr/bin/python3 -B resources/help/take_pictures.py
"""

import os
import pathlib
import sys

HERE = pathlib.Path(__file__).resolve().parent
sys.path.insert(0, str(HERE.parents[1] / "tests/journeys"))
os.environ["JOURNEY_SCALE"] = "2"

import datetime

from PIL import Image, ImageChops, ImageDraw

from harness import *
from harness.library import ALBUMS, LIBRARY, LibraryJourney

PREVIOUS_DAY, DELETE_PHOTO, ROBOT_TEXT = (
    f"ScheduleCtrlWnd1 #{name}" for name in ("previousDay", "deletePhoto", "robotText"))
SETTLING = 1.5  # seconds in which buttons fade and marks appear


def without_desktop(picture):
    """The black that lies around a shaped window becomes transparent."""
    red, green, blue = picture.convert("RGB").split()
    mask = Image.new("L", (picture.width + 2, picture.height + 2))
    mask.paste(ImageChops.lighter(red, ImageChops.lighter(green, blue)).point(lambda value: 255 if value else 0), (1, 1))
    ImageDraw.floodfill(mask, (0, 0), 1)
    picture.putalpha(mask.point(lambda value: 0 if value == 1 else 255).crop((1, 1, mask.width - 1, mask.height - 1)))
    return picture.crop(picture.getchannel("A").getbbox())


class Pictures(LibraryJourney):
    robot_options = WITH_A_PAST

    def take(self, name):
        """Of the window in front, without its frame."""
        self.desktop.xdotool("mousemove", 0, 0)
        time.sleep(SETTLING)
        facts = self.desktop.run("xwininfo", "-id", self.desktop.xdotool("getactivewindow").strip()).decode()
        left, top, width, height = map(int, re.findall(r"(?:Absolute .*|Width|Height): +(-?\d+)", facts))
        picture = without_desktop(self.desktop.picture().crop((left, top, left + width, top + height)))
        (HERE / self.language).mkdir(exist_ok=True)
        picture.save(HERE / self.language / f"{name}.webp", quality=80, method=6)

    def test_the_first_connection(self):
        self.start()
        page = self.find("IDD_KOVASETPAGE1")
        page.find("#useAddress").click()
        page.find("#address").type("192.168.0.20")
        page.find("#logIn").click().wait(checked=True)
        page.find("#user").type(USER)
        page.find("#password").type(PASSWORD)
        self.take("connect")

    def test_the_views(self):
        shutil.copytree(BIN.parent / "showroom/Music", self.music, dirs_exist_ok=True)
        self.start_connected(imageMode=0)
        wait_until(lambda: (self.home / f"diary/{datetime.date.today() - datetime.timedelta(1):%Y%m%d}/diary.dat").exists(),
                   "the diary")
        self.wait_gone("DiaryStatusWnd1")

        for count, place in enumerate(("0 0 90", "0 0 200", "0 0 0"), 1):
            self.robot.order(f"put {place}")
            self.find(PHOTO).click()
            wait_until(lambda: len(list(self.home.glob("Album/*.jpg"))) == count, "the photo")
            self.main.wait(enabled=True)
        self.take("robot")
        self.find(ALBUM).click()
        self.find("AlbumWnd1").wait(active=True)
        self.take("album")
        self.key("alt+F4")
        self.main.wait(active=True)

        self.find(SETTINGS).click()
        self.find("SheetWnd SysTabControl32").rows()[1].click()
        self.take("settings")
        self.key("Escape")
        self.main.wait(active=True)

        self.find(DIARY_VIEW).click()
        self.find(PREVIOUS_DAY).click()
        while not self.find(DELETE_PHOTO).enabled:  # not every day has a photo
            text = self.find(ROBOT_TEXT).text
            self.find(PREVIOUS_DAY).click()
            wait_until(lambda: self.find(ROBOT_TEXT).text != text, "the day before")
        self.take("diary")

        self.find(MEDIA_VIEW).click()
        self.choose(LIBRARY, ALBUMS, "A day at home")
        self.play_row("Morning song")
        self.take("media")


main()
