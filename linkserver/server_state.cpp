#include "linkserver/server_state.h"

#include <algorithm>
#include <cstring>

using lumex::SlotBlock;

ClientRecord firstClientRecord() {
    ClientRecord record{};
    std::ranges::fill(record.objectModes, 1);
    record.lastCommand = -1;
    record.externalControl = 1;
    record.status = 0xFFFF;
    record.posture = 0xFF00;
    record.sensorSkipRate = 5;
    return record;
}

bool ServerState::create(uint32_t frameWindow) {
    using Result = platform::SharedBlock::Result;
    if (state_.create(kStateBlockName, sizeof(StateBlock)) == Result::Failed)
        return false;
    StateBlock first{};
    std::ranges::fill(first.slots, firstClientRecord());
    first.serverWindow = frameWindow;
    block() = first;
    return true;
}

bool ServerState::createSlotBlocks(int slot) {
    for (const SlotBlock kind : {SlotBlock::Image, SlotBlock::Recognition, SlotBlock::AudioReceive,
                                 SlotBlock::AudioSend}) {
        auto& shared = slotBlocks_[size_t(slot)][size_t(kind)];
        if (!shared.isOpen() &&
            shared.create(lumex::slotBlockName(kind, slot), lumex::sizeOf(kind)) ==
                platform::SharedBlock::Result::Failed)
            return false;
    }
    return true;
}

void ServerState::store(int slot, SlotBlock kind, Bytes bytes) {
    const auto& shared = slotBlocks_[size_t(slot)][size_t(kind)];
    if (shared.isOpen())
        memcpy(shared.data(), bytes.data(), std::min(bytes.size(), lumex::sizeOf(kind)));
}

Bytes ServerState::speakerData(int slot, size_t count) {
    const auto& shared = slotBlocks_[size_t(slot)][size_t(SlotBlock::AudioSend)];
    if (!shared.isOpen() || count > lumex::sizeOf(SlotBlock::AudioSend))
        return {};
    return {static_cast<const uint8_t*>(shared.data()), count};
}
