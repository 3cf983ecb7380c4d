// A text file that grows line by line. Each line goes to the system as one write at the file's end,
// so it is there when the call returns, and several writers, even of other processes, may share one
// file without mixing their lines. One `LineFile` belongs to one thread at a time.
#pragma once

#include <string>
#include <string_view>

namespace native {

class LineFile {
public:
    LineFile() = default;
    // Opens or creates the file; `is_open` tells whether that went well.
    explicit LineFile(const std::string& path);
    LineFile(LineFile&& other) noexcept;
    LineFile& operator=(LineFile&& other) noexcept;
    ~LineFile();

    bool is_open() const { return file_ >= 0; }

    // Writes the prefix, the text and a line break. False when the system took less than that.
    bool write(std::string_view prefix, std::string_view text);

private:
    int file_ = -1;
    std::string line_;
};

}  // namespace native
