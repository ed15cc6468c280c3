#pragma once

#include "base/thread.h"
#include "ui/window/wnddlg1.h"

#include <atomic>
#include <mutex>
#include <vector>

namespace FILELISTDLG1 {

/// Lists a folder of the disk with what lies below it, while the user sees how far it got and may
/// cancel. Folders and files come by name; a folder that cannot be read is empty.
class XS_FILELISTDLG : public XS_WNDDIALOG_wnddlg1, private THREAD_thread1 {
public:
    XS_FILELISTDLG();
    ~XS_FILELISTDLG() override;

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

    void Run() override;
    void list(const std::string& path, int depth);
    bool isWanted(const std::string& fileName) const;
    void onInit();
    void onTimer();
    void onCancel();

    std::vector<std::string> extensions_;
    std::string root_;
    int depth_ = -1;
    std::vector<Folder> folders_; ///< the worker's until it has ended
    std::atomic<bool> stop_ = false;
    std::mutex lock_;
    std::string current_; ///< folder that is being read
};

} // namespace FILELISTDLG1
