#include "ui/graphics/image_store.h"

#include "platform/window/drawing/device_context.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <mutex>
#include <string_view>
#include <vector>

namespace {

class FinerTwin {
public:
    explicit FinerTwin(std::function<platform::Raster()> make) : make_(std::move(make)) {}

    const platform::Raster& get() {
        std::call_once(made_, [this] { raster_ = std::exchange(make_, nullptr)(); });
        return raster_;
    }

private:
    std::function<platform::Raster()> make_;
    std::once_flag made_;
    platform::Raster raster_;
};

platform::Raster cutFiner(const platform::Raster& whole, const RECT& part) {
    if (whole.empty())
        return {};
    using Kind = platform::Raster::Kind;
    platform::Raster cut(part.width(), part.height(), whole.opaque() ? Kind::Opaque : Kind::Alpha,
                         whole.scale());
    cut.context().drawRaster(-part.left, -part.top, whole);
    cut.context().rest();
    return cut;
}

struct StoredImage {
    SIZE size;
    std::vector<uint8_t> pixels;
    size_t hash = 0;
    int references = 1;
    std::once_flag drawn;
    platform::Raster raster; ///< made when the picture is first drawn
    std::shared_ptr<FinerTwin> finer;

    platform::PixelView view() const { return {pixels.data(), size.cx, size.cy}; }
};

class Store {
public:
    /// Null when there is no such picture. It stays where it is while a reference is held.
    StoredImage* find(IMAGEREF image) {
        const std::scoped_lock guard(lock_);
        return at(image);
    }

    IMAGEREF add(std::unique_ptr<StoredImage> image, bool shareEqual) {
        const std::string_view bytes(reinterpret_cast<const char*>(image->pixels.data()),
                                     image->pixels.size());
        image->hash = std::hash<std::string_view>()(bytes);

        const std::scoped_lock guard(lock_);
        size_t free = slots_.size();
        for (size_t i = 0; i < slots_.size(); ++i) {
            if (!slots_[i]) {
                free = std::min(free, i);
            } else if (shareEqual && slots_[i]->hash == image->hash &&
                       !slots_[i]->finer == !image->finer && slots_[i]->size == image->size &&
                       slots_[i]->pixels == image->pixels) {
                ++slots_[i]->references;
                return static_cast<IMAGEREF>(i);
            }
        }
        if (free == slots_.size())
            slots_.emplace_back();
        slots_[free] = std::move(image);
        return static_cast<IMAGEREF>(free);
    }

    void addReference(IMAGEREF image) {
        const std::scoped_lock guard(lock_);
        if (StoredImage* stored = at(image))
            ++stored->references;
    }

    void release(IMAGEREF image) {
        std::unique_ptr<StoredImage> last; // freed outside the lock
        const std::scoped_lock guard(lock_);
        StoredImage* stored = at(image);
        if (stored && --stored->references == 0)
            last = std::move(slots_[image]);
    }

private:
    StoredImage* at(IMAGEREF image) {
        return image >= 0 && size_t(image) < slots_.size() ? slots_[image].get() : nullptr;
    }

    std::mutex lock_;
    std::vector<std::unique_ptr<StoredImage>> slots_;
};

// Never destroyed: static objects may still hold pictures at the end.
Store& store() {
    static auto& all = *new Store;
    return all;
}

IMAGEREF addPixels(const platform::PixelView& pixels, std::shared_ptr<FinerTwin> finer) {
    if (!pixels.bits || !ui::isImageSize(pixels.width, pixels.height))
        return kNoImage;
    auto image = std::make_unique<StoredImage>();
    image->size = {pixels.width, pixels.height};
    image->pixels.assign(pixels.bits, pixels.bits + size_t(pixels.width) * pixels.height * 4);
    image->finer = std::move(finer);
    return store().add(std::move(image), false);
}

} // namespace

void AddRefImage(IMAGEREF image) {
    store().addReference(image);
}
void ReleaseImage(IMAGEREF image) {
    store().release(image);
}

void GetImageSize(SIZE* out, IMAGEREF image) {
    const StoredImage* stored = store().find(image);
    *out = stored ? stored->size : SIZE{};
}

const uint8_t* GetImageBits(IMAGEREF image) {
    const StoredImage* stored = store().find(image);
    return stored ? stored->pixels.data() : nullptr;
}

IMAGEREF CreateImageFromPixels(const SIZE* size, const uint8_t* pixels) {
    return size ? addPixels({pixels, size->cx, size->cy}, nullptr) : kNoImage;
}

IMAGEREF CopyImageRect(int left, int top, int right, int bottom, IMAGEREF source, uint8_t red,
                       uint8_t green, uint8_t blue, uint8_t alpha) {
    const int64_t width = int64_t(right) - left, height = int64_t(bottom) - top;
    const StoredImage* from = store().find(source);
    if (!from || !ui::isImageSize(width, height))
        return kNoImage;

    auto part = std::make_unique<StoredImage>();
    part->size = {static_cast<int>(width), static_cast<int>(height)};
    part->pixels.resize(size_t(width) * height * 4);
    const uint8_t fill[4] = {red, green, blue, alpha};
    for (size_t i = 0; i < part->pixels.size(); i += 4)
        std::memcpy(&part->pixels[i], fill, 4);

    const int firstX = std::max(left, 0), endX = std::min(right, from->size.cx);
    for (int y = std::max(top, 0); y < std::min(bottom, from->size.cy) && firstX < endX; ++y)
        std::memcpy(&part->pixels[((y - int64_t(top)) * width + firstX - left) * 4],
                    &from->pixels[(size_t(y) * from->size.cx + firstX) * 4],
                    size_t(endX - firstX) * 4);
    if (from->finer && left >= 0 && top >= 0 && right <= from->size.cx && bottom <= from->size.cy)
        part->finer = std::make_shared<FinerTwin>(
            [whole = from->finer, place = RECT{left, top, right, bottom}] {
                return cutFiner(whole->get(), place);
            });
    return store().add(std::move(part), true);
}

namespace ui {

const platform::Raster& Image::raster() const {
    static const platform::Raster none;
    StoredImage* stored = store().find(ref_);
    if (!stored)
        return none;
    std::call_once(stored->drawn, [&] {
        stored->raster = platform::Raster(stored->view());
        if (FinerTwin* finer = stored->finer.get())
            stored->raster.setFiner([finer]() -> const platform::Raster& { return finer->get(); });
    });
    return stored->raster;
}

platform::Region Image::shape() const {
    const StoredImage* stored = store().find(ref_);
    return stored ? platform::Region::fromAlpha(stored->view()) : platform::Region();
}

Image createImage(const platform::PixelView& pixels, std::function<platform::Raster()> makeFiner) {
    return Image::adopt(
        addPixels(pixels, makeFiner ? std::make_shared<FinerTwin>(std::move(makeFiner)) : nullptr));
}

Image cutCell(IMAGEREF sheet, int column, int columns, int row, int rows) {
    SIZE size;
    GetImageSize(&size, sheet);
    const int left = size.cx * column / columns, top = size.cy * row / rows;
    return Image::adopt(CopyImageRect(left, top, left + size.cx / columns, top + size.cy / rows,
                                      sheet, 0, 0, 0, 255));
}

} // namespace ui
