#pragma once
// Keys of Qt and virtual keys.

#include <Qt>

class QKeyEvent;

namespace platform {

/// 0 for keys that have no number.
int virtualKeyOf(const QKeyEvent& event);
Qt::Key qtKeyOf(int virtualKey);

/// An X server repeats a held key as release and press, unless it is asked not to; Qt can only
/// guess which releases are such, and under load guesses wrong.
void askForTrueKeyReleases();

} // namespace platform
