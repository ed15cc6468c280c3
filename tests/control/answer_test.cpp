// Requests of every kind by chance, from the loop and from within the callback, to a robot that
// answers promptly, slowly, with a failure or not at all, or leaves. Each request that was accepted
// has to get its one answer. ANSWER_ROUNDS=1000 ANSWER_SEED=5000 make a long run of it, and
// ANSWER_SILENT=1 lets the robot leave out answers that a program waits for, up to 50 s each.

#include "control/movements.h"
#include "tests/control/real_fixture.h"

#include <map>
#include <random>
#include <set>

#include "protocol/link/robot_commands.h"

namespace {

using Host = KOVACONTROL_DLL1::KOVA_INTERFACE;

constexpr int kPatienceMs = 40'000; // more than a robot has for its way up
constexpr int kLongestMs = 120'000; // two answers that are missing in a row, and some work

int setting(const char* name, int otherwise) {
    const char* text = getenv(name);
    return text ? atoi(text) : otherwise;
}

/// Something that the component switches on and off, and tells of without a request code.
struct Switch {
    const char* name;
    int on, off, failed; ///< events
};
enum { kLink, kControl, kCamera, kSpeaker, kMicrophone, kSensors, kFunction, kRelease, kSwitches };
constexpr Switch kAll[kSwitches] = {
    {"link", kKovaConnected, kKovaDisconnected, kKovaConnectFailed},
    {"control", kKovaRemoteOn, kKovaRemoteOff, kKovaRemoteRefused},
    {"camera", kKovaImageOn, kKovaImageOff, kKovaImageFailed},
    {"speaker", kKovaSoundOutPlaying, kKovaSoundOutEnded, kKovaSoundOutFailed},
    {"microphone", kKovaSoundInRunning, kKovaSoundInEnded, kKovaSoundInFailed},
    {"sensors", kKovaSensorsOn, kKovaSensorsOff, kKovaSensorsFailed},
    {"function", kKovaFunctionOn, kKovaFunctionOff, -1},
    {"release", kKovaReleaseBegun, kKovaReleaseEnded, kKovaReleaseRefused}};

/// What a program has asked for and heard.
class Ledger {
public:
    template <class Call>
    void ask(std::vector<int> answers, Call call) {
        const int code = ++lastCode_;
        requests_[code].answers = std::move(answers);
        requests_[code].accepted = call(code);
    }
    void markAsMovement() { requests_[lastCode_].isMovement = true; }
    template <class Call>
    void switchOn(int which, Call call) {
        const bool was = std::exchange(asked_[which], true);
        if (!call() && !was)
            asked_[which] = false;
    }

    void hear(int event, int code) {
        if (code >= 0) {
            Request& request = requests_[code];
            EXPECT_TRUE(std::ranges::count(request.answers, event)) << event << " for " << code;
            ++request.answered;
        }
        for (int i = 0; i < kSwitches; ++i) {
            const bool isOn = event == kAll[i].on, isOff = event == kAll[i].off;
            const bool wasAsked = asked_[i];
            if (isOn || event == kAll[i].failed)
                asked_[i] = false;
            if (!isOn && !isOff)
                continue;
            EXPECT_TRUE(on_[i] == isOff || (isOn && wasAsked)) << kAll[i].name << ' ' << event;
            on_[i] = isOn;
        }
    }
    bool isAnswered(int code) const { return requests_.at(code).answered; }
    /// But for movements: one may last for minutes, and the next waits for it.
    bool areAllAnswered() const {
        return std::ranges::all_of(requests_, [](const auto& each) {
            const Request& request = each.second;
            return request.answered || !request.accepted || request.isMovement;
        });
    }
    bool isOn(int which) const { return on_[which]; }

