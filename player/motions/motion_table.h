#pragma once
// The robot's motions, by name. A motion is known by its table, its id and its two flags; a slot is
// its place in one table and holds only until that table is loaded again.

#include "base/array.h"

/// The numbers are saved with motion items.
enum MotionTableNumber : int {
    kMotionTablePlayer,    ///< the library's motion folder, and the grid for music
    kMotionTableAction,    ///< the behaviour panel
    kMotionTableTts,       ///< gestures for keywords
    kMotionTableSystem,    ///< reactions, found by their titles
    kMotionTableTtsPlayer, ///< the grid for speech
    kMotionTableCount,
};

struct MOTION_ENTRY {
    WSTRING title;
    uint32_t id = 0; ///< L_ID, M_ID, S_ID, LEVEL from the highest byte down
    uint8_t mw = 0, inf = 0;
};

class XMLNODE;

/// An index that names nothing is answered with -1, 0, false or an empty text. Any out may be null.
class MOTION_TABLE {
public:
    /// False, with the table as it was, when the file cannot be read.
    bool Load(const char16_t* path);

    int GetGroupCount() const { return int(groups_.size()); }
    WSTRING GetGroupName(int group) const;
    int FindGroup(const char16_t* name) const;
    int GetGroupEntryCount(int group) const;
    int GetGroupEntry(int group, int index) const; ///< a slot

    // All motions of all groups, in the order of the file.
    int GetOrderCount() const { return int(entries_.size()); }
    int GetOrderEntry(int index) const { return isSlot(index) ? index : -1; } ///< a slot
    int GetEntryOrderIndex(int slot) const { return isSlot(slot) ? slot : -1; }

    int FindEntryByTitle(const char16_t* title) const;
    /// The cells of the grid are not searched.
    int FindMotion(uint32_t id, uint8_t mw, uint8_t inf) const;
    WSTRING GetEntryTitle(int slot) const;
    bool GetEntryKeys(int slot, uint32_t* id, uint8_t* mw, uint8_t* inf) const;
    bool GetEntry(int slot, WSTRING* title, uint32_t* id, uint8_t* mw, uint8_t* inf) const;

    /// The cell of the grid at two fractions: `x` chooses the column, `y` the row. False without a
    /// grid, and for a negative fraction.
    bool PickDance(float x, float y, uint32_t* id, uint8_t* mw, uint8_t* inf, int* column = nullptr,
                   int* row = nullptr) const;

private:
    /// Its motions stand side by side in the table.
    struct Group {
        WSTRING name;
        int firstSlot = 0, count = 0;
    };

    bool isSlot(int slot) const { return slot >= 0 && slot < GetOrderCount(); }
    bool isGroup(int group) const { return group >= 0 && group < GetGroupCount(); }
    void readGroup(const XMLNODE& element);
    void readGrid(const XMLNODE& element);

    ARRAY<MOTION_ENTRY> entries_;
    ARRAY<Group> groups_;
    ARRAY<MOTION_ENTRY> cells_; ///< row by row
    size_t columns_ = 0;
};

/// Once at the start, before anything that names a motion is read.
void LoadAllMotionTables();
/// One of the program's five tables; an empty one for any other number.
const MOTION_TABLE& GetMotionTable(int table);
