#include "platform/media/jpeg.h"

#include <csetjmp>
#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>

namespace platform {
namespace {

constexpr int kMaxSide = 16384; // a header can announce 4 billion pixels in a few bytes
constexpr int kMostScans = 100; // a dozen are usual; each takes a few bytes and the whole picture

// The library reports errors by a call that must not return. Functions that set the jump hold
// nothing with a destructor.
struct ErrorJump {
    jpeg_error_mgr manager;
    jmp_buf target;
};

[[noreturn]] void jumpOut(j_common_ptr codec) {
    longjmp(reinterpret_cast<ErrorJump*>(codec->err)->target, 1);
}

void stayQuiet(j_common_ptr) {}

void limitScans(j_common_ptr codec) {
    if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > kMostScans)
        jumpOut(codec);
}

jpeg_error_mgr* quietErrors(ErrorJump& jump) {
    jpeg_std_error(&jump.manager);
    jump.manager.error_exit = jumpOut;
    jump.manager.output_message = stayQuiet;
    return &jump.manager;
}

bool readHeader(jpeg_decompress_struct& decoder, std::span<const uint8_t> jpeg) {
    jpeg_create_decompress(&decoder);
    jpeg_mem_src(&decoder, jpeg.data(), jpeg.size());
    return jpeg_read_header(&decoder, TRUE) == JPEG_HEADER_OK && decoder.image_width <= kMaxSide &&
           decoder.image_height <= kMaxSide;
}

// Outside the callers' frames, so that setjmp leaves their variables alone.
bool readInfo(std::span<const uint8_t> jpeg, JpegInfo& info) {
    ErrorJump jump;
    jpeg_decompress_struct decoder{};
    decoder.err = quietErrors(jump);
    if (setjmp(jump.target)) {
        jpeg_destroy_decompress(&decoder);
        return false;
    }
    const bool ok = readHeader(decoder, jpeg);
    if (ok)
        info = {int(decoder.image_width), int(decoder.image_height), decoder.num_components};
    jpeg_destroy_decompress(&decoder);
    return ok;
}

bool encode(std::span<const uint8_t> pixels, int width, int height, int quality, JpegTables tables,
            unsigned char** out, unsigned long* size) {
    ErrorJump jump;
    jpeg_compress_struct encoder{};
    encoder.err = quietErrors(jump);
    if (setjmp(jump.target)) {
        jpeg_destroy_compress(&encoder);
        return false;
    }
    jpeg_create_compress(&encoder);
    jpeg_mem_dest(&encoder, out, size);
    encoder.image_width = width;
    encoder.image_height = height;
    encoder.input_components = 3;
    encoder.in_color_space = JCS_RGB;
    jpeg_set_defaults(&encoder); // YCbCr, colour halved both ways
    jpeg_set_quality(&encoder, quality, TRUE);
    encoder.optimize_coding = tables == JpegTables::Optimized;
    jpeg_start_compress(&encoder, TRUE);
    while (encoder.next_scanline < encoder.image_height) {
        const size_t offset = size_t(encoder.next_scanline) * width * 3;
        JSAMPROW row = const_cast<JSAMPROW>(pixels.data() + offset);
        jpeg_write_scanlines(&encoder, &row, 1);
    }
    jpeg_finish_compress(&encoder);
    jpeg_destroy_compress(&encoder);
    return true;
}

} // namespace

std::optional<JpegInfo> readJpegInfo(std::span<const uint8_t> jpeg) {
    JpegInfo info;
    if (jpeg.empty() || !readInfo(jpeg, info))
        return {};
    return info;
}

bool decodeJpeg(std::span<const uint8_t> jpeg, std::span<uint8_t> pixels) {
    if (jpeg.empty())
        return false;
    ErrorJump jump;
    jpeg_decompress_struct decoder{};
    decoder.err = quietErrors(jump);
    if (setjmp(jump.target)) {
        jpeg_destroy_decompress(&decoder);
        return false;
    }
    const bool fits = readHeader(decoder, jpeg) &&
                      (decoder.num_components == 1 || decoder.num_components == 3) &&
                      size_t(decoder.image_width) * decoder.image_height * 3 == pixels.size();
    if (fits) {
        jpeg_progress_mgr monitor{limitScans};
        decoder.progress = &monitor;
        decoder.out_color_space = JCS_RGB;
        jpeg_start_decompress(&decoder);
        while (decoder.output_scanline < decoder.output_height) {
            JSAMPROW row =
                pixels.data() + size_t(decoder.output_scanline) * decoder.output_width * 3;
            jpeg_read_scanlines(&decoder, &row, 1);
        }
        jpeg_finish_decompress(&decoder);
    }
    jpeg_destroy_decompress(&decoder);
    return fits;
}

std::vector<uint8_t> encodeJpeg(std::span<const uint8_t> pixels, int width, int height, int quality,
                                JpegTables tables) {
    if (width < 1 || height < 1 || width > kMaxSide || height > kMaxSide ||
        pixels.size() != size_t(width) * height * 3)
        return {};
    unsigned char* out = nullptr;
    unsigned long size = 0;
    const bool ok = encode(pixels, width, height, quality, tables, &out, &size);
    std::vector<uint8_t> jpeg;
    if (ok)
        jpeg.assign(out, out + size);
    free(out);
    return jpeg;
}

} // namespace platform
