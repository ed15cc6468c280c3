"""The calendar view, for the journeys that make appointments or read the diary."""

import datetime
import struct
import threading
import xmlrpc.client
import xmlrpc.server

from .journey import Journey

GRID, APPOINTMENTS, IMPORT, PREVIOUS_DAY, TITLE_FIELD, ROBOT_NAME, DELETE_PHOTO, UPLOAD, ROBOT_TEXT, COMMENT = (
    f"ScheduleCtrlWnd1 #{name}" for name in ("grid", "appointments", "import", "previousDay", "title",
                                              "robotName", "deletePhoto", "upload", "robotText", "comment"))
EVENT_DIALOG, ACTION_DIALOG = "202", "IDD_ACTIONSELECTDLG1"
SUBJECT, ICON, START, BROWSE, RECURRING, OK = "#subject", "#icon", "#start", "#browse", "#recurring", "#ok"
POSTED = 301203  # a text


def day_file(path):
    data = path.read_bytes() if path.exists() else struct.pack("<IH", 1, 0)
    return data[4:-2].decode("utf-16-le")


def yesterday():
    return datetime.date.today() - datetime.timedelta(1)


class CalendarJourney(Journey):
    def add_robot(self, **options):
        """One that began yesterday: a first day has a photo."""
        return super().add_robot(options=["--start-day", f"{yesterday():%Y%m%d}"], **options)

    def place_of(self, day):
        """In the grid of the present month, as parts of its width and height."""
        first = datetime.date.today().replace(day=1)
        cell = (day - first).days + first.isoweekday() % 7
        return (cell % 7 + 0.5) / 7, 0.12 + 0.88 * (cell // 7 + 0.5) / 6

    def enter_time(self, field, time):
        """With its date, typed as the field shows it."""
        field.click().wait(focused=True)
        self.key("Home")
        self.desktop.type(time.strftime("%Y/%m/%d %-H:%M" if self.language == "Japan" else "%-m/%-d/%Y %-I:%M %p"))

    def serve_weblog(self, refusals=0):
        """Returns its address and the list of the posts that it is sent, of which it refuses the first ones."""
        posts = []

        def new_post(blog, user, password, post, publish):
            posts.append(post)
            if len(posts) <= refusals:
                raise xmlrpc.client.Fault(500, "Not now")
            return "1"
        server = xmlrpc.server.SimpleXMLRPCServer(("127.0.0.1", 0), logRequests=False)
        server.register_function(lambda *login: [{"blogid": "7", "blogName": "Dog"}], "blogger.getUsersBlogs")
        server.register_function(lambda *file: {"url": "http://weblog.example/1.jpg"}, "metaWeblog.newMediaObject")
        server.register_function(new_post, "metaWeblog.newPost")
        threading.Thread(target=server.serve_forever, daemon=True).start()
        self.addCleanup(server.shutdown)
        return f"http://127.0.0.1:{server.server_address[1]}/", posts
