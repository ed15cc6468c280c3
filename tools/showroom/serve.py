#!/usr/bin/env python3
"""serve.py ADDRESS MUSIC LISTS: a radio station that plays the folder MUSIC, and a news feed, on this machine.

It writes the lists that a first start reads, with these two alone, into the folder LISTS, and prints a line when it
listens.
"""

import email.utils
import http.server
import itertools
import os
import pathlib
import socketserver
import sys
import time

PORT = 18081  # the library remembers it from run to run
BYTES_A_SECOND = 128_000 // 8
JAPANESE = next(filter(None, map(os.environ.get, ("LC_ALL", "LC_MESSAGES", "LANG"))), "").startswith("ja")

CATEGORY, FEED, STATION, ARTICLES = ("総合", "おうちニュース", "おうちラジオ", (
    ("ボール、ソファの下で見つかる", "三日前からなくなっていたボールが、今朝見つかりました。けがはないということです。"),
    ("明日の居間は晴れ", "午前中は窓ぎわに日がさし、昼寝にちょうどよいでしょう。"),
    ("ホネ運びで新記録", "じゅうたんのはしからはしまで、一度も落とさずに運びました。おめでとう。"),
)) if JAPANESE else ("Headlines", "Home news", "Home radio", (
    ("Ball found under the sofa", "The ball that went missing three days ago turned up this morning. It is unhurt."),
    ("Sunny in the living room", "Tomorrow the sun reaches the window by nine. Good weather for a nap."),
    ("A record in bone carrying", "It went from one end of the rug to the other and was not dropped once. Congratulations."),
))

address, music, lists = sys.argv[1], pathlib.Path(sys.argv[2]), pathlib.Path(sys.argv[3])
site = f"http://{address}:{PORT}"


def news():
    items = "".join(f"<item><title>{title}</title><description>{text}</description>"
                    f"<pubDate>{email.utils.formatdate(time.time() - 3600 * age)}</pubDate></item>"
                    for age, (title, text) in enumerate(ARTICLES))
    return f'<rss version="2.0"><channel><title>{FEED}</title>{items}</channel></rss>'


class Handler(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path == "/news.xml":
            self.begin("application/rss+xml").write(news().encode())
        elif self.path == "/radio.mp3.m3u":
            self.begin("audio/x-mpegurl").write(f"{site}/radio.mp3\n".encode())
        elif self.path == "/radio.mp3":
            self.broadcast(self.begin("audio/mpeg"))
        else:
            self.send_error(404)

    def begin(self, kind):
        self.send_response(200)
        self.send_header("Content-Type", kind)
        self.end_headers()
        return self.wfile

    def broadcast(self, listener):
        due = time.monotonic() - 4  # some seconds come at once, as from any station
        try:
            for piece in itertools.cycle(sorted(music.glob("*.mp3"))):
                sound = piece.read_bytes()
                for start in range(0, len(sound), BYTES_A_SECOND):
                    due += listener.write(sound[start:start + BYTES_A_SECOND]) / BYTES_A_SECOND
                    time.sleep(max(due - time.monotonic(), 0))
        except ConnectionError:
            pass

    def log_message(self, *_):
        pass


class Server(socketserver.ThreadingTCPServer):
    """The one of http.server asks the name server what its own address is called."""
    allow_reuse_address = daemon_threads = True


lists.mkdir(exist_ok=True)
(lists / "rss_init.xml").write_text(
    f'<opml version="1.0"><body><outline text="{CATEGORY}"><outline text="{FEED}" type="rss" zvk_item="28" '
    f'xmlUrl="{site}/news.xml"/></outline></body></opml>', encoding="utf-8")
(lists / "radio_init.xml").write_text(
    f'<smil><body><seq><media src="{site}/radio.mp3.m3u" title="{STATION}"/></seq></body></smil>', encoding="utf-8")
server = Server((address, PORT), Handler)
print(f"radio and news at {site}", flush=True)
server.serve_forever()
