// Writes ZIP archives, as `ZipArchive` and ordinary tools read them.
//
//     zip_folder(folder + "/profilerData", folder + "/profilerData.zip");
//
// The archive holds everything below the folder, under the path from there. It takes the place of
// an older one when it is whole; a failure, and that is an empty folder too, throws
// `std::runtime_error` and changes nothing. Any thread.
#pragma once

#include <string>

namespace client {

void zip_folder(const std::string& folder, const std::string& archive);

}  // namespace client
