// `spawn`: starts another program beside the client.
//
//     const int output = memfd_create("output", MFD_CLOEXEC);
//     if (const pid_t process = spawn({"uname", "-m"}, {.output = output})) ...
//
// No shell sees the words. The program has a session of its own, and none of the client's files and
// connections but its three standard ones, of which two may be replaced. Whoever starts it waits
// for it. Any thread.
#pragma once

#include <sys/types.h>

#include <string>
#include <vector>

namespace client {

struct SpawnFiles {
    static constexpr int kOwn = -1;  // the client's
    int output = kOwn, errors = kOwn;
};

// 0 when it can't be started; `errno` says why.
pid_t spawn(std::vector<std::string> words, SpawnFiles files = {});

}  // namespace client
