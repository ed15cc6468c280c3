#pragma once

#include "schedule/kit/controlbase.h"

#include <array>

/// Six weeks under a row of weekday names. It knows nothing of events: for each day that it draws
/// it asks its parent for style and icons. Days are numbers as in `base/days.h`.
class CQZMonthCalendar : public CQZControlBase {
    static constexpr int kColumns = 7, kWeeks = 6, kDays = kColumns * kWeeks;

    /// A place in the grid; `cell` counts the days in view.
    struct Spot {
        int cell = -1, part = kQuarterNone;
        bool operator==(const Spot&) const = default;
    };
    enum class View { Keep, ShowMonth };

    LRESULT handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;
    std::optional<LRESULT> handleInput(uint32_t message, WPARAM wParam, LPARAM lParam);
    void onCreate();

    // The selected day and the view.
    void select(int day, View view);
    void move(uint32_t code);
    void announceSelection(View view);
    void showMonthOf(int day);
    void tellParent(int32_t code, int day, int part = kQuarterNumber) const;
    QZS_NMDAYINFO askParent(int day, uint32_t mask, int part) const;

    // The grid.
    void layOut();
    int dayIn(int cell) const;
    RECT rectOf(int cell) const;
    Spot spotAt(POINT point) const;
    void hover(Spot spot);
    std::u16string toolTipAt(POINT point) const;

    void paint(platform::DeviceContext& context, const RECT& dirty) override;
    void paintDay(platform::DeviceContext& context, int cell) const;
    void paintIcons(platform::DeviceContext& context, int cell, const RECT& inner) const;
    COLORREF numberColor(int cell) const;

    std::array<COLORREF, kMonthColorCount> colors_ = {0xF2F2F2, 0x000000, 0xCC3333, 0x00C0FF,
                                                      0xFFFFFF, 0xE2E2E2, 0x46B5FE, 0x0000FF,
                                                      0xCC3333, 0x81EEFF};
    std::array<int, kMetricCount> metrics_ = {0, 1, 2};
    /// Entry k holds the sides of column k, and top and bottom of row k; row 0 has the names.
    std::array<RECT, kColumns> edges_;

    int today_ = 0, selected_ = 0;
    int month_ = 0; ///< its first day
    int firstInView_ = 0;
    Spot hovered_;
};
