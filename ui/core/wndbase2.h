#pragma once
// Objects that are bound to one window handle.

#include "platform/window/window.h"
#include "ui/core/wndcallback1.h"

#include <atomic>
#include <functional>
#include <utility>

class XS_WNDBASE_wndbase2;
class WNDREF;

/// The use count of a window object. Objects that no `WNDREF` ever held (members, locals) are
/// never deleted by it.
class XS_WNDCOUNT_wndbase2 {
    friend class WNDREF;
    friend class XS_WNDBASE_wndbase2;
    int uses_ = 0;
    int running_ = 0; ///< messages being handled: the object stays until they are done
    bool released_ = false;
};

/// The link to the parent object. It counts no use: parents own their children.
class XS_WNDLINK_wndlink1 {
public:
    /// Null when the parent has no object, or none any more.
    XS_WNDBASE_wndbase2* GetParentObject() const;

protected:
    void linkTo(HWND parent) { parent_ = parent; }

private:
    HWND parent_ = 0;
};

/// A parent or an owner, however the caller knows it: as handle, object or reference.
class WndParent {
public:
    WndParent() = default;
    WndParent(std::nullptr_t) {}
    WndParent(int handle) : hwnd_(static_cast<HWND>(handle)) {} // a plain 0
    WndParent(HWND handle) : hwnd_(handle) {}
    WndParent(const XS_WNDBASE_wndbase2* object);
    WndParent(const WNDREF& reference);
    HWND handle() const { return hwnd_; }

private:
    HWND hwnd_ = 0;
};

/// A window object. It outlives its window and may create it again. Without a window an operation
/// does nothing; getters answer 0, an empty rectangle or false.
class XS_WNDBASE_wndbase2 : public XS_WNDCALLBACK_wndcallback1,
                            public XS_WNDCOUNT_wndbase2,
                            public XS_WNDLINK_wndlink1 {
public:
    XS_WNDBASE_wndbase2() = default;
    XS_WNDBASE_wndbase2(const XS_WNDBASE_wndbase2&) = delete;
    XS_WNDBASE_wndbase2& operator=(const XS_WNDBASE_wndbase2&) = delete;
    ~XS_WNDBASE_wndbase2() override;

    /// In the parent's client coordinates; repaints.
    virtual void Move(int x, int y, int width, int height);
    virtual void Invalidate(const RECT* rect, bool erase);
    /// Paints what is invalid now, without returning to the loop.
    virtual void Update();

    HWND GetHwnd() const { return hwnd_; }
    HINSTANCE GetInstance() const { return instance_; }
    bool IsCreated() const { return hwnd_ != 0; }
    int GetControlId() const { return controlId_; }

    /// The message that is being handled. Each nested message has its own.
    uint32_t GetMessageId() const { return current_ ? current_->message : 0; }
    WPARAM GetWParam() const { return current_ ? current_->wParam : 0; }
    LPARAM GetLParam() const { return current_ ? current_->lParam : 0; }
    /// What the window procedure returns for it; 0 unless set.
    void SetResult(LRESULT result);

    // From here on the operations need a display and stand in the library `ui`.

    void Show(bool show);
    void Enable(bool enable);
    bool IsEnabled() const;
    /// As recorded when the window was made or last changed its size.
    void GetClientSize(SIZE* out) const { *out = clientSize_; }
    void GetClientRect(RECT* out) const;
    void GetWindowRect(RECT* out) const; ///< on the screen
    void GetWindowSize(SIZE* out) const;
    void ClientToScreen(POINT* out, POINT point) const;
    void ScreenToClient(POINT* out, POINT point) const;
    void SetWindowPos(HWND insertAfter, int x, int y, int width, int height, uint32_t flags);
    void SetFocus();
    bool HasFocus() const;
    /// Captures nest: the mouse is free again after the last end.
    void BeginCapture();
    void EndCapture();
    /// Sends WM_COMMAND (control id, code, own handle) to the parent.
    void NotifyParent(int code);

    virtual void DestroyWindow() = 0;

    /// The object bound to a window of this program, null when there is none.
    static XS_WNDBASE_wndbase2* FromHandle(HWND window);

protected:
    /// `byDefault` is what handles the message without us.
    using Default = std::function<LRESULT()>;
    enum class Keep {
        Slot, ///< a slot with a handler keeps its message from the default
        None, ///< the default works first, then the handlers
    };
    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam, const Default& byDefault,
                   Keep keep = Keep::Slot);

    void bind(HWND window);
    void unbind();
    void setCreation(HINSTANCE instance, int controlId) {
        instance_ = instance;
        controlId_ = controlId;
    }
    void setClientSize(SIZE size) { clientSize_ = size; }

    bool allMessages_ = false;
    /// From WM_USER up to here all messages have one slot.
    uint32_t lastPrivate_ = 0x6FFF;

private:
    friend class WNDREF;
    void addUse() { ++uses_; }
    void dropUse();

    struct Message {
        uint32_t message;
        WPARAM wParam;
        LPARAM lParam;
        LRESULT result = 0;
        bool resultSet = false;
    };
    bool runHandlers(Message& message);

    std::atomic<HWND> hwnd_ = 0; // other threads post to it
    HINSTANCE instance_ = nullptr;
    int controlId_ = 0;
    SIZE clientSize_;
    int captures_ = 0;
    Message* current_ = nullptr;
};

/// A counted reference to a window object, or just to a handle. A new object given to a reference
/// has its first use; the last release destroys its window and deletes it.
class WNDREF {
public:
    WNDREF() = default;
    explicit WNDREF(XS_WNDBASE_wndbase2* object);
    explicit WNDREF(HWND window) : hwnd_(window) {}
    WNDREF(const WNDREF& other);
    WNDREF(WNDREF&& other) noexcept;
    WNDREF& operator=(WNDREF other) noexcept;
    ~WNDREF() { Release(); }

    void Release();
    XS_WNDBASE_wndbase2* Get() const { return object_; }

    bool IsWindowCreated() const { return GetHwnd() != 0; }
    HWND GetHwnd() const { return object_ ? object_->GetHwnd() : hwnd_; }
    void Show(bool show) const;
    void Enable(bool enable) const;
    void GetWindowRect(RECT* out) const;

private:
    XS_WNDBASE_wndbase2* object_ = nullptr;
    HWND hwnd_ = 0;
};

/// A reference that makes its object, of a known class.
template <class T>
class WndRefTo : public WNDREF {
public:
    WndRefTo() : WNDREF(new T) {}
    T* operator->() const { return static_cast<T*>(Get()); }
    T& operator*() const { return *operator->(); }
};

namespace ui {

/// While one exists, image button notices (button_codes.h) from this control reach no command
/// handler of this parent: for a holder that sets a button's check itself.
class ButtonSilence {
public:
    ButtonSilence(HWND parent, int controlId);
    ~ButtonSilence();
    ButtonSilence(const ButtonSilence&) = delete;

private:
    std::pair<HWND, int> key_;
};

/// What the virtual operations do to a visible window. The library `ui` sets it when it is loaded;
/// programs with hidden windows alone run without.
struct VisibleOperations {
    void (*move)(HWND window, int x, int y, int width, int height) = nullptr;
    void (*invalidate)(HWND window, const RECT* rect, bool erase) = nullptr;
    void (*update)(HWND window) = nullptr;
};
VisibleOperations& visibleOperations();

} // namespace ui
