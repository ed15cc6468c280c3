// LUMEXServer holds the connections to the user's robots for every program that wants one. A link
// client starts it, and it ends with its last client.

#include <memory>
#include <string>

#include "linkserver/main_frame.h"
#include "platform/core/end_signals.h"
#include "platform/core/message_filter.h"
#include "platform/core/session.h"
#include "platform/files/log.h"
#include "platform/files/registry.h"
#include "platform/modules/component.h"
#include "platform/text/unicode.h"
#include "protocol/link/desktop.h"

namespace {

constexpr char kApplications[] = "Software\\Classes\\AppID";
constexpr char kApplicationId[] = "{E040D5CF-4779-4128-9F4B-B4B32BC56022}";

/// True when the last word of the command line is that switch.
bool isAsked(const std::string& last, std::string_view name) {
    return !last.empty() && (last[0] == '-' || last[0] == '/') &&
           platform::equalsNoCase(std::string_view(last).substr(1), name);
}

bool writeRegistration(bool install) {
    using namespace platform;
    const std::string applications = kApplications;
    const std::string program = applications + "\\LUMEXServer.EXE";
    constexpr char kName[] = "Name"; // the registry file has no values without one
    if (!install)
        return removeRegistryValue(RegistryRoot::LocalMachine, program, "AppID");
    return setRegistryText(RegistryRoot::LocalMachine, applications + "\\" + kApplicationId, kName,
                           "LUMEXServer") &&
           setRegistryText(RegistryRoot::LocalMachine, program, "AppID", kApplicationId);
}

/// Null without a desktop: the server then asks nobody and logs its errors.
std::unique_ptr<ServerDialogs> openWindows(CMainFrame& frame) {
    if (!lumex::hasDesktop())
        return nullptr;
    using Create = ServerDialogs*(ServerContext*, HWND);
    void* windows = platform::loadComponent("LUMEXServerWindows.dll");
    auto* create = reinterpret_cast<Create*>(platform::findExport(windows, "CreateServerWindows"));
    return std::unique_ptr<ServerDialogs>(create ? create(&frame, frame.window()) : nullptr);
}

} // namespace

int main(int argc, char** argv) {
    const std::string last = argc > 1 ? argv[argc - 1] : "";
    if (isAsked(last, "RegServer") || isAsked(last, "UnregServer"))
        return writeRegistration(isAsked(last, "RegServer")) ? 0 : 1;

    platform::SessionMark onlyOne;
    if (!onlyOne.take("LUMEX Server hPrevInstance"))
        return platform::sessionFolder().empty() ? 1 : 0;
    ServerDialogs dialogs;
    CMainFrame frame(dialogs);
    if (!frame.create()) {
        platform::logError("link", "the link server cannot use the session folder");
        return 1;
    }
    platform::watchEndSignals(platform::SecondSignal::IsIgnored, [&frame] { frame.quit(); });
    const auto windows = openWindows(frame);
    if (windows)
        frame.dialogs = windows.get();
    const auto isForDialog = [&frame](const MSG& message) {
        return frame.dialogs->dispatch(message);
    };
    platform::filterMessages(isForDialog); // also while a client waits for its robot
    MSG message;
    while (GetMessage(&message))
        if (!isForDialog(message))
            DispatchMessage(message);
    frame.dialogs = &dialogs; // the windows go first
    return 0;
}
