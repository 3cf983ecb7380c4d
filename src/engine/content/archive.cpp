/*
 * Turns the bytes of a zip archive into files held in memory, with libzip for the container and
 * zlib for later unpacking. The reader walks the entries once and weighs the sizes each one claims
 * before it makes room for the content, then unpacks it with its checksum compared. Files that
 * deflate to less than half also keep their deflated bytes, which `PackedFile::unpack` can inflate
 * again without the archive. Failures leave as exceptions, and the smart pointers close the
 * handles on the way out.
 */
#include "engine/content/archive.h"

#include <zip.h>
#define ZLIB_CONST
#include <zlib.h>

#include <memory>

#include "engine/object/field_type.h"

namespace engine {
namespace {

// Deflate can't do better than this; a file that claims more is no honest one.
constexpr std::uint64_t kBestRatio = 1032;

// All files together are in memory at once. A few honest megabytes can hold more than any device.
constexpr std::uint64_t kMostBytes = 512 << 20;

// The reason is copied first, because `zip_error_fini` may free the text that `zip_error_strerror`
// points to.
[[noreturn]] void fail(zip_error_t& error) {
    const std::string reason = zip_error_strerror(&error);
    zip_error_fini(&error);
    throw ContentError("damaged archive: " + reason);
}

struct Discard {
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
};

// libzip reads straight from `bytes` and doesn't free them (the 0 below), so they must outlive the
// archive returned here.
std::unique_ptr<zip_t, Discard> open(std::span<const std::uint8_t> bytes) {
    zip_error_t error;
    zip_error_init(&error);
    zip_source_t* source = zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error);
    if (!source) fail(error);
    zip_t* archive = zip_open_from_source(source, ZIP_RDONLY, &error);
    if (!archive) {
        // A failed open leaves the source with the caller. After a successful one the archive owns
        // it, and `zip_discard` frees both.
        zip_source_free(source);
        fail(error);
    }
    return std::unique_ptr<zip_t, Discard>(archive);
}

PackedFile read_packed(zip_t* archive, const zip_stat_t& stat) {
    // ZIP_FL_COMPRESSED gives the bytes as they are stored, without inflating them.
    const std::unique_ptr<zip_file_t, Discard> file(
        zip_fopen_index(archive, stat.index, ZIP_FL_COMPRESSED));
    PackedFile packed{std::vector<std::uint8_t>(stat.comp_size), stat.size};
    if (!file || zip_fread(file.get(), packed.deflated.data(), stat.comp_size) !=
                     static_cast<zip_int64_t>(stat.comp_size)) {
        throw ContentError(std::string(stat.name) + ": damaged");
    }
    return packed;
}

}  // namespace

std::vector<std::uint8_t> PackedFile::unpack() const {
    std::vector<std::uint8_t> bytes(size);
    z_stream stream{};
    stream.next_in = deflated.data();
    stream.avail_in = static_cast<uInt>(deflated.size());
    stream.next_out = bytes.data();
    stream.avail_out = static_cast<uInt>(size);
    // Negative window bits mean a raw deflate stream without zlib's header and trailer, which is
    // how zip stores it.
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) throw std::bad_alloc();
    inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    // A stream that breaks off early gives fewer than `size` bytes, and `avail_out` keeps a longer
    // one from writing past the buffer.
    if (stream.total_out != size) throw ContentError("can't be unpacked");
    return bytes;
}

std::vector<ArchiveFile> read_archive(std::span<const std::uint8_t> bytes) {
    if (bytes.empty()) throw ContentError("empty file");
    const auto archive = open(bytes);
    const zip_int64_t count = zip_get_num_entries(archive.get(), 0);
    std::vector<ArchiveFile> files;
    files.reserve(static_cast<std::size_t>(count));
    std::uint64_t packed = 0, unpacked = 0;
    for (zip_int64_t i = 0; i < count; ++i) {
        const auto index = static_cast<zip_uint64_t>(i);
        zip_stat_t stat;
        constexpr zip_uint64_t kNeeded =
            ZIP_STAT_NAME | ZIP_STAT_SIZE | ZIP_STAT_COMP_SIZE | ZIP_STAT_COMP_METHOD;
        if (zip_stat_index(archive.get(), index, 0, &stat) != 0 ||
            (stat.valid & kNeeded) != kNeeded) {
            throw ContentError("damaged archive: a file without a description");
        }
        const std::string name = stat.name;
        if (name.empty() || name.ends_with('/')) continue;
        if (stat.comp_method != ZIP_CM_STORE && stat.comp_method != ZIP_CM_DEFLATE) {
            throw ContentError(name + ": packed in an unknown way");
        }
        // Files that share their packed bytes could claim any amount of memory together.
        packed += stat.comp_size;
        // Ten packed bytes may claim at most 11 * 1032 = 11352 unpacked ones.
        if (packed > bytes.size() || stat.size > (stat.comp_size + 1) * kBestRatio) {
            throw ContentError(name + ": its size can't be true");
        }
        // Counted before `content` is allocated, so a file that would pass the limit never gets
        // its memory.
        if ((unpacked += stat.size) > kMostBytes) {
            throw ContentError(name + ": the archive is too large to be unpacked");
        }

        const std::unique_ptr<zip_file_t, Discard> file(zip_fopen_index(archive.get(), index, 0));
        std::vector<std::uint8_t> content(stat.size);
        std::uint8_t beyond = 0;  // the checksum is compared on reading past the end
        if (!file ||
            zip_fread(file.get(), content.data(), content.size()) !=
                static_cast<zip_int64_t>(content.size()) ||
            zip_fread(file.get(), &beyond, 1) != 0) {
            throw ContentError(name + ": damaged");
        }
        files.push_back({name, std::move(content)});
        // Of 1000 bytes, 499 deflated ones are worth keeping and 500 are not. The entry is opened
        // a second time for this, as the first handle gives unpacked bytes.
        if (stat.comp_method == ZIP_CM_DEFLATE && stat.comp_size < stat.size / 2) {
            files.back().packed = read_packed(archive.get(), stat);
        }
    }
    return files;
}

}  // namespace engine
