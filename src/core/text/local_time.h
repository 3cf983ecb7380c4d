// A moment as the player's clock shows it, in any form that `strftime` knows:
//
//     local_time("%Y-%m-%d")      2024-05-31
#pragma once

#include <ctime>
#include <string>

namespace client {

std::string local_time(const char* pattern, std::time_t time = std::time(nullptr));

// The usual form of date and time, for names of files: 05_31_2024_18_30_00.
inline std::string local_time_for_names(std::time_t time = std::time(nullptr)) {
    return local_time("%m_%d_%Y_%H_%M_%S", time);
}

}  // namespace client
