#include "player/diary/diary_textgen.h"

#include "base/program.h"
#include "platform/files/byte_writer.h"
#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/files/safe_file.h"
#include "player/diary/diary_texts.h"
#include "player/paths/paths.h"

#include <limits>

namespace {

constexpr uint32_t kStateVersion = 3;

std::string statePath() {
    return platform::nativePath(PathDiaryStateFile().view());
}

/// `date` is yyyymmdd or mmdd.
WSTRING monthAndDay(int date) {
    return formatDiaryDate(kTextMonthAndDay, date / 100 % 100, date % 100);
}

/// A tag that cannot be filled stays. What is put in, a name for example, is not searched again.
WSTRING fillTags(const WSTRING& text, const DiaryCondition& condition, const WSTRING& a1,
                 const DIARY_RULE_CONTEXT& day) {
    const int year = day.date / 10000;
    ARRAY<std::pair<WSTRING, WSTRING>> tags = {{u"[P1]", decimalText(condition.p1)},
                                               {u"[P2]", decimalText(condition.p2)},
                                               {u"[A1]", a1},
                                               {u"[KOVA_NAME]", day.source.GetRobotName()},
                                               {u"[TODAY]", monthAndDay(day.date)},
                                               {u"[YEAR]", decimalText(year)}};
    if (day.startDate != 0)
        tags.emplace_back(u"[YEARS]", decimalText(year - day.startDate / 10000));
    for (size_t owner = 0; owner < kDiaryOwnerCount; ++owner) {
        const int birthday = day.source.GetOwnerBirthday(owner);
        if (birthday == 0)
            continue;
        const std::u16string end{char16_t(u'1' + owner), u']'};
        tags.emplace_back(u"[OWNER_NAME_" + end, day.source.GetOwnerName(owner));
        tags.emplace_back(u"[OWNER_BIRTHDAY_" + end, monthAndDay(birthday));
    }
    return replaceMarks(text, tags);
}

/// A count, then that many pairs of a row's number and its value. Unknown numbers are passed over.
template <class Row, class Value>
bool readValues(ByteReader& in, const ARRAY<Row>& rows, ARRAY<Value>& values) {
    for (uint32_t left = in.u32(); left > 0 && in.ok(); --left) {
        const auto row = std::ranges::find(rows, in.i32(), &Row::number);
        const Value value = in.value<Value>();
        if (row != rows.end())
            values[size_t(row - rows.begin())] = value;
    }
    return in.ok();
}

template <class Row, class Value>
void writeValues(ByteWriter& out, const ARRAY<Row>& rows, const ARRAY<Value>& values) {
    out.u32(uint32_t(rows.size()));
    for (size_t i = 0; i < rows.size(); ++i)
        out.put(int32_t(rows[i].number)).put(values[i]);
}

} // namespace

bool DIARY_TEXTGEN::Load(DiaryTables tables) {
    tables_ = std::move(tables);
    weights_.clear();
    for (const DIARY_CODE_ROW& row : tables_.codeRows)
        weights_.push_back(row.maxWeight);
    used_.assign(tables_.sentences.size(), 0);

    if (readState(platform::readFile(statePath()).value_or("")))
        return true;
    platform::keepDamagedFile(statePath());
    return false;
}

std::optional<DiaryEntry> DIARY_TEXTGEN::Generate(const DIARY_RULE_CONTEXT& day) {
    DiaryEntry entry{.characterType = day.record[kFieldCharacterType]};
    const auto finding = chooseSubject(day, entry);
    if (!finding || !choosePicture(day, finding->imageKind, entry))
        return {};
    const DIARY_SENTENCE& sentence = tables_.sentences[entry.sentence];
    entry.text =
        fillTags(sentence.text, tables_.codeRows[entry.codeRow].condition, finding->a1, day);
    entry.scribble = chooseScribble(sentence.mark);
    return entry;
}

