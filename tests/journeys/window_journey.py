"""The player in the main window, and how the window keeps up with the robot."""

from harness import *
from harness.sheet import OPTIONS, SheetJourney

TALK, HEAR, SEEK = "NeckPanel1 #talk", "NeckPanel1 #hear", "SoundPanel1 #seek"
GOES_HOME_WHEN_LOW = "#station"  # on the page of options
DISCONNECTED, BATTERY_LOW, TOO_MANY_PLAYLISTS, SOUND_LOST, SOUND_BACK = 100127, 100161, 100162, 100184, 100185


class Playing(Journey):
    def touch(self, *places):
        self.robot.order("touch " + " ".join(places))

    def test_dropped_music_plays_by_button_key_and_touch(self):
        deep = self.folder.joinpath(*["とても長い名前の フォルダー"] * 8)
        low, high = self.make_tone(deep / "低い 音.mp3", 400, 60), self.make_tone(deep / "高い 音.wav", 800, 60)
        playlist = deep / "散歩.wpl"
        playlist.write_text(f'<smil><head><title>散歩</title></head><body><seq><media src="{high.name}"/>'
                            f'<media src="{low.name}"/></seq></body></smil>')
        self.start_connected()

        self.drop(self.find(CAMERA).point(), low, deep / "notes.txt", high)
        self.robot.wait_for_tone(400)
        self.find(PLAY).wait(value=1)
        self.find(NEXT).click()
        self.robot.wait_for_tone(800)
        self.key("ctrl+b")
        self.robot.wait_for_tone(400)
        self.find(REPEAT).click()
        self.key("ctrl+f")
        self.robot.wait_for_tone(800)
        self.find(SEEK).click(x=0.9)
        self.robot.wait_for_tone(400)  # round again, long before the minute is over
        self.key("ctrl+s")
        self.find(PLAY).wait(value=0)

        self.drop(self.find(CAMERA).point(), playlist, *(shutil.copy(playlist, self.user / f"{i}.wpl") for i in range(100)))
        self.answer(self.text(TOO_MANY_PLAYLISTS).replace("[MAX]", "100"))
        self.robot.wait_for_tone(800)
        self.touch("head", "rear")
        self.robot.wait_for_tone(400)
        self.robot.order("release head rear")
        self.find(STOP).click()
        self.find(PLAY).wait(value=0)
        self.close()
        self.assertIn("散歩", " ".join(self.saved().values()))

    def test_a_spoken_command_plays_and_a_long_pat_hands_over_control(self):
        self.make_tone(self.music / "song.mp3", 500, 60, artist="Somebody", album="Songs")
        self.start_connected()
        self.robot.order("hear music")
        self.robot.wait_for_tone(500)
        self.find(STOP).click()
        self.touch("head")
        self.find(FREE).wait(checked=True)
        self.robot.order("release head")
        holds_for(0.5, lambda: self.find(FREE).checked, "the robot is free")  # it has to be seen untouched
        self.touch("head", "middle")
        self.find(DRIVE).wait(checked=True)

    def test_a_recording_joins_the_library(self):
        self.start_connected()
        self.find(RECORD).click()
        self.choose_file(self.user / "my voice.wav")
        wait_until(lambda: (self.find(SEEK).value or 0) > 0.1, "two seconds of the twenty")
        self.find(STOP).click()
        self.find(RECORD).wait(checked=False)
        self.close()
        self.assertGreater((self.user / "my voice.wav").stat().st_size, 50_000)
        self.assertIn("my voice.wav", " ".join(self.saved().values()))


