#include "schedule/kit/staticcontrols.h"

#include "platform/files/files.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/media/jpeg.h"
#include "platform/window/dialogs.h"
#include "ui/graphics/image_store.h"
#include "ui/graphics/picture_reader.h"

namespace {

constexpr int kPictureMargin = 4;
constexpr uint64_t kPictureFileLimit = 64 << 20;

std::optional<ui::Pixels> readJpeg(std::span<const uint8_t> file) {
    const auto info = platform::readJpegInfo(file);
    if (!info || !ui::isImageSize(info->width, info->height))
        return {};
    const size_t count = size_t(info->width) * size_t(info->height);
    std::vector<uint8_t> rgb(count * 3);
    if (!platform::decodeJpeg(file, rgb))
        return {};
    ui::Pixels pixels{{info->width, info->height}, std::vector<uint8_t>(count * 4, 255)};
    for (size_t i = 0; i < count; ++i)
        std::copy_n(&rgb[i * 3], 3, &pixels.rgba[i * 4]);
    return pixels;
}

} // namespace

LRESULT CQZStatic::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_SETTEXT:
        redraw();
        break;
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
        return SendDlgItemMessage(window(), int(wParam), message, wParam, lParam);
    }
    return CQZControlBase::handle(message, wParam, lParam);
}

void CQZStatic::paint(platform::DeviceContext& context, const RECT&) {
    paintBackground(context);
    paintImage(context);
    paintText(context);
}

LRESULT CQZIconBar::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case QZIBM_GETCOUNT:
        return count_;
    case QZIBM_SETCOUNT:
        count_ = int(wParam);
        redraw(lParam);
        return 1;
    }
    return CQZStatic::handle(message, wParam, lParam);
}

void CQZIconBar::paint(platform::DeviceContext& context, const RECT&) {
    paintBackground(context);
    const SIZE size = ImageList_GetIconSize(images_);
    for (int i = 0; i < std::min(count_, ImageList_GetImageCount(images_)); ++i)
        ImageList_Draw(images_, i, &context, i * size.cx, centered(size, clientRect()).y);
}

LRESULT CQZPicture::handle(uint32_t message, WPARAM wParam, LPARAM lParam) {
    if (message != QZPM_SETPICTURE)
        return CQZStatic::handle(message, wParam, lParam);
    redraw(lParam);
    return load(recordOf<const char16_t>(wParam));
}

bool CQZPicture::load(const char16_t* path) {
    picture_ = {};
    const std::string file = path ? platform::nativePath(path) : "";
    if (file.empty() || !platform::isFile(file))
        return true;

    const std::string content = platform::readFile(file, kPictureFileLimit).value_or("");
    const std::span bytes(reinterpret_cast<const uint8_t*>(content.data()), content.size());
    auto pixels = readJpeg(bytes);
    if (!pixels)
        pixels = ui::readPicture(bytes);
    if (!pixels) {
        platform::logLine("schedule", "WARNING: %s is no picture", file.c_str());
        return false;
    }
    picture_ = platform::Raster({pixels->rgba.data(), pixels->size.cx, pixels->size.cy});
    return true;
}

void CQZPicture::paint(platform::DeviceContext& context, const RECT&) {
    paintBackground(context);
    paintImage(context);
    if (!picture_.empty())
        context.drawRaster(inset(clientRect(), kPictureMargin), picture_,
                           {0, 0, picture_.width(), picture_.height()});
    paintText(context);
}
