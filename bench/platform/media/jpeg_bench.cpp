// The JPEG decoder against the library below it.
#include "bench/ratio.h"
#include "platform/media/jpeg.h"

#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>

namespace {

constexpr int kWidth = 640, kHeight = 480;

void decodeBare(const std::vector<uint8_t>& jpeg, std::vector<uint8_t>& pixels) {
    jpeg_decompress_struct decoder;
    jpeg_error_mgr errors;
    decoder.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&decoder);
    jpeg_mem_src(&decoder, jpeg.data(), jpeg.size());
    jpeg_read_header(&decoder, true);
    decoder.out_color_space = JCS_RGB;
    jpeg_start_decompress(&decoder);
    while (decoder.output_scanline < decoder.output_height) {
        JSAMPROW row = pixels.data() + size_t(decoder.output_scanline) * kWidth * 3;
        jpeg_read_scanlines(&decoder, &row, 1);
    }
    jpeg_finish_decompress(&decoder);
    jpeg_destroy_decompress(&decoder);
}

} // namespace

int main(int argc, char** argv) {
    const int rounds = bench::isBrief(argc, argv) ? 10 : 200;
    std::vector<uint8_t> pixels(size_t(kWidth) * kHeight * 3);
    for (size_t i = 0; i < pixels.size(); ++i)
        pixels[i] = uint8_t((i / 3 % kWidth) ^ (i / 3 / kWidth) ^ (i % 7));
    const auto jpeg = platform::encodeJpeg(pixels, kWidth, kHeight, 80);
    bench::compare(
        "Decoding JPEG against the library alone", 7,
        [&] {
            for (int i = 0; i < rounds; ++i)
                if (!platform::decodeJpeg(jpeg, pixels))
                    exit(1);
        },
        [&] {
            for (int i = 0; i < rounds; ++i)
                decodeBare(jpeg, pixels);
        });
    return 0;
}
