"""The look of the program: its colours, and the shapes that pictures are made of. All of it is SVG.

How sheets are cut: rows are what a button decides itself (normal, pointer over it, held down,
disabled; then the same four while checked), columns are what the program chooses.
"""

from icons import ICONS
from language import words

INK = "#E9EEF2"          # text and icons on dark ground
QUIET = "#93A1AF"
ACCENT = "#2FB4BD"
ACCENT_LIGHT = "#8BE6EA"
WARM = "#F2B25C"
ALERT = "#F0705F"
SHELL_TOP, SHELL_BOTTOM = "#35404C", "#262F39"
CARD = "#2D3641"
WELL = "#171C22"
PAPER, PAPER_INK = "#F6F8FA", "#20262E"
SHEET, PANEL, EDGE = "#E9EEF2", "#FFFFFF", "#D3DBE2"  # the light ground, plates on it, their rims
KEY, KEY_INK = "#F1F4F7", "#34414E"                   # buttons on a plate
DEEP, TINT = "#147884", "#D8F0F2"                     # the accent on light ground, and below it
MUTED = "#5C6875"                                     # second-rate text on light ground

NORMAL, OVER, HELD, DISABLED = range(4)


def rect(x, y, w, h, r=0, fill="none", opacity=1.0, stroke=None, stroke_opacity=1.0, width=1):
    """With a stroke the rectangle counts to its outer edge, so that lines lie on whole pixels."""
    line = ""
    if stroke:
        x, y, w, h, r = x + width / 2, y + width / 2, w - width, h - width, max(r - width / 2, 0)
        line = f' stroke="{stroke}" stroke-opacity="{stroke_opacity}" stroke-width="{width}"'
    return (f'<rect x="{x}" y="{y}" width="{w}" height="{h}" rx="{r}" fill="{fill}" '
            f'fill-opacity="{opacity}"{line}/>')


def circle(x, y, r, fill="none", opacity=1.0, stroke=None, stroke_opacity=1.0, width=1):
    line = ""
    if stroke:
        line = f' stroke="{stroke}" stroke-opacity="{stroke_opacity}" stroke-width="{width}"'
    return f'<circle cx="{x}" cy="{y}" r="{r}" fill="{fill}" fill-opacity="{opacity}"{line}/>'


def line(x1, y1, x2, y2, color, opacity=1.0, width=1):
    return (f'<path d="M{x1} {y1} L{x2} {y2}" stroke="{color}" stroke-opacity="{opacity}" '
            f'stroke-width="{width}" fill="none"/>')


def path(d, fill="none", stroke="none", width=1, opacity=1.0):
    return (f'<path d="{d}" fill="{fill}" stroke="{stroke}" stroke-width="{width}" '
            f'opacity="{opacity}" stroke-linejoin="round" stroke-linecap="round"/>')


def at(x, y, shapes):
    return f'<g transform="translate({x} {y})">{shapes}</g>'


def faint(opacity, shapes):
    return f'<g opacity="{opacity}">{shapes}</g>'


def text(x, y, words, size=12, color=INK, anchor="start", bold=False):
    """y is the line on which the letters stand."""
    words = words.replace("&", "&amp;").replace("<", "&lt;")
    weight = "bold" if bold else "normal"
    return (f'<text x="{x}" y="{y}" font-family="Inter" font-size="{size}" '
            f'font-weight="{weight}" fill="{color}" text-anchor="{anchor}">{words}</text>')


def icon(name, x, y, size, color, opacity=1.0):
    """x and y are its middle."""
    scale = size / 24
    left, top = round(x - size / 2), round(y - size / 2)
    shapes = ICONS[name].replace("currentColor", color)
    return (f'<g transform="translate({left} {top}) scale({scale})" fill="none" stroke="{color}" '
            f'stroke-width="{1.7 if size >= 20 else 2}" stroke-linecap="round" '
            f'stroke-linejoin="round" opacity="{opacity}">{shapes}</g>')


_gradients = 0


def gradient(top, bottom):
    """Returns its definition and the fill that uses it."""
    global _gradients
    _gradients += 1
    name = f"g{_gradients}"
    return (f'<defs><linearGradient id="{name}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" '
            f'stop-color="{top}"/><stop offset="1" stop-color="{bottom}"/></linearGradient></defs>',
            f"url(#{name})")


# --- grounds -----------------------------------------------------------------------------------

def shell(w, h, r=14):
    """The body of a top-level window."""
    define, fill = gradient(SHELL_TOP, SHELL_BOTTOM)
    return (define + rect(0, 0, w, h, r, fill, stroke="#11161B", width=1) +
            rect(1, 1, w - 2, h - 2, r - 1, stroke="#FFFFFF", stroke_opacity=0.08))


def card(x, y, w, h, r=8):
    """A group of controls on a shell."""
    return (rect(x, y, w, h, r, CARD) + rect(x, y, w, h, r, stroke="#FFFFFF", stroke_opacity=0.06))


