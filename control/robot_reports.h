#pragma once

#include <array>
#include <deque>
#include <vector>

#include "control/kovacontrol.h"
#include "control/link_event.h"

/// An event for the host that waits for its turn.
struct KOVA_HOST_MESSAGE {
    KOVA_EVENT event;
    int32_t value = 0;
    intptr_t data = 0;
    std::array<int32_t, 4> values{}, extra{};
};

struct PatternModel {
    static constexpr int kUnknown = -2, kRemoved = -1;
    int id = kUnknown;
    bool used = false;
};

/// What the robot has reported about itself, and the events that follow from its reports.
class RobotReports {
public:
    explicit RobotReports(std::deque<KOVA_HOST_MESSAGE>& messages) : messages_(messages) {}

    /// Forgets all but the volume.
    void Reset();
    void TakeStatus(intptr_t report);
    void TakeInputSemantics(const KOVA_LINK_EVENT& event);

    int status = 11; ///< 0 to 12; 11 is unknown
    int statusDetail = 0;
    int volume = 3;
    int holding = 0;        ///< 0 to 2
    int activityLevel = -1; ///< -1 while unknown
    std::array<bool, 3> switches{};
    std::array<int32_t, 8> values{};
    struct Activity {
        bool active = false;
        int a = 0, b = 0;
    } activity;
    std::vector<PatternModel> models;

private:
    void add(KOVA_EVENT event, int value = 0, int data = 0);
    void addWhole(KOVA_EVENT event, const KOVA_LINK_EVENT& report);
    void takeHolding(const KOVA_LINK_EVENT& event);
    void takeActivity(const KOVA_LINK_EVENT& event);
    void takeModelId(const KOVA_LINK_EVENT& event);
    void takeModelUse(const KOVA_LINK_EVENT& event);

    std::deque<KOVA_HOST_MESSAGE>& messages_;
};
