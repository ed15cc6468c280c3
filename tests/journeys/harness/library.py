"""The media view, for the journeys that use the library."""

import http.server
import threading

from .journey import MEDIA_VIEW, PLAY, STOP, Journey
from .waiting import wait_until

TREE, LIST = "MediaPanel1 TreeViewWnd3", "MediaPanel1 ListViewWnd1"
NEW, DELETE, EDIT = (f"MediaPanel1 ImageButton2#{name}" for name in ("new", "delete", "edit"))
# Texts of the top nodes.
LIBRARY, ARTISTS, ALBUMS, MY_MUSIC, MOTIONS, SPEECH_TEXTS, PLAYLISTS = 159001, 159002, 159003, 159004, 159006, 159007, 159008
RADIO, NEWS = 159012, 159019


class LibraryJourney(Journey):
    def serve(self, handler, **options):
        """A web server for this story. Returns its address."""
        quiet = type("Quiet", (handler,), {"log_message": lambda *_: None})
        server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), lambda *request: quiet(*request, **options))
        threading.Thread(target=server.serve_forever, daemon=True).start()
        self.addCleanup(server.shutdown)
        return f"http://127.0.0.1:{server.server_port}"

    def start_in_library(self):
        self.start_connected()
        self.find(MEDIA_VIEW).click()

    def choose(self, *path, tree=TREE):
        """Opens the nodes above the last one, each given by its text or the number of that. Returns the last."""
        tree, position = self.find(tree), -1
        for depth, step in enumerate(path, 1):
            text = self.text(step) if isinstance(step, int) else step
            position, node = wait_until(lambda: next(((i, row) for i, row in enumerate(tree.children())
                                                      if i > position and row.name == text), None), f"the node {text}")
            while not tree.point(y=0)[1] + 4 < node.point()[1] < tree.point(y=1)[1] - 4:
                before = node.point()[1]
                tree.click(button=4 if before < tree.point()[1] else 5)
                wait_until(lambda: node.point()[1] != before, "the tree to scroll")
            node.click().wait(selected=True)
            if depth < len(path) and not node.expanded:
                self.key("Right")
                node.wait(expanded=True)
        return node

    def cells(self):
        return [cell for cell in self.find(LIST).children() if cell.role != "column header"]

    def rows(self):
        """Title, time and kind of each."""
        texts = [cell.name for cell in self.cells()]
        return list(zip(texts[::3], texts[1::3], texts[2::3]))

    def wait_titles(self, *titles):
        wait_until(lambda: tuple(row[0] for row in self.rows()) == titles, lambda: f"{titles}, not {self.rows()}")

    def row(self, title):
        return self.find(LIST, title)

    def play_row(self, title):
        """Stops what plays, and returns when the row has begun. The X server stamps a click when it gets to it:
        on a busy machine the two can lie more than the 400 ms of a double click apart, so they get a second try."""
        button, row = self.find(PLAY), self.row(title)
        if button.value:
            self.find(STOP).click()
            button.wait(value=0)
        row.double_click()
        try:
            wait_until(lambda: button.value, "playing to begin", patience=10)
        except AssertionError:
            self.note_second_try(f"the double click on {title} played nothing")
            row.double_click()
            button.wait(value=1)

    def confirm(self, dialog):
        dialog.find("BUTTON#ok").click()
        dialog.wait(showing=False)

    def import_folder(self, folder):
        self.drop(self.find(LIST).point(), folder)
        dialog = self.find("IDD_FILENEWDLG1")
        dialog.find("#subfolders").click().wait(checked=True)
        self.confirm(dialog)

    def search_station(self, address):
        """Returns the dialog, in which the search has begun."""
        self.choose(RADIO)
        self.find(NEW).click()
        dialog = self.find("IDD_RADIONEWDLG1")
        dialog.find("#address").type(address)
        self.key("Return")
        return dialog

    def add_station(self, address):
        self.confirm(self.search_station(address))
