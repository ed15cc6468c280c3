#pragma once

#include "player/album/imagereadctrl.h"
#include "player/album/photo_folder.h"
#include "ui/skin/wndtype1base2.h"

namespace PHOTOLISTWND1 {

class INTERFACECTRL {
public:
    virtual void OnPhotoSelectionChanged() = 0;
    virtual void OnStripFocus(bool hasFocus) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// A strip with the thumbnails of one day's photos and their times.
class XS_PHOTOLISTWND : public XS_VIDEOWND_wndtype1base1 {
public:
    XS_PHOTOLISTWND();

    void Init(HINSTANCE instance, const TEXTCOLOR_graphobj1& form, COLORREF background,
              INTERFACECTRL* owner);

    /// The selected photo stays selected while it is among them, else the first one is.
    void SetPhotos(PhotoList photos, bool selectLast);
    const PhotoList& GetPhotos() const { return photos_; }
    /// Empty without a selection.
    WSTRING GetSelectedPath() const;

    /// From taking the focus until its owner says otherwise: commands mean the photo, not the day.
    void SetActive(bool isActive);
    bool IsActive() const { return isActive_; }

    bool CanSelectPrev() const { return selection_ > 0; }
    bool CanSelectNext() const { return selection_ >= 0 && selection_ + 1 < count(); }
    void SelectPrev() { select(selection_ - 1); }
    void SelectNext() { select(selection_ + 1); }

private:
    int count() const { return int(photos_.size()); }
    int clientWidth() const;
    void select(int index);
    void scrollTo(int position);
    void refresh();
    void drawPhoto(int index);

    void onCreate();
    void onSize() { scrollTo(scroll_); }
    void onTimer();
    void onScroll();
    void onClick();
    void onKey();
    void onFocus();
    void onFocusLost();
    void onAskedForKeys();

    INTERFACECTRL* owner_ = nullptr;
    TEXTCOLOR_graphobj1 form_;
    COLORREF background_ = 0;
    PhotoList photos_;
    std::vector<std::optional<ui::Image>> thumbnails_; ///< none while it waits, empty for a failure
    int selection_ = -1, scroll_ = 0;
    bool isActive_ = false;
    std::optional<IMAGEREADCTRL1::IMAGEREADCTRL> reader_; ///< from the window on, for its scale
};

} // namespace PHOTOLISTWND1
