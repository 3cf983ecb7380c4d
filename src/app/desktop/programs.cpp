#include "app/desktop/programs.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>

#include "app/desktop/seat.h"
#include "core/log/vlog.h"
#include "platform/host_activity.h"

namespace client {
namespace {

constexpr int kNoFile = -1;

// In a session of its own, and with none of the game's files and connections. 0 when it can't be.
pid_t spawn(std::vector<std::string>& words, int output) {
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    if (output != kNoFile) posix_spawn_file_actions_adddup2(&files, output, STDOUT_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);

    pid_t process = 0;
    const int error =
        posix_spawnp(&process, arguments[0], &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error ? 0 : process;
}

std::string read_and_close(int file) {
    std::string text(8192, '\0');
    text.resize(std::max<ssize_t>(pread(file, text.data(), text.size(), 0), 0));
    close(file);
    return text;
}

}  // namespace

Programs::~Programs() {
    for (const Running& program : running_) {
        if (!program.ended) continue;
        kill(-program.process, SIGKILL);
        waitpid(program.process, nullptr, 0);
        close(program.output);
    }
}

bool Programs::start(std::vector<std::string> words, Ended ended) {
    if (!Seat::current) {
        VLog::LogWarning("{0} isn't started without a window", words[0]);
        return false;
    }
    const int output = ended ? memfd_create("output", MFD_CLOEXEC) : kNoFile;
    const pid_t process = spawn(words, output);
    if (!process) {
        if (ended) close(output);
        VLog::LogWarning("the desktop has no program {0}", words[0]);
        return false;
    }
    running_.push_back({words[0], process, output, std::move(ended)});
    return true;
}

bool Programs::runs(std::string_view name) const {
    return std::ranges::find(running_, name, &Running::name) != running_.end();
}

void Programs::step() {
    running_.remove_if([](const Running& program) {
        if (waitpid(program.process, nullptr, WNOHANG) == 0) return false;
        if (program.ended) program.ended(read_and_close(program.output));
        return true;
    });
}

void open_address(const std::string& url) {
    if (url.find("://") == url.npos || !std::isalpha(static_cast<unsigned char>(url[0]))) {
        throw HostError("this is no address");
    }
    Programs::Instance().start({"xdg-open", url});
}

}  // namespace client
