/*
 * Sets the download service against servers with prepared answers and checks who is told of a
 * result, which requests go out in which order, and what ends up on disk. The tests of the first
 * fixture queue quests themselves; Update() carries them on until a callback gets the result.
 * Those of the second also run the engine's frames and let the service fetch what a list names as
 * missing from a partial client. Thread count, resume limit, backup address and clock are static
 * state shared with the service, so tests set them before the step that depends on them.
 */
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "resources/download/download_queue.h"
#include "resources/download/leftovers.h"
#include "tests/resources/download_fixture.h"

namespace client {
namespace {

using enum DownloadResult;
using testing::ElementsAre;
using testing::IsEmpty;

class Queue : public DownloadTest {
protected:
    // The new number takes effect in a new instance, so the old one is destroyed first. Quests
    // would go with it, so call this before queuing any.
    void one_thread() {
        DownloadQueue::m_download_thread_num = 1;
        ResService::DestroyInstance();
        service().Reset();
    }
};

TEST_F(Queue, DownloadsAFileOnceForAllWhoAsk) {
    publish({{"/a", {3, "content"}}});
    std::string calls;
    const auto caller = [&](const std::string& name) {
        return make_download_callback([&calls, name](const DownResInfo& info) {
            EXPECT_EQ(info.Result, SUCCESS);
            EXPECT_EQ(text_of(info.Buffer), "content");
            calls += name;
        });
    };
    const auto first = caller("1"), second = caller("2");
    // The callback first is handed in twice but called once: the result is 123, not 1123. The
    // paths "a" and "/a" mean the same file.
    for (const auto& callback : {first, second, first}) {
        service().CreateNewLoadQuest("a", DownloadPRI_Common, callback);
    }
    // The download is under way when the third caller asks and joins it, hence the single request.
    service().Update(0);
    service().CreateNewLoadQuest("/a", DownloadPRI_Common, caller("3"));
    run_until([&] { return !calls.empty(); });
    EXPECT_EQ(calls, "123");
    EXPECT_EQ(content(writable + "/a"), "content");
    EXPECT_FALSE(service().CheckIsNeedUpdate("/a"));
    EXPECT_EQ(studio.requests().size(), 1u);
    EXPECT_EQ(studio.requests()[0].target, "/res//a?v=9");
}

TEST_F(Queue, SendsTheMostUrgentFirst) {
    // With one thread, requests reach the server in the order of the queue. Start() comes after
    // the last quest, or the first one would be sent before the others could overtake it.
    one_thread();
    const auto ask = [&](const std::string& path, int priority) {
        studio.answer(at(path), {.body = path});
        service().CreateNewLoadQuest(request(path, 1, path, priority));
    };
    ask("/late", DownloadPRI_Bottom);
    ask("/promoted", DownloadPRI_Bottom);
    ask("/common", DownloadPRI_Common);
    ask("/urgent", DownloadPRI_FromFile);
    ask("/common2", DownloadPRI_Common);
    // This moves the file from the bottom group to the foreground, behind the two common ones
    // already waiting there.
    ask("/promoted", DownloadPRI_Common);
    ask("/promoted", DownloadPRI_Necessary);  // waits in the foreground already
    service().Start();
    run_until([&] { return answers.size() == 5; });
    EXPECT_THAT(requested(), ElementsAre("/res//urgent", "/res//common", "/res//common2",
                                         "/res//promoted", "/res//late"));
}

TEST_F(Queue, TriesTheBackupBeforeItGivesUp) {
    studio.answer("/res//a", {.status = 404});
    // After one try at the first server the backup gets three, and the last of them brings the
    // right content.
    studio.answer_in_turn("/backup//a", {{.status = 404}, {.body = "wrong"}, {.body = "right"}});
    EXPECT_EQ(download(request("/a", 1, "right")), SUCCESS);
    EXPECT_THAT(requested(), ElementsAre("/res//a", "/backup//a", "/backup//a", "/backup//a"));

    make_file(writable + "/b", "the old one");
    // Gives the old file a version, so the checks below can show that a download with a wrong MD5
    // changes neither the file nor its number.
    service().UpdateRes("/b", 1, "");
    for (const std::string root : {"/res", "/backup"}) {
        studio.answer(at("/b", root), {.body = "wrong"});
    }
    EXPECT_EQ(download(request("/b", 2, "right")), MD5_NOT_MATCH);
    EXPECT_EQ(content(writable + "/b"), "the old one");
    EXPECT_EQ(service().GetLocalResVersion("/b"), 1);
    EXPECT_EQ(studio.requests(at("/b", "/backup")).size(), 3u);
}

TEST_F(Queue, TriesTheSameServerAgainWhenThereIsNoOther) {
    ClientInfo::resRootBak = "";
    studio.answer_in_turn(at("/a"), {{.status = 404}, {.body = "right"}});
    EXPECT_EQ(download(request("/a", 1, "right")), SUCCESS);
}

TEST_F(Queue, TriesALargeFileThatCameInVainOnlyOnceAtTheBackup) {
    WWWDownloader2::sizeAllowResumeDownload = 2;
    make_file(writable + "/full", "stands in the way");
    const service::Answer none{.status = 404}, wrong{.body = "wrong"}, right{.body = "right"},
        page{.body = "<p>"};
    // The field tries counts requests to the backup. "wrong" is as long as "right", and a backup
    // that sends it is asked once; "<p>" is shorter and gets three tries, as a refusal does. /full
    // is a file, so no folder can be made for /full/disk, and the backup isn't asked, since the
    // trouble is on this side.
    const struct {
        std::string path;
        service::Answer first, backup;
        DownloadResult result;
        unsigned tries;
    } cases[] = {{"/refused", none, right, SUCCESS, 1},
                 {"/wrong", wrong, right, SUCCESS, 1},
                 {"/refused_for_good", none, none, FAILED, 3},
                 {"/hidden_by_a_page", page, page, MD5_NOT_MATCH, 3},
                 {"/wrong_twice", wrong, wrong, MD5_NOT_MATCH, 1},
                 {"/full/disk", right, right, FAILED, 0}};
    for (const auto& [path, first, backup, result, tries] : cases) {
        studio.answer(at(path), first);
        studio.answer(at(path, "/backup"), backup);
        EXPECT_EQ(download(request(path, 1, "right")), result) << path;
        EXPECT_EQ(studio.requests(at(path, "/backup")).size(), tries) << path;
    }
    ClientInfo::resRootBak = "";
    EXPECT_EQ(download(request("/wrong_twice", 1, "right")), MD5_NOT_MATCH);
    // One of the two requests is from the loop above, so without a backup the file was asked for
    // just once more.
    EXPECT_EQ(studio.requests(at("/wrong_twice")).size(), 2u);
}

TEST_F(Queue, GoesOnWithALargeFileThatIsAskedForByItsPathAlone) {
    WWWDownloader2::sizeAllowResumeDownload = 6;
    const std::string content = "a large one";
    server_has({{"/a", {1, content}}});
    // Four of the eleven bytes arrive. They have to survive the failures at both servers, the stop
    // and drop_leftovers(), because the last request asks for the rest from byte 4 on.
    studio.answer_in_turn(at("/a"), {{.body = content, .cut_after = 4}, {.status = 500}});
    studio.answer(at("/a", "/backup"), {.fate = service::Fate::kRefused});
    service().CreateNewLoadQuest("/a", DownloadPRI_Common, heard);
    run_until([&] { return !studio.requests(at("/a", "/backup")).empty(); });
    service().StopDownloadOrWriteFile();
    drop_leftovers(writable);  // an update has come meanwhile
    service().Start();
    for (const std::string root : {"/res", "/backup"}) {
        studio.answer(at("/a", root), {.body = content});
    }
    service().CreateNewLoadQuest("/a", DownloadPRI_Common, heard);
    EXPECT_EQ(answer().Result, SUCCESS);
    EXPECT_EQ(studio.requests().back().header("range"), "bytes=4-");
}

TEST_F(Queue, RestsWhenTheConnectionFails) {
    // The clock stands still until now is changed, so a rest can't end by itself.
    double now = 0;
    engine::Time::set_clock([&now] { return now; });
    WWWDownloader2::sizeAllowResumeDownload = 6;
    for (const std::string content : {"small", "a large one"}) {
        const std::string path = "/" + content.substr(0, 1);
        studio.answer_in_turn(at(path), {{.body = content, .cut_after = 2}, {.status = 500}});
        // The backup is asked at once.
        studio.answer_in_turn(at(path, "/backup"),
                              {{.status = 500}, {.status = 500}, {.body = content}});
        service().CreateNewLoadQuest(request(path, 1, content));
        for (const int rest : {2, 4}) {
            // The rest is 2 seconds before the second try at the backup and 4 before the third.
            // Twenty updates with the clock standing still must bring no further request; adding
            // the rest to now releases it.
            const int tries = rest / 2;
            run_until([&] { return logged("Retry_Download_Resource: " + path) == tries + 1; });
            for (int i = 0; i < 20; ++i) service().Update(0);
            EXPECT_EQ(studio.requests(at(path, "/backup")).size(), unsigned(tries));
            now += rest;
        }
        EXPECT_EQ(answer().Result, SUCCESS);
        EXPECT_EQ(studio.requests(at(path, "/backup")).back().header("range"), "bytes=2-");
    }
    // Bytes that came before the cut are counted once: 5 for "small" and 11 for the other.
    EXPECT_EQ(service().GetDownloadSizeForProgress(), 5 + 11);
    engine::Time::set_clock({});
}

// Who hears that the connection was lost waits for it, and asks again.
TEST_F(Queue, TakesNothingElseForALostConnection) {
    // Each look at the clock moves it by 0.1 seconds, so rests pass without real waiting.
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.1; });
    const service::Answer lost{.fate = service::Fate::kRefused}, none{.status = 404},
        right{.body = "right"};
    // An answer of 500 or 429 counts as a lost connection, and so does one lost server when the
    // other has no file. A 404 from both doesn't, nor does a file that can't be written, even if
    // the first server was lost before.
    const struct {
        std::string path;
        service::Answer first, backup;
        bool was_cut_off;
    } cases[] = {{"/broken", {.status = 500}, none, true},
                 {"/busy", {.status = 429}, none, true},
                 {"/lost", lost, lost, true},
                 {"/lost_and_refused", lost, none, true},
                 {"/refused", none, none, false},
                 {"/full/disk", right, right, false},
                 {"/lost_and_full/disk", lost, right, false}};
    for (const std::string folder : {"/full", "/lost_and_full"}) {
        make_file(writable + folder, "stands in the way");
    }
    // "right" has five bytes, so it is a small file under the limit of 1000 and a large one under
    // 2.
    for (const std::int64_t small : {1000, 2}) {
        WWWDownloader2::sizeAllowResumeDownload = small;
        for (const auto& [path, first, backup, was_cut_off] : cases) {
            studio.answer(at(path), first);
            studio.answer(at(path, "/backup"), backup);
            service().CreateNewLoadQuest(request(path, 1, "right"));
            const DownResInfo result = answer();
            EXPECT_NE(result.Result, SUCCESS) << path;
            EXPECT_EQ(result.WasCutOff, was_cut_off) << path << " " << small;
        }
    }
    engine::Time::set_clock({});
}

