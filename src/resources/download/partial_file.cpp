/*
 * Keeps an unfinished file and a note of its version in step on the disk, so that a later run
 * knows whether it can go on with it.
 */
#include "resources/download/partial_file.h"

#include <filesystem>

#include "core/files/files.h"

namespace client {
namespace {

bool holds(const std::string& path, const std::string& text) {
    return file_exists(path) && as_text(read_file(path)) == text;
}

}  // namespace

// At every step the version file tells the truth about the half beside it, or there is no half.
PartialFile::PartialFile(std::string place, int version)
    : place_(std::move(place)),
      path_(path_beside(place_, kEnding)),
      version_path_(path_beside(place_, kVersionEnding)) {
    const std::string text = std::to_string(version);
    // The old half goes first: if the client ends between these steps, a version is left without a
    // half, but no half under a wrong version.
    if (!holds(version_path_, text)) {
        std::filesystem::remove(path_);
        NewFile file(version_path_);
        file.write(as_bytes(text));
        file.put_in_place();
    }
    take_over(text);
}

// A file in its place counts as a half only if the earlier version file is there and matches. That
// one is removed last, so if the client ends after the rename, the next run finds the half moved
// and only clears up.
void PartialFile::take_over(const std::string& version) {
    const std::string earlier = place_ + ".version";
    if (!file_exists(path_) && file_exists(place_) && holds(earlier, version)) {
        std::filesystem::rename(place_, path_);
    }
    std::filesystem::remove(earlier);
}

std::int64_t PartialFile::size() const {
    std::error_code absent;
    const std::uintmax_t size = std::filesystem::file_size(path_, absent);
    return absent ? 0 : static_cast<std::int64_t>(size);
}

void PartialFile::cut_to(std::int64_t size) {
    std::filesystem::resize_file(path_, static_cast<std::uintmax_t>(size));
}

// The version file goes second, so that the half isn't without it at any time.
void PartialFile::move_to(const std::string& path) {
    std::filesystem::rename(path_, path);
    std::filesystem::remove(version_path_);
}

}  // namespace client
