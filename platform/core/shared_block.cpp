#include "platform/core/shared_block.h"

#include "platform/core/file_lock.h"
#include "platform/core/session.h"

#include <sys/mman.h>
#include <sys/stat.h>
#include <utility>

namespace platform {

SharedBlock::SharedBlock(SharedBlock&& other) noexcept {
    *this = std::move(other);
}

SharedBlock& SharedBlock::operator=(SharedBlock&& other) noexcept {
    if (this != &other) {
        close();
        path_ = std::move(other.path_);
        file_ = std::exchange(other.file_, -1);
        data_ = std::exchange(other.data_, nullptr);
        size_ = std::exchange(other.size_, 0);
    }
    return *this;
}

SharedBlock::Result SharedBlock::create(const std::string& name, size_t size) {
    return size == 0 ? Result::Failed : attach(name, size, true);
}

bool SharedBlock::open(const std::string& name, size_t leastSize) {
    return attach(name, leastSize, false) == Result::Opened;
}

// Every holder keeps a shared lock on the file. Whoever gets the exclusive one is alone with it: at
// opening the file is then a leftover of killed programs, at closing nobody needs it any more.
SharedBlock::Result SharedBlock::attach(const std::string& name, size_t size, bool mayCreate) {
    close();
    if (sessionFolder().empty())
        return Result::Failed;
    const SessionLock lock;
    path_ = sessionFolder() + '/' + sessionFileName("block-", name);
    file_ = ::open(path_.c_str(), O_RDWR | O_CLOEXEC | (mayCreate ? O_CREAT : 0), 0600);
    if (file_ < 0)
        return Result::Failed;

    const bool isAlone = tryLock(file_, LockKind::Exclusive);
    struct stat info = {};
    if (isAlone ? !mayCreate || ftruncate(file_, 0) != 0 || ftruncate(file_, off_t(size)) != 0
                : fstat(file_, &info) != 0 || size_t(info.st_size) < size) {
        if (isAlone)
            unlink(path_.c_str());
        ::close(std::exchange(file_, -1));
        return Result::Failed;
    }
    tryLock(file_, LockKind::Shared);
    size_ = isAlone ? size : size_t(info.st_size);
    data_ = mmap(nullptr, size_, PROT_READ | PROT_WRITE, MAP_SHARED, file_, 0);
    if (data_ == MAP_FAILED) {
        data_ = nullptr;
        ::close(std::exchange(file_, -1));
        return Result::Failed;
    }
    return isAlone ? Result::Created : Result::Opened;
}

void SharedBlock::close() {
    if (file_ < 0)
        return;
    munmap(std::exchange(data_, nullptr), std::exchange(size_, 0));
    const SessionLock lock;
    if (tryLock(file_, LockKind::Exclusive))
        unlink(path_.c_str());
    ::close(std::exchange(file_, -1));
}

bool SessionMark::take(const std::string& name) {
    release();
    if (sessionFolder().empty())
        return false;
    const std::string path = sessionFolder() + '/' + sessionFileName("mark-", name);
    file_ = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file_ >= 0 && !tryLock(file_, LockKind::Exclusive))
        ::close(std::exchange(file_, -1));
    return file_ >= 0;
}

// The empty file stays: removing it could leave two holders, one with the old file and one with a
// new one of the same name.
void SessionMark::release() {
    if (file_ >= 0)
        ::close(std::exchange(file_, -1));
}

} // namespace platform
