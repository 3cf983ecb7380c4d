/*
 * Hands batches of files to the DownloadManager of a running client and checks the files, the
 * result and the requests that come of them. offer() sets up the server's answers and gives the
 * matching list, AddBatchDownload() starts the batch, and hear() collects its result while
 * run_until() lets the client go on. TroubledUpdate puts answers in between that can fail and
 * recover during a batch, to see how many files are asked for at a time.
 */
#include "resources/update/download_manager.h"

#include "tests/update/update_fixture.h"

namespace client {
namespace {

// Batches of a client that plays.
class DownloadManagerTest : public UpdateTest {
protected:
    // Version 8 brings no files of its own, so the client ends up at 8 and what a test offers is
    // all there is to load. The Lua setting of 4 has the list of missing files written after each
    // fourth file.
    DownloadManagerTest() {
        install(7);
        studio.release(8, {});
        EXPECT_EQ(update(), "finished");
        LuaScriptMgr::Instance()->DoString(
            "ConfigTable = {EngineModule = {temp_remain_list_update_per_file = 4}}");
        ResService::Instance().Start();
    }

    static DownloadManager& downloads() { return DownloadManager::Instance(); }

    // The content of each file is its own path, so MD5 and size follow from it and a test can
    // compare read(path) with path. Numbers start at 0: offer("/a", 9) gives "/a0" to "/a8".
    DiffFileList offer(const std::string& folder, int count) {
        DiffFileList files;
        for (int i = 0; i < count; ++i) {
            const std::string path = folder + std::to_string(i);
            studio.http.answer(Studio::at(path), {.body = path, .delay = delay});
            files.add(path, {.md5 = CommonProxy::MD5Buffer(as_bytes(path)),
                             .version = 8,
                             .size = static_cast<std::int64_t>(path.size())});
        }
        return files;
    }

    // offer() copies this into its answers, so it has to be set before the call.
    std::chrono::milliseconds delay{0};
    std::vector<DownloadResult> results;
    // Results are appended, not overwritten, so that a batch that reports twice shows. The
    // callback refers to the fixture.
    DownloadAllComplete hear() {
        return [this](DownloadResult result) { results.push_back(result); };
    }
};

TEST_F(DownloadManagerTest, WritesDownNowAndThenWhatIsMissing) {
    downloads().AddBatchDownload(offer("/a", 9), hear());
    run_until([this] { return !results.empty(); });
    // After the eighth; not after the last.
    const auto missing =
        JsonHelper::ToObject<DiffFileList>(read("/pack/rawpack/tmp_download.json"));
    // Of nine files, the list was written after the fourth and the eighth, which leaves one. Each
    // path, and so each content, has three bytes.
    EXPECT_EQ(missing.list.size(), 1u);
    EXPECT_EQ(missing.size, 3);
    EXPECT_EQ(ResService::Instance().GetTempVersion(), 8);
}

TEST_F(DownloadManagerTest, AnUpdateOutlastsATunnel) {
    // Each call moves the clock on by 0.05 seconds, so pauses between attempts that go by this
    // clock pass without real waiting.
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.05; });
    const service::Answer refused{.fate = service::Fate::kRefused};
    const struct {
        std::string path;
        service::Answer in_the_end;
        DownloadResult result;
    } cases[] = {
        {"/over", {.body = "/over0"}, DownloadResult::SUCCESS},
        {"/for_ever", refused, DownloadResult::FAILED},
        {"/never_whole", {.body = "/never_whole0", .cut_after = 3}, DownloadResult::FAILED}};
    for (const auto& [name, in_the_end, result] : cases) {
        DiffFileList files = offer(name, 1);
        // Copied, since the list is moved into the batch below.
        const std::string path = files.list.begin()->first;
        // The backup refuses too, so the outcome hangs on the answers in turn: two refusals, then
        // the one of the case. "/never_whole0" has 13 bytes, of which a cut after 3 leaves too
        // few.
        studio.http.answer("/backup/" + path, refused);
        studio.http.answer_in_turn(Studio::at(path), {refused, refused, in_the_end});
        results.clear();
        downloads().AddBatchDownload(std::move(files), hear());
        run_until([this] { return !results.empty(); });
        EXPECT_THAT(results, testing::ElementsAre(result)) << name;
    }
}

// Its servers give `trouble` in place of any of 50 files, or of one, for as long as it stands.
class TroubledUpdate : public DownloadManagerTest {
protected:
    // `files` is initialized before this body runs, so offer() has already set plain answers;
    // these handlers take their place, for the main and the backup address. They look at `trouble`
    // with each request, which lets a test change it in the middle of a batch.
    TroubledUpdate() {
        engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.01; });
        for (const auto& [path, info] : files.list) {
            for (const std::string root : {"/res/", "/backup/"}) {
                studio.http.answer(root + path, [this, path = path](const service::Request&) {
                    const std::lock_guard guard(lock);
                    const bool fails = trouble && (troubled.empty() || troubled == path);
                    return fails ? *trouble : service::Answer{.body = path};
                });
            }
        }
    }

    void set_trouble(std::optional<service::Answer> answer) {
        const std::lock_guard guard(lock);
        trouble = std::move(answer);
    }
    // Of so many requests in vain.
    std::size_t files_asked_for(int failures) {
        // Counts different files, not requests: a file tried three times counts once. Older
        // requests are forgotten first, and the log is compared with its count at the start, so
        // earlier failures don't matter.
        studio.http.forget_requests();
        const int before = logged("Retry_Download_Resource");
        run_until([=] { return logged("Retry_Download_Resource") >= before + failures; });
        return std::ranges::count_if(
            files.list, [this](const auto& file) { return studio.requests(file.first) > 0; });
    }
    DownloadResult result() {
        run_until([this] { return !results.empty(); });
        // Emptied as it is read, so that the next call waits for the next batch.
        return std::exchange(results, {}).front();
    }

    std::mutex lock;
    std::optional<service::Answer> trouble;
    // Empty means that all files are in trouble. Set it before a batch begins.
    std::string troubled;  // the one
    const DiffFileList files = offer("/a", 50);
};

