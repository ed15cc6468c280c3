"""Every text, dialog and picture that the code names is there in both languages, and each language is itself.

Reads the modules as they are packed (in $QUILLON_BIN) and the sources. Of a row that the code counts through
(`kFirstText + i`, "ICON_%d_..."), it knows the first only."""

import os
import pathlib
import re
import struct
import unittest
import xml.etree.ElementTree as ElementTree

SOURCES = pathlib.Path(__file__).resolve().parents[2]
BIN = pathlib.Path(os.environ["QUILLON_BIN"])
HELP_FILE = "100166"  # the text that names it

KEY = re.compile(r"(?:Ctrl|Alt)\+\w+|\bF\d+", re.ASCII)
MARK = re.compile(r"\[[A-Za-z_]+\]|%\d*[ds]")  # what the program fills in
JAPANESE = re.compile("[\u3000-\u30ff\u4e00-\u9fff\uff00-\uffef]")
# What Japanese writes in Latin letters too, beside abbreviations in capitals.
NOT_ENGLISH = re.compile(r"""
    <[^>]*> | [\w/-]*\.[a-z0-9]{3,4}\b | \w+=    # markup, names of files, a key of the ini file
    | \b(Quillon | Kova\w+ | Velt | ModelData | VELTTTS/\w+ | Inter | Noto\ Sans | Windows\ Media | WordPress | Icecast
         | Atom | Basic | Web | kHz | Ctrl | Alt | Enter | y{4} | d{4})\b""", re.VERBOSE | re.ASCII)


def english_in(text):
    return re.findall("[A-Za-z][a-z]+", NOT_ENGLISH.sub(" ", MARK.sub(" ", text)))


class Module:
    """As tools/pack_resources.py writes it."""

    def __init__(self, name):
        self.name, self.resources = name, {}
        data = (BIN / f"{name}.res").read_bytes()
        at = 12
        for _ in range(struct.unpack_from("<I", data, 8)[0]):
            key = []
            for _ in ("type", "name"):
                end = at + 2 + struct.unpack_from("<H", data, at)[0]
                key.append(data[at + 2:end].decode())
                at = end
            offset, size = struct.unpack_from("<II", data, at)
            self.resources[tuple(key)] = data[offset:offset + size]
            at += 8

    def of(self, kind):
        return {name: content for (each, name), content in self.resources.items() if each == kind}

    def wording(self):
        """All that an owner reads, by its place."""
        found = {f"text {name}": content.decode() for name, content in self.of("text").items()}
        for name, form in self.of("dialog").items():
            for widget in ElementTree.fromstring(form).iter("widget"):
                for field in widget.findall("property"):
                    if field.get("name") in ("text", "title", "windowTitle", "toolTip", "placeholderText"):
                        found[f"{name} {widget.get('name')} {field.get('name')}"] = field.findtext("string")
        return found

    def controls(self):
        return {(name, widget.get("class"), widget.findtext("property[@name='controlId']/number"))
                for name, form in self.of("dialog").items() for widget in ElementTree.fromstring(form).iter("widget")}


PROGRAM = Module("Language/default"), Module("Language/Japan")
CALENDAR = Module("qzsched"), Module("qzsched1041")


def named_in(pattern, *places):
    """What the first group of the pattern finds in the code of these folders or files, and in which file."""
    files = (file for place in places for file in SOURCES.glob(f"{place}*" if "." in place else f"{place}/**/*"))
    return {name: str(file.relative_to(SOURCES)) for file in files if file.suffix in (".cpp", ".h")
            for name in re.findall(pattern, re.sub(r"(?m)(^|\s)//.*", "", file.read_text()))}


def words_in_pictures(language):
    """From the drawings that the pictures were made of; those of a language lie over the plain ones."""
    drawings = {file.name: file for ending in (".svg", f".{language}.svg")
                for pictures in (SOURCES / "resources/skin/pictures").glob("*.py") if pictures.stem != "gallery"
                for file in (BIN.parent / "skin" / f"{pictures.stem}{ending}").glob("*.svg")}
    return {text.text or "" for file in drawings.values() for text in ElementTree.parse(file).findall(".//{*}text")}


