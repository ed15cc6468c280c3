#include "player/play/mediatrans.h"

#include "player/play/dancectrl.h"
#include "player/play/play_texts.h"

namespace MEDIATRANS2 {

void MEDIA_TRANS::Init(const PlayServices& services, FILETRANS2::INTERFACECTRL* fileOwner,
                       RSSTRANS1::INTERFACECTRL* feedOwner) {
    dance_ = services.dance;
    file_.Init(services, fileOwner);
    motion_.Init(services);
    feed_.Init(services, feedOwner);
    speech_.Init(services);
    recording_.Init(services);
}

void MEDIA_TRANS::Play(const MediaHandle& media, int item) {
    media_ = media->Clone();
    item_ = item;
    post(EV_START);
}

void MEDIA_TRANS::PlayFile(const char16_t* path) {
    Play(FILETRANS2::MakeFileItem(path), kNoItem);
}

void MEDIA_TRANS::Record(const char16_t* path) {
    media_ = {};
    recordingPath_ = path;
    post(EV_START);
}

void MEDIA_TRANS::SetAskedFor() {
    isAskedFor_ = true;
    file_.ForgetPages();
}

void MEDIA_TRANS::Step() {
    file_.Step();
    feed_.Step();
    motion_.Step();
    speech_.Step();
    recording_.Step();
    post(EV_STEP);
}

WSTRING MEDIA_TRANS::GetTitle() const {
    if (IsIdle())
        return kNoTitle;
    if (!media_)
        return recording_.GetTitle();
    switch (media_->GetKind()) {
    case MediaKind::Tts:
        return speech_.GetTitle();
    case MediaKind::Motion:
        return motion_.GetTitle();
    case MediaKind::Rss:
        return feed_.GetTitle();
    default:
        return file_.GetTitle();
    }
}

void MEDIA_TRANS::OnStart() {
    const bool isAskedFor = std::exchange(isAskedFor_, false);
    if (!media_)
        return recording_.Start(recordingPath_);
    switch (media_->GetKind()) {
    case MediaKind::File:
    case MediaKind::Radio:
    case MediaKind::Cd:
        return file_.Play(media_);
    case MediaKind::Tts:
        return speech_.Play(media_);
    case MediaKind::Motion:
        dance_->SetYield(false);
        hasPlayedMotion_ = true;
        return motion_.Play(media_, isAskedFor);
    case MediaKind::Rss:
        return feed_.Play(media_, item_);
    default:
        return;
    }
}

void MEDIA_TRANS::OnStep() {
    postIf(file_.IsIdle() && motion_.IsIdle() && speech_.IsIdle() && recording_.IsIdle() &&
               feed_.IsIdle(),
           EV_FINISHED);
}

void MEDIA_TRANS::OnStop() {
    file_.Stop();
    feed_.Stop();
    motion_.Stop();
    speech_.Stop();
    recording_.Stop();
    OnFinished();
}

void MEDIA_TRANS::OnFinished() {
    if (std::exchange(hasPlayedMotion_, false))
        dance_->SetYield(true);
}

} // namespace MEDIATRANS2
