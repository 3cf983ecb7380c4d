// The client is killed again and again while it updates its files, and started anew.
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <random>

#include "tests/resources/download_fixture.h"

namespace client {
namespace {

constexpr int kSmall = 60, kLarge = 2, kKills = 12, kOld = 1, kNew = 2;

std::string path_of(int file) {
    return "/folder" + std::to_string(file % 5) + "/" + std::to_string(file);
}
std::string content_of(int file, int version) {
    const std::size_t size = file < kSmall ? 10'000 : 400'000;
    return std::string(size, static_cast<char>('a' + file % 20)) + std::to_string(version);
}

// What the killed process does; the test below starts it with its folder and the server.
TEST(Killed, DISABLED_Client) {
    Util::m_persistent_data_path = std::getenv("CLIENT_FOLDER");
    ClientInfo::resRoot = std::getenv("CLIENT_SERVER");
    WWWDownloader2::sizeAllowResumeDownload = 100'000;
    ResService& service = ResService::Instance();
    service.Reset();
    service.Start();
    int waiting = 0;
    const auto heard = make_download_callback([&](const DownResInfo& info) {
        ASSERT_EQ(info.Result, DownloadResult::SUCCESS);
        --waiting;
    });
    for (int file = 0; file < kSmall + kLarge; ++file) {
        DownResInfo info;
        info.Path = path_of(file);
        if (!service.CheckIsNeedUpdate(info.Path, kNew)) continue;
        const std::string content = content_of(file, kNew);
        info.OutputPath = Util::GetWritablePath(info.Path);
        info.md5 = CommonProxy::MD5Buffer(as_bytes(content));
        info.size = static_cast<std::int64_t>(content.size());
        info.version = kNew;
        info.priority = file < kSmall ? DownloadPRI_Common : DownloadPRI_High;
        info.Callback = heard;
        service.CreateNewLoadQuest(info);
        ++waiting;
    }
    while (waiting > 0 && !testing::Test::HasFailure()) service.Update(0);
    ResService::DestroyInstance();
}

class KilledTest : public DownloadTest {
protected:
    pid_t start_client() {
        const std::string place = "CLIENT_FOLDER=" + writable;
        const std::string server = "CLIENT_SERVER=" + studio.url("/res");
        const char* const arguments[] = {"client", "--gtest_filter=Killed.DISABLED_Client",
                                         "--gtest_also_run_disabled_tests", "--gtest_brief=1",
                                         nullptr};
        const char* const environment[] = {place.c_str(), server.c_str(), nullptr};
        pid_t client = 0;
        EXPECT_EQ(posix_spawn(&client, "/proc/self/exe", nullptr, nullptr,
                              const_cast<char**>(arguments), const_cast<char**>(environment)),
                  0);
        return client;
    }

    // Every file is the old one or the new one, and the new one if it's recorded so. Gives how many
    // are.
    int check_files() {
        service().Reset();
        int updated = 0;
        for (int file = 0; file < kSmall + kLarge; ++file) {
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
    for (int file = 0; file < kSmall + kLarge; ++file) {
        const std::string path = path_of(file), now = content_of(file, kNew);
        make_file(writable + path, content_of(file, kOld));
        service().UpdateRes(path, kOld, "");
        studio.answer(at(path), {.body = now, .pace = file < kSmall ? 400'000 : 1'000'000});
    }
    service().CloseAllDB();

    std::mt19937 random(std::random_device{}());
    int kills = 0;
    for (; kills < kKills && check_files() < kSmall + kLarge; ++kills) {
        const std::size_t before = studio.requests().size();
        const pid_t client = start_client();
        while (studio.requests().size() == before && waitpid(client, nullptr, WNOHANG) == 0) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 60));
        kill(client, SIGKILL);
        waitpid(client, nullptr, 0);
    }
    int status = -1;
    waitpid(start_client(), &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(check_files(), kSmall + kLarge);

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
