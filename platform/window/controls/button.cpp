#include "platform/window/control.h"
#include "platform/window/dialog.h"

#include <QButtonGroup>
#include <QCheckBox>
#include <QGroupBox>
#include <QPainter>
#include <QPushButton>
#include <QRadioButton>

#include <algorithm>

namespace platform {
namespace {

class Button : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        kind_ = create.style & 0x0F;
        QWidget* made = makeKind(parent, create.style);
        setText(toQt(create.title));
        return made;
    }

    void paintItem(QPainter& painter, const QRect& rect) {
        DRAWITEMSTRUCT item = {.CtlType = ODT_BUTTON};
        if (button_->isDown())
            item.itemState |= ODS_SELECTED;
        if (!button_->isEnabled())
            item.itemState |= ODS_DISABLED;
        if (button_->hasFocus())
            item.itemState |= ODS_FOCUS;
        drawItem(item, painter, rect);
    }

protected:
    bool takesFocus() const override { return button_ != nullptr; }
    intptr_t dialogCode(int) const override { return button_ ? DLGC_BUTTON : DLGC_STATIC; }

    void setText(const QString& text) override {
        Control::setText(text);
        if (button_)
            button_->setText(text);
        else
            box_->setTitle(withoutMarks(text));
    }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case BM_GETCHECK:
            return check();
        case BM_SETCHECK:
            setCheck(int(wParam));
            return 0;
        case BM_SETSTYLE:
            if (auto* push = qobject_cast<QPushButton*>(button_))
                push->setDefault((wParam & 0x0F) == BS_DEFPUSHBUTTON);
            return 0;
        case BM_CLICK:
            if (button_)
                button_->click();
            return 0;
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    QWidget* makeKind(QWidget* parent, uint32_t style) {
        if (kind_ == BS_GROUPBOX) {
            // Only a frame: the controls that lie in it are its neighbours.
            box_ = new QGroupBox(parent);
            box_->setAttribute(Qt::WA_TransparentForMouseEvents);
            box_->lower();
            return box_;
        }
        if (kind_ == BS_OWNERDRAW) {
            button_ = new OwnerDrawn(parent, *this);
        } else if (isRadio() && !(style & BS_PUSHLIKE)) {
            button_ = new QRadioButton(parent);
        } else if (isCheck() && !(style & BS_PUSHLIKE)) {
            auto* box = new QCheckBox(parent);
            box->setTristate(kind_ == BS_3STATE || kind_ == BS_AUTO3STATE);
            button_ = box;
        } else {
            auto* push = new QPushButton(parent);
            push->setAutoDefault(false);
            push->setDefault(kind_ == BS_DEFPUSHBUTTON);
            push->setCheckable(isRadio() || isCheck());
            button_ = push;
        }
        // A screen reader knows a radio button by this mark. In a group of its own it has no
        // effect.
        button_->setAutoExclusive(isRadio());
        auto* alone = new QButtonGroup(button_);
        alone->setExclusive(false);
        alone->addButton(button_);
        connect(button_, &QAbstractButton::clicked, this, &Button::clicked);
        return button_;
    }

    bool isRadio() const { return kind_ == BS_RADIOBUTTON || kind_ == BS_AUTORADIOBUTTON; }
    bool isCheck() const {
        return kind_ == BS_CHECKBOX || kind_ == BS_AUTOCHECKBOX || kind_ == BS_3STATE ||
               kind_ == BS_AUTO3STATE;
    }

    int check() const {
        if (const auto* box = qobject_cast<QCheckBox*>(button_))
            return box->checkState() == Qt::PartiallyChecked ? BST_INDETERMINATE : box->isChecked();
        return button_ && button_->isChecked();
    }

    void setCheck(int state) {
        if (auto* box = qobject_cast<QCheckBox*>(button_); box && state == BST_INDETERMINATE)
            box->setCheckState(Qt::PartiallyChecked);
        else if (button_)
            button_->setChecked(state == BST_CHECKED);
        known_ = state;
    }

    void clicked() {
        // Qt has changed the check already; only the automatic kinds do that.
        if (kind_ == BS_AUTORADIOBUTTON) {
            for (const HWND other : groupOf(handle_)) {
                const Body* body = bodyOf(other);
                const auto* button = dynamic_cast<const Button*>(body->control.get());
                if (button && button->kind_ == BS_AUTORADIOBUTTON)
                    SendMessage(other, BM_SETCHECK, other == handle_, 0);
            }
        } else if (kind_ == BS_RADIOBUTTON || kind_ == BS_CHECKBOX || kind_ == BS_3STATE) {
            setCheck(known_);
        }
        known_ = check();
        command(BN_CLICKED);
    }

    class OwnerDrawn : public QPushButton {
    public:
        OwnerDrawn(QWidget* parent, Button& owner) : QPushButton(parent), owner_(owner) {}

    protected:
        void paintEvent(QPaintEvent*) override {
            QPainter painter(this);
            owner_.paintItem(painter, rect());
        }

    private:
        Button& owner_;
    };

    uint32_t kind_ = 0;
    QAbstractButton* button_ = nullptr;
    QGroupBox* box_ = nullptr;
    int known_ = BST_UNCHECKED;
};

const bool isRegistered = registerControl<Button>(WC_BUTTON);

} // namespace
} // namespace platform
