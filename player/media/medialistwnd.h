#pragma once

#include "player/library/datactrl.h"
#include "player/media/media_icons.h"
#include "player/media/mediatime.h"
#include "ui/controls/listviewwndex1.h"
#include "ui/services/droptgthelper1.h"

namespace MEDIALISTWND1 {

class INTERFACECTRL {
public:
    /// A row has changed, or the list got or lost the focus.
    virtual void OnListChange(int controlId) = 0;
    virtual void OnItemDoubleClick(int controlId) {}
    virtual void ShowMessage(int controlId, const char16_t* text, COLORREF color) {}

protected:
    ~INTERFACECTRL() = default;
};

/// Items of the database as rows of title, time and kind. It follows the database, marks what
/// plays, and has the times of files measured. Feeds and playlists can be reordered by a drop.
class XS_MEDIALISTWND : public XS_WNDCTRL_wndctrl1,
                        private DROP_INTERFACECTRL_listviewwnd1,
                        private COM_DROPTGTHELPER1::DROPTGTHELPER {
public:
    enum class Mode {
        Folder, ///< the children of one folder
        List,   ///< ids that the owner puts together
    };
    enum class ShowSelection { WithFocus, Always };
    enum Id { kListId = 100 };

    XS_MEDIALISTWND();
    ~XS_MEDIALISTWND() override { DestroyWindow(); }

    /// Before `Create`; ids that were given earlier stay. The owner may be null.
    void Init(HINSTANCE instance, Mode mode, INTERFACECTRL* owner,
              DATACTRL2::DataCtrlHandle& database, ShowSelection showSelection);

    int GetSelectedItem(); ///< kNoItem for none
    void ClearSelection() { list_.Select(kNoRow); }
    bool HasFocus() const { return list_.HasFocus(); }

    /// A folder of the program that holds only folders shows as empty: the tree has those.
    void SetFolder(int id);

    // With `Mode::List`. An id leaves the list when its item is removed.
    void SetItemList(const INT_LIST& ids);
    const INT_LIST& GetItemList() const { return ids_; }
    int GetListCount() const { return int(ids_.size()); }
    void AppendItem(int id);
    int GetSelectedListIndex() const; ///< kNoRow for none
    bool HasListSelection() const { return GetSelectedListIndex() != kNoRow; }
    void RemoveSelected();
    bool CanMoveUp() const { return GetSelectedListIndex() >= 1; }
    bool CanMoveDown() const;
    void MoveSelectedUp();
    void MoveSelectedDown();

protected:
    /// For the handlers of WM_NOTIFY: the row that the user begins to drag, if it may be; else
    /// kNoRow.
    int rowToDrag();

    LISTVIEWWNDEX1::XS_PLAY_LISTVIEWWND list_;

private:
    enum Timer { kMeasureTimer = 1, kDiscTimer, kScrollTimer };

    void onCreate();
    void onDestroy() { Revoke(); }
    void onSize();
    void fitTitleColumn();
    void onFocus() { list_.SetFocus(); }
    void onTimer();
    void onNotify();
    void onDrawItem();
    void reportChange();
    void reportDoubleClick();
    void OnDataChanged(int kind);

    const INT_LIST& shownItems();
    void Refresh();
    void showRow(int row, int id);
    void showTime(int row, int id);
    void UpdatePlayingMarker();
    void swapSelectedWith(int row);
    void takeMeasuredTime();
    void watchDisc();

    // medialistwnd_drop.cpp
    bool isOrderedByUser();
    bool CanReorder(int id);
    bool showDropPlace(std::optional<int> id, POINT screen);
    void endDrag();
    void reorder(std::optional<int> id, POINT screen);
    int insertIndexAt(POINT screen) const;
    int OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x, int y,
                    uint32_t* effect) override;
    int OnDragOver(uint32_t keyState, int x, int y, uint32_t* effect) override;
    int OnDragLeave() override;
    int OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keyState, int x, int y,
               uint32_t* effect) override;
    bool OnDragOver(int controlId, LPARAM record) override;
    void OnDragLeave(int controlId, LPARAM record) override { endDrag(); }
    void OnDrop(int controlId, LPARAM record) override;

    INTERFACECTRL* owner_ = nullptr;
    Mode mode_ = Mode::Folder;
    ShowSelection showSelection_ = ShowSelection::WithFocus;
    int folder_ = kNoItem;
    INT_LIST ids_;
    int fittedWidth_ = 0;

    MEDIATIME_QUEUE times_;
    int unmeasuredRows_ = 0;
    std::optional<bool> hadDisc_; ///< when the drive was last asked

    std::optional<int> draggedItem_;
    bool isScrolling_ = false;

    DATACTRL2::CK_DATACTRL database_;
};

} // namespace MEDIALISTWND1
