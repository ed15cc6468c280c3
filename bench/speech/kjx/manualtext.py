"""Writes the sentences of Japanese manual pages, one a line, as UTF-8 and (.euc) EUC-JP.

manualtext.py FOLDER FILE
"""
import glob
import gzip
import re
import sys


def paragraphs(page):
    text = ""
    for line in page.split("\n"):
        if re.match(r"\.[BI]R? ", line):  # words in another face
            line = line.split(" ", 1)[1].replace('"', "")
        elif line.startswith((".", "'")):
            yield text
            text = ""
            continue
        line = re.sub(r"\\f(\(..|.)|\\[&c]", "", line).replace("\\-", "-")
        text += line.replace("\\", "").strip()
    yield text


def sentences(folder):
    for path in sorted(glob.glob(folder + "/*.gz")):
        with gzip.open(path, "rt", encoding="utf-8", errors="replace") as page:
            for paragraph in paragraphs(page.read()):
                for sentence in re.findall("[^。]*。", paragraph):
                    if 8 <= len(sentence.strip()) <= 100 and re.search("[ぁ-ん]", sentence):
                        yield sentence.strip()


lines = list(sentences(sys.argv[1]))
for name, encoding in ("", "utf-8"), (".euc", "euc-jp"):
    with open(sys.argv[2] + name, "w", encoding=encoding, errors="replace") as out:
        out.writelines(line + "\n" for line in lines)
