#pragma once

#include "player/library/item_id_map.h"
#include "player/play/filetrans.h"
#include "player/play/readaloud/rsstrans.h"
#include "player/play/recodetrans.h"
#include "player/play/ttstrans.h"

namespace MEDIATRANS2 {

/// Plays one item of any kind, or records, through the child that suits it. What has no child, as a
/// folder, ends at the next step. A new request stops the one that runs.
class MEDIA_TRANS final : public PLAYCTRLTRANSUNIT1::BASE_TRANS {
public:
    void Init(const PlayServices& services, FILETRANS2::INTERFACECTRL* fileOwner,
              RSSTRANS1::INTERFACECTRL* feedOwner);

    /// `item` is its id in the library, kNoItem when it has none.
    void Play(const MediaHandle& media, int item);
    void PlayFile(const char16_t* path);
    void Record(const char16_t* path);
    void Step();
    WSTRING GetTitle() const;
    void AnswerFeedQuestion(bool yes) { feed_.AnswerFeedQuestion(yes); }
    /// The owner asks for what plays next. What follows it by itself is less urgent: it opens no
    /// page once more, and ends no walk.
    void SetAskedFor();

private:
    void OnStart() override;
    void OnStep() override;
    void OnStop() override;
    void OnFinished() override;

    FILETRANS2::FILE_TRANS file_;
    MOTIONTRANS2::MOTION_TRANS motion_;
    TTSTRANS2::TTS_TRANS speech_;
    RECODETRANS2::RECODE_TRANS recording_;
    RSSTRANS1::RSS_TRANS feed_;

    DanceHandle dance_;
    MediaHandle media_; ///< empty for a recording
    int item_ = kNoItem;
    WSTRING recordingPath_;
    bool isAskedFor_ = false;
    bool hasPlayedMotion_ = false; ///< the dance must not take it for a stranger's
};

} // namespace MEDIATRANS2
