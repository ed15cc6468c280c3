#pragma once

#include "gallery/page.h"
#include "platform/text/unicode.h"

namespace gallery {

std::unique_ptr<Page> makeControlsPage();
std::unique_ptr<Page> makeListsPage();
std::unique_ptr<Page> makeDialogsPage();
std::unique_ptr<Page> makeModelPage();
std::unique_ptr<Page> makeSoundPage();

} // namespace gallery
