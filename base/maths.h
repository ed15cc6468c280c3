#pragma once

#include "platform/core/types.h"

#include <array>
#include <cstdint>
#include <vector>

/// Of two positive numbers.
int64_t LeastCommonMultiple(int64_t a, int64_t b);

/// Smooth curve through points at the places 0, 1, 2 ...
class SPLINE {
public:
    enum Kind { kFree = 2, kFixed = 3 }; ///< whether the slope is found out or given

    void SetPointCount(int count);
    void SetPoint(int index, double value, double slope, int kind);
    /// `segment` lies behind the point of that number; `t` goes from 0 to 1.
    double Evaluate(int segment, double t);

private:
    struct Point {
        double value = 0, slope = 0;
        bool isFree = true;
    };
    void solve();

    std::vector<Point> points_;
    std::vector<double> slopes_; ///< empty until they are solved
};

/// Maps values to pixels and back, for a view that can be moved and zoomed.
class VALUE_MAP {
public:
    using Pair = std::array<double, 2>; ///< across, down

    void SetViewSize(const SIZE& size) { viewSize_ = size; }
    const SIZE& GetViewSize() const { return viewSize_; }
    /// True when it differs from before.
    bool SetOrigin(const Pair& origin);
    bool SetScale(const Pair& scale);
    const Pair& GetOrigin() const { return origin_; }
    const Pair& GetScale() const { return scale_; }

    /// Cut towards zero.
    int64_t ValueToPixelX(double value) const { return int64_t((value - origin_[0]) * scale_[0]); }
    double PixelToValueX(int x) const { return x / scale_[0] + origin_[0]; }
    Pair PixelToValue(const POINT& point) const;
    /// The origin that keeps the value under a pixel where it is when the scale changes. Changes
    /// nothing itself.
    void ComputeZoomAbout(const Pair& newScale, const POINT& pixel, Pair* origin,
                          Pair* scale) const;

private:
    Pair scale_ = {1, 1}, origin_ = {0, 0};
    SIZE viewSize_;
};

class MATRIX3D {
public:
    using Vector = std::array<double, 3>;

    /// About the vertical axis.
    void SetRotationY(double radians);
    Vector Transform(const Vector& vector) const;

private:
    std::array<Vector, 3> rows_ = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
};
