#include "platform/window/control.h"

#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QTextBlock>

#include <algorithm>

namespace platform {
namespace {

/// Typed as a character message, not as a key: letters, and the line break.
bool isTyped(const QKeyEvent& key) {
    const QString text = key.text();
    const bool isShortcut = key.modifiers() & (Qt::ControlModifier | Qt::AltModifier) &&
                            key.modifiers() != (Qt::ControlModifier | Qt::AltModifier);
    return !text.isEmpty() && !isShortcut && (text[0] >= u' ' || text[0] == u'\r') &&
           text[0] != QChar(0x7F);
}

/// What both kinds of text box share.
class TextBox : public Control {
public:
    using Control::Control;

protected:
    virtual bool isReadOnly() const = 0;
    virtual void setReadOnly(bool readOnly) = 0;
    virtual void select(int start, int end) = 0;
    virtual std::pair<int, int> selection() const = 0;
    virtual void insert(const QString& text) = 0;
    virtual void edit(uint32_t message) = 0;
    virtual QMenu* makeMenu() = 0;

    void focusChanged(bool hasFocus) override { command(hasFocus ? EN_SETFOCUS : EN_KILLFOCUS); }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case WM_KEYDOWN:
            if (const Input* input = Backend::get().inputOf(handle_, message);
                input && isTyped(static_cast<const QKeyEvent&>(*input->event)))
                return 0; // WM_CHAR follows
            break;
        case WM_CHAR:
        case WM_IME_CHAR:
            type(char16_t(wParam));
            return 0;
        case WM_CONTEXTMENU:
            showMenu(lParam);
            return 0;
        case WM_CUT:
        case WM_COPY:
        case WM_PASTE:
        case WM_CLEAR:
        case WM_UNDO:
        case EM_UNDO:
            edit(message);
            return 1;
        case EM_GETSEL:
            return LRESULT(uint32_t(selection().first & 0xFFFF) | uint32_t(selection().second)
                                                                      << 16);
        case EM_SETSEL: {
            const int length = int(text().size()), start = int(wParam), end = int(lParam);
            if (start < 0)
                select(selection().second, selection().second);
            else
                select(std::min(start, length), end < 0 ? length : std::min(end, length));
            return 0;
        }
        case EM_REPLACESEL:
            insert(toQt(reinterpret_cast<const char16_t*>(lParam)));
            return 0;
        case EM_LIMITTEXT:
            limit_ = wParam ? int(std::min<WPARAM>(wParam, kNoLimit)) : kNoLimit;
            limitChanged();
            return 0;
        case EM_GETLIMITTEXT:
            return limit_;
        case EM_SETREADONLY:
            setReadOnly(wParam != 0);
            return 1;
        }
        return Control::handle(message, wParam, lParam);
    }

    virtual void limitChanged() {}
    /// How much of a text has room, in place of what is selected.
    int room() const {
        const auto [start, end] = selection();
        return std::max(0, limit_ - int(text().size()) + end - start);
    }

    static constexpr int kNoLimit = 0x7FFFFFFE;
    int limit_ = 30'000;

private:
    void type(char16_t unit) {
        const bool isBreak = unit == u'\r' && style() & ES_MULTILINE;
        if (isReadOnly() || (unit < u' ' && !isBreak && unit != u'\t') || unit == 0x7F)
            return;
        if (unit == u'\t' && !(style() & ES_MULTILINE))
            return;
        if (style() & ES_NUMBER && (unit < u'0' || unit > u'9'))
            return;
        if (QChar::isHighSurrogate(unit)) {
            high_ = unit;
            return;
        }
        QString text = isBreak ? QStringLiteral("\n") : QString(QChar(unit));
        if (QChar::isLowSurrogate(unit) && high_)
            text.prepend(QChar(std::exchange(high_, u'\0')));
        if (room() < text.size())
            command(EN_MAXTEXT);
        else
            insert(text);
    }

