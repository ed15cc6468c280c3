// kovademo ADDRESS [USER PASSWORD]: connects to a robot through the control component, looks
// through its camera, takes it under remote control, lets it nod and walk a little, and prints
// what it reports meanwhile.

#include <cstdio>
#include <string>

#include "base/dll.h"
#include "control/kovacontrol.h"
#include "control/movements.h"
#include "platform/core/messages.h"
#include "platform/text/unicode.h"

namespace {

constexpr int kLimitMs = 20'000;

struct Report {
    KOVA_EVENT event;
    const char* text;
};
constexpr Report kReports[] = {
    {kKovaConnected, "connected"},
    {kKovaConnectFailed, "no connection"},
    {kKovaDisconnected, "disconnected"},
    {kKovaRemoteOn, "under remote control"},
    {kKovaRemoteRefused, "it does not want to be controlled"},
    {kKovaRemoteOff, "under its own control"},
    {kKovaImageOn, "camera on"},
    {kKovaImageFailed, "no camera"},
    {kKovaImageOff, "camera off"},
    {kKovaSensorsOn, "sensors on"},
    {kKovaSwitches, "somebody touches it"},
    {kKovaStatus, "its status has changed"},
};

int counts[64];

void onEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*, void*) {
    ++counts[event];
    for (const Report& report : kReports)
        if (report.event == event)
            puts(report.text);
}

/// One more of the first kind; false for one of the second, and when none comes.
bool await(KOVA_EVENT wanted, KOVA_EVENT otherwise) {
    const int before = counts[wanted], failures = counts[otherwise];
    platform::pumpUntil(
        [&] {
            return counts[wanted] > before || counts[otherwise] > failures ||
                   counts[kKovaDisconnected] > 0;
        },
        kLimitMs);
    return counts[wanted] > before;
}

void watch(KOVACONTROL_DLL1::KOVA_INTERFACE& robot) {
    if (!robot.ImageStart(0) || !await(kKovaImageOn, kKovaImageFailed))
        return;
    platform::pumpUntil([] { return counts[kKovaImageFrame] >= 10; }, kLimitMs);
    int width = 0, height = 0;
    robot.GetImageFrame(nullptr, &width, &height);
    printf("%d pictures of %d x %d, %d marks in the last one\n", counts[kKovaImageFrame], width,
           height, robot.GetMarkCount());
    if (robot.ImageStop())
        await(kKovaImageOff, kKovaImageFailed);
}

void move(KOVACONTROL_DLL1::KOVA_INTERFACE& robot) {
    enum { Control, Down, Up, Walk };
    if (!robot.StartRemoteControl(Control) || !await(kKovaRemoteOn, kKovaRemoteRefused))
        return;
    robot.MoveHead(Down, 0, -1, kHeadSpeed);
    robot.MoveHead(Up, 0, 0, kHeadSpeed);
    robot.DoWalking(Walk, gait::kPlain, 0, 10);
    platform::pumpUntil([] { return counts[kKovaMotionDone] == 3; }, kLimitMs);
    puts("it has nodded and walked 10 cm");
    if (robot.StopRemoteControl())
        await(kKovaRemoteOff, kKovaRemoteKept);
}

} // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        fprintf(stderr, "kovademo ADDRESS [USER PASSWORD]\n");
        return 2;
    }
    setvbuf(stdout, nullptr, _IOLBF, 0);
    XS_DLL_dllcontrol1 plugin;
    if (!plugin.Load(u"KovaControl.dll")) {
        fprintf(stderr, "KovaControl is missing.\n");
        return 1;
    }
    auto* robot = plugin.GetProc<KovaCreateInstance>(u"CreateInstance")();
    robot->Initialize(0, onEvent, nullptr);
    const auto argument = [&](int i) { return platform::toWide(argc > i ? argv[i] : ""); };
    const bool connected =
        robot->Connect(0, argument(1).c_str(), argument(2).c_str(), argument(3).c_str(), nullptr) &&
        await(kKovaConnected, kKovaConnectFailed);
    if (connected) {
        watch(*robot);
        move(*robot);
        if (double battery = 0; robot->GetBatteryLevel(&battery))
            printf("battery: %.0f %%\n", battery * 100);
        if (robot->Disconnect())
            await(kKovaDisconnected, kKovaConnectFailed);
    }
    plugin.GetProc<KovaDeleteInstance>(u"DeleteInstance")(robot);
    return connected ? 0 : 1;
}
