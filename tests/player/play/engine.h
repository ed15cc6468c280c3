#pragma once
// The hub on its timer with all that stands below it, as the sound panel holds it. What robot and
// clock it meets is left to the fixtures.

#include <gmock/gmock.h>

#include "base/folders.h"
#include "base/record.h"
#include "platform/core/clock.h"
#include "platform/text/unicode.h"
#include "player/library/datactrl.h"
#include "player/motions/motion_table.h"
#include "player/paths/paths.h"
#include "player/play/play_texts.h"
#include "player/play/playctrltrans.h"
#include "player/sound/streamctrl.h"
#include "tests/player/sound/tones.h"
#include "tests/support/http_server.h"
#include "ui/core/timerwnd1.h"

using namespace testing;
using namespace KOVAMEDIA2;

inline std::string narrow(const WSTRING& text) {
    return platform::toUtf8(text.view());
}
inline std::string textOf(int id) {
    return narrow(GetMessageText(id));
}

class Engine : public Test, protected PLAYCTRLTRANS2::INTERFACECTRL {
protected:
    using Condition = std::function<bool()>;

    /// Lets a little time pass, with all that happens in it.
    virtual void tick() = 0;

    void startEngine() {
        LoadAllMotionTables();
        database->CreateSpecialFolders();
        database->FillFeedFolders();
        database->FillMotionFolder();
        KEYWORD_TABLE keywords;
        keywords.Load(PathKeywordTable());
        database->SetKeywordTable(keywords);
        root.Register();
        hub = std::make_unique<PLAYCTRLTRANS2::PLAYCTRL_TRANS>();
        hub->Init(
            nullptr, database, root, stream, [this](int kind) { usages.push_back(kind); }, this,
            [this] { reports.push_back("activate"); });
        timer_.Register(
            nullptr, hub->kStepMs, [](void* self) { static_cast<Engine*>(self)->step(); }, this,
            true);
        timer_.Create();
    }
    void TearDown() override {
        timer_.Stop();
        hub.reset();
        stream->Close();
        platform::setClock(nullptr);
    }

    /// The limit is real time, and only there for a test that fails.
    AssertionResult runUntil(const Condition& done, int limitSeconds = 40) {
        const int64_t limit = platform::machineMicros() + int64_t(limitSeconds) * 1'000'000;
        while (!done()) {
            if (platform::machineMicros() > limit)
                return AssertionFailure() << "titles " << PrintToString(titles) << ", reports "
                                          << PrintToString(reports);
            tick();
        }
        return AssertionSuccess();
    }
    AssertionResult runToIdle() {
        return runUntil([this] { return hub->IsIdle(); });
    }
    AssertionResult runToTitle(const std::string& part) {
        return runUntil([&] { return narrow(hub->GetTitle()).find(part) != part.npos; });
    }
    AssertionResult runToSound() {
        return runUntil([this] { return !stream->GetSoundState(); });
    }
    AssertionResult runToQuestion() {
        return runUntil([this] { return isAsked; });
    }
    void runFor(uint32_t milliseconds) {
        for (const uint32_t start = GetTickCount(); GetTickCount() - start < milliseconds;)
            tick();
    }
    /// Titles that hold these parts were shown, in this order.
    AssertionResult showed(const std::vector<std::string>& parts) const {
        auto title = titles.begin();
        for (const std::string& part : parts) {
            title = std::find_if(title, titles.end(), [&](const std::string& shown) {
                return shown.find(part) != part.npos;
            });
            if (title == titles.end())
                return AssertionFailure() << "no " << part << " in " << PrintToString(titles);
        }
        return AssertionSuccess();
    }
    /// As much of a spoken text as its title shows.
    static std::string spoken(int id) {
        const std::string text = textOf(id);
        return text.substr(0, std::min<size_t>(text.find('['), 25));
    }

