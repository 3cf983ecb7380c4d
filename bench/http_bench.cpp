/*
 * Weighs the client's downloads against the curl command, both fetching from a server that this
 * process runs over a temporary folder. One group fetches a single large file with a direct call.
 * The other sends many small files through the resource service, which has to be started and then
 * updated until every callback has come. Both sides write to the same folder, which is emptied
 * between them.
 */
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "bench/ratio.h"
#include "core/host.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/application/application.h"
#include "net/http/http_client.h"
#include "resources/store/res_service.h"
#include "tools/studio_service/http_service.h"

namespace {

using namespace client;
namespace fs = std::filesystem;

constexpr int kFiles = 1000;

// Aborts on any exit code but zero, so that a failed command can't pass for a fast one.
void run(const std::string& command) {
    if (std::system((command + " 2>/dev/null").c_str()) != 0) std::abort();
}

// A server, and a folder "misc" that is empty whenever either side begins.
struct Stage {
    std::string folder = fs::temp_directory_path() / "http_benchXXXXXX";
    service::HttpService studio;

    Stage() {
        // Replaces the X's within the string itself, so from here on it holds the real folder's
        // name.
        if (!mkdtemp(folder.data())) std::abort();
        fs::create_directories(folder + "/content/misc");
        studio.serve_folder("/res", folder + "/content");
        tidy();
    }
    ~Stage() { fs::remove_all(folder); }

    void tidy() {
        fs::remove_all(folder + "/misc");
        fs::create_directories(folder + "/misc");
        studio.forget_requests();
        // Flushes the file system that holds the folder, so that one side's pending writes aren't
        // charged to the next.
        run("sync -f '" + folder + "'");
    }
    void curl(const std::string& files_and_more) const {
        // In curl's output name, #1 stands for the part of the address that the pattern matched:
        // [1-1000] writes misc/1 to misc/1000, and {large} writes misc/large.
        run("cd '" + folder + "' && curl -s -o 'misc/#1' " + studio.url("/res/misc/") +
            files_and_more);
    }
};

const bench::Group large([] {
    Stage stage;
    const std::string content = stage.folder + "/content/misc/large";
    std::ofstream(content).close();
    // Resizing needs a file that exists, hence the empty one above. It then reads as 67,108,864
    // zero bytes.
    fs::resize_file(content, 64 << 20);
    bench::ratio(
        "one file of 64 MiB over HTTP, to the curl command", 1.2,
        [&] {
            const HttpResponse answer = http_fetch_to_file(
                {.url = stage.studio.url("/res/misc/large")}, stage.folder + "/misc/large");
            if (!answer.error.empty()) std::abort();
        },
        [&] { stage.curl("{large}"); }, [&] { stage.tidy(); });
});

// The whole way of an update's files: queue, digest, syncs and rows.
const bench::Group small([] {
    Stage stage;
    const std::string content(16 << 10, 'x');
    for (int i = 1; i <= kFiles; ++i) {
        std::ofstream(stage.folder + "/content/misc/" + std::to_string(i)) << content;
    }
    engine::Application::folders.persistent = stage.folder;
    host().persistent_data_path = host().streaming_assets_path = [&] { return stage.folder; };
    Util::Initpath();
    VLog::OpenLog(stage.folder);
    ClientInfo::resRoot = stage.studio.url("/res");
    ResService& service = ResService::Instance();
    service.Reset();
    service.Start();

    int waiting = 0;
    DownResInfo request;
    // One digest and one size serve all requests, as the files have the same content.
    request.md5 = CommonProxy::MD5Buffer(as_bytes(content));
    request.size = std::ssize(content);
    request.Callback = make_download_callback([&](const DownResInfo& file) {
        if (file.Result != DownloadResult::SUCCESS) std::abort();
        --waiting;
    });
    const auto download = [&] {
        ++request.version;
        for (int i = 1; i <= kFiles; ++i, ++waiting) {
            request.Path = "/misc/" + std::to_string(i);
            request.OutputPath = stage.folder + request.Path;
            service.CreateNewLoadQuest(request);
        }
        // Each frame one goes out and one is heard, so frames come as fast as they are of use.
        int frame = 0;
        while (waiting > 0) {
            const int before = waiting;
            service.Update(0);
            // The first 1000 passes never sleep. After them, a pass that heard no callback rests
            // for 200 microseconds.
            if (frame++ >= kFiles && waiting == before) usleep(200);
        }
    };
    bench::ratio(
        "1000 downloads of 16 KiB with their syncs, to curl and one sync", 1.3, download,
        [&] {
            // Curl gets as many parallel transfers as the download queue has threads. It silences
            // its own errors, since what run appends covers just the last command, the sync.
            stage.curl(
                client::format("[1-{0}] --parallel --parallel-max {1} 2>/dev/null && sync -f .",
                               kFiles, DownloadQueue::m_download_thread_num));
        },
        [&] { stage.tidy(); });
    // The service goes before the stage, whose server and folder it uses.
    ResService::DestroyInstance();
});

}  // namespace
