#pragma once
// The component on a test bench: its host, the link client in the test's hands, and a clock that
// stands still until it is moved.

#include <functional>
#include <string>
#include <utility>

#include "control/kovacontrol.h"
#include "platform/core/clock.h"
#include "tests/control/fake_link.h"

extern "C" KOVACONTROL_DLL1::KOVA_INTERFACE* CreateInstance();
extern "C" bool DeleteInstance(KOVACONTROL_DLL1::KOVA_INTERFACE* instance);

class Rig {
public:
    Rig() {
        link = {};
        link.log = &log;
        platform::setClock(&clock_);
        host->Initialize(4, onEvent, this);
    }
    ~Rig() {
        DeleteInstance(host);
        link.log = nullptr;
        platform::setClock(nullptr);
    }

    /// Lets the robot answer and time go by until nothing moves any more.
    void settle() {
        for (int i = 0; i < 20; ++i) {
            link.answer();
            clock_.advance(100);
            platform::pumpWaiting();
        }
    }
    void connect() {
        host->Connect(1, u"robot", u"owner", u"pass", nullptr);
        settle();
    }
    void takeControl() {
        host->StartRemoteControl(2);
        settle();
    }
    /// What has happened since the last call: requests by name, events as "<number:code=value>",
    /// where a code of -1 and a value of 0 are left out.
    std::string events() {
        if (!log.empty())
            log.pop_back();
        return std::exchange(log, {});
    }

    std::string log;
    FakeLink& link = FakeLink::instance();
    KOVACONTROL_DLL1::KOVA_INTERFACE* host = CreateInstance();
    /// Runs within the callback, after the event was written down.
    std::function<void(int event, int code, int value, intptr_t data)> onHostEvent;

private:
    static void onEvent(int event, int code, int value, intptr_t data, const int32_t*,
                        const int32_t*, void* user) {
        auto& self = *static_cast<Rig*>(user);
        self.log += '<' + std::to_string(event);
        if (code != -1)
            self.log += ':' + std::to_string(code);
        if (value != 0)
            self.log += '=' + std::to_string(value);
        self.log += "> ";
        if (self.onHostEvent)
            self.onHostEvent(event, code, value, data);
    }

    platform::ManualClock clock_;
};
