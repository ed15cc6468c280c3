#include "schedule/guiform.h"

#include "base/wstring.h"
#include "components/commonctrl/kovabutton.h"
#include "platform/files/byte_reader.h"
#include "platform/files/log.h"
#include "platform/text/unicode.h"
#include "platform/window/accessible.h"
#include "platform/window/dialogs.h"
#include "schedule/kit/kit.h"
#include "schedule/resources.h"
#include "ui/skin/imagebutton.h"

namespace {

constexpr std::u16string_view kButtonClass = u"kova:button";
constexpr std::string_view kImagePrefix = "img:";

/// A word sets its bits after it has cleared others, so the later of two alignments wins.
struct Keyword {
    std::u16string_view key, word;
    uint32_t CGUIForm::Style::*field;
    uint32_t sets, clears = 0;
};
using Style = CGUIForm::Style;
constexpr Keyword kKeywords[] = {
    {u"ws", u"border", &Style::window, WS_BORDER},
    {u"ws", u"disabled", &Style::window, WS_DISABLED},
    {u"ws", u"group", &Style::window, WS_GROUP},
    {u"ws", u"hscroll", &Style::window, WS_HSCROLL},
    {u"ws", u"tabstop", &Style::window, WS_TABSTOP},
    {u"ws", u"visible", &Style::window, WS_VISIBLE},
    {u"ws", u"vscroll", &Style::window, WS_VSCROLL},
    {u"wxs", u"clientedge", &Style::extended, WS_EX_CLIENTEDGE},
    {u"wxs", u"staticedge", &Style::extended, WS_EX_STATICEDGE},
    {u"align", u"haright", &Style::alignment, kAlignRight, kAlignHorizontal},
    {u"align", u"hacenter", &Style::alignment, kAlignHCenter, kAlignHorizontal},
    {u"align", u"haleft", &Style::alignment, kAlignLeft, kAlignHorizontal},
    {u"align", u"vabottom", &Style::alignment, kAlignBottom, kAlignVertical},
    {u"align", u"vacenter", &Style::alignment, kAlignVCenter, kAlignVertical},
    {u"align", u"vatop", &Style::alignment, kAlignTop, kAlignVertical},
};

/// Takes the text up to a separator, and the separator, from the front.
std::u16string_view takeUntil(std::u16string_view& rest, char16_t separator) {
    const std::u16string_view front = rest.substr(0, rest.find(separator));
    rest.remove_prefix(std::min(front.size() + 1, rest.size()));
    return front;
}

std::u16string_view withoutBlanks(std::u16string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
    return text.substr(0, text.find_last_not_of(u' ') + 1);
}

std::u16string readText(ByteReader& in) {
    std::u16string text;
    while (const char16_t unit = in.u16())
        text += unit;
    return text;
}

COLORREF readColor(ByteReader& in) {
    const uint32_t stored = in.u32(); // 0x..RRGGBB
    return RGB(stored >> 16, stored >> 8, stored);
}

} // namespace

struct CGUIForm::Record {
    explicit Record(ByteReader& in) {
        in.skip((4 - in.position() % 4) % 4);
        for (int* number : {&id, &count, &x, &y, &width, &height, &backImages, &images})
            *number = in.u16();
        backColor = readColor(in);
        textColor = readColor(in);
        for (std::u16string* field : {&className, &text, &font, &style})
            *field = readText(in);
    }

    int id, count, x, y, width, height, backImages, images;
    COLORREF backColor, textColor;
    std::u16string className, text, font, style;
};

CGUIForm::~CGUIForm() {
    for (IKovaButtonCtrl1* button : buttons_)
        button->Release();
    for (const auto& [id, list] : imageLists_)
        ImageList_Destroy(list);
}

HWND CGUIForm::CreateFromTemplate(HWND parent, const platform::ResourceModule* module, int id) {
    const auto bytes = module ? module->find("GUI_FORMTEMPLATE", id) : std::nullopt;
    if (!bytes)
        return 0;
    ByteReader in(*bytes);
    Record head(in);
    std::vector<Record> controls;
    while (int(controls.size()) < head.count && in.ok())
        controls.emplace_back(in);
    if (!in.ok())
        return 0;

    head.className = kQzStaticClass;
    head.x = head.y = 0;
    const HWND form = createControl(parent, module, head, WS_EX_CONTROLPARENT);
    if (!form)
        return 0;
    for (const Record& control : controls) {
        if (control.className == kButtonClass)
            createButton(form, module, control);
        else
            createControl(form, module, control);
    }
    return form;
}

