#!/usr/bin/env python3
"""make_words.py FOLDER: keyword_init.xml and tts.xml, English in FOLDER, Japanese in FOLDER/Japan."""

import sys
from pathlib import Path
from xml.sax.saxutils import escape

sys.dont_write_bytecode = True
from make_motions import Repertoire, cells

HERE = Path(__file__).parent


def rows(name):
    lines = (HERE / name).read_text(encoding="utf-8").splitlines()
    return [cells(line) for line in lines if line and not line.startswith("#")]


def contents(**fields):
    inner = "".join(f"<{name}>{escape(text)}</{name}>" for name, text in fields.items())
    return f"  <CONTENTS>{inner}</CONTENTS>"


def write(path, lines):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text("\n".join(['<?xml version="1.0" encoding="UTF-8"?>', *lines, ""]), encoding="utf-8")


def main(folder):
    motions = Repertoire((HERE / "motions.txt").read_text(encoding="utf-8")).motions.values()
    gestures = {motion.titles[0]: motion for motion in motions if "speech" in motion.groups}
    for language, place in enumerate([folder, folder / "Japan"]):
        keywords = [contents(KEYWORD=word.strip(), ID=f"{gestures[title].id:08X}",
                             MW=gestures[title].flags[0])
                    for title, *words in rows("keywords.txt") for word in words[language].split(",")]
        write(place / "keyword_init.xml",
              ["<KEYWORDTABLE><ENTRY>", *keywords, "</ENTRY></KEYWORDTABLE>"])
        sentences = [contents(TITLE=row[2 * language], TTS=row[2 * language + 1])
                     for row in rows("sentences.txt")]
        write(place / "tts.xml", ["<TTSTABLE>", *sentences, "</TTSTABLE>"])


if __name__ == "__main__":
    main(Path(sys.argv[1]))
