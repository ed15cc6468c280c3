#!/usr/bin/env python3
"""Draws a set of pictures for the program's windows.

    make_skin.py RENDERER SET OUTPUT

SET is a file in pictures/. Its table PICTURES, name to (width, height, SVG shapes), becomes
OUTPUT/PSD/<name>.psd and, twice as large, <name>@2.psd. Pictures that differ in Japanese also go
into OUTPUT.Japan. The drawings themselves lie in <folder>.svg for whoever wants to look.
"""

import pathlib
import runpy
import shutil
import subprocess
import sys

sys.dont_write_bytecode = True
import language


def pictures_in(name, picture_set):
    language.LANGUAGE = name
    known = set(sys.modules)
    pictures = runpy.run_path(picture_set)["PICTURES"]
    for module in set(sys.modules) - known:  # they may have chosen words too
        del sys.modules[module]
    return pictures


def draw(renderer, pictures, output):
    drawings, files = pathlib.Path(output + ".svg"), pathlib.Path(output, "PSD")
    for folder in (drawings, files):
        shutil.rmtree(folder, ignore_errors=True)
        folder.mkdir(parents=True)
    jobs = ""
    for name, (width, height, shapes) in pictures.items():
        drawing = drawings / f"{name}.svg"
        drawing.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" '
                           f'height="{height}" viewBox="0 0 {width} {height}">{shapes}</svg>\n',
                           encoding="utf-8")
        jobs += f"{drawing}\n{files / name}\n"
    if jobs:
        subprocess.run([renderer], input=jobs, text=True, check=True)
    pathlib.Path(output + ".done").touch()


def main(renderer, picture_set, output):
    english, japanese = pictures_in("default", picture_set), pictures_in("Japan", picture_set)
    draw(renderer, {name: picture for name, picture in japanese.items()
                    if picture != english.get(name)}, output + ".Japan")
    draw(renderer, english, output)


if __name__ == "__main__":
    main(*sys.argv[1:])
