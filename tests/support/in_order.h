// Whether a log tells of some steps in their order, whatever stands between them.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

// The first of these texts that doesn't come behind the ones before it; empty when all do.
inline std::string first_missing(const std::vector<std::string>& lines,
                                 const std::vector<std::string>& wanted) {
    auto line = lines.begin();
    for (const std::string& text : wanted) {
        const auto has_it = [&text](const std::string& l) { return l.find(text) != l.npos; };
        line = std::find_if(line, lines.end(), has_it);
        if (line == lines.end()) return text;
    }
    return "";
}
