#pragma once
// Settings of the robot link, found in the same way by server, clients and main program: the
// user's own value, else the machine's, else the default.

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "protocol/wire/robot_values.h"

namespace lumex {

constexpr char kSettingsKey[] = "Software\\Velt\\VirtualKOVA\\Server";

std::optional<std::string> settingText(std::string_view name);
/// Decimal text from 1 to 65535, else the default.
uint16_t settingPort(std::string_view name, uint16_t otherwise);

/// The shared blocks of each slot.
enum class SlotBlock { Image, Recognition, AudioReceive, AudioSend };
constexpr size_t kSlotBlockSizes[] = {65536, 500, 40960, 7680};
constexpr size_t sizeOf(SlotBlock block) {
    return kSlotBlockSizes[int(block)];
}
std::string slotBlockName(SlotBlock block, int slot);

/// Start of every address on a robot's web server, for example "http://192.168.1.20". A stand-in
/// may not open the usual port; `QUILLON_ROBOT_WEB_PORT` names its own.
std::string robotWebAddress(std::string_view host);

/// What the owner lets the system remember. Never log it.
struct RobotLogin {
    std::string user;
    std::string password;
    bool store = false;
};
constexpr size_t kLongestLogin = 9;
/// A text that is missing or too long is empty.
RobotLogin readRobotLogin();
/// False, and nothing changed, when a text is too long.
bool saveRobotLogin(const RobotLogin& login);

/// The agreed values, or those that the settings name in their place: "LoginKey" (8 bytes),
/// "LoginChaining" (16 bytes), "LoginStep" (number), "UploadAccount" (text).
RobotValues robotValues();

} // namespace lumex
