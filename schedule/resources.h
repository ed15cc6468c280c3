#pragma once
// The plug-in's own texts, dialogs and pictures: resources/schedule.

#include "platform/modules/resource_module.h"
#include "platform/window/controls.h"

#include <initializer_list>
#include <variant>

namespace schedule {

/// "qzsched1041" when the main program speaks Japanese, else "qzsched"; null when that is missing.
const platform::ResourceModule* resourceModule();

enum class Text {
    Caption = 128,
    IconNames = 129, ///< a line for each
    NewEventName = 130,
    NoAction = 131,
    EventDescription = 132, ///< name, date, time, action
    ListRow = 133,          ///< name, action
    ImportTitle = 134,
    RunningDays = 135,
    RunningTime = 136, ///< hours, minutes
    Distance = 137,    ///< metres, feet
    EventNotStored = 138,
    EventNotDeleted = 139,
    DiaryNotSaved = 140,
    NoCalendarFound = 141,
    DeleteQuestion = 144, ///< description
    ImportFailed = 145,
    TooManyEvents = 146,
};

using Value = std::variant<std::u16string_view, int64_t>;

/// A text with values in place of its marks: %s for a text, %d or %02d for a number. Modules can be
/// replaced, so a mark that does not suit the next value, or has none, stays as it is written.
std::u16string fillPattern(std::u16string_view pattern, std::initializer_list<Value> values);
std::u16string text(Text id, std::initializer_list<Value> values = {});

/// The message box of all failures.
void warn(HWND owner, const std::u16string& message);

/// The event icons; the first picture stands for "no icon".
constexpr int kEventIconStrip = 8193, kEventIconCount = 26;
constexpr int imageOfIcon(uint32_t iconid) {
    return iconid < kEventIconCount - 1 ? int(iconid) + 1 : 0;
}

/// A strip of equally wide pictures as a list that the caller destroys; 0 when it is missing. In a
/// strip without alpha, magenta is transparent.
HIMAGELIST loadStrip(const platform::ResourceModule* module, int id, int count);

} // namespace schedule
