#include "engine/application/disk.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <map>
#include <string_view>
#include <vector>

#include "engine/application/application.h"

namespace engine {
namespace {

// From so many on, one wait for the whole disk is shorter than one for each. That also waits for
// what other programs have written, which is why it isn't the only way.
constexpr std::size_t kMany = 12;

std::error_code last_error() { return {errno, std::generic_category()}; }

std::error_code with_open(const std::string& path, int (*use)(int file)) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return last_error();
    // Some file systems can't sync folders, and say so with EINVAL.
    const std::error_code error =
        use(file) == 0 || errno == EINVAL ? std::error_code() : last_error();
    ::close(file);
    return error;
}

// Files and folders that are to reach the disk, each with those that depend on it.
using Paths = std::map<std::string, std::vector<Placing*>>;

void sync(const Paths& paths) {
    // Where the whole disk fails, each tells whether it was the one.
    if (paths.size() >= kMany && !with_open(paths.begin()->first, ::syncfs)) return;
    for (const auto& [path, files] : paths) {
        if (const std::error_code error = with_open(path, ::fsync)) {
            for (Placing* file : files) file->error = error;
        }
    }
}

std::string folder_of(const std::string& path) {
    const std::size_t slash = path.rfind('/');
    return slash == path.npos ? "." : path.substr(0, slash + (slash == 0));
}

void add_folders(Placing& file, Paths& folders) {
    const std::string& home = Application::folders.persistent;
    for (std::string folder = folder_of(file.place);; folder = folder_of(folder)) {
        folders[folder].push_back(&file);
        if (home.size() <= 1 || !folder.starts_with(home + "/")) return;
    }
}

}  // namespace

void put_in_place(std::span<Placing> files) {
    Paths contents, folders;
    for (Placing& file : files) contents[file.beside].push_back(&file);
    sync(contents);
    for (Placing& file : files) {
        if (!file.error && std::rename(file.beside.c_str(), file.place.c_str()) != 0) {
            file.error = last_error();
        }
        if (!file.error) add_folders(file, folders);
    }
    sync(folders);
}

void put_in_place(const std::string& beside, const std::string& place) {
    Placing file{beside, place};
    put_in_place({&file, 1});
    if (file.error) throw std::system_error(file.error, place);
}

bool take_away(std::span<const std::string> files) {
    Paths folders;
    bool all = true;
    for (const std::string& file : files) {
        if (std::remove(file.c_str()) == 0) {
            folders[folder_of(file)];
        } else {
            all &= errno == ENOENT || errno == ENOTDIR;
        }
    }
    sync(folders);
    return all;
}

void begin_writing_out(const std::string& path) {
    with_open(path, [](int file) { return ::sync_file_range(file, 0, 0, SYNC_FILE_RANGE_WRITE); });
}

}  // namespace engine
