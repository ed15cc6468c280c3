#include "platform/text/codepage.h"
#include "platform/window/control.h"
#include "platform/window/transfer.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLineEdit>
#include <QMenu>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QRegularExpression>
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
        case WM_CLEAR:
        case WM_UNDO:
        case EM_UNDO:
            edit(message);
            return 1;
        case WM_PASTE:
            paste();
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
            insert(fitting(inItsLines(toQt(reinterpret_cast<const char16_t*>(lParam)))));
            return 0;
        case EM_LIMITTEXT:
        case EM_LIMITBYTES:
            countsBytes_ = message == EM_LIMITBYTES;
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

    /// For whatever Qt would paste by itself. That may be inside its own event loop.
    void offer(const QString& text) const {
        if (!text.isEmpty() && !isReadOnly())
            Backend::get().notice([window = handle_, text] { pasteInto(window, text); });
    }

    static constexpr int kNoLimit = 0x7FFFFFFE;
    int limit_ = 30'000;

private:
    /// Where there is only one line, a break becomes a blank.
    QString inItsLines(QString text) const {
        static const QRegularExpression kAround("^[\r\n]+|[\r\n]+$"), kBetween("[\r\n\t]+");
        if (!(style() & ES_MULTILINE))
            text.remove(kAround).replace(kBetween, QStringLiteral(" "));
        return text;
    }

    /// As the limit counts it. A line break is two, as the program sees it.
    int lengthOf(QString text) const {
        text.remove(u'\r');
        const size_t letters = countsBytes_ ? codePageLength(fromQt(text)) : size_t(text.size());
        return int(letters) + int(text.count(u'\n'));
    }

    /// As much of it as has room in place of what is selected.
    QString fitting(const QString& wanted) const {
        const auto [start, end] = selection();
        const QString all = text();
        int room = limit_ - lengthOf(all) + lengthOf(all.mid(start, end - start));
        qsizetype taken = 0;
        while (taken < wanted.size()) {
            const qsizetype units = wanted[taken].isHighSurrogate() ? 2 : 1;
            room -= lengthOf(wanted.mid(taken, units));
            if (room < 0)
                break;
            taken += units;
        }
        return wanted.left(taken);
    }

    void paste() {
        QString text = toQt(clipboardText().value_or(u""));
        if (style() & ES_NUMBER)
            text = text.trimmed();
        const auto isDigit = [](QChar letter) { return letter >= u'0' && letter <= u'9'; };
        if (style() & ES_NUMBER && !std::all_of(text.begin(), text.end(), isDigit))
            return MessageBeep();
        if (text = fitting(inItsLines(text)); !text.isEmpty() && !isReadOnly())
            insert(text);
    }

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
        if (fitting(text) == text)
            return insert(text);
        MessageBeep();
        command(EN_MAXTEXT);
    }

    void showMenu(LPARAM lParam) {
        QMenu* menu = makeMenu();
        menu->setAttribute(Qt::WA_DeleteOnClose);
        menu->popup(lParam == -1 ? widget()->mapToGlobal(QPoint(0, widget()->height()))
                                 : QPoint(GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)));
    }

    char16_t high_ = 0;
    bool countsBytes_ = false;
};

class LineEdit : public TextBox {
public:
    using TextBox::TextBox;

    QWidget* makeWidget(QWidget* parent, const CREATESTRUCT& create) override {
        line_ = new Line(parent, *this);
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
    QMenu* makeMenu() override {
        QMenu* menu = line_->createStandardContextMenu();
        for (QAction* action : menu->actions()) {
            if (!action->text().startsWith(QLineEdit::tr("&Paste")))
                continue;
            disconnect(action, &QAction::triggered, line_, nullptr);
            connect(action, &QAction::triggered, this,
                    [this] { offer(QGuiApplication::clipboard()->text()); });
        }
        return menu;
    }

    void edit(uint32_t message) override {
        switch (message) {
        case WM_CUT:
            return line_->cut();
        case WM_COPY:
            return line_->copy();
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
    /// Qt's one-line box has no single place where it pastes.
    class Line : public QLineEdit {
    public:
        Line(QWidget* parent, LineEdit& owner) : QLineEdit(parent), owner_(owner) {}

    protected:
        void keyPressEvent(QKeyEvent* event) override {
            if (!event->matches(QKeySequence::Paste))
                return QLineEdit::keyPressEvent(event);
            const bool isMarked = event->key() == Qt::Key_Insert &&
                                  event->modifiers() == (Qt::ControlModifier | Qt::ShiftModifier);
            offer(isMarked ? QClipboard::Selection : QClipboard::Clipboard);
        }

        void mouseReleaseEvent(QMouseEvent* event) override {
            if (event->button() != Qt::MiddleButton)
                return QLineEdit::mouseReleaseEvent(event);
            deselect();
            offer(QClipboard::Selection);
        }

        void dropEvent(QDropEvent* event) override {
            QDragLeaveEvent over;
            dragLeaveEvent(&over);
            setCursorPosition(cursorPositionAt(event->position().toPoint()));
            event->setDropAction(Qt::CopyAction);
            event->setAccepted(!isReadOnly());
            owner_.offer(event->mimeData()->text());
        }

    private:
        void offer(QClipboard::Mode mode) {
            owner_.offer(QGuiApplication::clipboard()->text(mode));
        }

        LineEdit& owner_;
    };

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
    void insert(const QString& text) override {
        lines_->insertPlainText(plain(text));
        lines_->ensureCursorVisible();
    }
    QMenu* makeMenu() override { return lines_->createStandardContextMenu(); }

    void edit(uint32_t message) override {
        switch (message) {
        case WM_CUT:
            return lines_->cut();
        case WM_COPY:
            return lines_->copy();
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
        void insertFromMimeData(const QMimeData* source) override { owner_.offer(source->text()); }

    private:
        MultiLineEdit& owner_;
    };

    static QString plain(QString text) { return text.remove(u'\r'); }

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