HWND CGUIForm::createControl(HWND parent, const platform::ResourceModule* module,
                             const Record& record, uint32_t exStyle) {
    const Style style = parseStyle(record.style);
    const HWND control =
        CreateWindowEx(style.extended | exStyle, record.className.c_str(), record.text.c_str(),
                       style.window | WS_CHILD | WS_VISIBLE, record.x, record.y, record.width,
                       record.height, parent, record.id, nullptr, nullptr);
    if (!control) {
        platform::logLine("schedule", "WARNING: no control of class %s, id %d",
                          platform::toUtf8(record.className).c_str(), record.id);
        return 0;
    }
    SendMessage(control, WM_SETFONT, reinterpret_cast<WPARAM>(GetFont(record.font)), 0);
    SendMessage(control, QZSM_SETBKIMAGELIST, GetImageList(module, record.backImages), 0);
    SendMessage(control, QZSM_SETIMAGELIST, GetImageList(module, record.images), 0);
    SendMessage(control, QZSM_SETBKCOLOR, record.backColor, 0);
    SendMessage(control, QZSM_SETTEXTCOLOR, record.textColor, 0);
    SendMessage(control, QZSM_SETALIGN, style.alignment, 1);
    SetAccessible(control, {.text = style.name});
    return control;
}

/// Its style text names the picture: "img:PSD/month_prev.psd". It takes no keys, so Tab passes it
/// by.
void CGUIForm::createButton(HWND form, const platform::ResourceModule* module,
                            const Record& record) {
    IKovaButtonCtrl1* button = CreateKovaButton();
    if (!button) {
        platform::logLine("schedule", "WARNING: CreateKovaButton() failed");
        return;
    }
    buttons_.push_back(button);

    std::u16string_view reference = record.style;
    const std::string type = platform::toUtf8(takeUntil(reference, u'/'));
    const std::string name = platform::toUtf8(takeUntil(reference, u' '));
    if (type.starts_with(kImagePrefix))
        button->LoadResourceImage(module, 1, type.c_str() + kImagePrefix.size(), name.c_str(), 1);

    const std::string toolTip = platform::toUtf8(record.text);
    button->Create(form, int(ImageButtonKind::Push), toolTip.empty() ? nullptr : toolTip.c_str(),
                   record.x, record.y, record.id);
}

HFONT CGUIForm::GetFont(std::u16string_view text) {
    platform::FontSpec spec;
    takeUntil(text, u','); // always the program's own face, which has every letter
    int lineHeight = 0;
    if (WSTRING(takeUntil(text, u',')).ToInt(&lineHeight) && lineHeight > 0) {
        spec.height = 1;
        while (spec.height < 256 &&
               platform::Font::get({.height = spec.height + 1}).lineStep() <= lineHeight)
            ++spec.height;
    }
    const WSTRING styles = WSTRING(takeUntil(text, u',')).ToUpper();
    spec.bold = styles.Find(u"BOLD") >= 0;
    spec.italic = styles.Find(u"ITALIC") >= 0;
    spec.underline = styles.Find(u"UNDERLINE") >= 0;
    return &platform::Font::get(spec);
}

CGUIForm::Style CGUIForm::parseStyle(std::u16string_view text) {
    Style style;
    while (!text.empty()) {
        std::u16string_view words = takeUntil(text, u';');
        const std::u16string_view key = withoutBlanks(takeUntil(words, u':'));
        if (key == u"name")
            style.name = withoutBlanks(words);
        for (const Keyword& keyword : kKeywords) {
            if (keyword.key == key && words.find(keyword.word) != words.npos)
                style.*keyword.field = (style.*keyword.field & ~keyword.clears) | keyword.sets;
        }
    }
    return style;
}

HIMAGELIST CGUIForm::GetImageList(const platform::ResourceModule* module, int pictureInfo) {
    if (const auto known = imageLists_.find(pictureInfo); known != imageLists_.end())
        return known->second;
    const auto bytes = module->find("GUI_PICTUREINFO", pictureInfo);
    if (!bytes)
        return 0;
    ByteReader in(*bytes);
    const int strip = in.u16();
    in.skip(2);
    const int count = in.u16();
    return imageLists_[pictureInfo] = in.ok() ? schedule::loadStrip(module, strip, count) : 0;
}
