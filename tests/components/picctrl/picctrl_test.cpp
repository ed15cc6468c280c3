// The codec as its users reach it: loaded by name.
#include "base/dll.h"
#include "components/picctrl/jpegctrl.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <vector>

namespace {

TEST(Picctrl, CodesPicturesAndRefusesWhatDoesNotFit) {
    XS_DLL_dllcontrol1 library;
    ASSERT_TRUE(library.Load(u"picctrl.dll"));
    const auto create = library.GetProc<decltype(&CreateInstance)>(u"CreateInstance");
    const auto destroy = library.GetProc<decltype(&DeleteInstance)>(u"DeleteInstance");
    ASSERT_TRUE(create && destroy);
    JPEGCTRL1::JpegCtrl* codec = create();

    std::vector<unsigned char> pixels(64 * 48 * 3), jpeg(pixels.size()), back(pixels.size());
    for (size_t i = 0; i < pixels.size(); i += 3)
        pixels[i] = 200; // red
    int size = 0, width = 0, height = 0;
    ASSERT_TRUE(codec->Encode(pixels.data(), 64, 48, jpeg.data(), int(jpeg.size()), &size, 90));
    EXPECT_FALSE(codec->Encode(pixels.data(), 64, 48, jpeg.data(), size - 1, nullptr, 90));
    EXPECT_TRUE(codec->GetSize(jpeg.data(), size, &width, &height));
    EXPECT_EQ(width * 1000 + height, 64048);
    EXPECT_TRUE(codec->GetSize(jpeg.data(), size, nullptr, nullptr));
    EXPECT_TRUE(codec->Decode(jpeg.data(), size, back.data(), 64, 48));
    for (size_t i = 0; i < back.size(); ++i)
        ASSERT_LT(std::abs(back[i] - pixels[i]), 6) << i;
    EXPECT_FALSE(codec->Decode(jpeg.data(), size, back.data(), 48, 64));
    EXPECT_FALSE(codec->GetSize("no picture", 10, &width, &height));
    EXPECT_FALSE(codec->GetSize(nullptr, 0, &width, &height));
    destroy(codec);
    destroy(nullptr);
}

} // namespace
