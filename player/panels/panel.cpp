#include "player/panels/panel.h"

#include "platform/window/dialogs.h"
#include "ui/skin/imagevaluesimplewnd2.h"
#include "ui/window/mainloop1.h"

void ShowInformation(const WndParent& owner, const char16_t* text) {
    MessageBox(owner.handle(), text, kMessageCaption, MB_ICONINFORMATION);
}

CommandKeys::~CommandKeys() {
    ReleaseAccelTable(table_);
}

void CommandKeys::set(HWND window, std::initializer_list<Key> keys) {
    ReleaseAccelTable(table_);
    table_ = NewAccelTable(window);
    for (const Key& key : keys)
        AddAccelKey(table_, FVIRTKEY | FNOINVERT | key.modifiers, uint16_t(key.key), key.command);
}

bool SkinPanel::loadGround(const char16_t* key) {
    return WithSkinImage(key, [&](IMAGEREF image) { SetImageOnly(image); });
}

void SkinPanel::showGround() {
    DrawBackground();
    Redraw();
}

void SkinPanel::takeFocusOnClicks() {
    AddCallback(WM_LBUTTONDOWN, &SkinPanel::takeFocus);
    AddCommandCallback(kAnyControl, kButtonChecked, &SkinPanel::takeFocus);
    AddCommandCallback(kAnyControl, kButtonUnchecked, &SkinPanel::takeFocus);
}

bool LoadSliderSkin(IMAGEVALUESIMPLEWND2::XS_IMAGEVALUEWND& slider,
                    std::initializer_list<const char16_t*> keys) {
    for (int part = 0; const char16_t* key : keys)
        if (!WithSkinImage(key, [&](IMAGEREF image) { slider.SetPartImage(part++, image); }))
            return false;
    return true;
}
