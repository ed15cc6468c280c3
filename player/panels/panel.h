#pragma once
// What the panels of the main window have in common.

#include "base/program.h"
#include "components/commonctrl/kovacommonctrlmanager1.h"
#include "platform/window/menus.h"
#include "player/camera/audioinctrl.h"
#include "player/camera/videoplayctrl.h"
#include "player/diary/diaryctrl.h"
#include "player/library/datactrl.h"
#include "player/play/play_services.h"
#include "player/play/reports.h"
#include "player/sound/streamctrl.h"

#include <initializer_list>

namespace ALBUMWND1 {
class XS_ALBUMWND;
}
namespace PLAYCTRLTRANS2 {
class PLAYCTRL_TRANS;
}
using HubHandle = HANDLE_handle2<PLAYCTRLTRANS2::PLAYCTRL_TRANS>;

/// What the main window shares with its panels. Every handle holds its object, and the record
/// outlives the panels.
struct PanelServices {
    const KOVACTRLMANAGER1::CK_KOVA& robot; ///< to attach to
    ALBUMWND1::XS_ALBUMWND& album;
    DATACTRL2::DataCtrlHandle database = {};
    StreamHandle stream = {};
    AudioInHandle audioIn = {};
    RecorderHandle recorder = {};
    DiaryHandle diary = {};
};

constexpr uint32_t kShownChild = WS_CHILD | WS_VISIBLE;
constexpr char16_t kMessageCaption[] = u"message";

// Of the information lines.
constexpr COLORREF kNoteColor = RGB(100, 100, 100), kFailureColor = RGB(255, 50, 50);

/// Where a panel's status texts go; in the end, to the information line of the main window.
class StatusListener {
public:
    /// `kind` is a NoticeKind.
    virtual void ReportMessage(int kind, const char16_t* text) = 0;

    void note(int textId) { ReportMessage(kNoticeNote, GetMessageText(textId)); }
    void failure(int textId) { ReportMessage(kNoticeFailure, GetMessageText(textId)); }

protected:
    ~StatusListener() = default;
};

enum class PhotoResult {
    Taken,
    UnderWay,
    DayIsFull,
    Failed,   ///< no picture has come
    NotSaved, ///< it has, but the disk has not taken it
};

void ShowInformation(const WndParent& owner, const char16_t* text);

/// Keys that send commands to a window, whichever window has the focus, while this object lives.
class CommandKeys {
public:
    struct Key {
        uint8_t modifiers; ///< FCONTROL, FALT, FREPEATS or 0
        int key;
        int command;
    };

    CommandKeys() = default;
    CommandKeys(const CommandKeys&) = delete;
    ~CommandKeys();
    /// In the place of earlier ones.
    void set(HWND window, std::initializer_list<Key> keys);

private:
    int table_ = -1;
};

constexpr int FunctionKey(int number) {
    return VK_F1 + number - 1;
}

/// A window as large as its picture.
class SkinPanel : public XS_IMAGEBASE_wndtype1base2 {
protected:
    SkinPanel() { AddCallback(WM_CREATE, &SkinPanel::showGround); }

    bool loadGround(const char16_t* key);
    /// Of the WM_COMMAND that is being handled.
    int commandId() const { return LOWORD(GetWParam()); }
    /// Image buttons take no focus, so a text box would keep the arrow keys after a click here.
    void takeFocusOnClicks();

private:
    void showGround();
    void takeFocus() { SetFocus(); }
};

/// Hands a picture of the language module to `use`; false when there is none.
template <class Use>
bool WithSkinImage(const char16_t* key, Use use) {
    const ui::Image image = LoadSkinImage(key);
    if (!image.empty())
        use(image.ref());
    return !image.empty();
}

namespace IMAGEVALUESIMPLEWND2 {
class XS_IMAGEVALUEWND;
}
/// Groove, knob and held knob.
bool LoadSliderSkin(IMAGEVALUESIMPLEWND2::XS_IMAGEVALUEWND& slider,
                    std::initializer_list<const char16_t*> keys);
