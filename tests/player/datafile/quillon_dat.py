"""The format of Quillon.dat, stated a second time and apart from the program.

quillon_dat.py FILE                  prints every field as "name = value"; fails on a byte too many
quillon_dat.py FILE PATTERN=VALUE..  sets the numbers whose names fit, and writes the file anew
"""

import fnmatch
import struct
import sys

U8, U32, I32, U64, F64, COLOR, GUID, TEXT = "B", "I", "i", "Q", "d", "3s", "16s", "text"
SAVED_FOLDERS = ["MYLIBRARY", "MYVOICE", "RADIO", "TTS", "PLAYLIST", "SCHEDULE", "HISTORY", "VPR"]


class Reader:
    def __init__(self, data):
        self.data, self.at, self.values = data, 0, {}

    def take(self, form):
        (value,) = struct.unpack_from("<" + form, self.data, self.at)
        self.at += struct.calcsize(form)
        return value

    def field(self, name, form):
        if form == TEXT:
            value = self.take(f"{2 * self.take(U32)}s").decode("utf-16-le")
            assert value.endswith("\0"), name
            self.values[name] = value[:-1]
        else:
            self.values[name] = self.take(form)
        return self.values[name]


class Writer:
    def __init__(self, values):
        self.values, self.data = values, b""

    def field(self, name, form):
        value = self.values[name]
        if form == TEXT:
            units = (value + "\0").encode("utf-16-le")
            self.data += struct.pack("<I", len(units) // 2) + units
        else:
            self.data += struct.pack("<" + form, value)
        return value


class Record:
    """Walks the same way whether it reads or writes."""

    def __init__(self, file, name=""):
        self.file, self.name = file, name

    def __truediv__(self, name):
        return Record(self.file, f"{self.name}{name}.")

    def __call__(self, form, names):
        """Returns the last of the fields."""
        return [self.file.field(self.name + name, form) for name in names.split()][-1]

    def version(self, *known):
        found = self(U32, "version")
        assert isinstance(self.file, Writer) or found in known, f"{self.name}version = {found}"
        return found

    def each(self, count="count"):
        return (self / index for index in range(self(U32, count)))


def stream(r):
    r.version(4), r(F64, "robotGain localGain"), r(U8, "robotMute localMute")
    r /= "voices"
    r.version(1), r(TEXT, "default")
    for voice in r.each():
        voice(TEXT, "name"), voice.version(1), voice(F64, "speed pitch accent volume")


def feed(r):
    r(TEXT, "xmlUrl siteUrl" if r.version(1, 2) == 2 else "xmlUrl")
    r(U8, "announceName speakTitle speakDescription speakContent speakDate renew")
    r(I32, "renewMinutes"), r(U8, "askToContinue"), r(I32, "askEvery"), r(TEXT, "engine")


def media(item):
    (item / "envelope").version(1)
    kind = item(U32, "kind")
    (item / "media").version(1)
    assert (item / "media")(U32, "kind") == kind
    item(TEXT, "title")
    r = item / "radioFolder fileFolder systemFolder file radio tts motion cd playlist rss".split()[kind]
    if kind == 0:
        r.version(2), r(TEXT, "address copyright abstract author")
    elif kind == 3:
        r.version(3), r(TEXT, "path")
    elif kind == 4:
        r.version(2), r(TEXT, "href author copyright abstract moreInfo")
    elif kind == 5:
        version = r.version(1, 2)
        r(TEXT, "text engine")
        if version == 2:
            r(GUID, "id")
    elif kind == 6:
        r.version(1), r(U32, "table id"), r(U8, "mw inf")
    elif kind == 7:
        r.version(2), r(I32, "drive track"), r(F64, "duration"), r(U32, "state")
    elif kind == 9:
        version = r.version(1, 2)
        feed(r / "feed")
        if version == 2:
            r(U64, "readDate")
    else:
        r.version(1)


def node(r, is_root=False):
    r.version(1)
    if not is_root:
        r(I32, "id"), media(r)
    for child in r.each():
        node(child)


def tree(r):
    version = r.version(2, 3)
    r(U32, "highestId folderCount")
    for name in SAVED_FOLDERS:
        node(r / name, True)
    if version == 3:
        for category in (r / "RSS").each():
            node(category, True)


def core(top):
    (top / "core").version(1)
    tree(top / "tree")
    r = top / "cards"
    r.version(2)
    for card in r.each():
        card.version(1), card(I32, "item")
    r = top / "entries"
    r.version(1)
    for entry in r.each():
        entry(U32, "index"), entry.version(1), entry(I32, "item"), entry(TEXT, "name")
        entry(U32, "flags"), entry(U64, "start lead end"), entry(U32, "icon days")
    r = top / "keywords"
    r.version(1)
    for keyword in r.each():
        keyword.version(1), keyword(TEXT, "word"), keyword(U32, "motion"), keyword(U8, "mw inf")


def connection(r):
    r.version(2)
    for robot in r.each():
        robot(TEXT, "name address")
    r(I32, "selected"), r(U32, "typed0 typed1 typed2 typed3"), r(U8, "useTyped")


def weblog(r):
    r.version(2), r(TEXT, "current")
    for account in r.each():
        version = account.version(2, 3)
        account(TEXT, "name url"), account(I32, "selected"), account(TEXT, "user password")
        account(I32, "auth")
        if version == 3:
            account(U8, "utc")
        for blog in account.each():
            blog(TEXT, "name id")


def settings(r):
    version = r.version(13, 14, 15, 16)
    r(U8, "soundOutFlag"), connection(r / "connection"), r(U8, "connectCheck reconnect")
    r(I32, "soundOutMode micMode sensorSkipRate imageMode soundDelayMs")
    r(U8, "webLoginOn"), r(TEXT, "webUser webPassword")
    r(U8, "optionFlag1 postureCheck voiceCommandFlag lowBatteryAction"), r(I32, "remoteLimitMs")
    r(TEXT, "view3dText1 view3dText2"), r(COLOR, "view3dColor1 view3dColor2 view3dColor3")
    r(I32, "recWithSound"), r(U8, "recFlag"), r(I32, "recValue1 recValue2")
    r(U8, "autoRec1On"), r(I32, "autoRec1Value"), r(U8, "autoRec2On"), r(I32, "autoRec2Value")
    r(U8, "recLimitOn"), r(I32, "recSegmentMinutes"), r(TEXT, "recFolder"), r(U8, "recMarker")
    if version >= 14:
        weblog(r / "blog")
    if version >= 15:
        for owner in (r / "owners").each():
            owner.version(1), owner(TEXT, "name"), owner(U32, "month day")
    if version >= 16:
        r(TEXT, "robotName")


def walk(file):
    r = Record(file)
    r.version(7, 8), stream(r / "stream"), (r / "database").version(3)
    core(r), settings(r / "settings")
    assert r("9s", "trailer") == b"KOVADANCE"
    return file


def main(path, *changes):
    with open(path, "rb") as file:
        reader = walk(Reader(file.read()))
    assert reader.at == len(reader.data), "bytes behind the trailer"
    values = reader.values
    for pattern, value in (change.split("=") for change in changes):
        names = fnmatch.filter(values, pattern)
        assert names, pattern
        values.update(dict.fromkeys(names, int(value)))
    if changes:
        data = walk(Writer(values)).data
        with open(path, "wb") as file:
            file.write(data)
        return
    sys.stdout.reconfigure(encoding="utf-8")
    for name, value in values.items():
        print(name, "=", value.hex() if isinstance(value, bytes) else value)


if __name__ == "__main__":
    main(*sys.argv[1:])
