#pragma once

#include "base/errand.h"
#include "platform/core/types.h"
#include "platform/files/files.h"

/// A copy of a photo or film to where the owner wants it, one at a time. The disk may be slow.
class ALBUM_COPY {
public:
    /// Asks where. True when it has begun. The filter has the form that `ShowFileDialog` takes.
    bool Start(HWND owner, const WSTRING& path, const char16_t* iniSection, const char16_t* filter,
               const char16_t* extension);
    /// Until its end was taken.
    bool IsRunning() const { return progress_ != nullptr; }
    /// A file, or one in that folder, is being copied; it may yet fail.
    bool Needs(const WSTRING& path) const {
        return IsRunning() && from_.view().starts_with(path.view());
    }
    /// Once, when it has ended: whether there is a new file.
    std::optional<bool> Take();
    /// Before the end of the program, which would cut it off; but it does not wait for a disk that
    /// stands still. False when a copy is lost.
    bool Finish();

private:
    Errand<bool> copy_;
    WSTRING from_;
    std::shared_ptr<platform::CopyProgress> progress_; ///< null while there is none
};