class SoundDevices(Journey):
    """Files stand for the computer's loudspeaker and microphone."""

    def setUp(self):
        super().setUp()
        self.speaker, self.microphone = self.folder / "devices/speaker", self.folder / "microphone"
        self.environment.update(SDL_AUDIODRIVER="disk", SDL_DISKAUDIOFILE=str(self.speaker),
                                SDL_DISKAUDIOFILEIN=str(self.microphone))

    def is_listening(self):
        return any(os.path.realpath(file) == os.path.realpath(self.microphone)
                   for file in pathlib.Path(f"/proc/{self.program.pid}/fd").iterdir())

    def test_a_loudspeaker_that_comes_after_the_start_is_taken_up(self):
        self.start_connected()
        self.find(STATUS).wait_text(self.text(SOUND_LOST))
        self.speaker.parent.mkdir()
        self.find(STATUS).wait_text(self.text(SOUND_BACK))
        self.drop(self.find(TITLE).point(), self.make_tone(self.folder / "tone.wav", 500, 60))
        wait_until(lambda: any(read_quietly(self.speaker)), "sound at the loudspeaker")

    def test_the_microphone_is_held_only_for_talking_and_recording(self):
        self.speaker.parent.mkdir()
        subprocess.run(["ffmpeg", "-v", "error", "-nostdin", "-f", "lavfi", "-i", "sine=500:d=60:r=48000", "-ac", "2",
                        "-f", "s16le", self.microphone], check=True)
        self.start_connected()
        self.assertFalse(self.is_listening())
        self.find(TALK).click()
        self.robot.wait_for_tone(500)
        self.assertTrue(self.is_listening())
        self.find(TALK).click()
        wait_until(lambda: not self.is_listening(), "the microphone to be given back")

        self.find(RECORD).click()
        self.choose_file(voice := self.user / "voice.wav")
        wait_until(lambda: (self.find(SEEK).value or 0) > 0.1, "two seconds of the twenty")
        self.find(STOP).click()
        wait_until(lambda: not self.is_listening(), "the microphone to be given back")
        self.assertTrue(any(voice.read_bytes()[-1000:]))


class KeepingUp(SheetJourney):
    def test_a_falling_battery_warns_and_sends_the_robot_home_if_the_owner_wants_that(self):
        self.start_connected()
        for level, gauge in ((29, 0.12), (50, 0.4)):
            self.robot.order(f"battery {level}")
            wait_until(lambda: abs(self.find(BATTERY).value - gauge) < 0.02, "the gauge")
            self.assertFalse(self.find(STATION).checked)
        self.open_page(OPTIONS).find(GOES_HOME_WHEN_LOW).click().wait(checked=True)
        self.close_sheet()
        self.robot.order("battery 35")
        self.find(STATUS).wait_text(self.text(BATTERY_LOW))
        self.assertEqual(self.robot.log("function"), [])
        self.robot.order("battery 30")
        self.robot.wait_for("function station")
        self.robot.wait_for("posture station")
        self.assertNotEqual(self.find(STATUS).text, self.text(BATTERY_LOW))

    def test_new_settings_reach_camera_microphone_and_speaker_and_a_lost_link_shows(self):
        self.start_connected()
        self.find(HEAR).click()
        self.robot.wait_for("microphone on")
        self.key("ctrl+o")
        self.find("IDD_KOVASETPAGE1")
        self.key("ctrl+Tab")
        for control, key in (("imageSize", "Up"), ("soundQuality", "Down")):
            self.find(f"IDD_OPTIONPAGE1 #{control}").click()
            self.key(key, "Return")
        self.key("Return")
        for record in ("camera on 412x318", "microphone on rate=8000", "speaker on rate=8000"):
            self.robot.wait_for(record)
        self.wait_connected()
        self.assertTrue(self.find(HEAR).checked and self.find(ROBOT_SOUND).checked)

        self.find(TALK).click().wait(checked=True)
        self.robot.order("drop")
        self.find(STATUS).wait_text(self.text(DISCONNECTED))
        for control in (TALK, HEAR, DRIVE, FREE, ROBOT_SOUND, STATION, PHOTO, "ControlPanel1 #forward"):
            self.find(control).wait(enabled=False, checked=False)
        self.wait_gone(CAMERA)
        self.key("ctrl+d")
        self.wait_connected()


main()
