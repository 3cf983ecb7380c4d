/*
 * Counts the living agents, so that the native manager is destroyed before the first is made and
 * after the last has stopped. The count is a plain int: callers must take turns.
 */
#include "core/log/log_agent.h"

#include "native/log_manager.h"

namespace client {

LogAgent::LogAgent(const std::string& log_path, const std::string& category) {
    if (m_cnt == 0) native::LogManager_Destroy();
    m_log_agent = native::LogManager_NewLogAgent();
    native::LogManager_Init(m_log_agent);
    native::LogManager_SetCatagory(m_log_agent, category.c_str(), log_path.c_str(), 1, 0);
    ++m_cnt;
}

LogAgent::~LogAgent() {
    native::LogManager_Stop(m_log_agent);
    if (--m_cnt <= 0) native::LogManager_Destroy();
}

void LogAgent::print(int level, std::string_view text) {
    // The length goes along because a view needn't end in a zero byte.
    native::LogManager_print2(m_log_agent, level, text.data(), static_cast<int>(text.size()));
}

void LogAgent::print(int level, const std::string& category, std::string_view text) {
    native::LogManager_print3(m_log_agent, level, category.c_str(),
                              reinterpret_cast<const std::uint8_t*>(text.data()),
                              static_cast<int>(text.size()));
}

}  // namespace client
