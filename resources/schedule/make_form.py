#!/usr/bin/env python3
"""Writes the template of the schedule window, and the descriptors of its picture strips.

    make_form.py LANGUAGE FOLDER

A template (GUI_FORMTEMPLATE) is a record for the form and one for each control, each beginning at a
multiple of 4: id, number of controls, x, y, width, height, background strip, content strip (u16
each); background and text colour (u32, 0x..RRGGBB); class, text, font, style (UTF-16, each with a
zero at its end). A descriptor (GUI_PICTUREINFO) is picture, 1, number of images, 0 (u16 each).
Little-endian.
"""

import pathlib
import struct
import sys

FORM = 9216
STRIPS = {8192: 1, 8193: 26, 8194: 1, 8195: 1, 8196: 5, 8197: 5, 8198: 5, 8199: 1, 8200: 1}  # images in each

# As in resources/skin/look.py.
SHEET, WHITE, KEY, INK, MUTED, DEEP = 0xE9EEF2, 0xFFFFFF, 0xF1F4F7, 0x20262E, 0x5C6875, 0x147884
CENTER, LEFT, RIGHT = "align:hacenter vacenter", "align:haleft vacenter", "align:haright vacenter"
# The size is the height of a line.
SMALL, PLAIN, BOLD = "Arial,12", "Arial,14", "Arial,14,Bold"


def control(id, cls, x, y, width, height, text="", font="", style="", images=0, back=WHITE, ink=INK,
            count=0):
    return id, count, x, y, width, height, 0, images, back, ink, cls, text, font, style


def button(id, x, y, picture, tip):
    """As large as its picture."""
    return control(id, "kova:button", x, y, 0, 0, tip, style=f"img:PSD/{picture}.psd")


def controls(words):
    def label(id, y, width, text):
        return control(id, "qzs:static", 436, y, width, 12, text, SMALL, LEFT, back=KEY, ink=MUTED)

    def figure(id, x, y):
        return control(id, "qzs:static", x, y, 561 - x, 12, "", SMALL, RIGHT, back=KEY)

    def bar(id, y, images):
        return control(id, "qzs:iconbar", 474, y, 75, 12, images=images, back=KEY)

    def named(style, english, japanese):
        """For screen readers."""
        return f"{style}; name:{words(english, japanese)}"

    field, box = "ws:tabstop border", "ws:tabstop border vscroll"
    return [
        button(10240, 5, 0, "month_prev", words("Previous month (Page Up)", "前の月 (Page Up)")),
        button(10241, 165, 0, "month_next", words("Next month (Page Down)", "次の月 (Page Down)")),
        control(10242, "qzs:static", 36, 0, 123, 21, "", BOLD, CENTER, 8199),
        control(10243, "qzs:monthcal", 5, 26, 184, 148, "", "Arial,13", named("ws:tabstop", "Month", "カレンダー"),
                8192, SHEET),
        control(10244, "qzs:multilinelist", 1, 186, 191, 97, "", "Arial,13",
                named(field, "Appointments of the day", "この日の予定"), 8193),
        button(10245, 0, 288, "event_import",
               words("Import the appointments of your desktop's calendar",
                     "デスクトップのカレンダーから予定を取り込む")),
        button(10246, 49, 288, "event_new", words("New appointment (Insert)", "予定を追加 (Insert)")),
        button(10247, 98, 288, "event_edit", words("Edit the appointment (Enter)", "予定を編集 (Enter)")),
        button(10248, 148, 288, "event_delete",
               words("Delete the appointment (Delete)", "予定を削除 (Delete)")),

        control(10249, "qzs:static", 197, 0, 378, 310, images=8200),
        button(10251, 207, 5, "diary_prev", words("Previous day", "前の日")),
        button(10252, 542, 5, "diary_next", words("Next day", "次の日")),
        control(10253, "qzs:static", 231, 5, 124, 21, "", BOLD, CENTER),
        control(10254, "qzs:edit", 356, 5, 180, 21, "", "Arial,13", named(field, "Title of the page", "日記のタイトル")),
        control(10255, "qzs:picture", 204, 32, 220, 173, style=CENTER, images=8194),
        control(10256, "qzs:static", 430, 34, 137, 141, images=8195),
        control(10257, "qzs:static", 436, 43, 125, 16, "", BOLD, CENTER, back=KEY, ink=DEEP),
        label(10258, 66, 80, words("Total running days", "通算の活動日数")),
        figure(10259, 516, 66),
        label(10260, 83, 44, words("Run time", "活動時間")),
        figure(10261, 480, 83),
        label(10262, 100, 44, words("Distance", "歩行距離")),
        figure(10263, 480, 100),
        label(10264, 119, 37, words("Face", "顔")),
        bar(10265, 119, 8196),
        label(10266, 135, 37, words("Ball", "ボール")),
        bar(10267, 135, 8197),
        label(10268, 151, 37, words("Bone", "ホネ")),
        bar(10269, 151, 8198),
        button(10270, 432, 182, "diary_deletephoto",
               words("Replace the photo by an illustration", "写真を削除してイラストに替える")),
        button(10271, 521, 182, "diary_upload",
               words("Post this page to your weblog", "このページをブログに投稿する")),
        control(10272, "qzs:edit", 204, 210, 363, 49, "", PLAIN, named(box, "The robot's diary", "ロボットの日記"),
                back=0xF8FCFF),
        control(10273, "qzs:edit", 204, 262, 363, 44, "", PLAIN, named(box, "Your comment", "あなたのコメント")),
    ]


def record(fields):
    data = struct.pack("<8H2I", *fields[:10])
    data += b"".join((text + "\0").encode("utf-16-le") for text in fields[10:])
    return data + bytes(-len(data) % 4)


def write(folder, kind, number, data):
    path = pathlib.Path(folder, kind, f"{number}.bin")
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_bytes(data)


def main(language, folder):
    items = controls(lambda english, japanese: japanese if language == "Japan" else english)
    form = control(FORM, "qzs:static", 0, 0, 575, 310, back=SHEET, count=len(items))
    write(folder, "GUI_FORMTEMPLATE", FORM, b"".join(map(record, [form] + items)))
    for strip, images in STRIPS.items():
        write(folder, "GUI_PICTUREINFO", strip, struct.pack("<4H", strip, 1, images, 0))


if __name__ == "__main__":
    main(*sys.argv[1:])
