// Shows every widget and control, live.
//
//     gallery [--japanese] [--pictures FOLDER]
//
// With a folder it saves a picture of each page, and of what the pages open, and ends.
#include "gallery/page.h"

#include "platform/core/display.h"
#include "platform/files/files.h"
#include "platform/window/drawing/popup_picture.h"
#include "ui/core/timerwnd1.h"
#include "ui/skin/imagebutton.h"
#include "ui/window/mainloop1.h"

#include <cstdio>
#include <cstring>
#include <utility>

namespace gallery {
namespace {

class Gallery : public XS_MAINSKINWND_wndtype1base2 {
public:
    Gallery() {
        AddCallback(WM_CREATE, &Gallery::onCreate);
        AddCallback(WM_DESTROY, &Gallery::onDestroy);
        AddCommandCallback(kClose, kButtonChecked, &Gallery::onClose);
        AddCommandCallback(kMinimize, kButtonChecked, &Gallery::onMinimize);
        AddCommandCallback(kAnyControl, kButtonChecked, &Gallery::onTab);
    }

    bool open() {
        if (!resources()) {
            std::fprintf(stderr, "gallery: the pictures (gallery.res) are missing\n");
            return false;
        }
        SetSkinImage(picture(u"BASE").ref());
        RegisterClass(nullptr, u"GalleryMain1");
        return CreateMain(0, u"Gallery", WS_POPUP | WS_SYSMENU | WS_MINIMIZEBOX | WS_VISIBLE);
    }

    void show(int page) {
        for (size_t i = 0; i < pages_.size(); ++i) {
            pages_[i]->Show(int(i) == page);
            tabs_[i].SetCheck(int(i) == page);
        }
    }
    Page& page(int index) { return *pages_[index]; }
    int pageCount() const { return static_cast<int>(pages_.size()); }

private:
    static constexpr int kClose = 90, kMinimize = 91, kFirstTab = 100;

    void onCreate() {
        DrawBackground();
        addButton(minimize_, u"MIN_BUTTON", 738, 14, kMinimize);
        addButton(close_, u"CLOSE_BUTTON", 764, 14, kClose);
        pages_ = makePages();
        tabs_ = std::vector<XS_IMAGEBUTTON_imagebutton3>(pages_.size());
        for (size_t i = 0; i < pages_.size(); ++i) {
            tabs_[i].Register(nullptr, ImageButtonKind::StaysDown);
            tabs_[i].SetStateImage(
                picture(u"TAB" + std::u16string(1, char16_t(u'0' + i)) + u"_BUTTON").ref(), false);
            tabs_[i].SetFade(30, 5);
            tabs_[i].CreateWnd(0, WS_CHILD | WS_VISIBLE, 17, 56 + int(i) * 46, this,
                               kFirstTab + int(i));
            pages_[i]->open(this);
        }
        show(0);
        Redraw();
    }
    void addButton(XS_IMAGEBUTTON_imagebutton2& button, const char16_t* name, int x, int y,
                   int id) {
        button.RegisterClass(nullptr, ImageButtonKind::Push);
        button.SetImageSheet(picture(name).ref(), false);
        button.SetAnimation(30, 5);
        button.Create(0, WS_CHILD | WS_VISIBLE, x, y, this, id);
    }
    void onDestroy() { PostQuitMessage(0); }
    void onClose() { DestroyWindow(); }
    void onMinimize() { ShowWindow(GetHwnd(), SW_MINIMIZE); }
    void onTab() {
        const int tab = LOWORD(GetWParam()) - kFirstTab;
        if (tab >= 0 && tab < pageCount())
            show(tab);
    }

    XS_IMAGEBUTTON_imagebutton2 minimize_, close_;
    std::vector<XS_IMAGEBUTTON_imagebutton3> tabs_;
    std::vector<std::unique_ptr<Page>> pages_;
};

/// Goes through the pages and what they open, and saves each.
class Photographer {
public:
    Photographer(Gallery& gallery, std::string folder)
        : gallery_(gallery), folder_(std::move(folder)) {
        platform::createFolders(folder_);
        // A picture of the blinking battery falls into the time when it is lit.
        timer_.Register(
            nullptr, 550, [](void* self) { static_cast<Photographer*>(self)->next(); }, this, true);
        timer_.Create();
    }

private:
    /// The timer also runs while something modal is open: that is the moment for its picture.
    void next() {
        if (opened_) {
            opened_ = false;
            const platform::Raster popup = platform::grabPopup();
            const HWND top = GetActiveWindow();
            if (!popup.empty()) {
                SavePicture(popup, folder_ + "/" + name_ + ".png");
                platform::closePopup();
            } else {
                save(name_, top ? top : gallery_.GetHwnd());
                if (top && top != gallery_.GetHwnd())
                    PostMessage(top, WM_CLOSE, 0, 0);
            }
            return;
        }
        if (page_ == gallery_.pageCount()) {
            timer_.DestroyWindow();
            gallery_.DestroyWindow();
            return;
        }
        if (popup_ < 0) {
            if (!std::exchange(isShown_, true)) {
                gallery_.show(page_); // its buttons fade: the picture waits for the next tick
                return;
            }
            save("page" + std::to_string(page_), gallery_.GetHwnd());
        }
        const auto popups = gallery_.page(page_).popups();
        if (++popup_ >= int(popups.size())) {
            popup_ = -1;
            isShown_ = false;
            ++page_;
            return;
        }
        name_ = popups[popup_].first;
        opened_ = true;
        popups[popup_].second();
    }
    void save(const std::string& name, HWND window) {
        SavePicture(GrabWindow(window), folder_ + "/" + name + ".png");
    }

    Gallery& gallery_;
    std::string folder_, name_;
    XS_TIMERWND_timerwnd1 timer_;
    int page_ = 0, popup_ = -1;
    bool opened_ = false, isShown_ = false;
};

} // namespace
} // namespace gallery

int main(int argc, char** argv) {
    platform::exitWithoutDisplay("gallery");
    std::string folder;
    for (int i = 1; i < argc; ++i) {
        if (!std::strcmp(argv[i], "--japanese"))
            gallery::showJapanese();
        else if (!std::strcmp(argv[i], "--pictures") && i + 1 < argc)
            folder = argv[++i];
        else
            return std::fprintf(stderr, "usage: gallery [--japanese] [--pictures FOLDER]\n"), 2;
    }
    gallery::Gallery window;
    if (!window.open())
        return 1;
    std::unique_ptr<gallery::Photographer> photographer;
    if (!folder.empty())
        photographer = std::make_unique<gallery::Photographer>(window, folder);
    return RunMessageLoop();
}
