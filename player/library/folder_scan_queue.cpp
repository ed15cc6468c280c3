#include "player/library/folder_scan_queue.h"

#include "base/folders.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "player/paths/limits.h"

namespace FILELISTSTREAM1 {

FILELISTSTREAM::~FILELISTSTREAM() {
    Cancel();
    Wait();
}

bool FILELISTSTREAM::Start(const char16_t* folder) {
    if (!IsFinished())
        return false;
    result_ = {folder, {}};
    isCancelled_ = failed_ = false;
    return THREAD_thread1::Start();
}

bool FILELISTSTREAM::IsDone(bool* failed) const {
    if (!IsFinished())
        return false;
    setOut(failed, failed_);
    return true;
}

void FILELISTSTREAM::Run() {
    for (const FoundFile& entry : ListFolder(result_.folder)) {
        if (!entry.isFolder &&
            (extensions_.empty() || std::ranges::count(extensions_, entry.name.GetExtension())))
            result_.files.push_back(entry.name);
    }
    failed_ =
        isCancelled_ ||
        !platform::isFolder(platform::findForReading(platform::nativePath(result_.folder.view())));
}

} // namespace FILELISTSTREAM1

FOLDER_SCAN_QUEUE::FOLDER_SCAN_QUEUE() {
    for (int type = 0; type < GetMediaFileTypeCount(); ++type)
        worker_.AddExtension(GetMediaFileType(type));
}
