// `spawn`: starts another program beside the client.
//
//     const ProgramOutput output;
//     if (const pid_t process = spawn({"uname", "-m"}, {.output = output.file()})) ...
//     ... when it has ended: output.text()
//
// No shell sees the words. The program has a session of its own, and none of the client's files and
// connections but its three standard ones, of which two may be replaced. Whoever starts it waits
// for it. Any thread.
#pragma once

#include <sys/types.h>

#include <string>
#include <utility>
#include <vector>

namespace client {

// A file in memory: it takes all that a program writes, however much, while nobody reads. Throws
// `std::system_error` where the system has none to give.
class ProgramOutput {
public:
    ProgramOutput();
    ProgramOutput(ProgramOutput&& other) noexcept : file_(std::exchange(other.file_, -1)) {}
    ~ProgramOutput();

    int file() const { return file_; }
    std::string text() const;

private:
    int file_;
};

struct SpawnFiles {
    static constexpr int kOwn = -1;  // the client's
    int output = kOwn, errors = kOwn;
};

// 0 when it can't be started; `errno` says why.
pid_t spawn(std::vector<std::string> words, SpawnFiles files = {});

}  // namespace client
