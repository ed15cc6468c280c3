#include "platform/window/lost_display.h"

#include "platform/window/application.h"

#include <QString>

#include <cstdlib>
#include <utility>

namespace platform {
namespace {

std::function<void()> lastWords;
QtMessageHandler usualHandler = nullptr;
bool isLost = false;

/// This warning is all the notice that Qt gives, for X11 and for Wayland. A handler of `exit` would
/// come too late: the thread's windows and its queue are gone by then.
void onQtMessage(QtMsgType type, const QMessageLogContext& context, const QString& text) {
    usualHandler(type, context, text);
    if (!text.contains(u" connection broke") || !applicationRuns() || std::exchange(isLost, true))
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
