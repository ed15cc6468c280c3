#include "gallery/page.h"

#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"
#include "ui/graphics/imageframes.h"

#include <cstdlib>

namespace gallery {
namespace {
constexpr int kLine = 9000; // control number
bool isJapanese = false;
} // namespace

const platform::ResourceModule* resources() {
    static const auto* module =
        platform::ResourceModule::load(platform::shippedFolder() + "gallery.dll");
    return module;
}

ui::Image picture(const std::u16string& name) {
    IMAGEFRAMES frames;
    frames.LoadResource(resources(), u"PSD", (name + u"_GALLERY1").c_str());
    return ui::Image(frames.GetImage());
}

const char16_t* words(const char16_t* english, const char16_t* japanese) {
    return isJapanese ? japanese : english;
}
void showJapanese() {
    isJapanese = true;
    setenv("LC_ALL", "ja_JP.UTF-8", 1); // the texts of the system's own dialogs
    SetDialogLanguage("ja");
}

Page::Page(Ground ground) : ground_(ground) {
    AddCallback(WM_CREATE, &Page::onCreate);
    AddCallback(WM_NOTIFY, &Page::onNotify);
    AddCommandCallback(kAnyControl, kAnyCode, &Page::onCommand);
}

void Page::open(const WndParent& parent) {
    SetImageOnly(picture(ground_ == Ground::Dark ? u"PAGE" : u"LIGHT").ref());
    RegisterClass(nullptr, u"GalleryPage1");
    Create(0, WS_CHILD, 78, 52, parent, 0);
}

void Page::onCreate() {
    DrawBackground();
    line_.Register(nullptr, RGB(233, 238, 242), 12, nullptr);
    line_.CreateWnd(0, kChild, 24, 418, 658, 20, this, kLine);
    build();
    say(words(u"What a widget reports appears here.", u"部品からの通知がここに表示されます。"));
    Redraw();
}

void Page::caption(int x, int y, const char16_t* text) {
    TEXTCOLOR_graphobj1 form(12);
    form.SetTextColor(ground_ == Ground::Dark ? RGB(160, 174, 187) : RGB(84, 96, 108));
    GetSurface().DrawText(x, y, text, form);
}

void Page::say(const std::u16string& text) {
    line_.SetText(text.c_str(), RGB(233, 238, 242));
}

void Page::onCommand() {
    say(platform::toWide("control " + std::to_string(LOWORD(GetWParam())) + ", code " +
                         std::to_string(HIWORD(GetWParam()))));
}

void Page::onNotify() {
    const auto* header = reinterpret_cast<const NMHDR*>(GetLParam());
    if (header->code != NM_CUSTOMDRAW)
        say(platform::toWide("control " + std::to_string(header->idFrom) + ", notice " +
                             std::to_string(header->code)));
}

} // namespace gallery
