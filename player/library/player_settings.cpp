#include "player/library/player_settings.h"

#include "base/folders.h"
#include "base/program.h"
#include "base/record.h"
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

namespace {

constexpr int kTextDefaultOwnerName = 302200;

constexpr uint32_t kOwnerVersion = 1;

constexpr uint32_t kOldestVersion = 13;
constexpr uint32_t kVersionWithWeblog = 14;
constexpr uint32_t kVersionWithOwners = 15;
constexpr uint32_t kVersionWithRobotName = 16;
constexpr uint32_t kVersion = kVersionWithRobotName;

/// The fields between the connection and the weblog, in the order of the file.
template <class Settings, class Visit>
bool withPlainFields(Settings& s, Visit visit) {
    return visit(s.connectCheck, s.reconnect, s.soundOutMode, s.micMode, s.sensorSkipRate,
                 s.imageMode, s.soundDelayMs, s.webLoginOn, s.webUser, s.webPassword, s.optionFlag1,
                 s.postureCheck, s.voiceCommandFlag, s.lowBatteryAction, s.remoteLimitMs,
                 s.view3dText1, s.view3dText2, s.view3dColor1, s.view3dColor2, s.view3dColor3,
                 s.recWithSound, s.recFlag, s.recValue1, s.recValue2, s.autoRec1On, s.autoRec1Value,
                 s.autoRec2On, s.autoRec2Value, s.recLimitOn, s.recSegmentMinutes, s.recFolder,
                 s.recMarker);
}

bool readOwners(FILEREADER& reader, PLAYER_SETTINGS& settings) {
    uint32_t count = 0;
    return readFields(reader, count) && count == settings.owners.size() &&
           std::ranges::all_of(settings.owners,
                               [&](OWNER_ENTRY& owner) { return owner.Read(reader); });
}

/// In any language: the file may come from a start in another one.
bool isDefaultOwnerName(const WSTRING& name) {
    if (name.IsEmpty() || name == GetMessageText(kTextDefaultOwnerName))
        return true;
    const char16_t *folder, *present;
    GetLanguageDllName(&folder, &present);
    const WSTRING languages = JoinPath(GetProgramFolder(), folder);
    return std::ranges::any_of(ListFolder(languages, u"*.res"), [&](const FoundFile& file) {
        const auto* language = platform::ResourceModule::load(
            platform::nativePath(JoinPath(languages, file.name).view()));
        return language && language->text(kTextDefaultOwnerName) == name.view();
    });
}

} // namespace

void OWNER_ENTRY::ResetName() {
    name = GetMessageText(kTextDefaultOwnerName);
}

bool OWNER_ENTRY::Write(FILEWRITER& writer) const {
    return writeFields(writer, kOwnerVersion, name, value1, value2);
}

bool OWNER_ENTRY::Read(FILEREADER& reader) {
    if (!readVersion(reader, kOwnerVersion) || !readFields(reader, name, value1, value2))
        return false;
    if (isDefaultOwnerName(name))
        ResetName();
    return true;
}

PLAYER_SETTINGS::PLAYER_SETTINGS()
    : recFolder(PathMoviesFolder()), robotName(GetDefaultRobotName()) {}

bool PLAYER_SETTINGS::GetWebLogin(WSTRING* user, WSTRING* password) const {
    setOut(user, webLoginOn ? webUser : WSTRING());
    setOut(password, webLoginOn ? webPassword : WSTRING());
    return webLoginOn;
}

bool PLAYER_SETTINGS::Write(FILEWRITER& writer) const {
    const auto write = [&](const auto&... fields) { return writeFields(writer, fields...); };
    return write(kVersion, soundOutFlag) && connection.Save(writer) &&
           withPlainFields(*this, write) && write(blog, kOwnerCount) &&
           std::ranges::all_of(owners, write) && write(robotName);
}

bool PLAYER_SETTINGS::Read(FILEREADER& reader) {
    const auto read = [&](auto&... fields) { return readFields(reader, fields...); };
    PLAYER_SETTINGS settings;
    const uint32_t version = readVersion(reader, kOldestVersion, kVersion);
    if (!version || !read(settings.soundOutFlag) || !settings.connection.Load(reader) ||
        !withPlainFields(settings, read) ||
        (version >= kVersionWithWeblog && !read(settings.blog)) ||
        (version >= kVersionWithOwners && !readOwners(reader, settings)) ||
        (version >= kVersionWithRobotName && !read(settings.robotName)))
        return false;
    if (settings.robotName.IsEmpty())
        settings.robotName = GetDefaultRobotName();
    *this = settings;
    return true;
}
