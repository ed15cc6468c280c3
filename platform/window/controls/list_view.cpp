#include "platform/window/controls/list_view.h"

#include "platform/window/controls/list_view_widget.h"

#include <QApplication>
#include <QHeaderView>

#include <algorithm>

namespace platform {

ListView::~ListView() = default;

QWidget* ListView::makeWidget(QWidget* parent, const CREATESTRUCT& create) {
    view_ = new View(parent, *this);
    model_ = new ListModel(view_);
    view_->setModel(model_);
    setFrame(*view_, create);
    connect(view_->selectionModel(), &QItemSelectionModel::selectionChanged, this,
            [this](const QItemSelection& selected, const QItemSelection& deselected) {
                for (const auto* ranges : {&deselected, &selected})
                    for (const QItemSelectionRange& range : *ranges)
                        for (int row = range.top(); row <= range.bottom(); ++row)
                            touched_.push_back(row);
            });
    connect(view_->selectionModel(), &QItemSelectionModel::currentChanged, this,
            [this](const QModelIndex& now, const QModelIndex& before) {
                touched_.push_back(before.row());
                touched_.push_back(now.row());
            });
    connect(view_->header(), &QHeaderView::sectionClicked, this, [this](int column) {
        NMLISTVIEW header = {.iSubItem = column};
        notify(header.hdr, LVN_COLUMNCLICK);
    });
    editTimer_.setSingleShot(true);
    connect(&editTimer_, &QTimer::timeout, this, [this] {
        Backend::get().notice([window = handle_, row = view_->currentIndex().row()] {
            SendMessage(window, LVM_EDITLABEL, WPARAM(row), 0);
        });
    });
    applyStyle(*view_, create.style);
    return view_;
}

QWidget* ListView::area() const {
    return view_->viewport();
}

void ListView::styleChanged() {
    applyStyle(*view_, style());
    measured_ = 0;
    view_->layOutAgain();
}

std::optional<LRESULT> ListView::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        // Whoever stands on the list may have changed its style meanwhile.
        styleChanged();
        return 0;
    case WM_SETFONT:
        measured_ = 0;
        break;
    case WM_MOUSEMOVE:
        if (dragged(wParam, lParam))
            return 0;
        break;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (!isOnArea(message))
            break;
        pressed(message, lParam);
        return 0;
    case WM_LBUTTONUP:
        held_.release();
        break;
    case WM_KEYDOWN: {
        NMLVKEYDOWN key = {.wVKey = uint16_t(wParam)};
        notify(key.hdr, LVN_KEYDOWN);
        if (!widget())
            return 0;
        if (wParam == VK_RETURN) {
            notifyRow(LVN_ITEMACTIVATE, view_->currentIndex().row());
            return 0;
        }
        if (wParam == VK_F1 + 1 && style() & LVS_EDITLABELS) {
            beginEdit(view_->currentIndex().row());
            return 0;
        }
        break;
    }
    }
    if (message >= 0x1000 && message < 0x1100) {
        for (const auto part :
             {&ListView::handleItems, &ListView::handleColumns, &ListView::handlePlaces})
            if (const auto answer = (this->*part)(message, wParam, lParam)) {
                reportStates();
                return answer;
            }
        return 0;
    }
    const auto answer = Control::handle(message, wParam, lParam);
    if (!touched_.empty())
        reportStates();
    return answer;
}

// --- items -------------------------------------------------------------------------------------

std::optional<LRESULT> ListView::handleItems(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const int row = int(wParam);
    auto* item = reinterpret_cast<LVITEM*>(lParam);
    switch (message) {
    case LVM_INSERTITEM:
        return insert(*item);
    case LVM_DELETEITEM:
        return remove(row);
    case LVM_DELETEALLITEMS:
        removeAll();
        return 1;
    case LVM_SETITEM:
        return set(*item);
    case LVM_SETITEMTEXT:
        if (model_->row(row))
            model_->setText(row, item->iSubItem, toQt(item->pszText));
        return model_->row(row) != nullptr;
    case LVM_GETITEM:
        return get(*item);
    case LVM_GETITEMCOUNT:
        return model_->rowCount();
    case LVM_GETNEXTITEM:
        return next(row, uint32_t(lParam));
    case LVM_GETSELECTEDCOUNT:
        return view_->selectionModel()->selectedRows().size();
    case LVM_SETITEMSTATE:
        setState(row, item->state, item->stateMask);
        return 1;
    case LVM_GETITEMSTATE:
        return LRESULT(stateOf(row) & uint32_t(lParam));
    case LVM_EDITLABEL:
        return beginEdit(row) ? LRESULT(edit_) : 0;
    case LVM_GETEDITCONTROL:
        return LRESULT(edit_);
    }
    return std::nullopt;
}

