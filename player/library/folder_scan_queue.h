#pragma once

#include "base/array.h"
#include "base/thread.h"
#include "player/library/fill_queue.h"

struct FolderListing {
    WSTRING folder;
    STRINGLIST files; ///< names, not paths
};

namespace FILELISTSTREAM1 {

/// Lists the files of one folder on a thread of its own.
class FILELISTSTREAM : public THREAD_thread1 {
public:
    ~FILELISTSTREAM() override;

    /// Compared with its case. Without any, every file is listed. Not while a listing runs.
    void AddExtension(const char16_t* extension) { extensions_.push_back(extension); }

    /// False while a listing runs.
    bool Start(const char16_t* folder);
    void Cancel() { isCancelled_ = true; }
    bool IsDone(bool* failed) const;
    /// Only after `IsDone`.
    const FolderListing& GetResult() const { return result_; }

private:
    void Run() override;
    void onOutOfMemory() override { failed_ = true; }

    STRINGLIST extensions_;
    FolderListing result_;
    std::atomic<bool> isCancelled_ = false;
    bool failed_ = false;
};

} // namespace FILELISTSTREAM1

/// Lists the media files of folders.
class FOLDER_SCAN_QUEUE : public FillQueue<FILELISTSTREAM1::FILELISTSTREAM, FolderListing> {
public:
    FOLDER_SCAN_QUEUE();
};
