"""The robot answers a pat and a spoken command."""

from harness import *

LOUDNESS = "ImagePanel1 ImageIndicateWnd2"
PAT, NO_PLANS, VOICE, DIARY_OPENING = 171100, 170502, 170900, 302800


class Reactions(Journey):
    robot_options = WITH_A_PAST

    def wait_for_title(self, prefix, sentence):
        title, start = self.find(TITLE), self.text(prefix) + self.text(sentence)[:10]
        wait_until(lambda: title.text.startswith(start), lambda: f"{start}, not {title.text}")

    def test_a_pat_asks_for_the_plans(self):
        self.start_connected()
        self.robot.order("noise")  # a touch counts once the program has been told that nothing is touched
        wait_until(lambda: self.find(LOUDNESS).value > 0.9, "a report of the sensors")
        self.robot.order("touch head chin")
        self.robot.wait_for("motion .*TouchSensor")
        self.robot.order("release head chin")
        self.wait_for_title(PAT, NO_PLANS)
        self.shot("plans")
        self.find(TITLE).wait_text("---")
        wait_until(lambda: self.robot.loud_seconds() > 1.5, "the sentence at the robot")
        self.find(ROBOT_SOUND).wait(checked=True)

    def test_left_to_itself_it_reads_its_diary_and_is_set_free_again(self):
        self.start_connected()
        self.find(FREE).click()
        self.robot.wait_for("remote off")
        self.find(DRIVE).wait(checked=False)
        self.robot.mark()
        self.robot.order("hear 519")
        self.robot.wait_for("motion .*VoiceRecognition")
        self.wait_for_title(VOICE, DIARY_OPENING)
        self.shot("diary")
        self.robot.wait_for("remote off", patience=90)
        self.assertGreater(self.robot.loud_seconds(), 5)
        self.find(TITLE).wait_text("---")


main()
