#include "ui/services/filedialog.h"

#include "base/inifile.h"
#include "platform/files/paths.h"
#include "platform/files/settings_file.h"
#include "platform/text/unicode.h"
#include "platform/window/dialogs.h"

#include <algorithm>

namespace {

constexpr std::string_view kFileFolder = "LoadFileDir";
constexpr const char16_t* kFolder = u"SelectFolder_winservice2";

std::u16string textOf(const char16_t* text) {
    return text ? text : u"";
}

} // namespace

bool ShowFileDialog(const WndParent& owner, WSTRING* path, const char16_t* iniSection,
                    const char16_t* iniFile, const char16_t* filter, int mode,
                    const char16_t* title, const char16_t* defaultExtension,
                    const char16_t* initialName, int* filterIndex) {
    platform::SettingsFile settings(platform::nativePath(textOf(iniFile)));
    const std::string section = platform::toUtf8(textOf(iniSection));

    FileDialog dialog = {
        .save = mode == kFileDialogSave,
        .title = textOf(title),
        .folder = platform::toWide(settings.get(section, kFileFolder).value_or("")),
        .name = textOf(initialName),
        .defaultExtension = textOf(defaultExtension),
    };
    for (const char16_t* each = filter; each && *each;) {
        const std::u16string name = each;
        each += name.size() + 1;
        const std::u16string pattern = each;
        each += pattern.size() + 1;
        dialog.filters.emplace_back(name, pattern);
    }
    if (filterIndex)
        dialog.filter = std::max(0, *filterIndex - 1);

    const std::u16string chosen = AskForFile(owner.handle(), dialog);
    if (chosen.empty())
        return false;
    settings.set(section, kFileFolder, platform::parentFolder(platform::toUtf8(chosen)));
    *path = chosen;
    if (filterIndex)
        *filterIndex = dialog.filter + 1;
    return true;
}

bool SelectFolderDialog(const WndParent& owner, WSTRING* folder, const char16_t* title,
                        const char16_t* iniSection) {
    const std::u16string chosen =
        AskForFolder(owner.handle(), textOf(title), GetIniText(iniSection, kFolder).GetText());
    if (chosen.empty())
        return false;
    SetIniText(iniSection, kFolder, chosen.c_str());
    *folder = chosen;
    return true;
}
