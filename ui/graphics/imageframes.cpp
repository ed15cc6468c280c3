#include "ui/graphics/imageframes.h"

#include <algorithm>

namespace {

constexpr const char16_t* kDamaged = u"このファイルは壊れている";

std::vector<uint8_t> readAll(FILEREADER& file) {
    std::vector<uint8_t> bytes(file.GetBytesLeft());
    if (!file.Read(bytes.data(), 1, bytes.size()))
        bytes.clear();
    return bytes;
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
    return file.OpenResource(module, type, name, error) && read(file, error);
}

bool IMAGEFRAMES::LoadFile(const char16_t* path, WSTRING* error, int) {
    frames_.clear();
    FILEREADER file;
    return (file.OpenFile(path) || fail(error)) && read(file, error);
}

bool IMAGEFRAMES::read(FILEREADER& file, WSTRING* error) {
    const auto picture = ui::readPicture(readAll(file));
    if (!picture)
        return fail(error);
    frames_.push_back(
        ui::Image::adopt(CreateImageFromPixels(&picture->size, picture->rgba.data())));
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
