#include "platform/core/display.h"

#include <cstdio>
#include <cstdlib>
#include <future>
#include <string>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>
#include <xcb/xcb.h>

namespace platform {
namespace {

constexpr std::chrono::seconds kAnswerLimit(10);

std::string variable(const char* name) {
    const char* text = getenv(name);
    return text ? text : "";
}

bool isAskedFor(const char* kind) {
    return variable("QT_QPA_PLATFORM").starts_with(kind);
}

bool x11Answers() {
    const std::string name = variable("DISPLAY");
    if (name.empty())
        return false;
    // Stays open: a server whose last client leaves starts anew, and turns others away meanwhile.
    [[gnu::used]] static xcb_connection_t* connection;
    std::packaged_task<bool()> attempt([name] {
        connection = xcb_connect(name.c_str(), nullptr);
        return xcb_connection_has_error(connection) == 0;
    });
    std::future<bool> answer = attempt.get_future();
    std::thread(std::move(attempt)).detach(); // it cannot be interrupted
    return answer.wait_for(kAnswerLimit) == std::future_status::ready && answer.get();
}

bool waylandAnswers() {
    const std::string name = variable("WAYLAND_DISPLAY");
    const std::string path =
        name.starts_with('/') ? name : variable("XDG_RUNTIME_DIR") + '/' + name;
    sockaddr_un address{.sun_family = AF_UNIX};
    if (name.empty() || path.size() >= sizeof address.sun_path)
        return false;
    path.copy(address.sun_path, path.size());
    const int line = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
    const bool answers = connect(line, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0;
    close(line);
    return answers;
}

DisplayKind look() {
    if (isAskedFor("offscreen"))
        return DisplayKind::None;
    if (isAskedFor("wayland") && waylandAnswers())
        return DisplayKind::Wayland;
    return x11Answers()       ? DisplayKind::X11
           : waylandAnswers() ? DisplayKind::Wayland
                              : DisplayKind::None;
}

} // namespace

DisplayKind findDisplay() {
    static const DisplayKind found = look();
    return found;
}

void exitWithoutDisplay(const char* program) {
    if (findDisplay() != DisplayKind::None || isAskedFor("offscreen"))
        return;
    std::fprintf(stderr,
                 "%s needs a screen, but neither DISPLAY nor WAYLAND_DISPLAY leads to one.\n",
                 program);
    std::exit(1);
}

} // namespace platform
