#include "player/play/readaloud/voicerecogdiaryreadtrans.h"

#include "base/folders.h"
#include "player/paths/paths.h"
#include "player/play/play_texts.h"

namespace VOICERECOGDIARYREADTRANS1 {
namespace {

/// 0 when there is none.
int FindLatestDiaryDay() {
    int latest = 0;
    for (const FoundFile& entry : ListFolder(PathDiaryFolder())) {
        int day = 0;
        if (entry.name.ToInt(&day) && day > latest && FileExists(PathDiaryDayFile_diary_dat(day)))
            latest = day;
    }
    return latest;
}

} // namespace

DIARYREAD_TRANS::DIARYREAD_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, ANNOUNCING, &DIARYREAD_TRANS::announce},

                            {ANNOUNCING, EV_STEP, ANNOUNCING, &DIARYREAD_TRANS::awaitSpeech},
                            {ANNOUNCING, EV_DONE, READING, &DIARYREAD_TRANS::read},
                            {ANNOUNCING, EV_NO_DIARY, CLOSING, &DIARYREAD_TRANS::sayNoDiary},
                            {ANNOUNCING, EV_STOP, IDLE, &DIARYREAD_TRANS::stopSpeech},

                            {READING, EV_STEP, READING, &DIARYREAD_TRANS::awaitDiary},
                            {READING, EV_DONE, CLOSING, &DIARYREAD_TRANS::close},
                            {READING, EV_STOP, IDLE, &DIARYREAD_TRANS::stopDiary},

                            {CLOSING, EV_STEP, CLOSING, &DIARYREAD_TRANS::awaitSpeech},
                            {CLOSING, EV_DONE, IDLE},
                            {CLOSING, EV_STOP, IDLE, &DIARYREAD_TRANS::stopSpeech},
                        }) {}

void DIARYREAD_TRANS::Init(const PlayServices& services) {
    speech_.Init(services);
    diary_.Init(services);
}

void DIARYREAD_TRANS::Step() {
    diary_.Step();
    speech_.Step();
    post(EV_STEP);
}

WSTRING DIARYREAD_TRANS::GetTitle() const {
    return IsIdle() ? WSTRING() : state() == READING ? diary_.GetTitle() : sentence_;
}

void DIARYREAD_TRANS::say(int textId) {
    sentence_ = GetMessageText(textId);
    speech_.Speak(sentence_);
}

void DIARYREAD_TRANS::announce() {
    day_ = FindLatestDiaryDay();
    if (day_ == 0)
        post(EV_NO_DIARY);
    else
        say(kTextDiaryAnnouncement);
}

void DIARYREAD_TRANS::sayNoDiary() {
    say(kTextDiaryNone);
}

void DIARYREAD_TRANS::close() {
    say(kTextDiaryClosing);
}

} // namespace VOICERECOGDIARYREADTRANS1
