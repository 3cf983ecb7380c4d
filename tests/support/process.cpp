/*
 * Starts a program with pipes for its input and output, reads what it prints and collects its
 * exit. The constructor keeps one end of each pipe; `line()` and `comes_to()` use the output up,
 * so a line that was passed over can't be found again. `end()` waits once and stores the result,
 * from which `runs()` and the destructor know that the process is already gone.
 */
#include "tests/support/process.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <system_error>

namespace {

void check(int error, const std::string& what) {
    if (error != 0) throw std::system_error(error, std::generic_category(), what);
}

// The pointers lead into `texts`, which must stay alive and unchanged until the program is
// started.
std::vector<char*> pointers(std::vector<std::string>& texts) {
    std::vector<char*> list;
    for (std::string& text : texts) list.push_back(text.data());
    return list;
}

// A program of a build for another processor is run as the test itself is, also behind a shell.
void run_through(const char* emulator, std::vector<std::string>& words) {
    const std::string build = Process::own_folder().parent_path();
    // {"sh", "<build>/game"} becomes {"sh", emulator, "<build>/game"}; without a word from the
    // build folder nothing changes.
    const auto program = std::ranges::find_if(
        words, [&](const std::string& word) { return word.starts_with(build); });
    if (program != words.end()) words.insert(program, emulator);
}

}  // namespace

Process::Process(std::vector<std::string> words, std::vector<std::string> settings) {
    if (const char* const emulator = std::getenv("EMULATOR")) run_through(emulator, words);
    std::vector<char*> arguments = pointers(words), environment = pointers(settings);
    arguments.push_back(nullptr);
    // The inherited settings come last, so that `getenv`, which takes the first match, finds the
    // test's own.
    for (char** setting = environ; *setting; ++setting) environment.push_back(*setting);
    environment.push_back(nullptr);

    int in[2], out[2];
    // The child keeps only the copies made by `dup2`, which lose this flag.
    check(pipe2(in, O_CLOEXEC) == 0 && pipe2(out, O_CLOEXEC) == 0 ? 0 : errno, "pipe");
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, in[0], STDIN_FILENO);
    posix_spawn_file_actions_adddup2(&actions, out[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, out[1], STDERR_FILENO);
    const int error =
        posix_spawnp(&id_, arguments[0], &actions, nullptr, arguments.data(), environment.data());
    posix_spawn_file_actions_destroy(&actions);
    close(in[0]);
    // While this end stayed open here, reading would never come to an end.
    close(out[1]);
    input_ = in[1];
    output_ = fdopen(out[0], "r");
    check(error, words[0]);
}

Process::~Process() {
    if (!result_) kill();
    end();
    fclose(output_);
    close(input_);
}

std::optional<std::string> Process::line() {
    std::string line;
    for (int c; (c = fgetc(output_)) != EOF;) {
        if (c == '\n') return line;
        line += static_cast<char>(c);
    }
    // A last line without a line break still counts.
    if (line.empty()) return {};
    return line;
}

bool Process::comes_to(std::string_view text) {
    while (const auto next = line()) {
        if (next->find(text) != next->npos) return true;
    }
    return false;
}

bool Process::runs() const {
    siginfo_t end{};
    // `WNOWAIT` leaves the exit status for `end()`; `si_pid` stays 0 while the program runs.
    return !result_ && waitid(P_PID, id_t(id_), &end, WEXITED | WNOHANG | WNOWAIT) == 0 &&
           end.si_pid == 0;
}

void Process::kill() { ::kill(id_, SIGKILL); }

int Process::end() {
    if (!result_) {
        int status = 0;
        waitpid(id_, &status, 0);
        // Exit code 3 gives 3, death by SIGKILL gives -9.
        result_ = WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
    }
    return *result_;
}

std::filesystem::path Process::own_folder() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path();
}
