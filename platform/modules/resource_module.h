#pragma once
// Texts, dialogs, pictures and records that belong to a program or a language, packed into one file
// by tools/pack_resources.py. A module "Language/Japan.dll" stands on disk as Language/Japan.res.

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class ResourceModule {
public:
    using Bytes = std::span<const uint8_t>;

    /// The module of a native path, which may end in ".dll"; mapped once and kept until the
    /// program ends. Null when it is missing or damaged.
    static const ResourceModule* load(const std::string& path);
    /// From bytes that outlive it; null when they are no module.
    static std::unique_ptr<ResourceModule> fromMemory(Bytes bytes);

    /// By type ("PSD", "dialog") and name, without case. A numbered resource has its number as
    /// name.
    std::optional<Bytes> find(std::string_view type, std::string_view name) const;
    std::optional<Bytes> find(std::string_view type, int number) const;
    /// Empty when there is no text of that number.
    std::u16string text(int id) const;

    std::vector<std::string> names(std::string_view type) const;

private:
    ResourceModule() = default;

    std::map<std::pair<std::string, std::string>, Bytes> resources_;
};

} // namespace platform
