#!/usr/bin/env python3
"""Packs resource folders into one module file.

    pack_resources.py OUTPUT FOLDER...

A folder holds
    texts/*.txt        lines "100176 = text", with \\n, \\t and \\\\; "#" begins a comment
    TYPE/NAME.ending   one resource of that type and name, for example PSD/BASE_PANEL1.psd
What a later folder holds takes the place of what an earlier one has under the same name.

The file: "QRES", version, number of entries (u32 each); for each entry type and name (u16 length,
then UTF-8), offset and size (u32 each); then the bytes. Little-endian.
"""

import os
import re
import struct
import sys

TEXT_LINE = re.compile(r"(\d+) = (.*)")
ESCAPES = {"\\n": "\n", "\\t": "\t", "\\\\": "\\"}


def read_texts(path):
    with open(path, encoding="utf-8", newline="\n") as file:
        for number, line in enumerate(file, 1):
            line = line.rstrip("\n")
            if not line.strip() or line.startswith("#"):
                continue
            match = TEXT_LINE.fullmatch(line)
            if not match:
                sys.exit(f"{path}:{number}: not of the form \"number = text\"")
            text = re.sub(r"\\[nt\\]", lambda escape: ESCAPES[escape.group()], match[2])
            yield str(int(match[1])), text.encode()


def read_folder(folder):
    """Yields type, name, bytes and the file that they come from."""
    for type_name in sorted(os.listdir(folder)):
        type_folder = os.path.join(folder, type_name)
        if not os.path.isdir(type_folder):
            continue
        for file_name in sorted(os.listdir(type_folder)):
            path = os.path.join(type_folder, file_name)
            if file_name.startswith("."):
                continue
            if type_name == "texts":
                for text_id, text in read_texts(path):
                    yield "text", text_id, text, path
            else:
                with open(path, "rb") as file:
                    yield type_name.lower(), os.path.splitext(file_name)[0].lower(), file.read(), path


def main(output, folders):
    resources = {}
    for folder in folders:
        origins = {}
        for type_name, name, content, path in read_folder(folder):
            key = (type_name, name)
            if key in origins:
                sys.exit(f"{path}: {type_name} {name} is already in {origins[key]}")
            origins[key] = path
            resources[key] = content

    entries = [(t.encode(), n.encode(), content) for (t, n), content in sorted(resources.items())]
    offset = 12 + sum(12 + len(t) + len(n) for t, n, _ in entries)
    directory = struct.pack("<4sII", b"QRES", 1, len(entries))
    for type_name, name, content in entries:
        directory += struct.pack("<H", len(type_name)) + type_name
        directory += struct.pack("<H", len(name)) + name
        directory += struct.pack("<II", offset, len(content))
        offset += len(content)

    os.makedirs(os.path.dirname(output), exist_ok=True)
    with open(output + ".new", "wb") as file:
        file.write(directory + b"".join(content for _, _, content in entries))
    os.replace(output + ".new", output)


if __name__ == "__main__":
    main(sys.argv[1], sys.argv[2:])
