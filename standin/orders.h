#pragma once
// Orders to a stand-in as somebody types them: "pat head", "hear music", "battery 30".

#include <string>

#include "standin/robot.h"

namespace standin {

/// Carries out one line, and notes it in the log afterwards. The answer is mostly empty; "help"
/// lists all orders, and a wrong one gets one line of help.
std::string obey(Robot& robot, const std::string& line);

} // namespace standin