TEST_F(Queue, AsksTheFirstServerAgainAfterABackupThatIsNoHelp) {
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.1; });
    CommonProxy::ResDownloadTimeoutSecond = 1;
    const service::Answer busy{.status = 503}, none{.status = 404}, old{.body = "old"},
        right{.body = "right"}, silent{.fate = service::Fate::kSilent};
    // A busy server is asked again after a backup that refuses, stays silent or has other content.
    // /e gets the same answers as /d and yet skips the backup: what the backup did for earlier
    // files counts, so the order of the cases matters. A 404, as for /f, still leads to the
    // backup.
    const struct {
        std::string path;
        std::vector<service::Answer> first;
        service::Answer backup;
        std::vector<std::string> asked;
    } cases[] = {{"/a", {busy, right}, none, {"/res//a", "/backup//a", "/res//a"}},
                 {"/b", {busy}, right, {"/res//b", "/backup//b"}},
                 {"/c", {busy, right}, silent, {"/res//c", "/backup//c", "/res//c"}},
                 {"/d", {busy, right}, old, {"/res//d", "/backup//d", "/res//d"}},
                 {"/e", {busy, right}, old, {"/res//e", "/res//e"}},
                 {"/f", {none}, right, {"/res//f", "/backup//f"}}};
    for (const auto& [path, first, backup, asked] : cases) {
        studio.answer_in_turn(at(path), first);
        studio.answer(at(path, "/backup"), backup);
        studio.forget_requests();
        EXPECT_EQ(download(request(path, 1, "right")), SUCCESS) << path;
        EXPECT_EQ(requested(), asked);
    }
    engine::Time::set_clock({});
}

