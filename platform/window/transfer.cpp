// Clipboard, drag and drop.
#include "platform/window/transfer.h"

#include "platform/window/application.h"
#include "platform/window/backend.h"
#include "platform/window/control.h"
#include "platform/window/image_list.h"
#include "platform/window/modal_loop.h"

#include <QClipboard>
#include <QDrag>
#include <QDragEnterEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QUrl>

#include <algorithm>

namespace platform {
namespace {

/// Private formats under names of our own: nobody else has to understand them.
const QString kPrivate = QStringLiteral("application/x-quillon.");

TransferData fromMime(const QMimeData& mime) {
    TransferData data;
    for (const QString& format : mime.formats())
        if (format.startsWith(kPrivate)) {
            const QByteArray bytes = mime.data(format);
            data.formats[format.mid(kPrivate.size()).toStdString()] = {bytes.begin(), bytes.end()};
        }
    for (const QUrl& url : mime.urls())
        if (url.isLocalFile())
            data.files.push_back(fromQt(url.toLocalFile()));
    if (mime.hasText() && data.files.empty())
        data.text = fromQt(mime.text());
    return data;
}

std::unique_ptr<QMimeData> toMime(const TransferData& data) {
    auto mime = std::make_unique<QMimeData>();
    for (const auto& [name, bytes] : data.formats)
        mime->setData(
            kPrivate + QString::fromStdString(name),
            QByteArray(reinterpret_cast<const char*>(bytes.data()), qsizetype(bytes.size())));
    if (data.text)
        mime->setText(toQt(*data.text));
    QList<QUrl> urls;
    for (const std::u16string& file : data.files)
        urls << QUrl::fromLocalFile(toQt(file));
    if (!urls.isEmpty())
        mime->setUrls(urls);
    return mime;
}

struct Effect {
    uint32_t effect;
    Qt::DropAction action;
};
constexpr Effect kEffects[] = {{DROPEFFECT_COPY, Qt::CopyAction},
                               {DROPEFFECT_MOVE, Qt::MoveAction},
                               {DROPEFFECT_LINK, Qt::LinkAction}};

uint32_t effectsOf(Qt::DropActions actions) {
    uint32_t effects = 0;
    for (const Effect& each : kEffects)
        if (actions & each.action)
            effects |= each.effect;
    return effects;
}

Qt::DropActions actionsOf(uint32_t effects) {
    Qt::DropActions actions;
    for (const Effect& each : kEffects)
        if (effects & each.effect)
            actions |= each.action;
    return actions;
}

uint32_t keysOf(const QDropEvent& event) {
    return (event.buttons() & Qt::LeftButton ? MK_LBUTTON : 0) |
           (event.buttons() & Qt::RightButton ? MK_RBUTTON : 0) |
           (event.modifiers() & Qt::ShiftModifier ? MK_SHIFT : 0) |
           (event.modifiers() & Qt::ControlModifier ? MK_CONTROL : 0);
}

/// The next window from here up that takes what is dragged.
HWND takerFrom(HWND window, const TransferData& data) {
    const bool isFiles = !data.files.empty() && data.formats.empty();
    HWND target = 0;
    for (const Window* each = findWindow(window); each; each = findWindow(each->parent)) {
        if (!target && bodyOf(each)->dropTarget)
            target = each->handle;
        if (each->exStyle & WS_EX_ACCEPTFILES && (isFiles || !target))
            return each->handle;
    }
    return target;
}

/// While a text box is being pasted into.
const QString* pasted = nullptr;

/// Answers the source. Text from an editor may only be copied, whatever the target would call it.
uint32_t answer(QDropEvent& event, uint32_t effect) {
    const uint32_t allowed = effectsOf(event.possibleActions());
    if (effect != DROPEFFECT_NONE && !(effect & allowed))
        effect = effectsOf(event.proposedAction());
    if (effect == DROPEFFECT_NONE) {
        event.ignore();
        return effect;
    }
    for (const Effect& each : kEffects)
        if (effect & each.effect) {
            event.setDropAction(each.action);
            effect = each.effect;
            break;
        }
    event.accept();
    return effect;
}

} // namespace

bool Backend::filterDrop(QWidget* widget, HWND window, QEvent* event) {
    if (event->type() == QEvent::DragLeave) {
        const Body* body = bodyOf(std::exchange(dropTaker_, 0));
        if (body && body->dropTarget)
            body->dropTarget->dragLeave();
        return body != nullptr;
    }
    auto& drop = *static_cast<QDropEvent*>(event);
    const TransferData data = fromMime(*drop.mimeData());
    const HWND taker = takerFrom(window, data);
    const bool isTextBox = SendMessage(window, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL;
    // It takes text by itself, unless a target above it knows better what to do with that.
    dropTaker_ = isTextBox && data.text && taker && !bodyOf(taker)->dropTarget ? 0 : taker;
    if (!dropTaker_)
        return false;
    if (!IsWindowEnabled(GetTopLevelWindow(taker))) { // behind a dialog
        dropTaker_ = 0;
        drop.ignore();
        return true;
    }
    DropTarget* target = bodyOf(taker)->dropTarget;
    const POINT at = fromQt(widget->mapToGlobal(drop.position().toPoint()));
    if (!target) {
        answer(drop, data.files.empty() ? DROPEFFECT_NONE : DROPEFFECT_COPY);
        if (event->type() == QEvent::Drop && !data.files.empty())
            notice([taker, at, files = data.files] {
                POINT client = at;
                ScreenToClient(taker, &client);
                SendMessage(taker, WM_DROPFILES, WPARAM(&files), MAKELPARAM(client.x, client.y));
            });
        return true;
    }
    uint32_t effect = effectsOf(drop.possibleActions());
    if (event->type() == QEvent::DragEnter) {
        // Taken whatever the target says: else it would hear of no other place in the window.
        target->dragEnter(data, keysOf(drop), at, &effect);
        drop.acceptProposedAction();
        return true;
    }
    target->dragOver(keysOf(drop), at, &effect);
    effect = answer(drop, effect);
    if (event->type() != QEvent::Drop)
        return true;
    // The source waits for its answer, and the target may be about to open a dialog.
    notice([taker, data, keys = keysOf(drop), at, effect]() mutable {
        const Body* body = bodyOf(taker);
        if (!body || !body->dropTarget)
            return;
        if (effect == DROPEFFECT_NONE)
            body->dropTarget->dragLeave();
        else
            body->dropTarget->drop(data, keys, at, &effect);
    });
    return true;
}

DropTarget::~DropTarget() {
    revoke();
}

bool DropTarget::registerWindow(HWND window) {
    Body* body = bodyOf(window);
    if (!body)
        return false;
    revoke();
    if (body->dropTarget)
        body->dropTarget->window_ = 0;
    body->dropTarget = this;
    window_ = window;
    if (body->widget)
        body->widget->setAcceptDrops(true);
    return true;
}

void DropTarget::revoke() {
    Body* body = bodyOf(std::exchange(window_, 0));
    if (!body || body->dropTarget != this)
        return;
    body->dropTarget = nullptr;
    if (body->widget)
        body->widget->setAcceptDrops(false);
}

void dragDrop(HWND source, const TransferData& data, uint32_t allowed, const Raster* picture,
              POINT hotSpot) {
    QWidget* widget = ensureWidget(source);
    if (!widget)
        return;
    auto* drag = new QDrag(widget); // Qt deletes it
    drag->setMimeData(toMime(data).release());
    if (picture && !picture->empty()) {
        drag->setPixmap(pixmapOf(*picture));
        drag->setHotSpot(toQt(hotSpot));
    }
    Backend::get().letGoOfKeys();
    const ModalLoop modal;
    const Backend::QtLoop loop;
    const Backend::Pump pump;
    drag->exec(actionsOf(allowed));
}

void pasteInto(HWND window, const QString& text) {
    const QString* outer = std::exchange(pasted, &text);
    SendMessage(window, WM_PASTE, 0, 0);
    pasted = outer;
}

std::optional<std::u16string> clipboardText() {
    if (pasted)
        return fromQt(*pasted);
    ensureApplication();
    const QMimeData* content = QGuiApplication::clipboard()->mimeData();
    if (!content || !content->hasText())
        return std::nullopt;
    return fromQt(content->text());
}

void setClipboardText(const std::u16string& text) {
    ensureApplication();
    QGuiApplication::clipboard()->setText(toQt(text));
}

} // namespace platform
