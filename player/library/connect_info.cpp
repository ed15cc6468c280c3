#include "player/library/connect_info.h"

#include "base/record.h"
#include "player/paths/limits.h"
#include "robotsearch/robotsearch.h"

#include <cstdio>
#include <utility>

namespace {

constexpr uint32_t kVersion = 2;

} // namespace

bool KOVA_CONNECT_INFO::Search() {
    RobotSearchEntry table[kMaxFoundRobots] = {};
    ARRAY<KOVA_CONNECT_ENTRY> found;
    for (int i = 0, count = std::min(SearchRobots(table), kMaxFoundRobots); i < count; ++i)
        found.push_back({WSTRING::ConstructFromAnsi(table[i].name),
                         WSTRING::ConstructFromAnsi(table[i].address)});
    if (found.empty())
        return false;
    SetFound(std::move(found));
    return true;
}

void KOVA_CONNECT_INFO::SetFound(ARRAY<KOVA_CONNECT_ENTRY> found) {
    if (isEntry(selected_)) {
        sought_ = entries_[selected_];
        selected_ = findChosenIn(found);
    } else if (entries_.empty()) {
        selected_ = 0;
    } else if (const auto again = std::ranges::find(found, sought_); again != found.end()) {
        selected_ = int(again - found.begin());
    }
    entries_ = std::move(found);
}

/// -1 when none is surely the same robot, since it would be sent the login: a home may give the
/// address to another one, and all new robots have the same name.
int KOVA_CONNECT_INFO::findChosenIn(const ARRAY<KOVA_CONNECT_ENTRY>& found) const {
    const KOVA_CONNECT_ENTRY& chosen = entries_[selected_];
    const auto isNamesake = [&](const auto& robot) { return robot.name == chosen.name; };
    const auto isNameless = [](const auto& robot) { return robot.name == robot.address; };
    const auto namesakes = std::ranges::count_if(found, isNamesake);

    auto again = std::ranges::find(found, chosen);
    if (again == found.end() && namesakes == 0)
        again = std::ranges::find_if(found, [&](const auto& robot) {
            return robot.address == chosen.address && (isNameless(robot) || isNameless(chosen));
        });
    else if (again == found.end() && namesakes == 1 && chosen.name != GetDefaultRobotName() &&
             std::ranges::count_if(entries_, isNamesake) == 1)
        again = std::ranges::find_if(found, isNamesake);
    return again == found.end() ? -1 : int(again - found.begin());
}

WSTRING KOVA_CONNECT_INFO::GetEntryName(int index) const {
    return isEntry(index) ? entries_[index].name : WSTRING();
}

WSTRING KOVA_CONNECT_INFO::GetEntryAddress(int index) const {
    if (index != -1)
        return isEntry(index) ? entries_[index].address : WSTRING();
    char text[48];
    std::snprintf(text, sizeof text, "%d.%d.%d.%d", int(typed_[0]), int(typed_[1]), int(typed_[2]),
                  int(typed_[3]));
    return WSTRING::ConstructFromAnsi(text);
}

void KOVA_CONNECT_INFO::SetAll(bool useTyped, int index, const Address& typed) {
    useTyped_ = useTyped;
    typed_ = typed;
    const int chosen = isEntry(index) ? index : -1;
    if (std::exchange(selected_, chosen) != chosen)
        sought_ = {};
}

void KOVA_CONNECT_INFO::GetAll(bool* useTyped, int* index, Address* typed) const {
    setOut(useTyped, useTyped_);
    setOut(index, selected_);
    setOut(typed, typed_);
}

void KOVA_CONNECT_INFO::GetSelection(bool* useTyped, int* index) const {
    setOut(useTyped, useTyped_);
    setOut(index, useTyped_ ? -1 : selected_);
}

bool KOVA_CONNECT_INFO::GetSelectedAddress(WSTRING* address) const {
    if (!useTyped_ && selected_ == -1)
        return false;
    setOut(address, GetEntryAddress(useTyped_ ? -1 : selected_));
    return true;
}

bool KOVA_CONNECT_INFO::Save(FILEWRITER& writer) const {
    return writeFields(writer, kVersion, GetCount()) &&
           std::ranges::all_of(entries_,
                               [&](const KOVA_CONNECT_ENTRY& entry) {
                                   return writeFields(writer, entry.name, entry.address);
                               }) &&
           writeFields(writer, selected_, typed_, useTyped_);
}

bool KOVA_CONNECT_INFO::Load(FILEREADER& reader) {
    KOVA_CONNECT_INFO read;
    uint32_t count = 0;
    if (!readVersion(reader, kVersion) || !readFields(reader, count))
        return false;
    for (; count > 0; --count) {
        KOVA_CONNECT_ENTRY entry;
        if (!readFields(reader, entry.name, entry.address))
            return false;
        if (read.GetCount() < kMaxFoundRobots)
            read.entries_.push_back(entry);
    }
    if (!readFields(reader, read.selected_, read.typed_, read.useTyped_))
        return false;
    if (!read.isEntry(read.selected_))
        read.selected_ = -1;
    *this = read;
    return true;
}
