#pragma once

#include "player/album/moviewnd.h"
#include "player/album/photownd.h"

namespace ALBUMWND1 {

/// `ListFocusChanged(bool)` and `OpenSettings()`: the album hands both on from its pages.
/// For the owner a list has the focus as long as the album is the active window.
using INTERFACECTRL = MOVIEWND1::INTERFACECTRL;

/// The album: a window of its own with a page of photos and one of recordings. It is made once,
/// hidden; closing only hides it again. `Init`, then `Create`.
class XS_ALBUMWND : public XS_WNDCTRL_wndctrl1, MOVIEWND1::INTERFACECTRL {
public:
    enum Control { kPhotosId = 100, kTabsId = 101, kMoviesId = 102 };

    XS_ALBUMWND();
    ~XS_ALBUMWND() override;

    /// The owner may be null.
    void Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
              ALBUMWND1::INTERFACECTRL* owner);
    /// Where it stood the last time.
    bool Create(const WndParent& parent);

    void RefreshPhotos(bool selectNewest);
    void RefreshMovies(bool selectNewest) { movies_.Refresh(selectNewest); }
    /// Before the end of the program.
    void FinishCopies(bool tellsFailure);
    /// Of a day (yyyymmdd).
    int CountPhotos(int day) const { return photos_.CountPhotos(day); }

    const PHOTOWND1::XS_PHOTOWND& GetPhotoPage() const { return photos_; }
    const MOVIEWND1::XS_MOVIEWND& GetMoviePage() const { return movies_; }

private:
    void ListFocusChanged(bool hasFocus) override;
    void OpenSettings() override;

    void onCreate();
    void onSize();
    void onNotify();
    void onActivate() { ListFocusChanged(false); }
    void onShow();
    void takeFocusFromLists();
    void onClose() { Show(false); }
    void onLimits();
    void onDestroy();

    ALBUMWND1::INTERFACECTRL* owner_ = nullptr;
    HWND tabs_ = 0;
    bool selectsNewest_ = false; ///< of the photos, when it shows next
    PHOTOWND1::XS_PHOTOWND photos_;
    MOVIEWND1::XS_MOVIEWND movies_;
};

} // namespace ALBUMWND1
