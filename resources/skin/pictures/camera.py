"""The marks on the camera picture, the radar, and the dialogs of photo, restart and cards."""

from language import words
from look import *

PINK = "#FF6FAE"
SHADE = "#10161B"  # round every mark, so that it can be read on a bright picture too

PICTURES = {}


def edged(d, color, width):
    return path(d, stroke=SHADE, width=width + 2, opacity=0.55) + path(d, stroke=color, width=width)


def ring(x, y, r, color, width):
    return (circle(x, y, r, stroke=SHADE, stroke_opacity=0.55, width=width + 2) +
            circle(x, y, r, stroke=color, width=width))


def corners(size, arm, color, width):
    a, b = width / 2 + 1, size - width / 2 - 1
    return edged(f"M{a} {a + arm} V{a} H{a + arm} M{b - arm} {a} H{b} V{a + arm} "
                 f"M{b} {b - arm} V{b} H{b - arm} M{a + arm} {b} H{a} V{b - arm}", color, width)


def scaled(size, field, shapes):
    return size, size, f'<g transform="scale({size / field})">{shapes}</g>'


def badge(size, name, color):
    return scaled(size, 36, circle(18, 18, 17, SHADE, 0.72) + circle(18, 18, 16.5, stroke=color, width=1.5) +
                  icon(name, 18, 18, 24, color))


# --- the overlay: one set for the window, and one for each size of the camera --------------------

