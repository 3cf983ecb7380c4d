#include "diag/records/command_line_tool.h"

#include <sys/wait.h>

#include <cerrno>
#include <system_error>
#include <utility>
#include <vector>

#include "core/files/files.h"
#include "core/text/text.h"
#include "core/util/spawn.h"

namespace client {
namespace {

CommandLineTool::CommandResult failure(std::string message) {
    return {"CommandLineTool", std::move(message)};
}

std::vector<std::string> words_of(std::string_view arguments) {
    std::vector<std::string> words;
    bool quoted = false, within = false;
    for (const char c : arguments) {
        if (c == '"') quoted = !quoted;
        if (c == ' ' && !quoted) {
            within = false;
            continue;
        }
        if (!std::exchange(within, true)) words.emplace_back();
        if (c != '"') words.back() += c;
    }
    return words;
}

}  // namespace

CommandLineTool::CommandResult CommandLineTool::Command(std::string_view cmd) {
    const std::size_t blank = cmd.find(' ');
    if (blank == cmd.npos) return failure("the command has no arguments");
    return Command(cmd.substr(0, blank), cmd.substr(blank + 1));
}

CommandLineTool::CommandResult CommandLineTool::Command(std::string_view cmd,
                                                        std::string_view arguments) {
    std::vector<std::string> words = words_of(arguments);
    words.emplace(words.begin(), cmd);
    try {
        const ProgramOutput output, errors;
        const pid_t process = spawn(words, {output.file(), errors.file()});
        if (!process) throw std::system_error(errno, std::generic_category(), words[0]);
        while (waitpid(process, nullptr, 0) < 0 && errno == EINTR) continue;
        return {output.text(), errors.text()};
    } catch (const std::system_error& error) {
        return failure(error.what());
    }
}

std::optional<std::string> CommandLineTool::GetEngineParameter(std::string_view parameterName) {
    const std::string name = in_lower_case(parameterName);
    const Bytes line = read_file("/proc/self/cmdline");  // each argument ends with a zero
    std::string_view rest = as_text(line);
    while (!rest.empty()) {
        const std::string_view argument = rest.substr(0, rest.find('\0'));
        if (in_lower_case(argument).starts_with(name)) {
            return std::string(argument.substr(name.size()));
        }
        rest.remove_prefix(std::min(argument.size() + 1, rest.size()));
    }
    return std::nullopt;
}

}  // namespace client
