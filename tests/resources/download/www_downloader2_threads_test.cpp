/*
 * Runs downloads against a local HTTP service and compares the results, the files on disk and the
 * requests that arrived. A test scripts the answers, with cuts, refusals or ignored ranges, then
 * asks for a file and runs frames until its result comes. The limits in WWWDownloader2 and
 * DownloadQueue are static, so a test that needs other values sets them before it asks. Files
 * above the size limit leave a part on disk that a later download can continue.
 */
#include "resources/download/www_downloader2.h"
#include "tests/resources/download_fixture.h"

namespace client {
namespace {

using enum DownloadResult;
using testing::ElementsAre;

class Downloader : public DownloadTest {
protected:
    Downloader() {
        WWWDownloader2::sizeAllowResumeDownload = 1000;
        // With no retries a 503 ends the download. A transfer that was cut is still continued at
        // once, since that does not count as a retry.
        DownloadQueue::m_download_max_retry_time = 0;
    }

    const service::Answer busy{.status = 503};

    // Makes 20,003 bytes, well above the limit of 1000, so these files can be resumed.
    static std::string text(char letter) { return std::string(20'000, letter) + "end"; }
    // Gives the range headers in order of arrival; an empty string means that the whole file was
    // asked for.
    std::vector<std::string> ranges(const std::string& path) const {
        std::vector<std::string> ranges;
        for (const service::Request& r : studio.requests(at(path))) {
            ranges.push_back(r.header("range"));
        }
        return ranges;
    }
    // It has kept silent twice, and somebody tries it.
    static void leave_out(DownloadServer& server) {
        const auto now = DownloadServer::Clock::now();
        // The silences lie nine seconds apart because two at the same moment would count as one.
        for (const int ago : {9, 0}) {
            server.kept_silent(std::chrono::seconds(1), 0, now - std::chrono::seconds(ago));
        }
        // Uses up the single try that is left, so the next caller is turned away.
        server.takes_next();
    }
    // Counts whatever else lies in the file's folder, such as unfinished parts. The folder must
    // exist, or the iterator throws.
    std::size_t files_beside(const std::string& path) const {
        std::size_t count = 0;
        const auto folder = std::filesystem::path(writable + path).parent_path();
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            count += entry.path() != writable + path;
        }
        return count;
    }
};

TEST_F(Downloader, ContinuesALargeFileInALaterRun) {
    const std::string path = "/large/a", old = "the old one", now = text('a');
    make_file(writable + path, old);
    service().UpdateRes(path, 1, "");
    // The first download gets 5000 bytes, asks for the rest and meets the 503. The third answer is
    // left for the next run.
    studio.answer_in_turn(at(path), {{.body = now, .cut_after = 5000}, busy, {.body = now}});
    EXPECT_EQ(download(request(path, 2, now)), FAILED);
    EXPECT_EQ(content(writable + path), old);
    EXPECT_EQ(service().GetLocalResVersion(path), 1);

    // A new instance has lost what was in memory, so the resumed range must come from what is on
    // disk.
    ResService::DestroyInstance();
    service().Reset();
    service().Start();
    EXPECT_EQ(download(request(path, 2, now)), SUCCESS);
    EXPECT_EQ(content(writable + path), now);
    EXPECT_EQ(service().GetLocalResVersion(path), 2);
    EXPECT_THAT(ranges(path), ElementsAre("", "bytes=5000-", "bytes=5000-"));
    EXPECT_EQ(files_beside(path), 0u);
}

TEST_F(Downloader, StartsAgainForANewerVersionOrADamagedHalf) {
    const std::string path = "/large/a", first = text('a'), second = text('b');
    // Version 2 does not continue the part of version 1 and asks for everything. The last download
    // has the same version but another checksum: it adds the end of first to 6000 bytes of second,
    // finds a mismatch and fetches the whole file again.
    studio.answer_in_turn(at(path), {{.body = first, .cut_after = 5000},
                                     busy,
                                     {.body = second, .cut_after = 6000},
                                     busy,
                                     {.body = first},
                                     {.body = first}});
    EXPECT_EQ(download(request(path, 1, first)), FAILED);
    EXPECT_EQ(download(request(path, 2, second)), FAILED);
    // The server has changed its mind without a new version.
    EXPECT_EQ(download(request(path, 2, first)), SUCCESS);
    EXPECT_EQ(content(writable + path), first);
    EXPECT_THAT(ranges(path), ElementsAre("", "bytes=5000-", "", "bytes=6000-", "bytes=6000-", ""));
}

TEST_F(Downloader, TakesAWholeFileFromAServerWithoutRanges) {
    // Without the checksum, a whole body appended to the 5000 bytes would go unnoticed, so the
    // content is compared below.
    WWWDownloader2::BCheckMd5 = false;
    const std::string path = "/large/a", now = text('a');
    studio.answer_in_turn(at(path), {{.body = now, .cut_after = 5000},
                                     {.body = now, .ranges = service::Ranges::kIgnored}});
    EXPECT_EQ(download(request(path, 1, now)), SUCCESS);
    EXPECT_EQ(content(writable + path), now);
}

TEST_F(Downloader, TakesAFileInPieces) {
    const std::string path = "/large/a", now(1'000'000, 'a');
    // One limit is far below the file's size and the other equals it; the requests must be the
    // same. Pieces of 300,000 bytes make four requests, the last for 100,000.
    for (const std::int64_t small : {100, 1'000'000}) {
        WWWDownloader2::sizeAllowResumeDownload = small;
        studio.answer(at(path), {.body = now, .cut_after = 300'000});
        studio.forget_requests();
        EXPECT_EQ(download(request(path, 1, now)), SUCCESS);
        EXPECT_THAT(ranges(path),
                    ElementsAre("", "bytes=300000-", "bytes=600000-", "bytes=900000-"));
        // Otherwise the second round would find the finished file and ask for nothing.
        std::filesystem::remove(writable + path);
    }
    // Two rounds of a million bytes: the continued pieces are not counted twice.
    EXPECT_EQ(service().GetDownloadSizeForProgress(), 2 * std::ssize(now));
}

TEST_F(Downloader, LosesNothingToAHotelsPage) {
    const std::string path = "/large/a", now = text('a');
    studio.answer_in_turn(at(path), {{.body = now, .cut_after = 5000},
                                     {.body = "Welcome", .ranges = service::Ranges::kIgnored},
                                     {.body = now}});
    EXPECT_EQ(download(request(path, 1, now)), MD5_NOT_MATCH);
    EXPECT_EQ(download(request(path, 1, now)), SUCCESS);
    // The page spoiled one attempt but did not replace the 5000 bytes already kept.
    EXPECT_EQ(studio.requests().back().header("range"), "bytes=5000-");
}

TEST_F(Downloader, GoesOnWithWhatAnEarlierClientLeft) {
    const std::string now = text('a');
    for (const std::string path : {"/large/same", "/large/other"}) {
        make_file(writable + path, now.substr(0, 7000));
        // The part lies under the final name, with its version beside it. Version 2 matches and is
        // continued from 7000; version 1 is fetched from the start.
        make_file(writable + path + ".version", path == "/large/same" ? "2" : "1");
        studio.answer(at(path), {.body = now});
        EXPECT_EQ(download(request(path, 2, now)), SUCCESS);
        EXPECT_EQ(content(writable + path), now);
    }
    EXPECT_THAT(ranges("/large/same"), ElementsAre("bytes=7000-"));
    EXPECT_THAT(ranges("/large/other"), ElementsAre(""));
    // The one neighbour is the other file, so the version files and parts are gone.
    EXPECT_EQ(files_beside("/large/same"), 1u);
}

TEST_F(Downloader, FetchesNothingThatIsThereAlready) {
    for (const std::string& now : {std::string("small"), text('a'), std::string()}) {
        const std::string path = "/file" + std::to_string(now.size());
        make_file(writable + path, now);
        service().CreateNewLoadQuest(request(path, 4, now));
        EXPECT_EQ(answer().Result, SUCCESS);
        EXPECT_EQ(service().GetLocalResVersion(path), 4);
    }
    EXPECT_TRUE(studio.requests().empty());
}

TEST_F(Downloader, KeepsInMemoryNoMoreThanTheLimitWhateverWasAnnounced) {
    const std::string path = "/grown/a", now = text('a');
    // Both servers send 20,003 bytes where ten were announced. The mismatch must not even leave a
    // folder behind.
    for (const std::string root : {"/res", "/backup"}) studio.answer(at(path, root), {.body = now});
    EXPECT_EQ(download(request(path, 1, "ten bytes!")), MD5_NOT_MATCH);
    EXPECT_FALSE(std::filesystem::exists(writable + "/grown"));

    for (const int version : {1, 2}) {  // the second finds it there
        DownResInfo unknown = request(path, version, now);
        // With no size given, the body passes the limit as it arrives. It then ends up on disk,
        // without a Buffer, and the answer reports the size that really came.
        unknown.size = 0;
        service().CreateNewLoadQuest(unknown);
        const DownResInfo grown = answer();
        EXPECT_EQ(grown.Result, SUCCESS);
        EXPECT_FALSE(grown.Buffer);
        EXPECT_EQ(grown.size, std::ssize(now));
        EXPECT_EQ(content(writable + path), now);
        EXPECT_EQ(files_beside(path), 0u);
    }
}

TEST_F(Downloader, EndsAFileWhereItsListDoes) {
    for (const std::string& now : {std::string(), std::string("small"), text('a')}) {
        const std::string path = "/file" + std::to_string(now.size());
        studio.answer(at(path), {.body = now + std::string(20 << 20, 'x')});
        EXPECT_EQ(download(request(path, 1, now)), SUCCESS);
        EXPECT_EQ(content(writable + path), now);
        // The body carries 20 MiB too much. Sending less than 15 shows that the client stopped
        // reading early; the wide margin leaves room for data already under way.
        for (const auto& asked : studio.requests(at(path))) EXPECT_LT(asked.sent, 15 << 20);
    }
}

TEST_F(Downloader, TakesWhatIsWholeHoweverTheAnswerEnded) {
    for (const std::string& now : {std::string("small"), text('a')}) {
        const std::string path = "/file" + std::to_string(now.size());
        // The connection breaks exactly where the wanted bytes end, before the rest of the body.
        // The file is complete, so a second request would be wasted.
        studio.answer(at(path), {.body = now + "more", .cut_after = std::ssize(now)});
        EXPECT_EQ(download(request(path, 1, now)), SUCCESS);
        EXPECT_EQ(studio.requests(at(path)).size(), 1u);
    }
}

TEST_F(Downloader, KeepsWhatComesWithoutTheCheck) {
    WWWDownloader2::BCheckMd5 = false;
    studio.answer(at("/a"), {.body = "unexpected"});
    studio.answer(at("/empty"), {.body = ""});
    service().CreateNewLoadQuest(request("/a", 1, "expected"));
    const DownResInfo a = answer();
    // The answer describes the ten bytes that came, not the eight that were asked for.
    EXPECT_EQ(a.md5, CommonProxy::MD5Buffer(as_bytes("unexpected")));
    EXPECT_EQ(a.size, 10);
    EXPECT_EQ(download(request("/empty", 1, "")), SUCCESS);
    EXPECT_EQ(content(writable + "/empty"), "");
    EXPECT_EQ(service().GetLocalResVersion("/empty"), 1);
}

TEST_F(Downloader, TakesTheOtherServerWhileOneKeepsSilent) {
    // A first attempt prefers /res and a retry /backup, but a silent server gives way to the
    // other. With both silent, the retry takes /res. A backup that is behind loses its retries,
    // yet still serves a small file when /res is silent; a large one stays with /res.
    struct {
        int retries;
        bool first_is_silent, backup_is_silent, backup_is_behind;
        std::string file, asked;
    } const cases[] = {
        {0, true, false, false, "small", "/backup"}, {1, false, false, false, "small", "/backup"},
        {1, false, true, false, "small", "/res"},    {1, true, true, false, "small", "/res"},
        {1, false, false, true, "small", "/res"},    {0, true, false, true, "small", "/backup"},
        {0, true, false, true, text('a'), "/res"}};
    for (const auto& one : cases) {
        // Fresh servers keep one case from affecting the next. Declared first, they outlive the
        // downloader that was given them.
        DownloadServers servers;
        WWWDownloader2 downloader([](std::span<Arrival>) {}, servers);
        if (one.first_is_silent) leave_out(servers.first);
        if (one.backup_is_silent) leave_out(servers.backup);
        if (one.backup_is_behind) {
            servers.backup_is_behind_until = DownloadServer::Clock::now() + std::chrono::minutes(1);
        }
        studio.forget_requests();
        DownResInfo info = request("/a", 1, one.file);
        info.RetryTime = one.retries;
        info.WasCutOff = one.retries > 0;
        downloader.Start(1);
        downloader.StartRequestGetEx(info);
        run_until([&] { return !studio.requests().empty(); });
        // The pointer difference prints the index of the failing case.
        EXPECT_EQ(requested().front(), at("/a", one.asked)) << &one - cases;
    }
}

// Behind a balancer, the kept one leads to the machine that still has the old file.
TEST_F(Downloader, TriesAgainOverANewConnection) {
    // Without a backup the retry must go to the same server, so a new connection is the difference
    // that counts.
    ClientInfo::resRootBak.clear();
    DownloadQueue::m_download_max_retry_time = 1;
    studio.answer_in_turn(at("/a"), {{.body = "old"}, {.body = "new"}});
    studio.answer(at("/b"), {.body = "b"});
    EXPECT_EQ(download(request("/a", 1, "new")), SUCCESS);
    EXPECT_EQ(download(request("/b", 1, "b")), SUCCESS);
    const auto sent = studio.requests();
    EXPECT_NE(sent.at(0).connection, sent.at(1).connection);
    EXPECT_EQ(sent.at(1).connection, sent.at(2).connection) << "others keep it";
}

TEST_F(Downloader, LeavesSmallArchivesUnrecorded) {
    studio.answer(at("/a.zip"), {.body = "archive"});
    DownResInfo archive = request("/a.zip", 3, "archive");
    archive.FileType = FileType::ZipFile;
    EXPECT_EQ(download(archive), SUCCESS);
    EXPECT_EQ(content(writable + "/a.zip"), "archive");
    // The file is written, but version 3 is not recorded for it.
    EXPECT_EQ(service().GetLocalResVersion("/a.zip"), 0);
}

TEST_F(Downloader, RefusesPathsThatLeadOut) {
    const std::string path = "/../outside";
    for (const std::string& now : {std::string("small"), text('a')}) {
        // Both servers have the file, so a missing answer cannot be what makes the download fail.
        // Both sizes are tried, below and above the limit.
        for (const std::string root : {"/res", "/backup"}) {
            studio.answer(at(path, root), {.body = now});
        }
        EXPECT_EQ(download(request(path, 1, now)), FAILED);
    }
    EXPECT_FALSE(file_exists(folder + "/outside"));
}

}  // namespace
}  // namespace client
