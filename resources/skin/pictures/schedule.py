"""The calendar's plug-in. These go into its own modules (resources/schedule), not into the language
modules. A strip is named by its number."""

from look import *

RED, ORANGE, GOLD, GREEN, BLUE = "#D6493A", "#E8872B", "#E0A81C", "#3C9A5F", "#2F74C9"
VIOLET, PINK, BROWN, GREY, ICE = "#8457C5", "#E0568F", "#96633A", "#7D8B99", "#3AA9D6"


def solid(d, color):
    return path(d, color)


def drawn(d, color, width=1.5):
    return path(d, stroke=color, width=width)


def cloud(y, color):
    return at(0, y, solid("M4 13 A3.2 3.2 0 0 1 3.8 6.6 A4.3 4.3 0 0 1 12 6 A3.5 3.5 0 0 1 12 13Z", color))


def rays(d, count, color, width):
    return "".join(f'<g transform="rotate({i * 360 / count} 8 8)">{drawn(d, color, width)}</g>'
                   for i in range(count))


def robot_head(color):
    """On a field of 16 x 16."""
    return (solid("M2.5 6 L3.5 0.8 L7 4.5Z M13.5 6 L12.5 0.8 L9 4.5Z", ORANGE) + rect(1, 4, 14, 11, 4, color) +
            circle(5.4, 9.5, 1.5, ACCENT_LIGHT) + circle(10.6, 9.5, 1.5, ACCENT_LIGHT))


# Each on a field of 16 x 16, with a shape and a colour that none of its neighbours has. The order
# is that of their names (text 129); an event stores its place here.
EVENT_ICONS = [
    "",  # no icon
    robot_head(KEY_INK),
    circle(8, 9, 5.2, PANEL, stroke=RED, width=1.6) + drawn("M8 6 V9 L10 10.2", KEY_INK, 1.3) +
    drawn("M1.8 4 L4 1.8 M14.2 4 L12 1.8", RED, 2),  # alarm
    circle(11.4, 5, 2.3, GREY) + solid("M7.5 13 A4.1 4.6 0 0 1 15.7 13Z", GREY) + circle(5.5, 5, 2.7, BLUE) +
    solid("M0.5 14.5 A5 5.6 0 0 1 10.5 14.5Z", BLUE),  # meeting
    drawn("M5.5 5 V2.5 H10.5 V5", BROWN) + rect(1, 5, 14, 9, 1.5, BROWN) + rect(1, 8.5, 14, 1, 0, PANEL) +
    rect(7, 7.5, 2, 3, 0.5, GOLD),  # work
    solid("M0.5 3 Q4.5 1.8 7.5 4 V14 Q4.5 11.8 0.5 13Z M15.5 3 Q11.5 1.8 8.5 4 V14 Q11.5 11.8 15.5 13Z", GREEN),  # study
    rect(1.5, 8, 13, 7, 1.5, PINK) + drawn("M2 11 Q3.5 12.6 5 11 T8 11 T11 11 T14 11", PANEL, 1.1) +
    "".join(drawn(f"M{x} 7.5 V5", BLUE, 1.3) + circle(x, 2.6, 1.2, ORANGE) for x in (4.5, 8, 11.5)),  # birthday
    rect(2, 8.5, 12, 6.5, 1, RED) + rect(1, 5, 14, 3, 0.8, RED) + rect(7, 5, 2, 10, 0, GOLD) +
    drawn("M8 4.6 C2 4.6 4.5 -1 8 4.6 C11.5 -1 14 4.6 8 4.6", GOLD, 1.3),  # present
    solid("M8 14.5 C-3.5 7 3 -1.5 8 4.4 C13 -1.5 19.5 7 8 14.5Z", PINK),  # hearts
    drawn("M1 2.5 H3.2 L5.2 11 H13", ORANGE) + solid("M3.8 4.5 H15 L13.4 9.5 H5Z", ORANGE) +
    circle(6, 13.7, 1.4, KEY_INK) + circle(12, 13.7, 1.4, KEY_INK),  # shopping
    circle(8, 8, 7, GOLD) + drawn(words("M10.2 5.6 C6 3.6 4 7.4 8 8 S10 12.4 5.8 10.4 M8 3.5 V12.5",
                                        "M5.4 4.2 L8 8 L10.6 4.2 M8 8 V12.2 M5.6 8.2 H10.4 M5.6 10.2 H10.4"),
                                  PANEL, 1.3),  # money
    solid("M2.5 2 L5.4 1.2 L7 5 L5.3 6.5 Q6.8 9.3 9.5 10.7 L11 9 L14.8 10.6 L14 13.5 C8 16.5 -0.5 8 2.5 2Z", GREEN),  # phone
    drawn("M2.5 1.5 V5.5 A2.5 2.5 0 0 0 7.5 5.5 V1.5 M5 1.5 V14.5", KEY_INK, 1.4) +
    solid("M13.5 1 V10 H10 Q9.8 3 13.5 1Z", KEY_INK) + drawn("M12.8 9 V14.5", KEY_INK, 1.4),  # dinner
    solid("M1.8 2 H14.2 L8 9.4Z", VIOLET) + drawn("M8 9 V14 M4.8 14.2 H11.2", VIOLET),  # drink
    solid("M1 15 L5 4.5 L11.5 11Z", ORANGE) + circle(8.5, 2.2, 1.3, PINK) + circle(14, 8, 1.3, GREEN) +
    drawn("M10 6 L13.6 2.4", BLUE),  # party
    drawn("M5 1.2 L8 4 L11 1.2", KEY_INK, 1.2) + rect(1, 4, 14, 10.5, 2, KEY_INK) + rect(3, 6, 10, 6.5, 1, ICE),  # TV
    solid("M8 0.5 Q9.3 0.8 9.3 3 V5.8 L15.5 9.4 V11 L9.3 9.2 V12.4 L11.2 14 V15.3 L8 14.4 L4.8 15.3 V14 "
          "L6.7 12.4 V9.2 L0.5 11 V9.4 L6.7 5.8 V3 Q6.7 0.8 8 0.5Z", BLUE),  # airplane
    rect(3, 1, 10, 11.5, 2.5, DEEP) + rect(4.5, 3, 7, 4, 0.8, PANEL) + circle(5.5, 9.8, 1, GOLD) +
    circle(10.5, 9.8, 1, GOLD) + drawn("M5.4 13 L3.8 15 M10.6 13 L12.2 15", KEY_INK, 1.3),  # train
    solid("M0.5 12 V8.6 L3 7.4 L4.8 3.5 H10.6 L13 7.4 L15.5 8.6 V12Z", RED) +
    solid("M4.7 7.4 L5.7 4.9 H9.8 L11.3 7.4Z", PANEL) + circle(4.2, 12, 2, KEY_INK) + circle(11.8, 12, 2, KEY_INK),  # car
    drawn("M5 7 V4.8 A3 3 0 0 1 11 4.8 V7", GREY, 1.7) + rect(2.5, 7, 11, 8, 1.5, VIOLET) +
    drawn("M8 10 V12.2", PANEL, 1.8),  # secret
    path("M8 1.8 L15 14 H1Z", GOLD, GOLD, 1.5) + drawn("M8 6 V9.6", KEY_INK, 1.7) + circle(8, 12.2, 1, KEY_INK),  # attention
    rect(1, 1, 14, 14, 3, GREEN) + solid("M6.5 3.5 H9.5 V6.5 H12.5 V9.5 H9.5 V12.5 H6.5 V9.5 H3.5 V6.5 H6.5Z", PANEL),  # hospital
    circle(8, 8, 3.7, ORANGE) + rays("M8 1 V2.5", 8, ORANGE, 1.5),  # sunny
    cloud(0, GREY),  # cloudy
    solid("M0.7 8.5 A7.3 7.3 0 0 1 15.3 8.5Z", BLUE) + drawn("M8 8 V13 A1.8 1.8 0 0 1 4.4 13", KEY_INK, 1.4),  # rainy
    rays("M8 8 V1 M6.2 2.4 L8 4.2 L9.8 2.4", 6, ICE, 1.2),  # cold
]


