// Pictures, their store, and drawing on off-screen surfaces.
#include "ui/graphics/graphtext1.h"
#include "ui/graphics/picture_reader.h"

#include <gmock/gmock.h>

#include <thread>

namespace {

using testing::ElementsAre;
using testing::ElementsAreArray;
using Bytes = std::vector<uint8_t>;

struct Builder {
    Bytes bytes;
    Builder& le(uint32_t value, int size) {
        for (int i = 0; i < size; ++i)
            bytes.push_back(value >> 8 * i & 0xFF);
        return *this;
    }
    Builder& be(uint32_t value, int size) {
        for (int i = size - 1; i >= 0; --i)
            bytes.push_back(value >> 8 * i & 0xFF);
        return *this;
    }
    Builder& zeros(int count) {
        bytes.insert(bytes.end(), count, 0);
        return *this;
    }
    Builder& add(std::initializer_list<int> values) {
        bytes.insert(bytes.end(), values.begin(), values.end());
        return *this;
    }
};

Bytes bmp(int width, int height, int bits, std::initializer_list<int> paletteAndRows,
          int paletteColors = 0, std::initializer_list<uint32_t> masks = {}) {
    Builder out;
    const uint32_t offset = 14 + 40 + masks.size() * 4 + paletteColors * 4;
    out.add({'B', 'M'}).zeros(8).le(offset, 4);
    out.le(40, 4).le(width, 4).le(height, 4).le(1, 2).le(bits, 2).le(masks.size() ? 3 : 0, 4);
    out.zeros(12).le(paletteColors, 4).le(0, 4);
    for (const uint32_t mask : masks)
        out.le(mask, 4);
    return out.add(paletteAndRows).bytes;
}

Bytes psd(int channels, int width, int height, int mode, int compression,
          std::initializer_list<int> data, int depth = 8) {
    Builder out;
    out.add({'8', 'B', 'P', 'S'}).be(1, 2).zeros(6).be(channels, 2).be(height, 4).be(width, 4);
    out.be(depth, 2).be(mode, 2).be(0, 4).be(2, 4).add({1, 2}).be(0, 4);
    return out.be(compression, 2).add(data).bytes;
}

// Two pixels in one row or column: red, then blue.
const Bytes kRedBlue = {255, 0, 0, 255, 0, 0, 255, 255};

TEST(Pictures, EveryFormGivesTheSamePixels) {
    const struct {
        const char* name;
        Bytes file;
    } cases[] = {
        {"1 bit", bmp(2, 1, 1, {0, 0, 255, 0, 255, 0, 0, 0, 0x40, 0, 0, 0}, 2)},
        {"4 bits", bmp(2, 1, 4, {255, 0, 0, 0, 0, 0, 255, 0, 0x10, 0, 0, 0}, 2)},
        {"8 bits", bmp(2, 1, 8, {255, 0, 0, 0, 0, 0, 255, 0, 1, 0, 0, 0}, 2)},
        {"16 bits", bmp(2, 1, 16, {0x00, 0x7C, 0x1F, 0x00})},
        {"16 bits with masks", bmp(2, 1, 16, {0x00, 0xF8, 0x1F, 0x00}, 0, {0xF800, 0x7E0, 0x1F})},
        {"24 bits", bmp(2, 1, 24, {0, 0, 255, 255, 0, 0, 0, 0})},
        {"32 bits without alpha", bmp(2, 1, 32, {0, 0, 255, 0, 255, 0, 0, 0})},
        {"rows from the bottom", bmp(1, 2, 24, {255, 0, 0, 0, 0, 0, 255, 0})},
        {"rows from the top", bmp(1, -2, 24, {0, 0, 255, 0, 255, 0, 0, 0})},
        {"raw planes", psd(3, 2, 1, 3, 0, {255, 0, 0, 0, 0, 255})},
        {"raw planes of 16 bits", psd(3, 2, 1, 3, 0, {255, 9, 0, 9, 0, 9, 0, 9, 0, 9, 255, 9}, 16)},
        {"packed planes with alpha",
         psd(4, 2, 1, 3, 1, {0, 3, 0, 2, 0, 3, 0, 2, 1, 255, 0, 255, 0, 1, 0, 255, 255, 255})},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const auto picture = ui::readPicture(c.file);
        ASSERT_TRUE(picture);
        EXPECT_THAT(picture->rgba, ElementsAreArray(kRedBlue));
    }
}

TEST(Pictures, DamagedFilesAreRefused) {
    const Bytes files[] = {
        bmp(2, 2, 24, {0, 0, 255, 255, 0, 0, 0, 0, 0, 0, 255, 255, 0, 0, 0, 0}),
        psd(3, 2, 1, 3, 0, {255, 0, 0, 0, 0, 255}),
        psd(3, 2, 1, 3, 1, {0, 3, 0, 2, 0, 3, 1, 255, 0, 255, 0, 1, 0, 255}),
    };
    for (const Bytes& file : files) {
        for (size_t length = 0; length < file.size(); ++length)
            EXPECT_FALSE(ui::readPicture(std::span(file).first(length))) << "cut at " << length;
        // No change of a byte may do more than spoil the picture.
        for (size_t i = 0; i < file.size(); ++i) {
            for (const int value : {0x00, 0x01, 0x7F, 0x80, 0xFF}) {
                Bytes changed = file;
                changed[i] = value;
                ui::readPicture(changed);
            }
        }
    }
    EXPECT_FALSE(ui::readPicture(bmp(30000, 30000, 24, {0, 0, 0, 0}))) << "claims 2.7 GB";
    EXPECT_FALSE(ui::readPicture(psd(3, 30000, 2000, 3, 1, {0, 0, 0, 0}))) << "claims 180 MB";
}

TEST(ImageStore, EqualPartsAreSharedAndSlotsReused) {
    const SIZE size{2, 1};
    const IMAGEREF source = CreateImageFromPixels(&size, kRedBlue.data());
    const IMAGEREF part = CopyImageRect(1, 0, 3, 1, source, 1, 2, 3, 4);
    EXPECT_THAT(std::vector(GetImageBits(part), GetImageBits(part) + 8),
                ElementsAre(0, 0, 255, 255, 1, 2, 3, 4));
    EXPECT_EQ(CopyImageRect(1, 0, 3, 1, source, 1, 2, 3, 4), part);
    ReleaseImage(part);
    EXPECT_NE(GetImageBits(part), nullptr) << "one reference is left";
    ReleaseImage(part);
    EXPECT_EQ(GetImageBits(part), nullptr);
    EXPECT_EQ(CreateImageFromPixels(&size, kRedBlue.data()), part);
    ReleaseImage(part);
    ReleaseImage(source);

    const SIZE huge{1 << 20, 1 << 20};
    EXPECT_EQ(CreateImageFromPixels(&huge, kRedBlue.data()), kNoImage);
    EXPECT_EQ(CopyImageRect(5, 5, 5, 9, source, 0, 0, 0, 0), kNoImage);
    AddRefImage(kNoImage);
    ReleaseImage(kNoImage);
}

TEST(ImageStore, SheetsAreCutAtWholePixels) {
    Bytes rgba(3 * 100 * 4);
    for (size_t i = 0; i < rgba.size(); ++i)
        rgba[i] = static_cast<uint8_t>(i / 12); // every row has its number
    const SIZE size{3, 100};
    const auto sheet = ui::Image::adopt(CreateImageFromPixels(&size, rgba.data()));
    std::vector<int> tops;
    for (int row = 0; row < 8; ++row) {
        const ui::Image cell = ui::cutCell(sheet.ref(), 1, 2, row, 8);
        EXPECT_EQ(cell.size(), (SIZE{1, 12}));
        tops.push_back(GetImageBits(cell.ref())[0]);
    }
    EXPECT_THAT(tops, ElementsAre(0, 12, 25, 37, 50, 62, 75, 87));
}

ui::Image solid(int width, int height, COLORREF color, int alpha = 255) {
    Bytes rgba;
    for (int i = 0; i < width * height; ++i)
        rgba.insert(rgba.end(), {GetRValue(color), GetGValue(color), GetBValue(color),
                                 static_cast<uint8_t>(alpha)});
    const SIZE size{width, height};
    return ui::Image::adopt(CreateImageFromPixels(&size, rgba.data()));
}

uint32_t pixel(const XS_VIDEO_video3& surface, int x, int y) {
    return surface.pixels().row(y)[x] & 0xFFFFFF;
}

TEST(Surface, GivesItsPixelsInEveryForm) {
    XS_VIDEO_video3 surface;
    SIZE size, buffer;
    surface.Create(&size, 0, 5, 2);
    surface.GetBufferSize(&buffer);
    EXPECT_EQ(size, (SIZE{5, 2}));
    EXPECT_EQ(buffer, (SIZE{8, 2}));
    surface.Clear(RGB(10, 20, 30));
    surface.DrawImage(solid(1, 1, RGB(200, 0, 0)).ref(), 4, 1);

    MEMBUF dib;
    surface.CopyToDib24(&dib);
    ASSERT_EQ(dib.GetSize(), 32u);
    EXPECT_THAT(std::vector(dib.GetData() + 9, dib.GetData() + 19),
                ElementsAre(30, 20, 10, 0, 0, 200, 0, 30, 20, 10));

    const auto keyed = ui::Image::adopt(surface.CaptureImage(nullptr, true, RGB(10, 20, 30)));
    EXPECT_EQ(keyed.shape().bounds(), (RECT{4, 1, 5, 2}));
    const auto part = ui::Image::adopt(surface.CaptureRect(nullptr, 4, 1, 2, 2));
    EXPECT_THAT(std::vector(GetImageBits(part.ref()), GetImageBits(part.ref()) + 8),
                ElementsAre(200, 0, 0, 255, 0, 0, 0, 255));
    EXPECT_EQ(surface.CaptureRect(nullptr, 5, 0, 4, 4), kNoImage);

    surface.Create(&size, 0, 0, 0);
    EXPECT_EQ(surface.CaptureImage(nullptr), kNoImage);
    surface.Clear(0); // an empty surface takes everything and shows nothing
    surface.DrawText(0, 0, u"text", TEXTCOLOR_graphobj1());
}

TEST(Surface, LinesHaveEveryPixelButTheirEnd) {
    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, 16, 16);
    for (const auto& [from, to] : {std::pair{POINT{3, 2}, POINT{3, 9}},
                                   {{3, 9}, {3, 2}},
                                   {{2, 3}, {9, 3}},
                                   {{9, 3}, {2, 3}},
                                   {{3, 3}, {3, 4}}}) {
        surface.Clear(RGB(0, 0, 0));
        surface.DrawLine(from.x, from.y, to.x, to.y, PENOBJ(RGB(255, 255, 255)));
        int count = 0;
        for (int y = 0; y < 16; ++y)
            for (int x = 0; x < 16; ++x)
                count += (surface.pixels().row(y)[x] & 0xFFFFFF) != 0;
        EXPECT_EQ(count, std::abs(to.x - from.x) + std::abs(to.y - from.y));
        EXPECT_NE(surface.pixels().row(from.y)[from.x] & 0xFFFFFF, 0u);
        EXPECT_EQ(surface.pixels().row(to.y)[to.x] & 0xFFFFFF, 0u);
    }
}

