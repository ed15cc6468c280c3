#pragma once

#include "base/handle.h"
#include "player/album/album_copy.h"
#include "player/album/day_list_wnd.h"
#include "player/album/imagereadctrl.h"
#include "player/album/movie_row.h"
#include "ui/controls/basiccontrols.h"

namespace DATACTRL2 {
class XS_DATACTRL;
}

namespace MOVIEWND1 {

class INTERFACECTRL {
public:
    /// While a list has the focus, the arrow keys are its own and must not drive the robot.
    virtual void ListFocusChanged(bool hasFocus) = 0;
    /// At the page of recordings; returns when they are closed.
    virtual void OpenSettings() = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// The album's page of recordings. While it shows, it looks for new films every few seconds. They
/// may lie on a drive that is out of reach, so workers do all that touches them.
class XS_MOVIEWND : public XS_WNDCTRL_wndctrl1, INTERFACECTRL_listviewwnd1 {
public:
    enum Control {
        kMoviesId = 100,
        kDaysId = 101,
        kDeleteId = 102,
        kSaveId = 103,
        kPlayId = 104,
        kSettingsId = 105,
        kTotalId = 106,
    };

    XS_MOVIEWND();
    ~XS_MOVIEWND() override;

    void Init(HINSTANCE instance, HANDLE_handle2<DATACTRL2::XS_DATACTRL>& database,
              INTERFACECTRL* owner);
    /// What the owner has chosen in a window that he uses stays chosen.
    void Refresh(bool selectNewest);
    /// See `ALBUM_COPY::Finish`.
    void FinishCopy(bool tellsFailure);
    bool HasListFocus() const { return list_.HasFocus() || days_.HasFocus(); }
    /// Of the selected day, as shown.
    const std::vector<MovieRow>& GetRows() const { return rows_; }

private:
    void OnListFocus(int, uint8_t hasFocus) override { owner_->ListFocusChanged(hasFocus); }

    struct Listing {
        WSTRING recordings;
        std::vector<int> days;
        std::vector<MovieRow> films; ///< of the selected day
    };

    static Listing readDisk(const WSTRING& recordings, int day, bool isNewest);
    void takeListing();
    void takeCopy();

    WSTRING dayFolder() const;
    std::optional<MovieFile> selectedFile() const;
    void showFilms(std::vector<MovieRow> films);
    void showRows(std::vector<MovieRow> rows);
    void select(int row);
    void leaveOut(const MovieFile& file);
    void takeThumbnail();
    bool isInUse() const;
    void updateButtons();

    void onCreate();
    void onSize();
    void onTimer();
    void onNotify();
    void onMeasure();
    void onDraw();
    void onDaysFocus() { select(kNoRow); }
    void onPlay();
    void onUserMessage();
    void onDelete();
    void onSave();
    void onSettings();

    INTERFACECTRL* owner_ = nullptr;
    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    Errand<Listing> listing_;
    WSTRING listedFolder_; ///< that it reads
    bool isAskedAgain_ = false, wantsNewest_ = false;
    Errands tasks_;      ///< opening and deleting
    STRINGLIST deleted_; ///< films that a listing may still find, until the tasks are done
    ALBUM_COPY copy_;
    bool isShown_ = false;

    WSTRING recordings_; ///< the folder of the days that are shown
    std::vector<MovieRow> rows_;
    bool isDescending_ = false;
    int lastKey_ = 0;
    std::optional<IMAGEREADCTRL1::IMAGEREADCTRL> reader_; ///< from the window on, for its scale

    DayListWnd days_;
    XS_LISTVIEWWND_listviewwnd1 list_;
    XS_BUTTONWND_buttonwnd1 play_, delete_, save_, settings_;
    XS_COLORSTATICWND_staticwnd1 total_;
};

} // namespace MOVIEWND1
