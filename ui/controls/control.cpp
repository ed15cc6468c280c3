#include "ui/controls/control.h"

#include "ui/graphics/imageframes.h"

namespace ui {

Control::Control() {
    AddCallback(WM_CREATE, &Control::applyFont);
}

void Control::SetFont(const FONTOBJ_fontsys1& font) {
    font_ = font;
    applyFont();
}

void Control::applyFont() {
    if (IsCreated())
        send(WM_SETFONT, reinterpret_cast<WPARAM>(font_.GetHandle()), 1);
}

IconList::~IconList() {
    if (list_)
        ImageList_Destroy(list_);
}

void IconList::create(int width, int height) {
    if (!list_)
        list_ = ImageList_Create(width, height);
}

int IconList::add(const platform::ResourceModule* module, const char16_t* name) {
    IMAGEFRAMES frames;
    if (!list_ || !frames.LoadResource(module, u"PSD", name))
        return -1;
    return ImageList_Add(list_, Image(frames.GetImage()).raster());
}

} // namespace ui
