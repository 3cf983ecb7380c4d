/*
 * Checks how the resource service chooses between the copies of a resource and what it keeps
 * between runs. Most tests write lists, rows and files first, call Reset() to have them read, and
 * then ask for versions, places or contents. A version may come from the record of downloads, the
 * data database or the package's list, and the server's list is compared with it to find what
 * needs an update. The last tests cover what may be taken in as content and how a damaged list
 * differs from an empty one.
 */
#include "resources/store/res_service.h"

#include "core/settings/common_const.h"
#include "tests/resources/res_service_fixture.h"
#include "tests/support/release_key.h"

namespace client {
namespace {

using testing::ElementsAre;

// The versions stand in the order info, net, package, json. The greatest wins, and a tie goes to
// info, then package, then net, then json: {0, 5, 5, 3} is read from the package's database, {0,
// 5, 0, 5} from the downloaded one and {7, 0, 0, 7} from the writable folder.
TEST(NewestCopy, IsWhereTheGreatestVersionIs) {
    struct Case {
        LocalVersions versions;
        LocalResourceStatus status;
    };
    for (const auto& [v, status] : std::initializer_list<Case>{
             {{0, 0, 0, 0}, RESOURCE_NOT_FOUND},
             {{7, 0, 0, 7}, READ_PERSISTENTDATA},
             {{5, 5, 5, 5}, READ_PERSISTENTDATA},
             {{7, 0, 0, 8}, READ_STREAMINGASSETS},
             {{0, 5, 5, 3}, READ_DATABASE_FROM_PACKAGE},
             {{0, 5, 0, 5}, READ_DATABASE_FROM_NET},
             {{3, 9, 0, 4}, READ_DATABASE_FROM_NET},
             {{0, 4, 6, 6}, READ_DATABASE_FROM_PACKAGE},
         }) {
        EXPECT_EQ(newest_copy(v), status) << v.info << v.net << v.package << v.json;
    }
}

// The package lists its files at 5. "/packaged" is recorded at 4, so the old copy in the writable
// folder loses; "/stored" has a row at 6, which beats 5; "/updated" is recorded at 7, which beats
// its row at 6.
TEST_F(ResServiceTest, ReadsEachResourceFromItsNewestSource) {
    package_has({{"/packaged", {5}}, {"/stored", {5}}, {"/updated", {5}}});
    data_db_has({{"/stored", {6, "row"}}, {"/updated", {6, "old row"}}, {"/empty", {1, ""}}});
    make_file(package + "/packaged", "packaged");
    make_file(writable + "/packaged", "an old copy");
    make_file(writable + "/updated", "file");
    service().Reset();
    service().UpdateRes("/updated", 7, "");
    service().UpdateRes("/packaged", 4, "");

    // Names are accepted without a leading slash, and below with two, and mean the same resource.
    EXPECT_EQ(text_of(service().ReadFileWithVersion("packaged")), "packaged");
    EXPECT_EQ(text_of(service().ReadFileWithVersion("/stored")), "row");
    // An empty row is a resource without content, not a missing one.
    EXPECT_EQ(text_of(service().ReadFileWithVersion("/empty")), "");
    EXPECT_EQ(text_of(service().ReadFileWithVersion("/updated")), "file");
    EXPECT_EQ(text_of(service().ReadFileWithVersion("/nowhere")), "none");

    ResLoadInfo stored = service().GetResLoadInfo("stored");
    // A row in a database has no path of its own, so whoever loads it has to take the bytes from
    // GetData().
    EXPECT_FALSE(stored.CanLoadWithPath());
    EXPECT_EQ(stored.GetPathForRead(), "");
    EXPECT_EQ(text_of(stored.GetData()), "row");
    EXPECT_EQ(stored.ToString(), "\nres_name:/stored,\nres_status:READ_DATABASE_FROM_NET");
    ResLoadInfo updated = service().GetResLoadInfo("//updated");
    EXPECT_EQ(updated.GetPathForRead(), writable + "/updated");
    EXPECT_EQ(service().GetResLoadInfo("/packaged").GetPathForLoadfromfile(),
              folder + "/base.apk!assets/packaged");
    EXPECT_FALSE(service().GetResLoadInfo("/nowhere").Exist());

    CommonConst::OpenOBB = true;
    EXPECT_FALSE(updated.CanLoadWithPath());
    CommonConst::OpenOBB = false;

    // With this switch on, reading goes straight to the writable folder whatever the versions say.
    // "/packaged" gives the copy that lost above, and "/stored" gives nothing because it exists
    // only as a row, although its status still names the database.
    ResService::set_BResReadOutSide(true);
    EXPECT_EQ(text_of(service().ReadFileWithVersion("/packaged")), "an old copy");
    EXPECT_EQ(service().GetLocalResourceStatus("/stored"), READ_DATABASE_FROM_NET);
    EXPECT_EQ(text_of(service().ReadFileWithVersion("/stored")), "none");
}

// While a release key is set, the row at version 9 doesn't count for a script pak, and the
// packaged version 1 is used. Other rows in the same database still count, as "/other" shows.
TEST_F(ResServiceTest, WithAReleaseKeyTakesNoScriptsFromTheDataDatabase) {
    const std::string path = "/scriptspak/android/a.pak";
    package_has({{path, {1}}});
    data_db_has({{path, {9, "old scripts"}}, {"/other", {9, "row"}}});
    const ReleaseKey studio;
    service().Reset();
    EXPECT_EQ(service().GetLocalResVersion(path), 1);
    EXPECT_EQ(service().GetLocalResourceStatus(path), READ_STREAMINGASSETS);
    EXPECT_EQ(service().GetLocalResVersion("/other"), 9);
}

// Packaged scripts are read from their copy under scriptspak_source in the writable folder. A
// recorded download at 2 beats the packaged 1 and is read from its usual place. Neither file
// exists here: the path follows from the versions alone.
TEST_F(ResServiceTest, FindsPackagedScriptsWhereTheyWereCopiedTo) {
    package_has({{"/scriptspak/android/a.pak", {1}}});
    service().Reset();
    const std::string path = "/scriptspak/android/a.pak";
    EXPECT_EQ(service().GetFilePathWithVersion(path),
              writable + "/scriptspak_source/android/a.pak");
    service().UpdateRes(path, 2, "");
    EXPECT_EQ(service().GetFilePathWithVersion(path), writable + path);
}

// Without the package's list any name counts as packaged at version 1. Tests that need a file to
// be absent therefore have to write a list, even one that names something else.
TEST_F(ResServiceTest, TakesEverythingForPackagedWithoutAList) {
    service().Reset();
    EXPECT_EQ(service().GetLocalResourceStatus("/a"), READ_STREAMINGASSETS);
    EXPECT_EQ(service().GetLocalResVersion("/a"), 1);
}

// The sizes of what is needed add up to 7 for "/old", 3 for "/stored" and 4 for "/new". "/same" is
// at 5 on both sides, and "/unknown" isn't on the server's list, so neither is counted.
TEST_F(ResServiceTest, ComparesWithTheServersList) {
    package_has({{"/old", {3}}, {"/same", {5}}, {"/stored", {1}}});
    data_db_has({{"/stored", {9}}});
    service().Reset();
    EXPECT_FALSE(service().CheckIsNeedUpdate("/old")) << "there is no list yet";
    server_has({{"/old", {4, "1234567"}},
                {"/same", {5, "12"}},
                {"/stored", {5, "123"}},
                {"/new", {1, "1234"}}});
    service().UpdateRes("/stored", 3, "");

    // The result is appended, so what the caller already has in the vector must stay in front.
    std::vector<std::string> needed{"/before"};
    const std::vector<std::string> asked{"old", "/same", "/stored", "//new", "/unknown"};
    EXPECT_EQ(service().BatchEnsureFileList(asked, needed), 7 + 3 + 4);
    // The first source that knows a file decides, though the database's copy is newer.
    EXPECT_THAT(needed, ElementsAre("/before", "/old", "/stored", "/new"));

    service().UpdateRes("/old", 4, "");
    EXPECT_FALSE(service().CheckIsNeedUpdate("/old"));

    // At the full level ClearList() drops the server's list, and a file that isn't listed has
    // version 0.
    CommonProxy::ResLevel = CommonProxy::kFullPackage;
    service().ClearList();
    EXPECT_EQ(service().GetRemoteResVersion("/new"), 0);
}

// One size is above 2147483647 and the sum of both is above 4294967296, so neither a signed nor an
// unsigned 32-bit number could hold the total. The list is written by hand because server_has()
// takes sizes from real contents.
TEST_F(ResServiceTest, CountsSizesBeyondTwoGigabytes) {
    const std::string big = R"({"size": 3000000000, "version": 1, "md5": ""})";
    make_file(writable + "/version/remote/android_remote_file.json",
              "{\"/a\":" + big + ",\"/b\":" + big + "}");
    // Without this list "/a" and "/b" would count as packaged at version 1, the same as the
    // server's, and nothing would be needed.
    make_file(package + "/pack/rawpack/local_res.json", "{\"/other\":" + big + "}");
    service().Reset();
    service().ReloadRemoteVersionJson();
    std::vector<std::string> needed;
    EXPECT_EQ(service().BatchEnsureFileList(std::vector<std::string>{"/a", "/b"}, needed),
              6'000'000'000);
}

// A list that breaks off is logged once and then treated like no list at all.
TEST_F(ResServiceTest, NamesAListThatIsDamaged) {
    make_file(package + "/pack/rawpack/local_res.json", R"({"/a": {"si)");
    service().Reset();
    EXPECT_EQ(logged("pack/rawpack/local_res.json"), 1);
    EXPECT_EQ(service().GetLocalResVersion("/a"), 1) << "anything may be in the package";
}

TEST_F(ResServiceTest, KeepsItsNumbersAndRecords) {
    make_file(package + "/version/version.txt", "812\n");
    service().Reset();
    EXPECT_EQ(service().GetGlobalVersion(), 812);
    EXPECT_TRUE(service().CheckFirstEnterGame());
    service().SetFirstEnterGameFlag(false);
    service().SetGlobalVersion(900);
    service().SetTempVersion(-1);
    service().SetInstallNumber(2);
    // A negative install number is passed over: the 2 is still there after the restart below. A
    // temporary version of -1, however, is kept.
    service().SetInstallNumber(-1);
    service().UpdateRes("/a", 5, "x");
    service().UpdateRes("/a", 6, "y");
    make_file(writable + "/a", "a");

    // A new instance has nothing in memory, so what it answers after Reset() comes from the
    // databases. The recorded version 900 then wins over the 812 in the package.
    ResService::DestroyInstance();
    EXPECT_EQ(service().GetTempVersion(), 0) << "nothing is open yet";
    service().Reset();
    EXPECT_FALSE(service().CheckFirstEnterGame());
    EXPECT_EQ(service().GetGlobalVersion(), 900);
    EXPECT_EQ(service().GetTempVersion(), -1);
    EXPECT_EQ(service().getInstallNumber(), 2);
    EXPECT_EQ(service().GetLocalResVersion("/a"), 6);
    const SQLTools::Db db = SQLTools::OpenDB(info_db_path());
    // Two updates of one path leave a single row that carries the later md5.
    Statement rows(db.get(), "select path, md5 from update_file_info");
    ASSERT_TRUE(rows.step());
    EXPECT_EQ(rows.text(1), "y");
    EXPECT_FALSE(rows.step());
}

// Names are compared without regard to case, and a path with ".." is refused. "/keys/b.txt" is
// taken although the package lists only its neighbour, but the listed file in /pack/rawpack
// doesn't open that folder to the client's own files there.
TEST_F(ResServiceTest, TakesInContentAndNothingOfTheClientsOwn) {
    // The fixture lets in any folder; this test needs the real list back.
    content_folders = real_folders;
    package_has({{"/keys/a.txt", {1}}, {"/pack/rawpack/list.json", {1}}});
    service().Reset();
    const std::pair<const char*, bool> cases[] = {
        {"/assetbundle/android/ui/a.kessab", true},
        {"/misc/android/zyn.bytes", true},
        {"/version/remote/android_remote_file.json", true},
        {"/pack/dbpack/android_data_res.vzdb", true},
        {"/7_8.zip", true},
        {"/keys/a.txt", true},
        {"/keys/b.txt", true},
        {"/movies/new.mp4", false},
        {"/cookies/settings.cfg", false},
        {"/log.in", false},
        {"/dll_status.txt", false},
        {"/preferences.json", false},
        {"/misc/android/zyn.bytes.new", false},
        {"/misc/android/ZYN.BYTES.NEW", false},
        {"/misc/.0123456789abcdef.whole", false},
        {"/misc/../log.in", false},
        {"/pack/rawpack/tmp_download.json", false},
        {"/Pack/rawpack/Update_res.vzdb", false},
        {"/scriptspak_source/android/game.pak", false},
    };
    for (const auto& [path, is_content] : cases) {
        Arrival file{
            .path = path, .beside = writable + "/come", .place = writable + path, .md5 = {}};
        make_file(file.beside, "x");
        // The target folder is made beforehand, so a refusal can't be due to a missing folder.
        std::filesystem::create_directories(std::filesystem::path(file.place).parent_path());
        service().take_in({&file, 1});
        EXPECT_EQ(file.taken_in, is_content) << path;
        EXPECT_EQ(file_exists(file.place), is_content) << path;
        // The file that came is used up either way: moved to its place or deleted.
        EXPECT_FALSE(file_exists(file.beside)) << path;
    }
}

// Neither a missing list nor one that breaks off tells what remains, while "[]" says for certain
// that nothing does. Mixing them up would make a client with a damaged list believe it is
// complete.
TEST_F(ResServiceTest, TellsAListOfNothingFromNoList) {
    const std::string remain = writable + "/version/remote/android_remain_file.json";
    service().Reset();
    server_has({{"/a", {1}}, {"/b", {1}}});
    service().ReloadRemainFileJson();
    EXPECT_FALSE(service().knows_what_remains());
    make_file(remain, "[\"/a\", ");
    service().ReloadRemainFileJson();
    EXPECT_FALSE(service().knows_what_remains());
    make_file(remain, "[]");
    service().ReloadRemainFileJson();
    EXPECT_TRUE(service().knows_what_remains());

    // With this flag the remaining files are the whole of the server's list, and the "[]" on the
    // disk is passed over. Once the server's list is damaged too, nothing is known again.
    service().ignoreRemainJson = true;
    service().ReloadRemainFileJson();
    EXPECT_THAT(*service().remainFileList(), ElementsAre("/a", "/b"));
    make_file(writable + "/version/remote/android_remote_file.json", "[1");
    service().ReloadRemoteVersionJson();
    service().ReloadRemainFileJson();
    EXPECT_FALSE(service().knows_what_remains());
}

}  // namespace
}  // namespace client
