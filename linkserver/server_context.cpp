#include "linkserver/server_context.h"

#include "platform/files/log.h"

ServerPorts ServerPorts::fromSettings() {
    using lumex::settingPort;
    return {settingPort("ITP_PORT", 53000),    settingPort("ATP_RECV_PORT", 54000),
            settingPort("SENSOR_PORT", 50300), settingPort("FTP_DATA_PORT", 50020),
            settingPort("SEM_IN_PORT", 56000), settingPort("SEM_MSG_PORT", 56001),
            settingPort("SEM_CMD_PORT", 56002)};
}

void ServerDialogs::askLogin(int slot, const lumex::RobotLogin& login, LoginAnswer answer) {
    answer(login.store ? std::optional(login) : std::nullopt);
}

void ServerDialogs::showError(const std::string& text) {
    platform::logError("link", "%s", text.c_str());
}
