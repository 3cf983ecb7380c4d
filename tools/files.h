// Whole files in and out. All throw `std::system_error` when a file can't be read or written.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <string_view>

namespace tools {

std::string read_file(const std::filesystem::path& path);

// Every file below a folder, by its path from there, with slashes. Hidden ones, which file managers
// and editors leave there, aren't the author's.
std::map<std::string, std::string> read_folder(const std::filesystem::path& folder);

void write_file(const std::filesystem::path& path, std::span<const std::uint8_t> bytes);
void write_file(const std::filesystem::path& path, std::string_view content);

}  // namespace tools