def well(x, y, w, h, r=6):
    """Sunk ground for what changes: texts, pictures, lists."""
    return (rect(x, y, w, h, r, WELL) + rect(x, y, w, h, r, stroke="#000000", stroke_opacity=0.35) +
            line(x + r, y + h - 0.5, x + w - r, y + h - 0.5, "#FFFFFF", 0.10))


def panel(w, h):
    """A white plate with 2 px of the light ground around it."""
    return rect(0, 0, w, h, 0, SHEET) + rect(2, 2, w - 4, h - 4, 8, PANEL, stroke=EDGE)


def paper(w, h, r=12):
    """The ground of dialogs that are pictures."""
    return (rect(0, 0, w, h, r, PAPER, stroke="#8E9AA6", width=1) +
            rect(1, 1, w - 2, h - 2, r - 1, stroke="#FFFFFF"))


# --- buttons -----------------------------------------------------------------------------------

def key_colors(state, checked):
    """Ground, rim and ink of a button on a white plate."""
    if state == DISABLED:
        return ("#EDF6F7", "#CFE6E8", "#A5C9CD") if checked else ("#F8FAFB", "#E7ECF0", "#BAC3CC")
    if checked:
        return {NORMAL: TINT, OVER: "#C6E9EC", HELD: "#A9DCE1"}[state], ACCENT, DEEP
    return {NORMAL: (KEY, EDGE, KEY_INK), OVER: ("#E4EAEF", "#93A1AF", PAPER_INK),
            HELD: ("#CDD6DE", "#7D8B99", PAPER_INK)}[state]


def plate(w, h, state, checked, style):
    """What lies under a button's icon. On light ground: "key", "paper", "primary"; on the shell:
    "plate", "round", "bare"."""
    r = h / 2 if style == "round" else min(7, h / 3)
    if style == "key":
        fill, edge, _ = key_colors(state, checked)
        return rect(0, 0, w, h, r, fill, stroke=edge, width=2 if checked and state != DISABLED else 1)
    if style == "paper":
        fill = {NORMAL: "#FFFFFF", OVER: "#E8F5F6", HELD: "#D3E4E7", DISABLED: "#F1F4F6"}[state]
        edge = {NORMAL: "#B6C1CB", OVER: "#2A99A2", HELD: "#1E7F88", DISABLED: "#DCE2E7"}[state]
        return rect(0, 0, w, h, r, fill, stroke=edge)
    if style == "primary":
        fill = {NORMAL: "#147884", OVER: "#1A8C99", HELD: "#0F5F69", DISABLED: "#B9C6CC"}[state]
        return rect(0, 0, w, h, r, fill)
    if checked:
        opacity = {NORMAL: 0.26, OVER: 0.38, HELD: 0.18, DISABLED: 0.10}[state]
        edge = {NORMAL: 0.80, OVER: 1.0, HELD: 0.6, DISABLED: 0.25}[state]
        return rect(0, 0, w, h, r, ACCENT, opacity, stroke=ACCENT, stroke_opacity=edge)
    if style == "bare" and state in (NORMAL, DISABLED):
        return rect(0, 0, w, h, r, "#FFFFFF", 0.004)  # takes the pointer, shows nothing
    if state == HELD:
        return rect(0, 0, w, h, r, "#000000", 0.30, stroke="#000000", stroke_opacity=0.35)
    opacity = {NORMAL: 0.075, OVER: 0.17, DISABLED: 0.03}[state]
    return rect(0, 0, w, h, r, "#FFFFFF", opacity, stroke="#FFFFFF",
                stroke_opacity=opacity + 0.03 if state != DISABLED else 0.04)


def button_cell(w, h, state, checked, style, icon_name=None, label=None, tint=None, size=None):
    color = PAPER_INK if style == "paper" else ACCENT_LIGHT if checked else INK
    if style == "key":
        color = key_colors(state, checked)[2]
    if tint and state != DISABLED:
        color = tint
    opacity = 0.35 if state == DISABLED and style not in ("primary", "key") else 1.0
    shapes = plate(w, h, state, checked, style)
    if icon_name:
        size = size or 2 * round(min(w, h) * 0.33)
        x = w / 2 if not label else 8 + size / 2
        shapes += icon(icon_name, x, h / 2, size, color, opacity)
    if label:
        x = w / 2 if not icon_name else w / 2 + 8
        shapes += (f'<g opacity="{opacity}">' +
                   text(x, round(h / 2 + 4.3), label, 12 if h > 26 else 11, color, "middle", style == "primary") +
                   '</g>')
    return shapes


def sheet(w, h, cell, columns=1):
    """A button of any look: cell(column, state, checked) draws one."""
    return columns * w, 8 * h, "".join(at(column * w, row * h, cell(column, row % 4, row >= 4))
                                       for column in range(columns) for row in range(8))


