#include "player/play/readaloud/diaryreadtrans.h"

#include "base/days.h"
#include "base/filereader.h"
#include "player/paths/paths.h"
#include "player/play/play_texts.h"

namespace DIARYREADTRANS1 {
namespace {

WSTRING savedText(const WSTRING& path) {
    FILEREADER reader;
    WSTRING text;
    if (reader.OpenFile(path))
        text.Read(reader);
    return text;
}

WSTRING BuildDiaryText(int day, const char16_t* afterDate) {
    return spokenDate(kTextPictureDiaryDay, days::toCalendar(day))
        .Concat(afterDate)
        .Concat(savedText(PathDiaryDayFile_diary_dat(day)))
        .Concat(savedText(PathDiaryDayFile_comment_dat(day)));
}

} // namespace

DIARYREAD_TRANS::DIARYREAD_TRANS()
    : Transaction(this, {
                            {IDLE, EV_START, PREPARING, &DIARYREAD_TRANS::prepare},
                            {PREPARING, EV_STEP, PREPARING, &DIARYREAD_TRANS::awaitFiles},
                            {PREPARING, EV_PREPARED, READING},
                            {PREPARING, EV_STOP, IDLE, &DIARYREAD_TRANS::cancel},
                            {READING, EV_STEP, READING, &DIARYREAD_TRANS::readOn},
                            {READING, EV_STOP, IDLE, &DIARYREAD_TRANS::stopSound},
                        }) {}

WSTRING DIARYREAD_TRANS::GetTitle() const {
    if (state() == PREPARING)
        return GetMessageText(kTextDiaryPreparing);
    return IsIdle() ? WSTRING() : title_;
}

void DIARYREAD_TRANS::prepare() {
    title_ = BuildDiaryText(eventData(), u"\n");
    postIf(!speech_.prepare(BuildDiaryText(eventData(), kBreath), nullptr), EV_STOP);
}

} // namespace DIARYREADTRANS1
