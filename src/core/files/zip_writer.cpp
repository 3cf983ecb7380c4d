/*
 * Packs a folder into an archive beside the target and then puts it in place. `Writer` owns the
 * libzip handle: entries are only registered at first, and `write` does the reading and packing.
 * So the source files have to stay where they are until `write` has returned.
 */
#include "core/files/zip_writer.h"

#include <zip.h>

#include <filesystem>
#include <memory>
#include <stdexcept>

#include "core/files/files.h"
#include "engine/application/disk.h"

namespace client {
namespace {

namespace fs = std::filesystem;

class Writer {
public:
    explicit Writer(const std::string& path) {
        int code = 0;
        archive_ = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, &code);
        if (archive_) return;
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        const std::string message = path + ": " + zip_error_strerror(&error);
        zip_error_fini(&error);
        throw std::runtime_error(message);
    }
    ~Writer() {
        // Reached with a handle only when `write` wasn't called or failed; whatever was registered
        // is dropped.
        if (archive_) zip_discard(archive_);
    }
    Writer(const Writer&) = delete;
    Writer& operator=(const Writer&) = delete;

    void add_folder(const std::string& name) {
        if (zip_dir_add(archive_, name.c_str(), ZIP_FL_ENC_UTF_8) < 0) fail();
    }

    // The file is read when the archive is written.
    void add_file(const std::string& name, const std::string& path) {
        // Start 0 and length -1 take the file from its beginning to its end.
        zip_source_t* const source = zip_source_file(archive_, path.c_str(), 0, -1);
        if (!source) fail();
        // On success the archive owns the source. On failure it still belongs to the caller and
        // has to be freed.
        if (zip_file_add(archive_, name.c_str(), source, ZIP_FL_ENC_UTF_8) >= 0) return;
        zip_source_free(source);
        fail();
    }

    void write() {
        // A failed close leaves the handle open, for the error text and for the destructor. A
        // successful one frees it, so the pointer is cleared.
        if (zip_close(archive_) != 0) fail();
        archive_ = nullptr;
    }

private:
    [[noreturn]] void fail() { throw std::runtime_error(zip_strerror(archive_)); }

    zip_t* archive_;
};

}  // namespace

void zip_folder(const std::string& folder, const std::string& archive) {
    const std::string beside = path_beside(archive, "new");
    Writer writer(beside);
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        // Below "/d/p", the file "/d/p/x/y.txt" is named "x/y.txt".
        const std::string name = entry.path().lexically_relative(folder).generic_string();
        if (entry.is_directory()) {
            writer.add_folder(name);
        } else if (entry.is_regular_file()) {
            writer.add_file(name, entry.path());
        }
    }
    writer.write();
    engine::put_in_place(beside, archive);
}

}  // namespace client
