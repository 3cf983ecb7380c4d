// The client is killed again and again while it updates its files, and started anew.
#include <random>

#include "tests/resources/download_fixture.h"
#include "tests/resources/updated_files.h"
#include "tests/support/process.h"

namespace client {
namespace {

using namespace updated_files;

constexpr int kKills = 12;

class KilledTest : public DownloadTest {
protected:
    Process start_client() {
        return Process(
            {Process::own_folder() / "downloading_client", writable, studio.url("/res")});
    }

    // Every file is the old one or the new one, and the new one if it's recorded so. Gives how many
    // are.
    int check_files() {
        service().Reset();
        int updated = 0;
        for (int file = 0; file < kCount; ++file) {
            const std::string path = path_of(file), found = content(writable + path);
            const bool is_new = found == content_of(file, kNew);
            EXPECT_TRUE(is_new || found == content_of(file, kOld)) << path;
            if (service().GetLocalResVersion(path) == kNew) {
                EXPECT_TRUE(is_new) << path;
                ++updated;
            }
        }
        service().CloseAllDB();
        return updated;
    }
};

TEST_F(KilledTest, LosesNothingAndFetchesNothingTwice) {
    for (int file = 0; file < kCount; ++file) {
        const std::string path = path_of(file), now = content_of(file, kNew);
        make_file(writable + path, content_of(file, kOld));
        service().UpdateRes(path, kOld, "");
        studio.answer(at(path), {.body = now, .pace = file < kSmall ? 400'000 : 1'000'000});
    }
    service().CloseAllDB();

    std::mt19937 random(std::random_device{}());
    int kills = 0;
    for (; kills < kKills && check_files() < kCount; ++kills) {
        const std::size_t before = studio.requests().size();
        Process client = start_client();
        ASSERT_TRUE(client.comes_to("downloading"));
        // It asks for nothing when only the names of complete files are still to be recorded.
        while (client.runs() && studio.requests().size() == before) std::this_thread::yield();
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 100));
        client.kill();
    }
    EXPECT_EQ(start_client().end(), 0);
    EXPECT_EQ(check_files(), kCount);

    // Only the small files that were on their way come again, and large ones never go back.
    constexpr int kThreads = 6;
    int small = 0;
    std::map<std::string, long> reached;
    for (const service::Request& request : studio.requests()) {
        if (std::stoi(request.path().substr(request.path().rfind('/') + 1)) < kSmall) {
            ++small;
            continue;
        }
        const std::string range = request.header("range");
        const long first = range.empty() ? 0 : std::stol(range.substr(range.find('=') + 1));
        EXPECT_GE(first, reached[request.path()]);
        reached[request.path()] = first;
    }
    EXPECT_LE(small, kSmall + kills * kThreads);
    for (const auto& [path, first] : reached) EXPECT_GT(first, 0) << path;
}

}  // namespace
}  // namespace client
