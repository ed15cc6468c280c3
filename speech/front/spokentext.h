#pragma once

#include <string>
#include <string_view>

namespace speech {

/// A text for the text engine, in code page 932. What is written for the eye alone comes as a
/// reader would say it: (月) behind a date is 月曜日, 10:00 is 10時, a face mark is not spelled.
/// Tags and songs stay as they are.
std::string toSpokenJapanese(std::string_view utf8);

} // namespace speech
