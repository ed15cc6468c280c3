#include "platform/modules/resource_module.h"

#include "platform/files/byte_reader.h"
#include "platform/files/log.h"
#include "platform/files/paths.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <fcntl.h>
#include <mutex>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {
namespace {

constexpr std::string_view kSignature = "QRES";
constexpr uint32_t kVersion = 1;

std::string lower(std::string_view name) {
    std::string result(name);
    std::transform(result.begin(), result.end(), result.begin(),
                   [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return result;
}

std::string moduleFile(std::string path) {
    constexpr std::string_view kDesigned = ".dll", kOurs = ".res";
    if (lower(path).ends_with(kDesigned))
        path.replace(path.size() - kDesigned.size(), kDesigned.size(), kOurs);
    return findForReading(path);
}

/// Most of a module is pictures that a run never shows; mapped, they take no memory. Empty when
/// the file cannot be read.
ResourceModule::Bytes mapFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return {};
    struct stat status;
    const size_t size = fstat(file, &status) == 0 ? size_t(status.st_size) : 0;
    const void* view = mmap(nullptr, size, PROT_READ, MAP_PRIVATE, file, 0);
    close(file);
    if (view == MAP_FAILED)
        return {};
    return {static_cast<const uint8_t*>(view), size};
}

} // namespace

std::unique_ptr<ResourceModule> ResourceModule::fromMemory(Bytes bytes) {
    std::unique_ptr<ResourceModule> module(new ResourceModule);
    ByteReader in(bytes);
    if (in.tag() != kSignature || in.u32() != kVersion)
        return nullptr;
    const uint32_t count = in.u32();
    for (uint32_t i = 0; i < count && in.ok(); ++i) {
        const std::string_view type = in.text(in.u16()), name = in.text(in.u16());
        const uint32_t offset = in.u32(), size = in.u32();
        if (offset > bytes.size() || size > bytes.size() - offset)
            return nullptr;
        module->resources_[{std::string(type), std::string(name)}] = bytes.subspan(offset, size);
    }
    return in.ok() ? std::move(module) : nullptr;
}

const ResourceModule* ResourceModule::load(const std::string& path) {
    static std::mutex mutex;
    static std::map<std::string, std::unique_ptr<ResourceModule>> modules;

    const std::string file = moduleFile(path);
    if (file.empty())
        return nullptr;
    std::scoped_lock lock(mutex);
    if (const auto known = modules.find(file); known != modules.end())
        return known->second.get();

    const Bytes content = mapFile(file);
    auto module = fromMemory(content);
    if (!module) {
        munmap(const_cast<uint8_t*>(content.data()), content.size());
        logError("modules", "%s is damaged", file.c_str());
        return nullptr;
    }
    return (modules[file] = std::move(module)).get();
}

std::optional<ResourceModule::Bytes> ResourceModule::find(std::string_view type,
                                                          std::string_view name) const {
    const auto found = resources_.find({lower(type), lower(name)});
    if (found == resources_.end())
        return {};
    return found->second;
}

std::optional<ResourceModule::Bytes> ResourceModule::find(std::string_view type, int number) const {
    return find(type, std::to_string(number));
}

std::u16string ResourceModule::text(int id) const {
    const auto utf8 = find("text", id);
    if (!utf8)
        return {};
    return toWide({reinterpret_cast<const char*>(utf8->data()), utf8->size()});
}

std::vector<std::string> ResourceModule::names(std::string_view type) const {
    std::vector<std::string> names;
    for (const auto& [key, bytes] : resources_) {
        if (key.first == lower(type))
            names.push_back(key.second);
    }
    return names;
}

} // namespace platform
