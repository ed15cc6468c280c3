#include "speech/kjx/fileimage.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace kjx {

namespace {

constexpr size_t kLargePage = 2 << 20;

} // namespace

LargeBlock::LargeBlock(size_t size) {
    const size_t whole = size + kLargePage;
    void* mapping =
        mmap(nullptr, whole, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (mapping == MAP_FAILED)
        return;
    mapping_ = mapping;
    mappingSize_ = whole;
    const auto address = reinterpret_cast<uintptr_t>(mapping);
    data_ = static_cast<char*>(mapping) + (kLargePage - address % kLargePage) % kLargePage;
    madvise(data_, size, MADV_HUGEPAGE);
}

LargeBlock::~LargeBlock() {
    if (mapping_)
        munmap(mapping_, mappingSize_);
}

FileImage FileImage::open(const char* path, bool mapped) {
    FileImage image;
    const int file = ::open(path, O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return image;
    struct stat status {};
    if (fstat(file, &status) == 0 && status.st_size >= speech::kDictionaryHeaderSize) {
        const auto size = size_t(status.st_size);
        if (mapped) {
            void* view = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
            if (view != MAP_FAILED) {
                image.data_ = static_cast<char*>(image.mapping_ = view);
                image.mappingSize_ = size;
            }
        } else {
            LargeBlock block(size);
            size_t done = 0;
            ssize_t n = 1;
            while (block.data() && done < size && n > 0) {
                n = ::read(file, block.data() + done, size - done);
                done += n > 0 ? size_t(n) : 0;
            }
            if (done == size)
                static_cast<LargeBlock&>(image) = std::move(block);
        }
        image.size_ = image.data_ ? size : 0;
    }
    ::close(file);
    return image;
}

} // namespace kjx
