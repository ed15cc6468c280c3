#include "tests/support/programs.h"

#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

Helper::Helper(const std::vector<std::string>& command) {
    std::vector<char*> words;
    for (const std::string& word : command)
        words.push_back(const_cast<char*>(word.c_str()));
    words.push_back(nullptr);
    int ends[2];
    if (pipe2(ends, O_CLOEXEC) != 0)
        return;
    id_ = fork();
    if (id_ == 0) {
        setpgid(0, 0);
        prctl(PR_SET_PDEATHSIG, SIGKILL); // also when the test crashes
        dup2(ends[1], STDOUT_FILENO);
        execvp(words[0], words.data());
        raise(SIGKILL);
    }
    if (id_ > 0)
        setpgid(id_, id_); // whoever is first
    close(ends[1]);
    output_ = ends[0];
}

Helper::~Helper() {
    if (id_ > 0) {
        kill(-id_, SIGKILL);
        waitpid(id_, nullptr, 0);
    }
    close(output_);
}

std::string Helper::readLine() {
    std::string line;
    for (char letter; read(output_, &letter, 1) == 1 && letter != '\n';)
        line += letter;
    return line;
}

int Helper::finish(std::string* output) {
    char piece[4096];
    for (ssize_t count; (count = read(output_, piece, sizeof piece)) > 0;)
        if (output)
            output->append(piece, size_t(count));
    int status = 0;
    const bool hasEnded = id_ > 0 && waitpid(id_, &status, 0) == id_;
    id_ = -1;
    return hasEnded && WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

Ran runProgram(const std::vector<std::string>& command) {
    Ran ran;
    ran.exitCode = Helper(command).finish(&ran.output);
    return ran;
}

Ran runPython(std::vector<std::string> arguments) {
    arguments.insert(arguments.begin(), {kDebianPython, "-B"});
    return runProgram(arguments);
}

std::string unpackedPackage(const std::string& name) {
    const std::string folder = UNPACKED_PACKAGES "/" + name + "/";
    return std::filesystem::is_directory(folder) ? folder : "";
}
