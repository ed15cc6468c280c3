#include "player/motions/motion_table.h"

#include "base/record.h"
#include "player/motions/table_xml.h"
#include "player/paths/paths.h"

#include <array>

namespace {

std::array<MOTION_TABLE, kMotionTableCount>& allTables() {
    static std::array<MOTION_TABLE, kMotionTableCount> tables;
    return tables;
}

constexpr struct {
    const char16_t* name;
    int shift;
} kIdBytes[] = {{u"L_ID", 24}, {u"M_ID", 16}, {u"S_ID", 8}, {u"LEVEL", 0}};

void setNumber(MOTION_ENTRY& entry, const WSTRING& field, uint32_t number) {
    if (field == u"ID")
        entry.id = number;
    else if (field == u"MW")
        entry.mw = number != 0;
    else if (field == u"INF")
        entry.inf = number != 0;
    for (const auto& byte : kIdBytes) {
        if (field == byte.name)
            entry.id = (entry.id & ~(0xFFu << byte.shift)) | (number & 0xFF) << byte.shift;
    }
}

MOTION_ENTRY readMotion(const XMLNODE& contents) {
    MOTION_ENTRY entry;
    for (const XMLNODE& field : contents.children) {
        if (field.name == u"TITLE" && !field.children.empty())
            entry.title = field.GetChildText();
        else if (const auto number = hexNumberOf(field))
            setNumber(entry, field.name, *number);
    }
    return entry;
}

size_t indexAt(float fraction, size_t count) {
    return size_t(std::min(double(count) * fraction, double(count - 1)));
}

template <class List, class Test>
int indexOf(const List& list, Test test) {
    const auto found = std::ranges::find_if(list, test);
    return found == list.end() ? -1 : int(found - list.begin());
}

void giveKeys(const MOTION_ENTRY& entry, uint32_t* id, uint8_t* mw, uint8_t* inf) {
    setOut(id, entry.id);
    setOut(mw, entry.mw);
    setOut(inf, entry.inf);
}

} // namespace

bool MOTION_TABLE::Load(const char16_t* path) {
    XMLREADER reader;
    if (!reader.LoadFile(path))
        return false;
    *this = {};
    const XMLNODE* table = reader.GetTree().FindChild(u"MOTIONTABLE");
    if (!table)
        return true;
    for (const XMLNODE& element : table->children) {
        if (element.name == u"ENTRY")
            readGroup(element);
        else if (element.name == u"DANCE_ENTRY")
            readGrid(element);
    }
    return true;
}

void MOTION_TABLE::readGroup(const XMLNODE& element) {
    const int firstSlot = GetOrderCount();
    for (const XMLNODE& child : element.children) {
        if (child.name == u"CONTENTS")
            entries_.push_back(readMotion(child));
    }
    groups_.push_back({element.GetAttributeText(u"NAME"), firstSlot, GetOrderCount() - firstSlot});
}

void MOTION_TABLE::readGrid(const XMLNODE& element) {
    const ARRAY<XMLNODE>& children = element.children;
    if (children.size() < 2 || children[0].name != u"X" || children[1].name != u"Y")
        return;
    const auto columns = hexNumberOf(children[0]), rows = hexNumberOf(children[1]);
    if (!columns || !rows || uint64_t(*columns) * *rows != children.size() - 2)
        return;
    columns_ = *columns;
    cells_.clear();
    for (size_t i = 2; i < children.size(); ++i) {
        if (children[i].name != u"CONTENTS")
            return cells_.clear();
        cells_.push_back(readMotion(children[i]));
    }
}

WSTRING MOTION_TABLE::GetGroupName(int group) const {
    return isGroup(group) ? groups_[group].name : WSTRING();
}

int MOTION_TABLE::FindGroup(const char16_t* name) const {
    return indexOf(groups_, [&](const Group& group) { return group.name == name; });
}

int MOTION_TABLE::GetGroupEntryCount(int group) const {
    return isGroup(group) ? groups_[group].count : 0;
}

int MOTION_TABLE::GetGroupEntry(int group, int index) const {
    return index >= 0 && index < GetGroupEntryCount(group) ? groups_[group].firstSlot + index : -1;
}

int MOTION_TABLE::FindEntryByTitle(const char16_t* title) const {
    return indexOf(entries_, [&](const MOTION_ENTRY& entry) { return entry.title == title; });
}

int MOTION_TABLE::FindMotion(uint32_t id, uint8_t mw, uint8_t inf) const {
    return indexOf(entries_, [&](const MOTION_ENTRY& entry) {
        return entry.id == id && entry.mw == mw && entry.inf == inf;
    });
}

WSTRING MOTION_TABLE::GetEntryTitle(int slot) const {
    return isSlot(slot) ? entries_[slot].title : WSTRING();
}

bool MOTION_TABLE::GetEntryKeys(int slot, uint32_t* id, uint8_t* mw, uint8_t* inf) const {
    return GetEntry(slot, nullptr, id, mw, inf);
}

bool MOTION_TABLE::GetEntry(int slot, WSTRING* title, uint32_t* id, uint8_t* mw,
                            uint8_t* inf) const {
    if (!isSlot(slot))
        return false;
    setOut(title, entries_[slot].title);
    giveKeys(entries_[slot], id, mw, inf);
    return true;
}

bool MOTION_TABLE::PickDance(float x, float y, uint32_t* id, uint8_t* mw, uint8_t* inf, int* column,
                             int* row) const {
    if (cells_.empty() || !(x >= 0 && y >= 0)) // also when one is not a number
        return false;
    const size_t across = indexAt(x, columns_), down = indexAt(y, cells_.size() / columns_);
    giveKeys(cells_[down * columns_ + across], id, mw, inf);
    setOut(column, int(across));
    setOut(row, int(down));
    return true;
}

void LoadAllMotionTables() {
    for (int table = 0; table < kMotionTableCount; ++table)
        allTables()[table].Load(PathMotionTable(table));
}

const MOTION_TABLE& GetMotionTable(int table) {
    static const MOTION_TABLE none;
    return table >= 0 && table < kMotionTableCount ? allTables()[table] : none;
}
