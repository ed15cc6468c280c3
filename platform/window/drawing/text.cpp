// Text on a device context: single lines, and texts set into a rectangle.
#include "platform/window/drawing/device_context.h"

#include "platform/window/drawing/qt_color.h"

#include <QFontMetrics>
#include <QPainter>
#include <QStringList>
#include <QTextLayout>

#include <algorithm>

namespace platform {
namespace {

QString toQString(std::u16string_view text) {
    return QString::fromUtf16(text.data(), text.size());
}

void breakLine(const QString& paragraph, const QFont& font, int width, QStringList& lines) {
    QTextLayout layout(paragraph, font);
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
        line.setLineWidth(width);
        // The space at a break belongs to no line; one at the start of the text is wanted.
        qsizetype length = line.textLength();
        while (length > 0 && paragraph[line.textStart() + length - 1].isSpace())
            --length;
        lines << paragraph.mid(line.textStart(), length);
    }
    layout.endLayout();
}

QStringList linesOf(std::u16string_view text, const QFont& font, int width, unsigned format) {
    QString all = toQString(text);
    all.replace(QLatin1String("\r\n"), QLatin1String("\n"));
    if (format & kDrawSingleLine)
        return {all.replace(QLatin1Char('\n'), QLatin1Char(' '))};
    QStringList lines;
    for (const QString& paragraph : all.split(QLatin1Char('\n'))) {
        if (format & kDrawWrap && width > 0 && !paragraph.isEmpty())
            breakLine(paragraph, font, width, lines);
        else
            lines << paragraph;
    }
    return lines;
}

int heightOf(const QStringList& lines, const Font& font) {
    return font.height() + static_cast<int>(lines.size() - 1) * font.lineStep();
}

} // namespace

void DeviceContext::drawText(int x, int y, std::u16string_view text, const Font& font,
                             COLORREF color, const COLORREF* background) {
    if (text.empty() || !painter().isActive())
        return;
    if (background)
        fillRect({x, y, x + font.width(text), y + font.height()}, *background);
    QPainter& p = painter();
    p.setFont(font.qfont());
    p.setPen(toQColor(color));
    p.drawText(x, y + font.ascent(), toQString(text));
}

void DeviceContext::drawText(const RECT& rect, std::u16string_view text, const Font& font,
                             COLORREF color, unsigned format) {
    if (text.empty() || !painter().isActive())
        return;
    const QFont face = font.qfont();
    const QFontMetrics metrics(face);
    const QStringList lines = linesOf(text, face, rect.width(), format);
    const int spare = rect.height() - heightOf(lines, font);
    int y = rect.top + (format & kDrawVCenter ? spare / 2 : format & kDrawBottom ? spare : 0);

    QPainter& p = painter();
    p.setFont(face);
    p.setPen(toQColor(color));
    for (QString line : lines) {
        if (format & kDrawEllipsis)
            line = metrics.elidedText(line, Qt::ElideRight, rect.width());
        const int room = rect.width() - metrics.horizontalAdvance(line);
        const int x = rect.left + (format & kDrawCenter  ? room / 2
                                   : format & kDrawRight ? room
                                                         : 0);
        p.drawText(x, y + font.ascent(), line);
        y += font.lineStep();
    }
}

SIZE DeviceContext::measureText(std::u16string_view text, const Font& font, int width,
                                unsigned format) {
    const QFont face = font.qfont();
    const QFontMetrics metrics(face);
    const QStringList lines = linesOf(text, face, width, format);
    int widest = 0;
    for (const QString& line : lines)
        widest = std::max(widest, metrics.horizontalAdvance(line));
    return {widest, heightOf(lines, font)};
}

} // namespace platform
