// Archives in memory, for tests.
#pragma once

#include <zip.h>

#include <map>
#include <string>

namespace client {

// An archive with these files, by path.
inline std::string zip(const std::map<std::string, std::string>& files) {
    // The error struct is handed to both calls, but no result is checked: on failure a test stops
    // at the next use of the null pointer.
    zip_error_t error;
    zip_source_t* const target = zip_source_buffer_create(nullptr, 0, 0, &error);
    // zip_close() gives up the archive's hold on its source. This extra reference keeps the
    // written bytes readable until zip_source_free() below.
    zip_source_keep(target);
    zip_t* const archive = zip_open_from_source(target, ZIP_TRUNCATE, &error);
    for (const auto& [path, content] : files) {
        // Adding the bool skips a leading slash, so "/a" is stored as "a".
        zip_file_add(archive, path.c_str() + path.starts_with('/'),
                     zip_source_buffer(archive, content.data(), content.size(), 0), 0);
    }
    // The contents are read just here, as the sources above hold pointers and no copies; `files`
    // must live until then.
    zip_close(archive);
    zip_stat_t info;
    zip_source_stat(target, &info);
    std::string bytes(info.size, '\0');
    zip_source_open(target);
    zip_source_read(target, bytes.data(), bytes.size());
    zip_source_close(target);
    zip_source_free(target);
    return bytes;
}

}  // namespace client