    void expectAllAnswered() const {
        for (const auto& [code, request] : requests_)
            EXPECT_EQ(request.answered, request.accepted)
                << "request " << code << ", answer " << testing::PrintToString(request.answers);
        for (int i = 0; i < kSwitches; ++i)
            EXPECT_FALSE(on_[i] || asked_[i]) << kAll[i].name;
    }

private:
    struct Request {
        std::vector<int> answers; ///< any of these events
        bool accepted = false, isMovement = false;
        int answered = 0;
    };
    std::map<int, Request> requests_;
    int lastCode_ = 0;
    bool on_[kSwitches] = {}, asked_[kSwitches] = {};
};

class Chance {
public:
    explicit Chance(int seed) : random_(unsigned(seed)) {}
    int below(size_t count) { return int(random_() % count); }

private:
    std::mt19937 random_;
};

class Program {
public:
    Program(Host& host, std::u16string address, Chance& chance)
        : host(host), address_(std::move(address)), chance_(chance) {}

    void askForAnything() {
        if (!ledger.isOn(kLink) && chance_.below(3))
            return connect();
        if (!ledger.isOn(kControl) && chance_.below(2))
            return takeControl();
        switch (chance_.below(8)) {
        case 0:
        case 1:
            return chance_.below(4) ? move() : void(host.StopWalking());
        case 2:
            return chance_.below(3) ? beginFunction() : void(host.StopRobotFunction());
        case 3:
            return useCamera();
        case 4:
            return useSpeaker();
        case 5:
            return useMicrophone();
        case 6:
            return command();
        default:
            return leaveSomething();
        }
    }

    void connect() {
        ledger.ask({kKovaConnected, kKovaConnectFailed}, [this](int code) {
            return host.Connect(code, address_.c_str(), u"owner", u"pass", nullptr) ||
                   ledger.isAnswered(code); // one that fails at once says so in both ways
        });
    }
    void takeControl() {
        ledger.ask({kKovaRemoteGranted, kKovaRemoteRefused},
                   [this](int code) { return host.StartRemoteControl(code); });
    }

    Host& host;
    Ledger ledger;

private:
    void move() {
        constexpr int kWave = 0x00300600, kLongest = 30;
        ledger.ask({kKovaMotionDone}, [this](int code) {
            ledger.markAsMovement();
            const int some = chance_.below(kLongest);
            switch (chance_.below(8)) {
            case 0:
                return host.ChangeHeadAngle(code, some, 0, chance_.below(kHeadSpeeds));
            case 1:
                return host.TurnBody(code, some);
            case 2:
                return host.DoApproach(code, chance_.below(gait::kCount), chance_.below(8));
            case 3:
                return host.SetPosture(code, chance_.below(3));
            case 4:
                return host.DoKick(code, chance_.below(kKickKinds));
            case 5:
                return host.PlayMotion(code, kWave, 1, chance_.below(2), 0);
            default:
                return host.DoWalking(code, chance_.below(gait::kCount), 0, some / 2);
            }
        });
    }
    void beginFunction() {
        ledger.ask({kKovaFunctionDone}, [this](int code) {
            return chance_.below(2) ? host.RequestRobotFunction0(code)
                                    : host.RequestRobotFunction1(code);
        });
    }
    void useCamera() {
        const int mode = chance_.below(3);
        switch (chance_.below(4)) {
        case 0:
            host.ImageStop();
            break;
        case 1:
            host.ImageSetMode(mode);
            break;
        default:
            ledger.switchOn(kCamera, [&] { return host.ImageStart(mode); });
        }
    }
    void useSpeaker() {
        constexpr int kRate = 16000;
        static const std::vector<float> tone(kRate / 10, 0.5f);
        const float* const channels[] = {tone.data(), tone.data()};
        const auto loop = PlayLoop(chance_.below(2));
        switch (chance_.below(5)) {
        case 0:
            host.AudioOutStop();
            break;
        case 1:
            host.AudioOutSetPlayLoop(loop);
            break;
        case 2:
            host.AudioOutSendData(2, channels, int(tone.size()));
            break;
        default:
            ledger.switchOn(kSpeaker,
                            [&] { return host.AudioOutStart(chance_.below(8), loop, kRate); });
        }
    }
    void useMicrophone() {
        if (chance_.below(3) == 0)
            host.AudioInStop();
        else
            ledger.switchOn(kMicrophone,
                            [this] { return host.AudioInStart(chance_.below(8), 44100); });
    }
    void command() {
        constexpr int kBattery = 2052;
        if (chance_.below(4) == 0)
            host.SetVolume(chance_.below(4));
        else
            ledger.ask({kKovaCommandDone}, [this](int code) {
                return host.SendCommand(code, lumex::kAskForReport, kBattery, 0, 0, 0);
            });
    }
    void leaveSomething() {
        switch (chance_.below(8)) {
        case 0:
            host.Disconnect();
            break;
        case 1:
        case 2:
        case 3:
            host.StopRemoteControl();
            break;
        default:
            ledger.switchOn(kRelease, [this] { return host.CancelRemoteRequest(); });
        }
    }

