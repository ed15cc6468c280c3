#include "player/album/album_copy.h"

#include "base/program.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "ui/services/filedialog.h"

bool ALBUM_COPY::Start(HWND owner, const WSTRING& path, const char16_t* iniSection,
                       const char16_t* filter, const char16_t* extension) {
    WSTRING target;
    if (!ShowFileDialog(owner, &target, iniSection, GetIniFilePath(), filter, kFileDialogSave,
                        nullptr, extension, path.GetFileName()))
        return false;
    copied_ = std::make_shared<std::atomic<uint64_t>>(0);
    copy_.start([=, copied = copied_] {
        return platform::copyFile(platform::nativePath(path.view()),
                                  platform::nativePath(target.view()), copied.get());
    });
    return true;
}

std::optional<bool> ALBUM_COPY::Take() {
    const std::optional<bool> isCopied = copy_.take();
    if (isCopied)
        copied_.reset();
    return isCopied;
}

bool ALBUM_COPY::Finish() {
    if (!IsRunning())
        return true;
    awaitWhileItMoves([this] { return !copy_.isRunning(); }, [this] { return copied_->load(); },
                      std::chrono::seconds(5));
    const bool isCopied = Take().value_or(false);
    copy_.drop();
    copied_.reset();
    return isCopied;
}
