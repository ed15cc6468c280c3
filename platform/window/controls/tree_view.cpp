#include "platform/window/control.h"
#include "platform/window/controls/held_item.h"
#include "platform/window/controls/tree_model.h"

#include <QApplication>
#include <QHeaderView>
#include <QPainter>
#include <QScrollBar>
#include <QStyledItemDelegate>
#include <QTreeView>

#include <algorithm>

namespace platform {
namespace {

using Node = TreeModel::Node;

class TreeView : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        view_ = new View(parent, *this);
        model_ = new TreeModel(view_);
        view_->setModel(model_);
        setFrame(*view_, create);
        view_->setRootIsDecorated(create.style & TVS_LINESATROOT);
        return view_;
    }
    QWidget* area() const override { return view_->viewport(); }

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS | DLGC_WANTCHARS; }

    void focusChanged(bool hasFocus) override {
        NMHDR header;
        notify(header, hasFocus ? NM_SETFOCUS : NM_KILLFOCUS);
    }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        if (message >= 0x1100 && message < 0x1200)
            return handleOwn(message, wParam, lParam);
        switch (message) {
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
        case WM_RBUTTONDOWN:
            if (!isOnArea(message))
                break;
            pressed(message, lParam);
            return 0;
        case WM_LBUTTONUP:
            held_.release();
            break;
        case WM_MOUSEMOVE:
            if (dragged(wParam, lParam))
                return 0;
            break;
        case WM_KEYDOWN:
            if (Node* current = selected(); current && expandByKey(*current, int(wParam)))
                return 0;
            break;
        case WM_VSCROLL:
            if (LOWORD(wParam) == SB_LINEUP)
                view_->verticalScrollBar()->triggerAction(QAbstractSlider::SliderSingleStepSub);
            else if (LOWORD(wParam) == SB_LINEDOWN)
                view_->verticalScrollBar()->triggerAction(QAbstractSlider::SliderSingleStepAdd);
            return 0;
        }
        const auto answer = Control::handle(message, wParam, lParam);
        if (widget())
            reportSelection();
        return answer;
    }

