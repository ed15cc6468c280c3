#pragma once

#include <cstdint>

/// The ids with which this installation marks the pattern cards that it teaches, one for each of
/// the robot's slots. A card with another id in its slot was taught elsewhere and does not count.
/// One table for the process, used on the user-interface thread; empty until it is loaded.
class SUBID_TABLE {
public:
    /// Makes and saves a new table when the file is missing or damaged. False when that could not
    /// be saved; it holds for this run all the same.
    static bool LoadOrCreate();
    /// The table stays as it was on a failure.
    static bool Load();
    static void Create();
    static bool Save();

    /// False outside the table. `out` may be null.
    static bool Get(int slot, uint32_t* out);
    static int GetCount();
    /// Whether a card that the robot holds in this slot under this id was taught here.
    static bool IsOwn(int slot, int id);
};
