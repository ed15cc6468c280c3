#include "platform/window/dialog_template.h"

#include "platform/files/log.h"
#include "platform/modules/resource_module.h"
#include "platform/window/body.h"
#include "platform/window/controls.h"

#include <QMap>
#include <QXmlStreamReader>

#include <algorithm>

namespace platform {
namespace {

constexpr int kDeepest = 16;       // nested groups
constexpr int kLargestEdge = 4096; // pixels

using Properties = QMap<QString, QString>;

/// What a widget of the form editor becomes.
struct Kind {
    const char* widget;
    const char16_t* windowClass;
    uint32_t style, exStyle;
};
constexpr Kind kKinds[] = {
    {"QLabel", WC_STATIC, SS_LEFT, 0},
    {"Line", WC_STATIC, SS_ETCHEDHORZ, 0},
    {"QPushButton", WC_BUTTON, BS_PUSHBUTTON | WS_TABSTOP, 0},
    {"QCheckBox", WC_BUTTON, BS_AUTOCHECKBOX | WS_TABSTOP, 0},
    {"QRadioButton", WC_BUTTON, BS_AUTORADIOBUTTON | WS_TABSTOP, 0},
    {"QGroupBox", WC_BUTTON, BS_GROUPBOX, 0},
    {"QLineEdit", WC_EDIT, ES_AUTOHSCROLL | WS_TABSTOP, WS_EX_CLIENTEDGE},
    {"QPlainTextEdit", WC_EDIT,
     ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | WS_VSCROLL | WS_TABSTOP, WS_EX_CLIENTEDGE},
    {"QComboBox", WC_COMBOBOX, CBS_DROPDOWNLIST | WS_TABSTOP, 0},
    {"QListWidget", WC_LISTBOX, LBS_NOTIFY | WS_TABSTOP, WS_EX_CLIENTEDGE},
    {"QTableWidget", WC_LISTVIEW, LVS_REPORT | LVS_SINGLESEL | LVS_SHOWSELALWAYS | WS_TABSTOP,
     WS_EX_CLIENTEDGE},
    {"QTreeWidget", WC_TREEVIEW, TVS_HASBUTTONS | TVS_LINESATROOT | TVS_SHOWSELALWAYS | WS_TABSTOP,
     WS_EX_CLIENTEDGE},
    {"QTabBar", WC_TABCONTROL, WS_TABSTOP, 0},
    {"QProgressBar", PROGRESS_CLASS, 0, 0},
    {"QSlider", TRACKBAR_CLASS, WS_TABSTOP, 0},
    {"QScrollBar", UPDOWN_CLASS, UDS_SETBUDDYINT | UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_ARROWKEYS,
     0},
    {"QDateTimeEdit", DATETIMEPICK_CLASS, WS_TABSTOP, 0},
};

class Reader {
public:
    explicit Reader(const QByteArray& form) : xml_(form) {}

    std::optional<DialogTemplate> read() {
        while (xml_.readNextStartElement()) {
            if (xml_.name() == u"ui")
                continue; // into it
            if (xml_.name() == u"widget" && !hasDialog_) {
                hasDialog_ = true;
                widget({}, 0);
            } else {
                xml_.skipCurrentElement();
            }
        }
        if (xml_.hasError() || !hasDialog_ || !isSound_ || made_.size.cx < 1 || made_.size.cy < 1)
            return std::nullopt;
        return std::move(made_);
    }

private:
    /// Controls of a group lie beside it, as all of them belong to the dialog.
    void widget(QPoint origin, int depth) {
        const QString name = xml_.attributes().value(QLatin1String("class")).toString();
        Properties properties;
        QRect place;
        QStringList entries;
        const size_t own = made_.items.size();
        if (depth > 0)
            made_.items.emplace_back(); // before those inside
        while (xml_.readNextStartElement()) {
            if (xml_.name() == u"property") {
                const QString key = xml_.attributes().value(QLatin1String("name")).toString();
                if (key == u"geometry")
                    place = geometry();
                else
                    properties[key] = value();
            } else if (xml_.name() == u"widget" && depth < kDeepest) {
                widget(depth == 0 ? QPoint() : origin + place.topLeft(), depth + 1);
            } else if (xml_.name() == u"item") {
                entries << value();
            } else {
                // Controls stand where the form puts them; a layout would move them.
                isSound_ &= xml_.name() != u"layout" && xml_.name() != u"widget";
                xml_.skipCurrentElement();
            }
        }
        isSound_ &= place.width() >= 0 && place.height() >= 0 && place.width() <= kLargestEdge &&
                    place.height() <= kLargestEdge;
        if (depth > 0)
            made_.items[own] = item(name, properties, place.translated(origin), entries);
        else
            dialog(properties, place);
    }

