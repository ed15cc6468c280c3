#include "protocol/link/link_settings.h"

#include <charconv>
#include <cstdlib>
#include <cstring>

#include "platform/files/registry.h"

namespace lumex {
namespace {

using platform::RegistryRoot;

constexpr char kLoginKey[] = "Software\\velt\\QTX-4\\WLAN";
constexpr RegistryRoot kOrder[] = {RegistryRoot::CurrentUser, RegistryRoot::LocalMachine};

std::optional<std::string> settingBytes(std::string_view name) {
    for (const RegistryRoot root : kOrder)
        if (auto bytes = platform::registryBinary(root, kSettingsKey, name))
            return bytes;
    return {};
}

std::string masked(std::string text, uint8_t mask) {
    for (char& letter : text)
        letter = char(uint8_t(letter) ^ mask);
    return text;
}

std::string readMasked(std::string_view name, uint8_t mask) {
    const auto bytes = platform::registryBinary(RegistryRoot::CurrentUser, kLoginKey, name);
    if (!bytes || bytes->size() > kLongestLogin)
        return {};
    return masked(*bytes, mask).c_str(); // ends at a zero
}

template <class Value>
void replaceBySetting(Value& value, std::string_view name) {
    const auto bytes = settingBytes(name);
    if (bytes && bytes->size() == sizeof value)
        memcpy(&value, bytes->data(), sizeof value);
}

} // namespace

std::optional<std::string> settingText(std::string_view name) {
    for (const RegistryRoot root : kOrder)
        if (auto text = platform::registryText(root, kSettingsKey, name))
            return text;
    return {};
}

uint16_t settingPort(std::string_view name, uint16_t otherwise) {
    const std::string text = settingText(name).value_or("");
    uint16_t port = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    return error == std::errc() && end == text.data() + text.size() && port ? port : otherwise;
}

std::string slotBlockName(SlotBlock block, int slot) {
    constexpr const char* kSettings[] = {"ITPMapping", "ITPRecogMapping", "ATPRecvMapping",
                                         "ATPSendMapping"};
    constexpr const char* kDefaults[] = {"LUMEXImageObject", "LUMEXImageRecogObject",
                                         "LUMEXAudioRecvObject", "LUMEXAudioSendObject"};
    const std::string number = std::to_string(slot + 1);
    const auto name = settingText(kSettings[int(block)] + number);
    return name && !name->empty() ? *name : kDefaults[int(block)] + number;
}

std::string robotWebAddress(std::string_view host) {
    const char* port = getenv("QUILLON_ROBOT_WEB_PORT");
    return "http://" + std::string(host) + (port && *port ? std::string(":") + port : "");
}

RobotLogin readRobotLogin() {
    const auto store = platform::registryNumber(RegistryRoot::CurrentUser, kLoginKey, "Store");
    return {readMasked("UserID", kUserIdMask), readMasked("Password", kPasswordMask),
            store.value_or(0) == 1};
}

bool saveRobotLogin(const RobotLogin& login) {
    if (login.user.size() > kLongestLogin || login.password.size() > kLongestLogin)
        return false;
    const auto save = [](std::string_view name, const std::string& text, uint8_t mask) {
        return platform::setRegistryBinary(RegistryRoot::CurrentUser, kLoginKey, name,
                                           masked(text, mask));
    };
    return save("UserID", login.user, kUserIdMask) &&
           save("Password", login.password, kPasswordMask) &&
           platform::setRegistryNumber(RegistryRoot::CurrentUser, kLoginKey, "Store",
                                       login.store ? 1 : 0);
}

RobotValues robotValues() {
    RobotValues values;
    replaceBySetting(values.loginKey, "LoginKey");
    replaceBySetting(values.chaining, "LoginChaining");
    for (const RegistryRoot root : {kOrder[1], kOrder[0]}) // the user's own has the last word
        if (const auto step = platform::registryNumber(root, kSettingsKey, "LoginStep"))
            values.step20 = *step;
    if (const auto account = settingText("UploadAccount"))
        values.uploadAccount = *account;
    return values;
}

} // namespace lumex
