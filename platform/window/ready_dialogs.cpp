// Messages, and the toolkit's dialogs for files, folders and colours.
#include "platform/window/accessible_widget.h"
#include "platform/window/application.h"
#include "platform/window/backend.h"
#include "platform/window/controls.h"
#include "platform/window/dialogs.h"
#include "platform/window/modal_loop.h"

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QGridLayout>
#include <QLineEdit>
#include <QMessageBox>
#include <QPainter>
#include <QPointer>
#include <QPushButton>

#include <algorithm>

namespace platform {
namespace {

/// Runs one of Qt's dialogs while the messages of the program go on, as in a dialog of our own.
int run(QDialog& dialog, HWND owner) {
    owner = GetTopLevelWindow(owner);
    const bool wasEnabled = owner && !EnableWindow(owner, false);
    bool isDone = false;
    QObject::connect(&dialog, &QDialog::finished, &dialog, [&] {
        isDone = true;
        Backend::get().wakeLoop();
    });
    const ModalLoop loop;
    std::optional<Backend::Pump> pump;
    if (!dialog.inherits("QMessageBox")) // the others ask further questions in loops of Qt's
        pump.emplace();
    dialog.show();
    dialog.activateWindow();
    const bool goesOn = pumpUntil([&] { return isDone || loop.isCancelled(); }) && isDone;
    dialog.hide();
    if (wasEnabled)
        EnableWindow(owner, true);
    if (owner && IsWindowVisible(owner))
        SetActiveWindow(owner);
    return goesOn ? dialog.result() : 0;
}

QWidget* parentFor(HWND owner) {
    ensureApplication();
    owner = GetTopLevelWindow(owner);
    return owner && IsWindowVisible(owner) ? ensureWidget(owner) : nullptr;
}

struct Choice {
    QMessageBox::StandardButton button;
    int id;
};
/// By the low four bits of the type; what closing the box means comes last.
const std::vector<Choice>& choicesOf(uint32_t type) {
    static const std::vector<Choice> kChoices[] = {
        {{QMessageBox::Ok, IDOK}},
        {{QMessageBox::Ok, IDOK}, {QMessageBox::Cancel, IDCANCEL}},
        {{QMessageBox::Abort, IDABORT},
         {QMessageBox::Retry, IDRETRY},
         {QMessageBox::Ignore, IDIGNORE}},
        {{QMessageBox::Yes, IDYES}, {QMessageBox::No, IDNO}, {QMessageBox::Cancel, IDCANCEL}},
        {{QMessageBox::Yes, IDYES}, {QMessageBox::No, IDNO}},
        {{QMessageBox::Retry, IDRETRY}, {QMessageBox::Cancel, IDCANCEL}},
    };
    return kChoices[std::min<size_t>(type & 0x0F, std::size(kChoices) - 1)];
}

/// A plain sign in the colours of the program.
QPixmap signOf(uint32_t type) {
    struct Sign {
        uint32_t type;
        const char* letter;
        QColor color;
    };
    const Sign signs[] = {{MB_ICONERROR, "×", QColor(190, 50, 45)},
                          {MB_ICONQUESTION, "?", QApplication::palette().color(QPalette::Link)},
                          {MB_ICONWARNING, "!", QColor(200, 130, 20)},
                          {MB_ICONINFORMATION, "i", QApplication::palette().color(QPalette::Link)}};
    const auto found = std::find_if(std::begin(signs), std::end(signs),
                                    [&](const Sign& each) { return each.type == (type & 0xF0); });
    if (found == std::end(signs))
        return {};
    constexpr int kSide = 36;
    const double scale = qApp->devicePixelRatio();
    QPixmap sign(QSize(kSide, kSide) * scale);
    sign.setDevicePixelRatio(scale);
    sign.fill(Qt::transparent);
    QPainter painter(&sign);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(found->color);
    painter.drawEllipse(1, 1, kSide - 2, kSide - 2);
    painter.setPen(Qt::white);
    painter.setFont(Font::get({.height = 24, .bold = true}).qfont());
    painter.drawText(QRect(0, 0, kSide, kSide), Qt::AlignCenter, QString::fromUtf8(found->letter));
    return sign;
}

/// Qt leaves too little for the icon and the buttons that the desktop puts beside the title.
void makeRoomForTitle(QMessageBox& box) {
    constexpr int kBesideTitle = 140;
    auto* grid = qobject_cast<QGridLayout*>(box.layout());
    const int width = box.fontMetrics().horizontalAdvance(box.windowTitle()) + kBesideTitle;
    if (grid)
        grid->addItem(new QSpacerItem(width, 0, QSizePolicy::Minimum, QSizePolicy::Fixed), 0, 0, 1,
                      grid->columnCount());
}

std::unique_ptr<QMessageBox> makeMessageBox(HWND owner, const char16_t* text,
                                            const char16_t* caption, uint32_t type) {
    auto made = std::make_unique<QMessageBox>(parentFor(owner));
    QMessageBox& box = *made;
    identify(box, QStringLiteral("MessageBox"), 0);
    box.setTextFormat(Qt::PlainText);
    box.setWindowTitle(toQt(caption));
    box.setText(toQt(text));
    if (const QPixmap sign = signOf(type); !sign.isNull())
        box.setIconPixmap(sign);
    box.setWindowFlag(Qt::WindowStaysOnTopHint, type & MB_TOPMOST);
    const std::vector<Choice>& choices = choicesOf(type);
    for (const Choice& choice : choices)
        identify(*box.addButton(choice.button), toQt(WC_BUTTON), choice.id);
    const size_t first = type & MB_DEFBUTTON2 && choices.size() > 1 ? 1 : 0;
    box.setDefaultButton(choices[first].button);
    // Who closes the box without an answer has not agreed to anything.
    box.setEscapeButton(choices.back().button);
    box.setContentsMargins(8, 6, 8, 6);
    makeRoomForTitle(box);
    return made;
}

QPointer<QMessageBox> shownBox; ///< without a loop

/// Qt adds the extension to no name that has a dot, and "Best of 1.0" would lose its own.
class FileQuestion : public QFileDialog {
public:
    using QFileDialog::QFileDialog;

