/*
 * Deletes abandoned download files below a folder, told by their names and by a last change before
 * this run began. A failure ends the clearing and is only logged.
 */
#include "resources/download/leftovers.h"

#include <chrono>
#include <filesystem>
#include <vector>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "resources/download/incoming_body.h"
#include "resources/download/partial_file.h"

namespace client {

void drop_leftovers(const std::string& folder) try {
    namespace fs = std::filesystem;
    using std::chrono::file_clock;
    const std::chrono::duration<double> run(engine::Time::real());
    // Rounding the run up puts its start a little too early rather than too late, so that a file
    // of this run isn't taken for an old one.
    const auto start = file_clock::now() - std::chrono::ceil<file_clock::duration>(run);
    const auto is_old = [start](const fs::path& file) {
        std::error_code gone;  // it has just come into its place
        return fs::last_write_time(file, gone) < start;
    };
    // The version of a half is written once, before it.
    const auto is_leftover = [&](const fs::path& file) {
        const std::string name = file.filename();
        if (!name.starts_with('.')) return false;
        const std::string_view ending = std::string_view(name).substr(name.rfind('.') + 1);
        if (ending != PartialFile::kVersionEnding) {
            return (ending == PartialFile::kEnding || ending == IncomingBody::kEnding) &&
                   is_old(file);
        }
        // For .a.version this looks at .a.part too. If that is absent, last_write_time gives the
        // earliest time there is, which counts as old, so a version file left alone goes as well.
        return is_old(file) && is_old(fs::path(file).replace_extension(PartialFile::kEnding));
    };
    // Collected first, since removing files during the walk could disturb the iterator.
    std::vector<fs::path> leftovers;
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (is_leftover(entry.path())) leftovers.push_back(entry.path());
    }
    for (const fs::path& file : leftovers) fs::remove(file);
} catch (const std::exception& error) {
    VLog::LogError(error.what());
}

}  // namespace client
