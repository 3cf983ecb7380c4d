// Switches of the command line, each written as two dashes, key, equals sign and value:
//
//     CommandLineParser::ParseCommandLine("game --a=1 --b=x=y");
//     CommandLineParser::GetValue("b")                               "x=y"
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "engine/reset.h"

namespace client {

class CommandLineParser {
public:
    // Stores the switches in order. False when there is none, or at the first without "=". Throws
    // `std::invalid_argument` at a key that is there already. What came before stays stored.
    static bool ParseCommandLine(std::string_view line);

    // The stored value; empty for an unknown key.
    static std::string GetValue(std::string_view key);

private:
    static inline std::map<std::string, std::string, std::less<>> m_command_map;
    static const engine::Reset reset_;
};

}  // namespace client
