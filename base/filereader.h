#pragma once

#include "base/wstring.h"
#include "platform/files/byte_reader.h"

#include <cstdio>
#include <memory>
#include <string>

/// Reads a file, a resource or bytes in memory. What lies below the program's folder is looked for
/// in the user's data first, then beside the program.
class FILEREADER {
public:
    bool OpenFile(const char16_t* path);
    /// Read whole when it is no larger than the limit; false for an empty file.
    bool OpenFileCached(const char16_t* path, size_t memoryLimit);
    /// `type` and `name` without case; a numbered resource has its number as name.
    bool OpenResource(const platform::ResourceModule* module, const char16_t* type,
                      const char16_t* name, WSTRING* error = nullptr);
    void OpenMemory(std::string bytes);
    void Close();

    /// False when fewer items are left; the buffer may then hold a part of them.
    bool Read(void* buffer, size_t itemSize, size_t count);
    size_t ReadBytes(void* buffer, size_t max);
    bool Seek(size_t position);

    size_t GetSize() const { return size_; }
    /// Bounds every count that a file gives.
    size_t GetBytesLeft() const { return size_ - position_; }

private:
    struct CloseFile {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };

    std::unique_ptr<std::FILE, CloseFile> file_; ///< null while reading from memory
    std::string memory_;
    ByteReader bytes_; ///< into `memory_` or a resource
    size_t size_ = 0, position_ = 0;
};

/// A file that is read whole.
class MEMFILE : public FILEREADER {
public:
    bool LoadFile(const char16_t* path, WSTRING* error = nullptr);
};