    void accept() override {
        const QFileInfo file(selectedFiles().value(0));
        const QString filter = selectedNameFilter();
        const QStringList patterns =
            filter.mid(filter.lastIndexOf(u'(') + 1).chopped(1).split(u' ', Qt::SkipEmptyParts);
        const bool isWhole = defaultSuffix().isEmpty() || filter.isEmpty() || file.isDir() ||
                             QDir::match(patterns, file.fileName());
        auto* name = findChild<QLineEdit*>(QStringLiteral("fileNameEdit"));
        if (acceptMode() == AcceptSave && !isWhole && name)
            name->setText(name->text() + u'.' + defaultSuffix());
        QFileDialog::accept();
    }
};

} // namespace

DialogHooks& dialogHooks() {
    static auto* everlasting = new DialogHooks;
    return *everlasting;
}

} // namespace platform

using namespace platform;

void MessageBeep(uint32_t) {
    if (const auto& hear = dialogHooks().beep)
        return hear();
    ensureApplication().beep();
}

int MessageBox(HWND owner, const char16_t* text, const char16_t* caption, uint32_t type) {
    text = text ? text : u"";
    caption = caption ? caption : u"";
    if (const auto& answer = dialogHooks().message)
        return answer(owner, text, caption, type);
    const auto box = makeMessageBox(owner, text, caption, type);
    run(*box, owner);
    const std::vector<Choice>& choices = choicesOf(type);
    const auto clicked = box->standardButton(box->clickedButton());
    const auto found = std::find_if(choices.begin(), choices.end(),
                                    [&](const Choice& c) { return c.button == clicked; });
    return found == choices.end() ? choices.back().id : found->id;
}

void ShowMessageBox(const char16_t* text, const char16_t* caption, uint32_t type) {
    HideMessageBox();
    if (const auto& answer = dialogHooks().message) {
        answer(0, text, caption, type);
        return;
    }
    shownBox = makeMessageBox(0, text, caption, type).release();
    shownBox->setAttribute(Qt::WA_DeleteOnClose);
    shownBox->setModal(false);
    shownBox->show();
    shownBox->activateWindow();
}

void HideMessageBox() {
    delete shownBox;
}

std::u16string AskForFile(HWND owner, FileDialog& wanted) {
    if (const auto& answer = dialogHooks().file)
        return answer(owner, wanted);
    FileQuestion dialog(parentFor(owner), toQt(wanted.title),
                        wanted.folder.empty() ? QDir::homePath() : toQt(wanted.folder));
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.setAcceptMode(wanted.save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(wanted.save ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    dialog.setDefaultSuffix(toQt(wanted.defaultExtension));
    QStringList filters;
    for (const auto& [title, patterns] : wanted.filters)
        filters << QStringLiteral("%1 (%2)").arg(toQt(title).section(u'(', 0, 0).trimmed(),
                                                 toQt(patterns).replace(u';', u' '));
    if (!filters.isEmpty()) {
        dialog.setNameFilters(filters);
        dialog.selectNameFilter(filters.value(wanted.filter));
    }
    if (!wanted.name.empty())
        dialog.selectFile(toQt(wanted.name));
    if (run(dialog, owner) != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {};
    wanted.filter = int(std::max<qsizetype>(0, filters.indexOf(dialog.selectedNameFilter())));
    return fromQt(dialog.selectedFiles().first());
}

std::u16string AskForFolder(HWND owner, const std::u16string& title, const std::u16string& folder) {
    if (const auto& answer = dialogHooks().folder)
        return answer(owner, title);
    QFileDialog dialog(parentFor(owner), toQt(title), toQt(folder));
    dialog.setOption(QFileDialog::DontUseNativeDialog);
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    if (run(dialog, owner) != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return {};
    return fromQt(dialog.selectedFiles().first());
}
