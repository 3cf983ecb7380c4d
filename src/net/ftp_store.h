// Stores a file on an FTP server.
//
//     ftp_store("ftp://host/reports/phone.zip", folder + "/phone.zip");
//
// The address may name a user and a password. The call blocks until the server has the whole file,
// and may be made on any thread; what fails throws `std::runtime_error`. So does a transfer in
// which nothing moves for 10 seconds, or that is stopped.
#pragma once

#include <string>

#include "engine/threads/stop.h"

namespace client {

void ftp_store(const std::string& url, const std::string& file, const engine::StopToken& stop = {});

}  // namespace client
