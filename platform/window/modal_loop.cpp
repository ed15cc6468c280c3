#include "platform/window/modal_loop.h"

#include "platform/window/backend.h"
#include "platform/window/dialogs.h"

#include <QApplication>
#include <QDialog>
#include <QDrag>

namespace platform {
namespace {

thread_local ModalLoop* innermost = nullptr;

} // namespace

ModalLoop::ModalLoop()
    : outer_(std::exchange(innermost, this)),
      isCancelled_(outer_ && outer_->isLeaving_),
      isLeaving_(isCancelled_) {}

ModalLoop::~ModalLoop() {
    innermost = outer_;
}

bool ModalLoop::cancelAll() {
    for (ModalLoop* each = innermost; each; each = each->outer_)
        each->isCancelled_ = true;
    return innermost != nullptr;
}

} // namespace platform

bool CancelOpenDialogs() {
    if (!platform::ModalLoop::cancelAll())
        return false;
    QDrag::cancel();
    // A question of Qt's own, as whether to replace a file, runs in a loop of Qt's.
    if (auto* question = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
        question->reject();
    // A loop that waits has to look again.
    for (const HWND each : platform::threadWindows())
        if (PostMessage(each, WM_NULL, 0, 0))
            break;
    platform::Backend::get().wakeLoop();
    return true;
}
