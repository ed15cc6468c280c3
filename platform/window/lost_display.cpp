#include "platform/window/lost_display.h"

#include "platform/window/application.h"

#include <QString>

#include <chrono>
#include <cstdlib>
#include <thread>
#include <utility>

namespace platform {
namespace {

constexpr std::chrono::seconds kTimeForLastWords(20);

std::function<void()> lastWords;
QtMessageHandler usualHandler = nullptr;
bool isLost = false;

/// This warning is all the notice that Qt gives, for X11 and for Wayland. A handler of `exit` would
/// come too late: the thread's windows and its queue are gone by then.
void onQtMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    usualHandler(type, context, text);
    if (!text.contains(u" connection broke"))
        return;
    // Under Wayland a thread of Qt's own learns of it first, and ends the process on return.
    if (!applicationRuns())
        return std::this_thread::sleep_for(kTimeForLastWords);
    if (std::exchange(isLost, true))
        return;
    lastWords();
    std::_Exit(EXIT_FAILURE); // other threads still use what `exit` would destroy
}

} // namespace

void onLostDisplay(std::function<void()> action) {
    if (!std::exchange(lastWords, std::move(action)))
        usualHandler = qInstallMessageHandler(onQtMessage);
}

bool isDisplayLost() {
    return isLost;
}

} // namespace platform