private:
    class View : public QTreeView {
    public:
        View(QWidget* parent, TreeView& owner) : QTreeView(parent), owner_(owner) {
            setHeaderHidden(true);
            header()->setStretchLastSection(true);
            setUniformRowHeights(true);
            setEditTriggers(NoEditTriggers);
            setExpandsOnDoubleClick(false);
            setItemsExpandable(false); // by Qt: the parent has a say
            setIndentation(18);
        }

        /// Qt keeps for itself which nodes have a button.
        void askForButtons() { scheduleDelayedItemsLayout(); }

    protected:
        /// Qt would make the first node the current one.
        void focusInEvent(QFocusEvent* event) override {
            QAbstractScrollArea::focusInEvent(event);
            viewport()->update();
        }

        /// The current node is the chosen one, so it keeps its highlight. Qt would take that away
        /// at a click beside the nodes, or with Ctrl.
        QItemSelectionModel::SelectionFlags selectionCommand(const QModelIndex& index,
                                                             const QEvent*) const override {
            return index.isValid() ? QItemSelectionModel::ClearAndSelect
                                   : QItemSelectionModel::NoUpdate;
        }

        void drawRow(QPainter* painter, const QStyleOptionViewItem& option,
                     const QModelIndex& index) const override {
            QStyleOptionViewItem own = option;
            if (index.isValid() && owner_.model_->nodeOf(index)->id == owner_.dropTarget_) {
                painter->fillRect(visualRect(index), option.palette.highlight());
                own.palette.setColor(QPalette::Text,
                                     option.palette.color(QPalette::HighlightedText));
            }
            QTreeView::drawRow(painter, own, index);
        }

    private:
        TreeView& owner_;
    };

    std::optional<LRESULT> handleOwn(uint32_t message, WPARAM wParam, LPARAM lParam) {
        switch (message) {
        case TVM_INSERTITEM:
            return insert(*reinterpret_cast<const TVINSERTSTRUCT*>(lParam));
        case TVM_DELETEITEM:
            return remove(HTREEITEM(lParam));
        case TVM_SETITEM:
            return set(*reinterpret_cast<const TVITEM*>(lParam));
        case TVM_GETITEM:
            return get(*reinterpret_cast<TVITEM*>(lParam));
        case TVM_GETCOUNT:
            return LRESULT(model_->count());
        case TVM_GETNEXTITEM:
            return LRESULT(next(uint32_t(wParam), HTREEITEM(lParam)));
        case TVM_SELECTITEM:
            return select(uint32_t(wParam), HTREEITEM(lParam));
        case TVM_EXPAND: {
            Node* node = model_->find(HTREEITEM(lParam));
            return node && node != model_->root() && expand(*node, uint32_t(wParam), false);
        }
        case TVM_SETIMAGELIST: {
            const HIMAGELIST before = std::exchange(model_->images, HIMAGELIST(lParam));
            const SIZE size = ImageList_GetIconSize(model_->images);
            if (size.cx)
                view_->setIconSize({size.cx, size.cy});
            view_->doItemsLayout();
            return LRESULT(before);
        }
        case TVM_HITTEST: {
            auto& hit = *reinterpret_cast<TVHITTESTINFO*>(lParam);
            hitTest(hit);
            return LRESULT(hit.hItem);
        }
        case TVM_GETITEMRECT: {
            auto& wanted = *reinterpret_cast<TVITEMRECT*>(lParam);
            const Node* node = model_->find(wanted.hItem);
            const QRect place = node ? view_->visualRect(model_->indexOf(node)) : QRect();
            if (place.isEmpty())
                return 0;
            wanted.rect =
                fromQt(wParam ? place : QRect(0, place.top(), area()->width(), place.height()));
            return 1;
        }
        case TVM_ENSUREVISIBLE:
            if (const Node* node = model_->find(HTREEITEM(lParam))) {
                openParents(*node);
                view_->scrollTo(model_->indexOf(node));
            }
            return 1;
        }
        return 0;
    }

    // --- nodes ---

    void fill(Node& node, const TVITEM& item) {
        if (item.mask & TVIF_TEXT)
            node.text = toQt(item.pszText);
        if (item.mask & TVIF_IMAGE)
            node.image = item.iImage;
        if (item.mask & TVIF_SELECTEDIMAGE)
            node.selectedImage = item.iSelectedImage;
        if (item.mask & TVIF_PARAM)
            node.data = item.lParam;
        if (item.mask & TVIF_CHILDREN && node.hasButton != (item.cChildren != 0)) {
            node.hasButton = item.cChildren != 0;
            view_->askForButtons();
        }
    }

    LRESULT insert(const TVINSERTSTRUCT& wanted) {
        Node* parent = model_->find(wanted.hParent);
        if (!parent)
            return 0;
        const Node* after =
            wanted.hInsertAfter > TVI_FIRST ? model_->find(wanted.hInsertAfter) : nullptr;
        const int row = wanted.hInsertAfter == TVI_FIRST   ? 0
                        : after && after->parent == parent ? after->row + 1
                                                           : int(parent->children.size());
        Node* node = model_->insert(*parent, row);
        fill(*node, wanted.item);
        if (parent->hasButton == false)
            view_->askForButtons();
        return LRESULT(node->id);
    }

    LRESULT remove(HTREEITEM id) {
        Node* node = model_->find(id);
        if (!node)
            return 0;
        if (node == model_->root()) {
            const bool hadSelection = selected() != nullptr;
            model_->clear();
            if (hadSelection)
                reportSelection();
            return 1;
        }
        // A neighbour takes over the selection of a node that goes.
        const bool isSelected = holdsSelection(*node);
        if (isSelected) {
            const auto& siblings = node->parent->children;
            const size_t row = size_t(node->row);
            const Node* heir = row + 1 < siblings.size() ? siblings[row + 1].get()
                               : row > 0                 ? siblings[row - 1].get()
                                                         : node->parent;
            setCurrent(heir == model_->root() ? nullptr : heir);
        }
        model_->remove(*node);
        if (isSelected)
            reportSelection();
        return 1;
    }

    LRESULT set(const TVITEM& item) {
        Node* node = model_->find(item.hItem);
        if (!node || node == model_->root())
            return 0;
        fill(*node, item);
        model_->changed(*node);
        return 1;
    }

    LRESULT get(TVITEM& item) {
        const Node* node = model_->find(item.hItem);
        if (!node || node == model_->root())
            return 0;
        item = describe(node);
        return 1;
    }

    TVITEM describe(const Node* node) const {
        if (!node)
            return {};
        TVITEM item = {.hItem = node->id,
                       .pszText = reinterpret_cast<const char16_t*>(node->text.utf16()),
                       .iImage = node->image,
                       .iSelectedImage = node->selectedImage,
                       .cChildren = model_->hasChildren(model_->indexOf(node)),
                       .lParam = node->data};
        if (node == model_->selected)
            item.state |= TVIS_SELECTED;
        if (view_->isExpanded(model_->indexOf(node)))
            item.state |= TVIS_EXPANDED;
        if (node->id == dropTarget_)
            item.state |= TVIS_DROPHILITED;
        return item;
    }

    HTREEITEM next(uint32_t relation, HTREEITEM id) {
        const auto idOf = [this](const Node* node) {
            return node && node != model_->root() ? node->id : 0;
        };
        const Node* node = model_->find(id);
        switch (relation) {
        case TVGN_CARET:
            return idOf(selected());
        case TVGN_DROPHILITE:
            return dropTarget_;
        case TVGN_FIRSTVISIBLE:
            return idOf(model_->nodeOf(view_->indexAt({1, 1})));
        case TVGN_ROOT:
            node = model_->root();
            [[fallthrough]];
        case TVGN_CHILD:
            return node && !node->children.empty() ? node->children.front()->id : 0;
        }
        if (!node || node == model_->root())
            return 0;
        const auto& siblings = node->parent->children;
        switch (relation) {
        case TVGN_PARENT:
            return idOf(node->parent);
        case TVGN_NEXT:
            return size_t(node->row) + 1 < siblings.size() ? siblings[size_t(node->row) + 1]->id
                                                           : 0;
        case TVGN_PREVIOUS:
            return node->row > 0 ? siblings[size_t(node->row) - 1]->id : 0;
        }
        return 0;
    }

    // --- selection ---

    Node* selected() const {
        const QModelIndex current = view_->currentIndex();
        return current.isValid() ? model_->nodeOf(current) : nullptr;
    }

    /// The node itself, or one below it.
    bool holdsSelection(const Node& node) const {
        const Node* each = selected();
        while (each && each != &node)
            each = each->parent;
        return each != nullptr;
    }

    /// They hear of it as if the user had done that.
    void openParents(const Node& node) {
        for (Node* above = node.parent; above && above != model_->root(); above = above->parent)
            expand(*above, TVE_EXPAND, false);
    }

    void setCurrent(const Node* node) {
        if (node) {
            openParents(*node);
            view_->setCurrentIndex(model_->indexOf(node));
        } else {
            view_->setCurrentIndex({});
            view_->clearSelection();
        }
    }

    LRESULT select(uint32_t what, HTREEITEM id) {
        const Node* node = id ? model_->find(id) : nullptr;
        if (id && !node)
            return 0;
        if (what == TVGN_DROPHILITE) {
            dropTarget_ = id;
            view_->viewport()->update();
            return 1;
        }
        setCurrent(node);
        reportSelection();
        return 1;
    }

    void reportSelection() {
        const Node* now = selected();
        const HTREEITEM id = now ? now->id : 0;
        if (id == known_)
            return;
        NMTREEVIEW header = {.itemOld = describe(known_ ? model_->find(known_) : nullptr)};
        header.itemOld.hItem = std::exchange(known_, id);
        model_->selected = now;
        header.itemNew = describe(now);
        view_->viewport()->update();
        notify(header.hdr, TVN_SELCHANGED);
    }

    // --- branches ---

    bool expand(Node& node, uint32_t action, bool byUser) {
        const HTREEITEM id = node.id;
        const bool isOpen = view_->isExpanded(model_->indexOf(&node));
        const bool open = action == TVE_TOGGLE ? !isOpen : action == TVE_EXPAND;
        if (open == isOpen)
            return true;
        if (open && !model_->hasChildren(model_->indexOf(&node)))
            return false;
        // What the program opens is announced the first time only: that is when it is filled.
        const bool isAnnounced = byUser || (open && !node.wasExpanded);
        NMTREEVIEW header = {.action = open ? TVE_EXPAND : TVE_COLLAPSE,
                             .itemNew = describe(&node)};
        if (isAnnounced && notify(header.hdr, TVN_ITEMEXPANDING) != 0)
            return false;
        Node* still = widget() ? model_->find(id) : nullptr;
        if (!still || (open && still->children.empty()))
            return false;
        still->wasExpanded |= open;
        view_->setExpanded(model_->indexOf(still), open);
        const bool takesSelection = !open && holdsSelection(*still); // nothing hidden is chosen
        if (takesSelection)
            setCurrent(still);
        if (isAnnounced) {
            header.itemNew = describe(still);
            notify(header.hdr, TVN_ITEMEXPANDED);
        }
        if (takesSelection && widget())
            reportSelection();
        return true;
    }

    bool expandByKey(Node& node, int key) {
        const QModelIndex index = model_->indexOf(&node);
        const bool isOpen = view_->isExpanded(index);
        const bool opens = key == VK_ADD || key == VK_RIGHT,
                   closes = key == VK_SUBTRACT || key == VK_LEFT;
        if ((!opens && !closes) || opens == isOpen || !model_->hasChildren(index))
            return false;
        expand(node, opens ? TVE_EXPAND : TVE_COLLAPSE, true);
        return true;
    }

    // --- the user ---

    void hitTest(TVHITTESTINFO& hit) const {
        const QPoint at = toQt(hit.pt);
        const QModelIndex index = view_->indexAt(at);
        hit.hItem = 0;
        hit.flags = TVHT_NOWHERE;
        if (!index.isValid())
            return;
        const Node* node = model_->nodeOf(index);
        const QRect place = view_->visualRect(index);
        const QFontMetrics letters(view_->font());
        const int icon = ImageList_GetIconSize(model_->images).cx;
        const int end = place.left() + icon + letters.horizontalAdvance(node->text) + 10;
        hit.hItem = node->id;
        hit.flags = at.x() < place.left()          ? TVHT_ONITEMBUTTON
                    : at.x() < place.left() + icon ? TVHT_ONITEMICON
                    : at.x() < end                 ? TVHT_ONITEMLABEL
                                                   : TVHT_ONITEMRIGHT;
    }

    void pressed(uint32_t message, LPARAM lParam) {
        TVHITTESTINFO hit = {.pt = {GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}};
        hitTest(hit);
        const bool isDouble = message == WM_LBUTTONDBLCLK;
        const bool toggles = message != WM_RBUTTONDOWN && hit.flags == TVHT_ONITEMBUTTON;
        if (toggles)
            SetFocus(handle_);
        else
            Control::handle(message, message == WM_RBUTTONDOWN ? MK_RBUTTON : MK_LBUTTON, lParam);
        if (!widget())
            return;
        reportSelection();
        if (message == WM_LBUTTONDOWN && hit.flags & TVHT_ONITEM)
            held_.press(hit.pt);
        NMHDR header;
        if (widget() && notify(header, isDouble                    ? NM_DBLCLK
                                       : message == WM_RBUTTONDOWN ? NM_RCLICK
                                                                   : NM_CLICK))
            return;
        Node* node = widget() && hit.hItem ? model_->find(hit.hItem) : nullptr;
        if (node && (toggles || (isDouble && hit.flags & TVHT_ONITEM)))
            expand(*node, TVE_TOGGLE, true);
    }

    bool dragged(WPARAM wParam, LPARAM lParam) {
        const HeldItem::Move move = held_.move(wParam, lParam);
        if (move == HeldItem::Move::BeginsDrag && !(style() & TVS_DISABLEDRAGDROP)) {
            TVHITTESTINFO hit = {.pt = held_.from()};
            hitTest(hit);
            NMTREEVIEW header = {.itemNew = describe(model_->find(hit.hItem)), .ptDrag = hit.pt};
            notify(header.hdr, TVN_BEGINDRAG);
        }
        return move != HeldItem::Move::Free;
    }

    View* view_ = nullptr;
    TreeModel* model_ = nullptr;
    HTREEITEM known_ = 0; ///< the selection of which the parent knows
    HTREEITEM dropTarget_ = 0;
    HeldItem held_;
};

const bool isRegistered = registerControl<TreeView>(WC_TREEVIEW);

} // namespace
} // namespace platform
