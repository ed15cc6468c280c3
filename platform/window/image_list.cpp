#include "platform/window/image_list.h"

#include "platform/window/application.h"

#include <QApplication>
#include <QPainter>
#include <QVariant>

#include <map>
#include <vector>

namespace platform {
namespace {

struct ImageList {
    SIZE size;
    std::vector<QPixmap> pictures;
};

struct Lists {
    std::map<HIMAGELIST, ImageList> byNumber;
    HIMAGELIST last = 0;
};

Lists& lists() {
    static auto* everlasting = new Lists;
    return *everlasting;
}

ImageList* find(HIMAGELIST list) {
    const auto found = lists().byNumber.find(list);
    return found == lists().byNumber.end() ? nullptr : &found->second;
}

} // namespace

QPixmap pixmapOf(const Raster& picture) {
    const double scale = ensureApplication().devicePixelRatio();
    return QPixmap::fromImage(picture.atScale(scale).image());
}

QIcon iconOf(const Raster& picture) {
    QIcon icon;
    for (const Raster* each : {&picture, &picture.bestFor(2)}) {
        QPixmap plain = QPixmap::fromImage(each->image());
        plain.setDevicePixelRatio(1);
        icon.addPixmap(plain);
    }
    return icon;
}

const QPixmap* pictureOf(HIMAGELIST list, int index) {
    const ImageList* found = find(list);
    return found && index >= 0 && size_t(index) < found->pictures.size()
               ? &found->pictures[size_t(index)]
               : nullptr;
}

QVariant rowPicture(HIMAGELIST list, int index) {
    const QPixmap* picture = pictureOf(list, index);
    if (!picture)
        return {};
    QIcon icon(*picture);
    icon.addPixmap(*picture, QIcon::Selected);
    return icon;
}

} // namespace platform

using namespace platform;

HIMAGELIST ImageList_Create(int width, int height) {
    if (width < 1 || height < 1)
        return 0;
    lists().byNumber[++lists().last].size = {width, height};
    return lists().last;
}

bool ImageList_Destroy(HIMAGELIST list) {
    return lists().byNumber.erase(list) != 0;
}

int ImageList_Add(HIMAGELIST list, const Raster& picture) {
    ImageList* found = find(list);
    if (!found || picture.empty())
        return -1;
    const double scale = ensureApplication().devicePixelRatio();
    const QSize pixels = QSize(found->size.cx, found->size.cy) * scale;
    QImage image = picture.bestFor(double(pixels.width()) / picture.logicalSize().cx)
                       .image()
                       .scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    image.setDevicePixelRatio(scale);
    found->pictures.push_back(QPixmap::fromImage(image));
    return int(found->pictures.size()) - 1;
}

int ImageList_GetImageCount(HIMAGELIST list) {
    const ImageList* found = find(list);
    return found ? int(found->pictures.size()) : 0;
}

SIZE ImageList_GetIconSize(HIMAGELIST list) {
    const ImageList* found = find(list);
    return found ? found->size : SIZE{};
}

bool ImageList_Draw(HIMAGELIST list, int index, HDC context, int x, int y) {
    const QPixmap* picture = pictureOf(list, index);
    if (picture)
        context->painter().drawPixmap(x, y, *picture);
    return picture != nullptr;
}
