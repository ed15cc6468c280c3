#pragma once
// The robot's web server: its description, diary and photos.

#include <string>

#include "standin/robot.h"

namespace standin {

/// Answers one connection and then ends it.
class WebVisit {
public:
    WebVisit(Loop& loop, int descriptor, const Pacing& pacing, const std::string& robotName);
    std::function<void()> onClosed;

private:
    size_t request(Bytes bytes);

    Stream stream_;
    std::string robotName_;
};

/// Body of a page by its path; empty when there is none.
std::string pageOf(const std::string& path, const std::string& robotName);

} // namespace standin