TEST(Surface, TexturedPolygonCoversEachPixelOnce) {
    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, 40, 40);
    surface.Clear(RGB(0, 0, 0));
    const ui::Image image = solid(8, 8, RGB(200, 200, 200));
    const platform::PointF texture[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    const platform::PointF slanted[] = {{4, 4}, {36, 8}, {34, 34}, {6, 30}};
    surface.DrawTexturedPolygon(image.ref(), slanted, texture, 4, 128);
    for (int y = 10; y < 28; ++y)
        for (int x = 10; x < 30; ++x)
            ASSERT_EQ(pixel(surface, x, y), 0x646464u) << x << ", " << y;
    EXPECT_EQ(pixel(surface, 1, 20), 0u);

    const platform::PointF crossed[] = {{-50, 4}, {36, 36}, {36, 4}, {1e9, 36}};
    surface.DrawTexturedPolygon(image.ref(), crossed, texture, 4, 255);
    surface.DrawTexturedPolygon(image.ref(), crossed, texture, 0, 255);
}

TEST(Text, DefaultFaceHasJapaneseLetters) {
    for (const bool bold : {false, true})
        EXPECT_TRUE(platform::Font::get({.bold = bold}).hasGlyph(U'あ'));
    FONTOBJ_fontsys1 font;
    EXPECT_EQ(font.SetFaceName(u"No Such Face"), -1);
}