TEST_F(Queue, LosesNothingOfALargeFileToABackupWithOtherContent) {
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.1; });
    WWWDownloader2::sizeAllowResumeDownload = 6;
    const std::string content = "a large one";
    studio.answer_in_turn(at("/a"),
                          {{.body = content, .cut_after = 4}, {.status = 500}, {.body = content}});
    // This has the same length, so just the content shows that it is the wrong file. It must not
    // replace the four bytes from the first server, where the last request goes on from byte 4.
    studio.answer(at("/a", "/backup"), {.body = "A LARGE ONE"});
    EXPECT_EQ(download(request("/a", 1, content)), SUCCESS);
    EXPECT_THAT(requested(), ElementsAre("/res//a", "/res//a", "/backup//a", "/res//a"));
    EXPECT_EQ(studio.requests().back().header("range"), "bytes=4-");
    engine::Time::set_clock({});
}

TEST_F(Queue, GetsANewerVersionAfterTheOneOnItsWay) {
    studio.answer_in_turn(
        at("/a"), {{.body = "old", .delay = std::chrono::milliseconds(100)}, {.body = "new"}});
    service().CreateNewLoadQuest(request("/a", 1, "old"));
    // Sends off version 1, whose answer is delayed, so that version 2 is asked for meanwhile. It
    // must not join the older quest as callers for the same version do.
    service().Update(0);
    service().CreateNewLoadQuest(request("/a", 2, "new"));
    EXPECT_EQ(answer().version, 1);
    EXPECT_EQ(answer().version, 2);
    EXPECT_EQ(content(writable + "/a"), "new");
    EXPECT_EQ(service().GetLocalResVersion("/a"), 2);
}

