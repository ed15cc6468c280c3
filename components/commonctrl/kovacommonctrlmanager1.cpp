#include "components/commonctrl/kovacommonctrlmanager1.h"

#include "base/dll.h"
#include "base/program.h"
#include "components/commonctrl/kovabutton.h"
#include "platform/text/unicode.h"
#include "ui/graphics/imageframes.h"

namespace KOVACOMMONCTRLMANAGER1 {
namespace {

constexpr char16_t kSkinType[] = u"PSD";

class DLLCONTROL : public XS_DLL_dllcontrol1 {
public:
    bool LoadAndBind(const char16_t* path) {
        if (Load(path))
            create_ = GetProc<decltype(create_)>(u"CreateKovaButton");
        if (!create_)
            Unload();
        return IsLoaded();
    }
    IKovaButtonCtrl1* CreateButton() const { return create_ ? create_() : nullptr; }

private:
    IKovaButtonCtrl1* (*create_)() = nullptr;
};

DLLCONTROL component;

std::string narrow(const char16_t* text) {
    return platform::toUtf8(text ? text : u"");
}

} // namespace

BUTTON::BUTTON() : button_(component.CreateButton()) {}

BUTTON::~BUTTON() {
    if (button_)
        button_->Release();
}

bool BUTTON::LoadResourceImage(const platform::ResourceModule* module, int toggle,
                               const char16_t* type, const char16_t* name, int region) {
    return button_ && button_->LoadResourceImage(module, toggle, narrow(type).c_str(),
                                                 narrow(name).c_str(), region);
}

bool BUTTON::LoadFileImage(int toggle, const char16_t* path, int region) {
    return button_ && button_->LoadFileImage(toggle, narrow(path).c_str(), region);
}

bool BUTTON::LoadSkin(const char16_t* key, Sheet sheet) {
    return LoadResourceImage(
        GetLanguageModule(), sheet == Sheet::TwoColumns || sheet == Sheet::TwoColumnsShaped,
        kSkinType, key, sheet == Sheet::Shaped || sheet == Sheet::TwoColumnsShaped);
}

bool BUTTON::Create(const WndParent& parent, ImageButtonKind type, const char16_t* toolTip, int x,
                    int y, int controlId) {
    if (!button_ || !button_->Create(parent.handle(), int(type),
                                     toolTip ? narrow(toolTip).c_str() : nullptr, x, y, controlId))
        return false;
    parent_ = parent.handle();
    controlId_ = controlId;
    isEnabled_ = true;
    return true;
}

void BUTTON::Destroy() {
    if (button_)
        button_->Destroy();
    isEnabled_ = false;
}

RECT BUTTON::GetRect() const {
    RECT place;
    if (button_)
        button_->GetRect(&place.left, &place.top, &place.right, &place.bottom);
    return place;
}

bool BUTTON::Move(int x, int y) {
    return button_ && button_->Move(x, y);
}

void BUTTON::Enable(bool enable) {
    if (button_)
        button_->Enable(enable);
    isEnabled_ = enable;
}

bool BUTTON::GetCheck() const {
    return button_ && button_->GetCheck();
}

void BUTTON::SetCheck(bool check) {
    const ui::ButtonSilence silence(parent_, controlId_);
    if (button_)
        button_->SetCheck(check);
}

} // namespace KOVACOMMONCTRLMANAGER1

bool LoadKovaCommonCtrl(const char16_t* path) {
    using KOVACOMMONCTRLMANAGER1::component;
    return component.IsLoaded() || component.LoadAndBind(path);
}

ui::Image LoadSkinImage(const char16_t* key) {
    IMAGEFRAMES frames;
    frames.LoadResource(GetLanguageModule(), KOVACOMMONCTRLMANAGER1::kSkinType, key);
    return ui::Image(frames.GetImage());
}

WSTRING SkinKey(const char16_t* pattern, int number) {
    return WSTRING(pattern).Replace(u"%d",
                                    WSTRING::ConstructFromAnsi(std::to_string(number).c_str()));
}
