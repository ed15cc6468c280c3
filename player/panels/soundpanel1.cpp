#include "player/panels/soundpanel1.h"

#include "base/folders.h"
#include "player/paths/limits.h"
#include "ui/services/filedialog.h"

namespace SOUNDPANEL1 {
namespace {

constexpr int kTitleId = 100, kSeekId = 101, kFirstButtonId = 102, kPlayId = 107;
constexpr int kPlayKey = 300, kStopKey = 301, kPreviousKey = 302, kNextKey = 303;
constexpr int kStepTimer = 1;
constexpr int kLookIdle = 0, kLookPlaying = 1;
constexpr int kTouchSwitchCount = 5;

constexpr int kTextFace = 151000, kTextIdle = 151001, kTextSeek = 151002, kTextFirstButton = 151003,
              kTextPlay = 151008, kTextTooManyRecordings = 151013, kTextNotRecorded = 151014;

} // namespace

XS_SOUNDPANEL::XS_SOUNDPANEL() : touches_(kTouchSwitchCount) {
    using Self = XS_SOUNDPANEL;
    hub_.EnsureCreated();
    AddCallback(WM_CREATE, &Self::OnCreate);
    AddCallback(WM_TIMER, &Self::UpdateDisplay);
    AddCommandCallback(kPlayKey, kAnyCode, &Self::Play);
    AddCommandCallback(kStopKey, kAnyCode, &Self::stop);
    AddCommandCallback(kPreviousKey, kAnyCode, &Self::previous);
    AddCommandCallback(kNextKey, kAnyCode, &Self::next);
    AddCommandCallback(kPlayId, kButtonChecked, &Self::Play);
    AddCommandCallback(kFirstButtonId + kPrevious, kButtonChecked, &Self::previous);
    AddCommandCallback(kFirstButtonId + kStop, kButtonChecked, &Self::stop);
    AddCommandCallback(kFirstButtonId + kNext, kButtonChecked, &Self::next);
    AddCommandCallback(kFirstButtonId + kRecord, kButtonChecked, &Self::OnRecord);
    AddCommandCallback(kFirstButtonId + kRepeat, kAnyCode, &Self::onRepeat);
    AddCommandCallback(kSeekId, IMAGEVALUESIMPLEWND2::kSliderReleased, &Self::seek);
    addTouchPatterns();
}

void XS_SOUNDPANEL::Register(HINSTANCE instance, PanelServices& services,
                             SOUNDPANEL1::INTERFACECTRL* owner) {
    owner_ = owner;
    database_ = services.database;
    stream_ = services.stream;
    diary_ = services.diary;
    LoadSkin();
    playButton_.SetAnimation(GetPanelTimerDefaults().intervalMs, GetPanelTimerDefaults().steps);
    playButton_.RegisterClass(instance, ImageButtonKind::Push);
    askForControl_.Register(
        instance,
        [](void* self) { static_cast<XS_SOUNDPANEL*>(self)->owner_->StartRemoteControl(); }, this);
    askForControl_.Create();
    hub_->Init(
        instance, database_, services.robot, services.stream,
        [diary = diary_](int kind) { diary->CountUsage(kind); }, this,
        [] { SetActiveWindow(XS_WNDMAIN_wndmain1::GetMainWindowHandle()); });
    Attach(services.robot);
    MarkAsAutomatic(kCodeTouchMotion);
    ask_.Create(instance, this);
    title_.Register(instance, kNoteColor, 12, GetMessageText(kTextFace));
    seekBar_.Register(instance, IMAGEVALUESIMPLEWND2::ValueRange{12, 12});
    RegisterClass(instance, u"SoundPanel1");
}

bool XS_SOUNDPANEL::LoadSkin() {
    if (!loadGround(u"BASE_SOUNDPANEL1") ||
        !LoadSliderSkin(seekBar_, {u"SEEK_BASE_SOUNDPANEL1", u"SEEK_CURSOR_SOUNDPANEL1",
                                   u"SEEK_AC_CURSOR_SOUNDPANEL1"}))
        return false;
    seekBar_.SetToolTipText(GetMessageText(kTextSeek));
    playButton_.SetVariantCount(2);
    playButton_.SetToolTipText(GetMessageText(kTextPlay));
    if (!WithSkinImage(u"PLAY_SOUNDPANEL1",
                       [&](IMAGEREF sheet) { playButton_.SetImageSheet(sheet, false); }))
        return false;
    for (int i = 0; i < kButtonCount; ++i)
        if (!buttons_[i].LoadSkin(SkinKey(u"BUTTON_%d_SOUNDPANEL1", i)))
            return false;
    return true;
}

void XS_SOUNDPANEL::OnCreate() {
    ask_.SetOwner(GetHwnd());
    ask_.CreateWnd();
    keys_.set(GetHwnd(), {{FCONTROL, 'P', kPlayKey},
                          {FCONTROL, 'S', kStopKey},
                          {FCONTROL, 'B', kPreviousKey},
                          {FCONTROL, 'F', kNextKey}});
    title_.CreateWnd(0, kShownChild, 13, 14, 130, 16, this, kTitleId);
    title_.SetText(GetMessageText(kTextIdle), kNoteColor);
    seekBar_.CreateWnd(0, kShownChild, 8, 42, this, kSeekId);

    constexpr int kRow = 78;
    for (int i = 0, x = 9; i < kButtonCount; ++i) {
        if (i == kStop) {
            SIZE size;
            playButton_.Create(0, kShownChild, x, kRow, this, kPlayId);
            playButton_.GetWindowSize(&size);
            x += size.cx;
        }
        const ImageButtonKind kind = i == kRecord   ? ImageButtonKind::StaysDown
                                     : i == kRepeat ? ImageButtonKind::Toggle
                                                    : ImageButtonKind::Push;
        buttons_[i].Create(this, kind, GetMessageText(kTextFirstButton + i), x, kRow,
                           kFirstButtonId + i);
        x += buttons_[i].GetRect().width();
    }
    SetTimer(GetHwnd(), kStepTimer, PLAYCTRLTRANS2::PLAYCTRL_TRANS::kStepMs);
}

void XS_SOUNDPANEL::UpdateDisplay() {
    title_.SetText(hub_->GetTitle(), kNoteColor);
    if (busyDepth_ > 0)
        return;
    playFoundMusic();
    hub_->Step();
    const bool isRecording = hub_->IsRecording();
    playButton_.SetState(hub_->IsIdle() || isRecording ? kLookIdle : kLookPlaying);
    if (buttons_[kRecord].GetCheck() != isRecording && !isAskingForFile_)
        buttons_[kRecord].SetCheck(isRecording);
    double position;
    const bool hasPosition = hub_->GetPosition(&position);
    seekBar_.Enable(hasPosition);
    if (hasPosition)
        seekBar_.SetValue(position);
}

void XS_SOUNDPANEL::Play() {
    const PlaySelection chosen = owner_->GetPlaySelection();
    if (chosen.item == kNoItem)
        return;
    TakeWish(NewWish());
    const Busy busy(*this);
    hub_->PlaySequence(chosen.item, chosen.firstBoundary, chosen.secondBoundary, chosen.isSingle);
    playButton_.SetState(kLookPlaying);
    diary_->CountUsage(kUsagePlayer);
}

void XS_SOUNDPANEL::stop() {
    TakeWish(NewWish());
    const Busy busy(*this);
    hub_->Stop();
}

void XS_SOUNDPANEL::previous() {
    takeSkipAsWish();
    hub_->Previous();
}

void XS_SOUNDPANEL::next() {
    takeSkipAsWish();
    hub_->Next();
}

/// While nothing plays it brings nothing, and what was asked for before may still come.
void XS_SOUNDPANEL::takeSkipAsWish() {
    if (!hub_->IsIdle())
        TakeWish(NewWish());
}

void XS_SOUNDPANEL::PlayOrStop() {
    if (hub_->IsIdle())
        Play();
    else
        stop();
}

bool XS_SOUNDPANEL::TakeWish(int wish) {
    const bool isLatest = wish >= takenWish_;
    takenWish_ = std::max(takenWish_, wish);
    return isLatest;
}

void XS_SOUNDPANEL::PlayItem(int item) {
    if (item == kNoItem)
        return;
    const Busy busy(*this);
    hub_->PlaySequence(item, item, item, false);
}

void XS_SOUNDPANEL::OnRecord() {
    const int folder = database_->GetSpecialFolder(SpecialFolder::MyVoice);
    if (database_->GetChildCount(folder) >= GetMaxVoiceItems())
        return ShowInformation(this, GetLimitText(kTextTooManyRecordings, GetMaxVoiceItems()));
    if (!hub_->IsIdle())
        return owner_->failure(kTextNotRecorded);
    WSTRING path;
    isAskingForFile_ = true; // not `Busy`: an appointment has to play meanwhile
    const bool isChosen =
        ShowFileDialog(this, &path, u"SoundPanel1", GetIniFilePath(), u"Wave file(*.wav)\0*.wav\0",
                       kFileDialogSave, nullptr, u"wav");
    isAskingForFile_ = false;
    const Busy busy(*this);
    if (!isChosen)
        return;
    TakeWish(NewWish());
    hub_->Record(path);
    if (!hub_->IsRecording()) // something that ranks higher has come meanwhile
        owner_->failure(kTextNotRecorded);
}

void XS_SOUNDPANEL::OnRecorded(const char16_t* path) {
    if (stream_->HasRecordingFailed())
        owner_->OnRecordingFailed();
    if (stream_->GetRecordingProgress() == 0) // there is no file either
        return;
    const int folder = database_->GetSpecialFolder(SpecialFolder::MyVoice);
    for (const int item : database_->GetChildren(folder)) {
        const auto* older = database_->peekItemMedia(item)->as<KOVAMEDIA2::FILE_MEDIA>();
        if (!older || older->GetPath() != path)
            continue;
        const DATACTRL2::ChangeBatch batch(*database_, kChangeItemsEdited);
        return database_->SetItemDuration(item, DurationState::NotMeasured, 0);
    }
    KOVAMEDIA2::FILE_MEDIA file;
    file.SetPath(path);
    file.SetTitle(WSTRING(path).GetFileName().RemoveExtension());
    const DATACTRL2::ChangeBatch batch(*database_, kChangeItemsAdded);
    database_->AddItem(folder, file);
}

void XS_SOUNDPANEL::OnItemFailed(const MediaHandle& media) {
    if (media)
        owner_->OnItemFailed(*media);
}

void XS_SOUNDPANEL::OnFeedQuestion(bool show, const char16_t* text) {
    if (show)
        ask_.SetText(text ? text : u"");
    ask_.Show(show);
}

} // namespace SOUNDPANEL1
