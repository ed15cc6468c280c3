#include "ui/window/filelistdlg1.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <filesystem>
#include <set>

namespace FILELISTDLG1 {
namespace {

constexpr int kFolderText = 100; // control of the template
constexpr int kTimer = 1, kTimerMs = 100;

WSTRING lastElement(const std::string& path) {
    return platform::toWide(path.substr(path.find_last_of('/') + 1));
}

bool isWanted(std::string_view name, const std::vector<std::string>& extensions) {
    return extensions.empty() || std::ranges::any_of(extensions, [&](const std::string& extension) {
               return name.size() > extension.size() &&
                      platform::equalsNoCase(name.substr(name.size() - extension.size()),
                                             extension);
           });
}

} // namespace

XS_FILELISTDLG::XS_FILELISTDLG() {
    AddCallback(WM_INITDIALOG, &XS_FILELISTDLG::onInit);
    AddCallback(WM_TIMER, &XS_FILELISTDLG::onTimer);
    AddCommandCallback(IDCANCEL, 0, &XS_FILELISTDLG::onCancel);
}

void XS_FILELISTDLG::AddFilter(const char16_t* extension) {
    extensions_.push_back("." + platform::toUtf8(extension));
}

void XS_FILELISTDLG::Init(const char16_t* rootFolder, int depth) {
    root_ = platform::nativePath(rootFolder);
    while (root_.size() > 1 && root_.back() == '/')
        root_.pop_back();
    depth_ = depth;
}

bool XS_FILELISTDLG::DoModal(const platform::ResourceModule* module, const WndParent& parent) {
    folders_.clear();
    progress_ = std::make_shared<Progress>();
    const bool isComplete = XS_WNDDIALOG_wnddlg1::DoModal(module, u"IDD_FILELISTDLG1", parent) == 1;
    progress_->stop = true;
    listing_.drop();
    return isComplete;
}

void XS_FILELISTDLG::onInit() {
    SetTimer(GetHwnd(), kTimer, kTimerMs);
    listing_.start([root = root_, depth = depth_, extensions = extensions_, progress = progress_] {
        return list(root, depth, extensions, *progress);
    });
}

void XS_FILELISTDLG::onTimer() {
    if (auto folders = listing_.take()) {
        folders_ = std::move(*folders);
        return End(1);
    }
    std::string current;
    {
        const std::scoped_lock guard(progress_->lock);
        current = progress_->current;
    }
    SetItemText(kFolderText, lastElement(current));
}

void XS_FILELISTDLG::onCancel() {
    End(0);
}

/// On the worker's thread.
std::vector<XS_FILELISTDLG::Folder> XS_FILELISTDLG::list(const std::string& root, int depth,
                                                         const std::vector<std::string>& extensions,
                                                         Progress& progress) {
    struct Place {
        std::string path;
        int depth;
    };
    std::vector<Folder> folders;
    std::vector<Place> waiting{{root, depth}};
    std::set<std::string> seen; // a link may lead back to where it came from
    while (!waiting.empty() && !progress.stop) {
        const Place place = std::move(waiting.back());
        waiting.pop_back();
        {
            const std::scoped_lock guard(progress.lock);
            progress.current = place.path;
        }
        std::error_code error;
        const std::string real = std::filesystem::weakly_canonical(place.path, error).string();
        if (!seen.insert(error ? place.path : real).second)
            continue;
        Folder folder{place.path, {}};
        std::vector<Place> below;
        for (const platform::FolderEntry& entry : platform::listFolder(place.path)) {
            if (!entry.isFolder && isWanted(entry.name, extensions))
                folder.files.push_back(entry.name);
            else if (entry.isFolder && place.depth != 0)
                below.push_back({platform::joinPath(place.path, entry.name), place.depth - 1});
        }
        folders.push_back(std::move(folder));
        // The last one waiting comes next: folders appear as a reader opens them.
        waiting.insert(waiting.end(), below.rbegin(), below.rend());
    }
    return folders;
}

bool XS_FILELISTDLG::GetFolder(int folder, WSTRING* name, WSTRING* path) const {
    if (folder < 0 || folder >= GetFolderCount())
        return false;
    *name = lastElement(folders_[folder].path);
    *path = platform::toWide(folders_[folder].path);
    return true;
}

int XS_FILELISTDLG::GetFileCount(int folder) const {
    return folder < 0 || folder >= GetFolderCount()
               ? 0
               : static_cast<int>(folders_[folder].files.size());
}

bool XS_FILELISTDLG::GetFile(int folder, int file, WSTRING* name, WSTRING* path) const {
    if (file < 0 || file >= GetFileCount(folder))
        return false;
    const Folder& found = folders_[folder];
    *name = platform::toWide(found.files[file]);
    *path = platform::toWide(platform::joinPath(found.path, found.files[file]));
    return true;
}

} // namespace FILELISTDLG1
