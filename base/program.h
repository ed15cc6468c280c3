#pragma once
// The program itself: its folders, its instance handle, its language.

#include "base/wstring.h"
#include "platform/core/types.h"
#include "platform/text/codepage.h"

/// The user's data folder stands for the folder of the program: all that is written lies there, and
/// what is read from it is taken from beside the program when it is missing. Ends in a separator.
WSTRING GetProgramFolder();
/// Where the player's data and state files lie; the same folder.
WSTRING GetWorkFolder();
WSTRING GetIniFilePath();

/// The instance handle of the module that asks: each program and plug-in has its own, which its
/// start stores first thing.
inline HINSTANCE instanceHandle [[gnu::visibility("hidden")]] = nullptr;
[[gnu::visibility("hidden")]] inline void SetInstanceHandle(HINSTANCE instance) {
    instanceHandle = instance;
}
[[gnu::visibility("hidden")]] inline HINSTANCE GetInstanceHandle() {
    return instanceHandle;
}

/// Folder and file name (without ".dll") of the language module, valid until the program ends: the
/// English name of the country of the message locale, or "Module" in the section "Language" of the
/// ini file.
void GetLanguageDllName(const char16_t** folder, const char16_t** name);
/// What older files are written in that do not say it: by the language of the program or the user.
platform::CodePage GetOldCodePage();
/// All texts, dialogs and pictures of the program. The module of the user's country, else
/// "default", else the English texts inside the program. Never null, and the same until the end.
const platform::ResourceModule* GetLanguageModule();
/// Numbered text of that module; empty when there is none.
inline WSTRING GetMessageText(int id) {
    return WSTRING::ConstructFromResource(GetLanguageModule(), id);
}
/// The same, with a number in the place of "[MAX]".
WSTRING GetLimitText(int id, int limit);
