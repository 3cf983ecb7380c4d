/*
 * Measures the client's downloader against curl, both fetching the same files from an HTTP service
 * that runs in this process. The files are written once and listed twice, as requests for the
 * client and as a config file for curl. Both sides write to the same places, which are emptied
 * after each call. The client's time includes handing the arrivals to ResService, so that is reset
 * on the temporary folder before the first download.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "bench/ratio.h"
#include "core/files/file_helper_ex.h"
#include "core/host.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "resources/download/download_server.h"
#include "resources/store/res_service.h"
#include "tools/studio_service/http_service.h"

namespace {

using namespace client;

// Fetches the same files by the client's threads, each checked and recorded, and by curl.
void download(const std::string& folder, const std::string& name, int count, std::size_t size,
              service::Answer manner = {}) {
    constexpr int kThreads = 6, kFolders = 20;
    const std::string content(size, 'x');
    const std::string md5 = CommonProxy::MD5Buffer(as_bytes(content));
    const std::string out = folder + "/assetbundle";
    std::ofstream config(folder + "/curl.txt");
    std::vector<DownResInfo> requests;
    service::HttpService studio;
    studio.serve_folder("/res", folder + "/served", manner);
    ClientInfo::resRoot = studio.url("/res");
    for (int i = 0; i < count; ++i) {
        DownResInfo info;
        info.Path = format("/assetbundle/android/model{0}/file{1}.kessab", i % kFolders, i);
        // Path starts with /assetbundle, so what either side fetches lands below `out`, apart from
        // the originals below /served.
        info.OutputPath = folder + info.Path;
        info.md5 = md5;
        info.version = 7;
        info.size = static_cast<std::int64_t>(size);
        FileHelperEx::WriteAllBytesAbs(folder + "/served" + info.Path, as_bytes(content));
        config << "url = \"" << studio.url("/res" + info.Path) << "\"\noutput = \""
               << info.OutputPath << "\"\n";
        requests.push_back(std::move(info));
    }
    // curl reads this file from a process of its own, so lines still in the buffer would be
    // missing from its list.
    config.close();

    DownloadServers servers;
    // Locals end in reverse order, so the downloader goes before the servers it was given and
    // before the HTTP service it fetches from.
    WWWDownloader2 downloader(
        [](std::span<Arrival> files) { ResService::Instance().take_in(files); }, servers);
    downloader.Start(kThreads);
    const auto by_client = [&] {
        for (const DownResInfo& request : requests) downloader.StartRequestGetEx(request);
        // Only a success is counted, and nothing asks for a failed file again, so a failure has to
        // abort or the loop would never end. It sleeps only after a round that brought nothing.
        for (int done = 0; done < count;) {
            const int before = done;
            downloader.OnUpdate([&](const DownResInfo& file) {
                if (file.Result != DownloadResult::SUCCESS) std::abort();
                ++done;
            });
            if (done == before) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    const std::string command = format(
        "curl -sS --no-progress-meter -Z --parallel-max {0} --create-dirs -K {1}/curl.txt"
        " && sync -f {1}",
        kThreads, folder);
    const auto by_curl = [&] {
        if (std::system(command.c_str()) != 0) std::abort();
    };
    // Without the tidying, later turns would find the files of earlier ones in their place.
    bench::ratio(name, count > 1 ? 1.3 : 1.2, by_client, by_curl,
                 [&] { std::filesystem::remove_all(out); });
    std::filesystem::remove_all(folder + "/served");
}

const bench::Group group([] {
    std::string folder = std::filesystem::temp_directory_path() / "resources_benchXXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    host().persistent_data_path = [folder] { return folder; };
    Util::Initpath();
    ResService::Instance().Reset();

    download(folder, "1,000 files of 16 KiB, downloader alone, to curl and one sync", 1000,
             16 << 10);
    // Faster than any phone's line, but not than a digest can be taken.
    download(folder, "download of 512 MiB at 400 MB/s, to curl and one sync", 1, 512 << 20,
             {.pace = 400'000'000});

    ResService::DestroyInstance();
    std::filesystem::remove_all(folder);
});

}  // namespace
