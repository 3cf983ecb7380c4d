/*
 * Checks which files in the writable folder outlast the installation of a newer package. A table
 * gives each file's recorded version and whether it stays with a small or a full package, and the
 * test goes through the table once per level. In each round package 5 is installed and recorded as
 * seen, the files are laid out, and package 7 takes its place before make_way_for_new_package()
 * runs.
 */
#include "resources/store/new_package.h"

#include "tests/resources/res_service_fixture.h"

namespace client {
namespace {

class NewPackage : public ResServiceTest {
protected:
    // Overwrites the package's numbers and list in place; the service knows nothing of it until
    // record() or make_way_for_new_package() runs.
    void install(int version, int level, const Files& files) const {
        make_file(package + "/version/version.txt", std::to_string(version));
        make_file(package + "/version/level.txt", std::to_string(level));
        make_file(package + "/pack/rawpack/local_res.json", list_text(files));
    }
    // What the client does once it has seen the package.
    static void record(int version, int level) {
        // Reset() comes first, so that the numbers are recorded in databases that are open.
        service().Reset();
        service().RecordPackage(version, level, ResService::kNoBrokenOffUpdate, 0);
        service().SetFirstEnterGameFlag(false);
    }
};

// Version 7 is the mark: a listed download recorded as 6 or 7 goes and one recorded as 9 stays. A
// file that the package doesn't list, such as "lacking", stays with a small package and goes with
// a full one, but the script pak goes with either. The videos without a record share the fate of
// the .kessab of the same name.
TEST_F(NewPackage, ReplacesTheDownloadsThatItHasAsNew) {
    constexpr int kSmall = 1, kFull = CommonProxy::kFullPackage;
    const std::string videos = "/assetbundle/android/videos/";
    const struct {
        std::string file;
        int recorded;  // 0 for a file that is no download
        bool small_keeps, full_keeps;
    } cases[] = {
        {"/misc/old", 6, false, false},
        {"/misc/same", 7, false, false},
        {"/misc/newer", 9, true, true},
        {"/assetbundle/android/lacking", 6, true, false},
        {"/scriptspak/android/gone.pak", 6, false, false},
        {"/version/remote/android_remote_file.json", 6, false, false},
        {"/version/remote/android_remain_file.json", 7, true, true},
        {"/misc/android/zyn.bytes", 9, false, false},
        {"/misc/android/zyn.bytes.new", 0, false, false},
        {"/cookies/saved", 0, true, true},
        {videos + "old.kessab", 6, false, false},
        {videos + "old.mp4", 0, false, false},
        {videos + "packaged.mp4", 0, false, false},
        {videos + "newer.kessab", 9, true, true},
        {videos + "newer.mp4", 0, true, true},
    };
    for (const int level : {kSmall, kFull}) {
        install(5, level, {});
        record(5, level);
        for (const auto& [file, recorded, small_keeps, full_keeps] : cases) {
            make_file(writable + file, "downloaded");
            if (recorded > 0) service().UpdateRes(file, recorded, "");
        }
        service().CloseAllDB();
        // Package 5 is the one recorded, so this call must leave everything alone.
        make_way_for_new_package();
        EXPECT_EQ(content(writable + "/misc/old"), "downloaded") << "it's the same package";

        install(7, level,
                {{"/misc/old", {7}},
                 {"/misc/same", {7}},
                 {"/misc/newer", {7}},
                 {videos + "old.kessab", {7}},
                 {videos + "packaged.kessab", {7}},
                 {videos + "newer.kessab", {7}}});
        // The second call finds the work done and must take nothing more away; the checks below
        // see the state after both.
        make_way_for_new_package();
        make_way_for_new_package();  // as after a kill
        const SQLTools::Db db = SQLTools::OpenDB(info_db_path());
        for (const auto& [file, recorded, small_keeps, full_keeps] : cases) {
            SCOPED_TRACE(file + " at level " + std::to_string(level));
            const bool stays = level == kFull ? full_keeps : small_keeps;
            EXPECT_EQ(file_exists(writable + file), stays);
            // A row has to go together with its file, or the service would look for a download
            // that isn't there. Files that were never recorded have no row even when they stay.
            Statement row(db.get(), "select path from update_file_info where path = ?", file);
            EXPECT_EQ(row.step(), stays && recorded > 0);
        }
    }
}

}  // namespace
}  // namespace client
