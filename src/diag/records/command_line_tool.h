// `CommandLineTool`: other programs and this one's own command line, for the editor's tools.
//
//     const auto result = CommandLineTool::Command("git", "log -1 \"--format=%h %s\"");
//     if (result.Error.empty()) use(result.Output);
//
// `Command` waits for the program's end. No shell sees it: blanks outside double quotes part the
// arguments. Any thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace client {

struct CommandLineTool {
    // What the program wrote. For one that didn't start: who says so, and why.
    struct CommandResult {
        std::string Output, Error;
    };

    // The program up to the first blank, then its arguments. Without a blank it fails.
    static CommandResult Command(std::string_view cmd);
    static CommandResult Command(std::string_view cmd, std::string_view arguments);

    // The rest of the first of this process's arguments that begins with the name, in letters of
    // either case.
    static std::optional<std::string> GetEngineParameter(std::string_view parameterName);
};

}  // namespace client
