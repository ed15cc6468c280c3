#pragma once

#include "player/diary/diary_texts.h"
#include "player/diary/diaryctrl.h"
#include "ui/skin/imagebutton.h"

namespace DIARYSTATUSWND1 {

/// The small window over the main window that counts the days while the diary is fetched. It comes
/// and goes by itself; when the robot does not let us in, it stays and says so.
class XS_DIARYSTATUSWND : public XS_IMAGEBASE_wndtype1base2 {
public:
    XS_DIARYSTATUSWND();
    ~XS_DIARYSTATUSWND() override;

    void Init(HINSTANCE instance, const DiaryHandle& diary);
    void SetParent(const WndParent& parent) { parent_ = parent; }
    /// Of the main window, on the screen; whenever that moves.
    void SetOwnerRect(const RECT& rect);

    /// What it says: the title of a message, if there is one, and the text.
    const WSTRING& title() const { return title_; }
    const WSTRING& text() const { return text_; }

private:
    void OnDiaryNotice(int notice, int a, int b);
    void showProgress(int count, int total);
    void showMessage(DiaryText title, DiaryText text);
    void takeSkin();
    void CreateIfNeeded();
    /// Hides it while the main window is put away, or has a dialog open, which it would cover.
    void followOwner();
    POINT placeFor(SIZE size) const;
    void OnCreate();
    void draw();

    WndRefTo<XS_IMAGEBUTTON_imagebutton2> closeButton_;
    DiaryHandle diary_;
    int listenerSlot_ = -1;
    WndParent parent_;
    RECT ownerRect_{};
    ui::Image progressSkin_, messageSkin_;
    TEXTCOLOR_graphobj1 progressForm_, messageForm_;
    WSTRING title_, text_;
};

} // namespace DIARYSTATUSWND1
