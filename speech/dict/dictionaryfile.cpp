#include "speech/dict/dictionaryfile.h"

#include <filesystem>
#include <fstream>

namespace speech {

std::optional<DictionaryFile> DictionaryFile::read(const char* path) {
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error); // an error for a folder
    std::ifstream in(path, std::ios::binary);
    if (error || !in || size < kDictionaryHeaderSize)
        return std::nullopt;

    DictionaryFile file;
    file.header_.resize(kDictionaryHeaderSize);
    file.size_ = size_t(size) - kDictionaryHeaderSize;
    file.body_.reset(new char[file.size_ + 1]); // left unset: the file fills it
    file.body_[file.size_] = 0;
    if (!in.read(file.header_.data(), kDictionaryHeaderSize) ||
        !in.read(file.body_.get(), std::streamsize(file.size_)))
        return std::nullopt;
    return file;
}

char* DictionaryFile::records(uint32_t fileOffset, uint64_t count, uint64_t size) {
    if (fileOffset < kDictionaryHeaderSize || fileOffset - kDictionaryHeaderSize > size_)
        return nullptr;
    const uint64_t offset = fileOffset - kDictionaryHeaderSize;
    return count * size <= size_ - offset ? body_.get() + offset : nullptr;
}

bool DictionaryFile::holdsText(uint32_t poolOffset, uint32_t offset) const {
    return uint64_t(poolOffset) + offset - kDictionaryHeaderSize <= size_;
}

} // namespace speech
