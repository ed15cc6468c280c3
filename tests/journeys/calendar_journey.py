"""The calendar view: appointments, and the pages of the diary."""

import datetime

from harness import *
from harness.calendar_view import *

sys.path.insert(0, str(SOURCES / "tests/player/datafile"))
import quillon_dat

MOTIONS, POST_FAILED, DELETE_PHOTO_QUESTION = 159006, 301209, 301211  # texts
ICONS_IN_A_ROW = 5
WEEK = 7 * 24 * 3600 * 10**7  # as the data file counts time
SPEECH, REPEATS = 1, 2  # flags of an entry


class Calendar(CalendarJourney):
    def test_an_appointment_comes_due_repeats_and_is_deleted(self):
        self.prepare_home(connectCheck=False, reconnect=False)  # only the appointment connects
        (self.home / "Quillon.ini").write_text("[ActionSelectDlg1]\nSelect=6\n")  # opens with the motions
        self.start()
        self.find(DIARY_VIEW).click()
        today = datetime.date.today()
        self.find(GRID).double_click(*self.place_of(today))

        dialog = self.find(EVENT_DIALOG).wait(active=True)
        dialog.find(SUBJECT).type("Time for a walk")
        dialog.find(ICON).click()
        self.find("qziconpick:dropdown").click(0.3, 0.42)  # the second of the second row
        dialog.find(BROWSE).click()
        actions = self.find(ACTION_DIALOG).wait(active=True)
        actions.find("#folders").wait_text(self.text(MOTIONS))
        wait_until(lambda: actions.find("#tree").rows(), "the motions")[0].click()
        wait_until(lambda: actions.find(OK).enabled or self.key("Right", "Down"), "a motion in the first folder")
        motion = next(row.text for row in actions.find("#tree").rows() if row.selected)
        actions.find(OK).click()
        start, ok = dialog.wait(active=True).find(START), dialog.find(OK)
        # An appointment of the present minute comes due at once.
        self.enter_time(start, datetime.datetime.now() + datetime.timedelta(seconds=20))
        ok.click()
        wait_until(lambda: any(motion in row.text for row in self.find(APPOINTMENTS).rows()), "its row")

        self.robot.wait_for("connected", patience=90)
        self.robot.wait_for(rf"motion \S+ {re.escape(motion)}")
        rate, samples = self.robot.heard()
        self.assertGreater(sum(abs(sample) > 0.02 for sample in samples) / rate, 0.3, "the subject is said")

        self.main.wait(enabled=True)
        self.find(APPOINTMENTS).rows()[0].click()
        self.key("Return")
        dialog = self.find(EVENT_DIALOG).wait(active=True)
        dialog.find(RECURRING).click()
        dialog.find(f"#{today + datetime.timedelta(2):%A}".lower()).click().wait(checked=True)
        dialog.find(OK).click()
        self.wait_gone(EVENT_DIALOG)
        self.close()
        self.assertIn('schedulecount="1"', (self.home / "diary/DiaryZvkLog.xml").read_text())
        weekdays = sum(1 << (today.isoweekday() + later) % 7 for later in (0, 2))
        self.assertEqual([self.saved()[f"entries.0.{field}"] for field in ("name", "flags", "icon", "days")],
                         ["Time for a walk", str(SPEECH | REPEATS), str(ICONS_IN_A_ROW + 1), str(weekdays)])

        self.start()
        self.find(DIARY_VIEW).click()
        self.find(GRID).click(*self.place_of(today + datetime.timedelta(2)))
        wait_until(lambda: self.find(APPOINTMENTS).rows(), "its row")[0].click()
        self.key("Delete")
        self.find(MESSAGE).wait(active=True).find(OK).click()
        wait_until(lambda: not self.find(APPOINTMENTS).rows(), "its row to go")
        self.close()
        self.assertEqual([self.saved()[count] for count in ("entries.count", "tree.SCHEDULE.count")], ["0", "0"])

    def set_up_weblog(self):
        """Returns the list of what it is sent; it refuses the first post."""
        address, posts = self.serve_weblog(refusals=1)
        file = self.home / "Quillon.dat"
        values = quillon_dat.walk(quillon_dat.Reader(file.read_bytes())).values
        account = {"version": 3, "name": "MetaWeblog API", "url": address,
                   "selected": 0, "user": "me", "password": "secret", "auth": 0, "utc": 0, "count": 1,
                   "0.name": "Dog", "0.id": "7"}
        values.update({f"settings.blog.0.{name}": value for name, value in account.items()},
                      **{"settings.blog.current": account["name"], "settings.blog.count": 1})
        file.write_bytes(quillon_dat.walk(quillon_dat.Writer(values)).data)
        return posts

    def test_a_page_takes_the_owners_words_and_goes_to_the_weblog(self):
        self.prepare_home()
        posts = self.set_up_weblog()
        self.start_connected()
        self.find(DIARY_VIEW).click()
        self.find(PREVIOUS_DAY).click()
        self.find(ROBOT_NAME).wait_text("KOVA")
        day = self.home / "diary" / f"{yesterday():%Y%m%d}"
        self.find(ROBOT_TEXT).wait_text(day_file(day / "diary.dat"))

        since = self.robot.mark()
        self.find(TITLE_FIELD).type("あ" * 20)
        self.key("Tab", "Tab")  # past the robot's text
        self.find(COMMENT).wait(focused=True)
        self.desktop.type("What a day")
        self.key("Left", "Up", "End", "space", "exclam")
        self.find(COMMENT).wait_text("What a day !")
        self.assertEqual(day_file(day / "title.dat"), "あ" * 16)
        self.assertEqual(self.robot.log("walk|head", since), [], "keys in a field do not drive")
        self.shot("diary_page")

        for result in (POST_FAILED, POSTED):
            self.find(UPLOAD).click()
            self.find(MESSAGE).wait(active=True).find("#yes").click()
            self.assertEqual(day_file(day / "comment.dat")[:12], "What a day !")
            self.answer(self.text(result))
            self.assertEqual(len(day_file(day / "comment.dat").splitlines()), 2 if result == POSTED else 1)
        self.assertIn("あ" * 16, posts[1]["title"])
        self.assertIn("What a day !", posts[1]["description"])

        self.find(DELETE_PHOTO).click()
        self.answer(self.text(DELETE_PHOTO_QUESTION))
        self.find(DELETE_PHOTO).wait(enabled=False)
        self.assertEqual([file.name for file in day.glob("*.jpg")], ["illust_img.jpg"])

        self.find(COMMENT).type("Last words").wait_text("Last words")
        self.close()
        self.assertEqual(day_file(day / "comment.dat"), "Last words")

        (day / "comment.dat").unlink()
        (day / "comment.dat/in the way").mkdir(parents=True)
        self.start_connected()
        self.find(DIARY_VIEW).click()
        self.find(PREVIOUS_DAY).click()
        self.find(COMMENT).click().wait(focused=True)
        self.desktop.type("Never saved")
        self.program.terminate()
        self.wait_for_exit()  # nobody is there to read a message

    def test_without_the_plug_in_the_imported_appointments_stay(self):
        calendar = self.user / ".local/share/orage/orage.ics"
        calendar.parent.mkdir(parents=True)
        calendar.write_text("BEGIN:VCALENDAR\nBEGIN:VEVENT\nSUMMARY:Dentist\\nupstairs\n"
                            f"DTSTART:{datetime.date.today():%Y%m%d}T180000\n"
                            "BEGIN:VALARM\nTRIGGER:-P1W\nEND:VALARM\nEND:VEVENT\nEND:VCALENDAR\n")
        self.prepare_home(connectCheck=False)
        self.start()
        self.find(DIARY_VIEW).click()
        self.find(IMPORT).click()
        wait_until(lambda: self.find(APPOINTMENTS).rows(), "its row")
        self.main.wait(enabled=True, active=True)
        self.find(APPOINTMENTS).rows()[0].click()
        self.key("Return")
        self.find(EVENT_DIALOG).wait(active=True).find(OK).click()  # with a longer lead than can be typed
        self.wait_gone(EVENT_DIALOG)
        self.close()
        entries = {name: value for name, value in self.saved().items() if name.startswith("entries.")}
        self.assertEqual((entries["entries.0.name"], entries["entries.0.lead"]), ("Dentist upstairs", str(WEEK)))

        programs = self.folder / "programs"
        programs.mkdir()
        shutil.copy(BIN / "Quillon", programs)  # it looks beside its real file
        for file in BIN.iterdir():
            if file.name not in ("Quillon", "libqzsched.so"):
                (programs / file.name).symlink_to(file)
        self.start(program=programs / "Quillon")
        self.find(DIARY_VIEW).click()
        self.assertEqual(self.find("ScheduleCtrlWnd1").children(), [])
        self.close()
        self.assertEqual({name: self.saved()[name] for name in entries}, entries)


if __name__ == "__main__":
    main()
