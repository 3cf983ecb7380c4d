// Kills a client again and again while it updates, or cuts its power, and looks at what is left
// each time. For more than the few of a normal test run:
//
//     UPDATE_KILLS=200 POWER_CUTS=100 update_tests --gtest_filter='KilledClient*'
#include <csignal>
#include <cstdio>
#include <random>
#include <set>

#include "resources/store/sql_tools.h"
#include "tests/support/process.h"
#include "tests/update/update_fixture.h"

namespace client {
namespace {

using std::chrono::milliseconds;

// One run of the client in a process of its own.
class ClientRun {
public:
    explicit ClientRun(const UpdatingClient::Settings& s)
        : process_({Process::own_folder() / "updating_client", s.package, s.home, s.config_url}) {}

    // Reads on until the client comes to that step, or to its end.
    bool comes_to(std::string_view step) {
        constexpr std::string_view kMark = "step ";
        while (const auto line = process_.line()) {
            if (line->starts_with(kMark)) {
                last_step = line->substr(kMark.size());
                if (last_step == step) return true;
            } else {
                errors += *line + "\n";
            }
        }
        return false;
    }

    void kill() { process_.kill(); }
    // True when it was killed, and false when it had come to its end.
    bool was_killed() {
        comes_to("its end");
        const int result = process_.end();
        if (result == -SIGKILL) return true;
        EXPECT_EQ(result, 0) << errors;
        return false;
    }

    std::string last_step, errors;

private:
    Process process_;
};

class KilledClient : public UpdateTest {
protected:
    KilledClient() {
        for (int i = 0; i < 1500; ++i) studio.files["/same/" + std::to_string(i)] = {7, "same"};
        studio.manner.delay = milliseconds(4);
    }

