// What the component asks of the link client and tells its host, request by request.

#include <gtest/gtest.h>

#include "control/link_event.h"
#include "linkclient/lumex.h"
#include "tests/control/rig.h"

namespace {

using Step = void (*)(Rig&);

struct Scenario {
    const char* name;
    Step step;
    const char* events;
};

constexpr int kSettlesInHalfAMinute = 15;

class Machines : public testing::TestWithParam<Scenario> {};

void remote(Rig& r) {
    r.connect();
    r.takeControl();
    r.events();
}
void connected(Rig& r) {
    r.connect();
    r.events();
}

const Scenario kScenarios[] = {
    // --- connection ---
    {"Connects", [](Rig& r) { r.connect(); },
     "Connect RequestNetService:1 SensorTransferStart <24> <0:1> <2> SendCmd:10,2574"},
    {"ConnectsWithoutSensors",
     [](Rig& r) {
         r.link.opensServices = false;
         r.connect();
     },
     "Connect RequestNetService:1 <25> <0:1> <2> SendCmd:10,2574"},
    {"GivesUpARobotThatSaysNothingOfItsSensors",
     [](Rig& r) {
         r.link.answersServices = false;
         r.connect();
         EXPECT_EQ(r.events(), "Connect RequestNetService:1");
         for (int i = 0; i < kSettlesInHalfAMinute; ++i)
             r.settle();
     },
     "<25> Disconnect <1:1>"},
    {"FindsNoServer",
     [](Rig& r) {
         r.link.refused = {"Connect"};
         int error = 0;
         EXPECT_FALSE(r.host->Connect(1, u"robot", nullptr, nullptr, &error));
         EXPECT_EQ(error, 1);
     },
     "Connect <1:1>"},
    {"IsRefusedByTheRobot",
     [](Rig& r) {
         r.host->Connect(1, u"robot", nullptr, nullptr, nullptr);
         r.link.due.clear();
         r.link.notify(kLinkDisconnect);
     },
     "Connect <1:1>"},
    {"GivesUpConnecting",
     [](Rig& r) {
         r.host->Connect(1, u"robot", nullptr, nullptr, nullptr);
         r.link.refused = {"Disconnect"};
         EXPECT_TRUE(r.host->Disconnect());
     },
     "Connect Disconnect Disconnect <1:1>"},
    {"RefusesASecondConnection",
     [](Rig& r) {
         connected(r);
         int error = 0;
         EXPECT_FALSE(r.host->Connect(9, u"other", nullptr, nullptr, &error));
         EXPECT_EQ(error, 2);
     },
     ""},
    {"Disconnects",
     [](Rig& r) {
         connected(r);
         r.host->Disconnect();
     },
     "<27> Disconnect <3>"},
    {"ConnectsAgainWhenItHearsOfTheEnd",
     [](Rig& r) {
         connected(r);
         r.onHostEvent = [&r](int event, int, int, intptr_t) {
             if (event == kKovaDisconnected) {
                 EXPECT_TRUE(r.host->Connect(5, u"robot", nullptr, nullptr, nullptr));
             }
         };
         r.link.notify(kLinkDisconnect);
     },
     "<27> <3> Connect RequestNetService:1 SensorTransferStart <24> <0:5> <2> SendCmd:10,2574"},

    {"ConnectsAgainWhenItHearsOfTheEndThatItAskedFor",
     [](Rig& r) {
         connected(r);
         r.onHostEvent = [&r](int event, int, int, intptr_t) {
             if (event == kKovaDisconnected) {
                 EXPECT_TRUE(r.host->Connect(5, u"robot", nullptr, nullptr, nullptr));
             }
         };
         r.host->Disconnect();
     },
     "<27> Disconnect <3> Connect RequestNetService:1 SensorTransferStart <24> <0:5> <2> "
     "SendCmd:10,2574"},
    {"RefusesASecondConnectionThatWasAskedForInside",
     [](Rig& r) {
         r.onHostEvent = [&r](int event, int, int, intptr_t) {
             if (event == kKovaConnected) {
                 EXPECT_TRUE(r.host->Connect(5, u"robot", nullptr, nullptr, nullptr));
             }
         };
         r.connect();
     },
     "Connect RequestNetService:1 SensorTransferStart <24> <0:1> <2> SendCmd:10,2574 <1:5>"},
    {"IsOutWhenOthersKeepTheRobot",
     [](Rig& r) {
         remote(r);
         r.link.notify(kLinkClientUpdate, 0);
         EXPECT_TRUE(r.host->IsIdle());
     },
     "<8> <27> <3>"},

    // --- raw commands ---
    {"SendsCommandsOneByOne",
     [](Rig& r) {
         connected(r);
         for (int code : {1, 2, 3})
             EXPECT_TRUE(r.host->SendCommand(code, 50 + code, 0, 0, 0, 7));
     },
     "SendCmd:51,0,0,0,7 <9:1=1> SendCmd:52,0,0,0,7 <9:2=1> SendCmd:53,0,0,0,7 <9:3=1>"},
    {"ReportsFailedCommands",
     [](Rig& r) {
         connected(r);
         r.link.refused = {"SendCmd"};
         r.host->SendCommand(1, 51, 0, 0, 0, 0);
         r.link.refused = {};
         r.link.completion = 2;
         r.host->SendCommand(2, 52, 0, 0, 0, 0);
     },
     "SendCmd:51 <9:1> SendCmd:52 <9:2>"},
    {"DropsCommandsWithTheLink",
     [](Rig& r) {
         connected(r);
         r.host->SendCommand(1, 51, 0, 0, 0, 0);
         r.host->SendCommand(2, 52, 0, 0, 0, 0);
         r.link.due.clear();
         r.onHostEvent = [&r](int event, int code, int, intptr_t) {
             if (event == kKovaCommandDone) {
                 EXPECT_FALSE(r.host->SendCommand(code, 51, 0, 0, 0, 0));
             }
         };
         r.link.notify(kLinkDisconnect);
     },
     "SendCmd:51 <27> <9:1> <9:2> <3>"},

    // --- remote control ---
    {"TakesControl",
     [](Rig& r) {
         connected(r);
         r.host->StartRemoteControl(2);
     },
     "ExternalControl SetRobotObjectMode:5 SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 "
     "CameraSetModeAEAWB SendCmd:196872,224 <4:2> <7>"},
    {"IsDeniedControl",
     [](Rig& r) {
         connected(r);
         r.link.refused = {"ExternalControl"};
         EXPECT_TRUE(r.host->StartRemoteControl(2));
         EXPECT_FALSE(r.host->PlayMotion(1, 5, 0, 0, 0));
     },
     "ExternalControl <5:2>"},
    {"GivesControlBack",
     [](Rig& r) {
         remote(r);
         EXPECT_TRUE(r.host->StopRemoteControl());
     },
     "InternalControl <8>"},
    {"TakesControlAgainBeforeTheRobotSaysThatItIsFree",
     [](Rig& r) {
         remote(r);
         r.onHostEvent = [&r](int event, int, int, intptr_t) {
             if (event == kKovaRemoteOff) {
                 EXPECT_TRUE(r.host->StartRemoteControl(3));
             }
         };
         r.host->StopRemoteControl();
     },
     "InternalControl <8> ExternalControl SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "SetRobotObjectMode:5 PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 "
     "CameraSetModeAEAWB SendCmd:196872,224 <4:3> <7>"},
    {"StopsWhatMovesBeforeItGivesControlBack",
     [](Rig& r) {
         remote(r);
         r.host->DoWalking(11, 1, 0, 0);
         EXPECT_TRUE(r.host->StopRemoteControl());
     },
     "DoWalking:1 DoWalking:10 <23:11=1> InternalControl <8>"},
    {"GivesControlBackAtOnceWhenTheRobotHasEndedAMotionWithoutAWord",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->PlayMotion(11, 11, 0, 0, 0);
         r.link.answersCommands = true;
         r.host->StopRemoteControl();
     },
     "PlayMotion:11 PlayMotion <23:11> InternalControl <8>"},
    {"StopsTheSecondOfTwoLongMotionsBeforeItGivesControlBack",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->PlayMotion(11, 11, 0, 0, 0);
         r.host->PlayMotion(12, 12, 0, 0, 0);
         r.host->StopRemoteControl();
         r.link.answersCommands = true;
         for (int i = 0; i < 3; ++i)
             r.settle();
     },
     "PlayMotion:11 PlayMotion:12 PlayMotion <23:11> <23:12> InternalControl <8>"},
    {"GivesControlBackAfterHalfAMinuteToARobotThatDoesNotAnswer",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->PlayMotion(11, 11, 0, 0, 0);
         r.host->StopRemoteControl();
         r.link.answersCommands = true;
         for (int i = 0; i < kSettlesInHalfAMinute; ++i)
             r.settle();
     },
     "PlayMotion:11 PlayMotion <23:11> InternalControl <8>"},
    {"KeepsControlThatTheRobotDoesNotWant",
     [](Rig& r) {
         remote(r);
         r.link.refused = {"InternalControl"};
         r.host->StopRemoteControl();
     },
     "InternalControl SetRobotObjectMode:5 SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "SetRobotObjectMode:5 <6>"},
    {"LosesControl",
     [](Rig& r) {
         remote(r);
         r.link.notify(kLinkRemoteNotify, 0, 0);
     },
     "<8>"},

    // --- motions ---
    {"KeepsTwoMotionsWithTheRobot",
     [](Rig& r) {
         remote(r);
         for (int code : {11, 12, 13})
             EXPECT_TRUE(r.host->PlayMotion(code, code, 0, code == 11, 0));
         EXPECT_TRUE(r.host->IsMotionPending(13));
         EXPECT_TRUE(r.host->IsOtherMotionPending(13));
         EXPECT_FALSE(r.host->IsMotionPending(13 + (1 << 16)));
         EXPECT_FALSE(r.host->PlayMotion(14, 14, 0, 0, 8)) << "no such target";
     },
     "PlayMotion:11,0,0,1 PlayMotion:12 <23:11=1> PlayMotion:13 <23:12=1> <23:13=1>"},
    {"TakesAMotionForOverWhenTheNextOneHasEnded",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->PlayMotion(11, 11, 0, 0, 0);
         r.link.answersCommands = true;
         r.host->PlayMotion(12, 12, 0, 0, 0);
     },
     "PlayMotion:11 PlayMotion:12 <23:11> <23:12=1>"},
    {"SendsAThirdMotionWhenTheRobotIsSilentAboutTwo",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->PlayMotion(11, 11, 0, 0, 0);
         r.host->PlayMotion(12, 12, 0, 0, 0);
         for (int i = 0; i < 3; ++i)
             r.settle();
         r.link.answersCommands = true;
         r.host->PlayMotion(13, 13, 0, 0, 0);
     },
     "PlayMotion:11 PlayMotion:12 PlayMotion:13 <23:11> <23:12> <23:13=1>"},
    {"GoesOnAfterARefusedMotion",
     [](Rig& r) {
         remote(r);
         r.onHostEvent = [&r](int event, int code, int, intptr_t) {
             if (event == kKovaMotionDone && code == 11) {
                 r.link.refused = {};
                 r.host->PlayMotion(12, 12, 0, 0, 0);
                 r.host->PlayMotion(13, 13, 0, 0, 0);
             }
         };
         r.link.refused = {"PlayMotion"};
         r.host->PlayMotion(11, 11, 0, 0, 0);
     },
     "PlayMotion:11 <23:11> PlayMotion:12 PlayMotion:13 <23:12=1> <23:13=1>"},
    {"DropsMotionsWithTheLink",
     [](Rig& r) {
         remote(r);
         for (int code : {11, 12, 13})
             r.host->PlayMotion(code, code, 0, 0, 0);
         r.link.due.clear();
         r.link.notify(kLinkDisconnect);
         EXPECT_EQ(r.events(),
                   "PlayMotion:11 PlayMotion:12 <23:13> <23:11=1> <23:12=1> <8> <27> <3>");
         r.connect();
         r.takeControl();
         EXPECT_EQ(r.events().find("PlayMotion:13"), std::string::npos);
     },
     ""},
    {"DropsMotionsThatWaitForTheNextRemoteControl",
     [](Rig& r) {
         remote(r);
         for (int code : {11, 12, 13})
             r.host->PlayMotion(code, code, 0, 0, 0);
         r.host->StopRemoteControl();
         r.settle();
         EXPECT_TRUE(r.host->IsMotionPending(13));
         r.host->Disconnect();
     },
     "PlayMotion:11 PlayMotion:12 <23:11=1> PlayMotion <23:12=1> InternalControl <8> "
     "<23:13> <27> Disconnect <3>"},
    {"WalksKicksAndTurns",
     [](Rig& r) {
         remote(r);
         EXPECT_TRUE(r.host->DoWalking(1, 43, 30, 20));
         int pattern = 0;
         EXPECT_TRUE(r.host->GetWalkingPattern(&pattern));
         EXPECT_EQ(pattern, 43);
         EXPECT_FALSE(r.host->DoWalking(1, 69, 0, 0));
         EXPECT_TRUE(r.host->DoApproach(2, 5, 7));
         EXPECT_FALSE(r.host->DoHeader(3, 1));
         EXPECT_TRUE(r.host->DoHeader(3, 0));
         EXPECT_TRUE(r.host->DoKick(4, 3));
         EXPECT_TRUE(r.host->SetPosture(5, 9));
         EXPECT_TRUE(r.host->TurnBody(6, 90));
         r.settle();
         EXPECT_FALSE(r.host->StopWalking()) << "nothing to stop";
     },
     "DoWalking:65,30,20 DoApproach:5,515 <23:1=1> DoHeader <23:2=1> DoKick:3 <23:3=1> "
     "SetPosture:9 <23:4=1> TurnBody:90 <23:5=1> <23:6=1>"},
    {"StopsAtOnceAndSendsNoWalkThatWaited",
     [](Rig& r) {
         remote(r);
         r.host->SetPosture(1, 1);
         r.host->DoWalking(2, 1, 0, 0);
         r.host->DoWalking(3, 2, 0, 0);
         r.host->DoKick(4, 3);
         r.host->DoApproach(5, 5, 7);
         r.host->TurnBody(6, 90);
         r.host->SetPosture(7, 2);
         EXPECT_TRUE(r.host->StopWalking());
     },
     "SetPosture:1 DoWalking:1 DoWalking:10 <23:3> <23:5> <23:6> <23:1=1> <23:2=1> DoKick:3 "
     "SetPosture:2 <23:4=1> <23:7=1>"},
    {"GoesOnBehindAWalkAfterARefusal",
     [](Rig& r) {
         remote(r);
         r.host->DoWalking(1, 1, 0, 0);
         r.link.due.clear(); // it never ends
         r.host->DoHeader(2, 0);
         r.host->DoKick(3, 3);
         r.host->DoWalking(4, 2, 0, 0);
         r.link.refused = {"DoKick"};
     },
     "DoWalking:1 DoHeader <23:2=1> DoKick:3 <23:3> DoWalking:2 <23:4=1>"},
    {"MovesItsHead",
     [](Rig& r) {
         remote(r);
         EXPECT_TRUE(r.host->MoveHead(1, 1, -1, 3));
         EXPECT_TRUE(r.host->MoveHead(2, -7, 7, 0)) << "as far as it gets";
         EXPECT_FALSE(r.host->ChangeHeadAngle(3, 0, 0, 4));
     },
     "ChangeHeadAngle:-90,-7,4 ChangeHeadAngle:90,47,1 <23:1=1> <23:2=1>"},

    {"WalksAgainAfterTheRobotHasNotToldTheEndOfAWalk",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->DoWalking(1, 1, 0, 0);
         r.host->StopWalking();
         r.link.answersCommands = true;
         r.host->StopWalking();
         r.settle();
         r.host->DoWalking(2, 2, 0, 0);
     },
     "DoWalking:1 DoWalking:10 DoWalking:10 <23:1> DoWalking:2 <23:2=1>"},

    {"EndsWhatTheRobotLeavesUnanswered",
     [](Rig& r) {
         remote(r);
         r.link.answersCommands = false;
         r.host->DoWalking(1, 1, 0, 0);
         r.host->SetPosture(2, 1);
         r.host->SetPosture(3, 2); // waits for one of these
         r.host->MoveHead(4, 0, 0, 1);
         r.host->SendCommand(5, 51, 0, 0, 0, 0);
         r.host->SendCommand(7, 52, 0, 0, 0, 0); // likewise
         r.host->PlayMotion(6, 6, 0, 0, 0);
         for (int i = 0; i < 2 * kSettlesInHalfAMinute; ++i)
             r.settle();
         EXPECT_EQ(r.events(), "DoWalking:1 SetPosture:1 ChangeHeadAngle:0,20,2 SendCmd:51 "
                               "PlayMotion:6 <23:2> <23:3> <23:4> <9:5> SendCmd:52 <9:7>");
         EXPECT_TRUE(r.host->IsWalkPending(1)) << "it may go on for hours";
         EXPECT_TRUE(r.host->IsMotionPending(6)) << "or dance for minutes";
         r.host->StopWalking();
         for (int i = 0; i < 2 * kSettlesInHalfAMinute; ++i)
             r.settle();
     },
     "DoWalking:10 <23:1>"},

    {"CountsTheTimeOfAMovementFromTheEndOfTheOneBefore",
     [](Rig& r) {
         remote(r);
         const auto waitForAMinute = [&r] {
             for (int i = 0; i < 2 * kSettlesInHalfAMinute; ++i)
                 r.settle();
         };
         r.link.answersCommands = false;
         r.host->PlayMotion(1, 6, 0, 1, 0); // a dance that takes its time, and tells its start
         r.host->SetPosture(2, 1);
         r.host->SetPosture(3, 2);
         r.host->SetPosture(4, 3);
         const int dance = r.link.lastNumber - 2;
         r.link.report(kCommandReport, 1, dance);
         for (int minute = 0; minute < 4; ++minute)
             waitForAMinute();
         EXPECT_EQ(r.events(), "PlayMotion:6,0,0,1 SetPosture:1 SetPosture:2");
         r.link.report(kCommandReport, 1, dance);
         r.settle();
         r.link.report(kCommandReport, 1, dance + 1);
         EXPECT_EQ(r.events(), "<23:1=1> <23:2=1> SetPosture:3");
         waitForAMinute();
     },
     "<23:3> <23:4>"},

    // --- robot functions ---
    {"RunsAFunction",
     [](Rig& r) {
         EXPECT_FALSE(r.host->RequestRobotFunction0(30));
         remote(r);
         EXPECT_TRUE(r.host->RequestRobotFunction0(30));
         EXPECT_TRUE(r.host->IsRobotFunctionPending(30));
         EXPECT_FALSE(r.host->PlayMotion(1, 1, 0, 0, 0)) << "the robot is busy";
         r.settle();
         r.link.report(kStateReport, 1, r.link.lastNumber);
     },
     "DoRobotFunction <34> <10:30=1> SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "SetRobotObjectMode:5 PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 "
     "CameraSetModeAEAWB SendCmd:196872,224 <35>"},
    {"SendsNoWalkIntoAFunction",
     [](Rig& r) {
         remote(r);
         for (int code : {1, 2, 3})
             r.host->DoWalking(code, code, 0, 0);
         r.host->RequestRobotFunction0(30);
     },
     "DoWalking:1 DoWalking:2 DoWalking:10 <23:3> DoRobotFunction <34> <23:1=1> <23:2=1>"},
    {"RunsTheNewestFunction",
     [](Rig& r) {
         remote(r);
         EXPECT_TRUE(r.host->RequestRobotFunction0(30));
         const int first = r.link.lastNumber;
         EXPECT_TRUE(r.host->RequestRobotFunction1(31));
         EXPECT_TRUE(r.host->RequestRobotFunction1(32));
         r.link.answer();
         r.link.report(kStateReport, 0, first);
         r.link.answer();
         EXPECT_TRUE(r.host->StopRobotFunction());
         r.link.refused = {"SetRobotObjectMode", "PlayMotion"};
         r.link.report(kStateReport, 1, r.link.lastNumber);
     },
     "DoRobotFunction <34> StopRobotFunction <10:30> <10:31> DoRobotFunction:1 StopRobotFunction "
     "<10:32=1> SetRobotObjectMode:5 SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 CameraSetModeAEAWB "
     "SendCmd:196872,224 <35>"},
    {"StartsNoFunctionOnceTheHostHasStoppedThem",
     [](Rig& r) {
         remote(r);
         r.host->RequestRobotFunction0(30);
         const int first = r.link.lastNumber;
         r.host->RequestRobotFunction1(31);
         r.onHostEvent = [&r](int event, int code, int, intptr_t) {
             if (event == kKovaFunctionDone && code == 30) {
                 EXPECT_TRUE(r.host->StopRobotFunction());
             }
         };
         r.link.answer();
         r.link.report(kStateReport, 1, first);
         EXPECT_EQ(r.events(), "DoRobotFunction <34> StopRobotFunction <10:30=1> <10:31>");
         r.settle();
         EXPECT_TRUE(r.host->PlayMotion(1, 1, 0, 0, 0)) << "the robot is free again";
         r.events();
     },
     "<23:1=1>"},
    {"StopsAFunctionThatTheHostNoLongerWants",
     [](Rig& r) {
         remote(r);
         r.host->RequestRobotFunction0(30);
         const int first = r.link.lastNumber;
         r.host->RequestRobotFunction1(31);
         r.host->RequestRobotFunction1(32);
         r.onHostEvent = [&r](int event, int code, int, intptr_t) {
             if (event == kKovaFunctionDone && code == 31) {
                 EXPECT_TRUE(r.host->RequestRobotFunction0(33));
             }
         };
         r.link.answer();
         r.link.report(kStateReport, 1, first);
         r.link.report(kStateReport, 1, r.link.lastNumber);
     },
     "DoRobotFunction <34> StopRobotFunction <10:30=1> <10:31> DoRobotFunction:1 "
     "StopRobotFunction <10:32=1> DoRobotFunction"},
    {"BeginsTheNextFunctionWhenTheFirstEndsWhileItsStopFails",
     [](Rig& r) {
         remote(r);
         r.host->RequestRobotFunction0(30);
         r.link.answer();
         r.link.refused = {"StopRobotFunction"};
         EXPECT_FALSE(r.host->StopRobotFunction()) << "it goes on";
         EXPECT_FALSE(r.host->RequestRobotFunction1(31));
         r.link.during["StopRobotFunction"] = [&r] {
             r.link.report(kStateReport, 1, r.link.lastNumber);
         };
         EXPECT_TRUE(r.host->RequestRobotFunction1(32));
         r.link.answer();
         EXPECT_TRUE(r.host->StopRobotFunction()) << "it has ended";
     },
     "DoRobotFunction <34> StopRobotFunction StopRobotFunction StopRobotFunction <10:30=1> "
     "DoRobotFunction:1 StopRobotFunction <10:32=1> SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "SetRobotObjectMode:5 PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 "
     "CameraSetModeAEAWB SendCmd:196872,224 <35>"},
    {"EndsAFunctionThatTheRobotRefusesAfterItsStop",
     [](Rig& r) {
         remote(r);
         r.link.completion = 2;
         r.host->RequestRobotFunction0(30);
         EXPECT_TRUE(r.host->StopRobotFunction());
         r.link.answer();
     },
     "DoRobotFunction <34> StopRobotFunction <10:30> SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "SetRobotObjectMode:5 PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 "
     "CameraSetModeAEAWB SendCmd:196872,224 <35>"},
    {"RunsNoFunctionThatWasRefusedInsideAnother",
     [](Rig& r) {
         remote(r);
         for (int code : {1, 2, 3})
             r.host->DoWalking(code, code, 0, 0);
         r.onHostEvent = [&r](int event, int, int, intptr_t) {
             if (event == kKovaMotionDone) {
                 EXPECT_FALSE(r.host->RequestRobotFunction1(31));
             }
         };
         EXPECT_TRUE(r.host->RequestRobotFunction0(30));
         r.onHostEvent = nullptr;
     },
     "DoWalking:1 DoWalking:2 DoWalking:10 <23:3> DoRobotFunction <34> <23:1=1> <23:2=1>"},
    {"GivesUpPreparingARobotThatSaysNothingAfterAFunction",
     [](Rig& r) {
         remote(r);
         r.host->RequestRobotFunction0(30);
         r.link.answer();
         r.link.answersCommands = false;
         r.link.report(kStateReport, 1, r.link.lastNumber);
         r.settle();
         EXPECT_EQ(r.events(), "DoRobotFunction <34> <10:30=1> SetRobotObjectMode:5");
         for (int i = 0; i < kSettlesInHalfAMinute; ++i)
             r.settle();
     },
     "CameraSetModeAEAWB SendCmd:196872,224 <35>"},
    {"LosesTheLinkInAFunction",
     [](Rig& r) {
         remote(r);
         r.host->RequestRobotFunction0(30);
         r.link.due.clear();
         r.link.notify(kLinkDisconnect);
     },
     "DoRobotFunction <34> <35> <10:30> <8> <27> <3>"},

    {"EndsAStoppedFunctionWhoseEndTheRobotDoesNotTell",
     [](Rig& r) {
         remote(r);
         r.host->RequestRobotFunction0(30);
         for (int i = 0; i < 2 * kSettlesInHalfAMinute; ++i)
             r.settle();
         EXPECT_TRUE(r.host->StopRobotFunction());
         for (int i = 0; i < 2 * kSettlesInHalfAMinute; ++i)
             r.settle();
     },
     "DoRobotFunction <34> StopRobotFunction <10:30> SetRobotObjectMode:5 SetRobotObjectMode:5 "
     "SetRobotObjectMode:5 PlayMotion:3145728,1 PlayMotion:50333952,1 SetRobotObjectMode:5 "
     "CameraSetModeAEAWB SendCmd:196872,224 <35>"},

    // --- release ---
    {"LetsGo",
     [](Rig& r) {
         remote(r);
         EXPECT_TRUE(r.host->CancelRemoteRequest());
         r.settle();
         r.link.report(kStatusReport, 1 << 16);
     },
     "SetLock:1 PlayMotion:50529024,1 <37> SetLock <39=1> <33>"},
    {"DoesNotLetGoWithoutTheLock",
     [](Rig& r) {
         remote(r);
         r.link.refused = {"SetLock"};
         r.host->CancelRemoteRequest();
     },
     "SetLock:1 <38>"},
    {"GivesTheLockBackWhenItCannotLetGo",
     [](Rig& r) {
         remote(r);
         r.link.refused = {"PlayMotion"};
         r.host->CancelRemoteRequest();
     },
     "SetLock:1 PlayMotion:50529024,1 <37> SetLock <39>"},

    // --- sensors ---
    {"StopsAndStartsSensors",
     [](Rig& r) {
         connected(r);
         r.link.notify(kLinkSensorData);
         r.host->SensorStop();
         r.link.notify(kLinkSensorData);
         EXPECT_TRUE(r.host->SensorStart());
         EXPECT_FALSE(r.host->SensorStart());
     },
     "<26> SensorTransferStop <27> SensorTransferStart <24>"},

    // --- camera ---
    {"SwitchesTheCameraOnAndOff",
     [](Rig& r) {
         connected(r);
         EXPECT_TRUE(r.host->ImageStart(0));
         EXPECT_TRUE(r.host->IsImageStarting());
         r.settle();
         EXPECT_TRUE(r.host->IsImageActive());
         EXPECT_FALSE(r.host->ImageStart(0));
         EXPECT_TRUE(r.host->ImageSetMode(1));
         r.settle();
         EXPECT_TRUE(r.host->ImageStop());
         r.settle();
         EXPECT_FALSE(r.host->ImageSetMode(2));
         EXPECT_TRUE(r.host->ImageStart(2)) << "the transport runs already";
     },
     "ImageInit ImageOpen RequestNetService:2 SendCmd:33 SendCmd:35,1,3 <12> SendCmd:35,1,2 <14> "
     "SendCmd:34 <13> SendCmd:33 SendCmd:35,1,1 <12>"},
    {"HasNoCamera",
     [](Rig& r) {
         connected(r);
         r.link.refused = {"ImageOpen"};
         r.host->ImageStart(0);
         r.link.refused = {};
         r.link.opensServices = false;
         r.host->ImageStart(0);
         r.settle();
         r.link.opensServices = true;
         r.link.completion = 0;
         r.host->ImageStart(0);
     },
     "ImageInit ImageOpen <11> ImageOpen RequestNetService:2 <11> RequestNetService:2 SendCmd:33 "
     "<11>"},
    {"LosesTheLinkWithTheCameraJustOn",
     [](Rig& r) {
         connected(r);
         r.host->ImageStart(0);
         r.link.answer();
         r.link.notify(kLinkDisconnect);
     },
     "ImageInit ImageOpen RequestNetService:2 SendCmd:33 SendCmd:35,1,3 <27> <12> <13> <3>"},

    // --- speaker ---
    {"PlaysAndStops",
     [](Rig& r) {
         remote(r);
         EXPECT_TRUE(r.host->AudioOutStart(4, PlayLoop::Once, 44100));
         r.settle();
         EXPECT_TRUE(r.host->IsAudioOutPlaying());
         EXPECT_FALSE(r.host->AudioOutStart(4, PlayLoop::Once, 44100));
         r.host->AudioOutSetPlayLoop(PlayLoop::Endless);
         EXPECT_TRUE(r.host->AudioOutStop());
         EXPECT_FALSE(r.host->AudioOutStart(8, PlayLoop::Once, 44100));
         EXPECT_TRUE(r.host->AudioOutStart(0, PlayLoop::Once, 44100));
     },
     "AudioInit AudioSendOpen RequestNetService:4 AudioSendSetMode:15 AudioSendPlay <17> "
     "AudioSendStop AudioSendPlay:1 AudioSendStop <18> AudioSendSetMode AudioSendPlay <17>"},
    {"PlaysAgainAfterItLostControl",
     [](Rig& r) {
         remote(r);
         r.host->AudioOutStart(7, PlayLoop::Once, 44100);
         r.settle();
         r.link.isRemote = false;
         r.link.notify(kLinkRemoteNotify, 0, 0);
         remote(r);
         EXPECT_TRUE(r.host->AudioOutStart(7, PlayLoop::Once, 44100));
     },
     "AudioSendSetMode:3 AudioSendPlay AudioSendStop AudioSendSetMode:3 AudioSendPlay <17>"},
    {"HasNoSpeaker",
     [](Rig& r) {
         remote(r);
         r.link.refused = {"AudioSendOpen"};
         r.host->AudioOutStart(7, PlayLoop::Once, 44100);
         r.link.refused = {};
         r.link.opensServices = false;
         r.host->AudioOutStart(7, PlayLoop::Once, 44100);
     },
     "AudioInit AudioSendOpen <16> AudioSendOpen RequestNetService:4 <16>"},

    // --- microphones ---
    {"ListensAndStops",
     [](Rig& r) {
         connected(r);
         EXPECT_TRUE(r.host->AudioInStart(4, 22050));
         r.settle();
         EXPECT_TRUE(r.host->IsAudioInRunning());
         EXPECT_FALSE(r.host->AudioInStart(7, 22050));
         EXPECT_TRUE(r.host->AudioInStop());
         r.settle();
         EXPECT_FALSE(r.host->AudioInStop());
         EXPECT_TRUE(r.host->AudioInStart(7, 22050));
         r.settle();
         r.host->Disconnect();
     },
     "AudioInit AudioGetOpen RequestNetService:3 SendCmd:66,15 SendCmd:64 <20> SendCmd:65 <21> "
     "SendCmd:66,3 SendCmd:64 <20> <27> <21> Disconnect <3>"},
    {"HasNoMicrophones",
     [](Rig& r) {
         connected(r);
         r.link.opensServices = false;
         r.host->AudioInStart(7, 22050);
         r.settle();
         r.link.opensServices = true;
         r.link.completion = 0;
         r.host->AudioInStart(7, 22050);
     },
     "AudioInit AudioGetOpen RequestNetService:3 <19> RequestNetService:3 SendCmd:66,3 <19>"},
};

TEST_P(Machines, Go) {
    Rig rig;
    GetParam().step(rig);
    rig.settle();
    EXPECT_EQ(rig.events(), GetParam().events);
}

INSTANTIATE_TEST_SUITE_P(, Machines, testing::ValuesIn(kScenarios),
                         [](const auto& info) { return std::string(info.param.name); });

} // namespace
