#!/usr/bin/env python3
"""Draws a set of pictures for the program's windows.

    make_skin.py RENDERER SET OUTPUT

SET is a file in pictures/. Its table PICTURES, name to (width, height, SVG shapes), becomes
OUTPUT/PSD/<name>.psd; the drawings themselves lie in OUTPUT.svg for whoever wants to look.
"""

import importlib.util
import pathlib
import shutil
import subprocess
import sys


def main(renderer, picture_set, output):
    sys.dont_write_bytecode = True
    sys.path.insert(0, str(pathlib.Path(__file__).parent))
    spec = importlib.util.spec_from_file_location("pictures", picture_set)
    module = importlib.util.module_from_spec(spec)
    spec.loader.exec_module(module)

    drawings, pictures = pathlib.Path(output + ".svg"), pathlib.Path(output, "PSD")
    for folder in (drawings, pictures):
        shutil.rmtree(folder, ignore_errors=True)
        folder.mkdir(parents=True)
    jobs = []
    for name, (width, height, shapes) in module.PICTURES.items():
        drawing = drawings / f"{name}.svg"
        drawing.write_text(f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" '
                           f'height="{height}" viewBox="0 0 {width} {height}">{shapes}</svg>\n',
                           encoding="utf-8")
        jobs += [str(drawing), str(pictures / f"{name}.psd")]
    subprocess.run([renderer], input="\n".join(jobs) + "\n", text=True, check=True)


if __name__ == "__main__":
    main(*sys.argv[1:])
