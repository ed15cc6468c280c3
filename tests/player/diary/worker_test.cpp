// The worker against the stand-in's web server.

#include "components/picctrl/imagefile.h"
#include "components/picctrl/jpegctrlmanager1.h"
#include "platform/core/clock.h"
#include "player/diary/diary_totals.h"
#include "protocol/link/camera_picture.h"
#include "tests/player/diary/diary_fixture.h"
#include "tests/support/local_time.h"
#include "tests/support/programs.h"

namespace {

constexpr int kStart = 20240301, kLast = 20240307; // in its first week it is on every day

class Worker : public DiaryFixture {
protected:
    static void expectWhole(int date) {
        const auto page = readDiaryPage(date);
        ASSERT_TRUE(page) << date;
        EXPECT_GT(page->figures.minutes, 0) << date;
        EXPECT_TRUE(readDiaryText(PathDiaryDayFile_kovaname_dat(date))) << date;
        EXPECT_FALSE(ui::Image::adopt(LoadImageFile(page->picturePath)).empty()) << date;
        EXPECT_FALSE(page->isIllustration &&
                     platform::isFile(native(PathDiaryDayFile_img_jpg(date))));
    }
    /// That day's page will want the first owner's first photo.
    std::string giveBirthdayOn(int date) {
        job_.owners[0].birthday = date % 10000;
        return "/PHOTO/IMG30001.JPG";
    }
};

TEST_F(Worker, WritesEveryPastDayOnceAndFetchesNoFileTwice) {
    const LocalTime now("Europe/Berlin", {2027, 1, 10, 12});
    const int today = days::today();
    startRobot(days::add(today, -42), today);
    std::vector<int> past = listedDays();
    std::erase(past, today);
    EXPECT_EQ(fetch(), (Outcome{kDiaryEnded, int(past.size())}));
    for (const int date : past)
        expectWhole(date);
    EXPECT_FALSE(platform::isFolder(native(PathDiaryDayFolder(today))));
    EXPECT_EQ(ui::Image::adopt(LoadImageFile(readDiaryPage(past[0])->picturePath)).size().cx, 212)
        << "the first day has a scribble";

    const auto requests = robot_->seen().requests;
    for (const int date : past)
        EXPECT_EQ(std::ranges::count(requests, dayPath(date)), 1);
    EXPECT_EQ(fetch(), (Outcome{kDiaryEnded, 0}));
    EXPECT_EQ(robot_->seen().requests.size(), requests.size() + 3) << "the three lists";
}

TEST_F(Worker, SaysWhyItCouldNotBegin) {
    startRobot(kStart, kLast, {.userId = "owner", .password = "secret"});
    EXPECT_EQ(fetch().result, kDiaryLoginRefused);
    job_.web.user = u"owner";
    job_.web.password = u"secret";

    const std::tuple<std::string, standin::PageFault, DIARY_RESULT> cases[] = {
        {"/ALBUM/ALBUM.FRM", {.status = 501}, kDiaryNotImplemented},
        {"/ALBUM/ALBUM.FRM", {.status = 404}, kDiaryNoDayList},
        {"/DIARY/AIFILES.XML", {.cut = true}, kDiaryNoDayList},
        {"/DIARY/AIFILES.XML", {.body = "<FILELIST>"}, kDiaryBadDayList},
        {"/DIARY/AIFILES.XML",
         {.body = "<FILELIST/>" + std::string(RobotWeb::kLargestText, ' ')},
         kDiaryNoDayList},
        {"/DIARY/IMGFILES.XML", {.status = 401}, kDiaryLoginRefused},
        {"/DIARY/IMGFILES.XML", {.body = "?"}, kDiaryNoPhotoList}};
    for (const auto& [path, fault, result] : cases) {
        setFaults({{path, fault}});
        EXPECT_EQ(fetch(), (Outcome{result, 0})) << path;
    }
    setFaults({});
    EXPECT_EQ(fetch(), (Outcome{kDiaryEnded, 7}));
}

TEST_F(Worker, ABrokenDayFileCostsThatDayOnlyUntilItIsSound) {
    startRobot(kStart, kLast);
    writeDiaryText(PathDiaryDayFile_comment_dat(kStart + 3), u"mine");
    setFaults(
        {{dayPath(kStart + 2), {.body = "<DIARYSRC>"}}, {dayPath(kStart + 3), {.status = 501}}});
    EXPECT_EQ(fetch(), (Outcome{kDiaryEnded, 5}));
    EXPECT_FALSE(platform::isFolder(native(PathDiaryDayFolder(kStart + 2))));

    setFaults({});
    EXPECT_EQ(fetch(), (Outcome{kDiaryEnded, 2}));
    expectWhole(kStart + 2);
    EXPECT_EQ(readDiaryPage(kStart + 3)->comment, u"mine");
}

TEST_F(Worker, APhotoThatIsMissingOrNoPictureGivesAnIllustration) {
    startRobot(kStart, kStart);
    constexpr int kTooWide = lumex::kLongestPictureSide + 1;
    const std::vector<uint8_t> pixels(kTooWide * 3);
    MEMBUF jpeg;
    ASSERT_TRUE(EncodeJpegBuffer(&jpeg, pixels.data(), kTooWide, 1, 50));
    const std::string tooWide(jpeg.GetData(), jpeg.GetData() + jpeg.GetSize());
    for (const standin::PageFault& fault : {standin::PageFault{.status = 404},
                                            {.cut = true},
                                            {.body = tooWide},
                                            {.body = "<html>Busy</html>"}}) {
        emptyDiary();
        setFaults({{giveBirthdayOn(kStart), fault}});
        fetch();
        expectWhole(kStart);
        EXPECT_TRUE(readDiaryPage(kStart)->isIllustration);
    }

    // The illustration of a try that did not get to its end must not hide the photo.
    std::filesystem::remove(native(PathDiaryDayFile_diary_dat(kStart)));
    setFaults({});
    fetch();
    EXPECT_FALSE(readDiaryPage(kStart)->isIllustration);
}

TEST_F(Worker, ClosingDuringAPhotoLeavesTheDayForTheNextRun) {
    startRobot(kStart, kLast);
    const std::string photo = giveBirthdayOn(kStart);
    setFaults({{photo, {.held = true}}});
    auto worker = std::make_unique<DIARYWORKER1::DIARY_WORKER>();
    worker->SetFolder();
    ASSERT_TRUE(worker->Start(job_));
    ASSERT_TRUE(waitForRequest(photo));
    EXPECT_FALSE(worker->Start(job_));
    const int64_t before = platform::machineMicros();
    worker.reset();
    EXPECT_LT(platform::machineMicros() - before, 5'000'000) << "the answer would take 30 s";
    EXPECT_FALSE(platform::isFolder(native(PathDiaryDayFolder(kStart))));

    setFaults({});
    EXPECT_EQ(fetch().written, 7);
    EXPECT_FALSE(readDiaryPage(kStart)->isIllustration);
}

TEST_F(Worker, KilledAtAnyMomentItLeavesWholeDaysAndTheRightTotals) {
    startRobot(kStart, 20240430);
    RandomDraw draw(1);
    const std::vector<int> dates = listedDays();
    for (size_t next = 0; next < dates.size(); next += 3) {
        if (hasDiaryPage(dates[next]))
            continue;
        const Helper fetcher({platform::shippedFolder() + "diary_fetcher", job_.web.address});
        const int64_t limit = platform::machineMicros() + 20'000'000;
        while (!platform::isFolder(native(PathDiaryDayFolder(dates[next]))))
            ASSERT_LT(platform::machineMicros(), limit);
        usleep(useconds_t(draw.below(12'000))); // somewhere in this day or the next
    }
    fetch();

    int metres = 0;
    for (const int date : dates) {
        expectWhole(date);
        metres += GetDiaryFigures(date)->metres;
    }
    const DiaryTotals totals = DiaryTotals::load();
    EXPECT_EQ(std::tuple(totals.startDate, totals.lastDate, totals.totalWalk),
              std::tuple(kStart, dates.back(), metres));
}

} // namespace
