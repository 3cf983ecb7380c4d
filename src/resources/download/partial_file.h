// `PartialFile`: a large file on its way into its place, which may take several runs of the client.
//
//     PartialFile partial(place, version);          // goes on with what there is of this version
//     ... add the rest to `partial.path()` ...
//     partial.move_to(whole);                       // or cut_to(0)
//
// It grows beside its place, and a small file with the version that it is of lies beside it too. An
// earlier client let the file grow in its place, with the version in "<name>.version": such a half
// is moved here. Failures throw `std::system_error`.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace client {

class PartialFile {
public:
    // Of the two files, for `path_beside`.
    static constexpr std::string_view kEnding = "part", kVersionEnding = "version";

    PartialFile(std::string place, int version);

    const std::string& path() const { return path_; }
    std::int64_t size() const;

    void cut_to(std::int64_t size);
    void move_to(const std::string& path);

private:
    const std::string place_;
    const std::string path_;
    const std::string version_path_;

    void take_over(const std::string& version);
};

}  // namespace client
