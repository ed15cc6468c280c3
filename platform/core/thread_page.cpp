#include "platform/core/thread_page.h"

#include "platform/core/file_lock.h"
#include "platform/core/session.h"

#include <algorithm>
#include <sys/mman.h>
#include <sys/stat.h>

namespace platform {

namespace {

std::string pagePath(uint32_t thread) {
    return sessionFolder() + "/thread-" + std::to_string(thread);
}

ThreadPage* map(int file) {
    void* memory = mmap(nullptr, sizeof(ThreadPage), PROT_READ | PROT_WRITE, MAP_SHARED, file, 0);
    return memory == MAP_FAILED ? nullptr : static_cast<ThreadPage*>(memory);
}

/// The number after the one given out last, so that window numbers come back late.
uint32_t nextNumber() {
    const int file =
        ::open((sessionFolder() + "/last-thread").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    uint32_t last = 0;
    if (file < 0 || pread(file, &last, sizeof last, 0) < 0)
        last = 0;
    const uint32_t next = last % (kThreads - 1) + 1;
    if (file >= 0) {
        if (pwrite(file, &next, sizeof next, 0) < 0)
            perror("session");
        ::close(file);
    }
    return next;
}

} // namespace

bool ThreadPage::isServing(uint32_t sender, uint32_t serial) const {
    const uint32_t used = std::min<uint32_t>(depth, kDeepest);
    return std::any_of(serving, serving + used, [&](const Serving& each) {
        return each.sender == sender && each.serial == serial;
    });
}

PageFile::~PageFile() {
    if (page_)
        munmap(page_, sizeof(ThreadPage));
    if (isOwner_) {
        const SessionLock lock;
        unlink(pagePath(thread_).c_str());
        unlink(socketPath(thread_).c_str());
        ::close(file_);
    } else if (file_ >= 0) {
        ::close(file_);
    }
}

std::string PageFile::socketPath(uint32_t thread) {
    return sessionFolder() + "/socket-" + std::to_string(thread);
}

std::unique_ptr<PageFile> PageFile::claim() {
    if (sessionFolder().empty())
        return nullptr;
    const SessionLock lock;
    for (uint32_t tries = 1; tries < kThreads; ++tries) {
        std::unique_ptr<PageFile> result(new PageFile);
        result->thread_ = nextNumber();
        const std::string path = pagePath(result->thread_);
        result->file_ = ::open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
        if (result->file_ < 0)
            return nullptr;
        if (!tryLock(result->file_, LockKind::Exclusive))
            continue;
        // Whatever a killed program left under this number.
        unlink(socketPath(result->thread_).c_str());
        if (ftruncate(result->file_, 0) != 0 || ftruncate(result->file_, sizeof(ThreadPage)) != 0 ||
            !(result->page_ = map(result->file_)))
            return nullptr;
        result->isOwner_ = true;
        result->page_->processId = uint32_t(getpid());
        return result;
    }
    return nullptr;
}

std::unique_ptr<PageFile> PageFile::open(uint32_t thread) {
    if (thread == 0 || thread >= kThreads || sessionFolder().empty())
        return nullptr;
    std::unique_ptr<PageFile> result(new PageFile);
    result->thread_ = thread;
    result->file_ = ::open(pagePath(thread).c_str(), O_RDWR | O_CLOEXEC);
    struct stat info;
    if (result->file_ < 0 || fstat(result->file_, &info) != 0 ||
        info.st_size != sizeof(ThreadPage) || !result->isAlive())
        return nullptr;
    result->page_ = map(result->file_);
    return result->page_ ? std::move(result) : nullptr;
}

bool PageFile::isAlive() const {
    return isOwner_ || isLockedByOther(file_);
}

} // namespace platform
