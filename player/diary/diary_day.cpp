#include "player/diary/diary_day.h"

#include "base/days.h"
#include "base/filereader.h"
#include "base/filewriter.h"
#include "base/folders.h"
#include "base/program.h"
#include "base/random.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "player/diary/diary_texts.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

using platform::nativePath;

namespace {

struct ParamHeader {
    static constexpr uint32_t kVersion = 1, kFormat = 2, kFormatWithoutReset = 1;

    uint32_t version = kVersion;
    int32_t time = 0;
    uint32_t format = kFormat;
};
static_assert(sizeof(ParamHeader) == 12);

/// Above each of these a level begins.
using Thresholds = std::array<int, 4>;
constexpr Thresholds kFaceLevels = {0, 5, 30, 60};
constexpr Thresholds kBallLevels = {2, 20, 100, 300};
constexpr Thresholds kBoneLevels = {2, 40, 200, 500};

int GetFigureLevel(int value, const Thresholds& thresholds) {
    return int(std::ranges::lower_bound(thresholds, value) - thresholds.begin());
}

} // namespace

bool hasDiaryPage(int date) {
    return platform::isFile(nativePath(PathDiaryDayFile_diary_dat(date).view()));
}

std::optional<DiaryPage> readDiaryPage(int date) {
    const auto text = readDiaryText(PathDiaryDayFile_diary_dat(date));
    if (!text)
        return {};
    DiaryPage page{
        .text = *text,
        .title = readDiaryText(PathDiaryDayFile_title_dat(date)).value_or(defaultDiaryTitle()),
        .comment = readDiaryText(PathDiaryDayFile_comment_dat(date)).value_or(u""),
        .robotName =
            readDiaryText(PathDiaryDayFile_kovaname_dat(date)).value_or(GetDefaultRobotName()),
        .isIllustration = FileExists(PathDiaryDayFile_illust_img_jpg(date)),
        .figures = GetDiaryFigures(date).value_or(DIARY_FIGURES())};
    if (page.isIllustration)
        page.picturePath = PathDiaryDayFile_illust_img_jpg(date);
    else if (FileExists(PathDiaryDayFile_img_jpg(date)))
        page.picturePath = PathDiaryDayFile_img_jpg(date);
    return page;
}

std::optional<DIARY_FIGURES> GetDiaryFigures(int date) {
    const auto param = ReadDiaryParam(date);
    if (!param)
        return {};
    const DIARYSRC_RECORD& record = param->record;
    const int start = record[kFieldStartDay];
    return DIARY_FIGURES{
        .time = param->time,
        .days = days::isValid(start) && days::isValid(date) ? days::between(start, date) : 0,
        .minutes = record[kFieldOperationTime] / 60,
        .metres = record[kFieldWalkDistance],
        .face = GetFigureLevel(record[kFieldSeenFace], kFaceLevels),
        .ball = GetFigureLevel(record[kFieldSeenBall], kBallLevels),
        .bone = GetFigureLevel(record[kFieldSeenBone], kBoneLevels)};
}

WSTRING defaultDiaryTitle() {
    return GetMessageText(kTextDefaultTitle);
}

std::optional<WSTRING> readDiaryText(const WSTRING& path) {
    FILEREADER file;
    WSTRING text;
    if (!file.OpenFile(path) || !text.Read(file))
        return {};
    return text;
}

bool writeDiaryText(const WSTRING& path, const WSTRING& text) {
    const std::string native = nativePath(path.view());
    FILEWRITER file;
    return platform::createFolders(platform::parentFolder(native)) &&
           (readDiaryText(path) || platform::keepDamagedFile(native)) && file.OpenFile(path) &&
           text.Write(file) && file.Close();
}

bool illustrateDiaryDay(int date, RandomDraw& draw) {
    const WSTRING illustration = PathPoseIllustration(draw.below(GetPoseIllustrationCount()));
    if (!platform::copyFile(platform::findForReading(nativePath(illustration.view())),
                            nativePath(PathDiaryDayFile_illust_img_jpg(date).view())))
        return false;
    const WSTRING photo = PathDiaryDayFile_img_jpg(date);
    RemoveFile(photo);
    if (!platform::isFile(nativePath(photo.view())))
        return true;
    RemoveFile(PathDiaryDayFile_illust_img_jpg(date)); // it would hide a photo that is still there
    return false;
}

std::optional<DiaryParam> ReadDiaryParam(int date) {
    FILEREADER file;
    ParamHeader header;
    if (!file.OpenFile(PathDiaryDayFile_param_dat(date)) || !file.Read(&header, sizeof header, 1) ||
        header.version != header.kVersion ||
        (header.format != header.kFormat && header.format != header.kFormatWithoutReset))
        return {};
    DiaryParam param{header.time};
    for (size_t field = 0; field < kFieldCount; ++field) {
        const bool isStored = field != kFieldReset || header.format == header.kFormat;
        if (isStored && !file.Read(&param.record[field], sizeof(int32_t), 1))
            return {};
    }
    return param;
}

bool WriteDiaryParam(int date, const DiaryParam& param) {
    const ParamHeader header{.time = param.time};
    FILEWRITER file;
    return file.OpenFile(PathDiaryDayFile_param_dat(date)) &&
           file.Write(&header, sizeof header, 1) &&
           file.Write(param.record.data(), sizeof(int32_t), kFieldCount) && file.Close();
}

void deleteDiaryDay(int date) {
    for (const auto path :
         {PathDiaryDayFile_diary_dat, PathDiaryDayFile_img_jpg, PathDiaryDayFile_illust_img_jpg,
          PathDiaryDayFile_param_dat, PathDiaryDayFile_kovaname_dat})
        RemoveFile(path(date));
    RemoveFolder(PathDiaryDayFolder(date));
}
