// Pop-up menus, keys of commands, the tray.
#include "platform/window/menus.h"

#include "platform/window/application.h"
#include "platform/window/backend.h"
#include "platform/window/dialogs.h"
#include "platform/window/image_list.h"
#include "platform/window/modal_loop.h"

#include <QMenu>
#include <QSystemTrayIcon>

#include <algorithm>

namespace platform {

struct Menu::Data {
    struct Item {
        int parent;
        std::u16string text;
        int command = 0;
        bool isSeparator = false, isEnabled = true;
    };
    std::vector<Item> items;

    Item* find(int index) {
        return index >= 0 && size_t(index) < items.size() ? &items[size_t(index)] : nullptr;
    }

    void build(QMenu& menu, int parent) const {
        for (size_t i = 0; i < items.size(); ++i) {
            const Item& item = items[i];
            if (item.parent != parent)
                continue;
            if (item.isSeparator) {
                menu.addSeparator();
                continue;
            }
            const bool hasItems = std::any_of(items.begin(), items.end(), [&](const Item& each) {
                return each.parent == int(i);
            });
            if (hasItems) {
                QMenu* below = menu.addMenu(toQt(item.text));
                below->setEnabled(item.isEnabled);
                build(*below, int(i));
                continue;
            }
            QAction* action = menu.addAction(toQt(item.text));
            action->setData(item.command);
            action->setEnabled(item.isEnabled);
        }
    }
};

Menu::Menu() : data_(std::make_unique<Data>()) {}
Menu::~Menu() = default;

int Menu::addItem(int parent, const std::u16string& text, int command, bool enabled) {
    data_->items.push_back(
        {.parent = parent, .text = text, .command = command, .isEnabled = enabled});
    return int(data_->items.size()) - 1;
}

int Menu::addSeparator(int parent) {
    data_->items.push_back({.parent = parent, .isSeparator = true});
    return int(data_->items.size()) - 1;
}

void Menu::setEnabled(int index, bool enabled) {
    if (Data::Item* item = data_->find(index))
        item->isEnabled = enabled;
}

int Menu::track(HWND owner, POINT screen) {
    ensureApplication();
    // A pop-up of the window that is used: else the desktop closes it at once.
    const HWND top = GetTopLevelWindow(owner);
    QMenu menu(top && IsWindowVisible(top) ? ensureWidget(top) : nullptr);
    data_->build(menu, -1);
    int chosen = 0;
    bool isDone = false;
    QObject::connect(&menu, &QMenu::triggered,
                     [&](const QAction* action) { chosen = action->data().toInt(); });
    QObject::connect(&menu, &QMenu::aboutToHide, [&] {
        isDone = true;
        Backend::get().wakeLoop();
    });
    menu.popup(toQt(screen));
    const ModalLoop loop;
    pumpUntil([&] { return isDone || loop.isCancelled(); });
    menu.close();
    return chosen;
}

namespace {

bool isTextWithSelection(HWND window) {
    return window && SendMessage(window, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
}

struct TrayIcon {
    HWND window;
    uint32_t id;
    std::unique_ptr<QSystemTrayIcon> icon;
};

std::vector<TrayIcon>& trayIcons() {
    static auto* everlasting = new std::vector<TrayIcon>;
    return *everlasting;
}

TrayIcon* trayIconOf(HWND window, uint32_t id) {
    for (TrayIcon& each : trayIcons())
        if (each.window == window && each.id == id)
            return &each;
    return nullptr;
}

} // namespace

void forgetTrayIcons(HWND window) {
    std::erase_if(trayIcons(), [&](const TrayIcon& each) { return each.window == window; });
}

} // namespace platform

using namespace platform;

bool TranslateAccelerator(HWND window, const std::vector<ACCEL>& table, const MSG& message) {
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    if ((!isKey && message.message != WM_CHAR) || !IsWindowEnabled(window))
        return false;
    uint8_t held = 0;
    if (GetKeyState(VK_SHIFT) < 0)
        held |= FSHIFT;
    if (GetKeyState(VK_CONTROL) < 0)
        held |= FCONTROL;
    if (GetKeyState(VK_MENU) < 0)
        held |= FALT;
    const auto found = std::find_if(table.begin(), table.end(), [&](const ACCEL& entry) {
        const bool isVirtual = entry.flags & FVIRTKEY;
        return isVirtual == isKey && entry.key == message.wParam &&
               (!isVirtual || (entry.flags & (FSHIFT | FCONTROL | FALT)) == held);
    });
    if (found == table.end())
        return false;
    // Everybody expects this one to mark the text.
    if (isKey && held == FCONTROL && message.wParam == 'A' && isTextWithSelection(message.hwnd))
        return false;
    const bool isRepeated = message.lParam & kKeyWasDown;
    if (!isRepeated || found->flags & FREPEATS)
        SendMessage(window, WM_COMMAND, WPARAM(uint16_t(found->command)) | 1u << 16, 0);
    return true;
}

bool ShowTrayIcon(HWND window, uint32_t id, uint32_t message, const Raster& picture,
                  const std::u16string& tip) {
    ensureApplication();
    if (IsTrayIconShown(window, id)) { // a new one would take another place
        QSystemTrayIcon& shown = *trayIconOf(window, id)->icon;
        shown.setIcon(iconOf(picture));
        shown.setToolTip(toQt(tip));
        return true;
    }
    HideTrayIcon(window, id);
    if (!QSystemTrayIcon::isSystemTrayAvailable())
        return false;
    auto icon = std::make_unique<QSystemTrayIcon>(iconOf(picture));
    icon->setToolTip(toQt(tip));
    QObject::connect(
        icon.get(), &QSystemTrayIcon::activated, [=](QSystemTrayIcon::ActivationReason reason) {
            const uint32_t down = reason == QSystemTrayIcon::Context       ? WM_RBUTTONDOWN
                                  : reason == QSystemTrayIcon::MiddleClick ? WM_MBUTTONDOWN
                                                                           : WM_LBUTTONDOWN;
            const bool isDouble = reason == QSystemTrayIcon::DoubleClick;
            PostMessage(window, message, id, isDouble ? WM_LBUTTONDBLCLK : LPARAM(down));
            PostMessage(window, message, id, LPARAM(down + 1)); // let go
        });
    icon->show();
    trayIcons().push_back({window, id, std::move(icon)});
    return true;
}

bool IsTrayIconShown(HWND window, uint32_t id) {
    return trayIconOf(window, id) && QSystemTrayIcon::isSystemTrayAvailable();
}

bool HideTrayIcon(HWND window, uint32_t id) {
    return std::erase_if(trayIcons(), [&](const TrayIcon& each) {
               return each.window == window && each.id == id;
           }) != 0;
}