LRESULT ListView::insert(const LVITEM& item) {
    ListModel::Row row;
    if (item.mask & LVIF_TEXT)
        row.texts.push_back(toQt(item.pszText));
    if (item.mask & LVIF_IMAGE)
        row.image = item.iImage;
    if (item.mask & LVIF_PARAM)
        row.data = item.lParam;
    const int index = model_->insertRow(item.iItem, std::move(row));
    known_.insert(known_.begin() + index, 0);
    notifyRow(LVN_INSERTITEM, index);
    if (widget() && index < model_->rowCount())
        notifyRow(LVN_ITEMCHANGED, index, item.mask & ~LVIF_STATE);
    if (widget() && item.mask & LVIF_STATE)
        setState(index, item.state, item.stateMask ? item.stateMask : item.state);
    return index;
}

bool ListView::remove(int row) {
    if (!model_->row(row))
        return false;
    if (row == editedRow_)
        endEdit(false);
    // The row gives up its state before it goes, and no neighbour takes it over.
    const int focused = view_->currentIndex().row();
    setState(row, 0, LVIS_SELECTED | LVIS_FOCUSED);
    reportStates();
    if (!widget() || !model_->row(row))
        return true;
    notifyRow(LVN_DELETEITEM, row);
    if (!widget() || !model_->row(row))
        return true;
    known_.erase(known_.begin() + row);
    model_->removeRow(row);
    if (focused == row && model_->rowCount() > 0)
        setState(std::min(row, model_->rowCount() - 1), LVIS_FOCUSED, LVIS_FOCUSED);
    return true;
}

void ListView::removeAll() {
    endEdit(false);
    setState(-1, 0, LVIS_SELECTED | LVIS_FOCUSED);
    reportStates();
    if (!widget())
        return;
    known_.clear();
    touched_.clear();
    model_->clear();
}

bool ListView::set(const LVITEM& item) {
    ListModel::Row* row = model_->row(item.iItem);
    if (!row)
        return false;
    if (item.mask & LVIF_TEXT)
        model_->setText(item.iItem, item.iSubItem, toQt(item.pszText));
    if (item.iSubItem != 0)
        return true;
    if (item.mask & LVIF_PARAM)
        row->data = item.lParam;
    if (item.mask & LVIF_IMAGE && row->image != item.iImage) {
        row->image = item.iImage;
        model_->rowChanged(item.iItem);
    }
    if (item.mask & LVIF_STATE)
        setState(item.iItem, item.state, item.stateMask);
    return true;
}

bool ListView::get(LVITEM& item) {
    const ListModel::Row* row = model_->row(item.iItem);
    if (!row)
        return false;
    if (item.mask & LVIF_TEXT)
        item.pszText =
            reinterpret_cast<const char16_t*>(model_->text(item.iItem, item.iSubItem).utf16());
    item.iImage = row->image;
    item.lParam = row->data;
    item.state = stateOf(item.iItem) & item.stateMask;
    return true;
}

int ListView::next(int after, uint32_t flags) const {
    const int count = model_->rowCount();
    if (flags & LVNI_FOCUSED) {
        const int focused = view_->currentIndex().row();
        return focused > after ? focused : -1;
    }
    if (!(flags & LVNI_SELECTED))
        return after + 1 < count ? after + 1 : -1;
    int found = -1;
    for (const QItemSelectionRange& range : view_->selectionModel()->selection()) {
        const int candidate = std::max(range.top(), after + 1);
        if (candidate <= range.bottom() && (found < 0 || candidate < found))
            found = candidate;
    }
    return found;
}

