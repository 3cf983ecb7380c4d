/*
 * Builds a zip archive in memory with libzip and returns its bytes, giving each entry the same
 * fixed time so that equal input gives equal output.
 */
#include "tools/bundle_writer/bundle_writer.h"

#include <zip.h>

#include <stdexcept>

namespace tools {
namespace {

// The reason is copied before the archive is discarded, because its text belongs to the archive.
void check(bool good, zip_t* archive) {
    if (good) return;
    const std::string reason = zip_strerror(archive);
    zip_discard(archive);
    throw std::runtime_error("can't write the bundle: " + reason);
}

}  // namespace

std::vector<std::uint8_t> pack_bundle(const BundleFiles& files) {
    zip_source_t* memory = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    zip_source_keep(memory);  // to read it when the archive has been written
    zip_t* archive = zip_open_from_source(memory, ZIP_TRUNCATE, nullptr);
    for (const auto& [name, content] : files) {
        zip_source_t* source = zip_source_buffer(archive, content.data(), content.size(), 0);
        const zip_int64_t index = zip_file_add(archive, name.c_str(), source, ZIP_FL_ENC_UTF_8);
        // Only a successful add hands the source over to the archive; after a failed one it has to
        // be freed here.
        if (index < 0) zip_source_free(source);
        check(index >= 0, archive);
        const auto file = static_cast<zip_uint64_t>(index);
        check(zip_file_set_mtime(archive, file, 0, 0) == 0, archive);
        check(zip_set_file_compression(archive, file, ZIP_CM_DEFLATE, 0) == 0, archive);
    }
    // The contents are read and compressed only now, so the strings in `files` must stay unchanged
    // until this call returns.
    check(zip_close(archive) == 0, archive);

    zip_stat_t stat;
    zip_source_stat(memory, &stat);
    std::vector<std::uint8_t> bundle(stat.size);
    zip_source_open(memory);
    zip_source_read(memory, bundle.data(), bundle.size());
    zip_source_close(memory);
    zip_source_free(memory);
    return bundle;
}

}  // namespace tools
