// Whole files in and out. Both throw `std::system_error` when the file can't be read or written.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>

namespace tools {

std::string read_file(const std::filesystem::path& path);
void write_file(const std::filesystem::path& path, std::span<const std::uint8_t> bytes);

}  // namespace tools
