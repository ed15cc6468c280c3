// link_peer ADDRESS visit|stay|ask|watch|walk|freeze: a second program with the same robot.
//   visit  looks at ten pictures and leaves; 0 when all went well
//   stay   locks the robot and lives until it is killed
//   watch  decodes every picture until it is killed
//   walk   sends the robot walking and lives until it is killed
//   freeze likewise, but stops itself between two messages, with the next walk to come
//   ask    waits for a command that the robot may never answer; 0 when it was told so

#include <csignal>
#include <cstdio>
#include <string>

#include "platform/media/jpeg.h"
#include "tests/linkclient/observer.h"

namespace {

int fail(const char* what) {
    fprintf(stderr, "link_peer: %s\n", what);
    return 1;
}

int visit(CLUMEX& robot, Observer& observer) {
    if (robot.ImageInit() != 0 || robot.ImageOpen() != 0 || robot.RequestNetService(2) != 1)
        return fail("no camera");
    for (int i = 0; i < 10; ++i)
        if (!observer.waitFor(kLinkImageUpdate))
            return fail("no picture");
    if (robot.Disconnect() != 0 || !observer.waitFor(kLinkClientUpdate))
        return fail("cannot leave");
    if (!platform::pumpUntil([&] { return !robot.IsConnect(); }, 10'000))
        return fail("still connected, because the other one is");
    return 0;
}

int watch(CLUMEX& robot, Observer& observer) {
    std::vector<uint8_t> picture, pixels(412 * 318 * 3);
    observer.onNotice = [&](uint32_t message, WPARAM, LPARAM length) {
        if (message != kLinkImageUpdate)
            return;
        picture.resize(size_t(length));
        robot.ImageGetData(picture.data(), int(length));
        platform::decodeJpeg(picture, pixels);
    };
    if (robot.ImageInit() != 0 || robot.ImageOpen() != 0 || robot.RequestNetService(2) != 1)
        return fail("no camera");
    platform::pumpUntil([] { return false; });
    return 0;
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 3)
        return 2;
    const std::string what = argv[2];
    Observer observer;
    CLUMEX robot(observer.window);
    if (robot.Connect(argv[1], "owner", "pass") < 0 || !observer.waitFor(kLinkClientUpdate))
        return fail("cannot join");
    if (what == "visit")
        return visit(robot, observer);
    if (what == "watch")
        return watch(robot, observer);
    if (what == "ask")
        return robot.SendCmd(9, 1) < 0 ? 0 : fail("an answer from nowhere");
    if (what == "stay")
        robot.SetLock(1);
    else
        robot.DoWalking(0, 0, 0, 0);
    if (what == "freeze") {
        raise(SIGSTOP);
        robot.DoWalking(0, 0, 0, 0);
    }
    platform::pumpUntil([] { return false; });
    return 0;
}
