#include "components/picctrl/imagefile.h"

#include "base/program.h"
#include "components/picctrl/jpegctrlmanager1.h"
#include "platform/files/paths.h"

#include <gtest/gtest.h>

#include <fstream>

namespace {

TEST(ImageFile, KeepsPicturesAsJpeg) {
    const SIZE size = {40, 30};
    std::vector<uint8_t> pixels(40 * 30 * 4, 100);
    for (size_t i = 0; i < pixels.size(); i += 4)
        pixels[i] = 220;
    const ui::Image image = ui::Image::adopt(CreateImageFromPixels(&size, pixels.data()));
    const WSTRING path = GetProgramFolder().Concat(u"photo.jpg");
    const IMAGEREF ref = image.ref();
    ASSERT_TRUE(SaveImageAsJpeg(path, &ref, 100));

    const ui::Image loaded = ui::Image::adopt(LoadImageFile(path));
    ASSERT_EQ(loaded.size(), size);
    const uint8_t* bits = GetImageBits(loaded.ref());
    EXPECT_NEAR(bits[0], 220, 3);
    EXPECT_NEAR(bits[1], 100, 3);
    EXPECT_EQ(bits[3], 255);

    const IMAGEREF none = kNoImage;
    EXPECT_FALSE(SaveImageAsJpeg(path, &none, 100));
    EXPECT_NE(ui::Image::adopt(LoadImageFile(path)).ref(), kNoImage) << "the old file stays";
    std::ofstream(platform::dataFolder() + "photo.jpg") << "no picture";
    EXPECT_EQ(LoadImageFile(path), kNoImage);
    EXPECT_EQ(LoadImageFile(u"none.jpg"), kNoImage);
}

TEST(JpegBuffer, APictureWithALongerSideThanAllowedIsRefused) {
    const std::vector<uint8_t> pixels(64 * 8 * 3, 90);
    for (const SIZE shape : {SIZE{64, 8}, SIZE{8, 64}}) {
        MEMBUF jpeg, decoded;
        ASSERT_TRUE(EncodeJpegBuffer(&jpeg, pixels.data(), shape.cx, shape.cy, 80));
        SIZE size;
        EXPECT_FALSE(DecodeJpegBuffer(jpeg.GetData(), int(jpeg.GetSize()), &decoded, &size, 63));
        EXPECT_EQ(decoded.GetSize(), 0u) << "no room was made";
        EXPECT_TRUE(DecodeJpegBuffer(jpeg.GetData(), int(jpeg.GetSize()), &decoded, &size, 64));
    }
}

} // namespace
