#include "components/picctrl/imagefile.h"

#include "base/filereader.h"
#include "base/filewriter.h"
#include "components/picctrl/jpegctrlmanager1.h"
#include "ui/graphics/imageframes.h"

#include <algorithm>
#include <vector>

IMAGEREF LoadImageFile(const char16_t* path) {
    IMAGEFRAMES frames;
    if (frames.LoadFile(path) && frames.GetCount() > 0) {
        const IMAGEREF image = frames.GetImage();
        AddRefImage(image);
        return image;
    }
    FILEREADER file;
    if (!file.OpenFile(path))
        return kNoImage;
    MEMBUF jpeg(file.GetSize());
    if (!file.Read(jpeg.GetData(), 1, jpeg.GetSize()))
        return kNoImage;
    return DecodeJpegImage(jpeg.GetData(), int(jpeg.GetSize()));
}

IMAGEREF DecodeJpegImage(const void* jpeg, int length, int longestSide) {
    MEMBUF pixels;
    SIZE size;
    // A few bytes can claim a picture of gigabytes.
    if (!ReadJpegSize(jpeg, length, &size) || !ui::isImageSize(size.cx, size.cy) ||
        !DecodeJpegBuffer(jpeg, length, &pixels, &size, longestSide))
        return kNoImage;
    std::vector<uint8_t> stored(pixels.GetSize() / 3 * 4, 255);
    const uint8_t* from = pixels.GetData();
    for (size_t at = 0; at < stored.size(); at += 4, from += 3)
        std::copy_n(from, 3, &stored[at]);
    return CreateImageFromPixels(&size, stored.data());
}

bool SaveImageAsJpeg(const char16_t* path, const IMAGEREF* image, int quality) {
    SIZE size;
    GetImageSize(&size, *image);
    std::vector<uint8_t> pixels(size_t(size.cx) * size_t(size.cy) * 3);
    const uint8_t* from = GetImageBits(*image);
    for (size_t at = 0; at < pixels.size(); at += 3, from += 4)
        std::copy_n(from, 3, &pixels[at]);
    MEMBUF jpeg;
    FILEWRITER file;
    return EncodeJpegBuffer(&jpeg, pixels.data(), size.cx, size.cy, quality) &&
           file.OpenFile(path) && file.Write(jpeg.GetData(), 1, jpeg.GetSize()) && file.Close();
}