TEST_F(Queue, TellsNobodyOnceItWasStopped) {
    studio.answer(at("/a"), {.body = "a", .delay = std::chrono::milliseconds(100)});
    studio.answer(at("/b"), {.body = "b"});
    service().CreateNewLoadQuest(request("/a", 1, "a"));
    service().CreateNewLoadQuest(request("/b", 1, "b"));
    service().Update(0);
    run_until([&] { return !studio.requests().empty(); });
    service().StopDownloadOrWriteFile();
    // The request under way is still carried through and its version noted, but its caller hears
    // nothing.
    run_until([&] { return service().GetLocalResVersion("/a") == 1; });
    service().Start();
    EXPECT_EQ(download(request("/c", 1, "c")), FAILED);
    EXPECT_THAT(answers, IsEmpty());
}

TEST_F(Queue, PutsTheServersDatabaseInItsPlace) {
    studio.answer(at("/data/any_name.vzdb"), {.body = "rows"});
    // The file doesn't land under the path that was asked for but at data_db_path().
    EXPECT_EQ(download(request("/data/any_name.vzdb", 1, "rows")), SUCCESS);
    EXPECT_EQ(content(data_db_path()), "rows");
}

class Silent : public DownloadTest {
protected:
    Silent() {
        CommonConst::BackGDownloadCntPerF = 1;
        CommonProxy::bPlayResDownload = true;
        zClientProxy::instance = &engine::SceneObject::create("driver")->transform();
    }

    static void run_frame() {
        engine::Frame::run();
        service().Update(0);
    }
    static void run_frames(int count) {
        const auto frame = [&count] {
            run_frame();
            --count;
        };
        run_frames_until(frame, [&count] { return count == 0; });
    }
    template <typename Condition>
    static void frames_until(Condition holds) {
        run_frames_until(run_frame, holds);
    }
    // Call this before StartDownLoadResSilence() or ReloadRemainFileJson(), or they won't find the
    // list.
    void lack(const std::string& list) {
        make_file(writable + "/version/remote/android_remain_file.json", list);
    }
    const Files files{{"/a", {1, "a"}}, {"/x/gui/b", {1, "b"}}, {"/c", {1, "c"}}};
};

TEST_F(Silent, MakesAFullClientOutOfAPartialOne) {
    publish(files);
    // /a is listed twice and fetched once. /c comes first because of the priority file, and the
    // others follow in the order of the list.
    lack(R"(["/a", "/x/gui/b", "/c", "/a"])");
    make_file(package + "/misc/android/res_priority.json", R"(["/c"])");
    service().StartDownLoadResSilence(1);
    frames_until([] { return CommonProxy::IsFullPackage(); });
    EXPECT_EQ(content(writable + "/x/gui/b"), "b");
    EXPECT_THAT(requested(), ElementsAre("/res//c", "/res//a", "/res//x/gui/b"));
    EXPECT_EQ(service().GetLocalLevel(), 40);
    EXPECT_FALSE(CommonProxy::bPlayResDownload);
}