std::optional<DiaryFinding> DIARY_TEXTGEN::chooseSubject(const DIARY_RULE_CONTEXT& day,
                                                         DiaryEntry& entry) {
    for (size_t i = 0; i < tables_.codeRows.size(); ++i) {
        const DIARY_CODE_ROW& row = tables_.codeRows[i];
        if (!isDrawn(row.percent) || !isDrawn(weights_[i]))
            continue;
        auto finding = testSentenceRule(row.condition, day);
        if (day.source.IsCancelled())
            return {};
        if (const auto sentence =
                finding ? chooseSentence(row, entry.characterType) : std::nullopt) {
            entry.codeRow = i;
            entry.sentence = *sentence;
            return finding;
        }
    }
    return {};
}

std::optional<size_t> DIARY_TEXTGEN::chooseSentence(const DIARY_CODE_ROW& row, int characterType) {
    const ARRAY<size_t> group = groupOf(row, characterType);
    if (group.empty())
        return {};
    ARRAY<size_t> unused = group;
    std::erase_if(unused, [this](size_t sentence) { return used_[sentence]; });
    if (!unused.empty() && tables_.sentences[unused.front()].isInOrder)
        return unused.front();
    const ARRAY<size_t>& candidates = unused.empty() ? group : unused;
    return candidates[size_t(draw_.below(int(candidates.size())))];
}

bool DIARY_TEXTGEN::choosePicture(const DIARY_RULE_CONTEXT& day, int imageKind, DiaryEntry& entry) {
    for (const DIARY_IMAGE_ROW& row : tables_.imageRows) {
        if (!isDrawn(row.percent))
            continue;
        if (const auto photoName = testImageRule(row.rule, imageKind, day)) {
            entry.imageRule = row.rule;
            entry.photoName = *photoName;
            return true;
        }
    }
    return false;
}

WSTRING DIARY_TEXTGEN::chooseScribble(int mark) {
    for (const auto column : {&DIARY_SCRIBBLE::mark, &DIARY_SCRIBBLE::subMark}) {
        STRINGLIST files;
        for (const DIARY_SCRIBBLE& scribble : tables_.scribbles)
            if (scribble.*column == mark)
                files.push_back(scribble.file);
        if (!files.empty())
            return files[size_t(draw_.below(int(files.size())))];
    }
    return {};
}

ARRAY<size_t> DIARY_TEXTGEN::groupOf(const DIARY_CODE_ROW& row, int characterType) const {
    ARRAY<size_t> group;
    for (size_t i = 0; i < tables_.sentences.size(); ++i) {
        const DIARY_SENTENCE& sentence = tables_.sentences[i];
        if (sentence.variant == row.variant && sentence.key == row.key &&
            (sentence.type == characterType || sentence.type == DIARY_SENTENCE::kAnyType))
            group.push_back(i);
    }
    return group;
}

void DIARY_TEXTGEN::Commit(const DiaryEntry& entry) {
    for (size_t i = 0; i < weights_.size(); ++i) {
        const DIARY_CODE_ROW& row = tables_.codeRows[i];
        const int64_t weight = weights_[i];
        const int64_t next = i == entry.codeRow
                                 ? weight - row.penalty
                                 : std::min<int64_t>(weight + row.recovery, row.maxWeight);
        weights_[i] = int32_t(std::max<int64_t>(next, std::numeric_limits<int32_t>::min()));
    }

    used_[entry.sentence] = 1;
    const ARRAY<size_t> group = groupOf(tables_.codeRows[entry.codeRow], entry.characterType);
    if (std::ranges::all_of(group, [this](size_t sentence) { return used_[sentence]; }))
        for (const size_t sentence : group)
            used_[sentence] = 0;
    saveState();
}

bool DIARY_TEXTGEN::readState(std::string_view bytes) {
    ByteReader in(bytes);
    auto weights = weights_;
    auto used = used_;
    if (in.u32() != kStateVersion || !readValues(in, tables_.codeRows, weights) ||
        !readValues(in, tables_.sentences, used))
        return false;
    weights_ = std::move(weights);
    used_ = std::move(used);
    return true;
}

void DIARY_TEXTGEN::saveState() const {
    ByteWriter out;
    out.u32(kStateVersion);
    writeValues(out, tables_.codeRows, weights_);
    writeValues(out, tables_.sentences, used_);
    platform::saveFile(statePath(),
                       {reinterpret_cast<const char*>(out.data().data()), out.data().size()});
}
