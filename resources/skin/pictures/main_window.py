"""The shell of the main window with its buttons, the splash, and the dialogs that wait for the robot."""

from look import *

WIDTH, HEIGHT = 804, 484
OUTLINE = ("M34 102.5 H48 C104 102.5 92 32.5 156 32.5 H648 C712 32.5 700 102.5 756 102.5 H770 Q789.5 102.5 789.5 122 "
           "V412 Q789.5 431.5 770 431.5 H668 C628 431.5 636 471.5 596 471.5 H208 C168 471.5 176 431.5 136 431.5 H34 "
           "Q14.5 431.5 14.5 412 V122 Q14.5 102.5 34 102.5 Z")
PULSE_W, PULSE_H = 96, 30


def ground():
    define, fill = gradient("#38444F", "#242C35")
    paws = "".join(f'<g transform="rotate({turn} {x} {y})">{icon("paw", x, y, 20, "#CBD5DD")}</g>'  # beside the calendar
                   for x, y, turn in ((728, 388, -8), (750, 346, 10), (726, 302, -10), (749, 258, 8),
                                      (727, 214, -6), (750, 170, 12)))
    battery = icon("charge", 396, 453, 14, QUIET) + rect(405, 445, 66, 16, 4, stroke=QUIET) + rect(471, 450, 2, 6, 1, QUIET)
    return WIDTH, HEIGHT, (define + path(OUTLINE, fill, "#11161B") + rect(116, 108, 665, 317, 11, SHEET) + paws +
                           rect(263, 76, PULSE_W + 8, 26, 6, WELL) + battery)


def view_tab(name, label):
    """The chosen one grows out of the light ground."""
    w, h = 91, 43
    outline = f"M{w} 0 Q90 3 86 3 H10 Q0 3 0 13 V30 Q0 40 10 40 H86 Q90 40 {w} {h} Z"

    def cell(_, state, checked):
        glow = {NORMAL: 0.004, OVER: 0.10, HELD: 0.18, DISABLED: 0.004}[state]
        return ((path(outline, SHEET) if checked else rect(0, 0, w, h, 0, "#FFFFFF", 0.004) + rect(0, 3, 86, 37, 10, "#FFFFFF", glow)) +
                icon(name, 19, 22, 20, DEEP if checked else QUIET if state == NORMAL else INK) +
                text(34, 26, label, 12 if label.isascii() else 11.5, DEEP if checked else INK, bold=checked))
    return sheet(w, h, cell)


def logo():
    def cell(_, state, checked):
        return (plate(88, 22, state, False, "bare") + icon("robot", 12, 10, 22, ACCENT_LIGHT) +
                text(28, 16, "Quillon", 15, INK, bold=True))
    return sheet(88, 22, cell)


def connect_button():
    """The one solid button of the shell while there is no link: it leads the eye."""
    def cell(_, state, checked):
        if checked or state == DISABLED:
            return button_cell(30, 26, state, checked, "plate", "link")
        fill = {NORMAL: ACCENT, OVER: "#55CAD2", HELD: "#229099"}[state]
        return rect(0, 0, 30, 26, 7, fill, stroke=ACCENT_LIGHT) + icon("link", 15, 13, 18, "#0B2B30")
    return sheet(30, 26, cell)


def shell_button(w, h, name=None, **more):
    return key_sheet(w, h, name, style="plate", **more)


def pulse(height, beats, color):
    """Repeats without a seam, since it slides round."""
    middle = PULSE_H / 2
    step = PULSE_W / beats
    points = f"M-1 {middle}" + "".join(
        f" L{x + step * .38:.1f} {middle} L{x + step * .46:.1f} {middle - height}"
        f" L{x + step * .56:.1f} {middle + height * .7:.1f} L{x + step * .64:.1f} {middle}"
        for x in (i * step for i in range(beats))) + f" H{PULSE_W + 1}"
    return PULSE_W, PULSE_H, path(points, stroke=color, width=1.5)


def battery():
    """No report, good, low."""
    return 180, 10, "".join(rect(60 * column + 6 * bar, 0, 5, 10, 1, color, opacity)
                            for column, (color, opacity) in enumerate(((QUIET, .22), (ACCENT, 1), (ALERT, 1)))
                            for bar in range(10))


def emblem():
    """Also in the tray and the task bar, on ground of any colour."""
    return 64, 64, (rect(0, 0, 64, 64, 14, DEEP) +
                    path("M15 24 L18 8 L29 21Z M49 24 L46 8 L35 21Z", WARM, WARM, 3) +
                    rect(10, 20, 44, 35, 11, PANEL) + rect(16, 27, 32, 21, 7, "#20303A") +
                    circle(25, 37.5, 3.6, ACCENT_LIGHT) + circle(39, 37.5, 3.6, ACCENT_LIGHT))


