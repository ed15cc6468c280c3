#pragma once
// The names that the robots give themselves on their web servers.

#include <map>
#include <memory>
#include <string>
#include <string_view>

/// The text between the first "<friendlyName>" and the first "</friendlyName>".
std::string friendlyName(std::string_view description);

/// Asks each robot until it answers, on a thread of its own: one that does not holds nobody up.
class RobotNames {
public:
    ~RobotNames();
    /// Empty while the robot has not answered.
    std::string nameOf(const std::string& host);
    /// Asks anew when the robot is next looked up, for example because it has just connected.
    void forget(const std::string& host);

private:
    struct Question;
    std::map<std::string, std::shared_ptr<Question>> questions_;
};
