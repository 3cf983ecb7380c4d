/*
 * Measures how long a store of 50,000 resource records takes to say which files are out of date,
 * against one SQL query that reads the same rows. The records go into the service and the server's
 * list into a file, in a temporary folder that is set as the host's path before the service is
 * reset. Each side checks its answer and aborts on a wrong one, so no ratio comes from work that
 * failed.
 */
#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <random>
#include <string>
#include <vector>

#include "bench/ratio.h"
#include "core/data/json_helper.h"
#include "core/files/file_helper_ex.h"
#include "core/host.h"
#include "core/util/util.h"
#include "resources/store/res_service.h"

namespace {

using namespace client;

constexpr int kFiles = 50'000, kThreads = 6, kVersion = 7;

// Fills the service with files that have come nearly in the order of the server's list.
std::vector<std::string> install_files() {
    ResService& service = ResService::Instance();
    const std::string md5(32, 'a');
    std::vector<std::string> paths;
    Json list;
    for (int i = 0; i < kFiles; ++i) {
        // 7919 shares no factor with 50,000, so the remainders meet each number once, out of
        // order: 0, 7919, up to 47514, then 5433. No path comes twice.
        paths.push_back(format("/assetbundle/android/model/avatar{0}.kessab", i * 7919 % kFiles));
        list[paths.back()] = {{"size", 1000}, {"version", kVersion}, {"md5", md5}};
    }
    std::vector<std::string> arriving = paths;
    std::mt19937 random(1);
    // Only whole groups of six are shuffled, so a file strays at most five places; the two left
    // over at the end stay put.
    for (auto next = arriving.begin(); arriving.end() - next >= kThreads; next += kThreads) {
        std::shuffle(next, next + kThreads, random);
    }
    std::vector<ResDatabase::FileRow> rows;
    for (const std::string& path : arriving) rows.push_back({path, kVersion, md5});
    service.UpdateRes(rows);
    FileHelperEx::WriteAllText(ResService::GetRemoteListPath("remote_file"),
                               JsonHelper::ToJson(list));
    service.ReloadRemoteVersionJson();
    return paths;
}

const bench::Group group([] {
    std::string folder = std::filesystem::temp_directory_path() / "check_benchXXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    host().persistent_data_path = host().streaming_assets_path = [folder] { return folder; };
    Util::Initpath();
    VLog::m_out_to_file = false;
    ResService& service = ResService::Instance();
    service.Reset();
    const std::vector<std::string> paths = install_files();

    const SQLTools::Db db = SQLTools::OpenDB(folder + "/pack/rawpack/update_res.vzdb");
    const auto query = [&] {
        int rows = 0;
        Statement row(db.get(), "select path, version from update_file_info");
        while (row.step()) rows += !row.text(0).empty() && row.integer(1) == kVersion;
        if (rows != kFiles) std::abort();
    };
    // A list of differences in an order of its own, and in memory as one is that was just read.
    std::vector<std::string_view> order(paths.begin(), paths.end());
    std::shuffle(order.begin(), order.end(), std::mt19937(2));
    // Copying in this order allocates the characters in the order they are read; shuffling the
    // strings themselves would only have swapped their pointers.
    const std::vector<std::string> shuffled(order.begin(), order.end());

    std::vector<std::string> needed;
    bench::ratio(
        "check of 50,000 resources in one call, to one query for them", 1,
        [&] {
            if (service.BatchEnsureFileList(paths, needed) != 0) std::abort();
        },
        query);
    bench::ratio(
        "check of 50,000 shuffled resources one by one, to one query for them", 1,
        [&] {
            int newer = 0;
            for (const std::string& path : shuffled) {
                // Version 8 is asked of records that hold 7, so each one has to count as newer.
                newer += service.CheckIsNeedUpdate(path, kVersion + 1);
            }
            if (newer != kFiles) std::abort();
        },
        query);
    ResService::DestroyInstance();
    std::filesystem::remove_all(folder);
});

}  // namespace
