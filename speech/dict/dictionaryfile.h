#pragma once
// Reading a dictionary file whole, and asking for parts of it that are known to lie inside.

#include "speech/dict/bigendian.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace speech {

/// A file of 1024 header bytes and a body; offsets in the header count from the start of the file.
class DictionaryFile {
public:
    /// Nothing for a file that cannot be read or is shorter than its header.
    static std::optional<DictionaryFile> read(const char* path);

    uint32_t word(size_t headerByte) const { return be32(header_.data() + headerByte); }
    const char* header() const { return header_.data(); }

    size_t bodySize() const { return size_; }
    char* body() { return body_.get(); }

    /// Where `count` records of `size` bytes begin, null when they reach beyond the file.
    char* records(uint32_t fileOffset, uint64_t count, uint64_t size);

    /// True when a text starts at `offset` of the pool; the terminator behind the body ends the
    /// last.
    bool holdsText(uint32_t poolOffset, uint32_t offset) const;

    /// The caller frees it with delete[].
    char* releaseBody() { return body_.release(); }

private:
    std::string header_;
    std::unique_ptr<char[]> body_;
    size_t size_ = 0;
};

} // namespace speech
