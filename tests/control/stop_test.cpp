// Rounds of driving by chance, each with an end after which the robot has to stand. Its log alone
// judges. STOP_ROUNDS=1000 STOP_SEED=5000 make a long run of it; a round's seed repeats its orders.

#include "control/movements.h"
#include "tests/control/real_fixture.h"

#include <signal.h>

#include <chrono>
#include <random>
#include <regex>

namespace {

using namespace std::chrono;
using Host = KOVACONTROL_DLL1::KOVA_INTERFACE;
using Lines = std::vector<std::string>;

enum class Ending { Stop, GiveUpControl, Disconnect, ClientEnds, ServerEnds, Count };
enum class Answers { Prompt, Slow, Lost, Count };
constexpr const char* kEndings[] = {"a stop", "giving up control", "a disconnect",
                                    "the client's end", "the server's end"};
constexpr const char* kAnswers[] = {"prompt", "slow", "lost"};
constexpr char kEndMark[] = "-- the owner ends it";
constexpr int kPatienceMs = 10'000;
constexpr int kCode = 10; // of all movements

int setting(const char* name, int otherwise) {
    const char* text = getenv(name);
    return text ? atoi(text) : otherwise;
}

bool isWalk(const std::string& line) {
    return line.starts_with("walk") || line == "approach";
}

/// An endless walk is over with a stop or any later record for the body.
bool walksOn(const Lines& log) {
    static const std::regex kBody("^(walk|approach|stop|take|motion)");
    const auto last = std::find_if(log.rbegin(), log.rend(),
                                   [](const auto& line) { return std::regex_search(line, kBody); });
    return last != log.rend() && (last->ends_with("endless") || *last == "approach");
}

void pumpFor(int milliseconds) {
    platform::pumpUntil([] { return false; }, milliseconds);
}

/// Each round has a robot, a server and clients of its own.
class Stopping : public Control, public testing::WithParamInterface<int> {
protected:
    int below(size_t count) { return int(random_() % count); }

    void act() {
        using namespace gait;
        constexpr int kGaits[] = {kPlain,    kBack,      kTurnLeftFast, kTurnRightFast, kForward,
                                  kTurnLeft, kCurveLeft, kCurveLeftFast}; // of both forms
        constexpr int kWave = 0x00300600, kBall = 2;
        constexpr int kSomeDegrees = 20, kSomeSteps = 5;
        const int choice = below(16);
        if (choice < 6)
            host->DoWalking(kCode, kGaits[below(std::size(kGaits))], 0, 0);
        else if (choice < 10)
            (second_ && below(2) ? second_ : host)->ChangeHeadAngle(kCode, below(90), 0, below(4));
        else if (choice == 10)
            below(2) ? host->TurnBody(kCode, kSomeDegrees)
                     : host->DoWalking(kCode, gait::kPlain, 0, kSomeSteps);
        else if (choice == 11)
            host->DoApproach(kCode, gait::kPlain, kBall);
        else if (choice == 12)
            host->SetPosture(kCode, below(3));
        else if (choice == 13)
            host->DoKick(kCode, below(kKickKinds));
        else if (choice == 14)
            host->PlayMotion(kCode, kWave, 1, 0, 0);
        else
            stops_ += host->StopWalking();
    }

    void setAnswers(Answers answers) {
        constexpr int kSlowestMs = 150;
        standin::Script script;
        if (answers == Answers::Slow)
            script.pacing.delay = standin::Milliseconds(1 + below(kSlowestMs));
        if (answers == Answers::Lost)
            (below(2) ? script.completes : script.completesMotions) = false;
        robot.setScript(script);
    }

    void joinSecondClient() {
        second_ = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
        const auto onEvent = [](int event, int, int, intptr_t, const int32_t*, const int32_t*,
                                void* joined) {
            *static_cast<bool*>(joined) |= event == kKovaRemoteOn;
        };
        second_->Initialize(0, onEvent, &hasJoined_);
        ASSERT_TRUE(second_->Connect(1, address.c_str(), u"owner", u"pass", nullptr));
        ASSERT_TRUE(platform::pumpUntil([this] { return hasJoined_; }, kPatienceMs));
    }

