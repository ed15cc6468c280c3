#pragma once
// A link client that is played by the test: it writes down what it is asked for, and answers as a
// willing robot would when `answer` is called. Linked in place of the real one.

#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "platform/core/messages.h"

struct FakeLink {
    static FakeLink& instance();

    // --- what the test decides ---
    std::set<std::string> refused;                       ///< names of requests that fail at once
    std::map<std::string, std::function<void()>> during; ///< what happens before such a one returns
    int completion = 1;                                  ///< how commands end
    bool answersCommands = true, answersServices = true, opensServices = true;
    bool isRemote = false;
    std::vector<uint8_t> picture, recognition;
    int pictureStamp = 0, recognised = 0;
    std::vector<uint8_t> microphone;

    /// Tells the observer all that is due, and what follows from it.
    void answer();
    /// As the link client tells it, at once.
    void notify(uint32_t message, int low = 0, LPARAM lParam = 0);
    void report(int reportClass, int code, int word = 0);
    void perceive(int code, std::vector<int> values = {}, std::vector<int> extra = {});

    // --- what the test looks at ---
    std::string* log = nullptr;   ///< every request
    std::vector<uint8_t> speaker; ///< sound that was sent
    std::vector<int> packets;     ///< and its sizes
    int lastNumber = 100;
    bool asksForBattery = false;

    // --- for the class in its place ---
    struct Due {
        uint32_t message;
        int low;
        LPARAM lParam;
        int word;
    };
    bool ask(const char* name, std::initializer_list<int> words = {});
    int command(const char* name, std::initializer_list<int> words = {});

    static constexpr int kSlot = 3;
    HWND observer = 0;
    std::deque<Due> due;
    int sensorState = 0, imageState = 0, microphoneState = 0, speakerState = 0;
    int32_t semantics[4]{}, code = 0, values[4]{}, extra[4]{};
};
