#pragma once

#include "base/errand.h"
#include "ui/window/wnddlg1.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace FILELISTDLG1 {

/// Lists a folder of the disk with what lies below it, while the user sees how far it got and may
/// cancel, also while a drive does not answer. Folders and files come by name; a folder that cannot
/// be read is empty.
class XS_FILELISTDLG : public XS_WNDDIALOG_wnddlg1 {
public:
    XS_FILELISTDLG();

    /// An extension such as "mp3", in any case. Without filters every file counts.
    void AddFilter(const char16_t* extension);
    /// `depth`: -1 for every level, 0 for the root alone.
    void Init(const char16_t* rootFolder, int depth);
    /// False when it was cancelled.
    bool DoModal(const platform::ResourceModule* module, const WndParent& parent);

    int GetFolderCount() const {
        return static_cast<int>(folders_.size());
    } ///< the root comes first
    bool GetFolder(int folder, WSTRING* name, WSTRING* path) const;
    int GetFileCount(int folder) const; ///< 0 out of range
    /// The name with its extension.
    bool GetFile(int folder, int file, WSTRING* name, WSTRING* path) const;

private:
    struct Folder {
        std::string path;
        std::vector<std::string> files;
    };

    struct Progress {
        std::atomic<bool> stop = false;
        std::mutex lock;
        std::string current; ///< folder that is being read
    };

    static std::vector<Folder> list(const std::string& root, int depth,
                                    const std::vector<std::string>& extensions, Progress& progress);
    void onInit();
    void onTimer();
    void onCancel();

    std::vector<std::string> extensions_;
    std::string root_;
    int depth_ = -1;
    std::vector<Folder> folders_;
    std::shared_ptr<Progress> progress_;
    Errand<std::vector<Folder>> listing_;
};

} // namespace FILELISTDLG1
