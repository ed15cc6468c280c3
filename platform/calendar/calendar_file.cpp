#include "platform/calendar/calendar_file.h"

#include <algorithm>
#include <string>
#include <strings.h>

namespace platform::ical {
namespace {

/// Calendar, zone, rule: three in a sound file. libical walks them by recursion.
constexpr int kDeepest = 16;

/// Takes a line from the front, with those that continue it: they begin with a blank or a tab. Some
/// programs leave empty lines in between.
std::string takeLine(std::string_view& rest) {
    std::string line;
    for (;;) {
        const size_t length = std::min(rest.find_first_of("\r\n"), rest.size());
        line += rest.substr(0, length);
        rest.remove_prefix(std::min(rest.find_first_not_of("\r\n", length), rest.size()));
        if (!rest.starts_with(' ') && !rest.starts_with('\t'))
            break;
        rest.remove_prefix(1);
    }
    line.erase(line.find_last_not_of(" \t") + 1);
    return line;
}

/// By how much a line changes the depth.
int nestingOf(const char* line) {
    const auto isNamed = [line](std::string_view name) {
        return strncasecmp(line, name.data(), name.size()) == 0 &&
               (line[name.size()] == ':' || line[name.size()] == ';');
    };
    return isNamed("BEGIN") ? 1 : isNamed("END") ? -1 : 0;
}

/// Some programs write events with no calendar around them.
Component asCalendar(Component component) {
    if (icalcomponent_isa(component.get()) == ICAL_VCALENDAR_COMPONENT)
        return component;
    Component calendar(icalcomponent_new_vcalendar());
    icalcomponent_add_component(calendar.get(), component.release());
    return calendar;
}

} // namespace

std::optional<std::vector<Component>> parseCalendars(std::string_view bytes,
                                                     const std::atomic<bool>& cancel) {
    if (bytes.starts_with("\xEF\xBB\xBF"))
        bytes.remove_prefix(3);
    std::vector<Component> calendars;
    if (bytes.find_first_not_of(" \t\r\n") == bytes.npos)
        return calendars;

    // Line by line, because the whole cannot be cancelled, and a file that is cut off in its second
    // calendar passes there as the first alone.
    const std::unique_ptr<icalparser, decltype(&icalparser_free)> parser(icalparser_new(),
                                                                         icalparser_free);
    int depth = 0;
    while (!bytes.empty() && !cancel && depth <= kDeepest) {
        std::string line = takeLine(bytes);
        const int nesting = nestingOf(line.c_str());
        if (depth == 0 && nesting <= 0)
            continue; // between calendars
        depth += nesting;
        if (Component whole{icalparser_add_line(parser.get(), line.data())})
            calendars.push_back(asCalendar(std::move(whole)));
    }
    if (cancel || depth != 0 || calendars.empty())
        return {};
    return calendars;
}

std::vector<icalcomponent*> childrenOf(icalcomponent* parent, icalcomponent_kind kind) {
    std::vector<icalcomponent*> children;
    for (icalcomponent* child = icalcomponent_get_first_component(parent, kind); child;
         child = icalcomponent_get_next_component(parent, kind))
        children.push_back(child);
    return children;
}

std::vector<icalproperty*> propertiesOf(icalcomponent* component, icalproperty_kind kind) {
    std::vector<icalproperty*> properties;
    for (icalproperty* property = icalcomponent_get_first_property(component, kind); property;
         property = icalcomponent_get_next_property(component, kind))
        properties.push_back(property);
    return properties;
}

} // namespace platform::ical
