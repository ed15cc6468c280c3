#include "player/diary/diaryctrl.h"

#include "base/days.h"
#include "base/folders.h"
#include "base/program.h"
#include "platform/core/clock.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/diary/diary_day.h"
#include "player/library/datactrl.h"
#include "player/paths/limits.h"
#include "player/paths/paths.h"

namespace DIARYCTRL1 {
namespace {

constexpr int kTickMs = 1000;
constexpr uint32_t kAfterConnectingMs = 60'000;
constexpr uint32_t kAfterLeavingStationMs = 300'000;
constexpr int kPostureOnStation = 4;

/// True once, when the time is over.
bool takeWhenDue(std::optional<uint32_t>& since, uint32_t milliseconds) {
    if (!since || GetTickCount() - *since <= milliseconds)
        return false;
    since.reset();
    return true;
}

void purgeRobotPictures() {
    const int oldest = days::add(days::today(), -GetDiaryDaysBack());
    for (const FoundFile& entry : ListFolder(PathDiaryImageFolder())) {
        int date = 0;
        if (!entry.name.ToInt(&date) || date >= oldest)
            continue;
        RemoveFile(PathDiaryImageConnect(date));
        RemoveFile(PathDiaryImageStation(date));
        RemoveFolder(PathDiaryImageDayFolder(date));
    }
}

} // namespace

DIARYCTRL::DIARYCTRL() {
    timer_->Register(
        GetInstanceHandle(), kTickMs, [](void* self) { static_cast<DIARYCTRL*>(self)->OnTimer(); },
        this, false);
    timer_->Create();
}

void DIARYCTRL::Init(const HANDLE_handle2<DATACTRL2::XS_DATACTRL>& data, const CK_KOVA& robot) {
    data_ = data;
    Attach(robot);
    worker_.SetFolder();
    usageLog_.Load(PathDiaryLogFile());
    purgeRobotPictures();
}

bool DIARYCTRL::Start() {
    timer_->Start();
    return StartDownload();
}

bool DIARYCTRL::StartDownload() {
    if (isBusy_)
        return false;
    const PLAYER_SETTINGS settings = data_->GetPlayerSettings();
    DiaryJob job{
        .web = RobotWeb::of(settings), .robotName = settings.robotName, .usageLog = usageLog_};
    if (job.web.address.empty())
        return false;
    job.web.useTestAddress();
    for (size_t i = 0; i < kDiaryOwnerCount; ++i) {
        const OWNER_ENTRY& owner = settings.owners[i];
        job.owners[i] = {owner.name, int(owner.value1 * 100 + owner.value2)};
    }
    hadLogin_ = settings.webLoginOn;
    isBusy_ = worker_.Start(std::move(job));
    if (isBusy_)
        callbacks.CallAll(kDiaryNoticeStarted, 0, 0);
    return isBusy_;
}

bool DIARYCTRL::Shutdown() {
    timer_->Stop();
    worker_.Cancel();
    usageLog_.Save(PathDiaryLogFile());
    worker_.Wait();
    return true;
}

WSTRING DIARYCTRL::GetDefaultTitle() {
    return defaultDiaryTitle();
}

void DIARYCTRL::OnKovaEvent(int event, int, int, intptr_t, const int32_t*, const int32_t*) {
    switch (event) {
    case kKovaConnectionSetUp:
        connectedAt_ = GetTickCount();
        StartDownload();
        break;
    case kKovaDisconnected:
        connectedAt_.reset();
        leftStationAt_.reset();
        isOnStation_ = false;
        break;
    case kKovaStatus:
        followStation();
        break;
    }
}

void DIARYCTRL::followStation() {
    int posture = 0, detail = 0;
    GetPostureState(&posture, &detail);
    const bool wasOnStation = std::exchange(isOnStation_, posture == kPostureOnStation);
    if (isOnStation_)
        leftStationAt_.reset();
    else if (wasOnStation)
        leftStationAt_ = GetTickCount();
}

void DIARYCTRL::OnTimer() {
    if (takeWhenDue(connectedAt_, kAfterConnectingMs))
        saveRobotPicture(PathDiaryImageConnect(days::today()));
    if (takeWhenDue(leftStationAt_, kAfterLeavingStationMs))
        saveRobotPicture(PathDiaryImageStation(days::today()));
    if (!isBusy_)
        return;

    const bool hasEnded = worker_.IsFinished(); // asked first, so that the count is the last one
    const auto [processed, newDays] = worker_.GetProgress();
    if (!hasEnded)
        return callbacks.CallAll(kDiaryNoticeProgress, processed, newDays);
    const DIARY_RESULT result = worker_.GetResult();
    isBusy_ = false;
    callbacks.CallAll(kDiaryNoticeEnded, 0, 0);
    callbacks.CallAll(kDiaryNoticeResult, result, processed);
}

/// The first picture of a day stays.
void DIARYCTRL::saveRobotPicture(const WSTRING& path) {
    void* jpeg = nullptr;
    int size = 0, width = 0, height = 0;
    if (FileExists(path) || !GetReceivedImage(&jpeg, &size, &width, &height) || size <= 0)
        return;
    const std::string native = platform::nativePath(path.view());
    if (platform::createFolders(platform::parentFolder(native)))
        platform::saveFile(native, {static_cast<const char*>(jpeg), size_t(size)});
}

} // namespace DIARYCTRL1
