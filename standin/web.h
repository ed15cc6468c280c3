#pragma once
// The robot's web server: its description, diary and photos.

#include <string>

#include "standin/pet.h"

namespace standin {

inline constexpr char kDescriptionPath[] = "/KOVA.XML";
inline constexpr char kDeviceType[] = "urn:schemas-upnp-org:device:Basic:1";

/// The name by which searches know it, with "uuid:".
std::string deviceName(const Options& options);

/// Body of a page by its path; empty when there is none. The options must have their start day.
std::string pageOf(const std::string& path, const Options& options);

/// Answers one connection and then ends it.
class WebVisit {
public:
    WebVisit(Pet& pet, int descriptor);
    /// A request that the script has held may be answered now.
    void scriptChanged();

    std::function<void()> onClosed;

private:
    size_t request(Bytes bytes);
    void answer();

    Pet& pet_;
    Stream stream_;
    std::optional<std::string> path_; ///< asked for, and not answered yet
    bool known_ = false;              ///< the visitor may see it
};

/// The value of a header, whose name is given in lower case; empty when there is none.
std::string headerOf(const std::string& request, const std::string& name);

} // namespace standin