class Languages(unittest.TestCase):
    maxDiff = None

    def test_the_texts_that_the_code_names_are_there(self):
        # The main program's ids have six digits, but for those of the recording's page. Sizes and times look alike.
        ids = named_in(r"(?<![\w'.])([1-3]\d{5}|520\d\d)(?![\w'.])", "player")
        ids = {number: file for number, file in ids.items()
               if not re.search(rf"(Limit|Size|Bytes|Ms|Rate|Max\w*) = {number}", (SOURCES / file).read_text())}
        calendar_ids = named_in(r"(?m)^    [A-Z]\w+ = (\d+),", "schedule/resources.h")
        for modules, named, at_least in ((PROGRAM, ids, 300), (CALENDAR, calendar_ids, 15)):
            self.assertGreater(len(named), at_least, "the search has lost its way")
            for module in modules:
                self.assertEqual({number: file for number, file in named.items() if not module.of("text").get(number)},
                                 {}, module.name)

    def test_the_dialogs_and_pictures_that_the_code_names_are_there(self):
        # A key ends in the name of its window. In a row, the number comes by "%d" or is put between two pieces.
        window = r"[A-Z0-9]+(?:WND|DLG|PANEL|PAGE|MAIN)\d"
        keys = named_in(rf'"((?:[A-Z0-9]+|%d)(?:_[A-Z0-9]+|_%d)*_{window}|IDD_\w+)"', "player", "ui")
        rows = named_in(rf'"([A-Z_]+_" \+ std::to_string\(\w+\) \+ "_{window})"', "player")
        keys.update({re.sub('".*"', "%d", key): file for key, file in rows.items()})
        self.assertGreater(len(keys), 100, "the search has lost its way")
        for module in PROGRAM:
            names = {name for _, name in module.resources}
            self.assertEqual({key: file for key, file in keys.items() if key.lower().replace("%d", "0") not in names},
                             {}, module.name)

    def test_both_languages_hold_the_same(self):
        for english, japanese in (PROGRAM, CALENDAR):
            self.assertEqual(english.resources.keys() ^ japanese.resources.keys(), set())
            self.assertEqual(english.controls() ^ japanese.controls(), set())
            for kind in ("text", "txt"):
                marks = [{name: set(MARK.findall(content.decode())) for name, content in module.of(kind).items()}
                         for module in (english, japanese)]
                self.assertEqual({name: (marks[0][name], marks[1][name]) for name in marks[0]
                                  if marks[0][name] != marks[1][name]}, {})

    def test_every_picture_is_there_for_a_finer_screen_too(self):
        for module in PROGRAM:
            pictures = module.of("psd")
            self.assertEqual([name for name in pictures if not name.endswith("@2") and f"{name}@2" not in pictures], [])

    def test_each_language_is_itself(self):
        for english, japanese in (PROGRAM, CALENDAR):
            self.assertEqual({place: text for place, text in japanese.wording().items() if english_in(text)}, {})
            # The Japanese voices can be taught a word, and the example of it is Japanese.
            self.assertEqual({place: text for place, text in english.wording().items()
                              if JAPANESE.search(text) and not place.startswith("idd_dictionaryeditdlg1")}, {})

    def test_no_picture_of_the_japanese_program_has_english_words(self):
        words = words_in_pictures("Japan")
        self.assertTrue(any(map(JAPANESE.search, words)))
        self.assertEqual([text for text in words if english_in(text)], [])

    def test_the_help_has_its_pictures_and_the_programs_own_words_and_keys(self):
        for language, program, calendar in zip(("default", "Japan"), PROGRAM, CALENDAR):
            page = (BIN / "help" / program.of("text")[HELP_FILE].decode()).read_text()
            links = re.findall(r'(?:src|href)="([^"]+)"', page)
            self.assertEqual([link for link in links if not (BIN / "help" / link).is_file()
                              and f'id="{link[1:]}"' not in page], [])

            words = {*program.wording().values(), *calendar.wording().values(), *words_in_pictures(language)}
            self.assertEqual(set(re.findall("<q>(.*?)</q>", page)) - words, set())
            in_tooltips = set(KEY.findall(" ".join(program.wording().values())))
            self.assertEqual(set(KEY.findall(re.sub("</?kbd>", "", page))), in_tooltips)


if __name__ == "__main__":
    unittest.main()
