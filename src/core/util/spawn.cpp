#include "core/util/spawn.h"

#include <spawn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

#include "core/files/files.h"

namespace client {

ProgramOutput::ProgramOutput() : file_(memfd_create("output", MFD_CLOEXEC)) {
    if (file_ < 0) throw std::system_error(errno, std::generic_category());
}

ProgramOutput::~ProgramOutput() {
    if (file_ >= 0) close(file_);
}

std::string ProgramOutput::text() const {
    return std::string(as_text(read_file("/proc/self/fd/" + std::to_string(file_))));
}

pid_t spawn(std::vector<std::string> words, SpawnFiles files) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    if (files.output != SpawnFiles::kOwn) {
        posix_spawn_file_actions_adddup2(&actions, files.output, STDOUT_FILENO);
    }
    if (files.errors != SpawnFiles::kOwn) {
        posix_spawn_file_actions_adddup2(&actions, files.errors, STDERR_FILENO);
    }
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

    pid_t process = 0;
    const int error =
        posix_spawnp(&process, arguments[0], &actions, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&actions);
    errno = error;
    return error ? 0 : process;
}

}  // namespace client
