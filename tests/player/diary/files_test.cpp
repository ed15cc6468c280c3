// What the diary reads from the robot, and what it keeps on the disk.

#include "base/random.h"
#include "platform/files/safe_file.h"
#include "player/diary/diary_totals.h"
#include "tests/player/diary/diary_fixture.h"
#include "tests/support/local_time.h"

namespace {

using DiaryFiles = DiaryFixture;
using testing::ElementsAre;
using testing::Field;

std::string entry(const std::string& name, const std::string& date, const std::string& time) {
    return "<ENTRY><FILENAME>" + name + "</FILENAME><DATE>" + date + "</DATE><TIME>" + time +
           "</TIME></ENTRY>";
}

std::string words(const std::vector<int32_t>& values) {
    return {reinterpret_cast<const char*>(values.data()), values.size() * sizeof(int32_t)};
}

TEST_F(DiaryFiles, TheDayListIsSortedAndHasOnlyRealDays) {
    const auto list = ReadFileList(
        "<FILELIST>" + entry("late", "20240301", "1") + entry("early", "20240229", "235959") +
        entry("", "20240302", "1") + entry("no time", "20240303", "0") +
        entry("blank", "20240304 ", "1") + entry("no such day", "20230229", "1") +
        entry("seven", "7", "1") + entry("negative", "-20240305", "1") + "<OTHER/></FILELIST>");
    const auto named = [](const char16_t* name) {
        return Field(&DIARY_FILE_ENTRY::name, WSTRING(name));
    };
    EXPECT_THAT(list.value(), ElementsAre(named(u"early"), named(u"late")));
    EXPECT_FALSE(ReadFileList("<FILELIST>"));
}

TEST_F(DiaryFiles, AFigureGoesToTheFieldOfItsSection) {
    const auto record = ReadSource(
        "<DIARYSRC><COMMON><TYPE>9</TYPE></COMMON><SKILL><BALL>1</BALL><WALK>2</WALK>"
        "<RESET>3</RESET></SKILL><BEHAVIOR><KOVA_COMMUNICATION>4</KOVA_COMMUNICATION>"
        "<SLEEP_FAVORITE_PLACE>5</SLEEP_FAVORITE_PLACE><WALK>6</WALK><LISTEN_OWNER>7</LISTEN_OWNER>"
        "<CLIFF>8</CLIFF><V_QTX4>9</V_QTX4><BALL>99</BALL><DANCE>many</DANCE></BEHAVIOR>"
        "<RECOGNITION><BALL>10</BALL><CLIFF>11</CLIFF><FACE_OWNER3>12</FACE_OWNER3></RECOGNITION>"
        "<STATISTICS><OPERATION_TIME>13</OPERATION_TIME></STATISTICS></DIARYSRC>");
    DIARYSRC_RECORD expected{};
    int value = 0;
    for (const size_t field : {5, 7, 9, 11, 32, 33, 34, 70, 77, 80, 85, 88, 90})
        expected[field] = ++value;
    EXPECT_EQ(record, expected);
}

TEST_F(DiaryFiles, PhotosAreFoundByKindDayAndName) {
    const PhotoLists lists =
        ReadPhotoList("<PHOTOLIST><PHOTO ID='OWNER'>" + entry("IMG4a", "20240301", "90000") +
                      entry("IMG3b", "20240301", "180000") + entry("IMG3c", "20240301", "180000") +
                      "</PHOTO><PHOTO ID='owner'>" + entry("IMG5d", "20240301", "190000") +
                      "</PHOTO></PHOTOLIST>")
            .value();
    EXPECT_EQ(FindLatestPhotoOfDay(lists, kPhotoOwner, 20240301)->name, u"IMG3b");
    EXPECT_FALSE(FindLatestPhotoOfDay(lists, kPhotoOwner, 20240302));
    EXPECT_EQ(FindPhotoByPrefix(lists, kPhotoOwner, u"IMG4")->name, u"IMG4a");
    EXPECT_FALSE(FindPhotoByPrefix(lists, kPhotoOwner, u"IMG5"));

    EXPECT_THAT(ParseAlbumPage("é /PHOTO/THM50007.JPG' /ALBUM/PHOTO/THM30001.JPG").value(),
                ElementsAre(WSTRING(u"THM30001.JPG"), WSTRING(), WSTRING(u"THM50007.JPG")));
    EXPECT_FALSE(ParseAlbumPage("/PHOTO/THM30001.JP"));
}

TEST_F(DiaryFiles, TheUsageLogKeepsFortyDaysAndNoHalfRows) {
    const LocalTime now("Europe/Berlin", {2027, 1, 10, 12});
    const int today = days::today(), oldest = days::add(today, -39), tooOld = days::add(today, -40);
    USAGE_LOG log;
    log.Add(oldest, {1, 2, 3});
    log.Add(tooOld, {4, 5, 6});
    for (const int kind : {1, 1, 2, 7})
        log.Count(kind);
    ASSERT_TRUE(log.Save(PathDiaryLogFile()));
    USAGE_LOG read;
    ASSERT_TRUE(read.Load(PathDiaryLogFile()));
    EXPECT_EQ(read.GetCount(today, kUsageNavigator), 0);
    EXPECT_EQ(read.GetCount(today, kUsagePlayer), 2);
    EXPECT_EQ(read.GetCount(oldest, kUsageScheduler), 3);
    EXPECT_EQ(read.GetCount(tooOld, kUsageNavigator), 0);

    platform::saveFile(
        native(PathDiaryLogFile()),
        "<zvk_logs><zvk_log date='1' navicount='5' schedulecount='0'/>"
        "<zvk_log date='2' navicount='6' playcount='0' schedulecount='0'/>"
        "<zvk_log date='2' navicount='7' playcount='0' schedulecount='0'/></zvk_logs>");
    ASSERT_TRUE(read.Load(PathDiaryLogFile()));
    EXPECT_EQ(read.GetCount(1, kUsageNavigator), 0);
    EXPECT_EQ(read.GetCount(2, kUsageNavigator), 6);
}

TEST_F(DiaryFiles, DamagedFilesAreKeptBeforeTheyAreReplaced) {
    const WSTRING paths[] = {PathDiaryLogFile(), PathDiaryStateFile(), PathDiaryTotalFile(),
                             PathDiaryDayFile_comment_dat(20240301)};
    platform::createFolders(native(PathDiaryDayFolder(20240301)));
    for (const WSTRING& path : paths)
        platform::saveFile(native(path), "precious");

    RandomDraw draw;
    EXPECT_FALSE(USAGE_LOG().Load(paths[0]));
    EXPECT_FALSE(DIARY_TEXTGEN(draw).Load());
    EXPECT_EQ(DiaryTotals::load().startDate, 0);
    EXPECT_TRUE(writeDiaryText(paths[3], u"new"));
    for (const WSTRING& path : paths)
        EXPECT_EQ(bytesOf(path.Concat(u".damaged")), "precious") << path;
}

TEST_F(DiaryFiles, TotalsBeginAnewAtAResetAndCountNoDayTwice) {
    const struct {
        int date, metres, reset, total, start;
    } steps[] = {{20240301, 10, 0, 10, 20240301}, {20240303, 5, 0, 15, 20240301},
                 {20240303, 5, 0, 15, 20240301},  {20240302, 7, 1, 15, 20240301},
                 {20240304, 3, 1, 3, 20240304},   {20240305, INT32_MAX, 0, INT32_MAX, 20240304}};
    for (const auto& step : steps) {
        DIARYSRC_RECORD record{};
        record[kFieldWalkDistance] = step.metres;
        record[kFieldReset] = step.reset;
        DiaryTotals totals = DiaryTotals::load();
        totals.add(step.date, record);
        ASSERT_TRUE(totals.save());
        EXPECT_EQ(bytesOf(PathDiaryTotalFile()),
                  words({1, std::max(step.date, totals.lastDate), step.total, step.start}));
    }
}

TEST_F(DiaryFiles, APageHasDefaultsForAllButItsText) {
    constexpr int kDay = 20240301;
    EXPECT_FALSE(readDiaryPage(kDay));
    ASSERT_TRUE(writeDiaryText(PathDiaryDayFile_diary_dat(kDay), u"ころんだ。"));
    DiaryPage page = readDiaryPage(kDay).value();
    EXPECT_EQ(page.text, u"ころんだ。");
    EXPECT_EQ(page.title, u"My day");
    EXPECT_EQ(page.robotName, u"KOVA");
    EXPECT_EQ(page.picturePath, u"");
    EXPECT_EQ(page.figures, DIARY_FIGURES());

    // The older format, in which the fields from the tenth on stand one place earlier.
    std::vector<int32_t> file(3 + 90);
    for (const auto& [at, value] : std::map<size_t, int32_t>{{0, 1},
                                                             {1, 213000},
                                                             {2, 1},
                                                             {3 + 9, 20240220},
                                                             {3 + 77, 5},
                                                             {3 + 79, 21},
                                                             {3 + 80, 501},
                                                             {3 + 88, 100},
                                                             {3 + 89, 8159}})
        file[at] = value;
    platform::saveFile(native(PathDiaryDayFile_param_dat(kDay)), words(file));
    platform::saveFile(native(PathDiaryDayFile_img_jpg(kDay)), "photo");
    page = readDiaryPage(kDay).value();
    EXPECT_EQ(page.figures, (DIARY_FIGURES{213000, 10, 135, 100, 1, 2, 4}));
    EXPECT_EQ(page.picturePath, PathDiaryDayFile_img_jpg(kDay));

    file[2] = 2; // and so one field short
    platform::saveFile(native(PathDiaryDayFile_param_dat(kDay)), words(file));
    EXPECT_FALSE(GetDiaryFigures(kDay));

    RandomDraw draw;
    ASSERT_TRUE(illustrateDiaryDay(kDay, draw));
    EXPECT_TRUE(readDiaryPage(kDay)->isIllustration);
    EXPECT_EQ(bytesOf(PathDiaryDayFile_img_jpg(kDay)), "");
}

} // namespace
