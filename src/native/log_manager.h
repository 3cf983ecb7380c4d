// The native log writer: agents that each append lines to a file. Several agents may name the same
// file. Any thread.
//
//     const std::int64_t agent = LogManager_NewLogAgent();
//     LogManager_SetCatagory(agent, "Engine", "/data/log.log", 1, 0);
//     LogManager_print2(agent, 4, "ready", 0);      // [12:34:56 Engine 4] ready
//
// Every line is in the file when its call returns, and a file that exists is continued; both
// whatever the flags of `LogManager_SetCatagory` say. Results are 0, or -1 when the agent is
// unknown or has no file, or the file can't be opened or written.
#pragma once

#include <cstdint>

namespace native {

std::int64_t LogManager_NewLogAgent();
int LogManager_Init(std::int64_t agent);
int LogManager_SetCatagory(std::int64_t agent, const char* category, const char* output_file,
                           int syn, int old_file_save);

// A length of 0 means that the text ends with a zero byte.
int LogManager_print2(std::int64_t agent, int level, const char* text, int length);
// Under a category of its own instead of the agent's.
int LogManager_print3(std::int64_t agent, int level, const char* category, const std::uint8_t* text,
                      int length);
int LogManager_printf2(std::int64_t agent, int level, const std::uint8_t* text, int length);

// Ends one agent; `LogManager_Destroy` ends them all.
int LogManager_Stop(std::int64_t agent);
int LogManager_Destroy();

}  // namespace native
