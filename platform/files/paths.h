#pragma once
// Where files lie. One writable folder for each user stands for "the program's folder"; what
// ships with the program is looked for there first and then beside the program. Paths are UTF-8.

#include <string>
#include <string_view>

namespace platform {

/// `$QUILLON_HOME`, else `$XDG_DATA_HOME/quillon`, else `~/.local/share/quillon`; made when it is
/// missing. Ends in "/".
std::string dataFolder();
/// The folder of the running program, with its plug-ins and data. Ends in "/".
const std::string& shippedFolder();

/// Both separators become "/", several in a row become one. Empty for a path with a drive letter:
/// such a path comes from another computer and names nothing here.
std::string nativePath(std::string_view path);
std::string nativePath(std::u16string_view path);
/// For a path that the user has typed: "~" as its first name is the home folder, as in a shell.
std::string expandHome(const std::string& path);

/// The file or folder to read for a native path; empty when there is none. Below the data folder
/// the case of names does not matter, and what is missing there is taken from beside the program.
std::string findForReading(const std::string& path);
/// For a path below the data folder, the same place beside the program; other paths unchanged.
std::string besideProgram(const std::string& path);

/// Everything before the last "/", "." when there is none.
std::string parentFolder(const std::string& path);
std::string joinPath(std::string_view folder, std::string_view name);

} // namespace platform
