#pragma once

#include "base/wstring.h"
#include "components/commonctrl/kovacommonctrlmanager1.h"

namespace ALBUMIMAGEWND1 {

class INTERFACECTRL {
public:
    virtual void Previous() = 0;
    virtual void Next() = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// One picture as large as it fits, above two buttons.
class XS_ALBUMIMAGEWND : public XS_VIDEOWND_wndtype1base1 {
public:
    XS_ALBUMIMAGEWND();

    void Init(HINSTANCE instance, const TEXTCOLOR_graphobj1& form, COLORREF background,
              INTERFACECTRL* owner);
    /// What is said while there is no picture.
    void SetEmptyText(const char16_t* text);

    /// A file that is no picture clears it.
    void Show(const char16_t* path);
    void Clear();
    /// Empty while no picture is shown.
    WSTRING GetPath() const { return picture_.empty() ? WSTRING() : path_; }

    void EnablePrev(bool enable) { previous_.Enable(enable); }
    void EnableNext(bool enable) { next_.Enable(enable); }

private:
    void onCreate();
    void onSize();
    void onPrevious() { owner_->Previous(); }
    void onNext() { owner_->Next(); }
    void refresh();

    INTERFACECTRL* owner_ = nullptr;
    TEXTCOLOR_graphobj1 form_;
    COLORREF background_ = 0;
    WSTRING emptyText_, path_;
    ui::Image picture_;
    KOVACOMMONCTRLMANAGER1::BUTTON previous_, next_;
};

} // namespace ALBUMIMAGEWND1
