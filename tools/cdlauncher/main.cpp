// Starts the start program of a CD in the user's language. It runs in the CD's top folder, where
// that program has its fixed place. Ends with 0 in any case.
#include "platform/core/process.h"

#include <cstdlib>
#include <string_view>

namespace {

bool isJapanese() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* locale = getenv(name); locale && *locale)
            return std::string_view(locale).starts_with("ja");
    return false;
}

} // namespace

int main() {
    platform::Process program;
    program.start(isJapanese() ? "./BIN/JPN/Autorun.exe" : "./BIN/ENG/Autorun.exe");
    return 0;
}
