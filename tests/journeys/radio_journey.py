# only with --full
"""Stations of a real Icecast server on this machine."""

import socket
import urllib.request

from harness import *
from harness.library import *

PACKAGE = SOURCES / "build/packages/icecast2"
# By mount: pitch, codec, format, type.
STATIONS = {"mp3": (440, "libmp3lame", "mp3", "audio/mpeg"), "aac": (660, "aac", "adts", "audio/aac"),
            "ogg": (880, "libvorbis", "ogg", "application/ogg")}
NOTHING_FOUND = 181900


class Icecast:
    def __init__(self, folder):
        with socket.create_server(("127.0.0.1", 0)) as free:
            self.port = free.getsockname()[1]
        self.address, self.settings, self.programs = f"http://127.0.0.1:{self.port}/", folder / "icecast.xml", []
        folder.chmod(0o755)  # the server gives up root's rights
        for pages in ("web", "admin"):
            shutil.copytree(PACKAGE / "etc/icecast2" / pages, folder / pages)
        # Written as carelessly as real lists are.
        entries = "".join(f'<Entry><Title>{mount}</TITLE><Ref href="{self.address}{mount}"/></entry>' for mount in STATIONS)
        (folder / "web/all.asx").write_text(f'<ASX version="3.0"><Title>Tones & more</title>{entries}</asx>')
        owner = "<changeowner><user>nobody</user><group>nogroup</group></changeowner>" if os.getuid() == 0 else ""
        self.settings.write_text(f"""<icecast><hostname>127.0.0.1</hostname>
            <authentication><source-password>test</source-password></authentication>
            <listen-socket><port>{self.port}</port><bind-address>127.0.0.1</bind-address></listen-socket>
            <paths><webroot>{folder}/web</webroot><adminroot>{folder}/admin</adminroot></paths>
            <logging><accesslog>-</accesslog><errorlog>-</errorlog></logging>
            <security><chroot>0</chroot>{owner}</security></icecast>""")

    def _serves(self, path):
        try:
            with urllib.request.build_opener(urllib.request.ProxyHandler({})).open(self.address + path):
                return True
        except OSError:
            return False

    def start(self):
        quiet = {"stdout": subprocess.DEVNULL, "stderr": subprocess.DEVNULL}
        self.programs.append(spawn([PACKAGE / "usr/bin/icecast2", "-c", self.settings], **quiet))
        wait_until(lambda: self._serves("status.xsl"), "the server")
        for mount, (hertz, codec, form, kind) in STATIONS.items():
            self.programs.append(spawn(["ffmpeg", "-nostdin", "-re", "-f", "lavfi", "-i", f"sine={hertz}", "-af", "volume=4",
                                        "-c:a", codec, "-b:a", "128k", "-content_type", kind, "-f", form,
                                        f"icecast://source:test@127.0.0.1:{self.port}/{mount}"], **quiet))
        wait_until(lambda: all(map(self._serves, STATIONS)), "the stations")

    def stop(self):
        for program in self.programs:
            program.kill()
            program.wait()


class Radio(LibraryJourney):
    def setUp(self):
        super().setUp()
        self.icecast = Icecast(self.folder)
        self.addCleanup(self.icecast.stop)
        self.icecast.start()
        self.start_in_library()

    def play(self, mount):
        self.play_row(mount)
        self.robot.wait_for_tone(STATIONS[mount][0])

    def test_stations_are_added_and_play_again_after_the_server_was_away(self):
        self.add_station(self.icecast.address + "ogg.m3u")
        self.choose(RADIO, "ogg")
        self.play("ogg")
        self.add_station(self.icecast.address + "all.asx")
        self.choose(RADIO, "Tones & more")
        for mount in STATIONS:
            self.play(mount)

        self.icecast.stop()
        self.find(PLAY).wait(value=0)
        self.icecast.start()
        self.play("mp3")

    def test_what_is_no_playlist_ends_with_advice(self):
        for path in ("status.xsl", "mp3.xspf"):
            dialog = self.search_station(self.icecast.address + path)
            self.answer(self.text(NOTHING_FOUND))
            self.assertFalse(dialog.find("BUTTON#ok").enabled)
            dialog.find("BUTTON#cancel").click()

        dialog = self.search_station(self.icecast.address + "mp3")
        waiting = self.find("IDD_HTTPASXDOWNLOADDLG1")
        waiting.find("#status").wait_text(self.text(181902))
        waiting.find("#cancel").click()
        waiting.wait(showing=False)


if __name__ == "__main__":
    main()