    // --- things to play ---
    int special(SpecialFolder slot) { return database->GetSpecialFolder(slot); }
    int addFolder() {
        return database->AddItem(special(SpecialFolder::Playlist), PLAYLIST_FOLDER());
    }
    int addFile(int folder, const WSTRING& path) {
        FILE_MEDIA file;
        file.SetTitle(path.GetFileName());
        file.SetPath(path);
        return database->AddItem(folder, file);
    }
    int addTone(int folder, int hertz, double seconds = 0.5, const std::string& type = "wav") {
        return addFile(folder, makeTone(files, std::to_string(hertz) + "." + type, hertz, seconds));
    }
    int addSpeech(int folder, const char16_t* text) {
        TTS_MEDIA speech;
        speech.SetInfo(text, u"");
        return database->AddItem(folder, speech);
    }
    /// "/NAME" at `feeds` has the entries "NAME one" to "NAME three".
    int addFeed(int category, const std::string& name, int askEvery = -1) {
        RSS_FEED_RECORD record;
        record.xmlUrl = wide(feeds.address("/" + name));
        record.askToContinue = askEvery >= 0;
        record.askEvery = askEvery;
        RSS_MEDIA feed;
        feed.SetTitle(wide(name));
        feed.SetFeed(record);
        return database->AddItem(database->GetChild(special(SpecialFolder::Feeds), category), feed);
    }
    /// One for the present minute is due at once.
    void addEntry(const char16_t* name, int item, uint32_t flags, int minutesFromNow = 0) {
        database->AddToHistory(item);
        const uint64_t minute = 60 * platform::kFileTimeSecond;
        const uint64_t start = platform::clock().fileTime() + uint64_t(minutesFromNow) * minute;
        database->AddTimedEntry(item == -1 ? -1 : 0, {name, flags, start}, false);
    }
    void writeDiary(int day, const WSTRING& text) {
        CreateFolderTree(PathDiaryDayFolder(day));
        FILEWRITER writer;
        ASSERT_TRUE(writer.OpenFile(PathDiaryDayFile_diary_dat(day)) && text.Write(writer));
    }
    void setRobotAddress(const std::string& address, const char16_t* password = u"pass") {
        PLAYER_SETTINGS settings;
        KOVA_CONNECT_INFO::Address numbers{};
        sscanf(address.c_str(), "%u.%u.%u.%u", &numbers[0], &numbers[1], &numbers[2], &numbers[3]);
        settings.connection.SetAll(true, -1, numbers);
        settings.webLoginOn = true;
        settings.webUser = u"owner";
        settings.webPassword = password;
        database->SetPlayerSettings(settings);
    }
    void play(int item) { hub->PlaySequence(item, item, item, false); }
    std::vector<int> gestures(std::initializer_list<const char16_t*> keywords) {
        const KEYWORD_TABLE& table = database->GetKeywordTable();
        std::vector<int> ids;
        for (const char16_t* keyword : keywords)
            ids.push_back(int(table.GetAt(table.FindKeyword(keyword))->motionId));
        return ids;
    }
    static int reaction(const char16_t* title) {
        const MOTION_TABLE& table = GetMotionTable(kMotionTableSystem);
        uint32_t id = 0;
        table.GetEntryKeys(table.FindEntryByTitle(title), &id, nullptr, nullptr);
        return int(id);
    }

    // --- the owner ---
    void OnDanceEnd() override { reports.push_back("dance end"); }
    void OnPlayStarted() override { reports.push_back("started"); }
    void OnPlayEnded() override { reports.push_back("ended"); }
    void OnRecorded(const char16_t* path) override {
        reports.push_back("recorded " + narrow(path));
    }
    void OnItemFailed(const MediaHandle& media) override {
        reports.push_back("failed " + narrow(media->GetTitle()));
    }
    void OnBusy() override {
        EXPECT_FALSE(std::exchange(isBusy, true));
        reports.push_back("busy");
    }
    void OnIdle() override {
        EXPECT_TRUE(std::exchange(isBusy, false));
        reports.push_back("idle");
    }
    void OnNotice(int, const char16_t* text) override { reports.push_back(narrow(text)); }
    void OnFeedQuestion(bool show, const char16_t*) override {
        isAsked = show;
        questions += show;
    }

    SoundFolder files;
    HttpServer feeds{[](const HttpServer::Request& request) {
        const std::string name = request.path().substr(1);
        std::string items;
        int day = 0;
        for (const std::string number : {"one", "two", "three"})
            items += "<item><title>" + name + " " + number + "</title><link>" +
                     (day == 0 ? "file:///etc/passwd" : "http://news.invalid/" + number) +
                     "</link><pubDate>" + std::to_string(10 + day) +
                     " Mar 2003 12:00:00 GMT</pubDate></item>",
                ++day;
        return HttpServer::answer("<rss version=\"2.0\"><channel>" + items + "</channel></rss>",
                                  name == "Gone" ? "404 Not Found" : "200 OK");
    }};

    KOVACTRLMANAGER1::SilentKova root;
    DATACTRL2::CK_DATACTRL database;
    StreamHandle stream;
    std::unique_ptr<PLAYCTRLTRANS2::PLAYCTRL_TRANS> hub;

    std::vector<std::string> reports, titles;
    std::vector<int> usages;
    bool isBusy = false, isAsked = false;
    int questions = 0, steps = 0;

private:
    void step() {
        ++steps;
        noteTitle();
        hub->Step();
        noteTitle();
    }
    void noteTitle() {
        const std::string title = narrow(hub->GetTitle());
        EXPECT_THAT(title, Not(HasSubstr("["))) << "a mark was left in it";
        if (titles.empty() || titles.back() != title)
            titles.push_back(title);
    }

    XS_TIMERWND_timerwnd1 timer_;
};
