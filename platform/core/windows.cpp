// Window classes and the life of windows.
#include "platform/core/thread_queue.h"

#include <algorithm>
#include <utility>

namespace {

using platform::ThreadQueue;
using platform::Window;

std::u16string lowered(const char16_t* name) {
    std::u16string result = name ? name : u"";
    for (char16_t& c : result)
        if (c >= u'A' && c <= u'Z')
            c += u'a' - u'A';
    return result;
}

struct Classes {
    std::mutex mutex;
    std::map<std::u16string, std::unique_ptr<WNDCLASS>> byName;

    const WNDCLASS* find(const char16_t* name) {
        const std::scoped_lock lock(mutex);
        const auto found = byName.find(lowered(name));
        return found == byName.end() ? nullptr : found->second.get();
    }
};

Classes& classes() {
    static auto* everlasting = new Classes;
    return *everlasting;
}

ThreadQueue* queue() {
    return ThreadQueue::current();
}

std::vector<HWND> relatives(HWND window, HWND Window::*relation) {
    std::vector<HWND> result;
    for (const HWND each : queue()->windowList())
        if (queue()->find(each)->*relation == window)
            result.push_back(each);
    return result;
}

/// An owner gets the activation back from what it owns, and only a top-level window can have that.
HWND ownerFor(HWND window) {
    const Window* found = platform::findWindow(window);
    return found && found->parent ? ownerFor(found->parent) : window;
}

/// WM_DESTROY from the top down. Handlers may destroy any window, so each is looked up again; a
/// child whose handler destroys the parent has heard of its own end already.
void announceEnd(HWND window) {
    Window* found = platform::findWindow(window);
    if (!found)
        return;
    if (!std::exchange(found->destroying, true)) {
        if (queue()->backend)
            queue()->backend->destroying(*found);
        SendMessage(window, WM_DESTROY, 0, 0);
    }
    for (const HWND child : relatives(window, &Window::parent))
        announceEnd(child);
}

void remove(HWND window) {
    for (const HWND child : relatives(window, &Window::parent))
        remove(child);
    SendMessage(window, WM_NCDESTROY, 0, 0);
    queue()->removeWindow(window);
}

} // namespace

bool RegisterClass(const WNDCLASS& description) {
    const std::scoped_lock lock(classes().mutex);
    return classes()
        .byName
        .try_emplace(lowered(description.name.c_str()), std::make_unique<WNDCLASS>(description))
        .second;
}

bool GetClassInfo(const char16_t* name, WNDCLASS* out) {
    const WNDCLASS* found = classes().find(name);
    if (found)
        *out = *found;
    return found != nullptr;
}

HWND CreateWindowEx(uint32_t exStyle, const char16_t* className, const char16_t* title,
                    uint32_t style, int x, int y, int width, int height, HWND parent,
                    intptr_t menuOrId, HINSTANCE instance, void* param) {
    const WNDCLASS* windowClass = classes().find(className);
    if (!windowClass || !windowClass->proc || !queue())
        return 0;
    const bool isChild = style & WS_CHILD;
    if (isChild && parent != HWND_MESSAGE && !queue()->find(parent))
        return 0;
    Window* window = queue()->addWindow();
    if (!window)
        return 0;
    window->proc = windowClass->proc;
    window->windowClass = windowClass;
    window->instance = instance;
    window->id = menuOrId;
    window->style = style;
    window->exStyle = exStyle;
    window->rect = {x, y, x + std::max(width, 0), y + std::max(height, 0)};
    window->messageOnly = parent == HWND_MESSAGE;
    if (!window->messageOnly && isChild)
        window->parent = parent;
    else if (!window->messageOnly)
        window->owner = ownerFor(parent);

    const HWND handle = window->handle;
    platform::WindowBackend* backend = window->messageOnly ? nullptr : queue()->backend;
    if (backend)
        backend->creating(*window);
    const CREATESTRUCT create = {.createParams = param,
                                 .instance = instance,
                                 .menuOrId = menuOrId,
                                 .parent = parent,
                                 .cy = window->rect.height(),
                                 .cx = window->rect.width(),
                                 .y = y,
                                 .x = x,
                                 .style = style,
                                 .title = title,
                                 .className = className,
                                 .exStyle = exStyle};
    if (!SendMessage(handle, WM_NCCREATE, 0, LPARAM(&create))) {
        queue()->removeWindow(handle);
        return 0;
    }
    if (SendMessage(handle, WM_CREATE, 0, LPARAM(&create)) == -1) {
        DestroyWindow(handle);
        return 0;
    }
    // A handler may have changed the size, or destroyed the window.
    if (!(window = platform::findWindow(handle)))
        return 0;
    const auto pack = [](int low, int high) {
        return LPARAM(uint32_t(low & 0xFFFF) | uint32_t(high) << 16);
    };
    if (!window->messageOnly) {
        SendMessage(handle, WM_SIZE, 0, pack(window->rect.width(), window->rect.height()));
        if ((window = platform::findWindow(handle)))
            SendMessage(handle, WM_MOVE, 0, pack(window->rect.left, window->rect.top));
    }
    window = platform::findWindow(handle);
    if (window && backend)
        backend->created(*window);
    return IsWindow(handle) ? handle : 0;
}

