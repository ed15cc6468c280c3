#pragma once
// Memory and marks with a name, shared by the programs of a session. Both vanish with their last
// holder, also when that one was killed.

#include <cstddef>
#include <cstdint>
#include <string>

namespace platform {

class SharedBlock {
public:
    SharedBlock() = default;
    ~SharedBlock() { close(); }
    SharedBlock(SharedBlock&& other) noexcept;
    SharedBlock& operator=(SharedBlock&& other) noexcept;

    enum class Result { Failed, Created, Opened };
    /// Opens the block of that name, or makes it, filled with zeros. An existing block that is
    /// smaller than asked for is a failure.
    Result create(const std::string& name, size_t size);
    /// Only an existing one; false when nobody holds it or it is smaller than `leastSize`.
    bool open(const std::string& name, size_t leastSize = 1);
    void close();

    bool isOpen() const { return data_ != nullptr; }
    void* data() const { return data_; }
    size_t size() const { return size_; }

private:
    Result attach(const std::string& name, size_t size, bool mayCreate);

    std::string path_;
    int file_ = -1;
    void* data_ = nullptr;
    size_t size_ = 0;
};

/// A name that one holder in the session can have at a time.
class SessionMark {
public:
    SessionMark() = default;
    ~SessionMark() { release(); }
    SessionMark(const SessionMark&) = delete;
    SessionMark& operator=(const SessionMark&) = delete;

    /// False when another one holds it.
    bool take(const std::string& name);
    void release();
    bool isHeld() const { return file_ >= 0; }

private:
    int file_ = -1;
};

} // namespace platform
