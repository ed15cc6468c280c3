#pragma once

#include "player/album/album_copy.h"
#include "player/album/albumimagewnd.h"
#include "player/album/day_list_wnd.h"
#include "player/album/photolistwnd.h"
#include "ui/controls/basiccontrols.h"

namespace PHOTOWND1 {

/// The album's page of photos: choosing a day fills the strip, choosing a thumbnail shows its
/// photo.
class XS_PHOTOWND : public XS_WNDCTRL_wndctrl1,
                    PHOTOLISTWND1::INTERFACECTRL,
                    ALBUMIMAGEWND1::INTERFACECTRL {
public:
    enum Control {
        kDeleteId = 100,
        kSaveId = 101,
        kViewerId = 102,
        kDaysId = 103,
        kStripId = 104,
        kTotalId = 105,
    };

    XS_PHOTOWND();

    /// `focusChanged` hears whether the days or the strip have the arrow keys.
    void Init(HINSTANCE instance, std::function<void(bool hasFocus)> focusChanged);
    bool HasListFocus() const { return days_.HasFocus() || strip_.HasFocus(); }
    /// Reads the folder again.
    void Refresh(bool selectNewest);
    /// Of a day (yyyymmdd), as the folder is now.
    static int CountPhotos(int day);
    /// See `ALBUM_COPY::Finish`.
    void FinishCopy(bool tellsFailure);
    /// Empty while none is shown.
    WSTRING GetShownPath() const { return viewer_.GetPath(); }

private:
    void OnPhotoSelectionChanged() override;
    void OnStripFocus(bool hasFocus) override;
    void Previous() override { strip_.SelectPrev(); }
    void Next() override { strip_.SelectNext(); }

    void onCreate();
    void onSize();
    void onNotify();
    void onDaysFocus();
    void onDaysFocusLost() { focusChanged_(false); }
    void onDelete();
    void onSave();
    void onTimer();
    void deletePhoto();
    void deleteDay();
    void showDay(bool selectLast);
    void updateButtons();

    std::function<void(bool)> focusChanged_;
    ALBUM_COPY copy_;
    PhotoList album_; ///< as of the last `Refresh`
    DayListWnd days_;
    PHOTOLISTWND1::XS_PHOTOLISTWND strip_;
    ALBUMIMAGEWND1::XS_ALBUMIMAGEWND viewer_;
    XS_BUTTONWND_buttonwnd1 delete_, save_;
    XS_COLORSTATICWND_staticwnd1 total_;
};

} // namespace PHOTOWND1
