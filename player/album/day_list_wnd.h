#pragma once

#include "ui/controls/listviewwnd1.h"

/// The days for which a page of the album has something. A click on the title turns them round.
class DayListWnd : public XS_LISTVIEWWND_listviewwnd1 {
public:
    static constexpr int kNoDay = -1;

    /// `titleText` is the number of a text.
    void Create(XS_WNDBASE_wndbase2& page, int id, int titleText, const FONTOBJ_fontsys1& font);

    /// In any order. The selected day stays selected while it is among them.
    void SetDays(std::vector<int> days);
    int GetSelectedDay() const;
    void SelectNewest();

    /// The page hands on each WM_NOTIFY of this list. True when the user has changed the selection:
    /// what is done through this class does not count.
    bool OnNotify(const NMHDR& notice);

private:
    void select(int day);
    void fill();

    std::vector<int> days_; ///< as shown
    bool isDescending_ = false, isChanging_ = false;
};