def splash():
    w, h = 420, 204
    rings = "".join(circle(318, 92, 52 + 17 * i, stroke=ACCENT, stroke_opacity=.30 - .09 * i, width=1.4) for i in range(3))
    return w, h, (paper(w, h, 14) + circle(318, 92, 52, TINT) + rings + robot_figure(236, 24, 1.25, rim="#B6C1CB") +
                  text(25, 88, "Quillon", 40, PAPER_INK, bold=True) +
                  text(27, 114, words("Life with your robot", "ロボットとすごす毎日"), 13, MUTED))


def connecting():
    """Its close button stands at 161, 24."""
    w, h = 260, 84
    return w, h, (paper(w, h) + circle(38, 42, 24, TINT) + icon("link", 38, 42, 28, DEEP) +
                  text(72, 43, words("Connecting", "接続しています"), 13 if words(1, 0) else 11.5, PAPER_INK, bold=True) +
                  text(72, 68, words("This takes a few seconds.", "少しお待ちください。"), 11, MUTED))


def restore():
    w, h = 380, 240
    return w, h, (paper(w, h) + robot_figure(126, 14, awake=False, rim="#B6C1CB") +
                  text(w / 2, 144, words("Please look at the robot", "ロボットのようすを見てください"), 14, PAPER_INK, "middle", True) +
                  text(w / 2, 168, words("Put it on its feet on a level floor.", "平らな床に立たせてください。"), 12, MUTED, "middle"))


WAIT = words("One moment, please.", "少しお待ちください。")

PICTURES = {
    "BASE_WINMAIN1": ground(),
    "INIT_WINMAIN1": splash(),
    "AAMAIN_MAINWND1": emblem(),
    "NAVI_BUTTON_WINMAIN1": view_tab("robot", words("Robot", "ロボット")),
    "PLAYER_BUTTON_WINMAIN1": view_tab("media", words("Media", "メディア")),
    "SCHEDULE_BUTTON_WINMAIN1": view_tab("calendar", words("Diary", "日記")),
    "MIN_BUTTON_WINMAIN1": button_sheet(24, 22, ["minimize"], "bare", size=18),
    "CLOSE_BUTTON_WINMAIN1": button_sheet(24, 22, ["close"], "bare", size=18),
    "LOGO_BUTTON_WINMAIN1": logo(),
    "PROPERTY_BUTTON_WINMAIN1": shell_button(28, 24, "settings", size=18),
    "HELP_BUTTON_WINMAIN1": shell_button(28, 24, "help", size=18),
    "PC_VOLUME_BUTTON_WINMAIN1": shell_button(35, 28, "silent", two_columns=True, checked_icon="sound"),
    "KOVA_VOLUME_BUTTON_WINMAIN1": shell_button(35, 28, "robot", two_columns=True),
    "STATION_BUTTON_WINMAIN1": button_sheet(42, 28, ["home", "home", "leave_home"], disabled_column=1),
    "CONNECT_BUTTON_WINMAIN1": connect_button(),
    "REMOTE_BUTTON_WINMAIN1": shell_button(53, 26, label=words("Drive", "操作"), two_columns=True),
    "AUTO_BUTTON_WINMAIN1": shell_button(53, 26, label=words("Free", "自由"), two_columns=True),
    "VOLUME_BASE_WINMAIN1": (60, 24, track(60, 24)),
    "VOLUME_CURSOR_WINMAIN1": (14, 14, circle(7, 7, 6, INK)),
    "VOLUME_AC_CURSOR_WINMAIN1": (14, 14, circle(7, 7, 7, ACCENT_LIGHT)),
    "GRAPH_0_WINMAIN1": pulse(7, 2, ACCENT_LIGHT),
    "GRAPH_1_WINMAIN1": pulse(0, 1, "#4A5663"),
    "GRAPH_2_WINMAIN1": pulse(9, 4, ACCENT_LIGHT),
    "GRAPH_3_WINMAIN1": pulse(4, 3, ALERT),
    "BATTERY_WINMAIN1": battery(),

    "BASE_CONNECTSETUPDLG1": connecting(),
    **{f"CLOSE_{row}_CONNECTSETUPDLG1": (86, 28, button_cell(86, 28, row % 4, False, "paper", label=words("Cancel", "キャンセル")))
       for row in range(8)},
    "BASE_REMOTESETUPDLG1": waiting_dialog("steer", words("Handing over control", "操作を切り替えています"), WAIT),
    "BASE_ENVSETUPDLG1": waiting_dialog("settings", words("Setting up the robot", "ロボットを設定しています"), WAIT),
    "BASE_KOVACLOSEDLG1": waiting_dialog("robot", words("Saying goodbye", "終了しています"), WAIT),
    "BASE_KOVARESTOREDLG1": restore(),
    "CLOSE_KOVARESTOREDLG1": button_sheet(88, 28, [None], "paper", label=words("Close", "閉じる")),
}
