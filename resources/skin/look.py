"""The look of the program: its colours, and the shapes that pictures are made of. All of it is SVG.

How sheets are cut: rows are what a button decides itself (normal, pointer over it, held down,
disabled; then the same four while checked), columns are what the program chooses.
"""

from icons import ICONS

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


def paper(w, h, r=12):
    """The ground of dialogs that are pictures."""
    return (rect(0, 0, w, h, r, PAPER, stroke="#8E9AA6", width=1) +
            rect(1, 1, w - 2, h - 2, r - 1, stroke="#FFFFFF"))


# --- buttons -----------------------------------------------------------------------------------

def plate(w, h, state, checked, style):
    """What lies under a button's icon."""
    r = h / 2 if style == "round" else min(7, h / 3)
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


def button_cell(w, h, state, checked, style, icon_name=None, label=None, tint=None):
    light = style == "paper"
    color = PAPER_INK if light else INK
    if checked and not light:
        color = ACCENT_LIGHT
    if tint and state != DISABLED:
        color = tint
    opacity = 0.35 if state == DISABLED and style != "primary" else 1.0
    shapes = plate(w, h, state, checked, style)
    if icon_name:
        size = 2 * round(min(w, h) * 0.62 / 2)
        x = w / 2 if not label else 8 + size / 2
        shapes += icon(icon_name, x, h / 2, size, color, opacity)
    if label:
        x = w / 2 if not icon_name else w / 2 + 8
        shapes += (f'<g opacity="{opacity}">' +
                   text(x, round(h / 2 + 4.3), label, 12, color, "middle", style == "primary") +
                   '</g>')
    return shapes


def button_sheet(w, h, icons, style="plate", disabled_column=None, checked_icon=None, label=None,
                 tint=None):
    """One column for each icon. A disabled column shows the disabled look in all its rows."""
    cells = ""
    for column, name in enumerate(icons):
        for row in range(8):
            state, checked = row % 4, row >= 4
            if column == disabled_column:
                state = DISABLED
            shown = checked_icon if checked and checked_icon else name
            cells += (f'<g transform="translate({column * w} {row * h})">' +
                      button_cell(w, h, state, checked, style, shown, label, tint) + '</g>')
    return len(icons) * w, 8 * h, cells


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
