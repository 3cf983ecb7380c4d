// Reading and writing whole files, safe on any thread. Failures throw `std::system_error`, which
// names the file.
//
// A file is never written in its place: `NewFile` writes beside it and renames over it at the end,
// so that whoever reads the place finds the old content or the new, also after the process was
// killed or the power went in between. What that leaves behind is overwritten by the next attempt.
#pragma once

#include <string>
#include <string_view>

#include "core/data/bytes.h"

namespace client {

bool file_exists(const std::string& path);
Bytes read_file(const std::string& path);
ByteSource open_file(const std::string& path);

// Throws when a path from outside could lead out of its folder, through a ".." segment.
void refuse_parent_segments(std::string_view path);

// The bytes that the disk of a folder has left.
std::int64_t free_space(const std::string& folder);

// The path of what lies beside a file on its behalf, such as its half that has come so far. It is
// always the same for one file, but shows nothing of its name: folders are searched for parts of
// names.
std::string path_beside(const std::string& place, std::string_view ending);

class NewFile {
public:
    explicit NewFile(std::string place, std::string_view ending = "new");
    ~NewFile();  // without `put_in_place`, nothing has changed
    NewFile(const NewFile&) = delete;
    NewFile& operator=(const NewFile&) = delete;

    void write(std::span<const std::uint8_t> bytes);
    // The whole content, passed through `room`.
    void write(const ByteSource& content, std::span<std::uint8_t> room);
    void write(const ByteSource& content);

    void put_in_place();  // waits for the disk
    // Instead, for whoever puts many in place together: closes it, and tells where it stays.
    std::string leave_beside();

private:
    std::string place_;
    std::string beside_;
    int file_;

    void close();
};

}  // namespace client
