// Rules, tables and generator, on a past that the tests make up.

#include "player/diary/diary_keys.h"
#include "tests/player/diary/diary_fixture.h"
#include "tests/support/programs.h"

#include <fstream>
#include <set>

namespace {

using testing::HasSubstr;

struct Past : DIARYPARSER1::INTERFACE_diaryparser1 {
    bool IsCancelled() const override { return isCancelled; }
    const DIARYSRC_RECORD* GetPreviousSource(int) override { return before ? &*before : nullptr; }
    std::optional<Totals> GetTotals(int from, int to) override {
        EXPECT_EQ(days::between(from, to), 7);
        return totals;
    }
    WSTRING GetOwnerName(size_t owner) const override { return owners[owner].name; }
    int GetOwnerBirthday(size_t owner) const override { return owners[owner].birthday; }
    WSTRING GetRobotName() const override { return u"Pochi"; }
    const ARRAY<DIARY_FILE_ENTRY>& GetFileList() const override { return files; }
    const PhotoLists& GetPhotoLists() const override { return photos; }
    const USAGE_LOG& GetUsageLog() const override { return usage; }
    bool HasRobotImage(int, RobotImage which) const override { return which == robotImage; }

    DIARY_RULE_CONTEXT day() { return {record, date, startDate, totalWalk, *this}; }

    DIARYSRC_RECORD record{};
    int date = 20241225; // a Wednesday
    int startDate = 20231215, totalWalk = 1000;
    std::optional<DIARYSRC_RECORD> before;
    std::optional<Totals> totals;
    DiaryJob::Owner owners[3] = {{u"Mika", 101}, {u"[YEAR]", 1225}, {u"Aiko"}};
    ARRAY<DIARY_FILE_ENTRY> files;
    PhotoLists photos;
    USAGE_LOG usage;
    std::optional<RobotImage> robotImage;
    bool isCancelled = false;
};

class Generator : public DiaryFixture {
protected:
    /// The texts of so many days, with a restart before each.
    STRINGLIST write(int count, const DiaryTables& tables) {
        STRINGLIST texts;
        while (std::ssize(texts) < count) {
            DIARY_TEXTGEN generator(draw_);
            generator.Load(tables);
            const DiaryEntry entry = generator.Generate(past_.day()).value();
            generator.Commit(entry);
            texts.push_back(entry.text);
        }
        return texts;
    }

