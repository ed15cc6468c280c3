#include "player/play/play_services.h"

#include "platform/core/process.h"
#include "platform/text/unicode.h"

void PlayServices::openPage(const WSTRING& address) const {
    if (platform::openWebPage(platform::toUtf8(address.view())) && activateMainWindow)
        activateMainWindow();
}
