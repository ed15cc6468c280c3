"""Keys and clicks without a program's start for each, for who needs many or needs their time."""

import ctypes


class Hands:
    def __init__(self, desktop):
        self.x11, self.xtest = ctypes.CDLL("libX11.so.6"), ctypes.CDLL("libXtst.so.6")
        self.x11.XOpenDisplay.restype = ctypes.c_void_p
        self.x11.XStringToKeysym.restype = ctypes.c_ulong
        self.display = ctypes.c_void_p(self.x11.XOpenDisplay(desktop.environment["DISPLAY"].encode()))

    def _fake(self, function, *arguments):
        function(self.display, *arguments, ctypes.c_ulong(0))
        self.x11.XFlush(self.display)

    def key(self, name, is_down):
        symbol = ctypes.c_ulong(self.x11.XStringToKeysym(name.encode()))
        self._fake(self.xtest.XTestFakeKeyEvent, self.x11.XKeysymToKeycode(self.display, symbol) & 0xFF, is_down)

    def press(self, *names):
        """Together, as "Control_L", "o"."""
        for name in names:
            self.key(name, True)
        for name in reversed(names):
            self.key(name, False)

    def move(self, x, y):
        self._fake(self.xtest.XTestFakeMotionEvent, -1, x, y)

    def button(self, number, is_down):
        self._fake(self.xtest.XTestFakeButtonEvent, number, is_down)

    def click(self, number=1):
        self.button(number, True)
        self.button(number, False)
