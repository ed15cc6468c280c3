#include "ui/window/mainloop1.h"

#include "platform/window/window.h"

#include <deque>
#include <optional>
#include <vector>

namespace {

/// Things in numbered slots, of which empty ones are used again. They stay in place while one of
/// them adds another.
template <class T>
class Slots {
public:
    int add(T value) {
        for (size_t i = 0; i < slots_.size(); ++i) {
            if (!slots_[i]) {
                slots_[i] = std::move(value);
                return static_cast<int>(i);
            }
        }
        slots_.emplace_back(std::move(value));
        return static_cast<int>(slots_.size()) - 1;
    }
    void remove(int id) {
        if (T* value = find(id); value)
            slots_[id].reset();
    }
    T* find(int id) {
        return id >= 0 && size_t(id) < slots_.size() && slots_[id] ? &*slots_[id] : nullptr;
    }
    size_t size() const { return slots_.size(); }

private:
    std::deque<std::optional<T>> slots_;
};

template <class Function>
struct Hook {
    Function function;
    void* context;
};

struct KeyTable {
    HWND window;
    std::vector<ACCEL> keys;
};

struct Loop {
    Slots<Hook<KeyHook>> keyHooks;
    Slots<Hook<MessageHook>> messageHooks;
    Slots<KeyTable> keyTables;
};

Loop& loop() {
    static Loop one;
    return one;
}

bool keyHookTakes(const MSG& message) {
    if (message.message != WM_KEYDOWN && message.message != WM_KEYUP &&
        message.message != WM_SYSKEYDOWN && message.message != WM_SYSKEYUP)
        return false;
    auto& hooks = loop().keyHooks;
    for (size_t i = 0; i < hooks.size(); ++i)
        if (const auto* hook = hooks.find(static_cast<int>(i)))
            if (hook->function(hook->context, message))
                return true;
    return false;
}

bool keyTableTakes(const MSG& message) {
    auto& tables = loop().keyTables;
    for (size_t i = 0; i < tables.size(); ++i) {
        const KeyTable* table = tables.find(static_cast<int>(i));
        if (!table)
            continue;
        // A copy: the command may drop the table.
        const KeyTable used = *table;
        if (TranslateAccelerator(used.window, used.keys, message))
            return true;
    }
    return false;
}

} // namespace

int RunMessageLoop() {
    MSG message;
    while (GetMessage(&message)) {
        if (keyHookTakes(message))
            continue;
        if (!keyTableTakes(message)) {
            TranslateMessage(message);
            DispatchMessage(message);
        }
        auto& hooks = loop().messageHooks;
        for (size_t i = 0; i < hooks.size(); ++i)
            if (const auto* hook = hooks.find(static_cast<int>(i)))
                hook->function(hook->context, message);
    }
    return static_cast<int>(message.wParam);
}

int AddKeyHook(KeyHook hook, void* context) {
    return loop().keyHooks.add({hook, context});
}
void RemoveKeyHook(int id) {
    loop().keyHooks.remove(id);
}
int AddMessageHook(MessageHook hook, void* context) {
    return loop().messageHooks.add({hook, context});
}
void RemoveMessageHook(int id) {
    loop().messageHooks.remove(id);
}

int NewAccelTable(HWND window) {
    return window ? loop().keyTables.add({window, {}}) : -1;
}

void AddAccelKey(int table, uint8_t flags, uint16_t key, int command) {
    if (KeyTable* found = loop().keyTables.find(table))
        found->keys.push_back({flags, key, command});
}

void ReleaseAccelTable(int table) {
    loop().keyTables.remove(table);
}
