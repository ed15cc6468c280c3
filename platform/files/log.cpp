#include "platform/files/log.h"

#include "platform/files/paths.h"
#include "platform/text/datetime.h"
#include "platform/text/unicode.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <string_view>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {
namespace {

constexpr off_t kErrorLogLimit = 1 << 20; ///< then it starts anew

bool isWanted(std::string_view area) {
    static const std::string wanted = [] {
        const char* value = std::getenv("QUILLON_LOG");
        return value ? "," + std::string(value) + "," : std::string();
    }();
    return !wanted.empty() &&
           (wanted == ",all," || wanted.find("," + std::string(area) + ",") != std::string::npos);
}

std::string fill(const char* format, va_list arguments) {
    char text[1024];
    const int length = std::vsnprintf(text, sizeof text, format, arguments);
    std::string line(text,
                     wholeCharacters(text, size_t(std::clamp(length, 0, int(sizeof text) - 1))));
    for (char& c : line) {
        if (uint8_t(c) < 0x20) // what comes from outside must not look like a line of ours
            c = ' ';
    }
    return line;
}

void show(const char* area, const std::string& text) {
    std::fprintf(stderr, "%s: %s\n", area, text.c_str());
}

} // namespace

void logLine(const char* area, const char* format, ...) {
    if (!isWanted(area))
        return;
    va_list arguments;
    va_start(arguments, format);
    show(area, fill(format, arguments));
    va_end(arguments);
}

void logError(const char* area, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const std::string text = fill(format, arguments);
    va_end(arguments);
    if (isWanted(area))
        show(area, text);

    const int file = open((dataFolder() + "ErrorLog.err").c_str(),
                          O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    struct stat status;
    if (fstat(file, &status) == 0 && status.st_size > kErrorLogLimit)
        (void)!ftruncate(file, 0);
    const std::string line =
        toUtf8(formatTime(u"yyyy-MM-dd HH:mm:ss ", localNow())) + area + ": " + text + "\n";
    // In one piece, since several programs may write.
    (void)!::write(file, line.data(), line.size());
    close(file);
}

} // namespace platform
