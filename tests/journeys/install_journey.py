"""What `cmake --install` gives is the whole program, and nothing else."""

import configparser

from harness import *

HELP_FILE = 100166  # text


def files_in(folder):
    return {file: file.stat().st_mtime_ns for file in folder.rglob("*") if file.is_file()}


class Installing(Journey):
    robot_options = WITH_A_PAST

    def test_it_starts_from_its_desktop_entry_and_needs_nothing_of_the_build(self):
        prefix = self.folder / "our usr"
        subprocess.run(["cmake", "--install", BIN.parent, "--prefix", prefix], check=True, stdout=subprocess.DEVNULL)
        installed, programs = files_in(prefix), prefix / "lib/quillon"
        self.assertEqual({file.name for file in installed if os.access(file, os.X_OK) and file.suffix != ".so"},
                         {"quillon", "Quillon", "LUMEXServer", "medialister"})
        self.assertLessEqual({file.name for file in BIN.glob("*.res")} - {file.name for file in installed}, {"gallery.res"})
        libraries = subprocess.run(["ldd", *programs.glob("*.so"), programs / "medialister"], capture_output=True, text=True)
        self.assertNotRegex(libraries.stdout, f"not found|{re.escape(str(BIN))}")
        for file in [*programs.glob("*.so"), *(programs / name for name in ("Quillon", "LUMEXServer", "medialister"))]:
            for copy in (file, BIN / file.name):  # an empty entry would stand for the current folder
                dynamic = subprocess.run(["readelf", "--dynamic", copy], capture_output=True, text=True).stdout
                self.assertEqual(re.findall(r"PATH\).*\[(.*)\]", dynamic), ["$ORIGIN"], copy)

        entry = configparser.ConfigParser(interpolation=None)
        entry.read(prefix / "share/applications/quillon.desktop", encoding="utf-8")
        command, icon = (entry["Desktop Entry"][key] for key in ("Exec", "Icon"))
        self.assertIn(prefix / f"share/icons/hicolor/48x48/apps/{icon}.png", installed)

        self.prepare_home()
        self.start(program=prefix / "bin" / command)
        self.wait_connected()
        self.find("Kova3DPanel1 KovaDrawWnd1")
        self.find(CHAT_TAB).click()
        self.find(CHAT_BOX).type("Hello friend")
        self.key("Return")
        wait_until(lambda: self.robot.loud_seconds() > 0.4, "the sentence")
        self.find(DIARY_VIEW).click()
        self.find("ScheduleCtrlWnd1 #grid")
        wait_until(lambda: list(self.home.glob("diary/*/diary.dat")), "a page of the diary")
        self.find(HELP).click()
        page = programs / "help" / self.text(HELP_FILE)
        wait_until(lambda: self.opened.exists() and self.opened.read_text() == f"{page}\n", "the help to be opened")
        self.close()
        self.assertEqual(files_in(prefix), installed, "it writes nothing where it is installed")


main()
