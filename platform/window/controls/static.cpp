#include "platform/window/control.h"
#include "platform/window/image_list.h"

#include <QLabel>

namespace platform {
namespace {

class Static : public Control {
public:
    using Control::Control;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        label_ = new QLabel(parent);
        // A plain text is no target: a click belongs to what lies below.
        label_->setAttribute(Qt::WA_TransparentForMouseEvents, !(create.style & SS_NOTIFY));
        label_->setTextFormat(Qt::PlainText);
        const uint32_t kind = create.style & 0x1F;
        if (kind == SS_ETCHEDHORZ) {
            label_->setFrameStyle(QFrame::HLine | QFrame::Sunken);
            return label_;
        }
        if (kind == SS_ETCHEDFRAME || create.exStyle & (WS_EX_CLIENTEDGE | WS_EX_STATICEDGE))
            label_->setFrameStyle(QFrame::StyledPanel | QFrame::Sunken);
        const bool isPicture = kind == SS_BITMAP || kind == SS_ICON;
        const bool isMiddle = create.style & SS_CENTERIMAGE;
        label_->setAlignment((isPicture || kind == SS_CENTER ? Qt::AlignHCenter
                              : kind == SS_RIGHT             ? Qt::AlignRight
                                                             : Qt::AlignLeft) |
                             (isMiddle || isPicture ? Qt::AlignVCenter : Qt::AlignTop));
        label_->setWordWrap(kind <= SS_RIGHT && !isMiddle);
        setText(toQt(create.title));
        return label_;
    }

protected:
    bool takesFocus() const override { return false; }
    intptr_t dialogCode(int) const override { return DLGC_STATIC; }

    void setText(const QString& text) override {
        Control::setText(text);
        label_->setText(style() & SS_NOPREFIX ? text : withoutMarks(text));
    }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case STM_SETIMAGE:
            if (const auto* picture = reinterpret_cast<const Raster*>(lParam))
                label_->setPixmap(pixmapOf(*picture));
            else
                label_->clear();
            return 0;
        case WM_LBUTTONUP:
        case WM_LBUTTONDBLCLK:
            if (style() & SS_NOTIFY)
                command(message == WM_LBUTTONUP ? STN_CLICKED : STN_DBLCLK);
            return 0;
        }
        return Control::handle(message, wParam, lParam);
    }

private:
    QLabel* label_ = nullptr;
};

const bool isRegistered = registerControl<Static>(WC_STATIC);

} // namespace
} // namespace platform