def strip(width, height, images):
    return width * len(images), height, "".join(at(i * width, 0, image) for i, image in enumerate(images))


def counter(shapes):
    """Five of a small picture, of which an icon bar shows as many as it counts."""
    return strip(15, 12, [shapes] * 5)


def rim(width, height, radius):
    """Makes a plate of a control that fills its rectangle: the ground covers the corners."""
    corners = rect(-radius, -radius, width + 2 * radius, height + 2 * radius, 2 * radius, stroke=SHEET, width=radius)
    return picture(width, height, corners + rect(0, 0, width, height, radius, stroke=EDGE))


def arrow(name):
    return key_sheet(23, 21, name, two_columns=True)


def word(width, english, japanese):
    return key_sheet(width, 22, label=words(english, japanese), two_columns=True)


PICTURES = {
    "month_prev.psd": arrow("left"),
    "month_next.psd": arrow("right"),
    "diary_prev.psd": arrow("left"),
    "diary_next.psd": arrow("right"),
    "event_import.psd": word(43, "Import", "取込"),
    "event_new.psd": word(43, "New", "追加"),
    "event_edit.psd": word(43, "Edit", "編集"),
    "event_delete.psd": word(43, "Delete", "削除"),
    "diary_deletephoto.psd": word(80, "Delete Photo", "写真を削除"),
    "diary_upload.psd": word(44, "Upload", "投稿"),

    "8192": picture(8, 15, circle(4, 11, 3, DEEP)),  # a day has events
    "8193": strip(16, 16, EVENT_ICONS),
    # Without a photo; with one it is covered.
    "8194": picture(220, 173, rect(4, 4, 212, 165, 4, KEY) + robot_figure(46, 32, awake=False, rim=QUIET) +
                    rect(4, 4, 212, 165, 4, KEY, 0.55)),
    "8195": picture(137, 141, rect(0, 0, 137, 141, 8, KEY)),
    "8196": counter(icon("robot", 7, 6, 14, DEEP)),
    "8197": counter(circle(7, 6, 4, DEEP)),
    "8198": counter(icon("bone", 7, 6, 14, DEEP)),
    "8199": rim(123, 21, 6),  # the month's name
    "8200": rim(378, 310, 8),  # the diary page
}
