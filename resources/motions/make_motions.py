#!/usr/bin/env python3
"""Turns motions.txt into the program's five tables, or into the robot's key poses.

make_motions.py tables FOLDER   English into FOLDER, Japanese into FOLDER/Japan
make_motions.py poses FILE      the rows of partinfo/motion_table.cpp
"""

import re
import sys
from dataclasses import dataclass
from pathlib import Path
from xml.sax.saxutils import escape, quoteattr

# In the order of partinfo's slots, then the body's own angles.
LEGS = ["rf", "lf", "rh", "lh"]
CHANNELS = (["neck", "pan", "jaw", "tilt"] + [f"{leg}.{joint}" for leg in LEGS for joint in "slk"]
            + ["tail", "wag", "ears", "pitch", "roll"])
LEG_SETS = {"legs": LEGS, "fore": ["rf", "lf"], "hind": ["rh", "lh"],
            "left": ["lf", "lh"], "right": ["rf", "rh"]}

# Table, and its groups by the word that a motion names them with. The player's are in the file.
FIXED_GROUPS = {"action": {"action": "NORMAL_MOTION", "hold": "HOLD_KOVANE"},
                "tts": {"speech": "SPEECH"},
                "sys": {"system": "SYSTEM"},
                "ttsplayer": {}}


@dataclass
class Motion:
    id: int
    flags: list
    titles: list
    groups: list
    seconds: float
    relative: bool
    keys: list


class Repertoire:
    def __init__(self, text):
        self.poses, self.groups, self.motions, self.grids = {}, {}, {}, {}
        section = []
        for number, line in enumerate(text.splitlines(), 1):
            line = line.strip()
            if line.startswith("["):
                section = line.strip("[]").split()
            elif line and not line.startswith("#"):
                try:
                    getattr(self, "read_" + section[0])(line, *section[1:])
                except (KeyError, ValueError) as error:
                    sys.exit(f"motions.txt:{number}: {error!r}")

    def read_poses(self, line):
        name, *words = line.split()
        self.poses[name] = self.steps(words)

    def read_groups(self, line):
        word, *titles = cells(line)
        self.groups[word] = titles

    def read_motions(self, line):
        number, flags, english, japanese, groups, seconds, posture, keys = cells(line)
        groups = [] if groups == "-" else groups.split()
        known = set(self.groups).union(*FIXED_GROUPS.values())
        if int(number, 16) in self.motions or not known.issuperset(groups):
            raise ValueError("a doubled id or an unknown group")
        relative = posture == "-"
        keys = re.sub(r"\(([^)]*)\)\*(\d+)", lambda m: "/".join([m[1]] * int(m[2])), keys)
        start = [] if relative else self.poses[posture]
        poses = [angles(start + self.steps(key.split()), relative) for key in keys.split("/")]
        self.motions[int(number, 16)] = Motion(int(number, 16), flags.split(), [english, japanese],
                                               groups, float(seconds), relative, poses)

    def read_grid(self, line, table, prefix):
        row = [self.motions[int(prefix + cell + "00", 16)] for cell in line.split()]
        rows = self.grids.setdefault(table, [])
        if rows and len(row) != len(rows[0]):
            raise ValueError("rows of different lengths")
        rows.append(row)

    def steps(self, words):
        """(channel, operator, number) for each joint that the words name."""
        out = []
        for word in words:
            if word == ".":
                continue
            change = re.fullmatch(r"([a-z.]+)([=+-])(-?\d+)", word)
            if not change:
                out += self.poses[word]
                continue
            legs, _, joint = change[1].partition(".")
            names = [f"{leg}.{joint}" for leg in LEG_SETS[legs]] if legs in LEG_SETS else [change[1]]
            out += [(CHANNELS.index(name), change[2], int(change[3])) for name in names]
        return out


def cells(line):
    return [cell.strip() for cell in line.split("|")]


def angles(steps, relative):
    """None for a body angle that follows from the legs."""
    out = [0] * (len(CHANNELS) - 2) + [None, None]
    for channel, operator, number in steps:
        if operator == "=" and relative:
            raise ValueError("a motion for any posture can only add and subtract")
        if operator == "=" and channel == CHANNELS.index("lh.s"):
            out[-2:] = None, None  # other hind legs, another way to rest
        before = 0 if operator == "=" else out[channel]
        out[channel] = before + (-number if operator == "-" else number)
    return out


def contents(motion, language):
    title = escape(motion.titles[language])
    return (f"    <CONTENTS><TITLE>{title}</TITLE><ID>{motion.id:08X}</ID>"
            f"<MW>{motion.flags[0]}</MW><INF>{motion.flags[1]}</INF></CONTENTS>")


def table_text(repertoire, table, groups, language):
    lines = ['<?xml version="1.0" encoding="UTF-8"?>', "<MOTIONTABLE>"]
    for word, name in groups.items():
        lines.append(f"  <ENTRY NAME={quoteattr(name)}>")
        lines += [contents(m, language) for m in repertoire.motions.values() if word in m.groups]
        lines.append("  </ENTRY>")
    if rows := repertoire.grids.get(table):
        lines += ["  <DANCE_ENTRY>", f"    <X>{len(rows[0]):X}</X>", f"    <Y>{len(rows):X}</Y>"]
        lines += [contents(motion, language) for row in rows for motion in row]
        lines.append("  </DANCE_ENTRY>")
    return "\n".join(lines + ["</MOTIONTABLE>", ""])


def write_tables(repertoire, folder):
    for language, place in enumerate([folder, folder / "Japan"]):
        place.mkdir(parents=True, exist_ok=True)
        own = {word: titles[language] for word, titles in repertoire.groups.items()}
        for table, groups in {"player": own, **FIXED_GROUPS}.items():
            text = table_text(repertoire, table, groups, language)
            (place / f"motion_{table}.xml").write_text(text, encoding="utf-8")


def write_poses(repertoire, path):
    def row(pose):
        return "{" + ", ".join("kResting" if a is None else str(a) for a in pose) + "}"

    keys, motions = [], []
    for motion in repertoire.motions.values():
        motions.append(f'{{0x{motion.id:08X}, "{motion.titles[0]}", {motion.seconds}, '
                       f"{str(motion.relative).lower()}, {{kKeys + {len(keys)}, {len(motion.keys)}}}}}")
        keys += map(row, motion.keys)
    swings = {CHANNELS.index(f"{leg}.s") for leg in LEGS}
    whole = {name: steps for name, steps in repertoire.poses.items()
             if {channel for channel, operator, _ in steps if operator == "="} >= swings}
    poses = [f'{{"{name}", {row(angles(steps, False))}}}' for name, steps in whole.items()]
    arrays = {"KeyPose kKeys": keys, "Motion kMotions": motions, "NamedPose kPoses": poses}
    path.write_text("".join(f"constexpr {name}[] = {{\n" + ",\n".join(rows) + "};\n"
                            for name, rows in arrays.items()), encoding="utf-8")


if __name__ == "__main__":
    source = (Path(__file__).parent / "motions.txt").read_text(encoding="utf-8")
    {"tables": write_tables, "poses": write_poses}[sys.argv[1]](Repertoire(source), Path(sys.argv[2]))
