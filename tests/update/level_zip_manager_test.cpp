/*
 * Downloads and unpacks archives of files that the installed package lacks, and asks for the list
 * of such archives. The fixture brings a client to version 8 whose server knows 300 files more
 * than the client has. download() waits for its result, while unpack() just starts the work and
 * done() waits for it, so a test can step in between.
 */
#include "resources/update/level_zip_manager.h"

#include "tests/update/update_fixture.h"

namespace client {
namespace {

// A client that was installed without "/lacking/..." and plays by now.
class LevelPacks : public UpdateTest {
protected:
    LevelPacks() {
        // The order matters: the lacking files join the studio's after the install, so the package
        // doesn't have them, but before the release, so the server's list does, with version 7.
        install(7, 1);
        for (int i = 0; i < kFiles; ++i) lacking["/lacking/" + std::to_string(i)] = "content";
        for (const auto& [path, content] : lacking) studio.files[path] = {7, content};
        studio.release(8, {{"/a", "new"}});
        EXPECT_EQ(update(), "finished");
    }

    static LevelZipManager& packs() { return LevelZipManager::Instance(); }

    bool download(const std::string& url, const std::string& md5) {
        std::optional<bool> ok;
        packs().DownloadLevelZip(url, md5,
                                 [&](int, const std::string&, std::int64_t length, bool kept) {
                                     // A length above zero is told exactly when the archive was
                                     // kept.
                                     EXPECT_EQ(length > 0, kept);
                                     ok = kept;
                                 });
        run_until([&] { return ok.has_value(); });
        return ok.value_or(false);
    }
    std::optional<bool> unpacked;
    void unpack(const std::string& archive) {
        // Without this, done() would return the result of an earlier archive.
        unpacked.reset();
        packs().ExtractZip({archive}, [this](bool ok) { unpacked = ok; });
    }
    bool done() {
        run_until([this] { return unpacked.has_value(); });
        return *unpacked;
    }

    static constexpr int kFiles = 300;
    Studio::Files lacking;
};

TEST_F(LevelPacks, TheListIsAskedForOnce) {
    const std::string login = "<html>Please log in</html>";  // of a hotel's network
    // The first answer arrives well but is no list. It must be reported as failed and not
    // remembered, or the second call would never get "[1]".
    studio.http.answer_in_turn("/control/level_pack.php", {{.body = login}, {.body = "[1]"}});
    std::vector<std::string> lists;
    const auto hear = [&](std::string_view list, bool ok) {
        lists.push_back(std::string(list) + (ok ? "" : " failed"));
    };
    for (const std::size_t count : {1, 2}) {
        packs().GetAvailableZip(hear);
        run_until([&] { return lists.size() == count; });
    }
    // No frame runs after this call, so the remembered list has to be handed over before it
    // returns. Three calls thus make two requests.
    packs().GetAvailableZip(hear);  // within the call
    EXPECT_THAT(lists, testing::ElementsAre(login + " failed", "[1]", "[1]"));
    EXPECT_EQ(studio.http.requests("/control/level_pack.php").size(), 2u);
}

TEST_F(LevelPacks, ArchivesAreKeptOnlyIfTheyAreWhatWasAskedFor) {
    const std::string content = service::zip({{"/a", "content"}}), settings = "no archive";
    for (const char* path : {"/pack/a.zip", "/pack/../../a.zip"}) {
        studio.http.answer(Studio::at(path), {.body = content});
    }
    studio.http.answer(Studio::at("/preferences.json"), {.body = settings});
    std::string md5 = CommonProxy::MD5Buffer(as_bytes(content));
    // The MD5 is right here, so that alone isn't enough to be kept.
    EXPECT_FALSE(download("/preferences.json", CommonProxy::MD5Buffer(as_bytes(settings))));
    EXPECT_FALSE(download("/pack/a.zip", "another"));
    EXPECT_EQ(read("/pack/a.zip"), "none");
    EXPECT_FALSE(download("/pack/missing.zip", md5));
    // Content and MD5 are those of the good archive; the path, which leads out of the folder,
    // makes the difference.
    EXPECT_FALSE(download("/pack/../../a.zip", md5)) << "can't be written";
    // An MD5 in capitals has to match as well. The parameter is unsigned because toupper() isn't
    // defined for negative values.
    std::ranges::transform(md5, md5.begin(), [](unsigned char c) { return std::toupper(c); });
    EXPECT_TRUE(download("/pack/a.zip", md5));
    EXPECT_EQ(read("/pack/a.zip"), content);
}

TEST_F(LevelPacks, AnArchiveThatWasStoppedIsUnpackedFromThereOn) {
    // The update to version 8 has brought "/a" as "new", and the archive must not overwrite it.
    lacking["/a"] = "isn't looked at: the client has it";
    const std::string archive = service::zip(lacking);
    studio.http.answer(Studio::at("/x.zip"), {.body = archive});
    ASSERT_TRUE(download("/x.zip", CommonProxy::MD5Buffer(as_bytes(archive))));

    unpack("/x.zip");
    // Comes before done() runs a frame. The stopped archive reports false, but can be given to
    // unpack() again.
    packs().StopZipFile(true);
    EXPECT_FALSE(done());

    unpack("/x.zip");
    EXPECT_TRUE(done());
    EXPECT_EQ(read("/lacking/299"), "content");
    EXPECT_EQ(read("/a"), "new");
    // The version is the one in the server's list, 7, not the client's 8.
    EXPECT_EQ(ResService::Instance().GetLocalResVersion("/lacking/299"), 7);
}

// As after a start that skipped the update.
TEST_F(LevelPacks, AnArchiveNeedsTheServersList) {
    const std::string archive = service::zip(lacking);
    studio.http.answer(Studio::at("/x.zip"), {.body = archive});
    ASSERT_TRUE(download("/x.zip", CommonProxy::MD5Buffer(as_bytes(archive))));
    const std::string list = settings.home + ResService::GetRemoteListPath("remote_file");
    // Qualified, because the variable being declared hides the function of the same name.
    const std::string content = ClientTest::content(list);

    std::filesystem::remove(list);
    // With the file gone, reloading leaves the service without a list in memory too.
    ResService::Instance().ReloadRemoteVersionJson();
    unpack("/x.zip");
    EXPECT_FALSE(done());

    // Nothing is reloaded by hand this time: unpacking has to find the list by itself.
    make_file(list, content);
    unpack("/x.zip");
    EXPECT_TRUE(done());
    EXPECT_EQ(read("/lacking/299"), "content");
}

}  // namespace
}  // namespace client
