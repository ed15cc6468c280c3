#include "ui/core/wndbase2.h"

#include "ui/core/button_codes.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>
#include <vector>

namespace {

// Objects by handle. Never destroyed: windows of static objects may outlive main().
struct Objects {
    std::mutex lock;
    std::unordered_map<HWND, XS_WNDBASE_wndbase2*> byHandle;
};

Objects& objects() {
    static auto& all = *new Objects;
    return all;
}

std::vector<std::pair<HWND, int>>& silenced() {
    thread_local std::vector<std::pair<HWND, int>> all;
    return all;
}

bool isSilenced(HWND parent, int controlId, int code) {
    if (code != kButtonChecked && code != kButtonUnchecked)
        return false;
    const auto& all = silenced();
    return std::find(all.begin(), all.end(), std::pair(parent, controlId)) != all.end();
}

} // namespace

XS_WNDBASE_wndbase2* XS_WNDLINK_wndlink1::GetParentObject() const {
    return XS_WNDBASE_wndbase2::FromHandle(parent_);
}

WndParent::WndParent(const XS_WNDBASE_wndbase2* object) : hwnd_(object ? object->GetHwnd() : 0) {}
WndParent::WndParent(const WNDREF& reference) : hwnd_(reference.GetHwnd()) {}

XS_WNDBASE_wndbase2::~XS_WNDBASE_wndbase2() {
    unbind();
}

void XS_WNDBASE_wndbase2::Move(int x, int y, int width, int height) {
    if (hwnd_ && ui::visibleOperations().move)
        ui::visibleOperations().move(hwnd_, x, y, width, height);
}

void XS_WNDBASE_wndbase2::Invalidate(const RECT* rect, bool erase) {
    if (hwnd_ && ui::visibleOperations().invalidate)
        ui::visibleOperations().invalidate(hwnd_, rect, erase);
}

void XS_WNDBASE_wndbase2::Update() {
    if (hwnd_ && ui::visibleOperations().update)
        ui::visibleOperations().update(hwnd_);
}

void XS_WNDBASE_wndbase2::SetResult(LRESULT result) {
    if (!current_)
        return;
    current_->result = result;
    current_->resultSet = true;
}

void XS_WNDBASE_wndbase2::NotifyParent(int code) {
    if (const HWND parent = hwnd_ ? GetParent(hwnd_) : 0)
        SendMessage(parent, WM_COMMAND, (controlId_ & 0xFFFF) | static_cast<WPARAM>(code) << 16,
                    hwnd_);
}

XS_WNDBASE_wndbase2* XS_WNDBASE_wndbase2::FromHandle(HWND window) {
    if (!window)
        return nullptr;
    Objects& all = objects();
    const std::scoped_lock guard(all.lock);
    const auto found = all.byHandle.find(window);
    return found == all.byHandle.end() ? nullptr : found->second;
}

void XS_WNDBASE_wndbase2::bind(HWND window) {
    hwnd_ = window;
    linkTo(GetParent(window));
    Objects& all = objects();
    const std::scoped_lock guard(all.lock);
    all.byHandle[window] = this;
}

void XS_WNDBASE_wndbase2::unbind() {
    const HWND window = hwnd_.exchange(0);
    if (!window)
        return;
    captures_ = 0;
    linkTo(0);
    Objects& all = objects();
    const std::scoped_lock guard(all.lock);
    all.byHandle.erase(window);
}

bool XS_WNDBASE_wndbase2::runHandlers(Message& message) {
    if (allMessages_)
        CallSlot(kSlotAllMessages);
    if (message.message == WM_COMMAND) {
        const int controlId = LOWORD(message.wParam), code = HIWORD(message.wParam);
        if (!isSilenced(hwnd_, controlId, code) && callCommand(controlId, code))
            return true;
    }
    const bool isPrivate = message.message >= WM_USER && message.message <= lastPrivate_;
    return CallSlot(isPrivate ? uint32_t(WM_USER) : message.message);
}

LRESULT XS_WNDBASE_wndbase2::handle(uint32_t id, WPARAM wParam, LPARAM lParam,
                                    const Default& byDefault, Keep keep) {
    Message message{id, wParam, lParam};
    Message* const outer = std::exchange(current_, &message);
    ++running_;
    if (id == WM_CREATE) {
        const auto* creation = reinterpret_cast<const CREATESTRUCT*>(lParam);
        clientSize_ = {std::max(creation->cx, 0), std::max(creation->cy, 0)};
    } else if (id == WM_SIZE) {
        clientSize_ = {LOWORD(lParam), HIWORD(lParam)};
    }

    LRESULT answer = 0;
    if (keep == Keep::None) {
        answer = byDefault();
        runHandlers(message);
    } else if (!runHandlers(message) && !message.resultSet) {
        answer = byDefault();
    }
    if (message.resultSet)
        answer = message.result;

    current_ = outer;
    if (--running_ == 0 && released_)
        delete this;
    return answer;
}

void XS_WNDBASE_wndbase2::dropUse() {
    if (--uses_ > 0)
        return;
    ++uses_; // references that a WM_DESTROY handler takes and drops must not end it twice
    DestroyWindow();
    if (--uses_ > 0)
        return;
    released_ = true;
    if (running_ == 0)
        delete this;
}

WNDREF::WNDREF(XS_WNDBASE_wndbase2* object) : object_(object) {
    if (object_)
        object_->addUse();
}

WNDREF::WNDREF(const WNDREF& other) : object_(other.object_), hwnd_(other.hwnd_) {
    if (object_)
        object_->addUse();
}

WNDREF::WNDREF(WNDREF&& other) noexcept
    : object_(std::exchange(other.object_, nullptr)), hwnd_(std::exchange(other.hwnd_, 0)) {}

WNDREF& WNDREF::operator=(WNDREF other) noexcept {
    std::swap(object_, other.object_);
    std::swap(hwnd_, other.hwnd_);
    return *this;
}

void WNDREF::Release() {
    hwnd_ = 0;
    if (XS_WNDBASE_wndbase2* object = std::exchange(object_, nullptr))
        object->dropUse();
}

namespace ui {

ButtonSilence::ButtonSilence(HWND parent, int controlId) : key_(parent, controlId) {
    silenced().push_back(key_);
}

ButtonSilence::~ButtonSilence() {
    auto& all = silenced();
    all.erase(std::find(all.begin(), all.end(), key_));
}

VisibleOperations& visibleOperations() {
    static VisibleOperations operations;
    return operations;
}

} // namespace ui
