"""An X server with a window manager, and what a screen reader is told of the windows on it."""

import atexit
import ctypes
import os
import re
import shutil
import signal
import subprocess
import tempfile

from gi.repository import Gio, GLib
from PIL import ImageGrab

from .names import id_of
from .waiting import wait_until

SCALE = int(os.environ.get("JOURNEY_SCALE", "1"))
ATSPI = "org.a11y.atspi."
STATES = {"active": 1, "checked": 4, "enabled": 8, "expanded": 10, "focused": 12, "selected": 23, "showing": 25}


def spawn(command, **options):
    """A child that does not outlive this program, however that ends."""
    set_parent_death_signal = 1
    prctl = ctypes.CDLL(None).prctl
    return subprocess.Popen([str(word) for word in command],
                            preexec_fn=lambda: prctl(set_parent_death_signal, signal.SIGKILL), **options)


class Element:
    """A window, control or row. Once it is gone it has no state, no text and no children."""

    def __init__(self, desktop, owner, path, window=None):
        self.desktop, self.owner, self.path = desktop, owner, path
        self.window = window or self  # the top-level one that it lies in

    def _call(self, interface, method, arguments=None, otherwise=None):
        try:
            return self.desktop.bus.call_sync(self.owner, self.path, interface, method, arguments, None,
                                              Gio.DBusCallFlags.NO_AUTO_START, 5000, None).unpack()
        except GLib.Error:
            return (otherwise,)

    def _property(self, interface, name, otherwise=None):
        return self._call("org.freedesktop.DBus.Properties", "Get",
                          GLib.Variant("(ss)", (ATSPI + interface, name)), otherwise)[0]

    def _has(self, state):
        return bool(self._call(ATSPI + "Accessible", "GetState", otherwise=[0])[0][0] >> STATES[state] & 1)

    active = property(lambda self: self._has("active"))
    checked = property(lambda self: self._has("checked"))
    enabled = property(lambda self: self._has("enabled"))
    expanded = property(lambda self: self._has("expanded"))
    focused = property(lambda self: self._has("focused"))
    selected = property(lambda self: self._has("selected"))
    showing = property(lambda self: self._has("showing"))
    name = property(lambda self: self._property("Accessible", "Name", ""), doc="Its tooltip, else its text.")
    role = property(lambda self: self._call(ATSPI + "Accessible", "GetRoleName", otherwise="")[0])
    value = property(lambda self: self._property("Value", "CurrentValue"), doc="Of sliders; a button's column.")

    @property
    def key(self):
        """Window class and control id, as "ImageButton3#116"; empty for a row or a tab."""
        key = self._property("Accessible", "Description", "").partition(" ")[0]
        return key if "#" in key else ""

    @property
    def text(self):
        if self.role in ("text", "password text"):
            typed = self._call(ATSPI + "Text", "GetText", GLib.Variant("(ii)", (0, -1)))[0]
            if typed is not None:
                return typed
        key, _, text = self._property("Accessible", "Description", "").partition(" ")
        return text if "#" in key and text else self.name

    @property
    def box(self):
        """Left, top, width and height in pixels of the screen."""
        extents = self._call(ATSPI + "Component", "GetExtents", GLib.Variant("(u)", (0,)), (0, 0, 0, 0))[0]
        return tuple(SCALE * number for number in extents)

    def children(self):
        found = self._call(ATSPI + "Accessible", "GetChildren", otherwise=[])[0]
        return [Element(self.desktop, *child, self.window) for child in found if not child[1].endswith("/null")]

    def descendants(self):
        """All that shows, nearest first."""
        level = [self]
        while level:
            above, level = level, []
            for child in (child for parent in above for child in parent.children() if child.showing):
                level.append(child)
                yield child

    def rows(self):
        """The cells of a list, the nodes of a tree, the tabs of a sheet, in their order."""
        return [each for each in self.descendants() if each.role in ("table cell", "list item", "tree item", "page tab")]

    def _fits(self, window_class, control_id):
        own_class, _, own_id = self.key.partition("#")
        return window_class in ("", own_class) and control_id in ("", own_id)

    def look_for(self, path="", text=None):
        """What shows at "Class", "#name" or "Class#name", each step within the one before, whose names these are
        (names.py); with `text`, what has that text within it. None when there is none."""
        step, _, rest = path.partition(" ")
        if not step:
            return self if text is None else next((each for each in self.descendants() if each.text == text), None)
        window_class, _, name = step.partition("#")
        own_class = self.key.partition("#")[0] if name else ""
        if name and not own_class:  # it is gone
            return None
        control_id = str(id_of(name, own_class)) if name else ""
        candidates = (each.look_for(rest, text) for each in self.descendants() if each._fits(window_class, control_id))
        return next((found for found in candidates if found), None)

    def find(self, path="", text=None):
        return wait_until(lambda: self.look_for(path, text), f"{path} {text or ''} to show")

    def wait(self, **wanted):
        """For example wait(checked=True, enabled=False)."""
        wait_until(lambda: all(getattr(self, name) == value for name, value in wanted.items()),
                   lambda: f"{self.key or self.name} to have {wanted}, not { {name: getattr(self, name) for name in wanted} }")
        return self

    def wait_text(self, text):
        return self.wait(text=text)

    def point(self, x=0.5, y=0.5):
        """On the screen; x and y are parts of its width and height."""
        left, top, width, height = self.box
        return round(left + x * width), round(top + y * height)

    def _is_within_reach(self, x, y):
        """A window counts as showing before the window manager has put it up, and as gone before its frame is."""
        return self.window.active or self.window.box in self.desktop.boxes_at(self.point(x, y))

    def click(self, x=0.5, y=0.5, button=1, count=1):
        self.wait(showing=True, enabled=True)
        wait_until(lambda: self._is_within_reach(x, y), lambda: f"{self.key or self.name} to be on the screen, uncovered")
        self.desktop.xdotool("mousemove", *self.point(x, y), "click", "--repeat", count, "--delay", 40, button)
        return self

    def double_click(self, x=0.5, y=0.5):
        return self.click(x, y, count=2)

    def type(self, text):
        """In the place of what a text box holds."""
        self.click().wait(focused=True)
        self.desktop.key("ctrl+a", "BackSpace")
        self.desktop.type(text)
        return self

    def picture(self):
        left, top, width, height = self.box
        return self.desktop.picture().crop((left, top, left + width, top + height))


