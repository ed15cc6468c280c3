"""What the gallery shows: one picture of each kind."""

import math

from look import *

GALLERY_W, GALLERY_H = 800, 520
PAGE_LIGHT = "#F3F5F7"  # the ground of dialogs, on which standard controls stand


def gallery_ground():
    return (GALLERY_W, GALLERY_H, shell(GALLERY_W, GALLERY_H) + icon("robot", 34, 28, 24, ACCENT_LIGHT) +
            text(54, 33, "Quillon", 15, INK, bold=True) + text(122, 33, "gallery", 15, QUIET))


def pulse(height, beats):
    """Repeats without a seam, since it slides round."""
    w, h = 96, 26
    middle = h / 2
    if beats == 0:
        points = f"M0 {middle} H{w}"
    else:
        step = w / beats
        points = f"M0 {middle}"
        for i in range(beats):
            x = i * step
            points += (f" L{x + step * .38:.1f} {middle} L{x + step * .46:.1f} {middle - height:.1f}"
                       f" L{x + step * .56:.1f} {middle + height * .7:.1f} L{x + step * .64:.1f} {middle}"
                       f" L{x + step:.1f} {middle}")
    return w, h, (rect(0, 0, w, h, 0, WELL) +
                  f'<path d="{points}" fill="none" stroke="{ACCENT_LIGHT if beats else QUIET}" '
                  f'stroke-width="1.6" stroke-linejoin="round"/>')


def gauge():
    """No report, normal, low; shown from the left up to the value."""
    w, h = 60, 12
    shapes = ""
    for column, color in enumerate((QUIET, ACCENT, ALERT)):
        for bar in range(10):
            shapes += rect(column * w + bar * 6, 0, 5, h, 1, color, 0.45 if column == 0 else 1)
    return 3 * w, h, shapes


def lights():
    w, h = 26, 11
    return 2 * w, h, light(4, 2, w - 8, h - 4, False) + light(w + 4, 2, w - 8, h - 4, True)


def splash():
    w, h = 420, 200
    define, fill = gradient("#FFFFFF", "#E6EDF1")
    shapes = define + rect(0, 0, w, h, 14, fill, stroke="#8E9AA6")
    for i in range(7):
        shapes += circle(338, 92, 34 + i * 24, stroke=ACCENT, stroke_opacity=0.30 - i * 0.04, width=1.4)
    shapes = (f'<defs><clipPath id="c"><rect x="1" y="1" width="{w - 2}" height="{h - 2}" rx="13"/>'
              f'</clipPath></defs><g clip-path="url(#c)">{shapes}</g>')
    return w, h, (shapes + icon("robot", 338, 92, 72, "#147884") + text(26, 84, "Quillon", 40, PAPER_INK, bold=True) +
                  text(28, 110, "2.0", 15, "#5C6875"))


PICTURES = {
    "BASE_GALLERY1": gallery_ground(),
    "PAGE_GALLERY1": (706, 452, card(0, 0, 706, 452) + well(14, 416, 678, 24)),
    "LIGHT_GALLERY1": (706, 452, rect(0, 0, 706, 452, 8, PAGE_LIGHT) + well(14, 416, 678, 24)),
    "MIN_BUTTON_GALLERY1": button_sheet(24, 22, ["minimize"], "bare"),
    "CLOSE_BUTTON_GALLERY1": button_sheet(24, 22, ["close"], "bare"),
    "PLAY_BUTTON_GALLERY1": button_sheet(38, 34, ["play", "stop"]),
    "PREV_BUTTON_GALLERY1": button_sheet(34, 34, ["previous"]),
    "NEXT_BUTTON_GALLERY1": button_sheet(34, 34, ["next"]),
    "RECORD_BUTTON_GALLERY1": button_sheet(34, 34, ["record"], tint=ALERT),
    "SOUND_BUTTON_GALLERY1": button_sheet(34, 34, ["silent", "silent"], disabled_column=1,
                                          checked_icon="sound"),
    **{f"TAB{i}_BUTTON_GALLERY1": button_sheet(44, 38, [name], "bare")
       for i, name in enumerate(["play", "settings", "album", "edit", "media", "chat", "sound", "robot"])},
    "EYE_BUTTON_GALLERY1": button_sheet(40, 34, ["camera", "eye", "album"]),
    "SLIDER_BASE_GALLERY1": (200, 20, track(200, 20)),
    "SLIDER_KNOB_GALLERY1": (16, 16, knob(16, NORMAL)),
    "SLIDER_HELD_GALLERY1": (16, 16, knob(16, HELD)),
    **{f"PAD_BASE{state}_GALLERY1": (130, 130, pad(130, state)) for state in range(4)},
    **{f"PAD_KNOB{state}_GALLERY1": (24, 24, knob(24, state)) for state in range(4)},
    "LIGHTS_GALLERY1": lights(),
    "BATTERY_GALLERY1": gauge(),
    "PULSE0_GALLERY1": pulse(0, 0),
    "PULSE1_GALLERY1": pulse(6, 2),
    "PULSE2_GALLERY1": pulse(9, 4),
    "DIALOG_GALLERY1": (360, 190, paper(360, 190) + icon("robot", 40, 44, 40, "#147884")),
    "DIALOG_CLOSE_GALLERY1": button_sheet(90, 28, ["check"], "paper"),
    "SPLASH_GALLERY1": splash(),
    "FOLDER_GALLERY1": (16, 16, f'<path d="M1.5 4.5 Q1.5 3 3 3 H6 L7.5 4.5 H13 Q14.5 4.5 14.5 6 V11.5 Q14.5 13 13 13 '
                                f'H3 Q1.5 13 1.5 11.5 Z" fill="{WARM}"/>'),
    "SONG_GALLERY1": (16, 16, icon("dance", 8, 8, 16, "#147884")),
}
