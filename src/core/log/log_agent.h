// `LogAgent`: one agent of the native log writer, from its creation until it is destroyed. The
// first one starts a fresh native manager, the last one takes it down. `VLog` holds the client's
// agents and lets one thread at a time near them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

class LogAgent {
public:
    LogAgent(const std::string& log_path, const std::string& category);
    ~LogAgent();
    LogAgent(const LogAgent&) = delete;
    LogAgent& operator=(const LogAgent&) = delete;

    void print(int level, std::string_view text);
    void print(int level, const std::string& category, std::string_view text);

private:
    static inline int m_cnt = 0;
    std::int64_t m_log_agent = 0;
};

}  // namespace client
