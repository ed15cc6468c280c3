// What the robot starts by itself: when it is touched, sees a card or hears a command.

#include "audio/playback/audiofile_graph.h"
#include "player/camera/subid_table.h"
#include "player/motions/motion_table.h"
#include "player/panels/soundpanel1.h"
#include "player/paths/limits.h"
#include "player/robot/posture.h"

namespace SOUNDPANEL1 {
namespace {

using Group = SENSORSWTRANS1::MAIN_TRANS::Group;

/// Head, chin, and the back from neck to tail.
constexpr int kTouchSensors[] = {6, 8, 26, 38, 39};

/// In the order of the table below.
enum Touch : int {
    kTouchAuto,
    kTouchRemote,
    kTouchPrevious,
    kTouchPlay,
    kTouchNext,
    kTouchSchedule
};

struct SENSORSW_PATTERN {
    uint8_t switches[std::size(kTouchSensors)];
    Group group;
    int holdMs;
};
constexpr SENSORSW_PATTERN kTouchPatterns[] = {
    {{1, 0, 0, 0, 0}, Group::Remote, GetSoundPanelDefault()},
    {{1, 0, 0, 1, 0}, Group::Normal, GetSoundPanelDefault()},
    {{1, 0, 1, 0, 0}, Group::Remote, 0},
    {{1, 0, 0, 1, 0}, Group::Remote, 0},
    {{1, 0, 0, 0, 1}, Group::Remote, 0},
    {{1, 1, 0, 0, 0}, Group::Remote, 0},
};

/// The robot's numbers for what it has understood.
enum Command : int {
    kSayPlayMusic = 88,
    kSayPlayDisc = 89,
    kSayPlayRadio = 90,
    kSayPlayChosen = 91,
    kSayReadSchedule = 92,
    kSayReadDiary = 519,
    kSayReadFeeds = 565,
};

const KOVAMEDIA2::FILE_MEDIA* fileOf(const KOVAMEDIA2::MEDIA* media) {
    return media ? media->as<KOVAMEDIA2::FILE_MEDIA>() : nullptr;
}

} // namespace

void XS_SOUNDPANEL::addTouchPatterns() {
    for (const SENSORSW_PATTERN& pattern : kTouchPatterns)
        touches_.AddPattern(pattern.switches, pattern.group, pattern.holdMs);
}

void XS_SOUNDPANEL::OnKovaEvent(int event, int, int value, intptr_t, const int32_t*,
                                const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
        return touches_.Start();
    case kKovaDisconnected:
        return touches_.Stop();
    case kKovaRemoteOn:
        return touches_.EnterRemote();
    case kKovaRemoteOff:
        return touches_.LeaveRemote();
    case kKovaSensorData:
        return OnSensorSwitches();
    case kKovaPatternUsed:
        return OnPatternCard(value);
    case kKovaSoundHeard:
        return OnVoiceCommand(value);
    case kKovaSoundOutPlaying:
    case kKovaSoundOutEnded:
        isSpeakerOpen_ = event == kKovaSoundOutPlaying;
        return;
    }
}

bool XS_SOUNDPANEL::isHelpless() {
    const int posture = GetPosture(*this);
    return posture == kPostureTrouble2 || posture == kPostureTrouble3;
}

// --- touches ---

void XS_SOUNDPANEL::OnSensorSwitches() {
    uint8_t switches[std::size(kTouchSensors)];
    for (size_t i = 0; i < std::size(kTouchSensors); ++i)
        switches[i] = GetJointValue(kTouchSensors[i]) != 0;
    const int touch = touches_.Match(switches);
    if (touch == SENSORSWTRANS1::MAIN_TRANS::kNone || isHelpless())
        return;
    if (touch == kTouchSchedule)
        return hub_->PlayTouch();
    PlayTouchMotion();
    switch (touch) {
    case kTouchAuto:
        RemoteEnd();
        return;
    case kTouchRemote:
        return askForControl_.Post();
    case kTouchPrevious:
        return previous();
    case kTouchPlay:
        return PlayOrStop();
    case kTouchNext:
        return next();
    }
}

void XS_SOUNDPANEL::PlayTouchMotion() {
    const MOTION_TABLE& table = GetMotionTable(kMotionTableSystem);
    uint32_t motion;
    uint8_t mw, inf;
    // One for several pats: the others would come late, and end a walk that was begun meanwhile.
    if (!IsMotionPending(kCodeTouchMotion) && TakesMotionAtOnce() &&
        table.GetEntryKeys(table.FindEntryByTitle(u"TouchSensor"), &motion, &mw, &inf))
        PlayMotion(kCodeTouchMotion, int(motion), mw, inf, 0);
}

// --- cards ---