uint32_t ListView::stateOf(int row) const {
    return (view_->selectionModel()->isRowSelected(row) ? LVIS_SELECTED : 0) |
           (row >= 0 && view_->currentIndex().row() == row ? LVIS_FOCUSED : 0);
}

void ListView::setState(int row, uint32_t state, uint32_t mask) {
    QItemSelectionModel& selection = *view_->selectionModel();
    const QModelIndex index = model_->index(row, 0);
    if (mask & LVIS_SELECTED) {
        const bool select = state & LVIS_SELECTED, isAll = row < 0;
        const bool isSingle = style() & LVS_SINGLESEL;
        if (isAll && !select)
            selection.clearSelection();
        else if (isAll && !isSingle)
            view_->selectAll();
        else if (index.isValid())
            selection.select(index, (select ? isSingle ? QItemSelectionModel::ClearAndSelect
                                                       : QItemSelectionModel::Select
                                            : QItemSelectionModel::Deselect) |
                                        QItemSelectionModel::Rows);
    }
    if (mask & LVIS_FOCUSED) {
        if (state & LVIS_FOCUSED && index.isValid())
            selection.setCurrentIndex(index, QItemSelectionModel::NoUpdate);
        else if (row < 0 || selection.currentIndex().row() == row)
            selection.setCurrentIndex({}, QItemSelectionModel::NoUpdate);
    }
}

// --- columns -----------------------------------------------------------------------------------

std::optional<LRESULT> ListView::handleColumns(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const int index = int(wParam);
    QHeaderView& header = *view_->header();
    switch (message) {
    case LVM_INSERTCOLUMN:
    case LVM_SETCOLUMN: {
        const auto& wanted = *reinterpret_cast<const LVCOLUMN*>(lParam);
        ListModel::Column* column = model_->column(index);
        if (message == LVM_SETCOLUMN && !column)
            return 0;
        ListModel::Column made = message == LVM_SETCOLUMN ? *column : ListModel::Column{};
        if (wanted.mask & LVCF_TEXT)
            made.title = toQt(wanted.pszText);
        if (wanted.mask & LVCF_FMT)
            made.alignment = wanted.fmt == LVCFMT_RIGHT    ? Qt::AlignRight
                             : wanted.fmt == LVCFMT_CENTER ? Qt::AlignHCenter
                                                           : Qt::AlignLeft;
        int place = index;
        if (column && message == LVM_SETCOLUMN) {
            *column = made;
            model_->columnChanged(index);
        } else {
            place = model_->insertColumn(index, made);
        }
        if (wanted.mask & LVCF_WIDTH)
            header.resizeSection(place, wanted.cx);
        return message == LVM_SETCOLUMN ? 1 : place;
    }
    case LVM_DELETECOLUMN:
        if (!model_->column(index))
            return 0;
        model_->removeColumn(index);
        return 1;
    case LVM_GETCOLUMNCOUNT:
        return model_->column(0) ? model_->columnCount() : 0;
    case LVM_GETCOLUMNWIDTH:
        return model_->column(index) ? header.sectionSize(index) : 0;
    case LVM_SETCOLUMNWIDTH:
        if (!model_->column(index))
            return 0;
        if (lParam < 0)
            view_->resizeColumnToContents(index);
        else
            header.resizeSection(index, int(lParam));
        return 1;
    }
    return std::nullopt;
}

// --- places and looks --------------------------------------------------------------------------

