#include "base/maths.h"

#include <cmath>
#include <numeric>
#include <utility>

int64_t LeastCommonMultiple(int64_t a, int64_t b) {
    return std::lcm(a, b);
}

// --- SPLINE --------------------------------------------------------------------------------------

void SPLINE::SetPointCount(int count) {
    points_.assign(size_t(count), Point());
    slopes_.clear();
}

void SPLINE::SetPoint(int index, double value, double slope, int kind) {
    points_[size_t(index)] = {value, slope, kind != kFixed};
    slopes_.clear();
}

/// Free slopes m satisfy m[i-1] + 4 m[i] + m[i+1] = 3 (y[i+1] - y[i-1]); at the ends the curve goes
/// on straight. One pass down the three diagonals, one back.
void SPLINE::solve() {
    const size_t count = points_.size();
    std::vector<double> above(count, 0);
    slopes_.resize(count);
    for (size_t i = 0; i < count; ++i) {
        const bool isFirst = i == 0, isLast = i + 1 == count;
        double below = 0, middle = 1, right = points_[i].slope;
        if (points_[i].isFree && count > 1) {
            below = isFirst ? 0 : 1;
            above[i] = isLast ? 0 : 1;
            middle = isFirst || isLast ? 2 : 4;
            right = 3 * (points_[isLast ? i : i + 1].value - points_[isFirst ? i : i - 1].value);
        }
        if (!isFirst) {
            middle -= below * above[i - 1];
            right -= below * slopes_[i - 1];
        }
        above[i] /= middle;
        slopes_[i] = right / middle;
    }
    for (size_t i = count; i-- > 1;)
        slopes_[i - 1] -= above[i - 1] * slopes_[i];
}

double SPLINE::Evaluate(int segment, double t) {
    if (slopes_.empty())
        solve();
    const size_t k = size_t(segment);
    const double y0 = points_[k].value, y1 = points_[k + 1].value;
    const double m0 = slopes_[k], m1 = slopes_[k + 1];
    const double a = 2 * (y0 - y1) + m0 + m1, b = 3 * (y1 - y0) - 2 * m0 - m1;
    return ((a * t + b) * t + m0) * t + y0;
}

// --- VALUE_MAP -----------------------------------------------------------------------------------

bool VALUE_MAP::SetOrigin(const Pair& origin) {
    return std::exchange(origin_, origin) != origin;
}
bool VALUE_MAP::SetScale(const Pair& scale) {
    return std::exchange(scale_, scale) != scale;
}

VALUE_MAP::Pair VALUE_MAP::PixelToValue(const POINT& point) const {
    return {point.x / scale_[0] + origin_[0], point.y / scale_[1] + origin_[1]};
}

void VALUE_MAP::ComputeZoomAbout(const Pair& newScale, const POINT& pixel, Pair* origin,
                                 Pair* scale) const {
    VALUE_MAP zoomed = *this;
    zoomed.SetScale(newScale);
    const Pair now = PixelToValue(pixel), then = zoomed.PixelToValue(pixel);
    *origin = {origin_[0] - (then[0] - now[0]), origin_[1] - (then[1] - now[1])};
    *scale = newScale;
}

// --- MATRIX3D ------------------------------------------------------------------------------------

void MATRIX3D::SetRotationY(double radians) {
    const double c = std::cos(radians), s = std::sin(radians);
    rows_ = {{{c, 0, -s}, {0, 1, 0}, {s, 0, c}}};
}

MATRIX3D::Vector MATRIX3D::Transform(const Vector& vector) const {
    Vector result;
    for (size_t i = 0; i < 3; ++i)
        result[i] = std::inner_product(vector.begin(), vector.end(), rows_[i].begin(), 0.0);
    return result;
}
