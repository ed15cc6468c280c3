// The diary control and its windows, on a clock that the tests move.

#include "base/folders.h"
#include "base/program.h"
#include "components/picctrl/imagefile.h"
#include "platform/core/clock.h"
#include "platform/files/safe_file.h"
#include "platform/window/controls.h"
#include "player/diary/diarystatuswnd.h"
#include "player/diary/ownersetpage.h"
#include "player/library/datactrl.h"
#include "tests/player/diary/diary_fixture.h"
#include "tests/player/robot/scripted_robot.h"
#include "tests/player/visit_page.h"

#include <set>

namespace {

constexpr int kStart = 20240301, kToday = 20240307;
constexpr int kOnStation = 4, kStanding = 1;

struct RobotWithCamera : ScriptedRobot {
    bool GetImageJpeg(void** data, int* size, int*, int*) override {
        *data = frame.data();
        *size = int(frame.size());
        return true;
    }
    std::string frame;
};

/// How far two pictures differ in their middle, where no scribble lies: 0 to 255.
int differenceOf(const WSTRING& one, const WSTRING& other) {
    const ui::Image images[] = {ui::Image::adopt(LoadImageFile(one)),
                                ui::Image::adopt(LoadImageFile(other))};
    const auto level = [](const ui::Image& image, int x, int y) {
        const SIZE size = image.size();
        return GetImageBits(image.ref())[4 * (size.cy * y / 100 * size.cx + size.cx * x / 100)];
    };
    int sum = 0;
    for (int y = 35; y < 65; ++y)
        for (int x = 35; x < 65; ++x)
            sum += std::abs(level(images[0], x, y) - level(images[1], x, y));
    return sum / (30 * 30);
}

class Control : public DiaryFixture {
protected:
    Control() {
        platform::setClock(&clock_);
        startRobot(kStart, kToday, {.userId = "owner", .password = "secret"});
        setenv("QUILLON_ROBOT_WEB_PORT", std::to_string(robot_->webPort()).c_str(), 1);
        KOVA_CONNECT_INFO::Address address{};
        std::sscanf(robot_->address().c_str(), "%u.%u.%u.%u", &address[0], &address[1], &address[2],
                    &address[3]);
        settings_.connection.SetAll(true, -1, address);
        settings_.webLoginOn = true;
        settings_.webUser = u"owner";
        settings_.webPassword = u"secret";
        handle_.Register();
    }
    ~Control() override {
        window_.reset();
        diary_ = {};
        platform::setClock(nullptr);
    }

