#pragma once
// Other people's programs and files, which judge ours. No shell is involved.

#include <string>
#include <vector>

/// Debian's own. The first "python3" on the PATH may be another, which sees none of its modules.
constexpr char kDebianPython[] = "/usr/bin/python3";

/// A program that runs beside the test and is killed, with its children, when this ends.
class Helper {
public:
    /// The program, looked for on the PATH, and its arguments.
    explicit Helper(const std::vector<std::string>& command);
    ~Helper();
    Helper(const Helper&) = delete;
    Helper& operator=(const Helper&) = delete;

    /// The next line of its output, without the line's end; empty when it has ended. A server says
    /// its port so, once it listens (Python: with flush=True).
    std::string readLine();
    /// Waits for its end. -1 when it could not start or was ended by a signal.
    int finish(std::string* output = nullptr);
    int id() const { return id_; }

private:
    int id_ = -1;
    int output_ = -1;
};

struct Ran {
    int exitCode;
    std::string output;
};
Ran runProgram(const std::vector<std::string>& command);
/// With Debian's Python: {script, argument ...} or {"-c", text}.
Ran runPython(std::vector<std::string> arguments);

/// The folder with the files ("usr/share/...") of a package that tests/unpacked-packages.txt names,
/// ending in "/". For tests with the label "full"; empty before tools/unpack_packages.sh has run.
std::string unpackedPackage(const std::string& name);
