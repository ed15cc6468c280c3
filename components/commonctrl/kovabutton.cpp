#include "components/commonctrl/kovabutton.h"

#include "base/program.h"
#include "ui/graphics/imageframes.h"
#include "ui/services/comunknown1.h"
#include "ui/skin/imagebutton.h"

#include <new>

namespace KOVABUTTON1 {
namespace {

constexpr int kFadeMs = 30, kFadeSteps = 5;
constexpr int kDisabledColumn = 1;

bool isSet(int flag) {
    return uint8_t(flag) == 1;
}

WSTRING wide(const char* text) {
    return WSTRING::ConstructFromAnsi(text ? text : "");
}

class KOVABUTTON final : public UNKNOWN_comunknown1, public IKovaButtonCtrl1 {
public:
    ~KOVABUTTON() override { Destroy(); }

    HRESULT QueryInterface(const IID& id, void** out) override {
        return UNKNOWN_comunknown1::QueryInterface(id, out);
    }
    uint32_t AddRef() override { return UNKNOWN_comunknown1::AddRef(); }
    uint32_t Release() override { return UNKNOWN_comunknown1::Release(); }
    HRESULT QueryOwnInterface(const IID& id, void** out) override {
        *out = id == IID_IKovaButtonCtrl1 ? static_cast<IKovaButtonCtrl1*>(this) : nullptr;
        return *out ? S_OK : E_NOINTERFACE;
    }

    bool LoadResourceImage(const platform::ResourceModule* module, int toggle, const char* type,
                           const char* name, int region) override {
        IMAGEFRAMES frames;
        return frames.LoadResource(module, wide(type), wide(name)) && cut(frames, toggle, region);
    }

    bool LoadFileImage(int toggle, const char* path, int region) override {
        IMAGEFRAMES frames;
        return frames.LoadFile(wide(path)) && cut(frames, toggle, region);
    }

    bool Create(HWND parent, int type, const char* toolTip, int x, int y, int controlId) override {
        if (window_->IsCreated())
            return false;
        if (!std::exchange(isRegistered_, true))
            window_->RegisterClass(GetInstanceHandle(), ImageButtonKind(type));
        window_->SetAnimation(kFadeMs, kFadeSteps);
        if (toolTip)
            window_->SetToolTipText(wide(toolTip));
        return window_->Create(0, WS_CHILD | WS_VISIBLE, x, y, parent, controlId);
    }

    void GetRect(int* left, int* top, int* right, int* bottom) override {
        RECT place;
        window_->GetWindowRect(&place);
        *left = place.left;
        *top = place.top;
        *right = place.right;
        *bottom = place.bottom;
    }

    bool Move(int x, int y) override {
        if (!window_->IsCreated())
            return false;
        SIZE size;
        window_->GetWindowSize(&size);
        window_->Move(x, y, size.cx, size.cy);
        return true;
    }

    void Enable(int enable) override { window_->Enable(isSet(enable)); }
    bool GetCheck() override { return window_->IsChecked(); }
    void SetCheck(int check) override { window_->SetCheck(isSet(check)); }
    void Destroy() override { window_->DestroyWindow(); }

private:
    bool cut(const IMAGEFRAMES& frames, int toggle, int region) {
        window_->SetVariantCount(isSet(toggle) ? 2 : 1);
        if (isSet(toggle))
            window_->SetDisabledVariant(kDisabledColumn);
        window_->SetImageSheet(frames.GetImage(), isSet(region));
        return true;
    }

    // Counted: the last release may come from within the button's own click.
    WndRefTo<XS_IMAGEBUTTON_imagebutton2> window_;
    bool isRegistered_ = false;
};

} // namespace
} // namespace KOVABUTTON1

IKovaButtonCtrl1* CreateKovaButton() {
    IKovaButtonCtrl1* const button = new (std::nothrow) KOVABUTTON1::KOVABUTTON;
    if (button)
        button->AddRef();
    return button;
}
