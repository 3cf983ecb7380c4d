/*
 * Starts child processes and collects what they write in files that exist only in memory. An entry
 * in `running_` owns its file from `start` until `step` finds the process ended, or until the
 * destructor kills it. Programs without a callback have no such file and outlive the game.
 */
#include "app/desktop/programs.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>

#include "app/desktop/seat.h"
#include "core/log/vlog.h"
#include "core/util/spawn.h"
#include "platform/host_activity.h"

namespace client {
namespace {

std::string read_and_close(int file) {
    std::string text(8192, '\0');
    // The read starts at 0 explicitly, because the child's writing has moved the offset that both
    // share. No more than 8192 bytes are kept, and a failed read, -1, gives an empty text.
    text.resize(std::max<ssize_t>(pread(file, text.data(), text.size(), 0), 0));
    close(file);
    return text;
}

}  // namespace

Programs::~Programs() {
    for (const Running& program : running_) {
        if (!program.ended) continue;
        // The kill comes first, or the wait would last as long as the program does.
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
    // Unlike a pipe, a file in memory never fills up and blocks the child while nobody reads. The
    // flag keeps the descriptor from being inherited by other programs that are started later.
    const int output = ended ? memfd_create("output", MFD_CLOEXEC) : SpawnFiles::kOwn;
    const pid_t process = spawn(words, {.output = output});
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