std::optional<LRESULT> ListView::handlePlaces(uint32_t message, WPARAM wParam, LPARAM lParam) {
    const int row = int(wParam);
    switch (message) {
    case LVM_GETITEMRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        if (!model_->row(row))
            return 0;
        rect = fromQt(rowRect(row, rect.left));
        return 1;
    }
    case LVM_GETSUBITEMRECT: {
        auto& rect = *reinterpret_cast<RECT*>(lParam);
        const QModelIndex index = model_->index(row, rect.top);
        if (!index.isValid())
            return 0;
        rect = fromQt(view_->visualRect(index));
        return 1;
    }
    case LVM_HITTEST:
    case LVM_SUBITEMHITTEST: {
        auto& hit = *reinterpret_cast<LVHITTESTINFO*>(lParam);
        hitTest(hit);
        return hit.iItem;
    }
    case LVM_ENSUREVISIBLE:
        if (model_->row(row))
            view_->scrollTo(model_->index(row, 0));
        return model_->row(row) != nullptr;
    case LVM_REDRAWITEMS:
        for (int i = std::max(row, 0); i <= int(lParam) && i < model_->rowCount(); ++i)
            view_->viewport()->update(rowRect(i, LVIR_BOUNDS));
        return 1;
    case LVM_GETTOPINDEX:
        return std::max(0, view_->indexAt({1, 1}).row());
    case LVM_GETCOUNTPERPAGE: {
        const int height = model_->rowCount() ? rowRect(0, LVIR_BOUNDS).height() : 0;
        return height ? view_->viewport()->height() / height : 0;
    }
    case LVM_SCROLL:
        view_->scrollBy(int(lParam));
        return 1;
    case LVM_SETIMAGELIST: {
        if (wParam != LVSIL_SMALL)
            return 0;
        const HIMAGELIST before = model_->images();
        model_->setImages(HIMAGELIST(lParam));
        if (const SIZE size = ImageList_GetIconSize(model_->images()); size.cx)
            view_->setIconSize({size.cx, size.cy});
        view_->layOutAgain();
        return LRESULT(before);
    }
    case LVM_GETIMAGELIST:
        return wParam == LVSIL_SMALL ? LRESULT(model_->images()) : 0;
    case LVM_SETEXTENDEDLISTVIEWSTYLE: {
        const uint32_t before = extendedStyle_, mask = wParam ? uint32_t(wParam) : ~0u;
        extendedStyle_ = (before & ~mask) | (uint32_t(lParam) & mask);
        view_->setAllColumnsShowFocus(extendedStyle_ & LVS_EX_FULLROWSELECT);
        view_->viewport()->update();
        return before;
    }
    case LVM_GETEXTENDEDLISTVIEWSTYLE:
        return extendedStyle_;
    case LVM_SETTEXTCOLOR:
    case LVM_SETBKCOLOR: {
        QPalette palette = view_->palette();
        const COLORREF color = COLORREF(lParam);
        palette.setColor(message == LVM_SETBKCOLOR ? QPalette::Base : QPalette::Text,
                         toQColor(color));
        view_->setPalette(palette);
        return 1;
    }
    }
    return std::nullopt;
}

QRect ListView::rowRect(int row, int part) const {
    const QRect first = view_->visualRect(model_->index(row, 0));
    const QPixmap* picture = pictureOf(model_->images(), model_->row(row)->image);
    const int icon = picture ? ImageList_GetIconSize(model_->images()).cx + 4 : 0;
    switch (part) {
    case LVIR_ICON:
        return {first.left(), first.top(), icon, first.height()};
    case LVIR_LABEL:
        return first.adjusted(icon, 0, 0, 0);
    default:
        return {first.left(), first.top(), view_->header()->length(), first.height()};
    }
}

void ListView::hitTest(LVHITTESTINFO& hit) const {
    const QModelIndex index = view_->indexAt(toQt(hit.pt));
    hit.iItem = index.row();
    hit.iSubItem = std::max(0, index.column());
    hit.flags = !index.isValid()                                         ? LVHT_NOWHERE
                : rowRect(index.row(), LVIR_ICON).contains(toQt(hit.pt)) ? LVHT_ONITEMICON
                                                                         : LVHT_ONITEMLABEL;
}

int ListView::rowHeight(int natural) {
    natural = std::max(natural, ImageList_GetIconSize(model_->images()).cy + 1);
    const Window* window = findWindow(handle_);
    if (!(style() & LVS_OWNERDRAWFIXED) || !window || !window->parent)
        return natural;
    if (measured_ == 0) {
        MEASUREITEMSTRUCT item = {.CtlType = ODT_LISTVIEW,
                                  .CtlID = uint32_t(window->id),
                                  .itemHeight = uint32_t(natural)};
        SendMessage(window->parent, WM_MEASUREITEM, item.CtlID, LPARAM(&item));
        measured_ = std::max(1, int(item.itemHeight));
    }
    return measured_;
}

} // namespace platform

namespace {
const bool isRegistered = platform::registerControl<platform::ListView>(WC_LISTVIEW);
} // namespace