    static constexpr char16_t kIllustration[] = u"TYPE_ILLUSTRATION,ILLUSTRATION_n,100%";
    RandomDraw draw_{1};
    Past past_;
};

TEST_F(Generator, EachRuleHoldsUpToItsEdgeAndNoFurther) {
    past_.record[kFieldBaby] = 31;
    past_.record[kFieldSkillWalk] = 50;
    past_.record[kFieldBehaviorWalk] = 3;
    past_.record[kFieldSeenBall] = 20;
    past_.record[kFieldOperationTime] = 3600;
    past_.record[kFieldStartDay] = 20211225;
    past_.before = past_.record;
    (*past_.before)[kFieldBaby] = 30;
    (*past_.before)[kFieldSkillWalk] = 48;
    past_.totals = {.ball = 0, .bone = 1, .walk = 0};
    past_.files = {{u"a", 20241201}, {u"b", 20241222}, {u"c", 20241225}, {u"d", 20241226}};
    past_.photos[kPhotoOwner] = {{u"IMG30001", 20241225, 1}, {u"IMG50001", 20241225, 2}};
    past_.photos[kPhotoFavorite] = {{u"IMG60001", 20241225, 1}};
    past_.photos[kPhotoOnCommand] = {{u"IMG00001", 20241224, 1}};
    past_.usage.Add(20241225, {2, 0, 1});

    const char16_t* const no = nullptr;
    const struct {
        std::u16string_view rule, code;
        int p1, p2;
        const char16_t* a1;
    } cases[] = {{u"START_BABY", u"", 99, 0, no},
                 {u"START_ADULT", u"", 0, 0, no},
                 {u"DAYS", u"", 376, 0, u""},
                 {u"DAYS", u"", 375, 0, no},
                 {u"START_DAY", u"", 0, 0, u"3"},
                 {u"GROWTH", u"", 31, 0, u""},
                 {u"GROWTH", u"", 30, 0, no},
                 {u"GROWTH_ADULT", u"", 30, 0, u""},
                 {u"GROWTH_ADULT", u"", 29, 0, no},
                 {u"GROWTH_ADULT", u"", 31, 0, no},
                 {u"SKILL", u"WALK", 49, 0, u""},
                 {u"SKILL", u"BALL", 49, 0, no},
                 {u"OWNER_PRE_BIRTHDAY", u"", 0, 0, u"Mika"},
                 {u"OWNER_BIRTHDAY", u"", 0, 0, u"[YEAR]"},
                 {u"DATE", u"", 1225, 0, u""},
                 {u"DATE", u"", 1224, 0, no},
                 {u"DATE_PRE", u"", 1225, 1225, u""},
                 {u"DATE_PRE", u"", 1226, 1231, no},
                 {u"OWNER", u"", 0, 0, u"Aiko"},
                 {u"KOVANAME", u"", 0, 0, no},
                 {u"BEHAVIOR", u"WALK", 3, 0, u""},
                 {u"BEHAVIOR", u"WALK", 4, 0, no},
                 {u"BEHAVIOR", u"BALL", 0, 0, no},
                 {u"PHOTO", u"FAVORITES", 0, 0, u""},
                 {u"PHOTO", u"PHOTO", 0, 0, no},
                 {u"RECOGNITION", u"BALL", 20, 0, u""},
                 {u"RECOGNITION", u"BALL", 21, 0, no},
                 {u"SEASON", u"12", 0, 0, u""},
                 {u"SEASON", u"3", 0, 0, no},
                 {u"WEEK", u"3", 0, 0, u""},
                 {u"WEEK", u"0", 0, 0, no},
                 {u"WALKING_DISTANCE", u"", 1000, 1001, u""},
                 {u"WALKING_DISTANCE", u"", 0, 1000, no},
                 {u"OPERATION_TIME", u"", 3599, 0, u""},
                 {u"OPERATION_TIME", u"", 3600, 0, no},
                 {u"OFF_DAY", u"", 3, 0, u""},
                 {u"OFF_DAY", u"", 4, 0, no},
                 {u"NO_PLAY", u"BALL", 0, 0, u""},
                 {u"NO_PLAY", u"BONE", 0, 0, no},
                 {u"ZVK_NAVIGATOR", u"", 2, 0, u""},
                 {u"ZVK_PLAYER", u"", 1, 0, no},
                 {u"ZVK_SCHEDULER", u"", 1, 0, u""}};
    for (const auto& [rule, code, p1, p2, a1] : cases) {
        const auto finding = testSentenceRule(
            {DiaryKeyLookup(rule, kDiarySentenceRules), DiaryKeyLookup(code, kDiaryCodes), p1, p2},
            past_.day());
        EXPECT_EQ(finding ? finding->a1 : WSTRING(u"no"), a1 ? a1 : u"no")
            << WSTRING(rule) << " " << WSTRING(code) << " " << p1;
    }

    // What cannot be fetched proves nothing.
    past_.before.reset();
    past_.totals.reset();
    EXPECT_FALSE(testSentenceRule({diarySentenceRule(u"GROWTH_ADULT"), 0, 30}, past_.day()));
    EXPECT_FALSE(
        testSentenceRule({diarySentenceRule(u"NO_PLAY"), diaryCode(u"BALL")}, past_.day()));
}

TEST_F(Generator, TablesInheritFromTheRowAboveAndPassOverNonsense) {
    const DiaryTables tables = DiaryTables::parse(
        u"number,key,%,variant,max,penalty,recovery,p1,p2,code,rule\r\n"
        u"1, K 1 ,30%,A,100,50,5,7,,BALL "
        u"KICK,OTHERS\r\n2,K2,30%,A,100,50,5,7,,BALL_KICK,BEHAVIOR\r\n"
        u",,,,,,,,,,\r\n3,short\r\n4,,,B,,,9,,,,\r\n5,K,1,,1,1,1,,,,OTHERS\r\n6,K,1,A,1,1,1,,,,"
        u"\r\n",
        u"1,K,,S,,,,first has no variant\r\n2,K,A,,,STAR1,2,\"a, \"\"b\"\" \"\r\n3,,,S,,,, "
        u"\r\n4,,,S,,,,c\r\n",
        u"TYPE_ZVK,,50\r\nTYPE_ZVK,ZVK_START,50\r\n,,60\r\n,AUTONOMY,\r\n,OWNER_1,70\r\n",
        u"TYPE_MARK1,STAR1,\r\n,STAR2,\r\n,,a note\r\n");

    ASSERT_EQ(tables.codeRows.size(), 2u);
    const DIARY_CODE_ROW& heir = tables.codeRows[1];
    EXPECT_EQ(std::tuple(heir.number, heir.key, heir.percent, heir.penalty, heir.recovery,
                         heir.condition.p1, heir.condition.rule),
              std::tuple(4, WSTRING(u"K2"), 30, 50, 9, 0, 0));
    ASSERT_EQ(tables.sentences.size(), 2u);
    EXPECT_EQ(tables.sentences[0].text, u"a, \"b\" ");
    EXPECT_FALSE(tables.sentences[0].isInOrder);
    const DIARY_SENTENCE& last = tables.sentences[1];
    EXPECT_EQ(std::tuple(last.variant, last.isInOrder, last.mark, last.type),
              std::tuple(WSTRING(u"A"), true, 0, -1));
    ASSERT_EQ(tables.imageRows.size(), 2u);
    EXPECT_EQ(tables.imageRows[1].rule, 0);
    ASSERT_EQ(tables.scribbles.size(), 3u);
    EXPECT_EQ(tables.scribbles[1].file, u"STAR2.psd");
    EXPECT_EQ(tables.scribbles[2].file, u"");
}

TEST_F(Generator, ARowRestsAndItsSentencesGoRoundAcrossRestarts) {
    const DiaryTables tables =
        DiaryTables::parse(u"1,K,100,A,100,200,100,,,,OTHERS\r\n2,K,100,B,100,0,0,,,,OTHERS",
                           u"1,K,A,S,,,,a\r\n2,,,,,,5,for another type\r\n3,,,,,,0,b\r\n4,,B,,,,,-",
                           kIllustration, u"");
    EXPECT_THAT(write(7, tables),
                testing::ElementsAreArray(STRINGLIST{u"a", u"-", u"-", u"b", u"-", u"-", u"a"}));
}

TEST_F(Generator, DaysOfOneSecondGetDifferentDrawsAndEachSentenceItsTurn) {
    std::u16string sentences;
    for (char16_t letter = u'a'; letter <= u'i'; ++letter)
        sentences +=
            std::u16string{char16_t(letter - u'a' + u'1')} + u",K,A,R,,,," + letter + u"\r\n";
    const STRINGLIST texts = write(
        18, DiaryTables::parse(u"1,K,100,A,100,0,0,,,,OTHERS", sentences, kIllustration, u""));
    const STRINGLIST first(texts.begin(), texts.begin() + 9),
        second(texts.begin() + 9, texts.end());
    EXPECT_EQ(std::set(first.begin(), first.end()).size(), 9u);
    EXPECT_NE(first, second);
    EXPECT_THAT(second, testing::UnorderedElementsAreArray(first));
}

TEST_F(Generator, ABirthdayFillsItsTagsAndTakesItsOwnersPhoto) {
    past_.photos[kPhotoOwner] = {{u"IMG30001", 20240101, 1}, {u"IMG40001", 20240101, 1}};
    DIARY_TEXTGEN generator(draw_);
    generator.Load(DiaryTables::parse(
        u"1,K,100,A,100,0,0,4,5,,OWNER_BIRTHDAY",
        u"1,K,A,S,,STAR2,,[A1] [P1][P2] [KOVA_NAME] [TODAY] [YEAR] [YEARS] [OWNER_NAME_1] "
        u"[OWNER_BIRTHDAY_1] [OWNER_NAME_3]",
        u"TYPE_OWNER,ALREADY,100", u"TYPE_MARK1,STAR1,\r\n,STAR2,"));
    const DiaryEntry entry = generator.Generate(past_.day()).value();
    EXPECT_EQ(entry.text, u"[YEAR] 45 Pochi 25 December 2024 1 Mika 1 January [OWNER_NAME_3]");
    EXPECT_EQ(entry.photoName, u"IMG40001");
    EXPECT_EQ(entry.scribble, u"STAR2.psd");

    past_.isCancelled = true;
    EXPECT_FALSE(generator.Generate(past_.day()));
    past_.isCancelled = false;
    past_.photos = {};
    EXPECT_FALSE(generator.Generate(past_.day())) << "no row gives a picture";
}

/// A day on which the condition holds, and as little else as can be.
Past dayFor(const DiaryCondition& condition, int date) {
    const auto [rule, code, p1, p2] = condition;
    const std::u16string_view key = DiaryKeyName(rule, kDiarySentenceRules);
    Past past;
    past.date = date;
    past.startDate = key.starts_with(u"START_") && key != u"START_DAY"
                         ? date
                         : days::add(date, key == u"DAYS" ? -p1 : -3000);
    past.totalWalk = p1;
    past.owners[0].birthday = key == u"OWNER_PRE_BIRTHDAY" ? days::add(date, 7) % 10000 : 0;
    past.owners[1].birthday = key == u"OWNER_BIRTHDAY" ? date % 10000 : 0;
    past.record[kFieldStartDay] = key == u"START_DAY" ? date - 40000 : date;
    past.record[kFieldBaby] = p1 + (key == u"GROWTH_ADULT");
    past.record[kFieldKovaName] = key == u"KOVANAME";
    past.record[kFieldOperationTime] = p1 + 1;
    for (const auto field : {behaviorField(code), recognitionField(code), skillField(code)})
        if (field)
            past.record[*field] = p1 + 1;
    if (key == u"SKILL" || key == u"GROWTH_ADULT") {
        past.before = past.record;
        --(*past.before)[skillField(code).value_or(kFieldBaby)];
    }
    if (key == u"NO_PLAY")
        past.totals = {code != diaryCode(u"BALL"), code != diaryCode(u"BONE"),
                       code != diaryCode(u"WALK")};
    if (key == u"OFF_DAY")
        past.files = {{u"", days::add(date, -p1)}};
    if (key == u"PHOTO" || key == u"OWNER")
        past.photos.fill({{u"IMG3", date, 1}});
    if (key.starts_with(u"ZVK"))
        past.usage.Add(date, {p1, p1, p1});
    return past;
}

TEST_F(Generator, EachShippedRowCanBeReachedAndEachRuleAndBehaviourHasOne) {
    const DiaryTables tables = DiaryTables::load();
    std::set<int> rules, behaviours;
    for (const DIARY_CODE_ROW& row : tables.codeRows) {
        rules.insert(row.condition.rule);
        if (row.condition.rule == diarySentenceRule(u"BEHAVIOR"))
            behaviours.insert(row.condition.code);

        bool isReached = false;
        for (int date = 20240101; date < 20250101 && !isReached; date = days::add(date, 1)) {
            Past past = dayFor(row.condition, date);
            // Only a row that is always taken bars the way; any other may be passed over or rest.
            const auto first = std::ranges::find_if(tables.codeRows, [&](const auto& other) {
                return (&other == &row || (other.percent == 100 && other.penalty == 0)) &&
                       testSentenceRule(other.condition, past.day());
            });
            isReached = first != tables.codeRows.end() && &*first == &row;
        }
        EXPECT_TRUE(isReached && row.percent > 0) << row.variant;
    }
    EXPECT_EQ(rules.size(), 26u);
    EXPECT_EQ(behaviours.size(), 67u);
}

TEST_F(Generator, TheToolRefusesWhatTheProgramWouldPassOverInSilence) {
    namespace fs = std::filesystem;
    const fs::path work = native(PathDiaryFolder());
    const auto complaint = [&](const char* file, const char* addition, const fs::path& scribbles) {
        fs::copy(DIARY_SOURCES, work,
                 fs::copy_options::overwrite_existing | fs::copy_options::recursive);
        std::ofstream(work / file, std::ios::app) << addition << '\n';
        const Ran ran = runProgram(
            {"sh", "-c", "exec \"$@\" 2>&1", "sh", DIARY_TOOL, work, scribbles, work / "out"});
        return ran.exitCode == 0 ? "none" : ran.output;
    };
    const fs::path drawn = platform::shippedFolder() + "system/scribble";
    EXPECT_EQ(complaint("rows.txt", "", drawn), "none");
    EXPECT_THAT(complaint("rows.txt", "999 NEW BEHAVIOR DEPENDS 1 - 50 9", drawn),
                HasSubstr("DEPENDS"));
    EXPECT_THAT(complaint("rows.txt", "999 NEW OTHERS - - - 50 9", drawn),
                HasSubstr("no sentences"));
    EXPECT_THAT(complaint("sentences.txt", "101 あ | a", drawn), HasSubstr("doubled"));
    EXPECT_THAT(complaint("sentences.txt", "99999 あ | [A1]", drawn), HasSubstr("[A1]"));
    EXPECT_THAT(complaint("rows.txt", "", work), HasSubstr("HAPPY.psd"));
}

} // namespace
