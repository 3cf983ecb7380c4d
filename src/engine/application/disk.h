// Putting files into their places so that no power cut can damage them.
//
//     ... write `beside` ...
//     put_in_place(beside, place);
//
// The content reaches the disk before it gets its name: whenever the power goes, the place holds
// the old file or the whole new one. When the call returns the name is on the disk too, with the
// folders that lead to it from the persistent one. Only then may anything else say that the file is
// there.
//
// Waiting for the disk takes milliseconds, and hardly longer for many files than for a few: so
// whoever has many hands them over together, and not on the main thread. Any thread.
#pragma once

#include <span>
#include <string>
#include <system_error>

namespace engine {

struct Placing {
    std::string beside;  // may be the place itself, where nobody knows whether that is on the disk
    std::string place;
    std::error_code error = {};
};

// Each file succeeds or fails for itself. All are on one disk. One that comes with an error stays
// where it is.
void put_in_place(std::span<Placing> files);

// Throws `std::system_error`, which names the place.
void put_in_place(const std::string& beside, const std::string& place);

// Removes the files. When the call returns no power cut can bring them back. Those that aren't
// there are no error; false when one stayed.
bool take_away(std::span<const std::string> files);

// Has the disk begin with a large file that still grows, so that little is left to wait for.
void begin_writing_out(const std::string& path);

}  // namespace engine
