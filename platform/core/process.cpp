#include "platform/core/process.h"

#include "platform/core/clock.h"
#include "platform/core/messages.h"

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <linux/close_range.h>
#include <memory>
#include <mutex>
#include <spawn.h>
#include <sstream>
#include <strings.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

extern char** environ;

namespace platform {

namespace {

constexpr char kIdleVariable[] = "QUILLON_IDLE_PIPE";

/// The line on which the starter of this program waits. Taken before main(), so that no child of
/// ours inherits it. A program between the two may have closed it and passed on its number alone.
int& idlePipe() {
    static int pipe = [] {
        const char* text = getenv(kIdleVariable);
        const int given = text ? atoi(text) : -1;
        unsetenv(kIdleVariable);
        struct stat info;
        const bool isOurs = given > 2 && fstat(given, &info) == 0 && S_ISSOCK(info.st_mode);
        if (isOurs)
            fcntl(given, F_SETFD, FD_CLOEXEC);
        return isOurs ? given : -1;
    }();
    return pipe;
}
[[maybe_unused]] const int takenEarly = idlePipe();

/// Programs that nobody holds any more, until they can be collected.
struct Orphans {
    std::mutex mutex;
    std::vector<int> ids;

    void add(int id) {
        const std::scoped_lock lock(mutex);
        ids.push_back(id);
        std::erase_if(ids, [](int each) { return waitpid(each, nullptr, WNOHANG) != 0; });
    }
};

Orphans& orphans() {
    static auto* everlasting = new Orphans;
    return *everlasting;
}

/// Readable when the program has ended.
int openProcess(int id) {
    return int(syscall(SYS_pidfd_open, id, 0));
}

std::vector<char*> pointersTo(std::vector<std::string>& texts) {
    std::vector<char*> result;
    for (std::string& text : texts)
        result.push_back(text.data());
    result.push_back(nullptr);
    return result;
}

/// `target` must not look like an option.
bool openWithDesktop(const std::string& target, Process& process) {
    const char* folders = getenv("PATH");
    std::istringstream list(folders ? folders : "/usr/bin");
    for (std::string folder; std::getline(list, folder, ':');) {
        const std::string opener = folder + "/xdg-open";
        if (folder.starts_with('/') && access(opener.c_str(), X_OK) == 0)
            return process.start(opener, {target}, {}, Lifetime::OnItsOwn);
    }
    return false;
}

} // namespace

Process::~Process() {
    forget();
}

Process::Process(Process&& other) noexcept {
    *this = std::move(other);
}

Process& Process::operator=(Process&& other) noexcept {
    if (this != &other) {
        forget();
        pid_ = std::exchange(other.pid_, -1);
        handle_ = std::exchange(other.handle_, -1);
        idlePipe_ = std::exchange(other.idlePipe_, -1);
        exitCode_ = std::exchange(other.exitCode_, -1);
    }
    return *this;
}

void Process::forget() {
    if (pid_ > 0 && exitCode() < 0)
        orphans().add(pid_);
    for (int* descriptor : {&handle_, &idlePipe_})
        if (*descriptor >= 0)
            close(std::exchange(*descriptor, -1));
    pid_ = exitCode_ = -1;
}

/// Unlike fork it copies nothing of a large program, which would hold up all its threads.
bool Process::start(const std::string& program, const std::vector<std::string>& arguments,
                    const std::string& folder, Lifetime lifetime) {
    forget();
    int idle[2];
    // No pipe: writing to one whose reader has gone would end the program.
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, idle) != 0)
        return false;

    std::vector<std::string> words = {program};
    words.insert(words.end(), arguments.begin(), arguments.end());
    std::vector<std::string> variables;
    for (char** each = environ; *each; ++each)
        variables.emplace_back(*each);
    variables.push_back(std::string(kIdleVariable) + '=' + std::to_string(idle[1]));
    const std::vector<char*> argv = pointersTo(words), envp = pointersTo(variables);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    close_range(3, ~0u, CLOSE_RANGE_CLOEXEC);                     // libraries leave theirs open
    posix_spawn_file_actions_adddup2(&actions, idle[1], idle[1]); // but for this one
    if (!folder.empty())
        posix_spawn_file_actions_addchdir_np(&actions, folder.c_str());

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_setsigmask(&attributes, &none);
    const int session = lifetime == Lifetime::OnItsOwn ? POSIX_SPAWN_SETSID : 0;
    posix_spawnattr_setflags(&attributes, short(POSIX_SPAWN_SETSIGMASK | session));

    const int error =
        posix_spawn(&pid_, program.c_str(), &actions, &attributes, argv.data(), envp.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    close(idle[1]);
    if (error != 0) {
        close(idle[0]);
        pid_ = -1;
        return false;
    }
    handle_ = openProcess(pid_);
    idlePipe_ = idle[0];
    return true;
}

