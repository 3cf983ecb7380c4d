/*
 * Opens an archive with libzip and lists its entries once, in the constructor. `open` then turns
 * one entry into a reader that unpacks as it is called. The archive handle is shared between the
 * object and its readers, so a reader stays usable after the `ZipArchive` is gone.
 */
#include "core/files/zip_archive.h"

#include <zip.h>

#include <stdexcept>

namespace client {
namespace {

[[noreturn]] void fail(zip_error_t* error) { throw std::runtime_error(zip_error_strerror(error)); }

std::shared_ptr<zip> opened(const std::string& path) {
    int code = 0;
    if (zip_t* const archive = zip_open(path.c_str(), ZIP_RDONLY, &code)) {
        // The archive is only read, so letting go of it discards the handle instead of closing it,
        // which is what would write changes.
        return {archive, zip_discard};
    }
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    // Copied before `zip_error_fini`, which may free the text.
    const std::string message = zip_error_strerror(&error);
    zip_error_fini(&error);
    throw std::runtime_error(message);
}

}  // namespace

ZipArchive::ZipArchive(const std::string& path) : archive_(opened(path)) {
    const auto count = static_cast<std::uint64_t>(zip_get_num_entries(archive_.get(), 0));
    entries_.reserve(count);
    for (std::uint64_t i = 0; i < count; ++i) {
        zip_stat_t info;
        if (zip_stat_index(archive_.get(), i, 0, &info) != 0) fail(zip_get_error(archive_.get()));
        // The index is kept because `open` finds the entry by it; two entries may have the same
        // name.
        entries_.push_back({info.name, i, info.size, info.comp_size});
    }
}

ByteSource ZipArchive::open(const Entry& entry) const {
    // The archive must be there until its last entry is closed.
    const std::shared_ptr<zip_file_t> file(zip_fopen_index(archive_.get(), entry.index, 0),
                                           [archive = archive_](zip_file_t* open) {
                                               if (open) zip_fclose(open);
                                           });
    if (!file) fail(zip_get_error(archive_.get()));
    return [file, left = entry.size](std::span<std::uint8_t> room) mutable {
        const zip_int64_t read = zip_fread(file.get(), room.data(), room.size());
        if (read < 0) fail(zip_file_get_error(file.get()));
        const auto length = static_cast<std::size_t>(read);
        // `left` counts down over the calls: with a size of 10, a read of 8 leaves 2, and a
        // further read of 4 throws.
        if (length > left) throw std::runtime_error("an entry is longer than the archive says");
        left -= length;
        return length;
    };
}

}  // namespace client
