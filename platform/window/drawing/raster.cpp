#include "platform/window/drawing/raster.h"

#include "platform/window/drawing/device_context.h"

#include <QImage>

namespace platform {

struct Raster::Data {
    explicit Data(QImage pixels) : image(std::move(pixels)) {}
    QImage image;
    std::unique_ptr<DeviceContext> context; // ends before the image
    std::function<const Raster&()> finer;
};

namespace {

bool isOpaque(const PixelView& pixels) {
    const size_t count = size_t(pixels.width) * pixels.height;
    for (size_t i = 0; i < count; ++i)
        if (pixels.bits[i * 4 + 3] != 255)
            return false;
    return true;
}

QImage drawable(const QImage& image) {
    return image.convertToFormat(image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied
                                                         : QImage::Format_RGB32);
}

} // namespace

Raster::Raster() = default;
Raster::Raster(Raster&&) noexcept = default;
Raster& Raster::operator=(Raster&&) noexcept = default;
Raster::~Raster() = default;

Raster::Raster(int width, int height, Kind kind, double scale) {
    if (width <= 0 || height <= 0)
        return;
    QImage image(QSize(width, height) * scale,
                 kind == Kind::Opaque ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    if (image.isNull())
        return; // too large for the machine: stays empty
    image.setDevicePixelRatio(scale);
    data_ = std::make_unique<Data>(std::move(image));
    erase();
}

Raster::Raster(const PixelView& pixels, double scale) {
    if (!pixels.bits || pixels.width <= 0 || pixels.height <= 0)
        return;
    const QImage image(pixels.bits, pixels.width, pixels.height, pixels.width * 4,
                       isOpaque(pixels) ? QImage::Format_RGBX8888 : QImage::Format_RGBA8888);
    data_ = std::make_unique<Data>(drawable(image));
    data_->image.setDevicePixelRatio(scale);
}

Raster::Raster(const QImage& image) {
    if (!image.isNull())
        data_ = std::make_unique<Data>(drawable(image));
}

int Raster::width() const {
    return data_ ? data_->image.width() : 0;
}
int Raster::height() const {
    return data_ ? data_->image.height() : 0;
}
bool Raster::opaque() const {
    return !data_ || !data_->image.hasAlphaChannel();
}

double Raster::scale() const {
    return image().devicePixelRatio();
}

SIZE Raster::logicalSize() const {
    const QSize size = image().size() / scale();
    return {size.width(), size.height()};
}

void Raster::setFiner(std::function<const Raster&()> find) {
    if (data_)
        data_->finer = std::move(find);
}

const Raster& Raster::bestFor(double wanted) const {
    if (!data_ || !data_->finer || wanted <= scale())
        return *this;
    const Raster& finer = data_->finer();
    return finer.empty() ? *this : finer;
}

Raster Raster::atScale(double wanted) const {
    const SIZE size = logicalSize();
    QImage copy = bestFor(wanted).image().scaled(QSize(size.cx, size.cy) * wanted,
                                                 Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    copy.setDevicePixelRatio(wanted);
    return Raster(copy);
}

uint32_t* Raster::row(int y) {
    return data_ ? reinterpret_cast<uint32_t*>(data_->image.scanLine(y)) : nullptr;
}

const uint32_t* Raster::row(int y) const {
    return data_ ? reinterpret_cast<const uint32_t*>(data_->image.constScanLine(y)) : nullptr;
}

void Raster::erase() {
    if (!data_)
        return;
    QImage& image = data_->image;
    if (!image.isDetached()) { // somebody shares what is there
        const double kept = scale();
        image = QImage(image.size(), image.format());
        image.setDevicePixelRatio(kept);
    }
    image.fill(opaque() ? Qt::black : Qt::transparent);
}

DeviceContext& Raster::context() {
    if (!data_)
        data_ = std::make_unique<Data>(QImage());
    if (!data_->context)
        data_->context = std::make_unique<DeviceContext>(data_->image);
    return *data_->context;
}

const QImage& Raster::image() const {
    static const QImage none;
    return data_ ? data_->image : none;
}

QImage Raster::share() const {
    if (data_ && data_->context)
        data_->context->rest(); // a picture that is being painted on would be copied at once
    return image();
}

} // namespace platform