bool Process::waitUntilIdle(int limitMs) {
    if (idlePipe_ < 0 || !waitServingSent(idlePipe_, limitMs))
        return false;
    char word = 0; // an end without a word is the end of the program
    const bool isIdle = read(idlePipe_, &word, 1) == 1;
    close(std::exchange(idlePipe_, -1));
    return isIdle;
}

bool Process::waitForEnd(int limitMs) {
    return pid_ > 0 && (exitCode() >= 0 || waitServingSent(handle_, limitMs));
}

int Process::exitCode() {
    int status;
    if (pid_ > 0 && exitCode_ < 0 && waitpid(pid_, &status, WNOHANG) == pid_)
        exitCode_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
    return exitCode_;
}

void Process::kill() {
    if (pid_ > 0 && exitCode() < 0)
        ::kill(pid_, SIGKILL);
}

uint32_t watchProcess(uint32_t processId, std::function<void()> ended) {
    const int handle = openProcess(int(processId));
    if (handle < 0)
        return 0;
    // The descriptor is shared with the closure, so that it closes with the watch.
    const std::shared_ptr<const int> shared(new int(handle), [](const int* each) {
        close(*each);
        delete each;
    });
    const auto number = std::make_shared<uint32_t>();
    *number =
        watchDescriptor(handle, Ready::Read, [shared, number, ended = std::move(ended)](uint32_t) {
            const auto call = ended;
            unwatchDescriptor(*number);
            call();
        });
    return *number;
}

std::string processName(uint32_t processId) {
    char path[4096];
    const std::string link = "/proc/" + std::to_string(processId) + "/exe";
    const ssize_t length = readlink(link.c_str(), path, sizeof path);
    const std::string program(path, length > 0 ? size_t(length) : 0);
    return program.substr(program.rfind('/') + 1);
}

void openDocument(const std::string& path, std::function<void()> failed) {
    // The opener may stay for as long as the program that it has started, and ends as that does.
    constexpr uint32_t kLongestSearchMs = 10'000;
    const auto opener = std::make_shared<Process>();
    if (access(path.c_str(), F_OK) != 0 ||
        !openWithDesktop(path.starts_with('/') ? path : "./" + path, *opener))
        return failed();
    watchProcess(opener->id(), [opener, failed, startedAt = GetTickCount()] {
        if (opener->exitCode() != 0 && GetTickCount() - startedAt < kLongestSearchMs)
            failed();
    });
}

bool openWebPage(const std::string& address) {
    const auto has = [&](std::string_view scheme) {
        return strncasecmp(address.c_str(), scheme.data(), scheme.size()) == 0;
    };
    Process opener;
    return (has("http://") || has("https://")) && openWithDesktop(address, opener);
}

void reportIdle() {
    if (idlePipe() < 0 || gettid() != getpid())
        return;
    [[maybe_unused]] const ssize_t n = send(idlePipe(), "i", 1, MSG_NOSIGNAL | MSG_DONTWAIT);
    close(std::exchange(idlePipe(), -1));
}

} // namespace platform
