#pragma once
// The shared memory of the link server: the state block, which it alone writes, and the blocks
// through which pictures and sound of each slot pass.

#include <array>

#include "platform/core/shared_block.h"
#include "platform/files/byte_writer.h"
#include "protocol/link/link_settings.h"
#include "protocol/link/state_block.h"

class ServerState {
public:
    /// A block that a dead server left behind, because a client still holds it, is taken over and
    /// set back to its first values.
    bool create(uint32_t frameWindow);

    StateBlock& block() { return *static_cast<StateBlock*>(state_.data()); }
    ClientRecord& slot(int number) { return block().slots[number]; }

    /// Existing ones keep what they hold.
    bool createSlotBlocks(int slot);
    /// Cut to the block's size.
    void store(int slot, lumex::SlotBlock block, Bytes bytes);
    /// What a client has left for the speaker; empty when `count` is more than fits.
    Bytes speakerData(int slot, size_t count);

private:
    platform::SharedBlock state_;
    std::array<std::array<platform::SharedBlock, 4>, kSlots> slotBlocks_;
};

ClientRecord firstClientRecord();
