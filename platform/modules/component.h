#pragma once
// Programs and plug-ins by the names that the code knows: "KovaControl.dll" stands on disk as
// libKovaControl.so, "medialister.exe" as medialister. Code is only ever taken from the program's
// own folder, never from the user's data.

#include <string>

namespace platform {

/// The file on disk for a native path or a bare name; empty when it would lie elsewhere than in or
/// below the program's folder.
std::string componentFile(const std::string& path);

/// Null when the file is missing, or needs something that is missing.
void* loadComponent(const std::string& path);
void* findExport(void* component, const char* name);
void freeComponent(void* component);

} // namespace platform
