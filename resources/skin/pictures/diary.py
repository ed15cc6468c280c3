"""The small window that counts while the diary is fetched."""

from look import *

WIDTH = 280

PICTURES = {
    "BASE_DIARYSTATUSWND1": picture(WIDTH, 44, rect(0, 0, WIDTH, 44, 10, TINT, stroke=DEEP) +
                                    icon("calendar", 22, 22, 20, DEEP)),
    # Its text begins 5 pixels from the corner, which is therefore a tight one.
    "BASE2_DIARYSTATUSWND1": picture(WIDTH, 66, rect(0, 0, WIDTH, 66, 4, PANEL, stroke=ALERT)),
    "CLOSE_DIARYSTATUSWND1": key_sheet(18, 18, "close", size=12),
}
