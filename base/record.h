#pragma once
// The fields of a saved record, in the order of the file:
//
//     writeFields(writer, kVersion, name, count)
//     readVersion(reader, kVersion) && readFields(reader, name, count)
//
// A number, an enum or a plain block stands as its bytes, a bool as one byte; whatever has `Write`
// and `Read` itself, as WSTRING does, is asked. Both stop at the first field that fails.

#include "base/filereader.h"
#include "base/filewriter.h"

#include <type_traits>

namespace record_detail {

template <class T>
bool writeField(FILEWRITER& writer, const T& field) {
    if constexpr (requires { field.Write(writer); }) {
        return field.Write(writer);
    } else {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
        return writer.Write(&field, sizeof field, 1);
    }
}

template <class T>
bool readField(FILEREADER& reader, T& field) {
    if constexpr (requires { field.Read(reader); }) {
        return field.Read(reader);
    } else if constexpr (std::is_same_v<T, bool>) {
        uint8_t byte = 0;
        const bool isRead = readField(reader, byte);
        field = byte != 0;
        return isRead;
    } else {
        static_assert(std::is_trivially_copyable_v<T> && !std::is_pointer_v<T>);
        return reader.Read(&field, sizeof field, 1);
    }
}

} // namespace record_detail

template <class... Fields>
bool writeFields(FILEWRITER& writer, const Fields&... fields) {
    return (record_detail::writeField(writer, fields) && ...);
}

/// After a failure the fields hold anything: read into a record that can be thrown away.
template <class... Fields>
bool readFields(FILEREADER& reader, Fields&... fields) {
    return (record_detail::readField(reader, fields) && ...);
}

/// The version word that records begin with; 0 when it is missing or not in the range.
inline uint32_t readVersion(FILEREADER& reader, uint32_t oldest, uint32_t newest) {
    uint32_t version = 0;
    return readFields(reader, version) && version >= oldest && version <= newest ? version : 0;
}
inline bool readVersion(FILEREADER& reader, uint32_t only) {
    return readVersion(reader, only, only) != 0;
}

/// For the out arguments of a getter, of which any may be null.
template <class T, class Value>
void setOut(T* out, const Value& value) {
    if (out)
        *out = value;
}
