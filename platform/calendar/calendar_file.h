#pragma once

#include <libical/ical.h>

#include <atomic>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

namespace platform::ical {

struct FreeComponent {
    void operator()(icalcomponent* component) const { icalcomponent_free(component); }
};
using Component = std::unique_ptr<icalcomponent, FreeComponent>;

/// The calendars of a file; it may have several, and an empty one has none. Lines that make no
/// sense are passed over. Nothing for what is cut off or no calendar at all, and when cancelled.
std::optional<std::vector<Component>> parseCalendars(std::string_view bytes,
                                                     const std::atomic<bool>& cancel);

/// libical keeps the position of a walk inside the component, so walks cannot nest. These can.
std::vector<icalcomponent*> childrenOf(icalcomponent* parent, icalcomponent_kind kind);
std::vector<icalproperty*> propertiesOf(icalcomponent* component, icalproperty_kind kind);

} // namespace platform::ical
