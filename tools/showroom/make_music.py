#!/usr/bin/env python3
"""make_music.py FOLDER: composes a few short pieces to dance to, as MP3 files with tags."""

import array
import functools
import math
import pathlib
import random
import subprocess
import sys

RATE = 22050
SCALE = (0, 2, 4, 7, 9, 12, 14, 16)  # five tones never clash
CHORDS = (0, 9, 5, 7)
BARS = 16
#          title, beats a minute, key note in Hz, how loud the drums are
PIECES = (("Morning song", 104, 262, 0.5), ("Walk in the park", 132, 294, 1.0),
          ("Rain on the roof", 88, 220, 0.25), ("Good night", 66, 196, 0.0))


@functools.cache
def pluck(hertz, seconds):
    step = 2 * math.pi * hertz / RATE
    return [(math.sin(step * i) + 0.3 * math.sin(2 * step * i)) * min(i / 80, 1) * math.exp(-5 * i / (seconds * RATE))
            for i in range(int(seconds * RATE))]


def compose(title, tempo, key, drums):
    draw = random.Random(title)
    beat = 60 / tempo
    kick = [math.sin(2 * math.pi * (50 * i / RATE + 3 * (1 - math.exp(-i / 600)))) * math.exp(-i / 1500) for i in range(6000)]
    brush = [draw.uniform(-1, 1) * math.exp(-i / 400) for i in range(2000)]
    mix = [0.0] * int((4 * BARS + 4) * beat * RATE)

    def add(beats, sound, gain):
        start = int(beats * beat * RATE)
        mix[start:start + len(sound)] = [a + gain * b for a, b in zip(mix[start:start + len(sound)], sound)]

    def phrase():
        degree, notes = 2, []
        for _ in range(16):
            degree = min(max(degree + draw.choice((-2, -1, -1, 1, 1, 2)), 0), len(SCALE) - 1)
            notes.append(SCALE[degree] if draw.random() < 0.75 else None)
        return notes

    theme, answer, bridge = phrase(), phrase(), phrase()
    for eighth, note in enumerate(theme + answer + theme + answer + bridge + bridge + theme + answer):
        if note is not None:
            add(eighth / 2, pluck(key * 2 ** (note / 12), 1.5 * beat), 0.22)
    for count in range(4 * BARS):
        add(count, pluck(key / 4 * 2 ** (CHORDS[count // 4 % 4] / 12), beat), 0.25)
        add(count, kick, 0.4 * drums)
        add(count + 0.5, brush, 0.12 * drums)
    add(4 * BARS, pluck(key, 3 * beat), 0.3)
    return array.array("f", mix).tobytes()


def main(folder):
    folder.mkdir(parents=True, exist_ok=True)
    for number, piece in enumerate(PIECES, 1):
        tags = {"title": piece[0], "artist": "The Paws", "album": "A day at home", "track": number}
        subprocess.run(["ffmpeg", "-v", "error", "-y", "-f", "f32le", "-ar", str(RATE), "-i", "-", "-ar", "44100", "-b:a", "128k",
                        *(word for name, value in tags.items() for word in ("-metadata", f"{name}={value}")),
                        folder / f"{piece[0]}.mp3"], input=compose(*piece), check=True)


main(pathlib.Path(sys.argv[1]))
