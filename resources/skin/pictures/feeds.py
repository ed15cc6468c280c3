"""The window that asks whether a feed shall be read on."""

from look import *

PICTURES = {
    "BASE_RSSASKWND1": picture(300, 76, paper(300, 76)),
    "YES_RSSASKWND1": key_sheet(72, 28, "play", style="primary"),
    "NO_RSSASKWND1": key_sheet(72, 28, "stop"),
}
