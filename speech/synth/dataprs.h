#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

/// A mora, a transition between two sounds, or "PP" for the end of a breath group.
using SymbolPair = std::array<char, 2>;

/// Explicit prosody: what sounds when, how high and how loud. Times are samples from the start,
/// pitch is a period in samples, volume is in percent.
class CDataPrs {
public:
    struct Label {
        int32_t time;
        SymbolPair name;
    };
    struct Point {
        int32_t time;
        int16_t value;
    };

    void Clear();
    /// A time equal to that of the last entry replaces its value. 0, or -1001 without memory; the
    /// list is empty then.
    int16_t AddLabel(int32_t time, SymbolPair name);
    int16_t AddPitch(int32_t time, int16_t period);
    int16_t AddVolume(int32_t time, int16_t percent);

    int LabelCount() const { return static_cast<int>(labels_.size()); }
    int32_t LabelTime(int index) const { return labels_[index].time; }
    const std::vector<Label>& Labels() const { return labels_; }
    const std::vector<Point>& PitchPoints() const { return pitch_.points; }
    const std::vector<Point>& VolumePoints() const { return volume_.points; }
    /// Time of the last label; 0 without labels.
    int32_t Length() const { return labels_.empty() ? 0 : labels_.back().time; }

    /// Before the first point the first line is drawn on backwards. 0 where there is no pitch.
    int PitchAt(int32_t time) const;
    /// Before the first and behind the last point the volume stays level.
    int VolumeAt(int32_t time) const;
    int16_t ShortestPeriod() const;
    int16_t LongestPeriod() const;

    /// Adds `other` behind the last label. Its points count only behind the points already here.
    int16_t Append(const CDataPrs& other);

private:
    struct Curve {
        std::vector<Point> points;
        mutable size_t found = 0; // where the last search ended; queries mostly run forwards

        int16_t add(int32_t time, int16_t value);
        const Point* segmentAt(int32_t time) const;
        int16_t append(const Curve& other, int32_t offset);
    };

    std::vector<Label> labels_;
    Curve pitch_;
    Curve volume_;
};