TEST(Text, LinesAreMeasuredAsTheyAreDrawn) {
    const TEXTCOLOR_graphobj1 form(14);
    SIZE one, tabbed;
    XS_VIDEO_video3::MeasureText(&one, u"ロボット 42", form);
    XS_VIDEO_video3::MeasureText(&tabbed, u"a\tb", form, 50);
    EXPECT_EQ(one.cy, 14);
    EXPECT_GT(tabbed.cx, 50);
    EXPECT_LT(tabbed.cx, 70);

    const SIZE wrapped = platform::DeviceContext::measureText(u"ロボットと話す", form.font.font(),
                                                              60, platform::kDrawWrap);
    EXPECT_LE(wrapped.cx, 60);
    EXPECT_EQ(wrapped.cy, 14 + form.font.font().lineStep());
    const auto width = [&](const char16_t* text) {
        return platform::DeviceContext::measureText(text, form.font.font(), 300,
                                                    platform::kDrawWrap)
            .cx;
    };
    EXPECT_GT(width(u"  indented"), width(u"indented  "));

    XS_VIDEO_video3 surface;
    surface.Create(nullptr, 0, 200, 60);
    surface.Clear(RGB(255, 255, 255));
    surface.DrawText(100, 20, u"ロボット 42", form, TextAlign::Center);
    int left = 200, right = 0, top = 60, bottom = 0;
    for (int y = 0; y < 60; ++y) {
        for (int x = 0; x < 200; ++x) {
            if (pixel(surface, x, y) == 0xFFFFFF)
                continue;
            left = std::min(left, x), right = std::max(right, x);
            top = std::min(top, y), bottom = std::max(bottom, y);
        }
    }
    EXPECT_NEAR(left, 100 - one.cx / 2, 2);
    EXPECT_NEAR(right, 100 + one.cx / 2, 2);
    EXPECT_GE(top, 19);
    EXPECT_LE(bottom, 34);
}

TEST(Text, MayBeDrawnOnSeveralThreads) {
    platform::Font::get({}).width(u"a"); // the program's first text belongs to its first thread
    const auto draw = [](IMAGEREF* out) {
        for (int i = 0; i < 20; ++i) {
            XS_VIDEO_video3 surface;
            surface.Create(nullptr, 0, 120, 20);
            surface.DrawOutlinedText({5, 2}, u"12:34 録画中", TEXTCOLOR_graphobj1(),
                                     TEXTCOLOR_graphobj1());
            ReleaseImage(*out);
            surface.CaptureImage(out);
        }
    };
    IMAGEREF first = kNoImage, second = kNoImage;
    std::thread other(draw, &first);
    draw(&second);
    other.join();
    EXPECT_TRUE(
        std::equal(GetImageBits(first), GetImageBits(first) + 120 * 20 * 4, GetImageBits(second)));
    ReleaseImage(first);
    ReleaseImage(second);
}

} // namespace