    void showMenu(LPARAM lParam) {
        QMenu* menu = makeMenu();
        menu->setAttribute(Qt::WA_DeleteOnClose);
        menu->popup(lParam == -1 ? widget()->mapToGlobal(QPoint(0, widget()->height()))
                                 : QPoint(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)));
    }

    char16_t high_ = 0;
};

class LineEdit : public TextBox {
public:
    using TextBox::TextBox;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        line_ = new QLineEdit(parent);
        line_->setFrame(create.exStyle & WS_EX_CLIENTEDGE || create.style & WS_BORDER);
        line_->setReadOnly(create.style & ES_READONLY);
        if (create.style & ES_PASSWORD)
            line_->setEchoMode(QLineEdit::Password);
        line_->setAlignment(create.style & ES_CENTER  ? Qt::AlignHCenter
                            : create.style & ES_RIGHT ? Qt::AlignRight
                                                      : Qt::AlignLeft);
        setText(toQt(create.title));
        connect(line_, &QLineEdit::textChanged, this, [this] { command(EN_CHANGE); });
        return line_;
    }

protected:
    intptr_t dialogCode(int) const override {
        return DLGC_HASSETSEL | DLGC_WANTARROWS | DLGC_WANTCHARS;
    }
    QString text() const override { return line_->text(); }
    void setText(const QString& text) override {
        line_->setMaxLength(std::max(limit_, int(text.size())));
        line_->setText(text);
        line_->setCursorPosition(0);
    }
    void limitChanged() override { line_->setMaxLength(std::max(limit_, int(text().size()))); }

    bool isReadOnly() const override { return line_->isReadOnly(); }
    void setReadOnly(bool readOnly) override { line_->setReadOnly(readOnly); }
    void select(int start, int end) override { line_->setSelection(start, end - start); }
    std::pair<int, int> selection() const override {
        if (!line_->hasSelectedText())
            return {line_->cursorPosition(), line_->cursorPosition()};
        return {line_->selectionStart(), line_->selectionEnd()};
    }
    void insert(const QString& text) override { line_->insert(text); }
    QMenu* makeMenu() override { return line_->createStandardContextMenu(); }

    void edit(uint32_t message) override {
        switch (message) {
        case WM_CUT:
            return line_->cut();
        case WM_COPY:
            return line_->copy();
        case WM_PASTE:
            return line_->paste();
        case WM_CLEAR:
            return line_->del();
        default:
            return line_->undo();
        }
    }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case EM_GETMODIFY:
            return line_->isModified();
        case EM_SETMODIFY:
            line_->setModified(wParam != 0);
            return 0;
        case EM_GETLINECOUNT:
            return 1;
        case EM_CANUNDO:
            return line_->isUndoAvailable();
        }
        return TextBox::handle(message, wParam, lParam);
    }

private:
    QLineEdit* line_ = nullptr;
};

/// Lines end in CR LF for the program, and count as two units there.
class MultiLineEdit : public TextBox {
public:
    using TextBox::TextBox;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        lines_ = new Lines(parent, *this);
        setFrame(*lines_, create);
        lines_->setReadOnly(create.style & ES_READONLY);
        const bool scrollsSideways = create.style & (ES_AUTOHSCROLL | WS_HSCROLL);
        lines_->setLineWrapMode(scrollsSideways ? QPlainTextEdit::NoWrap
                                                : QPlainTextEdit::WidgetWidth);
        if (!(create.style & WS_VSCROLL))
            lines_->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        if (!(create.style & WS_HSCROLL))
            lines_->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        lines_->setTabChangesFocus(false);
        setText(toQt(create.title));
        connect(lines_, &QPlainTextEdit::textChanged, this, [this] {
            if (!isSetting_)
                command(EN_CHANGE);
        });
        return lines_;
    }
    QWidget* area() const override { return lines_->viewport(); }