    std::u16string address_;
    Chance& chance_;
};

/// Each round has a robot, a server and programs of its own.
class Answering : public Control, public testing::WithParamInterface<int> {
protected:
    void SetUp() override {
        ASSERT_NO_FATAL_FAILURE(Control::SetUp());
        programs_.push_back(std::make_unique<Program>(*host, address, chance_));
        onHostEvent = [this] { hear(*programs_[0], seen.back().event, seen.back().code); };
        if (chance_.below(3) == 0)
            addSecondProgram();
    }
    void TearDown() override {
        if (programs_.size() > 1)
            plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(&programs_[1]->host);
        Control::TearDown();
    }

    void addSecondProgram() {
        auto* second = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
        programs_.push_back(std::make_unique<Program>(*second, address, chance_));
        const auto onEvent = [](int event, int code, int, intptr_t, const int32_t*, const int32_t*,
                                void* user) {
            auto& self = *static_cast<Answering*>(user);
            self.hear(*self.programs_[1], event, code);
        };
        second->Initialize(0, onEvent, this);
    }

    void hear(Program& program, int event, int code) {
        program.ledger.hear(event, code);
        if (event == kKovaConnected)
            servers_.insert(serverProcess());
        const bool isStream = event == kKovaSensorData || event == kKovaImageFrame;
        if (isStream || asksLeft_ == 0 || chance_.below(4))
            return;
        --asksLeft_;
        program.askForAnything();
    }

    void getUnderControl() {
        Program& first = *programs_[0];
        first.connect();
        const auto isOn = [&first](int which) {
            return [&, which] { return first.ledger.isOn(which); };
        };
        ASSERT_TRUE(platform::pumpUntil(isOn(kLink), kPatienceMs));
        first.takeControl();
        ASSERT_TRUE(platform::pumpUntil(isOn(kControl), kPatienceMs));
    }

    void askAway() {
        constexpr int kMostAsks = 80, kLongestPauseMs = 40;
        asksLeft_ = chance_.below(kMostAsks);
        for (int left = chance_.below(kMostAsks); left > 0; --left) {
            programs_[size_t(chance_.below(programs_.size()))]->askForAnything();
            if (chance_.below(8) == 0)
                changeRobot();
            if (chance_.below(60) == 0)
                leave();
            const int pauseMs = chance_.below(3) ? 0 : chance_.below(kLongestPauseMs);
            platform::pumpUntil([] { return false; }, pauseMs);
        }
        asksLeft_ = 0;
        robot.setScript({});
    }

    /// What the programs believe is what the robot does.
    bool agree() {
        const standin::Robot::Seen now = robot.seen();
        bool hasLink = false;
        for (const auto& program : programs_) {
            const Ledger& ledger = program->ledger;
            hasLink |= ledger.isOn(kLink);
            if (ledger.isOn(kLink) == program->host.IsIdle() ||
                ledger.isOn(kControl) != (ledger.isOn(kLink) && now.remote))
                return false;
        }
        // Nobody is told what another program does with them.
        const auto isOn = [&](const std::string& what) {
            const auto tells = [&](const std::string& line) {
                return line.starts_with(what + " o") || line == "connected";
            };
            const auto last = std::find_if(now.log.rbegin(), now.log.rend(), tells);
            return last != now.log.rend() && last->starts_with(what + " on");
        };
        const Ledger& first = programs_[0]->ledger;
        return hasLink == now.connected && (programs_.size() > 1 || !hasLink ||
                                            (first.isOn(kCamera) == isOn("camera") &&
                                             first.isOn(kMicrophone) == isOn("microphone")));
    }
    std::string told() {
        std::string text = testing::PrintToString(robot.seen().log);
        for (const auto& program : programs_)
            for (int i = 0; i < kSwitches; ++i)
                text += program->ledger.isOn(i) ? std::string(" ") + kAll[i].name : "";
        return text;
    }

