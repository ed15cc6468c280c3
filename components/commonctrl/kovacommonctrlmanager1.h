#pragma once
// What the skinned windows of the main program are made of: their pictures, and image buttons
// through the plug-in `KovaCommonCtrl`.

#include "base/wstring.h"
#include "ui/skin/imagebutton.h"

class IKovaButtonCtrl1;
namespace platform {
class ResourceModule;
}

/// Before the first button is made. True at once when the plug-in is there already.
bool LoadKovaCommonCtrl(const char16_t* path);

/// A picture of the language module by its key ("BASE_INFOPANEL1"); empty when there is none.
ui::Image LoadSkinImage(const char16_t* key);
/// The key of one of several pictures: the number takes the place of "%d".
WSTRING SkinKey(const char16_t* pattern, int number);

namespace KOVACOMMONCTRLMANAGER1 {

/// One button of the plug-in; `kovabutton.h` says what the operations do. Without the plug-in they
/// do nothing.
class BUTTON {
public:
    /// How a sheet is cut, and whether the button takes the shape of its picture.
    enum class Sheet {
        Plain,           ///< one column
        Shaped,          ///< one column
        TwoColumns,      ///< the second for the disabled button
        TwoColumnsShaped ///< likewise
    };

    BUTTON();
    ~BUTTON();
    BUTTON(const BUTTON&) = delete;
    BUTTON& operator=(const BUTTON&) = delete;

    bool LoadResourceImage(const platform::ResourceModule* module, int toggle, const char16_t* type,
                           const char16_t* name, int region);
    bool LoadFileImage(int toggle, const char16_t* path, int region);
    /// A sheet of the language module by its key.
    bool LoadSkin(const char16_t* key, Sheet sheet = Sheet::Plain);

    bool Create(const WndParent& parent, ImageButtonKind type, const char16_t* toolTip, int x,
                int y, int controlId);
    void Destroy();
    RECT GetRect() const; ///< on the screen
    bool Move(int x, int y);

    void Enable(bool enable);
    bool IsEnabled() const { return isEnabled_; } ///< as last set here
    bool GetCheck() const;
    /// The parent hears nothing of it.
    void SetCheck(bool check);

private:
    IKovaButtonCtrl1* button_ = nullptr;
    bool isEnabled_ = false;
    HWND parent_ = 0;
    int controlId_ = 0;
};

} // namespace KOVACOMMONCTRLMANAGER1
