#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "bench/ratio.h"
#include "core/host.h"
#include "core/util.h"
#include "core/vlog.h"
#include "resources/res_service.h"

namespace {

using namespace client;

constexpr int kFiles = 50'000;

const bench::Group group([] {
    std::string folder = std::filesystem::temp_directory_path() / "check_benchXXXXXX";
    if (!mkdtemp(folder.data())) std::abort();
    host().persistent_data_path = host().streaming_assets_path = [folder] { return folder; };
    Util::Initpath();
    VLog::m_out_to_file = false;

    std::vector<std::string> paths;
    const std::string database = folder + "/pack/rawpack/update_res.vzdb";
    {
        const SQLTools::Db db = SQLTools::OpenOrCreateDB("pack/rawpack/update_res.vzdb", true);
        Statement(db.get(), "begin").run();
        for (int i = 0; i < kFiles; ++i) {
            paths.push_back("/assetbundle/android/models/file" + std::to_string(i) + ".kessab");
            Statement(db.get(),
                      "insert into update_file_info (path, version, md5) values (?, 7, 'digest')",
                      paths.back())
                .run();
        }
        Statement(db.get(), "commit").run();
    }
    ResService::Instance().Reset();
    const SQLTools::Db db = SQLTools::OpenDB(database);
    bench::ratio(
        "checking 50000 files for updates, to reading their rows with one query", 1,
        [&] {
            int needed = 0;
            for (const std::string& path : paths) {
                needed += ResService::Instance().CheckIsNeedUpdate(path, 8);
            }
            if (needed != kFiles) std::abort();
        },
        [&] {
            int rows = 0;
            for (Statement row(db.get(), "select path, version from update_file_info");
                 row.step();) {
                rows += row.text(0).size() > 0 && row.integer(1) == 7;
            }
            if (rows != kFiles) std::abort();
        });
    ResService::DestroyInstance();
    std::filesystem::remove_all(folder);
});

}  // namespace
