#include "control/robot_reports.h"

#include <algorithm>

void RobotReports::Reset() {
    const int lastVolume = volume;
    const size_t modelCount = models.size();
    status = 11;
    statusDetail = holding = 0;
    activityLevel = -1;
    switches = {};
    values = {};
    activity = {};
    models.assign(modelCount, {});
    volume = lastVolume;
}

void RobotReports::add(KOVA_EVENT event, int value, int data) {
    messages_.push_back({event, value, data, {}, {}});
}

void RobotReports::addWhole(KOVA_EVENT event, const KOVA_LINK_EVENT& report) {
    messages_.push_back({event, 0, 0, report.values, report.extra});
}

void RobotReports::TakeStatus(intptr_t report) {
    const int type = int(report >> 16 & 0xFFFF), code = int(report & 0xFFFF);
    switch (type) {
    case 256:
        status = 7;
        break;
    case 4096:
    case 8192:
    case 12288:
        status = 7 + type / 4096;
        break;
    case 100:
        status = 12;
        break;
    default:
        status = type >= 1 && type <= 7 ? type - 1 : 11;
    }
    const bool isNumber = code >= 1 && code <= 5, isDigit = code >= '0' && code <= '9';
    statusDetail = isNumber ? code : isDigit ? code - '0' + 6 : 0;
    add(kKovaStatus);
}

void RobotReports::TakeInputSemantics(const KOVA_LINK_EVENT& event) {
    const auto& in = event.values;
    const auto& extra = event.extra;
    const int code = event.code & 0xFFFF;
    switch (code) {
    case 267:
    case 257:
    case 266:
        switches[code == 267 ? 0 : code == 257 ? 1 : 2] = extra[0] == 1;
        return add(kKovaSwitches);
    case 519:
        return add(kKovaReport519, extra[1]);
    case 524:
    case 525:
    case 526:
    case 527:
        return addWhole(KOVA_EVENT(kKovaReport524 + code - 524), event);
    case 769:
        add(kKovaSoundHeard, in[0] & 0xFFFF, in[3] & 0xFFFF);
        add(kKovaSoundHeard2, extra[0]);
        return add(kKovaSoundHeard3, in[0] & 0xFFFF, in[1] & 0xFFFF);
    case 1793:
        return add(kKovaReport1793, extra[1]);
    case 2073:
        return add(kKovaReport2073);
    case 2079:
        return takeHolding(event);
    case 2309:
        return add(kKovaReport2309);
    case 2310:
        return add(kKovaReport2310);
    case 2567:
    case 2568:
    case 2569:
    case 2570:
    case 2571:
    case 2572:
    case 2573:
        values[size_t(code - 2567)] = in[1];
        return;
    case 2817:
        values[7] = in[1];
        return;
    case 2574:
        activityLevel = in[0];
        return addWhole(kKovaReport2574, event);
    case 3605:
        volume = in[0];
        return add(kKovaVolume);
    case 3608:
        return add(kKovaReport3608, extra[0] == 1);
    case 3612:
        return takeActivity(event);
    case 5697:
        return takeModelUse(event);
    case 5713:
        return takeModelId(event);
    case 6145:
    case 6146:
    case 6147:
        return addWhole(KOVA_EVENT(kKovaReport6145 + code - 6145), event);
    case 6148:
    case 6149:
    case 6150:
        return addWhole(KOVA_EVENT(kKovaReport6148 + code - 6148), event);
    case 6151:
        return addWhole(kKovaReport6151, event);
    case 6368:
        return addWhole(kKovaReport6368, event);
    }
}

void RobotReports::takeHolding(const KOVA_LINK_EVENT& event) {
    constexpr int kMouth = 324;
    const auto& in = event.values;
    if (in[0] == kMouth && in[1] >= 0 && in[1] <= 2 && in[2] == 0 && in[3] == 0)
        holding = in[1];
    add(kKovaHolding, event.extra[0] == 1);
}

void RobotReports::takeActivity(const KOVA_LINK_EVENT& event) {
    enum { Begins = 1, Ends = 2, Stopped = 3 };
    const auto& in = event.values;
    const auto fromZero = [](int32_t fromOne) { return int32_t(uint32_t(fromOne) - 1); };
    switch (in[0]) {
    case Begins:
        activity = {true, fromZero(in[1]), fromZero(in[2])};
        return add(kKovaActivity);
    case Ends:
        activity = {};
        return add(kKovaActivity);
    case Stopped:
        return add(kKovaActivityStopped);
    default:
        return addWhole(kKovaActivityData, event);
    }
}

void RobotReports::takeModelId(const KOVA_LINK_EVENT& event) {
    const auto index = size_t(event.values[1]);
    if (index >= models.size())
        return;
    models[index].id = event.values[2];
    add(kKovaPatternKnown, int(index));
}

/// One model is in use at a time.
void RobotReports::takeModelUse(const KOVA_LINK_EVENT& event) {
    enum { On = 1, Off = 2 };
    const int act = event.extra[0];
    const auto word = uint32_t(event.values[0]);
    const size_t index = word >> 16;
    const bool used = act == On;
    if ((act != On && act != Off) || index >= models.size() || models[index].used == used)
        return;
    for (size_t i = 0; used && i < models.size(); ++i) {
        if (models[i].used) {
            models[i].used = false;
            add(kKovaPatternUsed, int(i));
        }
    }
    models[index].used = used;
    if (models[index].id == PatternModel::kUnknown)
        models[index].id = int(word & 0xFFFF);
    add(kKovaPatternUsed, int(index));
}
