#pragma once

#include "components/commonctrl/kovacommonctrlmanager1.h"
#include "player/media/media_flows.h"
#include "player/media/medialistwnd_dragable.h"
#include "player/media/mediatreewnd.h"
#include "ui/skin/dividewnd2.h"
#include "ui/skin/infownd1.h"
#include "ui/skin/wndtype1base2.h"

namespace MEDIAPANEL1 {

using MEDIATREEWND1::ImportKind;

class INTERFACECTRL {
public:
    virtual void DanceChanged(bool on) = 0;
    /// Just before the card editor opens, and just after it has closed.
    virtual void PatternDialog(bool closed) = 0;
    /// The user wants to hear what `GetSelection` names.
    virtual void PlayRequest() = 0;
    virtual void ImportListFile(ImportKind kind, const char16_t* path) = 0;

protected:
    ~INTERFACECTRL() = default;
};

/// The library as the user works with it: tree, list, and the buttons that change what is chosen.
class XS_MEDIAPANEL : public XS_IMAGEBASE_wndtype1base2,
                      public KOVACTRLMANAGER1::CK_KOVA,
                      private MEDIATREEWND1::INTERFACECTRL,
                      private MEDIALISTWND1::INTERFACECTRL {
public:
    enum Control {
        kNewId = 100,
        kDeleteId,
        kEditId,
        kInfoId,
        kTreeId,
        kListId,
        kDividerId,
        kDanceId,
        kCardsId
    };

    XS_MEDIAPANEL();
    ~XS_MEDIAPANEL() override { DestroyWindow(); }

    /// After the database's `BuildLibrary`, before `Create`. The owner may be null.
    void Setup(HINSTANCE instance, DATACTRL2::DataCtrlHandle& database, const CK_KOVA& robot,
               StreamHandle& stream, MEDIAPANEL1::INTERFACECTRL* owner);

    /// The divider and the tree. Load it after `Create`, and after the items.
    bool SaveState(FILEWRITER& writer) const;
    bool LoadState(FILEREADER& reader);

    void SetInfoText(const char16_t* text, COLORREF color) { info_.SetText(text, color); }
    void EnableDance(bool enable) { dance_.Enable(enable); }
    void SetDanceCheck(bool check) { dance_.SetCheck(check); }

    /// The row and its folder when the list had the focus last, else the tree's node as both;
    /// else kNoItem. `robotItem`: a motion or speech text in its own folder. Any out may be null.
    void GetSelection(int* item, int* folder, int* folder2, bool* robotItem);
    /// Asks which music to add, and offers this folder, which may be null.
    void NewFileGroups(const char16_t* startFolder);

    void OnKovaEvent(int event, int code, int value, intptr_t data, const int32_t* values,
                     const int32_t* extra) override;

private:
    using OwnerCommand = MEDIATREEWND1::OwnerCommand;

    void LoadSkin();
    void onCreate();
    void onDestroy();
    void placePanes();
    void onButton();
    void onDance();
    void onDanceKey();
    void onCards();
    void onPosted();
    void awaitFirstMusic();

    void OnSelectionChange(int controlId) override;
    void OnTreeFocus(int controlId) override;
    void OnImport(int controlId, ImportKind kind, const char16_t* path) override;
    bool IsCommandEnabled(int controlId, OwnerCommand command) override;
    void OnCommand(int controlId, OwnerCommand command) override;
    void ShowMessage(int, const char16_t* text, COLORREF color) override {
        SetInfoText(text, color);
    }
    void OnTextDrop(const char16_t* text, int folder) override;
    void OnListChange(int controlId) override;
    void OnItemDoubleClick(int controlId) override { OnCommand(controlId, OwnerCommand::Play); }

    int chosenItem();
    void showChoice();
    bool CanPlaySelection();
    MediaFlows flows() { return {this, database_, stream_}; }
    void runNew(int folder);
    void runEdit(int id);

    MEDIAPANEL1::INTERFACECTRL* owner_ = nullptr;
    DATACTRL2::CK_DATACTRL database_;
    StreamHandle stream_;

    KOVACOMMONCTRLMANAGER1::BUTTON new_, edit_, delete_, dance_, cards_;
    INFOWND1::XS_INFOWND info_;
    XS_DIVIDEWND_dividewnd2 divider_;
    MEDIATREEWND1::XS_MEDIATREEWND tree_;
    MEDIALISTWND1::XS_MEDIALISTWND_DRAGABLE_OLE list_;

    bool isRobotReady_ = false;
    /// Until the tree gets the focus, wherever else that goes: kDeleteId asks no question, and must
    /// not take the tree's folder for a row.
    bool isListChosen_ = false;
    int accelTable_ = -1;
    uint32_t listerWatch_ = 0;
    WSTRING feedDropText_;
    int feedDropFolder_ = kNoItem;
};

} // namespace MEDIAPANEL1
