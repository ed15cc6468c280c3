#pragma once
// Who may move the robot when: in autonomy it moves by itself.

#include "protocol/link/link_records.h"
#include "protocol/link/state_block.h"

constexpr int kRefusedByPolicy = -37;

/// A command, contents or motion request against the state of its slot. A request that changes
/// who controls the robot is noted in the record, also when it is refused.
bool isAllowed(ClientRecord& record, uint32_t kind, const void* request);
