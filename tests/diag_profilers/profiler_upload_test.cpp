/*
 * Drives the upload of profiler reports from Lua and from native calls, and compares the multipart
 * form that reaches the test server byte for byte with one built here. The fixture sets the device
 * name and the network report's address before a test body runs, since both feed into what is
 * sent. The remaining tests cover a missing file, the backup of crash dumps and a flag that
 * scripts can read.
 */
#include "core/files/zip_archive.h"
#include "core/text/local_time.h"
#include "core/util/util.h"
#include "diag/profilers/profiler_helper.h"
#include "engine/application/device.h"
#include "platform/platform_msg_handler.h"
#include "platform/zdevice.h"
#include "tests/net/http/http_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

struct ProfilerUpload : HttpTest {
    ProfilerUpload() {
        engine::Device::current().model = "A Phone";
        PlatformMsgHandler::net_profiler_url = studio.url("/net");
    }

    // Runs frames until the first request for the path has a non-zero status, not merely until it
    // is listed. It returns the first request, so a second one to the same path in a test would go
    // unseen.
    service::Request sent_to(const std::string& path) {
        frames_until([&] {
            const auto requests = studio.requests(path);
            return !requests.empty() && requests[0].status != 0;
        });
        return studio.requests(path).at(0);
    }

    // With the boundary as "|".
    static std::string form_of(const service::Request& request) {
        const std::string type = request.header("content-type");
        // Takes all that follows the first '=', so the boundary has to be the header's first and
        // last parameter. With "boundary=abc" the text looked for is "--abc", and the closing
        // "--abc--" turns into "|--".
        const std::string boundary = "--" + type.substr(type.find('=') + 1);
        std::string body = request.body;
        for (std::size_t at; (at = body.find(boundary)) != body.npos;) {
            body.replace(at, boundary.size(), "|");
        }
        return body;
    }

    // The line break before the delimiter belongs to the field, so the first one also begins with
    // an empty line.
    static std::string field(const std::string& name, const std::string& value) {
        return "\r\n|\r\nContent-Disposition: form-data; name=\"" + name + "\"\r\n\r\n" + value;
    }
    static std::string form_with(const std::string& file) {
        // The comparison is of whole bodies, so the order of the fields counts as much as their
        // values.
        return field("app_version", "0") + field("client_uid", ZDevice::Instance().getDeviceId()) +
               field("device_name", "A Phone") + field("device_system", "android") +
               field("game", "k26") +
               "\r\n|\r\nContent-Disposition: form-data; name=\"profilerData\"; "
               "filename=\"profilerData.dat\"\r\nContent-Type: application/octet-stream\r\n\r\n" +
               file + "\r\n|--\r\n";
    }
};

TEST_F(ProfilerUpload, SendsTheWindowsReport) {
    // No window has been opened, so the report is an empty JSON array.
    lua("ZDevice.Instance:PostProfilerData('" + studio.url("/windows") + "')");
    EXPECT_EQ(logged("upload profiler file ok!").size(), 1u);
    EXPECT_EQ(form_of(sent_to("/windows")), form_with("[]"));
}

TEST_F(ProfilerUpload, SendsTheNetworksReportPacked) {
    lua("ZDevice.Instance:PostNetProfilerData()");
    EXPECT_EQ(logged("StartPostNetProfilerFile: No RealTimeReporter.json found.").size(), 1u);
    EXPECT_FALSE(std::filesystem::exists(writable + "/ProfilerReporter.json"));

    // A stale copy in the directory must not end up in the archive; the entry read below holds the
    // new text.
    make_file(writable + "/RealTimeReporter/RealTimeReporter.json", "an older one");
    make_file(writable + "/RealTimeReporter.json", "a report");
    lua("ZDevice.Instance:PostNetProfilerData()");
    const std::string archive = writable + "/RealTimeReporter.zip";
    EXPECT_EQ(form_of(sent_to("/net")), form_with(content(archive)));
    EXPECT_TRUE(std::filesystem::exists(writable + "/ProfilerReporter.json"));

    const ZipArchive zip(archive);
    ASSERT_THAT(zip.entries(), SizeIs(1));
    EXPECT_EQ(zip.entries()[0].name, "RealTimeReporter.json");
    // The buffer is larger than the eight bytes expected; the count that the reader returns cuts
    // it to size.
    Bytes text(20);
    text.resize(zip.open(zip.entries()[0])(text));
    EXPECT_EQ(as_text(text), "a report");
}

TEST_F(ProfilerUpload, SendsNothingWithoutAFile) {
    PlatformMsgHandler::StartPostProfilerFile(writable + "/missing", studio.url("/windows"));
    EXPECT_EQ(logged("can't find profiler file!").size(), 1u);
    EXPECT_THAT(logged("upload profiler file ok!"), IsEmpty());
}

TEST_F(ProfilerUpload, KeepsEachCrashReportOnce) {
    std::tm moment{};
    strptime("2024-05-31 18:05:09", "%Y-%m-%d %H:%M:%S", &moment);
    // Lets mktime work out daylight saving for the local zone. With the 0 from the initializer, a
    // zone on summer time would shift the hour, and the file name with it.
    moment.tm_isdst = -1;
    const std::time_t time = std::mktime(&moment);
    const std::string file = writable + "/dump/dump05_31_2024_18_05_09.plcrash";
    // An empty dump leaves no file. A second dump for the same second throws and keeps the first
    // text.
    PlatformMsgHandler::BackUpDumpFile(time, "");
    EXPECT_FALSE(std::filesystem::exists(file));
    PlatformMsgHandler::BackUpDumpFile(time, "it crashed");
    EXPECT_THROW(PlatformMsgHandler::BackUpDumpFile(time, "again"), std::system_error);
    EXPECT_EQ(content(file), "it crashed");
}

TEST_F(ProfilerUpload, ScriptsHearOfTheProfiler) {
    EXPECT_EQ(lua("OPEN_PROFILER_SAMPLE"), "nil");
    ProfilerHelper::SetLuaProfilerInternal();
    EXPECT_EQ(lua("OPEN_PROFILER_SAMPLE"), "true");
}

}  // namespace
}  // namespace client
