#include "player/diary/diary_tables.h"

#include "base/csvtable.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"
#include "player/diary/diary_keys.h"
#include "player/paths/paths.h"

namespace {

enum class Outcome { Taken, Skipped, EndOfTable };

WSTRING without(WSTRING text, const char16_t* character) {
    if (text.view().find(*character) != std::u16string_view::npos)
        text.RemoveChar(character);
    return text;
}

/// Reads the columns of one row from left to right. The first one that fails decides what becomes
/// of the row. Blanks count nowhere but in `raw`.
class Columns {
public:
    Columns(const STRINGLIST& columns, bool isFirst) : columns_(columns), isFirst_(isFirst) {}

    Outcome outcome() const { return outcome_; }
    void fail(Outcome outcome) {
        if (outcome_ == Outcome::Taken)
            outcome_ = outcome;
    }

    const WSTRING& raw(size_t at) const { return columns_[at]; }
    WSTRING text(size_t at) const { return without(columns_[at], u" "); }
    bool isEmpty(size_t at) const {
        return columns_[at].view().find_first_not_of(u' ') == std::u16string_view::npos;
    }
    int number(size_t at, Outcome otherwise = Outcome::Skipped) {
        int value = 0;
        if (!without(text(at), u"%").ToInt(&value))
            fail(otherwise);
        return value;
    }
    int numberOr(size_t at, int empty) { return isEmpty(at) ? empty : number(at); }
    /// 0 for an empty column.
    int key(size_t at, DiaryKeys keys) {
        const int value = DiaryKeyLookup(text(at).view(), keys);
        if (value == 0 && !isEmpty(at))
            fail(Outcome::Skipped);
        return value;
    }
    /// False when the column keeps the value of the row above, which the first row cannot.
    bool hasOwn(size_t at, Outcome inFirstRow) {
        if (isEmpty(at) && isFirst_)
            fail(inFirstRow);
        return !isEmpty(at);
    }

private:
    const STRINGLIST& columns_;
    bool isFirst_;
    Outcome outcome_ = Outcome::Taken;
};

// Each of these gets the row above, and changes what its own row says.

void readCodeRow(Columns& in, DIARY_CODE_ROW& row) {
    const auto inherited = [&](size_t at, int& value) {
        if (in.hasOwn(at, Outcome::EndOfTable))
            value = in.number(at);
    };
    row.number = in.number(0);
    if (in.hasOwn(1, Outcome::EndOfTable))
        row.key = in.text(1);
    inherited(2, row.percent);
    row.variant = in.text(3);
    if (row.variant.IsEmpty())
        in.fail(Outcome::EndOfTable);
    inherited(4, row.maxWeight);
    inherited(5, row.penalty);
    inherited(6, row.recovery);
    row.condition.p1 = in.numberOr(7, 0);
    row.condition.p2 = in.numberOr(8, 0);
    row.condition.code = in.key(9, kDiaryCodes);
    row.condition.rule = in.key(10, kDiarySentenceRules);
}

void readSentence(Columns& in, DIARY_SENTENCE& row) {
    constexpr std::u16string_view kOrders[] = {u"S", u"R"};
    row.number = in.number(0);
    if (in.hasOwn(1, Outcome::EndOfTable))
        row.key = in.text(1);
    if (in.hasOwn(2, Outcome::Skipped))
        row.variant = in.text(2);
    if (!in.isEmpty(3))
        row.isInOrder = in.key(3, kOrders) == diaryKey(u"S", kOrders);
    in.key(4, kDiaryImageRules); // has to be known, but chooses nothing
    row.mark = in.key(5, kDiaryMarks);
    row.type = in.numberOr(6, DIARY_SENTENCE::kAnyType);
    if (in.isEmpty(7))
        in.fail(Outcome::Skipped);
    row.text = in.raw(7);
}

void readImageRow(Columns& in, DIARY_IMAGE_ROW& row) {
    if (in.hasOwn(0, Outcome::Skipped))
        in.key(0, kDiaryImageRules); // its group, likewise
    row.rule = in.hasOwn(1, Outcome::Skipped) ? in.key(1, kDiaryImageRules) : 0;
    row.percent = in.number(2, Outcome::EndOfTable);
}

void readScribble(Columns& in, DIARY_SCRIBBLE& row) {
    if (in.hasOwn(0, Outcome::Skipped))
        row.mark = in.key(0, kDiaryMarks);
    row.file = {};
    if (in.hasOwn(1, Outcome::Skipped)) {
        row.subMark = in.key(1, kDiaryMarks);
        row.file = in.text(1).Concat(u".psd");
    }
}

template <class Row>
ARRAY<Row> parseTable(const WSTRING& text, size_t columnCount, void (*read)(Columns&, Row&)) {
    ARRAY<Row> rows;
    CSVTABLE table;
    table.ParseText(text);
    for (const STRINGLIST& columns : table.GetRows()) {
        const auto isBlank = [](const WSTRING& column) { return without(column, u" ").IsEmpty(); };
        if (columns.size() < columnCount || std::ranges::all_of(columns, isBlank))
            continue;
        Columns in(columns, rows.empty());
        Row row = rows.empty() ? Row() : rows.back();
        read(in, row);
        if (in.outcome() == Outcome::EndOfTable)
            break;
        if (in.outcome() == Outcome::Taken)
            rows.push_back(std::move(row));
    }
    return rows;
}

} // namespace

DiaryTables DiaryTables::load() {
    return parse(unscramble(PathDiaryCodeTable()), unscramble(PathDiarySentenceTable()),
                 unscramble(PathDiaryImageTable()), unscramble(PathDiaryScribbleTable()));
}

WSTRING DiaryTables::unscramble(const WSTRING& path) {
    const std::string found = platform::findForReading(platform::nativePath(path.view()));
    std::string bytes = platform::readFile(found).value_or("");
    std::ranges::transform(bytes, bytes.begin(), unscrambleDiaryByte);
    return platform::toWide(bytes);
}

DiaryTables DiaryTables::parse(const WSTRING& codes, const WSTRING& sentences,
                               const WSTRING& images, const WSTRING& scribbles) {
    return {parseTable(codes, 11, readCodeRow), parseTable(sentences, 8, readSentence),
            parseTable(images, 3, readImageRow), parseTable(scribbles, 3, readScribble)};
}
