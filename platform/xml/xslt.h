#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

/// An XSLT 1.0 style sheet. Neither it nor what it works on can read or write anything else.
class StyleSheet {
public:
    /// Errors are texts with line and position.
    bool load(std::string_view bytes, std::string* error = nullptr);
    bool isLoaded() const { return sheet_ != nullptr; }
    /// The result as the sheet wants it written; none when the source is not well-formed, a
    /// template fails, or source or result is beyond the bounds for a text from the network. A
    /// source that cannot be read as it stands is tried in `otherEncoding`.
    std::optional<std::string> transform(std::string_view source, std::string* error = nullptr,
                                         const std::string& otherEncoding = {}) const;

private:
    std::shared_ptr<void> sheet_;
};

} // namespace platform
