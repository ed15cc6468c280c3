#include "player/motions/keyword_table.h"

#include "base/record.h"
#include "player/motions/motion_table.h"
#include "player/motions/table_xml.h"
#include "player/paths/limits.h"

namespace {

constexpr uint32_t kTableVersion = 1;
constexpr uint32_t kEntryVersion = 1;

KEYWORD_ENTRY readKeyword(const XMLNODE& contents) {
    KEYWORD_ENTRY entry;
    for (const XMLNODE& field : contents.children) {
        if (field.name == u"KEYWORD" && !field.children.empty())
            entry.keyword = field.GetChildText();
        else if (field.name == u"ID")
            entry.motionId = hexNumberOf(field).value_or(entry.motionId);
        else if (field.name == u"MW")
            entry.mw = hexNumberOf(field).value_or(entry.mw) != 0;
    }
    entry.Revalidate();
    return entry;
}

} // namespace

void KEYWORD_ENTRY::Set(const WSTRING& word, uint32_t id, uint8_t mwFlag, uint8_t infFlag) {
    keyword = word;
    motionId = id;
    mw = mwFlag;
    inf = infFlag;
    Revalidate();
}

void KEYWORD_ENTRY::Revalidate() {
    const MOTION_TABLE& gestures = GetMotionTable(kMotionTableTts);
    const int slot = gestures.FindMotion(motionId, mw, inf);
    valid = slot != -1;
    motionTitle = gestures.GetEntryTitle(slot);
}

bool KEYWORD_ENTRY::Write(FILEWRITER& writer) const {
    return writeFields(writer, kEntryVersion, keyword, motionId, mw, inf);
}

bool KEYWORD_ENTRY::Read(FILEREADER& reader) {
    KEYWORD_ENTRY read;
    if (!readVersion(reader, kEntryVersion) ||
        !readFields(reader, read.keyword, read.motionId, read.mw, read.inf))
        return false;
    Set(read.keyword, read.motionId, read.mw, read.inf);
    return true;
}

bool KEYWORD_TABLE::Load(const char16_t* path) {
    XMLREADER reader;
    if (!reader.LoadFile(path))
        return false;
    const XMLNODE* table = reader.GetTree().FindChild(u"KEYWORDTABLE");
    if (!table)
        return true;
    for (const XMLNODE& group : table->children) {
        if (group.name != u"ENTRY")
            continue;
        for (const XMLNODE& contents : group.children) {
            if (contents.name != u"CONTENTS")
                continue;
            if (KEYWORD_ENTRY entry = readKeyword(contents); entry.valid)
                entries_.push_back(std::move(entry));
        }
    }
    return true;
}

const KEYWORD_ENTRY* KEYWORD_TABLE::GetAt(int index) const {
    return index >= 0 && index < GetCount() ? &entries_[index] : nullptr;
}

int KEYWORD_TABLE::FindKeyword(const char16_t* text) const {
    const auto found = std::ranges::find(entries_, WSTRING(text), &KEYWORD_ENTRY::keyword);
    return found == entries_.end() ? -1 : int(found - entries_.begin());
}

bool KEYWORD_TABLE::AddKeyword(const WSTRING& keyword, int table, int slot, bool replace) {
    KEYWORD_ENTRY entry;
    entry.keyword = keyword;
    const int present = FindKeyword(keyword);
    if (table != kMotionTableTts || (present != -1 && !replace) ||
        !GetMotionTable(table).GetEntryKeys(slot, &entry.motionId, &entry.mw, &entry.inf))
        return false;
    entry.Revalidate();
    RemoveAt(present);
    entries_.push_back(std::move(entry));
    return true;
}

bool KEYWORD_TABLE::RemoveAt(int index) {
    if (!GetAt(index))
        return false;
    entries_.erase(entries_.begin() + index);
    return true;
}

ARRAY<KEYWORD_MATCH> KEYWORD_TABLE::MatchKeywords(const char16_t* text) const {
    const std::u16string_view whole = text;
    ARRAY<KEYWORD_MATCH> all;
    for (const KEYWORD_ENTRY& entry : entries_) {
        const std::u16string_view word = entry.keyword.view();
        if (!entry.valid || word.empty())
            continue;
        for (size_t at = whole.find(word); at != whole.npos;
             at = whole.find(word, at + word.size()))
            all.push_back({int(at), entry.motionId, entry.mw, entry.inf});
    }
    // Stable: of two at one place, the one that stands first in the table is played.
    std::ranges::stable_sort(all, {}, &KEYWORD_MATCH::position);

    ARRAY<KEYWORD_MATCH> kept;
    for (const KEYWORD_MATCH& match : all) {
        if (kept.empty() || match.position - kept.back().position >= GetKeywordMatchLimit())
            kept.push_back(match);
    }
    return kept;
}

bool KEYWORD_TABLE::Write(FILEWRITER& writer) const {
    return writeFields(writer, kTableVersion, uint32_t(entries_.size())) &&
           std::ranges::all_of(entries_,
                               [&](const KEYWORD_ENTRY& entry) { return entry.Write(writer); });
}

bool KEYWORD_TABLE::Read(FILEREADER& reader) {
    uint32_t count = 0;
    if (!readVersion(reader, kTableVersion) || !readFields(reader, count))
        return false;
    ARRAY<KEYWORD_ENTRY> read; // grows with what is there, not by the count
    while (read.size() < count) {
        if (!read.emplace_back().Read(reader))
            return false;
    }
    entries_ = std::move(read);
    return true;
}
