#pragma once
// The state of every robot connection, which the link server publishes in shared memory. Clients
// only read it, at any moment and without a lock: a value may be new while its neighbour is old.

#include <cstddef>
#include <cstdint>

constexpr char kStateBlockName[] = "VirtualKOVAMappingObject";
constexpr int kSlots = 16;
constexpr int kSlotWindows = 10;
constexpr int kRobotObjects = 8;

struct SensorAreaRecord {
    uint32_t kind;
    uint32_t value;
    uint32_t extra1, extra2;
};
constexpr int kSensorArea = 50;

struct ClientRecord {
    uint32_t movementMode; ///< in autonomy: 1 autonomy, 2 gain off, 3 stable posture, 4 shut down
    int32_t objectModes[kRobotObjects];
    int32_t remote; ///< 1 under remote control, 0 in autonomy
    int32_t remoteChanging;
    int32_t lock;
    int32_t lastCommand;
    int32_t windowCount;
    uint32_t windows[kSlotWindows]; ///< in the order of their registration
    uint32_t observers[kSlotWindows];
    char host[16];
    int32_t uploadOpen;
    int32_t imageOpen;
    int32_t microphoneOpen;
    int32_t audioCreated;
    int32_t sensorOpen;
    int32_t speakerOpen;
    int32_t externalControl; ///< the robot lets the computer take control
    uint16_t status;
    uint16_t posture;
    int32_t battery;
    int32_t imagePaused[kSlotWindows]; ///< by place in `windows`
    uint32_t reserved228[5];
    uint32_t frameLength;
    uint32_t reserved252[2];
    int32_t sensorSkipRate;
    int32_t robotDesign;
    SensorAreaRecord sensors[kSensorArea];
    uint32_t product[4];
    char mac[18];
    uint16_t reserved1102;
    uint32_t reserved1104;
    int32_t mediaHold; ///< set: no pictures and no sound pass
};
static_assert(offsetof(ClientRecord, host) == 136);
static_assert(offsetof(ClientRecord, status) == 180);
static_assert(offsetof(ClientRecord, frameLength) == 248);
static_assert(offsetof(ClientRecord, sensors) == 268);
static_assert(offsetof(ClientRecord, mac) == 1084);
static_assert(offsetof(ClientRecord, mediaHold) == 1108);
static_assert(sizeof(ClientRecord) == 1112);

struct StateBlock {
    int32_t helloCount;
    uint32_t reserved4;
    uint32_t serverWindow;
    char localAddress[16];
    ClientRecord slots[kSlots];
    char patternImage[256];
};
static_assert(offsetof(StateBlock, slots) == 28);
static_assert(offsetof(StateBlock, patternImage) == 17820);
static_assert(sizeof(StateBlock) == 18076);
