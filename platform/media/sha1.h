#pragma once

#include <string>
#include <string_view>

namespace platform {

/// The 20 bytes of the digest, for peers that ask for this one. It is no longer fit to keep
/// secrets.
std::string sha1(std::string_view bytes);

} // namespace platform
