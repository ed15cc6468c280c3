"""The figure beside the camera picture: it follows the robot, and obeys mouse and settings."""

import time

from harness import *

PANEL, PAGE = "Kova3DPanel1", "IDD_KOVA3DSETPAGE1"
VIEW, PREVIEW = f"{PANEL} KovaDrawWnd1", f"{PAGE} KovaDrawWnd1"
RESET, PAN, TURN, ZOOM = (f"{PANEL} #{name}" for name in ("reset", "pan", "turn", "zoom"))
LIGHT, BACKGROUND, FLOOR = (f"{PAGE} #{name}" for name in ("light", "back", "floor"))
MODEL_TAB = 6


def middle_of(picture, is_part):
    """Of the pixels that belong to a part, in parts of the picture's size."""
    found = [divmod(index, picture.width) for index, pixel in enumerate(picture.convert("RGB").getdata()) if is_part(*pixel)]
    count = max(len(found), 1)
    return sum(x for _, x in found) / count / picture.width, sum(y for y, _ in found) / count / picture.height


def ears(picture):
    return middle_of(picture, lambda red, green, blue: red > blue + 100)


def darkness(picture):
    """Mostly the face screen."""
    return sum(picture.crop((0, 0, picture.width, picture.height // 2)).convert("L").histogram()[:45])


class Figure(Journey):
    def still(self, path=VIEW):
        """The picture once it has stopped changing."""
        wait_until(lambda: self.robot.state()["busy"] == "0", "the robot to keep still")
        view, last = self.find(path), [None, 0]

        def settled():
            picture = view.picture()
            if picture != last[0]:
                last[:] = picture, time.monotonic()
            return time.monotonic() - last[1] > 0.8 and picture
        return wait_until(settled, "the figure to keep still")

    def wait_picture(self, condition, what, path=VIEW):
        view = self.find(path)
        wait_until(lambda: condition(view.picture()), what)

    def test_it_follows_the_robot_and_the_mouse(self):
        self.start_connected()
        home = self.still()
        # The camera stands before its right side: turned to its left, the face screen goes out of sight.
        self.find("NeckPanel1 XYControlWnd1").click(0.1, 0.5)
        self.wait_picture(lambda now: darkness(now) < darkness(home) / 2, "the head to turn away")
        self.find("NeckPanel1 XYControlWnd1").double_click(0.5, 0.5)
        self.key("F4")
        self.wait_picture(lambda now: ears(now)[1] > ears(home)[1] + 0.1, "the figure to lie down")

        home = self.still()
        for mode in (TURN, ZOOM, PAN):
            self.find(mode).click().wait(checked=True)
            self.assertEqual([each for each in (PAN, TURN, ZOOM) if self.find(each).checked], [mode])
            view = self.find(VIEW)
            self.desktop.drag(view.point(0.5, 0.2), view.point(0.8, -0.3))  # ends outside
            moved = self.still()
            self.assertNotEqual(moved, home)
            self.desktop.xdotool("mousemove", *view.point(0.1, 0.9))
            self.assertEqual(self.still(), moved)
            self.find(RESET).click()
            self.wait_picture(lambda now: now == home, "the first picture")

        self.find(CONNECT).click()
        self.wait_gone(VIEW)
        self.find(RESET).wait(enabled=False)

    def dress(self):
        self.find(SETTINGS).click()
        self.find("SheetWnd SysTabControl32").rows()[MODEL_TAB].click()
        for change in (lambda: self.find(BACKGROUND).type(str(BIN / "ModelData/Background.bmp")),
                       lambda: self.find(FLOOR).type(str(BIN / "ModelData/Floor.bmp")),
                       lambda: self.key("alt+l", "Down")):
            before = self.find(PREVIEW).picture()
            change()
            self.wait_picture(lambda now: now != before, "the preview to change", PREVIEW)

    def test_settings_hold_after_ok_and_a_restart_but_not_after_cancel(self):
        self.start_connected()
        plain = self.still()
        self.dress()
        self.find("SheetWnd BUTTON#cancel").click()
        self.wait_gone("SheetWnd")
        self.wait_picture(lambda now: now == plain, "the plain picture")
        self.dress()
        self.find("SheetWnd BUTTON#ok").click()
        self.wait_gone("SheetWnd")
        dressed = self.still()
        self.assertNotEqual(dressed, plain)
        self.close()
        self.start_connected()
        self.wait_picture(lambda now: now == dressed, "the same picture after the start")


main()
