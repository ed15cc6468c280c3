#include "player/diary/diary_totals.h"

#include "base/record.h"
#include "platform/files/paths.h"
#include "player/paths/paths.h"

#include <limits>

namespace {
constexpr uint32_t kVersion = 1;
}

DiaryTotals DiaryTotals::load() {
    const WSTRING path = PathDiaryTotalFile();
    FILEREADER file;
    DiaryTotals read;
    if (file.OpenFile(path) && readVersion(file, kVersion) &&
        readFields(file, read.lastDate, read.totalWalk, read.startDate))
        return read;
    platform::keepDamagedFile(platform::nativePath(path.view()));
    return {};
}

bool DiaryTotals::save() const {
    FILEWRITER file;
    return file.OpenFile(PathDiaryTotalFile()) &&
           writeFields(file, kVersion, lastDate, totalWalk, startDate) && file.Close();
}

void DiaryTotals::add(int date, const DIARYSRC_RECORD& record) {
    if (date <= lastDate)
        return;
    const bool isReset = record[kFieldReset] >= 1;
    lastDate = date;
    if (isReset || startDate == 0)
        startDate = date;
    using Limits = std::numeric_limits<int32_t>;
    const int64_t walk = int64_t(isReset ? 0 : totalWalk) + record[kFieldWalkDistance];
    totalWalk = int32_t(std::clamp<int64_t>(walk, Limits::min(), Limits::max()));
}
