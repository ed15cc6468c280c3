#include "base/aside.h"
#include "base/filewriter.h"
#include "base/folders.h"
#include "base/inifile.h"
#include "platform/core/display.h"
#include "platform/core/session.h"
#include "platform/text/datetime.h"
#include "platform/window/dialogs.h"
#include "player/camera/subid_table.h"
#include "player/main/first_copy.h"
#include "player/main/mainwnd.h"
#include "player/main/texts.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "player/robot/dllcontrol.h"

#include <csignal>
#include <cstdlib>
#include <filesystem>

namespace {

bool CheckDataFolderWritable() {
    constexpr std::string_view kText = "Quillon 2.0";
    FILEWRITER file;
    return CreateFolderTree(PathSystemFolder()) && file.OpenFile(PathWriteCheckFile()) &&
           file.Write(kText.data(), 1, kText.size()) && file.Close();
}

void chooseLanguage() {
    const char16_t *folder, *module;
    GetLanguageDllName(&folder, &module);
    const bool isJapanese = WSTRING(module) == u"Japan";
    SetDialogLanguage(isJapanese ? "ja" : "en");
    using enum platform::DateLanguage;
    if (!GetIniText(u"Language", u"Module").IsEmpty()) // else dates are as the desktop has them
        platform::chooseDateLanguage(isJapanese ? Japanese : English);
}

/// The voices take a dictionary folder in the current folder for theirs, and would write the
/// owner's words into the shipped one when the program is started from where it lies.
void leaveStartFolder() {
    for (const char* name : {"QUILLON_HOME", "QUILLON_SESSION"})
        if (const char* folder = getenv(name); folder && *folder)
            setenv(name, std::filesystem::absolute(folder).c_str(), 1);
    std::error_code ignored;
    std::filesystem::current_path(getenv("HOME") ? getenv("HOME") : "/", ignored);
}

int fail(int text) {
    ShowInformation({}, GetMessageText(text));
    return EXIT_FAILURE;
}

} // namespace

int main() {
    platform::exitWithoutDisplay("Quillon");
    std::signal(SIGXFSZ, SIG_IGN); // a limit on the size of files is a full disk, and is told so
    leaveStartFolder();
    if (platform::sessionFolder().empty()) // it has said why
        return EXIT_FAILURE;
    FirstCopy firstCopy;
    if (!firstCopy.claim())
        return EXIT_SUCCESS;

    chooseLanguage();
    if (!CheckDataFolderWritable() &&
        MessageBox(0, GetMessageText(kTextCannotWrite), kMessageCaption,
                   MB_YESNO | MB_ICONQUESTION) != IDYES)
        return EXIT_FAILURE;
    if (!LoadKovaControlDll(PathControlDll()))
        return fail(kTextNoControlComponent);
    SUBID_TABLE::LoadOrCreate();
    if (!LoadKovaCommonCtrl(PathButtonComponentDll()))
        return fail(kTextNoButtonComponent);
    LoadAllMotionTables();

    const int code = std::make_unique<MAINWND>()->Run(GetInstanceHandle(), firstCopy);
    leaveWorkersAside();
    return code;
}
