"""The window that asks whether a feed shall be read on."""

from look import *

PICTURES = {
    "BASE_RSSASKWND1": picture(380, 76, paper(380, 76)),
    "YES_RSSASKWND1": key_sheet(88, 28, label=words("Go on", "続ける"), style="primary"),
    "NO_RSSASKWND1": key_sheet(88, 28, label=words("Stop", "やめる"), style="paper"),
}
