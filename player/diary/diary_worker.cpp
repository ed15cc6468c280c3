#include "player/diary/diary_worker.h"

#include "base/days.h"
#include "base/folders.h"
#include "components/picctrl/imagefile.h"
#include "platform/files/files.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "platform/xml/tree.h"
#include "player/diary/diary_day.h"
#include "player/diary/diary_keys.h"
#include "player/diary/diary_totals.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"
#include "ui/graphics/graphtext1.h"

#include <ranges>

using platform::nativePath;

namespace DIARYWORKER1 {
namespace {

using Fetch = RobotWeb::Result;

DIARY_RESULT resultOf(Fetch failure, DIARY_RESULT otherwise) {
    switch (failure) {
    case Fetch::Cancelled:
        return kDiaryEnded;
    case Fetch::LoginRefused:
        return kDiaryLoginRefused;
    case Fetch::NotImplemented:
        return kDiaryNotImplemented;
    default:
        return otherwise;
    }
}

ui::Image loadPicture(const WSTRING& path) {
    return ui::Image::adopt(LoadImageFile(path));
}

/// When anything fails the file stays as it is.
void ComposeScribble(const WSTRING& path, const ui::Image& picture, const WSTRING& scribbleName) {
    constexpr int kQuality = 100;
    if (picture.empty() || scribbleName.IsEmpty())
        return;
    const ui::Image scribble = loadPicture(JoinPath(PathScribbleFolder(), scribbleName));
    if (scribble.empty())
        return;
    SIZE size = GetDiaryImageSize();
    XS_VIDEO_video3 surface;
    surface.Create(&size, 0, size.cx, size.cy);
    surface.StretchImage(picture.ref(), 0, 0, size.cx, size.cy);
    surface.StretchImage(scribble.ref(), 0, 0, size.cx, size.cy);
    IMAGEREF composed = kNoImage;
    const ui::Image held = ui::Image::adopt(surface.CaptureImage(&composed));
    SaveImageAsJpeg(path, &composed, kQuality);
}

} // namespace

DIARY_WORKER::~DIARY_WORKER() {
    Cancel();
    Wait();
}

void DIARY_WORKER::SetFolder() {
    CreateFolderTree(PathDiaryFolder());
    generator_.Load();
}

bool DIARY_WORKER::Start(DiaryJob job) {
    if (!IsFinished())
        return false;
    job_ = std::move(job);
    if (job_.robotName.IsEmpty())
        job_.robotName = GetDefaultRobotName();
    transfer_.cancel = false;
    result_ = kDiaryRunning;
    processed_ = 0;
    newDays_ = -1;
    return THREAD_thread1::Start();
}

void DIARY_WORKER::Run() {
    const platform::XmlCancel cancel(transfer_.cancel);
    if (const DIARY_RESULT result = fetchLists(); result != kDiaryRunning) {
        result_ = IsCancelled() ? kDiaryEnded : result;
        return;
    }
    for (const DIARY_FILE_ENTRY& day : unwritten_) {
        if (IsCancelled())
            break;
        if (hasDiaryPage(day.date)) // a date can be listed twice
            continue;
        if (ProcessDay(day)) {
            ++processed_;
        } else {
            platform::logLine("diary", "day %d is left for the next run", day.date);
            deleteDiaryDay(day.date);
        }
    }
    records_.clear();
    result_ = kDiaryEnded;
}

/// kDiaryRunning when the run can go on.
DIARY_RESULT DIARY_WORKER::fetchLists() {
    OwnerThumbnails thumbnails;
    if (const Fetch got = job_.web.ReadAlbumPage(thumbnails, transfer_); got != Fetch::Fetched)
        return resultOf(got, kDiaryNoDayList);

    std::string bytes;
    if (const Fetch got = job_.web.fetch(u"/DIARY/AIFILES.XML", bytes, transfer_);
        got != Fetch::Fetched)
        return resultOf(got, kDiaryNoDayList);
    auto files = ReadFileList(bytes);
    if (!files)
        return kDiaryBadDayList;
    files_ = std::move(*files);
    // The robot is still writing about today.
    std::erase_if(files_, [today = days::today()](const auto& day) { return day.date >= today; });
    unwritten_ = files_;
    std::erase_if(unwritten_, [](const auto& day) { return hasDiaryPage(day.date); });
    newDays_ = int(unwritten_.size());

    if (const Fetch got = job_.web.fetch(u"/DIARY/IMGFILES.XML", bytes, transfer_);
        got != Fetch::Fetched)
        return resultOf(got, kDiaryNoPhotoList);
    if (unwritten_.empty())
        return kDiaryEnded;
    auto photos = ReadPhotoList(bytes);
    if (!photos)
        return kDiaryNoPhotoList;
    photos_ = std::move(*photos);
    return kDiaryRunning;
}

bool DIARY_WORKER::ProcessDay(const DIARY_FILE_ENTRY& day) {
    const DIARYSRC_RECORD* record = recordOf(day);
    if (!record)
        return false;
    DiaryTotals totals = DiaryTotals::load();
    totals.add(day.date, *record);
    const auto entry =
        generator_.Generate({*record, day.date, totals.startDate, totals.totalWalk, *this});
    if (!entry)
        return false;

    deleteDiaryDay(day.date); // what a run has left that was cut short
    if (!CreateFolderTree(PathDiaryDayFolder(day.date)))
        return false;
    writePicture(day.date, *entry);
    // Else a photo that closing has cut off would be an illustration for good.
    if (IsCancelled())
        return false;

    // The text marks the day as done, so it comes last.
    if (!WriteDiaryParam(day.date, {day.time, *record}) ||
        !writeDiaryText(PathDiaryDayFile_kovaname_dat(day.date), job_.robotName))
        return false;
    totals.save();
    if (!writeDiaryText(PathDiaryDayFile_diary_dat(day.date), entry->text))
        return false;
    generator_.Commit(*entry);
    return true;
}

void DIARY_WORKER::writePicture(int date, const DiaryEntry& entry) {
    WSTRING path = PathDiaryDayFile_img_jpg(date);
    const auto photo = photoOf(date, entry);
    const ui::Image picture = photo ? decodeRobotPhoto(*photo) : ui::Image();
    if (!picture.empty() && platform::saveFile(nativePath(path.view()), *photo))
        return ComposeScribble(path, picture, entry.scribble);
    path = PathDiaryDayFile_illust_img_jpg(date);
    if (illustrateDiaryDay(date, draw_) && !entry.scribble.IsEmpty())
        ComposeScribble(path, loadPicture(path), entry.scribble);
}

std::optional<std::string> DIARY_WORKER::photoOf(int date, const DiaryEntry& entry) {
    if (entry.imageRule == diaryImageRule(u"ZVK_STATION_OFF"))
        return platform::readFile(nativePath(PathDiaryImageStation(date).view()));
    if (entry.imageRule == diaryImageRule(u"ZVK_START"))
        return platform::readFile(nativePath(PathDiaryImageConnect(date).view()));
    std::string bytes;
    if (entry.photoName.IsEmpty() ||
        job_.web.fetch(WSTRING(u"/PHOTO/").Concat(entry.photoName), bytes, transfer_,
                       RobotWeb::kLargestPhoto) != Fetch::Fetched)
        return {};
    return bytes;
}

const DIARYSRC_RECORD* DIARY_WORKER::recordOf(const DIARY_FILE_ENTRY& day) {
    const auto [known, isNew] = records_.try_emplace(day.name);
    std::string bytes;
    if (isNew &&
        job_.web.fetch(WSTRING(u"/DIARY/").Concat(day.name), bytes, transfer_) == Fetch::Fetched)
        known->second = ReadSource(bytes);
    return known->second ? &*known->second : nullptr;
}

const DIARYSRC_RECORD* DIARY_WORKER::GetPreviousSource(int date) {
    for (const DIARY_FILE_ENTRY& day : files_ | std::views::reverse)
        if (day.date < date)
            return recordOf(day);
    return nullptr;
}

std::optional<DIARY_WORKER::Totals> DIARY_WORKER::GetTotals(int from, int to) {
    Totals totals;
    for (const DIARY_FILE_ENTRY& day : files_) {
        if (day.date < from || day.date > to)
            continue;
        const DIARYSRC_RECORD* record = recordOf(day);
        if (!record)
            return {};
        totals.ball += (*record)[kFieldSeenBall];
        totals.bone += (*record)[kFieldSeenBone];
        totals.walk += (*record)[kFieldWalkDistance];
    }
    return totals;
}

bool DIARY_WORKER::HasRobotImage(int date, RobotImage which) const {
    return FileExists(which == RobotImage::Station ? PathDiaryImageStation(date)
                                                   : PathDiaryImageConnect(date));
}

} // namespace DIARYWORKER1
