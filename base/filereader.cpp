#include "base/filereader.h"

#include "platform/files/files.h"
#include "platform/files/paths.h"
#include "platform/modules/resource_module.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <sys/stat.h>

namespace {

constexpr const char16_t* kCannotRead = u"ファイルを読み込めません";

std::string pathToRead(const char16_t* path) {
    return platform::findForReading(platform::nativePath(std::u16string_view(path)));
}

} // namespace

bool FILEREADER::OpenFile(const char16_t* path) {
    Close();
    const std::string found = pathToRead(path);
    if (!platform::isFile(found)) // opening a pipe would wait for its other end
        return false;
    std::unique_ptr<std::FILE, CloseFile> file(std::fopen(found.c_str(), "rbe"));
    struct stat status;
    if (!file || fstat(fileno(file.get()), &status) != 0)
        return false;
    file_ = std::move(file);
    size_ = size_t(status.st_size);
    return true;
}

bool FILEREADER::OpenFileCached(const char16_t* path, size_t memoryLimit) {
    if (!OpenFile(path))
        return false;
    if (size_ > memoryLimit)
        return true;
    std::string bytes(size_, '\0');
    const size_t count = ReadBytes(bytes.data(), size_);
    bytes.resize(count);
    OpenMemory(std::move(bytes));
    return count > 0;
}

bool FILEREADER::OpenResource(const platform::ResourceModule* module, const char16_t* type,
                              const char16_t* name, WSTRING* error) {
    Close();
    const auto found =
        module ? module->find(platform::toUtf8(type), platform::toUtf8(name)) : std::nullopt;
    if (!found) {
        if (error)
            *error = kCannotRead;
        return false;
    }
    bytes_ = ByteReader(*found);
    size_ = found->size();
    return true;
}

void FILEREADER::OpenMemory(std::string bytes) {
    Close();
    memory_ = std::move(bytes);
    bytes_ = ByteReader(memory_);
    size_ = memory_.size();
}

void FILEREADER::Close() {
    file_.reset();
    memory_.clear();
    bytes_ = {};
    size_ = position_ = 0;
}

size_t FILEREADER::ReadBytes(void* buffer, size_t max) {
    size_t count = std::min(max, GetBytesLeft());
    if (file_)
        count = fread_unlocked(buffer, 1, count, file_.get()); // records are many small reads
    else
        bytes_.read(buffer, count);
    position_ += count;
    return count;
}

bool FILEREADER::Read(void* buffer, size_t itemSize, size_t count) {
    size_t wanted = 0;
    if (__builtin_mul_overflow(itemSize, count, &wanted))
        return false;
    return ReadBytes(buffer, wanted) == wanted;
}

bool FILEREADER::Seek(size_t position) {
    if (position > size_ || (file_ && fseeko(file_.get(), off_t(position), SEEK_SET) != 0) ||
        (!file_ && !bytes_.seek(position)))
        return false;
    position_ = position;
    return true;
}

bool MEMFILE::LoadFile(const char16_t* path, WSTRING* error) {
    auto bytes = platform::readFile(pathToRead(path));
    if (!bytes) {
        if (error)
            *error = kCannotRead;
        return false;
    }
    OpenMemory(std::move(*bytes));
    return true;
}
