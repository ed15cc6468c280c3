#pragma once
// Other programs: start them, wait until they are ready, learn of their end.

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace platform {

enum class Lifetime {
    WithTerminal, ///< Ctrl+C for its starter, or the end of that one's terminal, reaches it too
    OnItsOwn,
};

/// A program that was started here. Letting go of it does not end it.
class Process {
public:
    Process() = default;
    ~Process();
    Process(Process&& other) noexcept;
    Process& operator=(Process&& other) noexcept;

    /// `program` is a path; arguments are handed over one by one, no shell is involved. The child
    /// inherits no descriptor but the standard ones. `folder`: where it starts, empty for here.
    bool start(const std::string& program, const std::vector<std::string>& arguments = {},
               const std::string& folder = {}, Lifetime lifetime = Lifetime::WithTerminal);
    uint32_t id() const { return uint32_t(pid_); }

    /// Until its first thread waits for a message with nothing left to do. False when it ended
    /// before, or at the limit. Serves meanwhile what is sent to this thread.
    bool waitUntilIdle(int limitMs);
    /// Until it has ended; false at the limit. Serves meanwhile what is sent to this thread.
    bool waitForEnd(int limitMs = -1);
    /// 0 to 255; 128 + signal when it was ended by one; -1 while it runs.
    int exitCode();
    void kill();

private:
    void forget();

    int pid_ = -1;
    int handle_ = -1;   ///< becomes readable when the program has ended
    int idlePipe_ = -1; ///< closed by the program when it is idle first
    int exitCode_ = -1;
};

/// Calls once, from this thread's loop, when the program with that id has ended (also a foreign
/// one, also at once). Returns a number for `unwatchDescriptor`, 0 when it does not run.
uint32_t watchProcess(uint32_t processId, std::function<void()> ended);
/// File name of the program, empty when it does not run.
std::string processName(uint32_t processId);

/// Hands a file (a native path) to the desktop's program for its kind and does not wait for that.
/// `failed` is called at once when the file or the desktop's opener (xdg-open) is missing, and from
/// this thread's loop when the opener finds no program.
void openDocument(const std::string& path, std::function<void()> failed);
/// The same for a page; false when no opener was started. Only http and https, as the address may
/// come from a feed or a playlist.
bool openWebPage(const std::string& address);

/// Called by the message loop when the main thread has nothing left to do.
void reportIdle();

} // namespace platform
