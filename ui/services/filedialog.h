#pragma once
// Dialogs for files and folders that remember where the user was.

#include "base/wstring.h"
#include "ui/core/wndbase2.h"

enum FileDialogMode : int { kFileDialogOpen = 1, kFileDialogSave = 2 };

/// False when cancelled. Opens in the folder kept as "LoadFileDir" in that section of the ini file,
/// and keeps the chosen file's folder there. Only existing files can be opened, and an existing
/// one is overwritten only after a question.
///
/// `filter` holds pairs of title and pattern, each ended by a zero, with one more zero behind them;
/// `filterIndex` counts them from 1.
bool ShowFileDialog(const WndParent& owner, WSTRING* path, const char16_t* iniSection,
                    const char16_t* iniFile, const char16_t* filter, int mode,
                    const char16_t* title = nullptr, const char16_t* defaultExtension = nullptr,
                    const char16_t* initialName = nullptr, int* filterIndex = nullptr);

/// The same for a folder, kept as "SelectFolder_winservice2" in the program's own ini file.
bool SelectFolderDialog(const WndParent& owner, WSTRING* folder, const char16_t* title,
                        const char16_t* iniSection);
