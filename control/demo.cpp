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
    {KOVA_CONNECTED, "connected"},
    {KOVA_CONNECT_FAILED, "no connection"},
    {KOVA_DISCONNECTED, "disconnected"},
    {KOVA_REMOTE_ON, "under remote control"},
    {KOVA_REMOTE_REFUSED, "it does not want to be controlled"},
    {KOVA_REMOTE_OFF, "under its own control"},
    {KOVA_IMAGE_ON, "camera on"},
    {KOVA_IMAGE_FAILED, "no camera"},
    {KOVA_IMAGE_OFF, "camera off"},
    {KOVA_SENSORS_ON, "sensors on"},
    {KOVA_SWITCHES, "somebody touches it"},
    {KOVA_STATUS, "its status has changed"},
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
                   counts[KOVA_DISCONNECTED] > 0;
        },
        kLimitMs);
    return counts[wanted] > before;
}

void watch(KOVACONTROL_DLL1::KOVA_INTERFACE& robot) {
    if (!robot.ImageStart(0) || !await(KOVA_IMAGE_ON, KOVA_IMAGE_FAILED))
        return;
    platform::pumpUntil([] { return counts[KOVA_IMAGE_FRAME] >= 10; }, kLimitMs);
    int width = 0, height = 0;
    robot.GetImageFrame(nullptr, &width, &height);
    printf("%d pictures of %d x %d, %d marks in the last one\n", counts[KOVA_IMAGE_FRAME], width,
           height, robot.GetMarkCount());
    if (robot.ImageStop())
        await(KOVA_IMAGE_OFF, KOVA_IMAGE_FAILED);
}

void move(KOVACONTROL_DLL1::KOVA_INTERFACE& robot) {
    enum { Control, Down, Up, Walk };
    if (!robot.StartRemoteControl(Control) || !await(KOVA_REMOTE_ON, KOVA_REMOTE_REFUSED))
        return;
    robot.MoveHead(Down, 0, -1, kHeadSpeed);
    robot.MoveHead(Up, 0, 0, kHeadSpeed);
    robot.DoWalking(Walk, gait::kPlain, 0, 10);
    platform::pumpUntil([] { return counts[KOVA_MOTION_DONE] == 3; }, kLimitMs);
    puts("it has nodded and walked 10 cm");
    if (robot.StopRemoteControl())
        await(KOVA_REMOTE_OFF, KOVA_REMOTE_KEPT);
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
    auto* robot = plugin.GetProc<KOVA_CREATE_INSTANCE>(u"CreateInstance")();
    robot->Initialize(0, onEvent, nullptr);
    const auto argument = [&](int i) { return platform::toWide(argc > i ? argv[i] : ""); };
    const bool connected =
        robot->Connect(0, argument(1).c_str(), argument(2).c_str(), argument(3).c_str(), nullptr) &&
        await(KOVA_CONNECTED, KOVA_CONNECT_FAILED);
    if (connected) {
        watch(*robot);
        move(*robot);
        if (double battery = 0; robot->GetBatteryLevel(&battery))
            printf("battery: %.0f %%\n", battery * 100);
        if (robot->Disconnect())
            await(KOVA_DISCONNECTED, KOVA_CONNECT_FAILED);
    }
    plugin.GetProc<KOVA_DELETE_INSTANCE>(u"DeleteInstance")(robot);
    return connected ? 0 : 1;
}
