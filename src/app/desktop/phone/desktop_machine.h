// What a Linux desktop tells about itself, for the engine and for the host activity to answer with.
// What it doesn't tell is 0 or empty.
#pragma once

#include <cstdint>
#include <string>

#include "engine/application/device.h"

namespace client {

// This machine with its graphics device, to be `engine::Device::current()`.
engine::Device device_here(engine::GraphicsFeatures graphics);

int processor_cores();
std::int32_t processor_frequency();  // the highest, in kHz
std::int64_t free_memory();          // bytes

// What leads beyond this machine, as the system has it at this moment: an interface that is up, has
// an address, and isn't the loopback. A cable that is pulled out or a Wi-Fi that is lost ends it.
struct Network {
    bool connected = false;
    std::string hardware_address = {};
};
Network network();

int battery_level();  // in percent; a machine without a battery is always full
std::string machine_maker();
std::string system_version();

}  // namespace client
