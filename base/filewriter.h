#pragma once

#include "base/membuf.h"
#include "base/wstring.h"
#include "platform/files/safe_file.h"

/// Writes a file or a block in memory. A file is written beside the old one and takes its place in
/// `Close`, or in the destructor, when every write has succeeded; else the old one stays. Whoever
/// reports success calls `Close` and returns its result.
class FILEWRITER {
public:
    FILEWRITER() = default;
    ~FILEWRITER() { Close(); }
    FILEWRITER(const FILEWRITER&) = delete;
    FILEWRITER& operator=(const FILEWRITER&) = delete;

    bool OpenFile(const char16_t* path, WSTRING* error = nullptr);
    /// Readable by the owner alone: for files that hold a login.
    bool OpenPrivateFile(const char16_t* path, WSTRING* error = nullptr);
    bool OpenMemory();

    bool Write(const void* buffer, size_t itemSize, size_t count, WSTRING* error = nullptr);
    bool Close();
    /// Drops what was written; the old file stays.
    void GiveUp();

    /// Of the block in memory.
    size_t GetSize() const { return memory_.GetSize(); }
    const uint8_t* GetMemoryData() const { return memory_.GetData(); }

private:
    bool open(const char16_t* path, platform::Privacy privacy, WSTRING* error);

    platform::SafeFile file_;
    MEMBUF memory_;
    bool isMemory_ = false;
};
