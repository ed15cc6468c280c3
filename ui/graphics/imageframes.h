#pragma once

#include "base/filereader.h"
#include "ui/graphics/image_store.h"
#include "ui/graphics/picture_reader.h"

#include <vector>

/// A picture that was read, as a list of frames; the formats that are known have one frame. Each
/// frame holds a reference: who keeps a picture longer takes one of his own.
class IMAGEFRAMES {
public:
    static constexpr int kEveryFormat = 63;

    /// False, and no frame, when the picture is missing or damaged. "<name>@2" is its finer twin.
    bool LoadResource(const platform::ResourceModule* module, const char16_t* type,
                      const char16_t* name, int formats = kEveryFormat) {
        return LoadResourceChecked(module, type, name, nullptr, formats);
    }
    bool LoadResourceChecked(const platform::ResourceModule* module, const char16_t* type,
                             const char16_t* name, WSTRING* error, int formats = kEveryFormat);
    bool LoadFile(const char16_t* path, WSTRING* error = nullptr, int formats = kEveryFormat);

    int GetCount() const { return static_cast<int>(frames_.size()); }
    /// kNoImage when there is no such frame.
    IMAGEREF GetImage(int frame = 0) const {
        return frame >= 0 && frame < GetCount() ? frames_[frame].ref() : kNoImage;
    }

private:
    bool read(FILEREADER& file, WSTRING* error,
              std::optional<std::span<const uint8_t>> twiceAsLarge);

    std::vector<ui::Image> frames_;
};

/// Colours of an uncompressed BMP picture, pixel by pixel.
class BMPFILE_bmpfile4 {
public:
    bool Read(FILEREADER& file, WSTRING* error = nullptr);
    void GetSize(SIZE* out) const { *out = picture_.size; }
    /// `index` is y x width + x from the top left; false outside the picture.
    bool GetPixelRGB(int image, int index, uint8_t out[3]) const;

private:
    ui::Pixels picture_;
};