protected:
    intptr_t dialogCode(int key) const override {
        return DLGC_HASSETSEL | DLGC_WANTARROWS | DLGC_WANTCHARS |
               (style() & ES_WANTRETURN && key == VK_RETURN ? DLGC_WANTALLKEYS : 0);
    }
    QString text() const override {
        return lines_->toPlainText().replace(u'\n', QStringLiteral("\r\n"));
    }
    void setText(const QString& text) override {
        isSetting_ = true;
        lines_->setPlainText(plain(text));
        isSetting_ = false;
    }

    bool isReadOnly() const override { return lines_->isReadOnly(); }
    void setReadOnly(bool readOnly) override { lines_->setReadOnly(readOnly); }
    void select(int start, int end) override {
        QTextCursor cursor = lines_->textCursor();
        cursor.setPosition(inside(start));
        cursor.setPosition(inside(end), QTextCursor::KeepAnchor);
        lines_->setTextCursor(cursor);
    }
    std::pair<int, int> selection() const override {
        const QTextCursor cursor = lines_->textCursor();
        return {outside(cursor.selectionStart()), outside(cursor.selectionEnd())};
    }
    void insert(const QString& text) override { lines_->insertPlainText(plain(text)); }
    QMenu* makeMenu() override { return lines_->createStandardContextMenu(); }

    void edit(uint32_t message) override {
        switch (message) {
        case WM_CUT:
            return lines_->cut();
        case WM_COPY:
            return lines_->copy();
        case WM_PASTE:
            return lines_->paste();
        case WM_CLEAR:
            return lines_->textCursor().removeSelectedText();
        default:
            return lines_->undo();
        }
    }

    std::optional<LRESULT> handle(uint32_t message, WPARAM wParam, LPARAM lParam) override {
        switch (message) {
        case EM_GETMODIFY:
            return lines_->document()->isModified();
        case EM_SETMODIFY:
            lines_->document()->setModified(wParam != 0);
            return 0;
        case EM_GETLINECOUNT:
            return lines_->blockCount();
        case EM_CANUNDO:
            return lines_->document()->isUndoAvailable();
        }
        return TextBox::handle(message, wParam, lParam);
    }

private:
    class Lines : public QPlainTextEdit {
    public:
        Lines(QWidget* parent, MultiLineEdit& owner) : QPlainTextEdit(parent), owner_(owner) {}

    protected:
        void insertFromMimeData(const QMimeData* source) override {
            QString text = owner_.plain(source->text());
            for (int room = owner_.room(); !text.isEmpty() && owner_.length(text) > room;)
                text.chop(std::max(1, (owner_.length(text) - room) / 2));
            insertPlainText(text);
            ensureCursorVisible();
        }

    private:
        MultiLineEdit& owner_;
    };

    static QString plain(QString text) { return text.remove(u'\r'); }
    static int length(const QString& text) { return int(text.size() + text.count(u'\n')); }

    /// From Qt's positions, where a break is one unit, to the program's.
    int outside(int position) const {
        return position + lines_->document()->findBlock(position).blockNumber();
    }
    int inside(int position) const {
        int breaks = 0;
        for (QTextBlock block = lines_->document()->begin();
             block.isValid() && block.position() + block.length() + breaks < position;
             block = block.next())
            ++breaks;
        return std::max(0, position - breaks);
    }

    Lines* lines_ = nullptr;
    bool isSetting_ = false;
};

/// One window class, two controls: the style decides when the window is made.
LRESULT editProc(HWND window, uint32_t message, WPARAM wParam, LPARAM lParam) {
    const bool isMultiLine = message == WM_NCCREATE &&
                             reinterpret_cast<const CREATESTRUCT*>(lParam)->style & ES_MULTILINE;
    return (isMultiLine ? controlProc<MultiLineEdit> : controlProc<LineEdit>)(window, message,
                                                                              wParam, lParam);
}

const bool isRegistered = RegisterClass({.name = WC_EDIT, .proc = editProc, .style = CS_DBLCLKS});

} // namespace
} // namespace platform
