#pragma once
// The tree view of Qt that stands behind a list view: rows without branches.

#include "platform/window/controls/list_view.h"
#include "platform/window/image_list.h"

#include <QHeaderView>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>

namespace platform {

class ListView::Rows : public QStyledItemDelegate {
public:
    Rows(QObject* parent, ListView& owner) : QStyledItemDelegate(parent), owner_(owner) {}

    QSize sizeHint(const QStyleOptionViewItem& option, const QModelIndex& index) const override {
        const QSize size = QStyledItemDelegate::sizeHint(option, index);
        return {size.width(), owner_.rowHeight(size.height())};
    }

private:
    ListView& owner_;
};

class ListView::View : public QTreeView {
public:
    View(QWidget* parent, ListView& owner) : QTreeView(parent), owner_(owner) {
        setItemDelegate(new Rows(this, owner));
        setRootIsDecorated(false);
        setItemsExpandable(false);
        setUniformRowHeights(true);
        setEditTriggers(NoEditTriggers);
        setSelectionBehavior(SelectRows);
        setIndentation(0);
        header()->setSectionsMovable(false);
        header()->setStretchLastSection(false);
        header()->setMinimumSectionSize(0);
        header()->setHighlightSections(false);
    }

    void layOutAgain() { scheduleDelayedItemsLayout(); }
    void scrollBy(int pixels) {
        verticalScrollBar()->setValue(verticalScrollBar()->value() + pixels);
    }

protected:
    /// Qt would make the first row the current one.
    void focusInEvent(QFocusEvent* event) override {
        QAbstractScrollArea::focusInEvent(event);
        viewport()->update();
    }

    /// Qt would repaint the rows only as far as their last column.
    QRegion visualRegionForSelection(const QItemSelection& selection) const override {
        QRegion rows;
        for (const QRect& part : QTreeView::visualRegionForSelection(selection))
            rows += QRect(0, part.top(), viewport()->width(), part.height());
        return rows;
    }

    void paintEvent(QPaintEvent* event) override {
        owner_.beginPaint();
        QTreeView::paintEvent(event);
    }

    void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                 const QModelIndex& index) const override {
        if (owner_.style() & LVS_OWNERDRAWFIXED) {
            owner_.paintRow(*painter, option, index.row());
            return;
        }
        QStyleOptionViewItem own = option;
        if (!(owner_.style() & LVS_SHOWSELALWAYS) && GetFocus() != owner_.handle_) {
            own.palette.setColor(QPalette::Highlight, own.palette.color(QPalette::Base));
            own.palette.setColor(QPalette::HighlightedText, own.palette.color(QPalette::Text));
        }
        if (owner_.customColors(index.row(), option.rect, own))
            painter->fillRect(option.rect, own.backgroundBrush);
        else if (selectionModel()->isRowSelected(index.row(), {})) // also right of the last column
            painter->fillRect(option.rect, own.palette.highlight());
        QTreeView::drawRow(painter, own, index);
    }

private:
    ListView& owner_;
};

inline void applyStyle(QTreeView& view, uint32_t style) {
    view.header()->setVisible(!(style & LVS_NOCOLUMNHEADER));
    view.header()->setSectionsClickable(!(style & LVS_NOSORTHEADER));
    view.setSelectionMode(style & LVS_SINGLESEL ? QAbstractItemView::SingleSelection
                                                : QAbstractItemView::ExtendedSelection);
}

} // namespace platform
