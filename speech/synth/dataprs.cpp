#include "speech/synth/dataprs.h"

#include "speech/synth/result.h"

#include <algorithm>
#include <new>

namespace {

constexpr int kValueWithoutPoints = 100;

template <class List, class Entry>
int16_t push(List& list, const Entry& entry) {
    try {
        list.push_back(entry);
        return synth::Ok;
    } catch (const std::bad_alloc&) {
        list.clear();
        return synth::NoMemory;
    }
}

int between(const CDataPrs::Point& from, const CDataPrs::Point& to, int32_t time) {
    if (from.time == to.time)
        return from.value;
    return static_cast<int>(from.value + (int64_t{to.value} - from.value) *
                                             (int64_t{time} - from.time) /
                                             (int64_t{to.time} - from.time));
}

} // namespace

int16_t CDataPrs::Curve::add(int32_t time, int16_t value) {
    if (!points.empty() && points.back().time == time) {
        points.back().value = value;
        return synth::Ok;
    }
    return push(points, Point{time, value});
}

/// The point at or before `time`; the one behind it ends the segment (the last pairs with itself).
const CDataPrs::Point* CDataPrs::Curve::segmentAt(int32_t time) const {
    if (found >= points.size() || time < points[found].time)
        found = 0;
    while (found + 1 < points.size() && points[found + 1].time <= time)
        ++found;
    return &points[found];
}

int16_t CDataPrs::Curve::append(const Curve& other, int32_t offset) {
    const bool empty = points.empty();
    const int64_t last = empty ? 0 : points.back().time;
    for (const Point& point : other.points) {
        const int32_t time = offset + point.time;
        if (!empty && time <= last)
            continue;
        if (const int16_t result = add(time, point.value))
            return result;
    }
    return synth::Ok;
}

void CDataPrs::Clear() {
    labels_.clear();
    pitch_ = {};
    volume_ = {};
}

int16_t CDataPrs::AddLabel(int32_t time, SymbolPair name) {
    if (!labels_.empty() && labels_.back().time == time) {
        labels_.back().name = name;
        return synth::Ok;
    }
    return push(labels_, Label{time, name});
}

int16_t CDataPrs::AddPitch(int32_t time, int16_t period) {
    return pitch_.add(time, period);
}

int16_t CDataPrs::AddVolume(int32_t time, int16_t percent) {
    return volume_.add(time, percent);
}

int CDataPrs::PitchAt(int32_t time) const {
    if (pitch_.points.empty())
        return kValueWithoutPoints;
    const Point* from = pitch_.segmentAt(time);
    const Point* to = from == &pitch_.points.back() ? from : from + 1;
    // Songs write 0 where nobody sings. The note beside it must not glide there.
    if (from->value == 0 || to->value == 0)
        return std::max(from->value, to->value);
    return between(*from, *to, time);
}

int CDataPrs::VolumeAt(int32_t time) const {
    if (volume_.points.empty())
        return kValueWithoutPoints;
    const Point* from = volume_.segmentAt(time);
    const Point* to = from == &volume_.points.back() ? from : from + 1;
    if (time <= from->time)
        return from->value;
    return time >= to->time ? to->value : between(*from, *to, time);
}

int16_t CDataPrs::ShortestPeriod() const {
    int16_t shortest = 9999;
    for (const Point& point : pitch_.points)
        shortest = std::min(shortest, point.value);
    return shortest;
}

int16_t CDataPrs::LongestPeriod() const {
    int16_t longest = 0;
    for (const Point& point : pitch_.points)
        longest = std::max(longest, point.value);
    return longest;
}

int16_t CDataPrs::Append(const CDataPrs& other) {
    const int32_t offset = Length();
    if (offset > 0 && !other.labels_.empty() && other.labels_.front().time == 0)
        labels_.pop_back();
    for (const Label& label : other.labels_)
        if (const int16_t result = AddLabel(offset + label.time, label.name))
            return result;
    if (const int16_t result = pitch_.append(other.pitch_, offset))
        return result;
    return volume_.append(other.volume_, offset);
}
