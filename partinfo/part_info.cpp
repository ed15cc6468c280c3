#include "partinfo/part_info.h"

#include <algorithm>
#include <cstring>

#include "partinfo/part_table.h"

using namespace partinfo;

CPartInfo::CPartInfo(int robotDesign) : known_(robotDesign == kRobotDesign) {}

int CPartInfo::GetSensorIDs(int* out) const {
    const int count = known_ ? int(sensors().size()) : 0;
    for (int id = 0; out && id < count; ++id)
        out[id] = id;
    return count;
}

int CPartInfo::GetJointArray(int* out) const {
    if (!known_)
        return 0;
    if (out)
        std::ranges::transform(joints(), out, &Joint::id);
    return int(joints().size());
}

int CPartInfo::GetSensorArray(int* out) const {
    if (!known_)
        return 0;
    int behindJoints = int(joints().size());
    for (size_t id = 0; out && id < sensors().size(); ++id)
        out[id] = sensors()[id].joint >= 0 ? sensors()[id].joint : behindJoints++;
    return int(sensors().size());
}

bool CPartInfo::GetPrimitiveLocator(int sensorId, char* out) const {
    *out = 0;
    if (!known_ || sensorId < 0 || sensorId >= int(sensors().size()))
        return false;
    strncpy(out, sensors()[sensorId].locator, kLocatorSize - 1);
    out[kLocatorSize - 1] = 0;
    return true;
}

int CPartInfo::GetRobotDesign(const int* words, int count) {
    const bool same =
        count >= 0 && std::equal(words, words + count, structure().begin(), structure().end());
    return same ? kRobotDesign : 0;
}
