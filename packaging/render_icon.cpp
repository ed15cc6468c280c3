// render_icon DRAWING.svg SIZE ICON.png: one size of the icon for the desktop's menu.
#include <QImage>
#include <QPainter>
#include <QSvgRenderer>

#include <cstdlib>

int main(int argc, char** argv) {
    if (argc != 4)
        return EXIT_FAILURE;
    QSvgRenderer drawing(QString::fromLocal8Bit(argv[1]));
    const int size = std::atoi(argv[2]);
    QImage icon(size, size, QImage::Format_ARGB32_Premultiplied);
    icon.fill(Qt::transparent);
    QPainter painter(&icon);
    drawing.render(&painter);
    painter.end();
    return drawing.isValid() && icon.save(QString::fromLocal8Bit(argv[3])) ? EXIT_SUCCESS
                                                                           : EXIT_FAILURE;
}
