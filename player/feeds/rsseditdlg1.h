#pragma once

#include "player/library/feed.h"
#include "player/library/feed_record.h"
#include "player/sound/streamctrl.h"
#include "ui/controls/listviewwndex1.h"
#include "ui/services/droptgthelper1.h"
#include "ui/window/wnddlg1.h"

namespace RSSEDITDLG1 {

/// Adds a news feed or changes one. The owner can fetch it, look at its articles and listen to them
/// before saving. Call `SetData`, `DoModal` and, when that is true, `GetData`.
class XS_RSSEDITDLG : public XS_WNDDIALOG_wnddlg1, private COM_DROPTGTHELPER1::DROPTGTHELPER {
public:
    XS_RSSEDITDLG();

    /// `category` is -1 when the caller knows none.
    void SetData(StreamHandle& stream, const RSS_FEED_RECORD& record, int category,
                 const WSTRING& title);
    bool DoModal(const WndParent& parent);
    /// Each out may be null.
    void GetData(RSS_FEED_RECORD* record, int* category, WSTRING* title) const;

private:
    void onInit();
    void createList();
    void fillChoices();
    void showRecord();
    void updateEnabling();

    WSTRING address() const;
    WSTRING chosenVoice() const;
    void takeFields(RSS_FEED_RECORD& record) const;
    void takeAskCount();
    void onOk();
    void onCancel() { End(0); }
    void onDestroy();

    void onFetch();
    void onAddress();
    void showArticles(const RSS_FEED& feed);
    void onDrawItem();

    void onListen();
    STRINGLIST textsToRead() const;
    void updateListenCaption();

    // An address can be dropped on the dialog.
    int OnDragEnter(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keys, int x, int y,
                    uint32_t* effect) override;
    int OnDragOver(uint32_t keys, int x, int y, uint32_t* effect) override;
    int OnDragLeave() override;
    int OnDrop(const COMDATAOBJECT1::DATA_OBJECT& data, uint32_t keys, int x, int y,
               uint32_t* effect) override;

    RSS_FEED_RECORD record_;
    int category_ = -1;
    WSTRING title_;

    WndRefTo<LISTVIEWWNDEX1::XS_PLAY_LISTVIEWWND> list_;
    RSS_FEED feed_; ///< what is known of the one that was fetched, or that is edited
    bool isFeedShown_ = true;
    StreamHandle stream_;
    VOICE_PRESET_LIST voices_;
    bool isDragOfText_ = false;
};

} // namespace RSSEDITDLG1
