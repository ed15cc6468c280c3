// A motion through the component and by the link client alone, both with link server and robot.

#include <cstdio>
#include <cstdlib>

#include "base/dll.h"
#include "bench/ratio.h"
#include "control/kovacontrol.h"
#include "linkclient/lumex.h"
#include "standin/robot.h"

namespace {

constexpr int kLimitMs = 10'000;
constexpr int kStop = 0; // the motion that ends at once

int counts[64];      ///< events of the component
int completions = 0; ///< notices of the link client

void onEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*, void*) {
    ++counts[event];
}

LRESULT observe(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    constexpr int kCommandReport = 5;
    if (message == kLinkSemantics && (wParam & 0xFFFF) == kCommandReport)
        ++completions;
    return DefWindowProc(window, message, wParam, lParam);
}

void await(const int& count, int wanted) {
    if (!platform::pumpUntil([&] { return count >= wanted; }, kLimitMs)) {
        fprintf(stderr, "The robot does not answer.\n");
        exit(1);
    }
}

} // namespace

int main(int argc, char** argv) {
    const int rounds = bench::isBrief(argc, argv) ? 5 : 301;
    standin::Robot robot;
    XS_DLL_dllcontrol1 plugin;
    if (!robot.start() || !plugin.Load(u"KovaControl.dll"))
        return 1;
    auto* host = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
    host->Initialize(0, onEvent, nullptr);
    host->Connect(1, u"127.0.0.2", u"", u"", nullptr);
    await(counts[kKovaConnected], 1);
    host->StartRemoteControl(1);
    await(counts[kKovaRemoteOn], 1);

    RegisterClass({.name = u"MotionBench", .proc = observe});
    const HWND window =
        CreateWindowEx(0, u"MotionBench", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    {
        CLUMEX link(window);
        link.Connect("127.0.0.2", "", "");
        bench::compare(
            "motion: asked and answered, component / link client", rounds,
            [&] {
                const int before = counts[kKovaMotionDone];
                host->PlayMotion(1, kStop, 0, 0, 0);
                await(counts[kKovaMotionDone], before + 1);
            },
            [&] {
                const int before = completions;
                link.PlayMotion(kStop, 0, 0, 0, 0);
                await(completions, before + 1);
            });
    }
    plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(host);
    return 0;
}
