// An FTP server on this machine that keeps what it is given: for tests. It listens on 127.0.0.1
// from its construction to its end, on a free port, and serves one client after another.
//
//     service::FtpService server;
//     ftp_store(server.url("/reports/phone.zip"), file);
//     EXPECT_EQ(server.files().at("reports/phone.zip"), content);
//
// It knows what it takes to store a file in passive, binary mode, and refuses anything else.
#pragma once

#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>

#include "native/socket.h"

namespace service {

class FtpService {
public:
    FtpService();
    ~FtpService();

    std::string url(std::string_view path = "") const;  // "ftp://127.0.0.1:PORT" and the path
    std::map<std::string, std::string> files() const;   // contents by path

private:
    void serve(int control);
    std::string answer(std::string_view command, std::string_view value, int control);

    const native::Socket listener_;
    mutable std::mutex lock_;
    std::map<std::string, std::string> files_;

    // Of the client that is served.
    std::string folder_;
    bool binary_ = false;
    native::Socket data_listener_;

    std::thread thread_;
};

}  // namespace service
