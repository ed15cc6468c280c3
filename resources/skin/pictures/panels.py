"""The panels of the main window: player, camera, actions, head and the walking wheel."""

import math

from look import *

WHEEL_X, WHEEL_Y = 82, 77


def key(w, h, name, **more):
    """With a second column for the disabled button."""
    return key_sheet(w, h, name, two_columns=True, **more)


def tab(label):
    w, h = 75, 14

    def cell(_, state, checked):
        color = DEEP if checked else MUTED if state == NORMAL else PAPER_INK
        return (rect(0, 0, w, h, 0, SHEET) + text(w / 2, 10, label, 10, color, "middle", checked) +
                (rect(15, 12, w - 30, 2, 1, DEEP if checked else QUIET) if checked or state != NORMAL else ""))
    return sheet(w, h, cell)


def play_button():
    """The second column says that something plays."""
    return sheet(23, 28, lambda column, state, _: button_cell(22, 28, state, column == 1, "key", "play", size=16), 2)


def player_button(name, tint=None):
    """A pixel of room at its right parts it from the next."""
    return sheet(23, 28, lambda _, state, checked: button_cell(22, 28, state, checked, "key", name, tint=tint, size=16))


def camera_ground():
    """The well shows a sleeping robot until a picture covers it."""
    return 320, 224, (panel(320, 224) + rect(7, 7, 270, 210, 0, WELL) +
                      faint(.30, robot_figure(78, 50, awake=False, rim=WELL)) +
                      text(142, 176, words("The camera is off", "カメラはオフです"), 11, "#66737F", "middle"))


def camera_button():
    """Off, picture with marks, picture alone."""
    return sheet(26, 18, lambda column, state, _: at(0, 3, button_cell(
        26, 15, state, column > 0, "key", ("eye_shut", "eye_marks", "eye")[column], size=14)), 3)


def pad_ground(state):
    w, h = 98, 56
    glow = {NORMAL: .22, OVER: .34, HELD: .45, DISABLED: .10}[state]
    return w, h, (rect(0, 0, w, h, 8, WELL if state != DISABLED else "#39434E") +
                  circle(w / 2, h / 2, 18, stroke=ACCENT_LIGHT, stroke_opacity=glow) +
                  circle(w / 2, h / 2, 1.5, ACCENT_LIGHT, glow))


def pad_knob(state):
    fill = {NORMAL: "#F4F7F9", OVER: PANEL, HELD: ACCENT_LIGHT, DISABLED: "#7D8B99"}[state]
    return 14, 14, circle(7, 7, 7 if state != DISABLED else 5, fill) + circle(7, 7, 2.5, DEEP if state != DISABLED else "#39434E")


def wheel_button(left, top, inner, outer, start, end, name, turn=0):
    """A sector of the wheel for a window at left, top; angles from straight ahead, clockwise."""
    def point(radius, angle):
        return (WHEEL_X - left + radius * math.sin(math.radians(angle)),
                WHEEL_Y - top - radius * math.cos(math.radians(angle)))
    edge = [point(radius, angle) for radius in (inner, outer) for angle in range(start, end + 1)]
    assert min(min(p) for p in edge) >= 0.4, f"the sector {name} leaves its window"
    w, h = (math.ceil(max(p[axis] for p in edge)) + 2 for axis in (0, 1))
    corners = [f"{x:.2f} {y:.2f}" for x, y in (point(outer, start), point(outer, end), point(inner, end), point(inner, start))]
    outline = f"M{corners[0]} A{outer} {outer} 0 0 1 {corners[1]} L{corners[2]} A{inner} {inner} 0 0 0 {corners[3]} Z"
    x, y = point((inner + outer) / 2, (start + end) / 2)

    def cell(column, state, checked):
        fill, rim, ink = key_colors(DISABLED if column else state, checked)
        # The window's shape has whole logical pixels; an unseen margin keeps the rim within it.
        return (path(outline, stroke=PANEL, width=3, opacity=0.02) + path(outline, fill, rim, 1.6 if checked and not column else 1) +
                f'<g transform="rotate({turn} {x:.1f} {y:.1f})">{icon(name, x, y, 16, ink)}</g>')
    return sheet(w, h, cell, 2)


def stop_button():
    def cell(column, state, _):
        state = DISABLED if column else state
        fill, rim = {NORMAL: ("#FDECE9", ALERT), OVER: ("#FBDAD4", ALERT), HELD: ("#F6BDB4", "#C9503F"),
                     DISABLED: ("#FCF6F5", "#F1D5D1")}[state]
        return circle(20, 20, 19.4, fill, stroke=rim) + icon("stop", 20, 20, 22, rim)
    return sheet(40, 40, cell, 2)


def action_tab(name):
    return sheet(24, 26, lambda _, state, checked: at(3, 3, button_cell(21, 23, state, checked, "key", name, size=16)))


def approach_button():
    """To the bone, disabled, to the ball, to the bone further off."""
    return button_sheet(44, 44, ["approach_bone", "approach", "approach", "approach_bone"], "key", disabled_column=1)


