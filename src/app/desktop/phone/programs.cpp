/*
 * Runs other programs as child processes and remembers each until it has ended. `start` adds an
 * entry, `step` polls the entries without waiting, hands what was written to the callback and
 * drops the entry. The callback also decides a program's fate at the end: the destructor kills
 * those that have one and leaves the rest running.
 */
#include "app/desktop/phone/programs.h"

#include <signal.h>
#include <sys/wait.h>

#include <algorithm>
#include <cctype>

#include "app/desktop/seat.h"
#include "core/log/vlog.h"
#include "platform/host_activity.h"
#include "resources/update/ui_load_panel.h"

namespace client {
namespace {

// Who looks at the window has just asked for what the program does.
void lack(const std::string& program) {
    VLog::LogWarning("the desktop has no program {0}", program);
    // The box below waits for an answer, so a player who is elsewhere gets only the log line.
    if (!Seat::current->focused()) return;
    const std::string told =
        UILoadPanel::text("no_program", "This needs a program that isn't installed:");
    Seat::current->agrees({told + " " + program, UILoadPanel::text("confirm", "OK"), ""});
}

}  // namespace

Programs::~Programs() {
    for (const Running& program : running_) {
        if (!program.ended) continue;
        // The minus addresses the whole process group, so helpers the program has started end too.
        // This relies on the child leading its own group.
        kill(-program.process, SIGKILL);
        waitpid(program.process, nullptr, 0);
    }
}

bool Programs::start(std::vector<std::string> words, Ended ended) {
    if (!Seat::current) {
        VLog::LogWarning("{0} isn't started without a window", words[0]);
        return false;
    }
    std::optional<ProgramOutput> output;
    if (ended) output.emplace();
    const pid_t process = spawn(words, {.output = output ? output->file() : SpawnFiles::kOwn});
    if (!process) {
        lack(words[0]);
        return false;
    }
    running_.push_back({words[0], process, std::move(output), std::move(ended)});
    return true;
}

bool Programs::runs(std::string_view name) const {
    return std::ranges::find(running_, name, &Running::name) != running_.end();
}

void Programs::step() {
    running_.remove_if([](const Running& program) {
        // 0 means that it still runs. Its id and the error -1 both count as ended, so no entry
        // stays for good.
        if (waitpid(program.process, nullptr, WNOHANG) == 0) return false;
        if (program.ended) program.ended(program.output->text());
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
