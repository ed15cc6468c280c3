#pragma once
// A dictionary file under construction: 1024 header bytes and the sections behind them.

#include "speech/compilers/tables.h"
#include "speech/dict/bigendian.h"

#include <string>
#include <string_view>

namespace speech {

class DictionaryImage {
public:
    explicit DictionaryImage(std::string_view type) : image_(kDictionaryHeaderSize, 0) {
        image_.replace(0, type.size(), type);
        image_[type.size()] = '\n';
    }

    void setWord(size_t headerByte, uint32_t value) { putBe32(&image_[headerByte], value); }
    void setHalf(size_t headerByte, uint32_t value) { putBe16(&image_[headerByte], value); }

    /// Appends a section and writes its offset into the header.
    void addSection(size_t headerByte, const std::string& content) {
        setWord(headerByte, uint32_t(image_.size()));
        image_ += content;
    }

    char* body() { return &image_[kDictionaryHeaderSize]; }
    size_t bodySize() const { return image_.size() - kDictionaryHeaderSize; }
    void save(const std::string& path) const { writeFile(path, image_); }

private:
    std::string image_;
};

} // namespace speech
