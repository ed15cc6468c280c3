"""A news feed is added, listened to, and read by the robot."""

import http.server
import wave

from harness import *
from harness.library import *

TECHNOLOGY, FETCH_FAILED, STOP_LISTENING, THAT_WAS_ALL, VOICE_MARK = 300601, 300501, 300507, 170601, 202500  # texts
DIALOG, QUESTION = "IDD_RSSEDITDLG1", "RssAskWnd1"
ADDRESS, FETCH, NAME, ARTICLES, ASK, ASK_EVERY, LISTEN, READ_NAME, OK = (
    "#address", "#fetch", "#title", "#articles", "#ask", "#askEvery", "#listen", "#readName", "#ok")
GO_ON, END = "#goOn", "#end"

FEEDS = {"/weather": [(f"Weather {n}", f"<p>Sunny &amp; {n}</p>") for n in range(1, 31)],
         "/sport": [("The match", None), ("The ball was found under the sofa, and the game went on", None)]}


class Server(http.server.BaseHTTPRequestHandler):
    def do_GET(self):
        if self.path not in FEEDS:
            return self.send_error(404)
        items = "".join(f"<item><title>{title}</title><description><![CDATA[{text or ''}]]></description></item>"
                        for title, text in FEEDS[self.path])
        self.wfile.write(f"HTTP/1.0 200 OK\r\n\r\n<rss><channel><title>{self.path[1:]}</title>{items}</channel></rss>".encode())


def sounding_seconds(rate, samples):
    """Without the pauses."""
    step = rate // 50
    return sum(max(map(abs, samples[i:i + step])) > 0.02 for i in range(0, len(samples), step)) / 50 if rate else 0


class Feeds(LibraryJourney):
    def setUp(self):
        super().setUp()
        self.site = self.serve(Server)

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
        self.assertEqual(self.saved()["stream.voices.default"], "", "it is left to the language")
        voices = self.launch("speakfile", stdout=subprocess.PIPE, text=True).communicate()[0].splitlines()
        number = next(line.split()[0] for line in voices if self.text(VOICE_MARK) in line)
        (self.folder / "text").write_text(text)
        self.launch("speakfile", self.folder / "text", self.folder / "text.wav", number).wait()
        with wave.open(str(self.folder / "text.wav")) as file:
            return sounding_seconds(file.getframerate(),
                                    [sample / 32768 for sample in memoryview(file.readframes(-1)).cast("h")])

    def test_feeds_are_added_and_read_by_the_robot(self):
        self.start_in_library()
        self.choose(NEWS, TECHNOLOGY)
        self.desktop.copy(f"{self.site}/missing")
        dialog = self.new_feed()
        dialog.find(FETCH).click()
        self.answer(self.text(FETCH_FAILED))
        dialog.find(ADDRESS).type(f"{self.site}/weather")
        self.fetch(dialog, "weather")
        dialog.find(ARTICLES, "Sunny & 3")
        listen = dialog.find(LISTEN)
        at_rest = listen.text
        listen.click().wait_text(self.text(STOP_LISTENING)).click().wait_text(at_rest)
        dialog.find(ASK).click()
        dialog.find(ASK_EVERY).type("2")
        dialog.find(OK).click()
        self.main.wait(active=True)
        dialog = self.new_feed()
        self.drop(dialog.find(ADDRESS).point(), f"{self.site}/sport")
        self.fetch(dialog, "sport")
        dialog.find(READ_NAME).click()
        dialog.find(OK).click()
        self.main.wait(active=True)
        self.close()

        self.start_in_library()
        self.choose(NEWS, TECHNOLOGY)
        play = self.find(PLAY)
        self.play_row("weather")
        question = self.find(QUESTION)
        go_on, end = question.find(GO_ON), question.find(END)
        go_on.click().wait(showing=False)
        self.assertTrue(self.find(LIST).focused, "the question leaves the keys where they are")
        end.click().wait(showing=False)
        wait_until(lambda: play.value == 0 or question.showing, "the reading to end")
        self.assertFalse(question.showing)

        before = sounding_seconds(*self.robot.heard())
        self.play_row("sport")
        play.wait(value=0)
        expected = sum(map(self.spoken_seconds, [title for title, _ in FEEDS["/sport"]] + [self.text(THAT_WAS_ALL)]))
        wait_until(lambda: sounding_seconds(*self.robot.heard()) - before > 0.8 * expected,
                   lambda: f"{expected} s of speech, not {sounding_seconds(*self.robot.heard()) - before}")
        self.assertLess(sounding_seconds(*self.robot.heard()) - before, 1.2 * expected)


if __name__ == "__main__":
    main()
