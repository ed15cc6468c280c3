#pragma once
// Simple writing of packets; for reading there is ByteReader. All numbers are little-endian, as on
// every machine that we build for.

#include "platform/files/byte_reader.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

static_assert(std::endian::native == std::endian::little);

using Bytes = std::span<const uint8_t>;

/// Four tag characters as the number that they form on the wire.
constexpr uint32_t tagOf(const char (&text)[5]) {
    return uint32_t(uint8_t(text[0])) | uint32_t(uint8_t(text[1])) << 8 |
           uint32_t(uint8_t(text[2])) << 16 | uint32_t(uint8_t(text[3])) << 24;
}

class ByteWriter {
public:
    template <class Record>
    ByteWriter& put(const Record& record) {
        static_assert(std::is_trivially_copyable_v<Record>);
        return bytes({reinterpret_cast<const uint8_t*>(&record), sizeof record});
    }
    ByteWriter& tag(const char (&text)[5]) { return put(tagOf(text)); }
    ByteWriter& u16(uint32_t value) { return put(uint16_t(value)); }
    ByteWriter& u32(uint32_t value) { return put(value); }
    ByteWriter& bytes(Bytes more) {
        data_.insert(data_.end(), more.begin(), more.end());
        return *this;
    }
    /// The text, cut or filled up with zeros to `size` bytes.
    ByteWriter& field(std::string_view text, size_t size) {
        const size_t end = data_.size() + size;
        bytes({reinterpret_cast<const uint8_t*>(text.data()), std::min(text.size(), size)});
        data_.resize(end);
        return *this;
    }
    const std::vector<uint8_t>& data() const { return data_; }

private:
    std::vector<uint8_t> data_;
};
