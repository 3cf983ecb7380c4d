/*
 * Times three uses of `VLog` against plain work of the same size, inside a temporary folder that
 * the group makes first and removes last. The two log ratios share one pair of lambdas; flags set
 * between them change where the same call writes.
 */
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "bench/ratio.h"
#include "core/log/vlog.h"

namespace {

using client::VLog;

const bench::Group group([] {
    std::string folder = std::filesystem::temp_directory_path() / "log_benchXXXXXX";
    // mkdtemp puts the real name over the six X's in place, so `folder` holds the final path from
    // here on.
    if (!mkdtemp(folder.data())) std::abort();
    VLog::OpenLog(folder);
    std::FILE* const file = std::fopen((folder + "/plain.log").c_str(), "a");

    const std::string name = "/assetbundle/android/scene/forest.kessab";
    const auto log = [&] { VLog::Log("loaded {0}, {1} of {2}", name, 17, 250); };
    const auto plain = [&] {
        std::fprintf(file, "loaded %s, %d of %d\n", name.c_str(), 17, 250);
        std::fflush(file);
    };
    bench::ratio("log line by an agent, to fprintf with flush", 1.5, log, plain);
    VLog::m_log_by_stream_write = true;
    VLog::m_log_by_agent = false;
    bench::ratio("log line to this run's file, to fprintf with flush", 1.5, log, plain);

    // Twice as long a text is twice the work, and no more.
    const std::string text(200000, 'x'), half(text, 0, text.size() / 2);
    bench::ratio(
        "VLog.Confusion of a text, to both its halves", 1.5, [&] { VLog::Confusion(text); },
        [&] {
            VLog::Confusion(half);
            VLog::Confusion(half);
        });

    std::fclose(file);
    VLog::QuitGame();
    std::filesystem::remove_all(folder);
});

}  // namespace
