#include "player/main/first_copy.h"

#include <atomic>

namespace {

constexpr char kMark[] = "Quillon", kWindowBlock[] = "Quillon.WinMain1";

std::atomic_ref<HWND> windowIn(const platform::SharedBlock& block) {
    return std::atomic_ref(*static_cast<HWND*>(block.data()));
}

} // namespace

uint32_t FirstCopy::showMessage() {
    return RegisterWindowMessage("QuillonShowMainWindow");
}

bool FirstCopy::claim() {
    if (mark_.take(kMark))
        return true;
    // One that is still starting has no window yet, and will show by itself.
    if (window_.open(kWindowBlock, sizeof(HWND)))
        if (const HWND first = windowIn(window_))
            PostMessage(first, showMessage(), 0, 0);
    return false;
}

void FirstCopy::publish(HWND window) {
    if (window_.create(kWindowBlock, sizeof(HWND)) != platform::SharedBlock::Result::Failed)
        windowIn(window_) = window;
}
