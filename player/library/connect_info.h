#pragma once

#include "base/array.h"

#include <array>

struct KOVA_CONNECT_ENTRY {
    WSTRING name, address;

    bool operator==(const KOVA_CONNECT_ENTRY&) const = default;
};

/// How the robot is found: one of those that the last search brought, or an address that was typed.
class KOVA_CONNECT_INFO {
public:
    using Address = std::array<uint32_t, 4>; ///< the four numbers of an IPv4 address

    /// Asks the home network, which takes up to 3 s. False, with nothing changed, when nobody has
    /// answered.
    bool Search();
    /// The chosen robot stays chosen when it is among them. Else none is, until a later search
    /// finds it again. Only of the very first list the first robot is chosen.
    void SetFound(ARRAY<KOVA_CONNECT_ENTRY> found);

    int GetCount() const { return int(entries_.size()); }
    WSTRING GetEntryName(int index) const;
    /// The typed address for -1.
    WSTRING GetEntryAddress(int index) const;

    /// An index outside the list selects nothing.
    void SetAll(bool useTyped, int index, const Address& typed);
    void GetAll(bool* useTyped, int* index, Address* typed) const;
    /// The index is -1 while the typed address is used.
    void GetSelection(bool* useTyped, int* index) const;
    /// False when no robot is chosen.
    bool GetSelectedAddress(WSTRING* address) const;

    bool Save(FILEWRITER& writer) const;
    /// False, with nothing changed, when the record is damaged.
    bool Load(FILEREADER& reader);

    bool operator==(const KOVA_CONNECT_INFO&) const = default;

private:
    bool isEntry(int index) const { return index >= 0 && index < GetCount(); }
    int findChosenIn(const ARRAY<KOVA_CONNECT_ENTRY>& found) const;

    ARRAY<KOVA_CONNECT_ENTRY> entries_;
    int32_t selected_ = -1;
    KOVA_CONNECT_ENTRY sought_; ///< was chosen when a search began; is not saved
    bool useTyped_ = false;
    Address typed_{};
};
