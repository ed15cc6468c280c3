"""The media panel, and the icons of its tree and list."""

from look import *

AMBER = "#C98A2B"


def small(name, color=DEEP, filled=False):
    """A folder is filled while it is chosen."""
    shapes = icon(name, 8, 8, 16, color)
    if filled:
        shapes = shapes.replace('fill="none"', f'fill="{color}" fill-opacity="0.3"', 1)
    return picture(16, 16, shapes)


def pairs(*kinds):
    """Each kind first as it looks when chosen, then at rest."""
    return [small(name, AMBER if name == "folder" else DEEP, chosen and name == "folder")
            for name in kinds for chosen in (True, False)]


# folder, file, radio list, station, motion group, motion, speech text, playlists, playlist, track, feed
ITEMS = pairs("folder", "dance", "radio", "sound", "folder", "motion", "chat", "media", "media",
              "disc", "feed")
FAILED, LOADING = small("warning", ALERT), small("hourglass", MUTED)

TREE = (pairs("shelf", "radio", "feed", "motion", "chat", "chat", "media", "disc", "folder") +
        ITEMS + [FAILED, LOADING])
LIST = (pairs("shelf", "radio", "feed", "motion", "chat", "media", "disc") + ITEMS +
        [FAILED, LOADING, small("warning", QUIET)])

PICTURES = {
    "BASE_MEDIAPANEL1": picture(496, 308, panel(496, 308)),
    "NEW_BUTTON_MEDIAPANEL1": key_sheet(52, 20, label=words("New", "新規")),
    "EDIT_BUTTON_MEDIAPANEL1": key_sheet(52, 20, label=words("Edit", "編集")),
    "DELETE_BUTTON_MEDIAPANEL1": key_sheet(52, 20, label=words("Delete", "削除")),
    "DANCE_BUTTON_MEDIAPANEL1": key_sheet(33, 46, "dance", two_columns=True),
    "VPR_BUTTON_MEDIAPANEL1": key_sheet(33, 46, "card", two_columns=True),
    "ICON_0_FILEEDITDLG1": small("dance"),
    **{f"ICON_{index}_MEDIATREEWND1": drawn for index, drawn in enumerate(TREE)},
    **{f"ICON_{index}_MEDIALISTWND1": drawn for index, drawn in enumerate(LIST)},
}
