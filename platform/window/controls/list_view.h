#pragma once

#include "platform/window/control.h"
#include "platform/window/controls/held_item.h"
#include "platform/window/controls/list_model.h"

#include <QTreeView>

namespace platform {

class ListView : public Control {
public:
    using Control::Control;
    ~ListView() override;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override;
    QWidget* area() const override;
    void styleChanged() override;

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    void focusChanged(bool hasFocus) override;
    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override;

private:
    class View;
    class Rows;

    std::optional<LRESULT> handleItems(uint32_t message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> handleColumns(uint32_t message, WPARAM wParam, LPARAM lParam);
    std::optional<LRESULT> handlePlaces(uint32_t message, WPARAM wParam, LPARAM lParam);

    LRESULT insert(const LVITEM& item);
    bool remove(int row);
    void removeAll();
    bool set(const LVITEM& item);
    bool get(LVITEM& item);
    int next(int after, uint32_t flags) const;
    void setState(int row, uint32_t state, uint32_t mask);
    /// LVIS_ bits.
    uint32_t stateOf(int row) const;

    QRect rowRect(int row, int part) const;
    void hitTest(LVHITTESTINFO& hit) const;
    int rowHeight(int natural);

    LRESULT notifyRow(int32_t code, int row, uint32_t changed = 0, uint32_t before = 0,
                      uint32_t now = 0);
    /// Tells the parent of all states that have changed since the last time.
    void reportStates();
    void pressed(uint32_t message, LPARAM lParam);
    bool dragged(WPARAM wParam, LPARAM lParam);

    bool beginEdit(int row);
    void endEdit(bool accept);
    static LRESULT editProc(HWND edit, uint32_t message, WPARAM wParam, LPARAM lParam);

    void paintRow(QPainter& painter, const QStyleOptionViewItem& option, int row);
    void beginPaint();
    /// True when the parent chose colours for the row.
    bool customColors(int row, const QRect& rect, QStyleOptionViewItem& option);

    View* view_ = nullptr;
    ListModel* model_ = nullptr;
    std::vector<int> touched_;    ///< rows whose state may differ from what the parent knows
    std::vector<uint32_t> known_; ///< states that the parent knows, by row
    uint32_t extendedStyle_ = 0;
    int measured_ = 0; ///< height that the parent wants, 0 until it was asked
    bool asksForRows_ = false;

    HeldItem held_;
    bool wasFocusedBefore_ = false;
    HWND edit_ = 0;
    int editedRow_ = -1;
    QTimer editTimer_;
};

} // namespace platform