TEST_F(TroubledUpdate, AsksForOneFileAloneUntilSomethingComes) {
    set_trouble(service::Answer{.status = 500});
    downloads().AddBatchDownload(files, hear());
    // 36 failures over 12 files are three for each: at first, 12 files are asked for side by side.
    EXPECT_EQ(files_asked_for(3 * 12), 12u);
    // At three failures a file, 9 failures take three files, and a fourth if the count begins in
    // the middle of one.
    EXPECT_LE(files_asked_for(3 * 3), 4u) << "one after the other";
    // This is an empty optional, not an empty answer: from here on the handlers give the right
    // content.
    set_trouble({});
    EXPECT_EQ(result(), DownloadResult::SUCCESS);
}

TEST_F(TroubledUpdate, StillAsksForOneFileAloneAfterAnError) {
    set_trouble(service::Answer{.body = "wrong"});
    DiffFileList first;
    first.add(files.list.begin()->first, files.list.begin()->second);
    downloads().AddBatchDownload(std::move(first), hear());
    EXPECT_EQ(result(), DownloadResult::MD5_NOT_MATCH);
    downloads().AddBatchDownload(files, hear());
    // Three failures of a new batch, and all of one file: the caution learned from the first batch
    // outlasts it. Otherwise up to three files would show here.
    EXPECT_EQ(files_asked_for(3), 1u);
    EXPECT_EQ(result(), DownloadResult::MD5_NOT_MATCH);
    set_trouble({});
    downloads().AddBatchDownload(files, hear());
    EXPECT_EQ(result(), DownloadResult::SUCCESS);
}

TEST_F(TroubledUpdate, OneFileHoldsUpNoOther) {
    troubled = "/a7";
    for (const service::Answer& answer :
         {service::Answer{.status = 404}, service::Answer{.body = "wrong"}}) {
        set_trouble(answer);
        downloads().AddBatchDownload(files, hear());
        EXPECT_NE(result(), DownloadResult::SUCCESS);
        for (const auto& [path, info] : files.list) {
            EXPECT_EQ(read(path), path == troubled ? "none" : path);
            // The second round must find none of the first round's files, or it would prove
            // nothing. Removing the troubled file, which isn't there, does no harm.
            std::filesystem::remove(Util::GetWritablePath(path));
        }
    }
}

TEST_F(DownloadManagerTest, NothingElseThanAnUpdateIsWrittenDown) {
    // The list is dropped; just the answers are needed, as this batch is given by paths.
    offer("/a", 9);
    std::vector<std::string> paths;
    // Blanks around a path don't belong to it, and "/a0" comes a second time below.
    for (int i = 0; i < 9; ++i) paths.push_back(" /a" + std::to_string(i) + " ");
    paths.push_back("/a0");
    // Bare paths bring no MD5 to compare with. The switch is static, so it is turned on again
    // below for the tests that follow.
    WWWDownloader2::BCheckMd5 = false;
    downloads().AddBatchDownload(paths, 9 << 20, hear());
    // The size goes in as 9 << 20 and comes out in units of 1 << 20.
    EXPECT_EQ(downloads().GetTotalDownSize(), 9);
    run_until([this] { return !results.empty(); });
    WWWDownloader2::BCheckMd5 = true;
    EXPECT_EQ(read("/a8"), "/a8");
    EXPECT_EQ(read("/pack/rawpack/tmp_download.json"), "none");
}

TEST_F(DownloadManagerTest, LateFilesOfAnEarlierBatchDontCountForThis) {
    delay = std::chrono::milliseconds(100);
    downloads().AddBatchDownload(offer("/early", 3), [](DownloadResult) { FAIL(); });
    // A few frames get the early requests going, while their answers take 100 ms.
    for (int i = 0; i < 5; ++i) client->run_frame();

    DiffFileList files = offer("/late", 3);
    // Wanted by both batches: the download under way has to serve the second one, hence the single
    // request at the end.
    files.add("/early0", {.md5 = CommonProxy::MD5Buffer(as_bytes("/early0")), .version = 8});
    downloads().AddBatchDownload(std::move(files), hear());
    run_until([this] { return !results.empty(); });
    EXPECT_THAT(results, testing::ElementsAre(DownloadResult::SUCCESS));
    EXPECT_EQ(read("/late2") + read("/early0"), "/late2/early0");
    EXPECT_EQ(studio.requests("/early0"), 1u);
}

TEST_F(DownloadManagerTest, ABatchMayBeginTheNext) {
    // Each callback starts a batch from within the one that ends, so the manager must be done with
    // the old batch before it calls. The first two are empty, one by list and one by paths, and
    // have to report nonetheless.
    downloads().AddBatchDownload(DiffFileList(), [this](DownloadResult) {
        downloads().AddBatchDownload({}, 0, [this](DownloadResult) {
            downloads().AddBatchDownload(offer("/a", 1), [this](DownloadResult) {
                downloads().AddBatchDownload(offer("/b", 1), hear());
            });
        });
    });
    run_until([this] { return !results.empty(); });
    EXPECT_EQ(read("/a0") + read("/b0"), "/a0/b0");
}

}  // namespace
}  // namespace client
