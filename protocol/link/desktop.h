#pragma once

namespace lumex {

/// Whether there is a screen with somebody before it. Server and client load their visible parts
/// only then.
bool hasDesktop();

} // namespace lumex