    void changeRobot() {
        standin::Script script;
        switch (chance_.below(isPatient_ ? 7 : 5)) {
        case 0:
            script.pacing.delay = standin::Milliseconds(1 + chance_.below(150));
            break;
        case 1:
            script.completionStatus = 2;
            break;
        case 2:
            script.completesMotions = false;
            break;
        case 5:
            script.completes = false;
            break;
        case 6:
            script.pacing.mute = true;
            break;
        }
        isHonest_ &= script.completionStatus == 1 && script.completes && script.completesMotions &&
                     !script.pacing.mute;
        robot.setScript(script);
    }

    /// It says goodbye or breaks off.
    void leave() {
        constexpr int kBattery = 2052, kBegins = 1, kGoodbye = 1;
        if (chance_.below(2))
            robot.report(kBattery, {0, 3}, kBegins, kGoodbye);
        else
            robot.dropConnection();
    }

    const bool isPatient_ = setting("ANSWER_SILENT", 0);
    bool isHonest_ = true; ///< it has done what it has confirmed, and nothing else
    Chance chance_{GetParam()};
    std::vector<std::unique_ptr<Program>> programs_;
    int asksLeft_ = 0;           ///< from within the callback
    std::set<uint32_t> servers_; ///< a second one takes the place of one that has died
};

TEST_P(Answering, AnswersEachAcceptedRequestOnce) {
    if (chance_.below(8)) { // else it may take the whole round to get there
        ASSERT_NO_FATAL_FAILURE(getUnderControl());
    }
    askAway();
    if (isHonest_) {
        EXPECT_TRUE(platform::pumpUntil([this] { return agree(); }, kPatienceMs)) << told();
    }

    if (isPatient_) { // an answer that was lost holds up nothing for good
        for (const auto& program : programs_)
            program->host.StopWalking(), program->host.StopRobotFunction();
        const auto areAllAnswered = [](const auto& program) { // without control it may wait
            return program->ledger.areAllAnswered() || !program->ledger.isOn(kControl);
        };
        EXPECT_TRUE(platform::pumpUntil(
            [&] { return std::ranges::all_of(programs_, areAllAnswered); }, kLongestMs))
            << told();
    }

    const auto isIdle = [](const auto& program) { return program->host.IsIdle(); };
    const auto haveAllLeft = [&] {
        for (const auto& program : programs_)
            program->host.Disconnect();
        return std::ranges::all_of(programs_, isIdle);
    };
    ASSERT_TRUE(platform::pumpUntil(haveAllLeft, kPatienceMs));
    platform::pumpWaiting();
    EXPECT_TRUE(robot.waitFor([](const auto& now) { return !now.connected; })) << told();
    if (!servers_.empty())
        servers_.insert(serverProcess());
    EXPECT_LE(servers_.size(), 1u);
    for (const auto& program : programs_) {
        program->ledger.expectAllAnswered();
        EXPECT_FALSE(program->host.IsImageActive() || program->host.IsAudioInRunning() ||
                     program->host.IsAudioOutPlaying());
    }
}

const int kFirstSeed = setting("ANSWER_SEED", 0);
INSTANTIATE_TEST_SUITE_P(Seed, Answering,
                         testing::Range(kFirstSeed, kFirstSeed + setting("ANSWER_ROUNDS", 20)),
                         testing::PrintToStringParamName());

} // namespace
