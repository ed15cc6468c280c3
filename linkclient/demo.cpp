// linkdemo ADDRESS [USER PASSWORD]: connects to a robot, shows its state and its camera, lets it
// nod and walk a little, and prints whatever it reports meanwhile.

#include <cstdio>
#include <cstdlib>
#include <vector>

#include "linkclient/lumex.h"

namespace {

struct Events {
    bool connected = false, gone = false, remote = false;
    int pictures = 0, sensorBatches = 0;
    LPARAM pictureSize = 0;
    int service = 0; ///< code of the last service that the robot has opened
} events;

LRESULT observe(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LUMEX_CONNECT || message == WM_LUMEX_CLIENTUPDATE) {
        events.connected = true;
        puts("connected");
    } else if (message == WM_LUMEX_DISCONNECT) {
        events.gone = true;
        puts("disconnected");
    } else if (message == WM_LUMEX_REMOTENOTIFY) {
        events.remote = lParam != 0;
        printf("under %s control\n", lParam ? "remote" : "its own");
    } else if (message == WM_LUMEX_BATTERYLEVEL) {
        printf("battery: %d %%\n", int(lParam));
    } else if (message == WM_LUMEX_SENSORDATA) {
        ++events.sensorBatches;
    } else if (message == WM_IMAGETP_UPDATE) {
        ++events.pictures;
        events.pictureSize = lParam;
    } else if (message == WM_LUMEX_SEMANTICS) {
        const int kind = int(wParam & 0xFFFF);
        if (kind == 2)
            events.service = int(lParam);
        printf("report: class %d, code %d\n", kind, int(lParam));
    } else {
        return DefWindowProc(window, message, wParam, lParam);
    }
    return 0;
}

bool await(const bool& wanted) {
    platform::pumpUntil([&] { return wanted || events.gone; }, 10'000);
    return wanted;
}

void watchCamera(CLUMEX& robot) {
    if (robot.ImageInit() != 0 || robot.ImageOpen() != 0 || robot.RequestNetService(2) != 1)
        return;
    platform::pumpUntil([] { return events.service == 256; }, 10'000);
    robot.SendCmd(33, 1);
    robot.SendCmd(35, 1, 1, 3);
    platform::pumpUntil([] { return events.pictures >= 10; }, 10'000);
    std::vector<unsigned char> picture(size_t(events.pictureSize));
    robot.ImageGetData(picture.data(), int(picture.size()));
    int32_t stamp;
    int value, count, size;
    robot.ImageGetInfo(&stamp, &value, &count, &size);
    printf("camera: %d pictures, the last one of %d bytes with %d things recognised\n",
           events.pictures, int(picture.size()), count);
    robot.SendCmd(34, 1);
    robot.ImageClose();
}

} // namespace

int main(int argc, char** argv) {
    if (argc < 2) {
        fprintf(stderr, "linkdemo ADDRESS [USER PASSWORD]\n");
        return 2;
    }
    setvbuf(stdout, nullptr, _IOLBF, 0);
    RegisterClass({.name = u"LinkDemo", .proc = observe});
    const HWND window =
        CreateWindowEx(0, u"LinkDemo", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr);
    CLUMEX robot(window);
    const int slot = robot.Connect(argv[1], argc > 2 ? argv[2] : "", argc > 3 ? argv[3] : "");
    if (slot < 0 || !await(events.connected)) {
        fprintf(stderr, "no robot at %s (%d)\n", argv[1], slot);
        return 1;
    }
    MACAddressInfo mac{};
    robot.GetRemoteMACAddress(&mac);
    printf("slot %d, posture %d, status %d, battery %d %%, address %s\n", slot, robot.GetPosture(),
           robot.GetStatus(), robot.GetBatteryLevel(), mac.text);
    watchCamera(robot);
    if (robot.ExternalControl(1)) {
        printf("nods: %d\n", robot.ChangeHeadAngle(0, 20, 3, 1));
        robot.ChangeHeadAngle(0, 0, 3, 1);
        printf("walks 10 cm: %d\n", robot.DoWalking(0, 0, 10, 1));
        robot.InternalControl(1);
    }
    robot.Disconnect();
    await(events.gone);
    return 0;
}
