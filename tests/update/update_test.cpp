// Whole updates, from the start of the client to the moment at which the game would begin.
#include <filesystem>
#include <thread>

#include "core/files/file_helper_ex.h"
#include "resources/update/update_controller_ex.h"
#include "resources/update/update_res.h"
#include "tests/support/release_key.h"
#include "tests/update/update_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// `install` writes it to the package's level.txt. The tests set it against
// `CommonProxy::kFullPackage`, with which the package counts as having every file.
constexpr int kPartial = 1;  // resource level

TEST_F(UpdateTest, FetchesWhatChangedAndNothingElse) {
    studio.release(7, {{"/a", "old"}, {"/b", "old"}, {"/c", "old"}, {"/same", "old"}});
    // Installed after the release, so the package's list already has all four files at version 7
    // and the first update has nothing to fetch.
    install(7);
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(studio.requests("/a"), 0u);

    studio.release(8, {{"/a", "new"}, {"/b", "new"}, {"/c", ""}});
    EXPECT_EQ(update(), "finished");
    // `read` gives "none" for a file that isn't there, so "newnew" also proves that the empty "/c"
    // has come.
    EXPECT_EQ(read("/a") + read("/b") + read("/c"), "newnew");
    EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 8);

    // Forgotten so that the count below is of the third run alone, which has only /config.php to
    // ask for.
    studio.http.forget_requests();
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(studio.http.requests().size(), 1u) << "the question alone";
}

