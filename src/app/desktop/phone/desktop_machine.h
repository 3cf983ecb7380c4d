// What a Linux desktop tells about itself, for the engine and for the host activity to answer with.
// What it doesn't tell is 0 or empty.
#pragma once

#include <cstdint>
#include <string>

namespace client {

// Fills in `engine::Device`, except for what the graphics device knows.
void describe_machine_to_engine();

int processor_cores();
std::int32_t processor_frequency();  // the highest, in kHz
std::int64_t free_memory();          // bytes

struct Network {
    bool connected = false;
    std::string hardware_address = {};
};
Network network();

int battery_level();  // in percent; a machine without a battery is always full
std::string machine_maker();
std::string system_version();

}  // namespace client
