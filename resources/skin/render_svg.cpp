// Turns SVG pictures into the picture files of the program: PSD, its merged picture alone, with
// packed rows. Reads pairs of paths (from, to), a line each, from standard input, and writes
// <to>.psd and, twice as large, <to>@2.psd.
#include <QFont>
#include <QGuiApplication>
#include <QImage>
#include <QPainter>
#include <QSvgRenderer>

#include <fstream>
#include <iostream>
#include <string>

namespace {

void number(std::string& out, uint32_t value, int bytes) {
    for (int i = bytes - 1; i >= 0; --i)
        out += static_cast<char>(value >> 8 * i & 0xFF);
}

/// Runs of equal bytes as (1 - length, byte), others as (length - 1, bytes).
std::string packRow(const std::string& row) {
    std::string packed;
    for (size_t i = 0; i < row.size();) {
        size_t run = 1;
        while (i + run < row.size() && run < 128 && row[i + run] == row[i])
            ++run;
        if (run >= 3) {
            packed += static_cast<char>(1 - static_cast<int>(run));
            packed += row[i];
            i += run;
            continue;
        }
        const size_t start = i;
        while (i < row.size() && i - start < 128 &&
               !(i + 2 < row.size() && row[i] == row[i + 1] && row[i] == row[i + 2]))
            ++i;
        packed += static_cast<char>(i - start - 1);
        packed.append(row, start, i - start);
    }
    return packed;
}

std::string psdFile(const QImage& picture) {
    std::string head = "8BPS", rows;
    number(head, 1, 2);
    number(head, 0, 6);
    number(head, 4, 2);
    number(head, picture.height(), 4);
    number(head, picture.width(), 4);
    number(head, 8, 2);
    number(head, 3, 2);
    number(head, 0, 12);
    number(head, 1, 2);
    for (int plane = 0; plane < 4; ++plane) {
        for (int y = 0; y < picture.height(); ++y) {
            std::string row;
            for (int x = 0; x < picture.width(); ++x)
                row += static_cast<char>(picture.constScanLine(y)[x * 4 + plane]);
            const std::string packed = packRow(row);
            number(head, packed.size(), 2);
            rows += packed;
        }
    }
    return head + rows;
}

bool convert(const std::string& from, const std::string& to, int scale) {
    QSvgRenderer renderer(QString::fromStdString(from));
    if (!renderer.isValid())
        return false;
    QImage picture(renderer.defaultSize() * scale, QImage::Format_ARGB32_Premultiplied);
    picture.fill(Qt::transparent);
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    renderer.render(&painter);
    painter.end();
    std::ofstream file(to, std::ios::binary);
    file << psdFile(picture.convertToFormat(QImage::Format_RGBA8888));
    return file.good();
}

} // namespace

int main(int argc, char** argv) {
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QGuiApplication application(argc, argv);
    // Else the system chooses, and may take the Chinese forms of the letters.
    QFont::insertSubstitution("Inter", "Noto Sans CJK JP");
    for (std::string from, to; std::getline(std::cin, from) && std::getline(std::cin, to);) {
        if (!convert(from, to + ".psd", 1) || !convert(from, to + "@2.psd", 2)) {
            std::cerr << from << ": cannot be drawn\n";
            return 1;
        }
    }
}
