#include "speech/front/enginefolder.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"

#include <algorithm>
#include <filesystem>

namespace speech {

namespace {

constexpr const char* kFolder = "VELTTTS";
constexpr const char* kUserDictionary = "usr.dic";

namespace fs = std::filesystem;

/// Links to all shipped dictionaries, and a copy of the empty user dictionary unless there is one.
bool fillUserFolder(const fs::path& folder) {
    const fs::path shipped = fs::path(platform::shippedFolder()) / kFolder / "dic";
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(shipped, error)) {
        const fs::path own = folder / entry.path().filename();
        if (entry.path().filename() == kUserDictionary) {
            if (!fs::exists(own, error))
                platform::copyFile(entry.path(), own);
            continue;
        }
        // The program may have moved since the last start.
        if (fs::is_symlink(own, error) && fs::read_symlink(own, error) == entry.path())
            continue;
        if (fs::is_symlink(own, error) || !fs::exists(own, error)) {
            fs::remove(own, error);
            fs::create_symlink(entry.path(), own, error);
        }
    }
    return fs::exists(folder / kUserDictionary, error);
}

} // namespace

EngineFolder::EngineFolder() {
    std::error_code error;
    if (fs::is_directory(fs::path(kFolder) / "dic", error)) {
        folder_ = fs::absolute(kFolder, error).string();
        dictionaries_ = platform::joinPath(folder_, "dic/");
        return;
    }
    folder_ = platform::joinPath(platform::dataFolder(), kFolder);
    const std::string own = platform::joinPath(folder_, "dic");
    if (platform::createFolders(own) && fillUserFolder(own))
        dictionaries_ = own + "/";
}

std::vector<std::string> EngineFolder::voices() const {
    const std::string folder = platform::joinPath(folder_, "Phd");
    std::vector<std::string> paths;
    for (const auto& entry : platform::listFolder(folder, "*.phd7"))
        if (!entry.isFolder)
            paths.push_back(platform::findForReading(platform::joinPath(folder, entry.name)));
    return paths;
}

} // namespace speech
