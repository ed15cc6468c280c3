#include "platform/window/control.h"

#include <QListWidget>

namespace platform {
namespace {

constexpr int kDataRole = Qt::UserRole;

class ListBox : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        list_ = new QListWidget(parent);
        setFrame(*list_, create);
        list_->setSortingEnabled(create.style & LBS_SORT);
        list_->setUniformItemSizes(true);
        if (create.style & LBS_MULTIPLESEL)
            list_->setSelectionMode(QAbstractItemView::MultiSelection);
        connect(list_, &QListWidget::itemSelectionChanged, this, [this] {
            if (!isOwn_)
                report(LBN_SELCHANGE);
        });
        return list_;
    }
    QWidget* area() const override { return list_->viewport(); }

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS | DLGC_WANTCHARS; }
    void focusChanged(bool hasFocus) override { report(hasFocus ? LBN_SETFOCUS : LBN_KILLFOCUS); }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        QListWidgetItem* item = list_->item(int(wParam));
        switch (message) {
        case WM_LBUTTONDBLCLK: {
            const auto answer = Control::handle(message, wParam, lParam);
            if (list_->itemAt({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}))
                report(LBN_DBLCLK);
            return answer;
        }
        case LB_ADDSTRING:
        case LB_INSERTSTRING: {
            const Own own(*this);
            auto* added = new QListWidgetItem(toQt(reinterpret_cast<const char16_t*>(lParam)));
            list_->insertItem(
                message == LB_ADDSTRING || int(wParam) < 0 ? list_->count() : int(wParam), added);
            return list_->row(added);
        }
        case LB_DELETESTRING: {
            if (!item)
                return LB_ERR;
            const Own own(*this);
            // Qt would choose a neighbour.
            if (item->isSelected())
                list_->setCurrentItem(nullptr);
            delete item;
            return list_->count();
        }
        case LB_RESETCONTENT: {
            const Own own(*this);
            list_->clear();
            return 0;
        }
        case LB_GETCOUNT:
            return list_->count();
        case LB_GETCURSEL:
            return list_->selectedItems().isEmpty() ? LB_ERR
                                                    : list_->row(list_->selectedItems().first());
        case LB_SETCURSEL: {
            const Own own(*this);
            list_->setCurrentItem(item);
            if (!item)
                list_->clearSelection();
            return item ? LRESULT(wParam) : LB_ERR;
        }
        case LB_GETSEL:
            return item ? LRESULT(item->isSelected()) : LB_ERR;
        case LB_SETSEL: {
            const Own own(*this);
            if (QListWidgetItem* wanted = list_->item(int(lParam)))
                wanted->setSelected(wParam != 0);
            else if (wParam)
                list_->selectAll();
            else
                list_->clearSelection();
            return 0;
        }
        case LB_GETTEXTLEN:
            return item ? item->text().size() : LB_ERR;
        case LB_GETTEXT:
            if (!item)
                return LB_ERR;
            *reinterpret_cast<std::u16string*>(lParam) = fromQt(item->text());
            return item->text().size();
        case LB_GETITEMDATA:
            return item ? LRESULT(item->data(kDataRole).toLongLong()) : LB_ERR;
        case LB_SETITEMDATA:
            if (!item)
                return LB_ERR;
            item->setData(kDataRole, qlonglong(lParam));
            return 0;
        case LB_SETTOPINDEX:
            if (item)
                list_->scrollToItem(item, QAbstractItemView::PositionAtTop);
            return item ? 0 : LB_ERR;
        case LB_FINDSTRINGEXACT: {
            const auto found = list_->findItems(toQt(reinterpret_cast<const char16_t*>(lParam)),
                                                Qt::MatchExactly | Qt::MatchCaseSensitive);
            return found.isEmpty() ? LB_ERR : list_->row(found.first());
        }
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    /// While the program itself changes something, nobody is told.
    struct Own {
        explicit Own(ListBox& box) : box_(box) { box.isOwn_ = true; }
        ~Own() { box_.isOwn_ = false; }
        ListBox& box_;
    };

    void report(int code) {
        if (style() & LBS_NOTIFY)
            command(code);
    }

    QListWidget* list_ = nullptr;
    bool isOwn_ = false;
};

const bool isRegistered = registerControl<ListBox>(WC_LISTBOX);

} // namespace
} // namespace platform
