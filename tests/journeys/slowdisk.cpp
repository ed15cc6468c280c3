// Preloaded into a program, this is a disk that no longer answers. While the file $SLOW_DISK_SWITCH
// exists, whatever looks at, opens, lists or reads something below the folders of $SLOW_DISK waits,
// for 20 s at most. Each wait writes its path into that file.
#undef _FORTIFY_SOURCE // it has an `open` of its own

#include <chrono>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <string>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace {

using namespace std::chrono_literals;

template <class Function>
Function original(const char* name) {
    return reinterpret_cast<Function>(dlsym(RTLD_NEXT, name));
}
using OpenFunction = int (*)(const char*, int, ...);

bool isSlow(const char* path) {
    const char* folders = getenv("SLOW_DISK");
    while (folders && *folders) {
        const size_t length = strcspn(folders, ":");
        if (strncmp(path, folders, length) == 0)
            return true;
        folders += length + (folders[length] == ':');
    }
    return false;
}

void wait(const char* path) {
    const char* mark = getenv("SLOW_DISK_SWITCH");
    if (!mark || !isSlow(path) || access(mark, F_OK) != 0)
        return;
    static const auto openFile = original<OpenFunction>("open");
    if (const int file = openFile(mark, O_WRONLY | O_APPEND); file >= 0) {
        const std::string line = std::string(path) + "\n";
        [[maybe_unused]] const ssize_t written = write(file, line.data(), line.size());
        close(file);
    }
    for (auto left = 20'000ms; left > 0ms && access(mark, F_OK) == 0; left -= 10ms)
        std::this_thread::sleep_for(10ms);
}

int openSlowly(const char* name, const char* path, int flags, mode_t mode) {
    wait(path);
    return original<OpenFunction>(name)(path, flags, mode);
}

template <class Status>
int lookSlowly(const char* name, const char* path, Status* status) {
    wait(path);
    return original<int (*)(const char*, Status*)>(name)(path, status);
}

} // namespace

extern "C" {

int stat(const char* path, struct stat* status) {
    return lookSlowly("stat", path, status);
}
int lstat(const char* path, struct stat* status) {
    return lookSlowly("lstat", path, status);
}
int stat64(const char* path, struct stat64* status) {
    return lookSlowly("stat64", path, status);
}
int lstat64(const char* path, struct stat64* status) {
    return lookSlowly("lstat64", path, status);
}
int statx(int folder, const char* path, int flags, unsigned mask, struct statx* status) {
    wait(path);
    using Function = int (*)(int, const char*, int, unsigned, struct statx*);
    return original<Function>("statx")(folder, path, flags, mask, status);
}

int open(const char* path, int flags, ...) {
    va_list rest;
    va_start(rest, flags);
    const mode_t mode = flags & (O_CREAT | O_TMPFILE) ? va_arg(rest, mode_t) : 0;
    va_end(rest);
    return openSlowly("open", path, flags, mode);
}
int open64(const char* path, int flags, ...) {
    va_list rest;
    va_start(rest, flags);
    const mode_t mode = flags & (O_CREAT | O_TMPFILE) ? va_arg(rest, mode_t) : 0;
    va_end(rest);
    return openSlowly("open64", path, flags, mode);
}
FILE* fopen(const char* path, const char* mode) {
    wait(path);
    return original<FILE* (*)(const char*, const char*)>("fopen")(path, mode);
}
FILE* fopen64(const char* path, const char* mode) {
    wait(path);
    return original<FILE* (*)(const char*, const char*)>("fopen64")(path, mode);
}
DIR* opendir(const char* path) {
    wait(path);
    return original<DIR* (*)(const char*)>("opendir")(path);
}
ssize_t read(int file, void* bytes, size_t size) {
    static const auto readFile = original<ssize_t (*)(int, void*, size_t)>("read");
    char path[4096];
    const ssize_t length =
        readlink(("/proc/self/fd/" + std::to_string(file)).c_str(), path, sizeof path - 1);
    if (length > 0) {
        path[length] = '\0';
        wait(path);
    }
    return readFile(file, bytes, size);
}
}