TEST_F(Silent, StaysPartialWhenAFileIsMissing) {
    publish(files);
    studio.answer(at("/a"), {.status = 404});
    studio.answer(at("/a", "/backup"), {.body = "<html>Welcome to the hotel"});
    lack(R"(["/a", "/x/gui/b", "/c"])");
    service().StartDownLoadResSilence(1);
    // Waits for a good file as well as for the third try at the backup. If the client were wrongly
    // declared full after that, the 50 frames would show it.
    frames_until([&] {
        return service().GetLocalResVersion("/c") == 1 &&
               studio.requests(at("/a", "/backup")).size() == 3;
    });
    run_frames(50);
    EXPECT_FALSE(CommonProxy::IsFullPackage());

    // It comes when it's asked for again, later, also while the game is paused.
    engine::Time::set_scale(0);
    studio.answer(at("/a"), {.body = "a"});
    double now = 0;
    engine::Time::set_clock([&now] { return now; });
    // 31 seconds pass in one step. As the time scale is 0, the wait must go by the clock and not
    // by game time.
    now = 31;
    frames_until([] { return CommonProxy::IsFullPackage(); });
    engine::Time::set_clock({});
}

TEST_F(Silent, PaysOnceForWhatIsntAsListed) {
    publish(files);
    studio.answer_in_turn(at("/a"), {{.status = 404}, {.body = "a"}});
    // Both servers have other content for /c than listed. After 31 seconds just /a is asked for
    // again, hence the one further request, and without /c the client stays partial.
    for (const std::string root : {"/res", "/backup"}) studio.answer(at("/c", root), {.body = "x"});
    lack(R"(["/a", "/c"])");
    double now = 0;
    engine::Time::set_clock([&now] { return now; });
    service().StartDownLoadResSilence(1);
    frames_until([&] { return logged("res download error") == 2; });
    const std::size_t before = studio.requests().size();
    run_frames(5);
    now = 31;
    frames_until([&] { return service().GetLocalResVersion("/a") == 1; });
    run_frames(50);
    EXPECT_EQ(studio.requests().size(), before + 1);
    EXPECT_FALSE(CommonProxy::IsFullPackage());
    engine::Time::set_clock({});
}

TEST_F(Silent, LeavesNothingBehindThatNobodyCanGet) {
    server_has(files);
    for (const auto& [path, file] : files) {
        studio.answer(at(path), {.body = file.content, .delay = std::chrono::milliseconds(200)});
    }
    lack(R"(["/a", "/x/gui/b", "/c"])");
    service().StartDownLoadResSilence(1);
    frames_until([&] { return !studio.requests().empty(); });
    run_frames(10);  // all of them wait for the one thread
    service().StopDownloadOrWriteFile();
    service().Start();
    // If the stop had left /c marked as on its way, this quest would wait for a download that
    // nobody finishes.
    EXPECT_EQ(download(request("/c", 1, "c")), SUCCESS);
}

TEST_F(Silent, FindsOutThatNothingRemainsWhileOthersDownload) {
    publish(files);
    // With an empty list nothing is missing, so the check alone makes the client full, without a
    // silent download.
    lack("[]");
    service().ReloadRemainFileJson();
    service().CheckRemainFileComplete();
    EXPECT_TRUE(CommonProxy::IsFullPackage());
    EXPECT_EQ(download(request("/a", 1, "a")), SUCCESS);
}

TEST_F(Silent, StaysPartialWhenItCantTellWhatIsMissing) {
    publish(files);
    // A list that can't be read must not count as an empty one, or a partial client would be taken
    // for a full one.
    lack("garbage");
    service().StartDownLoadResSilence(1);
    run_frames(20);
    service().CheckRemainFileComplete();
    run_frames(20);
    EXPECT_FALSE(CommonProxy::IsFullPackage());
    lack("[]");
    service().StartDownLoadResSilence(1);
    run_frames(20);
    EXPECT_TRUE(CommonProxy::IsFullPackage());
}

}  // namespace
}  // namespace client
