// A year of the shipped diary, as an owner would read it. Runs in both languages.

#include "tests/player/diary/diary_fixture.h"

namespace {

using Year = DiaryFixture;

/// Whether the text is one of that group, judged by what follows the last tag.
bool isOfGroup(const WSTRING& text, const WSTRING& group, const WSTRING& a1) {
    static const DiaryTables tables = DiaryTables::load();
    return std::ranges::any_of(tables.sentences, [&](const DIARY_SENTENCE& sentence) {
        const WSTRING filled = sentence.text.Replace(u"[A1]", a1);
        return sentence.variant == group &&
               text.view().ends_with(filled.view().substr(filled.view().rfind(u']') + 1));
    });
}

/// Drawing them would take most of the test's time. They are still listed, and written about.
std::map<std::string, standin::PageFault> withoutPhotos(const standin::Options& options) {
    std::map<std::string, standin::PageFault> faults;
    const auto lists = ReadPhotoList(standin::pageOf("/DIARY/IMGFILES.XML", options));
    for (const auto& list : lists.value())
        for (const DIARY_FILE_ENTRY& photo : list)
            faults["/PHOTO/" + platform::toUtf8(photo.name.view())] = {.status = 404};
    return faults;
}

TEST_F(Year, MissesNoGreatDayAndHardlyRepeatsItself) {
    const bool isJapanese =
        std::string_view(getenv("LC_ALL") ? getenv("LC_ALL") : "").starts_with("ja");
    job_.owners = {{{u"Mika", 229}, {u"Jonas", 1225}, {u"Aiko", 704}}};
    for (const uint32_t seed : {1u, 2u, 3u}) {
        SCOPED_TRACE(seed);
        emptyDiary();
        const int start = 20240110 + int(seed), anniversary = start + 10000;
        startRobot(start, anniversary, {.seed = seed});
        setFaults(withoutPhotos(options_));
        for (int today = start; today <= anniversary;) {
            job_.usageLog.Add(today, {1, 1, int(seed % 2)});
            setToday(today = days::add(today, 19));
            ASSERT_EQ(fetch().result, kDiaryEnded);
        }

        std::map<WSTRING, int> lastUsed;
        int repeats = 0;
        for (const int date : listedDays()) {
            const auto page = readDiaryPage(date);
            ASSERT_TRUE(page) << date;
            const std::u16string_view text = page->text.view();
            EXPECT_EQ(text.find_first_of(u"[]"), text.npos) << page->text;
            EXPECT_EQ(text.find(u'。') != text.npos || text.find(u'？') != text.npos, isJapanese)
                << page->text;

            const auto owner =
                std::ranges::find(job_.owners, date % 10000, &DiaryJob::Owner::birthday);
            if (owner != job_.owners.end()) {
                EXPECT_TRUE(isOfGroup(page->text, u"BIRTHDAY", owner->name)) << page->text;
            } else if (date == anniversary) {
                EXPECT_TRUE(isOfGroup(page->text, u"ANNIVERSARY", u"1")) << page->text;
            }
            if (date > anniversary)
                break;
            const auto [used, isNew] = lastUsed.try_emplace(page->text, date);
            repeats += !isNew && days::between(std::exchange(used->second, date), date) <= 60;
        }
        EXPECT_GE(lastUsed.size(), 200u);
        EXPECT_LE(repeats, 5);
        std::printf("seed %u: %zu different sentences, %d repeats\n", seed, lastUsed.size(),
                    repeats);
    }
}

} // namespace