    void end(Ending ending) {
        robot.note(kEndMark);
        endedAt_ = walkedAt_ = steady_clock::now();
        switch (ending) {
        case Ending::Stop:
            host->StopWalking();
            break;
        case Ending::GiveUpControl:
            host->StopRemoteControl();
            break;
        case Ending::Disconnect:
            host->Disconnect();
            break;
        case Ending::ClientEnds:
            remove(host);
            break;
        default:
            kill(int(server_), SIGTERM);
        }
    }

    /// At the next event, which may well come while a request is being sent.
    void endInCallback(Ending ending) {
        onHostEvent = [this, ending] {
            if (!std::exchange(hasEnded_, true))
                end(ending);
        };
        for (int more = below(4); more > 0 && !hasEnded_; --more)
            host->DoWalking(kCode, gait::kPlain, 0, 0);
        ASSERT_TRUE(platform::pumpUntil([this] { return hasEnded_; }, kPatienceMs));
    }

    /// Waits until it has stood for a while, in which a walk that was left behind would come.
    bool comesToStand() {
        constexpr int kStepMs = 5;
        constexpr auto kWhile = 400ms;
        const auto began = steady_clock::now();
        for (auto now = began; now - began < milliseconds(kPatienceMs); now = steady_clock::now()) {
            if (walksOn(robot.seen().log))
                walkedAt_ = steady_clock::now();
            else if (now - std::max(began, walkedAt_) > kWhile)
                return true;
            pumpFor(kStepMs);
        }
        return false;
    }

    void remove(Host*& client) {
        plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(std::exchange(client, nullptr));
    }
    void TearDown() override {
        onHostEvent = nullptr;
        remove(second_);
        remove(host);
        awaitEndOf(server_);
    }

    std::mt19937 random_{unsigned(GetParam())};
    Host* second_ = nullptr;
    uint32_t server_ = 0;
    int stops_ = 0; ///< before the end
    bool hasJoined_ = false, hasEnded_ = false;
    steady_clock::time_point endedAt_, walkedAt_;
};

TEST_P(Stopping, LeavesNoRobotWalking) {
    constexpr int kLongestPauseMs = 30;
    const auto ending = Ending(GetParam() % int(Ending::Count));
    const auto answers = Answers(GetParam() % int(Answers::Count));
    SCOPED_TRACE(std::string(kEndings[int(ending)]) + ", answers " + kAnswers[int(answers)]);
    ASSERT_NO_FATAL_FAILURE(connectAndTakeControl());
    server_ = serverProcess();
    ASSERT_NE(server_, 0u);
    if (below(5) == 0) {
        ASSERT_NO_FATAL_FAILURE(joinSecondClient());
    }

    setAnswers(answers);
    for (int left = below(20); left > 0; --left) {
        act();
        if (below(2))
            pumpFor(below(kLongestPauseMs));
    }
    host->DoWalking(kCode, gait::kPlain, 0, 0);
    if (below(2))
        pumpFor(below(kLongestPauseMs));
    if (ending != Ending::ClientEnds && below(3) == 0)
        ASSERT_NO_FATAL_FAILURE(endInCallback(ending));
    else
        end(ending);

    ASSERT_TRUE(comesToStand()) << testing::PrintToString(robot.seen().log);
    printf("walked on for %d ms\n", int((walkedAt_ - endedAt_) / 1ms));
    if (ending == Ending::GiveUpControl && answers != Answers::Lost) {
        robot.setScript({});
        ASSERT_TRUE(await(kKovaRemoteOff));
        ASSERT_TRUE(host->StartRemoteControl(3));
        ASSERT_TRUE(await(kKovaRemoteGranted, 3));
        ASSERT_TRUE(comesToStand()) << testing::PrintToString(robot.seen().log);
    }

    // A stop of the round itself may still have been on its way at the mark.
    const Lines log = robot.seen().log;
    const auto mark = std::ranges::find(log, kEndMark);
    auto stop = std::find(mark, log.end(), "stop");
    for (int own = stops_ - int(std::count(log.begin(), mark, "stop"));
         own > 0 && stop != log.end(); --own)
        stop = std::find(stop + 1, log.end(), "stop");
    EXPECT_TRUE(std::none_of(stop, log.end(), isWalk)) << testing::PrintToString(log);
}

const int kFirstSeed = setting("STOP_SEED", 0);
INSTANTIATE_TEST_SUITE_P(Seed, Stopping,
                         testing::Range(kFirstSeed, kFirstSeed + setting("STOP_ROUNDS", 15)),
                         testing::PrintToStringParamName());

} // namespace
