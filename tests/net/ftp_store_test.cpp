/*
 * Uploads files to a local FTP service, then checks what arrived there and which type of exception
 * each way of failing raises.
 */
#include "net/ftp_store.h"

#include "tests/support/client_fixture.h"
#include "tools/studio_service/ftp_service.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::Pair;

using FtpStore = ClientTest;

TEST_F(FtpStore, StoresAWholeFile) {
    const service::FtpService server;
    // The line ends and the null byte would expose a transfer that converts text or stops at a
    // terminator.
    const std::string text = std::string(300'000, 'x') + "\r\n\n" + std::string(1, '\0') + "end";
    make_file(writable + "/data.zip", text);
    ftp_store(server.url("/reports/my%20phone.zip"), writable + "/data.zip");
    EXPECT_THAT(server.files(), ElementsAre(Pair("reports/my phone.zip", text)));
}

TEST_F(FtpStore, SaysWhyItHasFailed) {
    make_file(writable + "/data.zip", "data");
    std::string gone;
    {
        const service::FtpService server;
        gone = server.url("/a.zip");
        EXPECT_THROW(ftp_store(gone, writable + "/missing.zip"), std::system_error);
        engine::StopSource stop;
        stop.request_stop();
        EXPECT_THROW(ftp_store(gone, writable + "/data.zip", stop.get_token()), std::runtime_error);
        EXPECT_THAT(server.files(), testing::IsEmpty());
    }
    // The service went out of scope with the block above, so nothing of it answers at this address
    // now.
    EXPECT_THROW(ftp_store(gone, writable + "/data.zip"), std::runtime_error);
}

}  // namespace
}  // namespace client