    // 200 files that change with every release; a few of them are large.
    void release(int version, Studio::Form form) {
        // With every other release, somebody installs a package over what is there: the whole game
        // and a part of it in turn.
        if (version % 2 == 0) {
            install(version - 1, version % 4 == 0 ? 1 : CommonProxy::kFullPackage);
        }
        Studio::Files changed;
        for (int i = 0; i < 200; ++i) {
            std::string content = std::to_string(i) + " of version " + std::to_string(version);
            content.resize(i % 50 == 0 ? 60'000 : 500, '.');
            changed["/files/" + std::to_string(i)] = content;
        }
        before = studio.files;
        studio.release(version, changed, form);
        if (form == Studio::kPlain) {
            // The service also lists what the client has, so that there is something to check.
            auto& list = studio.answer["diff_file_list"]["list"];
            for (const auto& [path, file] : before) {
                if (file.version == 7) list[path] = {{"version", 7}, {"md5", ""}, {"size", 4}};
            }
            studio.tell();
        }
        complete.clear();
        studio.http.forget_requests();
    }

    // Whatever moment it was: each file is the old one or the new one, and what was complete before
    // this run wasn't asked for in it.
    void look_at_what_is_left() {
        for (const service::Request& request : studio.http.requests()) {
            EXPECT_FALSE(complete.contains(request.path())) << request.path() << " came twice";
        }
        studio.http.forget_requests();
        for (const auto& [path, file] : studio.files) {
            const std::string content = read(path);
            if (content == file.content) {
                complete.insert(Studio::at(path));
            } else if (content != "none") {
                EXPECT_EQ(content, before[path].content) << path;
            }
        }
    }

    void expect_up_to_date() {
        const SQLTools::Db db = SQLTools::OpenDB(settings.home + "/pack/rawpack/update_res.vzdb");
        for (const auto& [path, file] : studio.files) {
            if (file.version == 7) continue;  // from the package
            EXPECT_EQ(read(path), file.content) << path;
            Statement row(db.get(), "select version, md5 from update_file_info where path = ?",
                          path);
            ASSERT_TRUE(row.step()) << path;
            EXPECT_EQ(row.integer(0), file.version) << path;
            EXPECT_EQ(row.text(1), CommonProxy::MD5Buffer(as_bytes(file.content))) << path;
        }
        Statement version(db.get(),
                          "select info_value from client_info where info_type = 'local_version'");
        ASSERT_TRUE(version.step());
        EXPECT_EQ(version.integer(0), studio.version);
    }

    std::map<std::string, Studio::File> before;  // the release before
    std::set<std::string> complete;              // requests that must not come any more
};

TEST_F(KilledClient, GoesOnWhereItStood) {
    const char* const wanted = std::getenv("UPDATE_KILLS");
    const int kills = wanted ? std::atoi(wanted) : 1000;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(wanted ? 36'000 : 12);
    const auto goes_on = [&](int killed) {
        return killed < kills && std::chrono::steady_clock::now() < end && !HasFailure();
    };
    const unsigned seed = std::random_device()();
    SCOPED_TRACE("seed " + std::to_string(seed));
    std::mt19937 random(seed);

    constexpr const char* kSteps[][4] = {
        {"FirstTimeGame", "ResourceCheck", "FileDownload", "UpdateFinish"},
        {"ConfigRequest", "FileDownload", "FileExtract", "UpdateFinish"}};
    std::map<std::string, int> killed_in;
    int killed = 0;
    for (int version = 8; goes_on(killed); ++version) {
        const auto form = version % 2 == 0 ? Studio::kPlain : Studio::kArchives;
        release(version, form);
        int attempt = 0;
        for (bool done = false; !done;) {
            ClientRun run(settings);
            // After two rounds through the steps it may come to its end.
            if (++attempt <= 8 && goes_on(killed) && run.comes_to(kSteps[form][attempt % 4])) {
                std::this_thread::sleep_for(milliseconds(1 << random() % 8));
                run.kill();
            }
            done = !run.was_killed();
            killed += !done;
            if (!done) ++killed_in[run.last_step];
            look_at_what_is_left();
        }
        expect_up_to_date();
    }
    std::printf("%d kills\n", killed);
    for (const auto& [step, times] : killed_in) std::printf("%5d in %s\n", times, step.c_str());
    if (killed < 100) return;
    for (const char* step :
         {"ConfigRequest", "ResourceCheck", "FileDownload", "FileExtract", "UpdateFinish"}) {
        EXPECT_GT(killed_in[step], 0) << step;
    }
}

TEST_F(KilledClient, LosesNothingWhenThePowerGoes) {
    namespace fs = std::filesystem;
    const char* const wanted = std::getenv("POWER_CUTS");
    const std::size_t started_again = wanted ? std::atoi(wanted) : 3;  // of each update
    const std::string home = settings.home, cuts = folder + "/cuts";

    // Each file is the old one or the new one, and no row or version says more than is true. Gives
    // the version.
    const auto look_at = [this](const fs::path& cut) {
        settings.home = Util::m_persistent_data_path = cut;
        const SQLTools::Db db = SQLTools::OpenOrCreateDB("pack/rawpack/update_res.vzdb", false);
        EXPECT_TRUE(db);
        const auto number = [&db](const char* query, const std::string& key) {
            Statement row(db.get(), query, key);
            return row.step() ? row.integer(0) : 0;
        };
        const int version =
            number("select info_value from client_info where info_type = ?", "local_version");
        for (const auto& [path, file] : studio.files) {
            if (file.version == 7) continue;
            const int row = number("select version from update_file_info where path = ?", path);
            EXPECT_TRUE(row == file.version || version != studio.version) << path;
            const std::string content = read(path),
                              old = before.contains(path) ? before[path].content : "none";
            EXPECT_TRUE(content == file.content || (content == old && row != file.version)) << path;
        }
        return version;
    };

    // The first is also the first start. Archives need fewer syncs.
    for (const auto& [version, form, one_in] :
         {std::tuple(8, Studio::kPlain, "20"), {9, Studio::kArchives, "4"}}) {
        SCOPED_TRACE(version);
        release(version, form);
        Process recorded({Process::own_folder() / "updating_client", settings.package, home,
                          settings.config_url, cuts, one_in});
        ASSERT_FALSE(recorded.comes_to("its end"));
        ASSERT_EQ(recorded.end(), 0);
        EXPECT_EQ(look_at(cuts + "/last"), version);

        std::vector<fs::path> left(fs::directory_iterator(cuts), {});
        std::ranges::shuffle(left, std::random_device());
        for (std::size_t i = 0; i < left.size() && !HasFailure(); ++i) {
            SCOPED_TRACE(left[i]);
            if (i < started_again) {
                settings.home = left[i].string() + " again";
                fs::copy(left[i], settings.home, fs::copy_options::recursive);
                EXPECT_FALSE(ClientRun(settings).was_killed());
                expect_up_to_date();
            }
            look_at(left[i]);
        }
        std::printf("%zu power cuts, %zu started again\n", left.size(),
                    std::min(left.size(), started_again));
        fs::remove_all(cuts);
    }
}

}  // namespace
}  // namespace client
