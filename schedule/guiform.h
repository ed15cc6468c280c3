#pragma once

#include "platform/modules/resource_module.h"
#include "platform/window/controls.h"

#include <map>

class IKovaButtonCtrl1;

/// Makes a window with all its controls from a binary template (resources/schedule/make_form.py
/// describes it), and keeps the picture lists and image buttons that they need. It has to outlive
/// the window.
class CGUIForm {
public:
    struct Style {
        uint32_t window = 0, extended = 0;
        uint32_t alignment = 0; ///< kAlign...
        std::u16string name;    ///< for screen readers
        bool operator==(const Style&) const = default;
    };

    CGUIForm() = default;
    ~CGUIForm();
    CGUIForm(const CGUIForm&) = delete;
    CGUIForm& operator=(const CGUIForm&) = delete;

    /// 0 when the template is missing or damaged. A control that cannot be made is left out.
    HWND CreateFromTemplate(HWND parent, const platform::ResourceModule* module, int id);

    /// From "face,size,styles". The size is the height of a whole line.
    static HFONT GetFont(std::u16string_view text);
    /// From "ws:tabstop border; wxs:staticedge; align:hacenter vacenter; name:Month".
    static Style parseStyle(std::u16string_view text);
    /// One list for each descriptor; 0 when that is missing.
    HIMAGELIST GetImageList(const platform::ResourceModule* module, int pictureInfo);

private:
    struct Record;

    HWND createControl(HWND parent, const platform::ResourceModule* module, const Record& record,
                       uint32_t exStyle = 0);
    void createButton(HWND form, const platform::ResourceModule* module, const Record& record);

    std::vector<IKovaButtonCtrl1*> buttons_; ///< each with one reference
    std::map<int, HIMAGELIST> imageLists_;
};
