#include "player/play/filetrans.h"

#include "player/library/datactrl.h"
#include "player/paths/limits.h"
#include "player/play/play_texts.h"
#include "player/radio/download_media_path.h"
#include "player/sound/sound_opener.h"
#include "player/sound/streamctrl.h"

namespace FILETRANS2 {

using namespace KOVAMEDIA2;
using STREAMCTRL1::RobotSound;
using STREAMCTRL1::STREAMCTRL;

MediaHandle MakeFileItem(const WSTRING& path) {
    FILE_MEDIA file;
    file.SetTitle(path.GetFileName().RemoveExtension());
    file.SetPath(path);
    return file.Clone();
}

FILE_TRANS::FILE_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, OPENING, &FILE_TRANS::open},
                            {OPENING, EV_STEP, OPENING, &FILE_TRANS::awaitWorkers},
                            {OPENING, EV_STOP, IDLE, &FILE_TRANS::dropWorkers},
                            {OPENING, EV_OPENED, PLAYING, &FILE_TRANS::started},
                            {PLAYING, EV_STEP, PLAYING, &FILE_TRANS::awaitEnd},
                            {PLAYING, EV_START, OPENING, &FILE_TRANS::reopen},
                            {PLAYING, EV_STOP, IDLE, &FILE_TRANS::endSound},
                            {PLAYING, EV_ENDED, IDLE, &FILE_TRANS::endSound},
                        }) {}

FILE_TRANS::~FILE_TRANS() = default;

void FILE_TRANS::Init(const PlayServices& services, INTERFACECTRL* owner) {
    services_ = services;
    owner_ = owner;
    robot_.Attach(*services.robot);
}

WSTRING FILE_TRANS::GetTitle() const {
    if (opener_)
        return GetMessageText(kTextOpeningSound);
    return IsIdle() ? kNoTitle : media_->GetTitle();
}

// --- opening -------------------------------------------------------------------------------------

void FILE_TRANS::open() {
    media_ = eventData();
    page_ = {};
    if (const auto* file = media_->as<FILE_MEDIA>())
        openAddress(file->GetPath(), 1);
    else if (const auto* station = media_->as<RADIO_MEDIA>())
        openStation(*station);
    else if (const auto* track = media_->as<CD_MEDIA>())
        openTrack(*track);
    else
        endOpening(false);
}

void FILE_TRANS::openStation(const RADIO_MEDIA& station) {
    WSTRING stream, playlist;
    INT_LIST entryNumbers;
    station.GetInfo(&stream, nullptr, nullptr, nullptr, &page_, &playlist, &entryNumbers);
    resolver_.reset(new DOWNLOADASX1::DOWNLOAD_MEDIA_PATH);
    // A station from the data file no longer knows its playlist. Its own address takes the same
    // way, so that it is checked like any other.
    const bool hasStarted = playlist.IsEmpty() ? resolver_->Start(stream, {})
                                               : resolver_->Start(playlist, entryNumbers);
    if (!hasStarted)
        endOpening(false);
}

void FILE_TRANS::openTrack(const CD_MEDIA& track) {
    int32_t driveNumber = -1, number = -1;
    track.GetTrack(&driveNumber, &number);
    CD_DRIVE_INFO drive;
    if (number < 0 || !services_.database->GetCdTrackInfo(driveNumber, &drive))
        return endOpening(false);
    opener_.reset(
        new SoundOpener([=](SOUND_GRAPH& graph) { return graph.OpenCd(drive, number, 1); }));
}

void FILE_TRANS::openAddress(const WSTRING& address, float gain) {
    opener_.reset(
        new SoundOpener([=](SOUND_GRAPH& graph) { return graph.OpenFile(address, gain); }));
}

void FILE_TRANS::awaitWorkers() {
    bool hasFailed = false;
    if (resolver_ && resolver_->IsDone(&hasFailed)) {
        if (hasFailed)
            return endOpening(false);
        openAddress(resolver_->GetResult(), GetFileOpenFactor());
        resolver_.reset();
    } else if (opener_ && opener_->IsDone()) {
        startOpenedSound();
    }
}

void FILE_TRANS::startOpenedSound() {
    const bool isTrack = media_->GetKind() == MediaKind::Cd;
    const bool isPlaying = services_.stream->StartGraph(
        opener_->Take(), isTrack ? RobotSound::Keep : RobotSound::Cancel);
    if (isPlaying && !page_.IsEmpty() && std::ranges::count(openedPages_, page_) == 0) {
        openedPages_.push_back(page_);
        services_.openPage(page_);
    }
    endOpening(isPlaying);
}

void FILE_TRANS::endOpening(bool isPlaying) {
    dropWorkers();
    // Before the report, so that an item that the owner starts from within it finds us idle.
    post(EV_OPENED);
    if (isPlaying)
        return;
    post(EV_ENDED);
    const MediaKind kind = media_->GetKind();
    if (owner_ && (kind == MediaKind::File || kind == MediaKind::Radio))
        owner_->OnItemFailed(media_);
}

void FILE_TRANS::dropWorkers() {
    resolver_.reset();
    opener_.reset();
}

// --- playing -------------------------------------------------------------------------------------

void FILE_TRANS::started() {
    if (media_->GetKind() == MediaKind::Radio)
        robot_.SetObjectMode0(false);
}

void FILE_TRANS::awaitEnd() {
    postIf(services_.stream->GetSoundState(), EV_ENDED);
}

void FILE_TRANS::reopen() {
    endSound();
    open();
}

void FILE_TRANS::endSound() {
    robot_.SetObjectMode0(true);
    services_.stream->StopSound(RobotSound::Cancel);
}

} // namespace FILETRANS2