for style, (width, height) in enumerate(((270, 210), (102, 79), (204, 159), (412, 318))):
    mark, sign, hair = width // 7 // 2 * 2 + 2, width // 8 // 2 * 2 + 4, 1 if style == 1 else 3
    cell = width // 26, height // 20
    overlay = {
        "BLOCK": (*cell, rect(0, 0, *cell, 1, PINK, 0.12, stroke="#FFFFFF", stroke_opacity=0.30)),
        "BALL": scaled(mark, 40, ring(20, 20, 17, ACCENT_LIGHT, 2.4)),
        "BONE": scaled(mark, 40, edged("M20 3 L37 20 L20 37 L3 20Z", ACCENT_LIGHT, 2.4)),
        "PINK": scaled(mark, 40, at(6, 6, corners(28, 7, PINK, 2.4))),
        "OBJ_V": (hair, 8, rect(0, 0, hair, 8, 0, SHADE, 0.22) + rect(hair // 2, 0, 1, 8, 0, ACCENT_LIGHT, 0.75)),
        "OBJ_H": (8, hair, rect(0, 0, 8, hair, 0, SHADE, 0.22) + rect(0, hair // 2, 8, 1, 0, ACCENT_LIGHT, 0.75)),
        "VPR": scaled(2 * mark, 64, rect(0, 0, 64, 64, 0, ACCENT, 0.16) +
                      rect(0, 0, 64, 64, 2, stroke=SHADE, stroke_opacity=0.6, width=5) +
                      rect(1, 1, 62, 62, 2, stroke=ACCENT_LIGHT, width=3)),
        "FACE": scaled(height // 2, 96, corners(96, 22, "#FFFFFF", 4.5)),
        "VOICE": badge(sign, "sound", ACCENT_LIGHT),
        "CLIFF": badge(sign, "cliff", ALERT),
        "COLLISION": badge(sign, "bump", ALERT),
        "HOLDBONE": badge(sign, "bone", ACCENT_LIGHT),
        "RELEASEBONE": badge(sign, "bone", INK),
    }
    for name, symbol in (("APPETITE", "charge"), ("EXERCISE", "paw"), ("AFFECTION", "star"),
                         ("CURIOSITY", "search"), ("AWAKENING", "eye")):
        overlay[name] = badge(sign, symbol, INK)
    PICTURES.update({f"{name}_{style}_INFORENDER1": drawing for name, drawing in overlay.items()})

# --- the radar: its things lie on the dark ground or in the bright cone of the view --------------


def robot_from_above():
    paws = "".join(rect(x, y, 3.5, 5, 1.5, "#7D8B99", stroke=SHADE, width=0.6) for x in (3, 13.5) for y in (9, 17))
    return (paws + path("M10 21 V24.5", stroke=WARM, width=2) + rect(5.5, 8, 9, 14, 3.5, PANEL, stroke=SHADE) +
            path("M5.5 6 L3.2 8 L6 8.6Z M14.5 6 L16.8 8 L14 8.6Z", WARM, WARM, 1) +
            rect(5, 1, 10, 8.5, 3, PANEL, stroke=SHADE) + rect(7, 2, 6, 2.4, 1, "#20303A"))


radar = {
    "BASE": (132, 132, rect(0, 0, 132, 132, 0, PANEL) + well(0, 0, 132, 132) +
             "".join(circle(66, 66, r, stroke=ACCENT_LIGHT, stroke_opacity=0.16) for r in (17, 34, 51, 62)) +
             line(66.5, 4, 66.5, 128, ACCENT_LIGHT, 0.12) + line(4, 66.5, 128, 66.5, ACCENT_LIGHT, 0.12)),
    "ROUTE": (8, 8, circle(4, 4, 2.6, WELL, stroke=ACCENT, width=1.6)),
    "ROUTE2": (6, 6, circle(3, 3, 2, ACCENT)),
    "ESEN": (8, 8, circle(4, 4, 3, QUIET)),
    "BONE": scaled(16, 24, circle(12, 12, 12, SHADE, 0.8) + icon("bone", 12, 12, 20, PINK)),
    "BALL": (12, 12, circle(6, 6, 5, PINK, stroke=SHADE) + circle(4.5, 4.5, 1.2, "#FFFFFF", 0.8)),
    "KOVA": (20, 26, robot_from_above()),
    "FACE": (14, 14, circle(7, 7, 6, "#FFFFFF", stroke=SHADE) + circle(5, 6, 0.9, SHADE) +
             circle(9, 6, 0.9, SHADE) + path("M4.6 8.6 Q7 10.8 9.4 8.6", stroke=SHADE)),
    "STATION1": scaled(20, 24, circle(12, 12, 10, DEEP, stroke=SHADE) + icon("charge", 12, 12, 14, "#FFFFFF")),
    "STATION2": (32, 38, rect(1, 1, 30, 36, 8, DEEP, stroke=ACCENT_LIGHT)),
    "STATION3": (6, 6, circle(3, 3, 2.4, ACCENT_LIGHT, stroke=SHADE, width=0.8)),
}
for sector in range(8):  # waves that run towards the robot
    radar[f"VOICE{sector}"] = (18, 18, f'<g transform="rotate({-45 * sector} 9 9)">' +
                               edged("M9 4.5 V4.6 M6 7 Q9 10 12 7 M3.6 10 Q9 15.4 14.4 10", ACCENT_LIGHT, 1.5) + "</g>")
PICTURES.update({f"{name}_KOVARADERWND1": drawing for name, drawing in radar.items()})
PICTURES["BASE_KOVARADERPANEL1"] = (150, 146, rect(0, 0, 150, 146, 0, SHEET) + rect(0, 1, 150, 145, 8, PANEL, stroke=EDGE))

# --- dialogs and the album -----------------------------------------------------------------------

PICTURES["BASE_CAPTUREDLG1"] = waiting_dialog("camera", words("Taking a photo", "写真を撮っています"),
                                              words("Hold still for a moment.", "少しの間、そのままお待ちください。"))
PICTURES["BASE_REBOOTDLG1"] = (312, 92, (
    paper(312, 92) + circle(42, 46, 24, TINT) + icon("turn", 42, 46, 28, DEEP) +
    text(80, 24, words("The robot is restarting", "ロボットを再起動しています"), 14, PAPER_INK, bold=True) +
    "".join(circle(84 + 13 * i, 46, 3.5, ACCENT, 1 - 0.2 * i) for i in range(5)) +
    text(80, 78, words("Connecting again in three minutes.", "3分後にもう一度接続します。"), 11, MUTED)))
for row in range(8):
    PICTURES[f"CLOSE_{row}_REBOOTDLG1"] = (136, 26, button_cell(136, 26, row % 4, False, "paper",
                                                                label=words("Stop waiting", "待つのをやめる")))

for state in range(4):
    PICTURES[f"XYCTRL_{state}_VPREDITDLG1"] = (96, 96, pad(96, state))
    PICTURES[f"XYCTRL_{state + 4}_VPREDITDLG1"] = (16, 16, knob(16, state))
PICTURES["RECEIVEIMAGE_VPREDITDLG1"] = badge(36, "eye", ACCENT_LIGHT)

PICTURES["PREV_BUTTON_ALBUMIMAGEWND1"] = key_sheet(44, 26, "left", style="paper")
PICTURES["NEXT_BUTTON_ALBUMIMAGEWND1"] = key_sheet(44, 26, "right", style="paper")
