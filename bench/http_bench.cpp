#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <list>
#include <string>
#include <vector>

#include "bench/ratio.h"
#include "engine/threads/thread.h"
#include "net/http/http_client.h"
#include "tools/studio_service/http_service.h"

namespace {

constexpr int kFiles = 1000, kTransfers = 6;

const bench::Group group([] {
    std::string folder = std::filesystem::temp_directory_path() / "http_benchXXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    const std::string content = folder + "/content", ours = folder + "/ours/";
    std::filesystem::create_directories(content);
    std::filesystem::create_directories(ours);
    std::ofstream(content + "/large").close();
    std::filesystem::resize_file(content + "/large", 64 << 20);
    for (int i = 1; i <= kFiles; ++i) {
        std::ofstream(content + "/small" + std::to_string(i)) << std::string(16 << 10, 'x');
    }

    service::HttpService studio;
    studio.serve_folder("/res", content);
    const auto fetch = [&](const std::string& name) {
        std::filesystem::remove(ours + name);
        const auto answer =
            client::http_fetch_to_file({.url = studio.url("/res/" + name)}, ours + name);
        if (!answer.error.empty()) std::abort();
    };
    const std::string curl =
        "cd '" + folder + "' && curl -s --create-dirs -o 'theirs/#1' " + studio.url("/res/");
    const auto run = [](const std::string& command) {
        if (std::system((command + " 2>/dev/null").c_str()) != 0) std::abort();
    };

    bench::ratio(
        "one file of 64 MiB over HTTP, to the curl command", 1.2, [&] { fetch("large"); },
        [&] { run(curl + "{large}"); });
    bench::ratio(
        "1000 files of 16 KiB over HTTP, to the curl command", 1.2,
        [&] {
            std::atomic<int> next = 1;
            std::list<engine::Thread> workers;
            for (int i = 0; i < kTransfers; ++i) {
                workers.emplace_back([&] {
                    for (int file; (file = next++) <= kFiles;)
                        fetch("small" + std::to_string(file));
                });
            }
        },
        [&] {
            run(curl + "small[1-" + std::to_string(kFiles) + "] --parallel --parallel-max " +
                std::to_string(kTransfers));
        });
    std::filesystem::remove_all(folder);
});

}  // namespace