SPEEDS = ((11, 15, 55, 73, -70, -35, "slow"), (42, 2, 55, 73, -32, 32, "brisk"), (110, 15, 55, 73, 35, 70, "fast"))
POSTURES = ((11, 91, 55, 74, 215, 250, "lie"), (42, 123, 55, 74, 148, 212, "sit"), (110, 91, 55, 74, 110, 145, "stand"))
DIRECTIONS = ((61, 25, 23, 51, -22, 22, "arrow"), (90, 29, 23, 51, 25, 67, "arrow", 45), (34, 30, 23, 51, -67, -25, "arrow", -45),
              (102, 58, 23, 51, 72, 117, "turn_right"), (30, 60, 23, 51, -117, -72, "turn_left"),
              (55, 96, 23, 51, 149, 211, "arrow", 180))

PICTURES = {
    "BASE_INFOPANEL1": (156, 28, panel(156, 28)),
    "KOVA3DTAB_SOUNDCTRLWND1": tab(words("Model", "モデル")),
    "LADERTAB_SOUNDCTRLWND1": tab(words("Radar", "レーダー")),

    "BASE_SOUNDPANEL1": (156, 120, panel(156, 120) + rect(9, 10, 138, 24, 5, KEY)),
    "SEEK_BASE_SOUNDPANEL1": (140, 26, rect(0, 0, 140, 26, 0, PANEL) + rect(4, 11, 132, 4, 2, EDGE)),
    "SEEK_CURSOR_SOUNDPANEL1": (14, 14, circle(7, 7, 6, DEEP)),
    "SEEK_AC_CURSOR_SOUNDPANEL1": (16, 16, circle(8, 8, 8, ACCENT) + circle(8, 8, 3, PANEL)),
    "PLAY_SOUNDPANEL1": play_button(),
    **{f"BUTTON_{i}_SOUNDPANEL1": player_button(name, ALERT if name == "record" else None)
       for i, name in enumerate(("previous", "stop", "next", "record", "repeat"))},

    "BASE_IMAGEPANEL1": camera_ground(),
    "CLOSE_BUTTON_IMAGEPANEL1": camera_button(),
    "INDICATE_IMAGEPANEL1": (32, 3, rect(0, 0, 16, 2, 0, "#E3E8ED") + rect(16, 0, 16, 2, 0, ACCENT)),

    "BASE_ACTIONCTRLPANEL1": (320, 84, panel(320, 84)),
    "BEHAVE_BUTTON_ACTIONCTRLPANEL1": action_tab("paw"),
    "MOTION_BUTTON_ACTIONCTRLPANEL1": action_tab("motion"),
    "CHAT_BUTTON_ACTIONCTRLPANEL1": action_tab("chat"),
    "BASE_BEHAVEPANEL1": (266, 76, rect(0, 0, 266, 76, 0, PANEL)),
    "BUTTON_0_BEHAVEPANEL1": key(44, 44, "star"),
    "BUTTON_1_BEHAVEPANEL1": approach_button(),
    "BUTTON_2_BEHAVEPANEL1": key(38, 35, "kick_left"),
    "BUTTON_3_BEHAVEPANEL1": key(38, 35, "header"),
    "BUTTON_4_BEHAVEPANEL1": key(38, 35, "kick_right"),
    "BUTTON_5_BEHAVEPANEL1": key(38, 34, "bone"),
    "BUTTON_6_BEHAVEPANEL1": key(38, 34, "dance"),
    "PLAY_BUTTON_MOTIONPANEL1": key(30, 30, "play", checked_icon="stop"),
    "PLAY_BUTTON_CHATPANEL1": key(30, 30, "sound", checked_icon="stop"),

    "BASE_NECKPANEL1": (180, 145, panel(180, 145)),
    **{f"XYCTRL_{state}_NECKPANEL1": pad_ground(state) for state in range(4)},
    **{f"XYCTRL_{4 + state}_NECKPANEL1": pad_knob(state) for state in range(4)},
    **{f"{name}_BUTTON_NECKPANEL1": sheet(44, 35, lambda column, state, checked, shown=shown: at(0, 5, button_cell(
        44, 30, DISABLED if column else state, checked, "key", shown)), 2)
       for name, shown in (("TALK", "microphone"), ("HEAR", "hear"), ("DANCE", "dance"))},
    "ROTATE_BUTTON_NECKPANEL1": key(30, 30, "turn"),
    "PHOTO_BUTTON_NECKPANEL1": key(44, 30, "camera"),
    "ALBUM_BUTTON_NECKPANEL1": key(44, 30, "album"),
    "MOVIE_BUTTON_NECKPANEL1": sheet(44, 30, lambda column, state, checked: button_cell(
        44, 30, DISABLED if column else state, checked, "key", "record" if checked else "film",
        tint=ALERT if checked else None), 2),

    "BASE_CONTROLPANEL1": (180, 163, panel(180, 163)),
    **{f"SPEED_{i}_BUTTON_CONTROLPANEL1": wheel_button(*row) for i, row in enumerate(SPEEDS)},
    **{f"MODE_{i}_BUTTON_CONTROLPANEL1": wheel_button(*row) for i, row in enumerate(POSTURES)},
    **{f"DIR_{i}_BUTTON_CONTROLPANEL1": wheel_button(*row) for i, row in enumerate(DIRECTIONS)},
    "DIR_6_BUTTON_CONTROLPANEL1": stop_button(),
}
