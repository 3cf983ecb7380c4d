/*
 * Wraps the POSIX file calls so that failures become exceptions carrying errno and a path. Reading
 * goes through `Source`, which closes its descriptor when the last reader is gone. Writing goes
 * through `NewFile`: the constructor opens a file beside the target, `write` fills it, and then
 * either `put_in_place` or `leave_beside` ends the work. If neither is reached, the destructor
 * removes the file beside.
 */
#include "core/files/files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <system_error>
#include <utility>

#include "engine/application/disk.h"

namespace client {
namespace {

// Reads errno, so it has to come straight after the failed call, before another one can overwrite
// it.
[[noreturn]] void fail(const std::string& path) {
    throw std::system_error(errno, std::generic_category(), path);
}

int open_for(const std::string& path, int flags) {
    // `O_CLOEXEC` keeps the descriptor from programs that the process starts. The mode matters
    // only when `O_CREAT` makes the file, and the umask still narrows it.
    const int file = ::open(path.c_str(), flags | O_CLOEXEC, 0666);
    if (file < 0) fail(path);
    return file;
}

// An open file that is read from; shared, since a reader can be copied.
struct Source {
    explicit Source(const std::string& path) : path(path), file(open_for(path, O_RDONLY)) {}
    ~Source() { ::close(file); }
    Source(const Source&) = delete;
    Source& operator=(const Source&) = delete;

    std::size_t read(std::span<std::uint8_t> room) {
        ssize_t length;
        // A signal can interrupt the call before any byte has come; that is no failure, so it is
        // tried again.
        do {
            length = ::read(file, room.data(), room.size());
        } while (length < 0 && errno == EINTR);
        if (length < 0) fail(path);
        return static_cast<std::size_t>(length);
    }

    std::string path;
    int file;
};

}  // namespace

bool file_exists(const std::string& path) {
    struct stat info;
    // A folder counts as absent, and so does a path that can't be looked up.
    return ::stat(path.c_str(), &info) == 0 && !S_ISDIR(info.st_mode);
}

Bytes read_file(const std::string& path) {
    Source source(path);
    struct stat info;
    if (::fstat(source.file, &info) != 0) fail(path);
    // One byte more than expected, so that the end shows without growing.
    Bytes bytes(static_cast<std::size_t>(info.st_size) + 1);
    std::size_t length = 0;
    while (const std::size_t more = source.read(std::span(bytes).subspan(length))) {
        length += more;
        // The room must not become empty, because a read into none returns 0 and would pass for
        // the end. A file of 100 bytes gets 101: the second read finds one byte of room and
        // returns 0.
        if (length == bytes.size()) bytes.resize(2 * length);
    }
    bytes.resize(length);
    return bytes;
}

ByteSource open_file(const std::string& path) {
    return [source = std::make_shared<Source>(path)](std::span<std::uint8_t> room) {
        return source->read(room);
    };
}

void refuse_parent_segments(std::string_view path) {
    for (std::size_t start = 0; start <= path.size();) {
        // Without a further slash the segment ends with the path. "a/../b" is refused, while
        // "a..b" passes, since only a whole segment counts.
        const std::size_t end = std::min(path.find_first_of("/\\", start), path.size());
        if (path.substr(start, end - start) == "..") {
            throw std::system_error(EPERM, std::generic_category(), std::string(path));
        }
        start = end + 1;
    }
}

std::int64_t free_space(const std::string& folder) {
    std::error_code error;
    const std::filesystem::space_info space = std::filesystem::space(folder, error);
    if (error) throw std::system_error(error, folder);
    return static_cast<std::int64_t>(space.available);
}

std::string path_beside(const std::string& place, std::string_view ending) {
    // Without a slash, `rfind` gives npos, and adding 1 wraps it to 0: the whole path is the name.
    const std::size_t name = place.rfind('/') + 1;
    std::array<char, 24> text;
    std::snprintf(text.data(), text.size(), ".%016zx.",
                  std::hash<std::string_view>()(std::string_view(place).substr(name)));
    // The folder is kept, so "/a/b.txt" becomes "/a/", a dot, 16 hex digits and ".new". Being in
    // the same folder lets the file be renamed over its target.
    return place.substr(0, name).append(text.data()).append(ending);
}

NewFile::NewFile(std::string place, std::string_view ending)
    : place_(std::move(place)),
      beside_(path_beside(place_, ending)),
      file_(open_for(beside_, O_WRONLY | O_CREAT | O_TRUNC)) {}

// After `put_in_place` or `leave_beside`, `beside_` is empty and nothing is removed.
NewFile::~NewFile() {
    if (file_ >= 0) ::close(file_);
    if (!beside_.empty()) ::unlink(beside_.c_str());
}

void NewFile::write(std::span<const std::uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t length = ::write(file_, bytes.data(), bytes.size());
        if (length >= 0) {
            // A write may take only part of the bytes; the loop goes on with the rest.
            bytes = bytes.subspan(static_cast<std::size_t>(length));
        } else if (errno != EINTR) {
            fail(place_);
        }
    }
}

void NewFile::write(const ByteSource& content, std::span<std::uint8_t> room) {
    while (const std::size_t length = content(room)) write(room.first(length));
}

void NewFile::write(const ByteSource& content) {
    Bytes room(64 * 1024);
    write(content, room);
}

// The descriptor is set to -1 before the result is looked at, so the destructor doesn't close it a
// second time when this throws.
void NewFile::close() {
    // Some disks report only now that they were full.
    if (::close(std::exchange(file_, -1)) != 0) fail(place_);
}

void NewFile::put_in_place() {
    close();
    engine::put_in_place(beside_, place_);
    // Cleared only after success; if the step before throws, the destructor still removes the
    // file.
    beside_.clear();
}

std::string NewFile::leave_beside() {
    close();
    // With the path handed over, removing the file or moving it is up to the caller.
    return std::exchange(beside_, {});
}

}  // namespace client
