"""The version dialog, and the icons in the lists of the settings."""

from language import words
from look import *


def version(w=420, h=222):
    return picture(w, h, paper(w, h) + circle(84, 74, 56, TINT) + robot_figure(28, 26, 0.86, rim=QUIET) +
                   text(164, 76, "Quillon", 34, PAPER_INK, bold=True) + text(166, 102, words("Version 2.0", "バージョン2.0"), 14, DEEP) +
                   line(24, 140.5, w - 24, 140.5, EDGE))


PICTURES = {
    "BASE_KOVAVERSIONDLG1": version(),
    "CLOSE_BUTTON_KOVAVERSIONDLG1": button_sheet(24, 24, ["close"], "paper"),
    "ICON_0_MOTIONSELECTCOMBOWND1": picture(16, 16, icon("motion", 8, 8, 16, MUTED)),
    "ICON_1_MOTIONSELECTCOMBOWND1": picture(16, 16, icon("motion", 8, 8, 16, DEEP)),
    "ICON_0_ERRORLOGWND1": picture(16, 16, icon("calendar", 8, 8, 16, DEEP)),
}
