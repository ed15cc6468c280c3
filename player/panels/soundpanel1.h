#pragma once

#include "base/errand.h"
#include "base/random.h"
#include "player/feeds/rssaskwnd1.h"
#include "player/panels/panel.h"
#include "player/play/playctrltrans.h"
#include "player/play/reactions/sensorswtrans.h"
#include "ui/core/postmessagewnd1.h"
#include "ui/skin/imagevaluesimplewnd2.h"
#include "ui/skin/infownd1.h"

#include <array>

/// What the owner has chosen in the library, as `PLAYCTRL_TRANS::PlaySequence` takes it.
struct PlaySelection {
    int item = kNoItem, firstBoundary = kNoItem, secondBoundary = kNoItem;
    bool isSingle = false;
};

namespace SOUNDPANEL1 {

class INTERFACECTRL : public virtual StatusListener {
public:
    virtual PlaySelection GetPlaySelection() = 0;
    virtual void OnDanceEnded() = 0;
    /// The robot's touch switches ask for it. Never from within a robot event.
    virtual bool StartRemoteControl() = 0;
    virtual void OnItemFailed(const KOVAMEDIA2::MEDIA& item) = 0;
    /// The file of a voice recording could not be written to its end. From within any request.
    virtual void OnRecordingFailed() = 0;
    /// Whether anything plays.
    virtual void OnActivity(bool isActive) = 0;
};

/// The player. It owns the hub and steps it, and turns buttons, keys and what the robot feels, sees
/// and hears into its requests (`soundpanel1_robot.cpp` has the robot's share).
class XS_SOUNDPANEL : public SkinPanel,
                      private KOVACTRLMANAGER1::CK_KOVA,
                      private PLAYCTRLTRANS2::INTERFACECTRL,
                      private RSSASKWND1::INTERFACECTRL {
public:
    XS_SOUNDPANEL();
    void Register(HINSTANCE instance, PanelServices& services, SOUNDPANEL1::INTERFACECTRL* owner);

    /// What is chosen in the library.
    void Play();
    void PlayOrStop();
    void PlayItem(int item);
    void PlayFiles(const STRINGLIST& paths) { hub_->PlayFileList(paths); }
    void PlaySchedule() { hub_->StartSchedule(); }
    void ForgetLostControl() { hub_->ForgetLostControl(); }
    void SetDanceEnabled(bool on) { hub_->SetDance(on); }
    /// Of what the owner has asked for now, and may have to wait for.
    int NewWish() { return ++lastWish_; }
    /// Before it is played. False when he has had something that he asked for later, be it silence.
    bool TakeWish(int wish);
    /// Off while cards are being taught.
    void SetAcceptCards(bool on) { acceptsCards_ = on; }
    HubHandle GetPlayCtrl() const { return hub_; }
    /// On the screen; the question of a feed stands in its middle.
    void SetAskWindowRect(const RECT& area) { ask_.SetRect(area); }

private:
    enum Button : int { kPrevious, kStop, kNext, kRecord, kRepeat, kButtonCount };

    /// While one exists the timer leaves the hub alone.
    class Busy {
    public:
        explicit Busy(XS_SOUNDPANEL& panel) : depth_(panel.busyDepth_) { ++depth_; }
        ~Busy() { --depth_; }

    private:
        int& depth_;
    };

    bool LoadSkin();
    void OnCreate();
    void UpdateDisplay();
    void stop();
    void previous();
    void next();
    void takeSkipAsWish();
    void seek() { hub_->Seek(seekBar_.GetValue()); }
    void onRepeat() { hub_->SetLoop(buttons_[kRepeat].GetCheck()); }
    void OnRecord();

    void OnDanceEnd() override { owner_->OnDanceEnded(); }
    void OnPlayStarted() override {}
    void OnPlayEnded() override {}
    void OnRecorded(const char16_t* path) override;
    void OnItemFailed(const MediaHandle& media) override;
    void OnBusy() override { owner_->OnActivity(true); }
    void OnIdle() override { owner_->OnActivity(false); }
    void OnNotice(int kind, const char16_t* text) override { owner_->ReportMessage(kind, text); }
    void OnFeedQuestion(bool show, const char16_t* text) override;
    void OnAnswer(bool yes) override { hub_->AnswerFeedQuestion(yes); }

    static constexpr int kCodeTouchMotion = 101;

    void addTouchPatterns();
    void OnKovaEvent(int event, int code, int value, intptr_t, const int32_t*,
                     const int32_t*) override;
    void OnSensorSwitches();
    void PlayTouchMotion();
    void OnPatternCard(int card);
    void OnVoiceCommand(int command);
    bool isHelpless();
    struct Song {
        int item = kNoItem, folder = kNoItem;
        WSTRING path;
        bool isMeasured = false; ///< so it can be played
    };
    /// Empty when there is none.
    Song PickRandomItem();
    void findMusic();
    void playFoundMusic();
    void playByVoice(VoiceAction action, int item = kNoItem, int boundary = kNoItem);
    int pickRandomStation();
    int readDisc();

    SOUNDPANEL1::INTERFACECTRL* owner_ = nullptr;
    DATACTRL2::DataCtrlHandle database_;
    StreamHandle stream_;
    DiaryHandle diary_;
    INFOWND1::XS_INFOWND title_;
    IMAGEVALUESIMPLEWND2::XS_IMAGEVALUEWND seekBar_;
    XS_IMAGEBUTTON_imagebutton2 playButton_;
    std::array<KOVACOMMONCTRLMANAGER1::BUTTON, kButtonCount> buttons_;
    RSSASKWND1::XS_RSSASKWND ask_;
    XS_POSTMESSAGEWND_postmessagewnd1 askForControl_;
    CommandKeys keys_;
    SENSORSWTRANS1::MAIN_TRANS touches_;
    RandomDraw random_;
    int lastWish_ = 0, takenWish_ = 0;
    Errand<Song> music_; ///< looks for one that can be played
    int musicWish_ = 0;
    int busyDepth_ = 0;
    bool isAskingForFile_ = false; ///< the record button stays down meanwhile
    bool acceptsCards_ = true, isSpeakerOpen_ = false;
    HubHandle hub_;
};

} // namespace SOUNDPANEL1