void XS_SOUNDPANEL::OnPatternCard(int card) {
    const PLAYER_SETTINGS& settings = database_->GetPlayerSettings();
    int id = -1, item = kNoItem;
    bool isInView = false;
    if (!acceptsCards_ || !GetVprModelInfo(card, &id, &isInView) || id == -1 || !isInView ||
        !settings.optionFlag1 || isHelpless() || !SUBID_TABLE::IsOwn(card, id))
        return;
    WSTRING picture;
    if (!VprGetImage(card, id, &picture) || !database_->GetCardItem(card, &item))
        return;
    hub_->PlayPatternCard(settings.voiceCommandFlag, item, card);
    diary_->CountUsage(kUsagePlayer);
}

// --- spoken commands ---

void XS_SOUNDPANEL::OnVoiceCommand(int command) {
    const PLAYER_SETTINGS& settings = database_->GetPlayerSettings();
    const bool hearsItself = isSpeakerOpen_ && !hub_->IsIdle();
    if (!settings.postureCheck || isHelpless() || hearsItself)
        return;
    switch (command) {
    case kSayPlayMusic:
        return findMusic();
    case kSayPlayDisc:
        if (database_->GetCdDriveCount() > 0)
            playByVoice(kVoicePlayItem, readDisc());
        return;
    case kSayPlayRadio: {
        const int station = pickRandomStation();
        return playByVoice(kVoicePlayItem, station, station);
    }
    case kSayPlayChosen: {
        const PlaySelection chosen = owner_->GetPlaySelection();
        return playByVoice(kVoicePlayItem, chosen.item, chosen.firstBoundary);
    }
    case kSayReadSchedule:
        return playByVoice(kVoiceReadSchedule);
    case kSayReadFeeds:
        return playByVoice(kVoiceReadFeeds);
    case kSayReadDiary:
        return playByVoice(kVoiceReadDiary);
    }
}

void XS_SOUNDPANEL::playByVoice(VoiceAction action, int item, int boundary) {
    const Busy busy(*this);
    hub_->PlayVoiceCommand(database_->GetPlayerSettings().voiceCommandFlag, action, item, boundary);
    diary_->CountUsage(kUsagePlayer);
}

int XS_SOUNDPANEL::readDisc() {
    database_->UpdateCdDrive(0);
    return database_->GetCdDriveFolder(0);
}

int XS_SOUNDPANEL::pickRandomStation() {
    const int radio = database_->GetSpecialFolder(SpecialFolder::Radio);
    const int count = database_->GetChildCount(radio);
    return count > 0 ? database_->GetChild(radio, random_.below(count)) : kNoItem;
}

/// Whether a song can be played shows when it is opened, which takes a worker.
void XS_SOUNDPANEL::findMusic() {
    constexpr int kTries = 3;
    musicWish_ = NewWish();
    std::vector<Song> songs;
    for (int i = 0; i < kTries; ++i)
        songs.push_back(PickRandomItem());
    music_.start([songs = std::move(songs)] {
        const auto found = std::ranges::find_if(songs, [](const Song& song) {
            return song.isMeasured || (!song.path.IsEmpty() && AUDIOFILE_GRAPH().Open(song.path));
        });
        return found == songs.end() ? Song() : *found;
    });
}

void XS_SOUNDPANEL::playFoundMusic() {
    const auto song = music_.take();
    if (!song || !TakeWish(musicWish_))
        return;
    const auto* file = fileOf(database_->peekItemMedia(song->item));
    const bool isStillThere = file && file->GetPath() == song->path;
    playByVoice(kVoicePlayItem, isStillThere ? song->item : kNoItem,
                isStillThere ? song->folder : kNoItem);
}

/// Every track has the same chance, however large its folder is.
XS_SOUNDPANEL::Song XS_SOUNDPANEL::PickRandomItem() {
    std::vector<int> folders;
    int total = 0;
    for (const auto top : {SpecialFolder::Artist, SpecialFolder::Album, SpecialFolder::MyLibrary}) {
        for (const int folder : database_->GetChildren(database_->GetSpecialFolder(top))) {
            folders.push_back(folder);
            total += database_->GetChildCount(folder);
        }
    }
    if (total == 0)
        return {};
    int index = random_.below(total);
    auto folder = folders.begin();
    while (index >= database_->GetChildCount(*folder))
        index -= database_->GetChildCount(*folder++);
    const int item = database_->GetChild(*folder, index);
    const auto* file = fileOf(database_->peekItemMedia(item));
    const DurationState state = file ? file->GetDuration(nullptr) : DurationState::Failed;
    if (state != DurationState::Known && state != DurationState::NotMeasured)
        return {};
    return {item, *folder, file->GetPath(), state == DurationState::Known};
}

} // namespace SOUNDPANEL1
