/*
 * Moves whole files as raw bytes, without changing line ends, and turns failures into exceptions
 * that name the path.
 */
#include "tools/files.h"

#include <cerrno>
#include <fstream>
#include <iterator>
#include <system_error>

namespace tools {
namespace {

// Takes the cause from `errno`, so it has to follow the failing call directly.
void check(bool good, const std::filesystem::path& path) {
    if (!good) throw std::system_error(errno, std::generic_category(), path.string());
}

}  // namespace

std::string read_file(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    check(file.is_open(), path);
    std::string bytes(std::filesystem::file_size(path), '\0');
    file.read(bytes.data(), std::ssize(bytes));
    // A file that got shorter after its size was taken ends the read early and fails here.
    check(!file.fail(), path);
    return bytes;
}

std::map<std::string, std::string> read_folder(const std::filesystem::path& folder) {
    std::map<std::string, std::string> files;
    std::filesystem::recursive_directory_iterator entry(folder);
    for (; entry != end(entry); ++entry) {
        if (entry->path().filename().string().starts_with('.')) {
            // Keeps the walk out of a hidden folder; for a hidden file it changes nothing.
            entry.disable_recursion_pending();
        } else if (entry->is_regular_file()) {
            // The map sorts by path, so the order in which the system lists a folder doesn't
            // matter.
            files[entry->path().lexically_relative(folder).generic_string()] =
                read_file(entry->path());
        }
    }
    return files;
}

void write_file(const std::filesystem::path& path, std::span<const std::uint8_t> bytes) {
    write_file(path, std::string_view(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
}

void write_file(const std::filesystem::path& path, std::string_view content) {
    std::ofstream file(path, std::ios::binary);
    file.write(content.data(), std::ssize(content));
    // Closing writes out what is still buffered, so a full disk is noticed by the check below.
    file.close();
    check(file.good(), path);
}

}  // namespace tools
