#include "base/inifile.h"

#include "platform/files/paths.h"
#include "platform/files/settings_file.h"
#include "platform/text/unicode.h"

using platform::toUtf8;

namespace {

platform::SettingsFile iniFile() {
    return platform::SettingsFile(platform::dataFolder() + "Quillon.ini");
}

} // namespace

WSTRING GetIniText(const char16_t* section, const char16_t* key, const char16_t* fallback) {
    const auto value = iniFile().get(toUtf8(section), toUtf8(key));
    return value ? WSTRING(platform::toWide(*value)) : WSTRING(fallback);
}

int GetIniInt(const char16_t* section, const char16_t* key, int fallback) {
    int value = fallback;
    GetIniText(section, key).ToInt(&value);
    return value;
}

bool SetIniText(const char16_t* section, const char16_t* key, const char16_t* text) {
    return iniFile().set(toUtf8(section), toUtf8(key), toUtf8(text));
}

bool SetIniInt(const char16_t* section, const char16_t* key, int value) {
    return SetIniText(section, key, platform::toWide(std::to_string(value)).c_str());
}
