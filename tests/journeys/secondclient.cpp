// Another program that shares the robot: secondclient ADDRESS USER PASSWORD. It prints a line when
// it is connected. For each line of its input it lets the robot walk and stop in turns, and prints
// when it asked for that, in seconds since 1970.

#include "control/movements.h"
#include "linkclient/lumex.h"

#include <poll.h>
#include <unistd.h>

#include <chrono>
#include <cstdio>

int main(int argc, char** argv) {
    RegisterClass({.name = u"SecondClient", .proc = DefWindowProc});
    CLUMEX link(
        CreateWindowEx(0, u"SecondClient", u"", 0, 0, 0, 0, 0, HWND_MESSAGE, 0, nullptr, nullptr));
    if (argc != 4 || link.Connect(argv[1], argv[2], argv[3]) < 0 ||
        !platform::pumpUntil([&] { return link.IsConnect() != 0; }, 30'000))
        return 1;
    setvbuf(stdout, nullptr, _IOLBF, 0);
    puts("connected");

    for (bool isWalking = false; platform::pumpWaiting();) {
        pollfd input{STDIN_FILENO, POLLIN};
        if (poll(&input, 1, 10) <= 0)
            continue;
        if (char line[64]; read(STDIN_FILENO, line, sizeof line) <= 0)
            break;
        const std::chrono::duration<double> now =
            std::chrono::system_clock::now().time_since_epoch();
        isWalking = !isWalking;
        link.DoWalking(isWalking ? gait::kForward : gait::kStop, 0, 0, 0);
        printf("%f\n", now.count());
    }
    return 0;
}
