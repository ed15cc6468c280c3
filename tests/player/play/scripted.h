#pragma once

#include "platform/core/messages.h"
#include "tests/player/play/engine.h"
#include "tests/player/robot/scripted_robot.h"
#include "tests/player/sound/mixer.h"

struct ScriptedWorld {
    ScriptedRobot robot; ///< outlives the handles
    platform::ManualClock clock;
};

/// The engine with a scripted robot, and with time and sound moved by hand, as fast as they go.
class Scripted : protected ScriptedWorld, public Engine {
protected:
    using Answer = ScriptedRobot::Answer;
    static constexpr int kPreparing = 0x300000;

    void SetUp() override {
        platform::setClock(&clock);
        startEngine();
        stream->Init(keepFeed, &mix, root);
        stream->OpenWithoutDevice();
        hub->SetDance(false);
    }
    void tick() override {
        clock.advance(32);
        platform::pumpWaiting();
        if (robot.answer != Answer::Never)
            robot.answerLate();
        if (++ticks_ % 4 == 0)
            mixer.cycle(*stream);
        if (stream->GetSoundState()) // it may wait for a worker
            std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
    std::vector<int> pitches() { return pitchesIn(mix, stream->GetSampleRate()); }
    /// Without those that only prepare for another.
    std::vector<int> motions() {
        std::vector<int> sent = robot.motions;
        std::erase(sent, kPreparing);
        return sent;
    }
    void hear(int code) { robot.raise(kKovaSoundHeard, -1, code); }
    void pat(std::initializer_list<int> sensors) {
        for (const int sensor : sensors)
            robot.sensors[sensor] = 1;
        robot.raise(kKovaSensorData);
        robot.sensors.clear();
    }

    Mixer mixer;
    std::vector<float> mix;

private:
    int ticks_ = 0;
};