def button_sheet(w, h, icons, style="plate", disabled_column=None, checked_icon=None, label=None,
                 tint=None, size=None):
    """One column for each icon. A disabled column shows the disabled look in all its rows."""
    def cell(column, state, checked):
        return button_cell(w, h, DISABLED if column == disabled_column else state, checked, style,
                           checked_icon if checked and checked_icon else icons[column], label, tint,
                           size)
    return sheet(w, h, cell, len(icons))


def key_sheet(w, h, icon_name=None, label=None, two_columns=False, style="key", **more):
    """A button on a white plate; a second column is for the disabled button."""
    return button_sheet(w, h, [icon_name] * (2 if two_columns else 1), style,
                        1 if two_columns else None, label=label, **more)


# --- the robot, and the dialogs that wait for it -------------------------------------------------

def robot_figure(x, y, scale=1.0, awake=True, rim=EDGE):
    """Our robot from the side, on a field of 128 x 104 with its top left corner at x, y."""
    def leg(hip, knee, paw, near):
        top, color = (64, "#56636F") if near else (62, KEY_INK)
        return (path(f"M{hip} {top} L{knee} {top + 15} L{paw} {top + 29 + near}", stroke=color, width=7 + near) +
                (circle(knee, top + 15, 2.2, ACCENT_LIGHT if awake else QUIET) if near else ""))
    eyes = (circle(95, 33, 2.3, ACCENT_LIGHT) + circle(104, 33, 2.3, ACCENT_LIGHT) if awake else
            path("M92.5 34 H97 M101.5 34 H106", stroke=QUIET, width=1.4))
    return (f'<g transform="translate({x} {y}) scale({scale})">'
            '<ellipse cx="64" cy="96" rx="44" ry="6" fill="#000000" fill-opacity="0.12"/>' +
            leg(44, 50, 47, False) + leg(84, 80, 87, False) + path("M30 54 L21 40", stroke=WARM, width=4) +
            rect(28, 47, 62, 23, 8, PANEL, stroke=rim) + leg(38, 33, 37, True) + leg(78, 84, 79, True) +
            path("M81 21 L83 11 L90 20Z M98 20 L104 11 L107 21Z", WARM, WARM, 2) +
            rect(76, 20, 36, 28, 8, PANEL, stroke=rim) + rect(88, 26, 22, 15, 5, "#20303A") + eyes + "</g>")


def waiting_dialog(icon_name, title, hint, w=300, h=84):
    """A small picture that says what the program is waiting for."""
    return w, h, (paper(w, h) + circle(42, h / 2, 24, TINT) + icon(icon_name, 42, h / 2, 28, DEEP) +
                  text(80, h / 2 - 3, title, 14, PAPER_INK, bold=True) + text(80, h / 2 + 16, hint, 11, MUTED))


# --- sliders, lights, gauges -------------------------------------------------------------------

def track(w, h):
    """Ground of a slider: a groove across its middle."""
    y = h / 2 - 2
    return (rect(0, 0, w, h, 0, "#FFFFFF", 0.004) + rect(3, y, w - 6, 4, 2, "#0E1216") +
            line(5, y + 4.5, w - 5, y + 4.5, "#FFFFFF", 0.13))


def knob(size, state):
    """Of sliders and pads; r leaves a pixel for its edge."""
    middle, r = size / 2, size / 2 - 1
    top, bottom = {NORMAL: ("#F4F7F9", "#BFCAD3"), OVER: ("#FFFFFF", "#D5DEE5"),
                   HELD: (ACCENT_LIGHT, ACCENT), DISABLED: ("#6B7682", "#59636E")}[state]
    define, fill = gradient(top, bottom)
    return (circle(middle, middle + 0.6, r + 0.4, "#000000", 0.35) + define +
            circle(middle, middle, r, fill) +
            circle(middle, middle, max(r * 0.32, 1.5), "#39434E" if state != HELD else "#0E4F55", 0.85))


def pad(size, state):
    """Ground of a two-axis pad: the view that a head can take."""
    middle = size / 2
    glow = {NORMAL: 0.16, OVER: 0.22, HELD: 0.28, DISABLED: 0.07}[state]
    shapes = well(0, 0, size, size, 10)
    for share in (0.84, 0.56, 0.28):
        shapes += circle(middle, middle, middle * share, stroke=ACCENT_LIGHT, stroke_opacity=glow)
    return (shapes + line(middle, 8, middle, size - 8, ACCENT_LIGHT, glow) +
            line(8, middle, size - 8, middle, ACCENT_LIGHT, glow))


def light(x, y, w, h, on, color=ACCENT):
    return rect(x, y, w, h, min(w, h) / 2, color if on else "#0E1216", 1.0,
                stroke="#FFFFFF", stroke_opacity=0.35 if on else 0.08)


def picture(w, h, shapes):
    return w, h, shapes
