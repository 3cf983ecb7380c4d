#include "core/settings/command_line_parser.h"

#include <stdexcept>

namespace client {

const engine::Reset CommandLineParser::reset_{m_command_map};

bool CommandLineParser::ParseCommandLine(std::string_view line) {
    constexpr std::string_view kDashes = "--";
    std::size_t start = line.find(kDashes);
    if (start == line.npos) return false;
    while (start != line.npos) {
        const std::size_t end = line.find(' ', start);
        const std::string_view token =
            line.substr(start + kDashes.size(), end - start - kDashes.size());
        const std::size_t equals = token.find('=');
        if (equals == token.npos) return false;
        const std::string key(token.substr(0, equals));
        if (!m_command_map.try_emplace(key, token.substr(equals + 1)).second) {
            throw std::invalid_argument("the switch is there already: " + key);
        }
        start = line.find(kDashes, end);
    }
    return true;
}

std::string CommandLineParser::GetValue(std::string_view key) {
    const auto found = m_command_map.find(key);
    return found == m_command_map.end() ? std::string() : found->second;
}

}  // namespace client