bool DestroyWindow(HWND window) {
    const Window* found = platform::findWindow(window);
    if (!found || found->destroying)
        return false;
    for (const HWND owned : relatives(window, &Window::owner))
        DestroyWindow(owned);
    announceEnd(window);
    remove(window);
    return true;
}

LRESULT DefWindowProc(HWND handle, uint32_t message, WPARAM wParam, LPARAM lParam) {
    Window* window = platform::findWindow(handle);
    if (!window)
        return 0;
    if (platform::WindowBackend* backend = queue()->backend; backend && !window->messageOnly)
        if (const auto answer = backend->defaultProc(*window, message, wParam, lParam))
            return *answer;
    switch (message) {
    case WM_NCCREATE:
        if (const char16_t* title = reinterpret_cast<const CREATESTRUCT*>(lParam)->title)
            window->text = title;
        return 1;
    case WM_CLOSE:
        DestroyWindow(handle);
        return 0;
    case WM_SETTEXT:
        window->text = lParam ? reinterpret_cast<const char16_t*>(lParam) : u"";
        return 1;
    case WM_GETTEXTLENGTH:
        return LRESULT(window->text.size());
    case WM_GETTEXT: {
        if (wParam == 0 || !lParam)
            return 0;
        const size_t length = std::min<size_t>(window->text.size(), wParam - 1);
        auto* out = reinterpret_cast<char16_t*>(lParam);
        std::copy_n(window->text.data(), length, out);
        out[length] = 0;
        return LRESULT(length);
    }
    }
    return 0;
}

LRESULT CallWindowProc(WNDPROC proc, HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    return proc ? proc(window, message, wParam, lParam) : 0;
}

HWND GetParent(HWND window) {
    const Window* found = platform::findWindow(window);
    return !found ? 0 : found->parent ? found->parent : found->owner;
}

namespace {

template <class T>
intptr_t exchange(T& field, intptr_t value) {
    return intptr_t(std::exchange(field, T(value)));
}

} // namespace

intptr_t GetWindowLongPtr(HWND window, int index) {
    const Window* found = platform::findWindow(window);
    if (!found)
        return 0;
    switch (index) {
    case GWLP_WNDPROC:
        return intptr_t(found->proc);
    case GWLP_HINSTANCE:
        return intptr_t(found->instance);
    case GWLP_ID:
        return found->id;
    case GWL_STYLE:
        return found->style;
    case GWL_EXSTYLE:
        return found->exStyle;
    case GWLP_USERDATA:
        return found->userData;
    }
    const auto extra = found->extra.find(index);
    return extra == found->extra.end() ? 0 : extra->second;
}

intptr_t SetWindowLongPtr(HWND window, int index, intptr_t value) {
    Window* found = platform::findWindow(window);
    if (!found)
        return 0;
    intptr_t before = 0;
    switch (index) {
    case GWLP_WNDPROC:
        return exchange(found->proc, value);
    case GWLP_USERDATA:
        return exchange(found->userData, value);
    case GWLP_ID:
        before = exchange(found->id, value);
        break;
    case GWL_STYLE:
        before = exchange(found->style, value);
        break;
    case GWL_EXSTYLE:
        before = exchange(found->exStyle, value);
        break;
    default:
        return index < 0 ? 0 : std::exchange(found->extra[index], value);
    }
    if (queue()->backend)
        queue()->backend->changed(*found, index);
    return before;
}

namespace platform {

Window* findWindow(HWND window) {
    return queue() ? queue()->find(window) : nullptr;
}

std::vector<HWND> threadWindows() {
    return queue() ? queue()->windowList() : std::vector<HWND>();
}

void setWindowBackend(WindowBackend* backend) {
    if (queue())
        queue()->backend = backend;
}

WindowBackend* windowBackend() {
    return queue() ? queue()->backend : nullptr;
}

} // namespace platform