    bool startProgram() {
        if (diary_)
            diary_->Shutdown();
        database_->SetPlayerSettings(settings_);
        diary_ = std::make_shared<DIARYCTRL1::DIARYCTRL>();
        diary_->Init(database_, handle_);
        diary_->callbacks.Add(
            [](int notice, void* self, int, int written) {
                if (notice == kDiaryNoticeResult)
                    static_cast<Control*>(self)->written_ = written;
            },
            this);
        window_.emplace();
        window_->Init(nullptr, diary_);
        window_->SetOwnerRect({100, 100, 700, 500});
        return diary_->Start();
    }
    void pass(int64_t milliseconds) {
        clock_.advance(milliseconds);
        platform::pumpWaiting();
    }
    /// Lets the timers tick until it is so.
    bool tickUntil(const std::function<bool()>& isSo) {
        for (int i = 0; i < 2000 && !isSo(); ++i) {
            usleep(10'000);
            pass(1000);
        }
        return isSo();
    }
    /// The days that it wrote.
    int finishRun() {
        written_.reset();
        EXPECT_TRUE(tickUntil([&] { return written_.has_value(); }));
        return written_.value_or(-1);
    }
    void passDays(int count) {
        pass(int64_t(count) * 86'400'000);
        setToday(days::today());
    }
    void setPosture(int posture) {
        link_.status = posture;
        link_.raise(kKovaStatus);
    }

    platform::ManualClock clock_{platform::toUtc(platform::toFileTime({2024, 3, 7, 1}))};
    RobotWithCamera link_;
    KOVACTRLMANAGER1::SilentKova handle_;
    PLAYER_SETTINGS settings_;
    HANDLE_handle2<DATACTRL2::XS_DATACTRL> database_;
    DiaryHandle diary_;
    std::optional<DIARYSTATUSWND1::XS_DIARYSTATUSWND> window_;
    std::optional<int> written_;
};

TEST_F(Control, TheStatusWindowCountsTheFirstDaysAndGoes) {
    setFaults({{dayPath(kStart + 2), {.held = true}}});
    ASSERT_TRUE(startProgram());
    ASSERT_TRUE(waitForRequest(dayPath(kStart + 2)));
    EXPECT_FALSE(diary_->StartDownload());
    pass(1000);
    ASSERT_TRUE(window_->IsCreated());
    EXPECT_EQ(window_->text(), u"Fetching the diary: day 3 of 6");

    window_->SetOwnerRect({0, 100, 600, 500});
    RECT place;
    window_->GetWindowRect(&place);
    EXPECT_EQ(std::pair((place.left + place.right) / 2, (place.top + place.bottom) / 2),
              std::pair(300, 250));

    setFaults({});
    EXPECT_EQ(finishRun(), 6);
    EXPECT_FALSE(window_->IsCreated());

    passDays(1);
    link_.raise(kKovaConnectionSetUp);
    EXPECT_EQ(finishRun(), 1);
    EXPECT_TRUE(hasDiaryPage(kToday));
}

TEST_F(Control, ARefusalStaysOnTheScreenUntilItIsClosed) {
    settings_.webLoginOn = false;
    startProgram();
    finishRun();
    ASSERT_TRUE(window_->IsCreated());
    EXPECT_GE(window_->text().Find(u"in the settings, and reconnect"), 0);
    const HWND close = GetDlgItem(window_->GetHwnd(), 100);
    EXPECT_TRUE(IsWindowVisible(close));
    SendMessage(close, WM_LBUTTONDOWN, 0, MAKELPARAM(8, 8));
    SendMessage(close, WM_LBUTTONUP, 0, MAKELPARAM(8, 8));
    EXPECT_FALSE(window_->IsCreated());

    settings_.webLoginOn = true;
    database_->SetPlayerSettings(settings_);
    for (const int status : {501, 500}) {
        setFaults({{"*", {.status = status}}});
        link_.raise(kKovaConnectionSetUp);
        finishRun();
        EXPECT_EQ(window_->IsCreated(), status == 501);
        EXPECT_EQ(window_->title() == u"The diary is not available", status == 501);
    }
}

TEST_F(Control, NeedsARobotAndIsNotHeldUpByASilentOne) {
    const PLAYER_SETTINGS chosen = std::exchange(settings_, {});
    EXPECT_FALSE(startProgram());

    settings_ = chosen;
    setFaults({{"*", {.held = true}}});
    ASSERT_TRUE(startProgram());
    ASSERT_TRUE(waitForRequest("/ALBUM"));
    const int64_t before = platform::machineMicros();
    diary_->Shutdown();
    EXPECT_LT(platform::machineMicros() - before, 5'000'000) << "the answer would take 30 s";
}

TEST_F(Control, TakesItsTwoPicturesOnTimeOnceADayAndPurgesThem) {
    const WSTRING connect = PathDiaryImageConnect(kToday), station = PathDiaryImageStation(kToday);
    settings_ = {};
    startProgram();
    link_.frame = "too early";
    link_.raise(kKovaConnectionSetUp);
    setPosture(kOnStation);
    setPosture(kStanding);
    link_.raise(kKovaDisconnected);
    setPosture(kStanding);
    pass(400'000);

    link_.raise(kKovaConnectionSetUp);
    pass(60'000);
    link_.frame = "a minute later";
    pass(1000);
    EXPECT_EQ(bytesOf(connect), "a minute later");

    for (const int away : {200'000, 300'000}) { // it comes back once
        setPosture(kOnStation);
        setPosture(kStanding);
        pass(away);
        setPosture(kStanding);
    }
    link_.frame = "five minutes later";
    link_.raise(kKovaConnectionSetUp);
    pass(61'000);
    EXPECT_EQ(bytesOf(station), "five minutes later");
    EXPECT_EQ(bytesOf(connect), "a minute later");

    passDays(40);
    startProgram();
    EXPECT_TRUE(FileExists(station));
    passDays(1);
    startProgram();
    EXPECT_FALSE(platform::isFolder(native(PathDiaryImageDayFolder(kToday))));
}

TEST_F(Control, WhatTheOwnerDoesAndTheCameraSeesReachesThePages) {
    // Days without deeds or photos, so that nothing rarer comes first.
    std::map<std::string, standin::PageFault> faults{
        {"/DIARY/IMGFILES.XML", {.body = "<PHOTOLIST/>"}}};
    link_.frame = standin::pageOf("/PHOTO/IMG30001.JPG", options_);
    const PLAYER_SETTINGS chosen = std::exchange(settings_, {});
    startProgram();
    for (int day = 0; day < 39; ++day, passDays(1)) {
        faults[dayPath(days::today())] = {
            .body = "<DIARYSRC><SKILL><BABY>99</BABY></SKILL></DIARYSRC>"};
        for (const int kind : {kUsageNavigator, kUsagePlayer, kUsageScheduler})
            diary_->CountUsage(kind);
        link_.raise(kKovaConnectionSetUp);
        pass(61'000);
    }
    setFaults(faults);
    settings_ = chosen;
    startProgram();
    finishRun();

    std::set<WSTRING> told;
    int ownPictures = 0;
    for (const int date : listedDays()) {
        const auto page = readDiaryPage(date);
        if (!page)
            continue;
        told.insert(page->text);
        if (!page->isIllustration) {
            EXPECT_LT(differenceOf(page->picturePath, PathDiaryImageConnect(date)), 12);
            ++ownPictures;
        }
    }
    EXPECT_GT(ownPictures, 0);
    const DiaryTables tables = DiaryTables::load();
    for (const WSTRING rule : {u"ZVK_NAVIGATOR", u"ZVK_PLAYER", u"ZVK_SCHEDULER"})
        EXPECT_TRUE(
            told.contains(std::ranges::find(tables.sentences, rule, &DIARY_SENTENCE::key)->text))
            << rule;
}

TEST_F(Control, TheOwnerPageMirrorsTheAlbumAndItsBirthdayIsWrittenAbout) {
    using OWNERIMAGECTRL1::OWNERIMAGECTRL;
    CreateFolderTree(PathOwnerImagesFolder());
    for (size_t owner = 0; owner < 3; ++owner)
        platform::saveFile(native(OWNERIMAGECTRL::GetImagePath(owner)), "old");
    settings_.owners[2].value2 = 5; // a day without a month

    setFaults({{"/ALBUM/ALBUM.FRM", {.body = "/PHOTO/THM30001.JPG /PHOTO/THM40001.JPG"}}});
    OWNERSETPAGE1::XS_OWNERSETPAGE page;
    page.SetData(settings_);
    visitPage(page, [&] {
        EXPECT_EQ(page.GetComboSel(1108), 0);
        EXPECT_EQ(page.GetComboString(1105, 3), u"March");
        page.SetItemText(1095, u"");
        page.SetComboSel(1103, 4);
        page.SetItemText(1096, u"Jonas");
        page.SetComboSel(1105, 3);
        page.SetComboSel(1106, 4);
        page.SetItemText(1098, u"Pochi");
        EXPECT_TRUE(tickUntil([] { return !FileExists(OWNERIMAGECTRL::GetImagePath(2)); }));
    });
    page.GetData(settings_);
    EXPECT_EQ(settings_.owners[0], OWNER_ENTRY());
    EXPECT_EQ(OWNERIMAGECTRL::GetImage(1).size().cx, 104);

    // One thumbnail fails: all pictures stay.
    const std::string kept = bytesOf(OWNERIMAGECTRL::GetImagePath(0));
    setFaults({{"/ALBUM/PHOTO/THM30001.JPG", {.body = "new"}},
               {"/ALBUM/PHOTO/THM50001.JPG", {.cut = true}}});
    OWNERIMAGECTRL images;
    bool isTold = false;
    images.callbacks.Add([](int, void* told, int, int) { *static_cast<bool*>(told) = true; },
                         &isTold);
    images.Start(RobotWeb::of(settings_));
    ASSERT_TRUE(tickUntil([&] { return isTold; }));
    EXPECT_EQ(bytesOf(OWNERIMAGECTRL::GetImagePath(0)), kept);

    setFaults({});
    startProgram();
    finishRun();
    const DiaryPage birthday = readDiaryPage(20240304).value();
    EXPECT_GE(birthday.text.Find(u"Jonas's birthday"), 0) << birthday.text;
    EXPECT_EQ(birthday.robotName, u"Pochi");
    const WSTRING photo = JoinPath(PathDiaryFolder(), u"jonas.jpg");
    platform::saveFile(native(photo), standin::pageOf("/PHOTO/IMG40001.JPG", options_));
    EXPECT_LT(differenceOf(birthday.picturePath, photo), 12);
}

} // namespace
