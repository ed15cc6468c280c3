"""A news feed is added, listened to, and read by the robot."""

import http.server
import threading
import wave

from harness import *

NEWS, TECHNOLOGY, FETCH_FAILED, STOP_LISTENING, THAT_WAS_ALL = 159019, 300601, 300501, 300507, 170601  # texts
TREE, LIST, NEW = "MediaPanel1 MediaTreeWnd1", "MediaPanel1 MediaListWnd1", "MediaPanel1 ImageButton2#100"
DIALOG, QUESTION = "IDD_RSSEDITDLG1", "RssAskWnd1"
ADDRESS, FETCH, NAME, ARTICLES, ASK, ASK_EVERY, LISTEN, READ_NAME, OK = (
    f"#{control}" for control in (1068, 1069, 1070, 100, 1083, 1084, 1087, 1074, 1))
GO_ON, END = f"{QUESTION} #100", f"{QUESTION} #101"

FEEDS = {"/weather": [(f"Weather {n}", f"<p>Sunny &amp; {n}</p>") for n in range(1, 7)],
         "/sport": [("The match", None), ("The ball was found under the sofa, and the game went on", None)]}


class Server(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path not in FEEDS:
            return self.send_error(404)
        items = "".join(f"<item><title>{title}</title><description><![CDATA[{text or ''}]]></description></item>"
                        for title, text in FEEDS[self.path])
        self.wfile.write(f"HTTP/1.0 200 OK\r\n\r\n<rss><channel><title>{self.path[1:]}</title>{items}</channel></rss>".encode())

    def log_message(self, *arguments):
        pass


def sounding_seconds(rate, samples):
    """Without the pauses."""
    step = rate // 50
    return sum(max(map(abs, samples[i:i + step])) > 0.02 for i in range(0, len(samples), step)) / 50 if rate else 0


class Feeds(Journey):
    def setUp(self):
        super().setUp()
        server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Server)
        threading.Thread(target=server.serve_forever, daemon=True).start()
        self.addCleanup(server.shutdown)
        self.site = f"http://127.0.0.1:{server.server_port}"

    def open_category(self):
        self.find(MEDIA_VIEW).click()
        wait_until(lambda: self.find(TREE, self.text(NEWS)).click().selected, "the news")
        self.key("Right")
        self.find(TREE, self.text(TECHNOLOGY)).click()

    def new_feed(self):
        self.find(NEW).click()
        return self.find(DIALOG).wait(active=True)

    def fetch(self, dialog, name):
        dialog.find(ADDRESS).wait_text(f"{self.site}/{name}")
        dialog.find(FETCH).click()
        dialog.find(NAME).wait_text(name)
        dialog.wait(active=True)

    def spoken_seconds(self, text):
        """By `speakfile`, with the voice that a new feed has."""
        voice = self.saved()["stream.voices.default"]
        voices = self.launch("speakfile", stdout=subprocess.PIPE, text=True).communicate()[0].splitlines()
        number = next(line.split()[0] for line in voices if line.endswith(voice))
        (self.folder / "text").write_text(text)
        self.launch("speakfile", self.folder / "text", self.folder / "text.wav", number).wait()
        with wave.open(str(self.folder / "text.wav")) as file:
            return sounding_seconds(file.getframerate(),
                                    [sample / 32768 for sample in memoryview(file.readframes(-1)).cast("h")])

    def test_feeds_are_added_and_read_by_the_robot(self):
        self.start_connected()
        self.open_category()
        self.desktop.copy(f"{self.site}/missing")
        dialog = self.new_feed()
        dialog.find(FETCH).click()
        self.answer(self.text(FETCH_FAILED))
        dialog.find(ADDRESS).type(f"{self.site}/weather")
        self.fetch(dialog, "weather")
        dialog.find(ARTICLES, "Sunny & 6")
        self.shot("feed_dialog")
        listen = dialog.find(LISTEN)
        at_rest = listen.text
        listen.click().wait_text(self.text(STOP_LISTENING)).click().wait_text(at_rest)
        dialog.find(ASK).click()
        dialog.find(ASK_EVERY).type("2")
        dialog.find(OK).click()
        self.main.wait(active=True)
        dialog = self.new_feed()
        self.drop(dialog.point(0.3, 0.4), f"{self.site}/sport")
        self.fetch(dialog, "sport")
        dialog.find(READ_NAME).click()
        dialog.find(OK).click()
        self.main.wait(active=True)
        self.close()

        self.start_connected()
        self.open_category()
        self.find(LIST, "weather").double_click()
        self.find(GO_ON)
        self.shot("feed_question")
        self.find(GO_ON).click()
        self.wait_gone(QUESTION)
        self.find(END).click()
        self.wait_gone(QUESTION)
        self.find(PLAY).wait(value=0)

        before = sounding_seconds(*self.robot.heard())
        self.find(LIST, "sport").double_click()
        self.find(PLAY).wait(value=1).wait(value=0)
        expected = sum(map(self.spoken_seconds, [title for title, _ in FEEDS["/sport"]] + [self.text(THAT_WAS_ALL)]))
        wait_until(lambda: sounding_seconds(*self.robot.heard()) - before > 0.8 * expected,
                   lambda: f"{expected} s of speech, not {sounding_seconds(*self.robot.heard()) - before}")
        self.assertLess(sounding_seconds(*self.robot.heard()) - before, 1.2 * expected)


if __name__ == "__main__":
    main()
