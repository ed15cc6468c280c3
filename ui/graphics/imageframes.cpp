#include "ui/graphics/imageframes.h"

#include "platform/modules/resource_module.h"
#include "platform/text/unicode.h"

#include <algorithm>

namespace {

constexpr const char16_t* kDamaged = u"このファイルは壊れている";

std::vector<uint8_t> readAll(FILEREADER& file) {
    std::vector<uint8_t> bytes(file.GetBytesLeft());
    if (!file.Read(bytes.data(), 1, bytes.size()))
        bytes.clear();
    return bytes;
}

platform::PixelView viewOf(const ui::Pixels& picture) {
    return {picture.rgba.data(), picture.size.cx, picture.size.cy};
}

bool fail(WSTRING* error) {
    if (error)
        error->SetText(kDamaged);
    return false;
}

} // namespace

bool IMAGEFRAMES::LoadResourceChecked(const platform::ResourceModule* module, const char16_t* type,
                                      const char16_t* name, WSTRING* error, int) {
    frames_.clear();
    FILEREADER file;
    if (!file.OpenResource(module, type, name, error))
        return false;
    return read(file, error, module->find(platform::toUtf8(type), platform::toUtf8(name) + "@2"));
}

bool IMAGEFRAMES::LoadFile(const char16_t* path, WSTRING* error, int) {
    frames_.clear();
    FILEREADER file;
    return (file.OpenFile(path) || fail(error)) && read(file, error, {});
}

bool IMAGEFRAMES::read(FILEREADER& file, WSTRING* error,
                       std::optional<std::span<const uint8_t>> twiceAsLarge) {
    const auto picture = ui::readPicture(readAll(file));
    if (!picture)
        return fail(error);
    std::function<platform::Raster()> makeFiner;
    if (twiceAsLarge)
        makeFiner = [bytes = *twiceAsLarge, size = picture->size] {
            const auto finer = ui::readPicture(bytes);
            const bool fits = finer && finer->size == SIZE{2 * size.cx, 2 * size.cy};
            return fits ? platform::Raster(viewOf(*finer), 2) : platform::Raster();
        };
    frames_.push_back(ui::createImage(viewOf(*picture), std::move(makeFiner)));
    return true;
}

bool BMPFILE_bmpfile4::Read(FILEREADER& file, WSTRING* error) {
    auto picture = ui::readBmp(readAll(file));
    if (!picture)
        return fail(error);
    picture_ = std::move(*picture);
    return true;
}

bool BMPFILE_bmpfile4::GetPixelRGB(int image, int index, uint8_t out[3]) const {
    if (image != 0 || index < 0 || size_t(index) >= picture_.rgba.size() / 4)
        return false;
    std::copy_n(&picture_.rgba[size_t(index) * 4], 3, out);
    return true;
}
