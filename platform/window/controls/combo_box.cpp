#include "platform/window/control.h"
#include "platform/window/image_list.h"

#include <QAbstractItemView>
#include <QComboBox>
#include <QStylePainter>
#include <QStyledItemDelegate>

#include <algorithm>

namespace platform {
namespace {

enum : int { kDataRole = Qt::UserRole, kImageRole, kSelectedImageRole };

/// A list that drops down. Its height is that of one line, whatever room the list below was given.
class ComboBox : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        box_ = new Box(parent, *this);
        box_->setItemDelegate(new Rows(box_, *this));
        box_->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        connect(box_, &QComboBox::activated, this, [this](int index) {
            if (std::exchange(known_, index) != index)
                command(CBN_SELCHANGE);
        });
        return box_;
    }

    QSize fit(QSize size) const override { return {size.width(), box_->sizeHint().height()}; }

protected:
    intptr_t dialogCode(int) const override { return DLGC_WANTARROWS; }
    QString text() const override { return box_->currentText(); }
    void focusChanged(bool hasFocus) override { command(hasFocus ? CBN_SETFOCUS : CBN_KILLFOCUS); }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        const int index = int(wParam);
        const bool exists = index >= 0 && index < box_->count();
        switch (message) {
        case CB_ADDSTRING:
            return insert(style() & CBS_SORT ? sortedPlace(lParam) : box_->count(), lParam);
        case CB_INSERTSTRING:
            return insert(index < 0 ? box_->count() : index, lParam);
        case CB_DELETESTRING:
            if (!exists)
                return CB_ERR;
            // What was chosen stays chosen, and nothing takes the place of a removed choice.
            if (index == box_->currentIndex())
                choose(-1);
            box_->removeItem(index);
            known_ = box_->currentIndex();
            return box_->count();
        case CB_RESETCONTENT:
            box_->clear();
            known_ = -1;
            return 0;
        case CB_GETCOUNT:
            return box_->count();
        case CB_GETCURSEL:
            return box_->currentIndex();
        case CB_SETCURSEL:
            choose(exists ? index : -1);
            return box_->currentIndex();
        case CB_GETLBTEXTLEN:
            return exists ? box_->itemText(index).size() : CB_ERR;
        case CB_GETLBTEXT:
            if (!exists)
                return CB_ERR;
            *reinterpret_cast<std::u16string*>(lParam) = fromQt(box_->itemText(index));
            return box_->itemText(index).size();
        case CB_GETITEMDATA:
            return exists ? LRESULT(box_->itemData(index, kDataRole).toLongLong()) : CB_ERR;
        case CB_SETITEMDATA:
            if (!exists)
                return CB_ERR;
            box_->setItemData(index, qlonglong(lParam), kDataRole);
            return 0;
        case CB_FINDSTRINGEXACT:
            return box_->findText(toQt(reinterpret_cast<const char16_t*>(lParam)),
                                  Qt::MatchExactly | Qt::MatchCaseSensitive);
        case CB_SHOWDROPDOWN:
            wParam ? box_->showPopup() : box_->hidePopup();
            return 1;
        case CB_GETDROPPEDSTATE:
            return box_->view()->isVisible();
        case CBEM_SETIMAGELIST:
            for (int i = 0; i < box_->count(); ++i)
                setIcon(i, HIMAGELIST(lParam));
            return LRESULT(std::exchange(images_, HIMAGELIST(lParam)));
        case CBEM_INSERTITEM:
            return insertItem(*reinterpret_cast<const COMBOBOXEXITEM*>(lParam));
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    LRESULT insert(int index, LPARAM text) {
        const int chosen = box_->currentIndex();
        box_->insertItem(index, toQt(reinterpret_cast<const char16_t*>(text)));
        if (chosen < 0)
            choose(-1); // Qt chooses the first entry by itself
        known_ = box_->currentIndex();
        return index;
    }

    LRESULT insertItem(const COMBOBOXEXITEM& item) {
        const int index =
            int(insert(item.iItem < 0 ? box_->count() : item.iItem, LPARAM(item.pszText)));
        box_->setItemData(index, qlonglong(item.lParam), kDataRole);
        box_->setItemData(index, item.iImage, kImageRole);
        box_->setItemData(index, item.iSelectedImage, kSelectedImageRole);
        setIcon(index, images_);
        return index;
    }

    void setIcon(int index, HIMAGELIST list) {
        const QPixmap* normal = pictureOf(list, box_->itemData(index, kImageRole).toInt());
        const QPixmap* chosen = pictureOf(list, box_->itemData(index, kSelectedImageRole).toInt());
        QIcon icon;
        if (normal)
            icon.addPixmap(*normal);
        if (chosen)
            icon.addPixmap(*chosen, QIcon::Selected);
        box_->setItemIcon(index, icon);
    }

    int sortedPlace(LPARAM text) const {
        const QString wanted = toQt(reinterpret_cast<const char16_t*>(text));
        int place = 0;
        while (place < box_->count() &&
               QString::localeAwareCompare(box_->itemText(place), wanted) <= 0)
            ++place;
        return place;
    }

    void choose(int index) {
        box_->setCurrentIndex(index);
        known_ = index;
    }

    bool isOwnerDrawn() const { return style() & CBS_OWNERDRAWFIXED; }

    void paintRow(QPainter& painter, const QRect& rect, int row, bool isSelected, bool hasFocus) {
        DRAWITEMSTRUCT item = {.CtlType = ODT_COMBOBOX,
                               .itemID = uint32_t(row),
                               .itemData = LPARAM(box_->itemData(row, kDataRole).toLongLong())};
        item.itemState = (isSelected ? ODS_SELECTED : 0) | (hasFocus ? ODS_FOCUS : 0) |
                         (box_->isEnabled() ? 0 : ODS_DISABLED);
        drawItem(item, painter, rect);
    }

    class Box : public QComboBox {
    public:
        Box(QWidget* parent, ComboBox& owner) : QComboBox(parent), owner_(owner) {}

    protected:
        void paintEvent(QPaintEvent* event) override {
            if (!owner_.isOwnerDrawn())
                return QComboBox::paintEvent(event);
            QStylePainter painter(this);
            QStyleOptionComboBox option;
            initStyleOption(&option);
            painter.drawComplexControl(QStyle::CC_ComboBox, option);
            const QRect field = style()->subControlRect(QStyle::CC_ComboBox, &option,
                                                        QStyle::SC_ComboBoxEditField, this);
            if (currentIndex() >= 0)
                owner_.paintRow(painter, field, currentIndex(), hasFocus(), hasFocus());
        }

    private:
        ComboBox& owner_;
    };

    class Rows : public QStyledItemDelegate {
    public:
        Rows(QObject* parent, ComboBox& owner) : QStyledItemDelegate(parent), owner_(owner) {}

        void paint(QPainter* painter, const QStyleOptionViewItem& option,
                   const QModelIndex& index) const override {
            if (!owner_.isOwnerDrawn())
                return QStyledItemDelegate::paint(painter, option, index);
            const bool isSelected = option.state & QStyle::State_Selected;
            owner_.paintRow(*painter, option.rect, index.row(), isSelected, isSelected);
        }

        QSize sizeHint(const QStyleOptionViewItem& option,
                       const QModelIndex& index) const override {
            QSize size = QStyledItemDelegate::sizeHint(option, index);
            const Window* window = findWindow(owner_.handle_);
            if (!owner_.isOwnerDrawn() || !window)
                return size;
            MEASUREITEMSTRUCT item = {.CtlType = ODT_COMBOBOX,
                                      .CtlID = uint32_t(window->id),
                                      .itemID = uint32_t(index.row()),
                                      .itemHeight = uint32_t(size.height())};
            SendMessage(window->parent, WM_MEASUREITEM, item.CtlID, LPARAM(&item));
            size.setHeight(int(item.itemHeight));
            return size;
        }

    private:
        ComboBox& owner_;
    };

    Box* box_ = nullptr;
    HIMAGELIST images_ = 0;
    int known_ = -1; ///< the choice of which the parent knows
};

const bool isRegistered =
    registerControl<ComboBox>(WC_COMBOBOX) && registerControl<ComboBox>(WC_COMBOBOXEX);

} // namespace
} // namespace platform
