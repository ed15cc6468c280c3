#include "base/record.h"
#include "player/library/feed.h"
#include "tests/player/library/library.h"

using namespace KOVAMEDIA2;
using testing::ElementsAre;

namespace {

using Tree = Library;

TEST_F(Tree, StoresClonesAndHandsOutTheLowestFreeId) {
    grow("a b c d");
    db.GetItemMedia(id['a'])->SetTitle(u"only the clone");
    db.SetItemTitle(id['c'], u"c\r\n2");
    db.RemoveItem(id['d']);
    db.RemoveItem(id['b']);
    db.RemoveItem(top);
    grow("x y z");
    EXPECT_EQ(drawn(top), "a c2 x y z");
    EXPECT_THAT((INT_LIST{id['x'], id['y'], id['z']}), ElementsAre(id['b'], id['d'], id['d'] + 1));
}

TEST_F(Tree, AnswersBadIdsAndIndexesWithNothing) {
    grow("a");
    for (const int bad : {-1, -7, 9999}) {
        EXPECT_EQ(db.GetChildCount(bad, nullptr, true), 0);
        EXPECT_EQ(db.GetChild(bad, 0), -1);
        EXPECT_EQ(db.GetChild(top, bad), -1);
        EXPECT_FALSE(db.GetItemMedia(bad));
        EXPECT_EQ(db.AddItem(bad, FILE_MEDIA()), -1);
        EXPECT_EQ(db.CopyItemTree(top, -1, bad), -1);
        EXPECT_EQ(db.GetTopItem(bad), -1);
        EXPECT_FALSE(db.SetCardItem(bad, id['a']));
        db.MoveChild(top, bad, 0);
        db.DeleteChildren(bad);
        db.AddToHistory(bad);
    }
    EXPECT_EQ(drawn(top), "a");
    EXPECT_EQ(drawn(SpecialFolder::Cards) + drawn(SpecialFolder::History), "");
}

TEST_F(Tree, MovesAChildBeforeAnother) {
    grow("a b c d");
    for (const auto& [from, to, order] :
         {std::tuple(0, 2, "b a c d"), {3, 0, "d b a c"}, {1, 4, "d a c b"}, {1, 2, "d a c b"}}) {
        db.MoveChild(top, from, to);
        EXPECT_EQ(drawn(top), order);
    }
}

TEST_F(Tree, CopiesAFolderIntoItselfAsItWasAndARadioFolderAlone) {
    grow("A(b C(d))");
    db.CopyItemTree(id['C'], 0, id['A']);
    EXPECT_EQ(drawn(top), "A(b C(A(b C(d)) d))");

    const int radio = db.AddItem(top, RADIO_FOLDER());
    db.AddItem(radio, RADIO_MEDIA());
    const int copy = db.CopyItemTree(top, -1, radio);
    EXPECT_EQ(db.GetChildCount(copy), 0);
    EXPECT_EQ(db.GetFillState(copy), FillState::NotFilled);
}

TEST_F(Tree, LoadsTheDeepestTreeThatItTakesAndNoDeeperOne) {
    int depth = 0;
    for (int item = top; (item = db.AddItem(item, FILE_FOLDER())) != -1;)
        ++depth;
    ASSERT_EQ(depth, ITEMTREE::kMaxDepth);
    const auto loads = [&](FILEWRITER& writer) {
        FILEREADER reader;
        reader.OpenMemory(
            {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()});
        return db.ITEMTREE::Load(reader, nullptr);
    };
    FILEWRITER writer;
    writer.OpenMemory();
    ASSERT_TRUE(db.ITEMTREE::Save(writer));
    EXPECT_TRUE(loads(writer));

    writer.OpenMemory();
    writeFields(writer, 3, INT32_MAX, kSpecialFolderCount, 1, 1);
    for (int item = 0; item < 200'000; ++item) {
        writeFields(writer, 1, item);
        WriteMediaRecord(writer, FILE_FOLDER());
        writeFields(writer, 1);
    }
    EXPECT_FALSE(loads(writer));
    EXPECT_EQ(drawn(top), "");
}

TEST_F(Tree, TheHistoryHoldsTheLastFiveTitlesAlsoWhenOneIsChosenFromIt) {
    grow("A(x) b c d e f");
    for (const char letter : std::string("bAcdef"))
        db.AddToHistory(id[letter]);
    EXPECT_EQ(drawn(SpecialFolder::History), "f e d c A(x)");
    db.AddToHistory(db.GetHistoryItem(4));
    EXPECT_EQ(drawn(SpecialFolder::History), "A(x) f e d c");
}

TEST_F(Tree, CursorsWalkToTheirBoundaryAndPassOverFolders) {
    grow("a B(c D() E(f)) g H()");
    const struct {
        char start, boundary;
        bool back;
        const char* walk;
    } cases[] = {{'a', 0, false, "acfg"}, {'B', 'B', false, "cf"}, {'a', 'g', false, "acf"},
                 {'c', 'c', false, "c"},  {'H', 0, true, "gfca"},  {'B', 'B', true, "fc"},
                 {'D', 'D', false, ""}};
    const int cursor = db.NewPlayCursor(true);
    for (const auto& [start, boundary, back, expected] : cases) {
        db.SetPlayCursor(cursor, id[start], id[start], boundary ? id[boundary] : top, -1);
        back ? db.SettlePlayCursorBack(cursor, Boundary::Second)
             : db.SettlePlayCursor(cursor, Boundary::Second);
        std::string walk;
        while (db.GetCurrentPlayItem() != -1) {
            walk += title(db.GetCurrentPlayItem());
            (db.*(back ? &ITEMTREE::StepPlayCursorBack : &ITEMTREE::StepPlayCursor))(
                cursor, Boundary::Second, false, nullptr);
        }
        EXPECT_EQ(walk, expected) << start;
    }

    bool ended = false;
    db.SetPlayCursor(cursor, id['f'], id['B'], -1, -1);
    EXPECT_TRUE(db.StepPlayCursor(cursor, Boundary::First, true, &ended));
    EXPECT_TRUE(ended);
    EXPECT_EQ(db.GetCursorItem(cursor), id['f']);
}

TEST_F(Tree, ARemovalClearsCursorsAndWatchesBeforeTheIdIsUsedAgain) {
    grow("A(b) c");
    const int cursor = db.NewPlayCursor(false), inside = db.NewItemWatch(id['b']),
              beside = db.NewItemWatch(id['c']);
    db.SetPlayCursor(cursor, id['b'], id['A'], id['c'], id['A']);
    db.RemoveItem(id['A']);
    grow("x y");
    EXPECT_TRUE(db.IsWatchCleared(inside));
    EXPECT_FALSE(db.IsWatchCleared(beside));
    EXPECT_THAT((INT_LIST{db.GetCursorItem(cursor), db.GetCursorFirstBoundary(cursor),
                          db.GetCursorSecondBoundary(cursor), db.GetCursorOwner(cursor)}),
                ElementsAre(-1, -1, id['c'], -1));
}

TEST_F(Tree, ACursorGoesOnFromTheGapThatItsItemLeaves) {
    const struct {
        const char *removed, *next, *previous;
    } cases[] = {{"c", "d", "b"}, {"cd", "---", "b"}, {"bc", "d", "---"}, {"dcb", "---", "---"}};
    const int cursor = db.NewPlayCursor(true);
    for (const auto& [removed, next, previous] : cases) {
        for (const auto& [step, expected] : {std::pair(&ITEMTREE::StepPlayCursor, next),
                                             {&ITEMTREE::StepPlayCursorBack, previous}}) {
            grow("a A(b c d) e");
            db.SetPlayCursor(cursor, id['c'], id['A'], id['A'], id['A']);
            for (const char letter : std::string(removed))
                db.RemoveItem(id[letter]);
            EXPECT_EQ(db.GetCurrentPlayItem(), -1);
            (db.*step)(cursor, Boundary::First, false, nullptr);
            EXPECT_EQ(title(db.GetCurrentPlayItem()), expected) << removed;
            db.DeleteChildren(top);
        }
    }

    bool ended = false;
    grow("A(b c) D(e)");
    db.SetPlayCursor(cursor, id['c'], id['A'], id['A'], id['A']);
    db.RemoveItem(id['c']);
    db.StepPlayCursor(cursor, Boundary::First, true, &ended);
    EXPECT_TRUE(ended);
    const int added = db.AddItem(id['A'], FILE_MEDIA());
    db.StepPlayCursor(cursor, Boundary::First, true, &ended);
    EXPECT_EQ(db.GetCurrentPlayItem(), added) << "what comes into the gap is next";

    db.SetPlayCursor(cursor, id['b'], id['A'], id['A'], id['A']);
    EXPECT_FALSE(db.MoveItem(id['A'], id['D']));
    EXPECT_TRUE(db.MoveItem(id['b'], id['D']));
    EXPECT_EQ(db.GetCurrentPlayItem(), id['b']);
    db.StepPlayCursor(cursor, Boundary::First, true, &ended);
    EXPECT_EQ(db.GetCurrentPlayItem(), added);

    db.RemoveItem(id['A']);
    db.StepPlayCursor(cursor, Boundary::First, true, &ended);
    EXPECT_TRUE(ended) << "it was to stay in that folder";

    grow("F(g h i j)");
    db.SetPlayCursor(cursor, id['i'], id['F'], id['F'], id['F']);
    db.RemoveItem(id['i']);
    db.MoveChild(id['F'], 1, 3);
    db.StepPlayCursor(cursor, Boundary::First, true, &ended);
    EXPECT_EQ(title(db.GetCurrentPlayItem()), "j") << "the gap does not move with its neighbour";
}

TEST_F(Tree, CardsAndTimedEntriesOwnTheirCopies) {
    grow("a b");
    db.SetCardItem(0, id['a']);
    db.SetCardItem(0, id['b']);
    EXPECT_EQ(drawn(SpecialFolder::Cards), "b");
    db.SetCardItem(0, -1);
    EXPECT_EQ(drawn(SpecialFolder::Cards), "");

    db.AddToHistory(id['a']);
    db.AddToHistory(id['b']);
    const TimedEvent event{u"Tea", 0, 1000};
    const int entry = db.AddTimedEntry(0, event, true);
    EXPECT_EQ(db.AddTimedEntry(1, event, true), -1);
    EXPECT_EQ(db.SetTimedEntry(entry, 2, true, event), -1);
    EXPECT_EQ(db.SetTimedEntry(entry + 1, 1, true, event), -1);
    EXPECT_EQ(db.SetTimedEntry(entry, 1, false, event), entry);
    EXPECT_EQ(drawn(SpecialFolder::Schedule), "b");
    db.SetTimedEntry(entry, 1, true, event);
    EXPECT_EQ(drawn(SpecialFolder::Schedule), "a");
    db.DeleteTimedEntry(entry);
    EXPECT_EQ(drawn(SpecialFolder::Schedule), "");
}

TEST(Handle, AListenerFollowsItsHandleAndEndsWithIt) {
    DATACTRL2::DataCtrlHandle shared;
    INT_LIST heard;
    {
        DATACTRL2::CK_DATACTRL window;
        window.Register(
            [](int kind, void* list, int, int) { static_cast<INT_LIST*>(list)->push_back(kind); },
            &heard);
        window.Attach(shared); // which has no database yet
        window.Attach(window);
        shared->ApplyFillResults(); // nothing to tell
        DATACTRL2::ChangeBatch{*shared, kChangeCard};
    }
    DATACTRL2::ChangeBatch{*shared, kChangeHistory};
    EXPECT_THAT(heard, ElementsAre(14));
}

TEST(Feed, SpeaksTheChosenPartsOfWhatIsNewInTheOrderOfTime) {
    RSS_FEED feed;
    feed.items = {{u"late", u"more", u"body", u"", u"", 30},
                  {u"undated"},
                  {u"read", u"", u"", u"", u"", 10},
                  {u"early", u"", u"", u"Monday", u"", 20}};
    feed.RemoveItemsNotNewer(10);
    feed.SortByDate();

    RSS_FEED_RECORD record;
    EXPECT_EQ(record.GetFlagBits(), 30u);
    EXPECT_EQ(record.ComposeItemText(0, feed), u"early . ");
    EXPECT_EQ(record.ComposeItemText(1, feed), u"late . more . body . ");
    EXPECT_EQ(record.ComposeItemText(2, feed), u"undated . ");
    EXPECT_EQ(record.ComposeItemText(3, feed), u"");
    record.SetFlagBits(33);
    EXPECT_TRUE(record.ComposeItemText(0, feed).view().starts_with(u"Monday . "));
    EXPECT_FALSE(record.NoItemField());
    record.itemFields = {1, 2, 0, 0, 0};
    EXPECT_TRUE(record.NoItemField());
}

TEST(Feed, ASummaryThatRepeatsTheTextIsReadOnlyWithoutIt) {
    const WSTRING whole = u"Our club met.\nTulips are\u3000in bloom… at last.";
    const std::pair<const char16_t*, bool> summaries[] = {
        {whole, true},
        {u"Our club met. Tulips […]", true},
        {u"Our club met.Tulips are in [...]\n", true},
        {u"Our club...", true},
        {u"Our club met. Tulips are in bloom…", true},
        {u"Our club met. Tulips are... Read more", true},
        {u"Our club met. Tulips are in […]\nAppeared first on Our News.", true},
        {u"Our club… Roses are what we like best", false},
        {u"Our club met. Roses […]", false},
        {u"Our club met. Tulips are in bloom… at last. All came.", false},
    };
    for (const auto& [summary, isRepeated] : summaries) {
        const RSS_FEED feed{.items = {{u"", summary, whole}}};
        const WSTRING both = WSTRING(summary).Concat(u" . ").Concat(whole).Concat(u" . ");
        RSS_FEED_RECORD record;
        EXPECT_EQ(record.ComposeItemText(0, feed), isRepeated ? whole.Concat(u" . ") : both);
        EXPECT_EQ(record.writtenItemText(0, feed) == whole, isRepeated) << WSTRING(summary);
        record.itemFields[RSS_FEED_RECORD::speakContent] = 0;
        EXPECT_EQ(record.writtenItemText(0, feed), summary);
    }
}

TEST(Connection, AStoredListIsCutToSixteenAndItsSelectionChecked) {
    for (const auto& [stored, address] : {std::pair(15, u"15"), {16, u"none"}, {-5, u"none"}}) {
        FILEWRITER writer;
        writer.OpenMemory();
        writeFields(writer, 2, 20);
        for (int robot = 0; robot < 20; ++robot)
            writeFields(writer, WSTRING(u"robot"),
                        WSTRING(platform::toWide(std::to_string(robot))));
        writeFields(writer, stored, KOVA_CONNECT_INFO::Address{10, 0, 0, 1}, false);
        FILEREADER reader;
        reader.OpenMemory(
            {reinterpret_cast<const char*>(writer.GetMemoryData()), writer.GetSize()});

        KOVA_CONNECT_INFO info;
        ASSERT_TRUE(info.Load(reader));
        WSTRING chosen = u"none";
        info.GetSelectedAddress(&chosen);
        EXPECT_EQ(chosen, address);
        EXPECT_EQ(info.GetCount(), 16);
        EXPECT_EQ(info.GetEntryAddress(-1), u"10.0.0.1");
    }
}

TEST(Connection, ASearchChoosesNoOtherRobotThanTheOwnerHas) {
    const KOVA_CONNECT_ENTRY pochi{u"Pochi", u"10.0.0.8"}, moved{u"Pochi", u"10.0.0.5"},
        nameless{u"10.0.0.8", u"10.0.0.8"}, lodger{u"Tama", u"10.0.0.8"},
        other{u"Tama", u"10.0.0.2"}, stranger{u"KOVA", u"10.0.0.3"}, newcomer{u"KOVA", u"10.0.0.4"};
    const struct {
        ARRAY<KOVA_CONNECT_ENTRY> known; ///< the last one is chosen
        ARRAY<KOVA_CONNECT_ENTRY> found;
        int chosen;
    } cases[] = {
        {{}, {other, pochi}, 0},
        {{pochi}, {other, pochi}, 1},
        {{other, pochi}, {pochi}, 0},
        {{pochi}, {other, nameless}, 1}, // it was slow to tell its name
        {{pochi}, {other, moved}, 1},
        {{pochi}, {moved, lodger}, 0},
        {{pochi}, {other}, -1},
        {{pochi}, {lodger}, -1},
        {{pochi}, {moved, {u"Pochi", u"10.0.0.9"}}, -1},
        {{moved, pochi}, {moved}, -1},
        {{stranger}, {newcomer}, -1}, // as all new robots are called
    };
    for (const auto& [known, found, expected] : cases) {
        SCOPED_TRACE(&known - &cases[0].known);
        KOVA_CONNECT_INFO info;
        if (!known.empty())
            info.SetFound(known);
        info.SetAll(false, int(known.size()) - 1, {});
        info.SetFound(found);
        int chosen = 0;
        info.GetSelection(nullptr, &chosen);
        EXPECT_EQ(chosen, expected);
        if (chosen == -1) {
            info.SetFound({other});
            EXPECT_FALSE(info.GetSelectedAddress(nullptr)) << "nor does the next search";
            info.SetFound({other, known.back()});
            info.GetSelection(nullptr, &chosen);
            EXPECT_EQ(chosen, 1) << "until it answers again";
            info.SetAll(false, -1, {});
            info.SetFound({other, known.back()});
            EXPECT_FALSE(info.GetSelectedAddress(nullptr)) << "the owner wants none";
        }
    }
}

} // namespace
