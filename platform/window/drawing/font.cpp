#include "platform/window/drawing/font.h"

#include "platform/window/application.h"

#include <QFont>
#include <QFontDatabase>
#include <QFontMetrics>
#include <QStringList>

#include <algorithm>
#include <map>
#include <memory>
#include <mutex>
#include <tuple>
#include <unordered_map>

namespace platform {
namespace {

// Letters come from the first family, what it lacks from the next ones.
const QStringList& defaultFamilies() {
    static const QStringList families = [] {
        const QStringList installed = QFontDatabase::families();
        QStringList found;
        for (const char* name :
             {"Inter", "Noto Sans CJK JP", "IPAPGothic", "IPAGothic", "DejaVu Sans"})
            if (installed.contains(QLatin1String(name)))
                found << QLatin1String(name);
        return found;
    }();
    return families;
}

QFont makeFont(const FontSpec& spec) {
    ensureApplication();
    QStringList families = defaultFamilies();
    if (!spec.face.empty() && Font::isInstalled(spec.face))
        families.prepend(QString::fromUtf16(spec.face.data(), spec.face.size()));
    QFont font(families);
    // The cell is as high as a Japanese letter is wide: that keeps small text readable, whatever
    // line gap the installed font asks for.
    font.setPixelSize(std::max(spec.height, 1));
    font.setBold(spec.bold);
    font.setItalic(spec.italic);
    font.setUnderline(spec.underline);
    font.setHintingPreference(QFont::PreferVerticalHinting); // sharp lines, even spacing
    font.setStyleStrategy(
        QFont::StyleStrategy(QFont::PreferAntialias | QFont::NoSubpixelAntialias));
    return font;
}

// Copies of one QFont share data that is not safe to use on two threads, so each thread makes its
// own. They are kept until the thread ends.
const QFont& threadFont(const Font& font) {
    thread_local std::unordered_map<const Font*, QFont> fonts;
    const auto found = fonts.find(&font);
    if (found != fonts.end())
        return found->second;
    return fonts.emplace(&font, makeFont(font.spec())).first->second;
}

QString toQString(std::u16string_view text) {
    return QString::fromUtf16(text.data(), text.size());
}

} // namespace

const Font& Font::get(const FontSpec& wanted) {
    FontSpec spec = wanted;
    spec.height = spec.height == 0 ? FontSpec().height : std::min(std::abs(spec.height), 1000);

    using Key = std::tuple<std::u16string, int, bool, bool, bool>;
    static std::mutex lock;
    static auto& fonts = *new std::map<Key, std::unique_ptr<Font>>; // outlives every window
    const std::scoped_lock guard(lock);
    auto& font = fonts[{spec.face, spec.height, spec.bold, spec.italic, spec.underline}];
    if (!font)
        font.reset(new Font(spec));
    return *font;
}

bool Font::isInstalled(std::u16string_view face) {
    ensureApplication();
    return QFontDatabase::hasFamily(toQString(face));
}

// Puts capitals and Japanese letters into the middle of the cell.
int Font::ascent() const {
    return (spec_.height * 86 + 50) / 100;
}

int Font::width(std::u16string_view text) const {
    return QFontMetrics(threadFont(*this)).horizontalAdvance(toQString(text));
}

bool Font::hasGlyph(char32_t letter) const {
    return QFontMetrics(threadFont(*this)).inFontUcs4(letter);
}

QFont Font::qfont() const {
    return threadFont(*this);
}

} // namespace platform