TEST_F(UpdateTest, APartialClientFetchesTheListsOfTheNewVersion) {
    install(7, kPartial);
    studio.release(8, {{"/a", "new"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(ResService::Instance().GetRemoteResVersion("/a"), 8);
    EXPECT_TRUE(ResService::Instance().knows_what_remains());

    // Set before `release`, which publishes the answer with these settings in it.
    studio.settings = "ignore_remain_json = 1";
    studio.release(9, {{"/a", "newer"}});
    EXPECT_EQ(update(), "finished");
    // The requests of both runs add up: the remote list was fetched for 8 and for 9, the remain
    // list only for 8.
    EXPECT_EQ(studio.requests("/version/remote/android_remote_file.json"), 2u);
    EXPECT_EQ(studio.requests("/version/remote/android_remain_file.json"), 1u);
}

TEST_F(UpdateTest, FetchesAListAgainThatIsDamagedOnTheDisk) {
    install(7, kPartial);
    studio.release(8, {{"/a", "new"}});
    EXPECT_EQ(update(), "finished");
    for (const std::string name : {"remote_file", "remain_file"}) {
        const std::string list = ResService::GetRemoteListPath(name);
        // Empties one list at a time. Each `update` forgets the log as it starts, so the count of
        // 1 below is of that run.
        std::filesystem::resize_file(settings.home + list, 0);
        EXPECT_EQ(update(), "finished");
        EXPECT_EQ(logged(list + " is damaged"), 1);
        EXPECT_TRUE(ResService::Instance().knows_what_remains());
        EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 8);
    }
    // Over all three runs: a damaged list is fetched again, but the content that it describes is
    // not.
    EXPECT_EQ(studio.requests("/a"), 1u);
}

TEST_F(UpdateTest, FetchesAListAgainThatTheAnswerDoesntVouchFor) {
    install(7, kPartial);
    studio.release(8, {{"/a", "new"}});
    EXPECT_EQ(update(), "finished");
    // The version stays 8 and no difference is listed. Only the remote list has changed, and with
    // it the digest in the answer, which the client's copy no longer fits.
    studio.files["/later"] = {8, "forgotten at first"};
    studio.release(8, {});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(ResService::Instance().GetRemoteResVersion("/later"), 8);
    EXPECT_EQ(studio.requests("/a"), 1u);
}

TEST_F(UpdateTest, OnlyOtherContentCountsAsAnUpdate) {
    studio.release(7, {{"/a", "old"}});
    install(7, kPartial);
    const auto brings_other_content = [this] {
        EXPECT_EQ(result(), "finished");
        // Reads the flag and clears it at once, so that each call tells of its own run only.
        return std::exchange(UpdateControllerEx::Instance().bHasUpdate, false);
    };
    const auto again = [&] {
        // Goes on with the same client, where `update` would make a new one and forget the log.
        client->restart();
        return brings_other_content();
    };
    start();
    // The result isn't looked at; the call finishes the first run and leaves the flag cleared for
    // the next.
    brings_other_content();
    EXPECT_FALSE(again()) << "nothing is new";

    studio.release(8, {{"/a", "new"}});
    EXPECT_TRUE(again());
    EXPECT_FALSE(again());

    // Content that arrives during play at the game's own version, 8, is no update. The same file
    // at 9 is ahead of it and counts.
    ResService& service = ResService::Instance();
    EXPECT_TRUE(service.UpdateRes("/later", 8, "")) << "comes while the game is played";
    EXPECT_FALSE(again());
    EXPECT_TRUE(service.UpdateRes("/later", 9, ""));
    EXPECT_TRUE(again());

    // The first half of a release that the studio then takes back.
    studio.release(9, {{"/a", "newest"}, {"/b", "newest"}});
    // "/a" of release 9 arrives and "/b" doesn't, so the content on the disk has changed although
    // the update has failed. The run after the studio's return to 8 has to report that change.
    studio.http.answer(Studio::at("/b"), {.status = 404});
    client->restart();
    EXPECT_THAT(result(), HasSubstr("(22)"));
    EXPECT_EQ(read("/a"), "newest");
    studio.release(8, {});
    engine::Application::focused(true);
    EXPECT_TRUE(brings_other_content());
}

TEST_F(UpdateTest, IsMadeUpForAfterTheLoginThatItWasPutOffTo) {
    // The package's platform script names the studio as its configuration service too. It has to
    // be there before the client starts.
    write("/platform/platform.lua",
          "PlatformTable = {common = {ditch_name = 'a', sdk_version = '1', play_res_download = 1, "
          "plat_url_device_static = '', config_url2 = '', config_url = '" +
              settings.config_url + "'}}");
    install(7, kPartial);
    // With `force_update = 2` alone the update ends in "(21)", as the table of troubles below
    // shows. With `update_after_login = 1` the first run finishes without "/a", and the restart
    // fetches it.
    studio.settings = "force_update = 2, update_after_login = 1";
    studio.release(8, {{"/a", "new"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/a"), "none");

    client->restart();
    EXPECT_EQ(result(), "finished");
    EXPECT_EQ(read("/a"), "new");
    EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 8);
    EXPECT_TRUE(CommonProxy::bSceneResDownload && CommonProxy::bPlayResDownload);
}

// ---- Broken off ----

class BrokenOffUpdate : public UpdateTest {
protected:
    // Ten files, of which the last can't be had. What is there is written down after each.
    BrokenOffUpdate() {
        install(7, kPartial);
        Studio::Files files;
        for (int i = 0; i < 10; ++i) files["/" + std::to_string(i)] = "new";
        studio.release(8, files);
        // It fails only once something is written down: on a busy machine it could be the first.
        studio.http.answer(Studio::at("/9"), [home = settings.home](const service::Request&) {
            for (int i = 0; i < 1000; ++i) {
                if (std::filesystem::exists(home + "/0") &&
                    std::filesystem::exists(home + "/pack/rawpack/tmp_download.json")) {
                    break;
                }
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            }
            return service::Answer{.status = 404};
        });
        start();
        // After `start`, which makes the client anew, and before `result`, which runs its frames.
        LuaScriptMgr::Instance()->DoString(
            "ConfigTable = {EngineModule = {temp_remain_list_update_per_file = -1}}");
        EXPECT_THAT(result(), HasSubstr("(22)"));
        // Later requests for "/9" get the 404 without the wait.
        studio.http.answer(Studio::at("/9"), {.status = 404});
        // The state that each test below begins with: the game still counts as 7, the broken-off
        // update is remembered as 8, and the requests made so far are forgotten.
        EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 7);
        EXPECT_EQ(ResService::Instance().GetTempVersion(), 8);
        studio.http.forget_requests();
    }
};

TEST_F(BrokenOffUpdate, GoesOnWithWhatIsMissing) {
    studio.http.answer(Studio::at("/9"), {.body = "new"});
    studio.answer["diff_file_list"] = nullptr;  // isn't needed for that
    studio.tell();
    EXPECT_EQ(update(), "finished");
    // The answer has no list of differences, so the note is what tells the client that "/9" is
    // still to come. That "/0" isn't requested shows that finished files are left alone.
    EXPECT_EQ(logged("update with tmp_download.json"), 1);
    EXPECT_EQ(read("/9"), "new");
    EXPECT_EQ(studio.requests("/0"), 0u);
    EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 8);
}

TEST_F(BrokenOffUpdate, BeginsAnewForANewerVersion) {
    // The note is of version 8 and doesn't serve for 9. "/0", which came with the broken-off
    // update, has to be replaced as well.
    studio.release(9, {{"/0", "newest"}, {"/1", "new"}, {"/9", "newest"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(logged("update with tmp_download.json"), 0);
    EXPECT_EQ(read("/0") + read("/9"), "newestnewest");
    EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 9);
}

TEST_F(BrokenOffUpdate, DoesWithoutADamagedNote) {
    studio.http.answer(Studio::at("/9"), {.body = "new"});
    NewFile note(settings.home + "/pack/rawpack/tmp_download.json");
    // Cut off in the middle, so it can't be parsed. What has come already must then be recognized
    // without the note.
    note.write(as_bytes("{\"list\": {"));
    note.put_in_place();
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/9"), "new");
    EXPECT_EQ(studio.requests("/0"), 0u) << "it is there already";
}

TEST_F(BrokenOffUpdate, AsksForNothingThatTheStudioHasTakenOffItsList) {
    // The same version is published again without "/9". The broken-off update still lacks that
    // file, and has to finish without asking for it.
    studio.files.erase("/9");
    studio.release(8, {});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(studio.requests("/9"), 0u);
}

TEST_F(BrokenOffUpdate, FetchesWhatTheStudioHasCorrected) {
    // Still version 8, but "/9" has other content than when the update broke off. The release also
    // puts that content where the 404 was.
    studio.release(8, {{"/9", "corrected"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/9"), "corrected");
}

TEST_F(UpdateTest, LeavesNoMixtureOfWhatOneVersionWasPublishedWith) {
    for (const int level : {kPartial, CommonProxy::kFullPackage}) {
        for (const Studio::Form form : {Studio::kPlain, Studio::kArchives}) {
            SCOPED_TRACE(testing::Message() << "level " << level << ", form " << form);
            // Each of the four rounds begins with an empty home and a studio without files, so
            // nothing carries over from the round before.
            std::filesystem::remove_all(settings.home);
            std::filesystem::create_directories(settings.home);
            studio.files.clear();
            install(7, level);
            studio.release(8, {{"/a", "one"}, {"/b", "one"}}, form);
            // The first half comes, and is recorded.
            if (form == Studio::kPlain) {
                studio.http.answer(Studio::at("/b"), {.status = 404});
            } else {
                // The second archive is exchanged and its listed digest is made to fit. The
                // download is thus what the answer promises, while the "/b" in it isn't what was
                // released.
                const std::string other = service::zip({{"/b", "other"}});
                studio.http.answer(Studio::at("/pack/8b.zip"), {.body = other});
                studio.answer["diff_file_list"]["list"]["/pack/8b.zip"] = {
                    {"md5", CommonProxy::MD5Buffer(as_bytes(other))}, {"version", 8}};
                studio.tell();
            }
            EXPECT_NE(update(), "finished");
            // "/a" has come as "one", and "/b" isn't there.
            EXPECT_EQ(read("/a") + read("/b"), "onenone");
            // The version is 8 again, so the version alone can't tell that the "/a" on the disk is
            // out of date. If it were kept, the result would be "onetwo".
            studio.release(8, {{"/a", "two"}, {"/b", "two"}}, form);
            EXPECT_EQ(update(), "finished");
            EXPECT_EQ(read("/a") + read("/b"), "twotwo");
        }
    }
}

// ---- Servers in trouble ----

TEST_F(UpdateTest, TellsThePlayerWhatWentWrong) {
    // Both servers give the wrong content, so the backup can't help out. The folder and the path
    // each bring a slash, hence "/res//a".
    const auto others = [&] {
        for (const char* root : {"/res", "/backup"}) {
            studio.http.answer(std::string(root) + "//a", {.body = "other"});
        }
    };
    const service::Authority authority;
    // Its certificate is signed by itself, so the client has nothing to check it against and must
    // not take its answer.
    service::HttpService stranger(authority.issue(service::Certificate::kSelfSigned));
    // Each trouble is made after a good release, so it is the only thing wrong in its run. The
    // number is what the player sees: the same wrong content gives "(71)", or "(31)" when
    // `LoginMode` is 1. "new" takes three bytes, so room for 2 is one too little.
    struct {
        const char* name;
        std::function<void()> trouble;
        const char* result;
    } const cases[] = {
        {"a file is missing", [&] { studio.http.answer(Studio::at("/a"), {.status = 404}); },
         "(22)"},
        {"a file is another", others, "(71)"},
        {"the same behind a login",
         [&] {
             ClientInfo::LoginMode = 1;
             others();
         },
         "(31)"},
        {"bad configuration",
         [&] {
             studio.answer["status"] = 1;
             studio.tell();
         },
         "(20)"},
        {"no list of differences",
         [&] {
             studio.answer = {{"status", 2}};
             studio.tell();
         },
         "(24)"},
        {"no service", [&] { studio.http.answer("/config.php", {.status = 404}); }, "(20)"},
        {"a service that can't prove who it is", [&] { settings.config_url = stranger.url(); },
         "(20)"},
        {"one byte too little space", [&] { settings.host["GetSDCardAvailaleSize"] = "2"; },
         "(61)"},
        {"no storage", [&] { settings.host["CheckSDCardUsable"] = "False"; }, "(62)"},
        {"an old application",
         [&] {
             studio.settings = "force_update = 2";
             studio.tell();
         },
         "(21)"},
        {"a path that leads out of the folder",
         [&] {
             studio.release(8, {{"/../out", "new"}});
         },
         "(22)"},
    };
    install(7);
    for (const auto& [name, trouble, wanted] : cases) {
        SCOPED_TRACE(name);
        // Puts back whatever the case before may have changed. The release below then renews the
        // answer and the content of "/a".
        studio.settings.clear();
        settings.host.clear();
        settings.config_url = studio.config_url();
        ClientInfo::LoginMode = 0;
        studio.release(8, {{"/a", "new"}});
        trouble();
        EXPECT_THAT(update(), HasSubstr(wanted));
        // Whatever the trouble, a failed update leaves the version and the content as they were.
        EXPECT_EQ(ResService::Instance().GetGlobalVersion(), 7);
        EXPECT_EQ(read("/a"), "none");
    }
    // "/../out" would lead from the home to this place.
    EXPECT_FALSE(file_exists(folder + "/out"));
}

TEST_F(UpdateTest, TakesTheBackupServer) {
    install(7);
    studio.release(8, {{"/a", "new"}});
    // The main server fails with an error of its own, not a 404, and the file is there only on the
    // backup.
    studio.http.answer(Studio::at("/a"), {.status = 500});
    studio.http.answer("/backup//a", {.body = "new"});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/a"), "new");
}

TEST_F(UpdateTest, AsksAgainAfterAnAnswerThatCantBeRead) {
    install(7);
    studio.release(8, {{"/a", "new"}});
    const std::string good = studio.answer_text();
    // Works on a copy, so `good` stays whole. The part has to occur in it: `erase` throws if
    // `find` has found nothing.
    const auto without = [&good](std::string_view part) {
        std::string text = good;
        return text.erase(text.find(part), part.size());
    };
    std::string deep = good;
    // Well-formed JSON, but with arrays nested 100,000 deep, which a parser that calls itself for
    // each level could run out of stack on.
    deep.insert(deep.find("\"status\""),
                "\"more\":" + std::string(100'000, '[') + std::string(100'000, ']') + ",");
    for (const std::string& bad : {std::string("<html>"), std::string(), without("varnelo_lua_end"),
                                   without("\"status\":\"0\","), without("MobileTable ="), deep}) {
        // The first request gets the bad answer and the next one the good. An update that finishes
        // has therefore asked twice.
        studio.http.answer_in_turn("/config.php", {{.body = bad}, {.body = good}});
        EXPECT_EQ(update(), "finished") << bad.substr(0, 500);
    }
}

TEST_F(UpdateTest, BeginsAnewWhenThePlayerComesBack) {
    install(7);
    studio.release(8, {{"/a", "new"}});
    studio.http.answer(Studio::at("/a"), {.status = 404});
    EXPECT_THAT(update(), HasSubstr("(22)"));

    // The file is put right first. The failed client then begins anew because the application gets
    // the focus again.
    studio.http.answer(Studio::at("/a"), {.body = "new"});
    engine::Application::focused(true);
    EXPECT_EQ(result(), "finished");
    EXPECT_EQ(read("/a"), "new");
}

TEST_F(UpdateTest, BeginsAnewByItselfAfterWhatMayPass) {
    install(7);
    studio.release(8, {{"/a", "new"}});
    studio.http.answer("/config.php", {.status = 404});
    EXPECT_THAT(update(), HasSubstr("(20)"));
    // Each look at the clock moves it on by 0.01 seconds, so the rests between attempts pass
    // without real waiting.
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.01; });
    // Two restarts, to show that it doesn't give up after the first.
    run_until([] { return logged("RestartResUpdate") == 2; });

    // The 404 for "/a" is set before the service answers again. The other way round, a restart in
    // between could fetch the file and finish.
    studio.http.answer(Studio::at("/a"), {.status = 404});
    studio.tell();
    run_until([] { return shown("error").find("(22)") != std::string::npos; });
    // Both servers change, or the backup's answer would decide the result. The client gets from
    // "(20)" to "(22)", to "(71)" and to the end without the application ever being focused.
    for (const char* root : {"/res", "/backup"}) {
        studio.http.answer(std::string(root) + "//a", {.body = "of a newer release"});
    }
    run_until([] { return shown("error").find("(71)") != std::string::npos; });
    studio.http.answer(Studio::at("/a"), {.body = "new"});
    run_until([this] { return client->finished(); });
    EXPECT_EQ(read("/a"), "new");
}

TEST_F(UpdateTest, RestsTheLongerTheMoreWrongContentHasCome) {
    install(7);
    studio.release(8, {{"/a", std::string(5 << 20, 'a')}});
    const auto answer = [this](const std::string& body) {
        for (const char* root : {"/res", "/backup"}) {
            studio.http.answer(std::string(root) + "//a", {.body = body});
        }
    };
    // Five megabytes, as long as the right content but different, so each failed run costs about
    // twenty.
    answer(std::string(5 << 20, 'b'));  // four times, each time
    EXPECT_THAT(update(), HasSubstr("(71)"));
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.5; });
    std::vector<double> rests;
    // Takes the time from when the failure is seen to when the restart is logged. The client isn't
    // started anew, so the log keeps counting: 1, 2, 3.
    for (int again = 1; again <= 3; ++again) {
        run_until([&] { return UpdatingClient::failed(); });
        const double failed = engine::Time::now();
        run_until([&] { return logged("RestartResUpdate") == again; });
        rests.push_back(engine::Time::now() - failed);
        // Changed at the first restart, so the second run already gets the short answer.
        if (again == 1) answer("a login page");
    }
    using testing::DoubleNear;
    // About 40 seconds after the large content, then 20 after the short one, and 40 when the short
    // one has come again. The tolerance covers the half seconds by which the clock jumps.
    EXPECT_THAT(rests, ElementsAre(DoubleNear(40, 5), DoubleNear(20, 5), DoubleNear(40, 5)));
}

TEST_F(UpdateTest, LooksAgainWhetherThereIsRoom) {
    install(7);
    studio.release(8, {{"/a", "new"}});
    settings.host["GetSDCardAvailaleSize"] = "2";
    EXPECT_THAT(update(), HasSubstr("(61)"));
    // "new" needs three bytes and there is room for 2; "1" needs a single one. The client has to
    // find that out by itself after a rest, as nothing restarts it here.
    studio.release(8, {{"/a", "1"}});
    engine::Time::set_clock([seconds = 0.0]() mutable { return seconds += 0.1; });
    run_until([this] { return client->finished(); });
}

TEST_F(UpdateTest, LeavesOutWhatNoUpdateCanBring) {
    studio.files = {{"/a", {7, "old"}}};
    install(7, kPartial);
    // The same client goes from 7 to 8 with plain files and then to 9 with archives. The expected
    // texts are "8none" and "9none": "/a" comes, while "/b.new" is passed over without failing the
    // update.
    for (const auto& [version, form] : {std::pair(8, Studio::kPlain), {9, Studio::kArchives}}) {
        const std::string number = std::to_string(version);
        studio.release(version, {{"/a", number}, {"/b.new", "?"}}, form);
        EXPECT_EQ(update(), "finished");
        EXPECT_GE(logged("/b.new, which is no content"), 1);
        EXPECT_EQ(read("/a") + read("/b.new"), number + "none");
        // Otherwise the game would try to fetch it during play.
        EXPECT_FALSE(ResService::Instance().CheckIsNeedUpdate("/b.new")) << "nor later";
    }
}

TEST_F(UpdateTest, ANewReleaseTakesAwayWhatBrokenOffDownloadsHaveLeft) {
    install(7);
    // The same version as the package, so this run has no newer release that could clear anything
    // away.
    studio.release(7, {});
    const std::string half = "/assetbundle/.0123456789abcdef.part";
    make_file(settings.home + half, "half");
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read(half), "half") << "the update that it is of may come";
    studio.release(8, {{"/a", "new"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read(half), "half") << "the game that was updated as it ran may be at it";
    // Made a day old. Release 8 has left the fresh file alone, so it takes both a new release and
    // some age for it to go.
    const auto yesterday = std::chrono::file_clock::now() - std::chrono::hours(24);
    std::filesystem::last_write_time(settings.home + half, yesterday);
    studio.release(9, {{"/a", "newer"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read(half), "none");
}

// ---- The player is asked ----

TEST_F(UpdateTest, AsksBeforeItDownloadsOverMobileData) {
    install(7);
    studio.release(8, {{"/a", "new"}});
    settings.host = {{"IsWifiConnected", "False"}, {"Is4GConnected", "True"}};
    ClientInfo::nowifi_download_tips = true;
    // Refused first, so "/a" is still to be fetched when the second run asks again.
    for (const bool sure : {false, true}) {
        start();
        // Waits until the loading screen shows the question. Nothing may have been requested by
        // then.
        run_until([] {
            return LuaScriptMgr::Instance()->GetLuaTable("LoadingView").get<int>("question") == 3;
        });
        EXPECT_EQ(studio.requests("/a"), 0u);
        UpdateRes::Confirm(sure);
        // The opposite answer comes right after the first, and the result below has to follow the
        // first.
        UpdateRes::Confirm(!sure);  // changes nothing any more
        EXPECT_EQ(result(), sure ? "finished" : "You cancelled the update.");
    }
}

// ---- Archives ----

TEST_F(UpdateTest, UnpacksArchives) {
    for (const int level : {kPartial, CommonProxy::kFullPackage}) {
        SCOPED_TRACE(level);
        std::filesystem::remove_all(settings.home);
        std::filesystem::create_directories(settings.home);
        // Set before `install`, so the package's list has all three files at version 7.
        studio.files = {{"/a", {7, "old"}}, {"/b", {7, "old"}}, {"/c", {7, "old"}}};
        install(7, level);
        studio.release(8, {{"/a", "new"}, {"/b", "new"}}, Studio::kArchives);
        EXPECT_EQ(update(), "finished");
        EXPECT_EQ(read("/a") + read("/b"), "newnew");
        EXPECT_EQ(ResService::Instance().GetLocalResVersion("/b"), 8);
        EXPECT_EQ(read("/pack/8a.zip"), "none") << "it has served";
    }
}

TEST_F(UpdateTest, ASmallClientFetchesEachArchiveOnce) {
    install(7, kPartial);
    // The service lists all that there are, each time.
    nlohmann::ordered_json all = nlohmann::ordered_json::object();
    const auto release = [&](int version, const Studio::Files& changed) {
        studio.release(version, changed, Studio::kArchives);
        auto& list = studio.answer["diff_file_list"]["list"];
        // `release` has already published a list of its own two archives. It is merged into all
        // the earlier ones, and `tell` publishes the whole.
        all.update(list);
        list = all;
        studio.tell();
    };
    const auto archives = [this] {
        std::multiset<std::string> asked_for;
        for (const service::Request& request : studio.http.requests()) {
            const std::string path = request.path();
            // The "b" archives are left out, as each would only repeat its "a".
            // "/res//pack/8a.zip" becomes "/8a.zip", and the multiset would show an archive that
            // was fetched twice.
            if (path.ends_with("a.zip")) asked_for.insert(path.substr(path.rfind('/')));
        }
        studio.http.forget_requests();
        return asked_for;
    };
    const Studio::Files of_9{{"/misc/9", "9"}, {"/misc/b", "9"}},
        of_10{{"/misc/8", "10"}, {"/misc/b", "10"}};
    release(8, {{"/misc/8", "8"}, {"/misc/b", "8"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_THAT(archives(), ElementsAre("/8a.zip"));
    release(9, of_9);
    EXPECT_EQ(update(), "finished");
    // The list still has the archives of 8, which this client has used already.
    EXPECT_THAT(archives(), ElementsAre("/9a.zip"));
    EXPECT_EQ(update(), "finished");
    EXPECT_THAT(archives(), ElementsAre()) << "nothing is new";

    // A release is taken back before it is whole, and comes again.
    const auto before = std::pair(all, studio.files);
    release(10, of_10);
    studio.http.answer(Studio::at("/pack/10b.zip"), {.status = 404});
    EXPECT_THAT(update(), HasSubstr("(22)"));
    // The studio is back at 9, while the client may hold half of 10. When 10 comes again, neither
    // half may be missing: "1010".
    std::tie(all, studio.files) = before;
    release(9, of_9);
    engine::Application::focused(true);
    EXPECT_EQ(result(), "finished");
    release(10, of_10);
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/misc/8") + read("/misc/b"), "1010");

    // An earlier one takes its place.
    studio.files["/misc/8"] = {11, "8"};
    all["/pack/8a.zip"]["version"] = all["/pack/8b.zip"]["version"] = 11;
    // Called only to forget the requests so far.
    archives();
    release(11, {{"/misc/c", "11"}, {"/misc/d", "11"}});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/misc/8"), "8");
    // In the order of strings, in which "/11a.zip" comes before "/8a.zip".
    EXPECT_THAT(archives(), ElementsAre("/11a.zip", "/8a.zip"));

    // No new release, only a file gone from the disk. The client must notice that and bring it
    // back.
    std::filesystem::remove(settings.home + "/misc/9");
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/misc/9"), "9") << "was lost";
}

TEST_F(UpdateTest, AFullClientUnpacksArchivesWithoutTheServersList) {
    install(7);
    // A list from before the client was full tells nothing about this version.
    std::filesystem::create_directories(settings.home + "/version/remote");
    // Says that "/a" is one byte long and of version 1, which doesn't fit the "new" in the
    // archive. Held against this list, the right content would be refused.
    NewFile old(settings.home + "/version/remote/android_remote_file.json");
    old.write(as_bytes(R"({"/a": {"version": 1, "md5": "", "size": 1}})"));
    old.put_in_place();
    studio.release(8, {{"/a", "new"}, {"/b", "new"}}, Studio::kArchives);
    // Without this digest the answer vouches for no list of the server.
    studio.answer.erase("remote_file_md5");
    studio.tell();
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/a") + read("/b"), "newnew");
    EXPECT_EQ(ResService::Instance().GetLocalResVersion("/a"), 8);
}

TEST_F(UpdateTest, OfArchivesThatHoldOneFileTheLastHolds) {
    const std::string large(3 << 20, 'n');
    for (const bool with_list : {false, true}) {
        SCOPED_TRACE(with_list);
        std::filesystem::remove_all(settings.home);
        std::filesystem::create_directories(settings.home);
        studio.files.clear();
        install(1);
        // Releases the final state, so that the server's list, where it is used, has "/both" as
        // "3". Its own archives are then replaced by the two below.
        studio.release(3, {{"/both", "3"}, {"/first", "2"}, {"/large", large}}, Studio::kArchives);
        auto& list = studio.answer["diff_file_list"]["list"];
        list.clear();
        const auto offer = [&](const std::string& name, const Studio::Files& files) {
            const std::string archive = service::zip(files);
            studio.http.answer(Studio::at(name), {.body = archive});
            list[name] = {{"md5", CommonProxy::MD5Buffer(as_bytes(archive))}, {"version", 3}};
        };
        // This "/both" is out of date and differs from the server's list. That must not fail the
        // update, since the next archive brings "3". "/first" is in this one only, hence "32".
        offer("/1_2.zip", {{"/both", "2"}, {"/first", "2"}});
        offer("/2_3.zip", {{"/both", "3"}, {"/large", large}});
        if (!with_list) studio.answer.erase("remote_file_md5");
        studio.tell();
        EXPECT_EQ(update(), "finished");
        EXPECT_EQ(read("/both") + read("/first"), "32");
        // Compared outside of the macro, so that a failure doesn't print three megabytes.
        EXPECT_TRUE(read("/large") == large);
    }
}

TEST_F(UpdateTest, FetchesAnArchiveAgainThatIsDamagedOnTheDisk) {
    install(7);
    studio.release(8, {{"/a", "new"}, {"/b", "new"}}, Studio::kArchives);
    const auto archive = studio.answer["diff_file_list"]["list"].begin();
    ResService::Instance().Reset();
    // Records the archive as already fetched, at version 8 and with the right digest, and then
    // drops the instance. The file written below doesn't fit that record.
    ResService::Instance().UpdateRes(archive.key(), 8, std::string(archive.value()["md5"]));
    ResService::DestroyInstance();
    make_file(settings.home + archive.key(), "half of it");
    // The first run fails on the damaged archive, and the second has to fetch it anew instead of
    // failing for good.
    EXPECT_THAT(update(), HasSubstr("(40)"));
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(read("/a") + read("/b"), "newnew");
}

TEST_F(UpdateTest, WritesNothingOfAnEntryThatIsNotWhatWasListed) {
    install(7, kPartial);
    studio.release(8, {{"/new folder/a", "ten bytes!"}}, Studio::kArchives);
    // Three megabytes where the release lists ten bytes. The archive's own digest and size are
    // corrected below, so the entry is the only thing wrong.
    const std::string archive = service::zip({{"/new folder/a", std::string(3 << 20, 'x')}});
    studio.http.answer(Studio::at("/pack/8a.zip"), {.body = archive});
    auto& listed = studio.answer["diff_file_list"]["list"]["/pack/8a.zip"];
    listed["md5"] = CommonProxy::MD5Buffer(as_bytes(archive));
    listed["size"] = archive.size();
    // With a single file released, the second archive has nothing to bring.
    studio.answer["diff_file_list"]["list"].erase("/pack/8b.zip");
    studio.tell();
    EXPECT_THAT(update(), HasSubstr("(40)"));
    // Not even the folder may have been made for the refused entry.
    EXPECT_FALSE(std::filesystem::exists(settings.home + "/new folder"));
}

TEST_F(UpdateTest, RefusesArchivesWithOtherContent) {
    install(7, kPartial);
    // The first archive has other content than was released. In the second the content is right,
    // and only the path, which leads out of the home, is a reason to refuse it.
    for (const Studio::Files& content : {Studio::Files{{"/a", "other"}}, {{"/../out", "new"}}}) {
        // A plain release, so that the server's list has both files. The answer is then changed to
        // offer them in an archive instead.
        studio.release(8, {{"/a", "new"}, {"/../out", "new"}});
        const std::string archive = service::zip(content);
        studio.http.answer(Studio::at("/x.zip"), {.body = archive});
        studio.answer["zip_mode"] = 1;
        studio.answer["diff_file_list"]["list"] = {
            {"/x.zip", {{"md5", CommonProxy::MD5Buffer(as_bytes(archive))}, {"version", 8}}}};
        studio.tell();
        EXPECT_THAT(update(), HasSubstr("(40)"));
        EXPECT_EQ(read("/a"), "none");
        EXPECT_FALSE(file_exists(folder + "/out"));
    }
}

// ---- Signed ----

class SignedUpdate : public UpdateTest {
protected:
    SignedUpdate() {
        // From here on the studio signs what it releases. Members are initialized before the
        // constructor's body, so the key is there.
        studio.key = key;
        install(7);
    }

    const ReleaseKey key;
};

TEST_F(SignedUpdate, TakesOnlyScriptsThatTheStudioReleased) {
    const std::string path = "/scriptspak/android/game.pak";
    studio.release(8, {{path, "scripts"}, {"/a", "a picture"}});
    EXPECT_EQ(update(), "finished");
    const std::string good = read(path);
    // The signature follows the script as a line that names the path and the version. The cases
    // below rely on both being covered.
    EXPECT_THAT(good, testing::StartsWith("scripts\n--released " + path + " 8 "));
    // Each is wrong in one way: no signature, a changed first letter under the old signature, a
    // signature for another path, and one for version 7 when 8 is installed.
    const std::pair<const char*, std::string> cases[] = {
        {"not signed", "evil"},
        {"changed", "S" + good.substr(1)},
        {"another package", key.released("/scriptspak/android/a.pak", 9, "evil")},
        {"an older one", key.released(path, 7, "past")},
    };
    for (const auto& [name, bad] : cases) {
        for (const Studio::Form form : {Studio::kPlain, Studio::kArchives}) {
            SCOPED_TRACE(name);
            // Without the key the studio passes the bad content on as it is. It gets the key back
            // before `tell`, so that the answer itself is signed and only the script is at fault.
            studio.key.reset();
            studio.release(9, {{path, bad}}, form);
            studio.key = key;
            studio.tell();
            // A plain file is refused as a download, one from an archive when it is unpacked.
            // Either way the good script stays in place.
            EXPECT_THAT(update(), HasSubstr(form == Studio::kPlain ? "(22)" : "(40)"));
            EXPECT_EQ(read(path), good);
        }
    }
}

TEST_F(SignedUpdate, RunsOnlyTheStudiosAnswer) {
    studio.release(8, {{"/a", "new"}});
    const std::string good = studio.answer_text();
    // One has a statement added. In the other an early end mark closes the table before its first
    // field, which leaves a script that would still run.
    std::string changed = good, cut = good;
    changed.insert(changed.find("MobileTable"), "evil = 1 ");
    cut.insert(cut.find("remote_version"), "}varnelo_lua_end");
    studio.key.reset();
    // The third is the answer without any signature, as the key has just been taken away.
    for (const std::string& bad : {changed, cut, studio.answer_text()}) {
        studio.http.answer_in_turn("/config.php", {{.body = bad}, {.body = good}});
        EXPECT_EQ(update(), "finished");
        EXPECT_EQ(logged("the studio didn't release the launch configuration's script"), 1);
        // The added statement would have set this global.
        EXPECT_EQ(LuaScriptMgr::Instance()->GetLuaTable("_G").get<int>("evil"), std::nullopt);
    }
}

// ---- Installed anew ----

TEST_F(UpdateTest, ANewPackageOverKeptDataCountsAsItsOwnVersion) {
    install(7);
    studio.release(8, {{"/a", "downloaded"}});
    EXPECT_EQ(update(), "finished");

    // The new package brings its own "/a" at version 9, while the home still has the one
    // downloaded for 8.
    studio.files["/a"] = {9, "packaged"};
    write("/a", "packaged");
    install(9);
    studio.release(9, {});
    EXPECT_EQ(update(), "finished");
    const ResService& service = ResService::Instance();
    EXPECT_EQ(service.GetGlobalVersion(), 9);
    EXPECT_EQ(service.getInstallNumber(), 1);
    EXPECT_EQ(service.GetTempVersion(), ResService::kNoBrokenOffUpdate);
    // Read the way the game does, which must now find the package's file and not the older
    // download.
    EXPECT_EQ(as_text(*FileHelperEx::ReadAllBytes("/a")), "packaged");
}

TEST_F(UpdateTest, ANewSmallPackageGetsTheListsOfItsOwnVersion) {
    install(7, kPartial);
    studio.release(8, {{"/a", "new"}});
    EXPECT_EQ(update(), "finished");

    // Known to the studio's list of version 9 only. The release names no differences, so the
    // client has to fetch that list for its own sake.
    studio.files["/later"] = {9, "comes while the game is played"};
    install(9, kPartial);
    studio.release(9, {});
    EXPECT_EQ(update(), "finished");
    EXPECT_EQ(ResService::Instance().GetRemoteResVersion("/later"), 9);
    // The "/a" downloaded for 8 is still current and outlasts the new package.
    EXPECT_EQ(studio.requests("/a"), 1u);
}

TEST_F(UpdateTest, ASmallPackageOfTheNewestReleaseGetsWhatVouchesForLaterContent) {
    studio.release(8, {{"/later", "comes while the game is played"}});
    install(8, kPartial);
    // The package's lists are of the newest version but have no digests. The version gives no
    // reason to fetch anything, yet without a digest "/later" couldn't be checked when it comes.
    write(ResService::GetRemoteListPath("remote_file"), R"({"/later": {"version": 8}})");
    write(ResService::GetRemoteListPath("remain_file"), R"(["/later"])");
    EXPECT_EQ(update(), "finished");
    EXPECT_NE(ResService::Instance().GetRemoteResMd5("/later"), "");
}

}  // namespace
}  // namespace client
