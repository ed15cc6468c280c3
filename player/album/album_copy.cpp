#include "player/album/album_copy.h"

#include "base/program.h"
#include "platform/files/paths.h"
#include "ui/services/filedialog.h"

bool ALBUM_COPY::Start(HWND owner, const WSTRING& path, const char16_t* iniSection,
                       const char16_t* filter, const char16_t* extension) {
    WSTRING target;
    if (!ShowFileDialog(owner, &target, iniSection, GetIniFilePath(), filter, kFileDialogSave,
                        nullptr, extension, path.GetFileName()))
        return false;
    from_ = path;
    progress_ = std::make_shared<platform::CopyProgress>();
    copy_.start([=, progress = progress_] {
        return platform::copyFile(platform::nativePath(path.view()),
                                  platform::nativePath(target.view()), progress.get());
    });
    return true;
}

std::optional<bool> ALBUM_COPY::Take() {
    const std::optional<bool> isCopied = copy_.take();
    if (isCopied)
        progress_.reset();
    return isCopied;
}

bool ALBUM_COPY::Finish() {
    if (!IsRunning())
        return true;
    awaitWhileItMoves([this] { return !copy_.isRunning(); },
                      [this] { return progress_->copied.load(); }, std::chrono::seconds(5));
    progress_->cancel = true; // else it would leave its unfinished file there
    const bool isCopied = Take().value_or(false);
    copy_.drop();
    progress_.reset();
    return isCopied;
}