class Desktop(Element):
    """One for a program of journeys; `environment` leads a child to it."""

    def __init__(self):
        super().__init__(self, "org.a11y.atspi.Registry", "/org/a11y/atspi/accessible/root")
        self.folder = tempfile.mkdtemp(prefix="quillon-desk-")
        self.processes = []
        atexit.register(self._close)
        self.environment = {"PATH": os.environ["PATH"], "LANG": "C.UTF-8", "HOME": self.folder,
                            "XDG_RUNTIME_DIR": self.folder, "GSETTINGS_BACKEND": "memory"}
        self.environment["DISPLAY"] = ":" + self._serve(
            "Xvfb", "-displayfd", 1, "-nolisten", "tcp", "-noreset", "-screen", 0, f"{1280 * SCALE}x{720 * SCALE}x24")
        self.start("openbox")
        session = self._serve("dbus-daemon", "--session", "--nofork", "--print-address")
        self.environment["DBUS_SESSION_BUS_ADDRESS"] = session
        address = self._connect(session).call_sync("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress",
                                                   None, None, 0, 60000, None).unpack()[0]
        self.bus = self._connect(address)
        self.bus.call_sync(self.owner, self.path, ATSPI + "Accessible", "GetChildren", None, None, 0, 60000, None)
        wait_until(lambda: b"window id" in self.run("xprop", "-root", "_NET_SUPPORTING_WM_CHECK"), "the window manager")
        self.environment.update(QT_LINUX_ACCESSIBILITY_ALWAYS_ON="1", QUILLON_WINDOW_IDS="1", QT_SCALE_FACTOR=str(SCALE))

    @staticmethod
    def _connect(address):
        flags = Gio.DBusConnectionFlags.AUTHENTICATION_CLIENT | Gio.DBusConnectionFlags.MESSAGE_BUS_CONNECTION
        return Gio.DBusConnection.new_for_address_sync(address, flags, None, None)

    def start(self, *command, **options):
        options.setdefault("stdout", subprocess.DEVNULL)
        self.processes.append(spawn(command, env=self.environment, stderr=subprocess.DEVNULL, **options))
        return self.processes[-1]

    def _serve(self, *command):
        return self.start(*command, stdout=subprocess.PIPE, text=True).stdout.readline().strip()

    def run(self, *command):
        return subprocess.run([str(word) for word in command], env=self.environment, capture_output=True).stdout

    def _close(self):
        for process in reversed(self.processes):
            process.terminate()
            process.wait()
        shutil.rmtree(self.folder, ignore_errors=True)

    def children(self):
        """The top-level windows of all programs, the newest first."""
        return [Element(self, window.owner, window.path)
                for program in super().children() for window in reversed(program.children())]

    def boxes_at(self, point):
        """Of the uppermost window there and, should it be a frame, of what it holds. The pointer goes there."""
        window = self.xdotool("mousemove", *point, "getmouselocation").rpartition("window:")[2].strip()
        if window in ("", "0"):  # xwininfo would wait for a click
            return []
        facts = self.run("xwininfo", "-id", window, "-stats", "-children").decode(errors="replace")
        own = re.findall(r"(?:Absolute upper-left [XY]|Width|Height): +(-?\d+)", facts)
        held = [(x, y, w, h) for w, h, x, y in re.findall(r"(\d+)x(\d+)\S+ +\+(-?\d+)\+(-?\d+)", facts)]
        return [tuple(map(int, box)) for box in (own, *held)]

    def xdotool(self, *words):
        return self.run("xdotool", *words).decode()

    def key(self, *keys):
        """As xdotool names them: "ctrl+o", "F5", "Return"."""
        self.xdotool("key", *keys)

    def type(self, text):
        """Letters that the keyboard lacks come by the clipboard."""
        if text.isascii():
            return self.xdotool("type", "--", text)
        self.copy(text)
        self.key("ctrl+v")

    def copy(self, text):
        """To the clipboard."""
        holder = self.start("xclip", "-quiet", "-selection", "clipboard", stdin=subprocess.PIPE)
        holder.stdin.write(text.encode())
        holder.stdin.close()
        wait_until(lambda: self.run("xclip", "-o", "-selection", "clipboard") == text.encode(), "the clipboard")

    def drag(self, start, end, steps=8):
        """From one point of the screen to another."""
        moves = [word for i in range(1, steps + 1) for word in (
            "mousemove", *(round(a + (b - a) * i / steps) for a, b in zip(start, end)), "sleep", 0.04)]
        self.xdotool("mousemove", *start, "mousedown", 1, "sleep", 0.1, *moves, "sleep", 0.2, "mouseup", 1)

    def picture(self):
        return ImageGrab.grab(xdisplay=self.environment["DISPLAY"])

    def tree(self, element=None, depth=0):
        lines = []
        for child in (element or self).children():
            if child.showing:
                states = [state for state in STATES if state != "showing" and child._has(state)]
                lines.append(f"{'  ' * depth}{child.key} {child.role} {child.text!r} {' '.join(states)}\n")
                lines.append(self.tree(child, depth + 1))
        return "".join(lines)