    void dialog(const Properties& properties, const QRect& place) {
        made_.title = fromQt(properties.value(QStringLiteral("windowTitle")));
        made_.size = {place.width(), place.height()};
        made_.style = properties.value(QStringLiteral("style")).toUInt(nullptr, 0);
        made_.exStyle = properties.value(QStringLiteral("exStyle")).toUInt(nullptr, 0);
    }

    DialogTemplate::Item item(const QString& widgetClass, const Properties& properties,
                              const QRect& place, const QStringList& entries) {
        const auto get = [&](const char* key) { return properties.value(QLatin1String(key)); };
        const auto is = [&](const char* key) { return get(key) == u"true"; };
        const auto isNot = [&](const char* key) { return get(key) == u"false"; };
        DialogTemplate::Item made = {.place = fromQt(place), .entries = entries};
        const auto kind = std::find_if(std::begin(kKinds), std::end(kKinds), [&](const Kind& each) {
            return widgetClass == QLatin1String(each.widget);
        });
        if (kind != std::end(kKinds)) {
            made.windowClass = kind->windowClass;
            made.style = kind->style;
            made.exStyle = kind->exStyle;
        }
        // Any other class of window, by its name.
        if (const QString own = get("windowClass"); !own.isEmpty())
            made.windowClass = fromQt(own);
        isSound_ &= !made.windowClass.empty();

        made.text = fromQt(get(get("title").isEmpty() ? "text" : "title"));
        if (widgetClass == u"QPlainTextEdit")
            made.text = fromQt(get("plainText"));
        if (const QString id = get("controlId"); !id.isEmpty())
            made.id = id.toInt();
        made.limit = get("maxLength").toInt();
        if (!get("maximum").isEmpty())
            made.range.emplace(get("minimum").toInt(), get("maximum").toInt());

        const bool isText = made.windowClass == WC_STATIC || made.windowClass == WC_EDIT;
        if (const QString alignment = get("alignment"); isText) {
            made.style |=
                alignment.contains(u"AlignRight") ? SS_RIGHT
                : alignment.contains(u"AlignHCenter") || alignment.contains(u"AlignCenter")
                    ? SS_CENTER
                    : 0;
            // The form editor's labels stand in the middle unless they wrap.
            if (made.windowClass == WC_STATIC && widgetClass == u"QLabel" && !is("wordWrap") &&
                !alignment.contains(u"AlignTop"))
                made.style |= SS_CENTERIMAGE;
        }
        if (is("default"))
            made.style |= BS_DEFPUSHBUTTON;
        if (is("readOnly"))
            made.style |= ES_READONLY;
        if (get("echoMode").contains(u"Password"))
            made.style |= ES_PASSWORD;
        if (is("group"))
            made.style |= WS_GROUP;
        if (get("focusPolicy").contains(u"NoFocus"))
            made.style &= ~WS_TABSTOP;
        if (isNot("enabled"))
            made.style |= WS_DISABLED;
        if (!isNot("shown"))
            made.style |= WS_VISIBLE;
        made.style |= get("style").toUInt(nullptr, 0);
        made.exStyle |= get("exStyle").toUInt(nullptr, 0);
        return made;
    }

    QRect geometry() {
        int x = 0, y = 0, width = 0, height = 0;
        while (xml_.readNextStartElement()) { // rect
            while (xml_.readNextStartElement()) {
                int& field = xml_.name() == u"x"       ? x
                             : xml_.name() == u"y"     ? y
                             : xml_.name() == u"width" ? width
                                                       : height;
                field = xml_.readElementText().toInt();
            }
        }
        return {x, y, width, height};
    }

    /// The one value of a property, whatever its type; of an item, its text.
    QString value() {
        QString text;
        while (xml_.readNextStartElement())
            text = xml_.name() == u"property"
                       ? value()
                       : xml_.readElementText(QXmlStreamReader::SkipChildElements);
        return text;
    }

    QXmlStreamReader xml_;
    DialogTemplate made_;
    bool hasDialog_ = false, isSound_ = true;
};

} // namespace

std::optional<DialogTemplate> DialogTemplate::parse(const QByteArray& form) {
    return Reader(form).read();
}

std::optional<DialogTemplate> DialogTemplate::load(HINSTANCE module, const char16_t* name) {
    const auto* resources = static_cast<const ResourceModule*>(module);
    const std::string key = toQt(name).toStdString();
    const auto bytes = resources ? resources->find("dialog", key) : std::nullopt;
    auto found = bytes ? parse(QByteArray(reinterpret_cast<const char*>(bytes->data()),
                                          qsizetype(bytes->size())))
                       : std::nullopt;
    if (found)
        found->name = name;
    else
        logError("window", "dialog %s is missing or damaged", key.c_str());
    return found;
}

} // namespace platform
