/*
 * Checks how Util turns a resource name into a path or download address. The fixture supplies a
 * package folder and a writable folder, and the tests place files in them to see which one wins. A
 * package may also carry a map from asked names to stored names, kept in a file named by an MD5
 * digest. The remaining tests cover download addresses and the flattening of bundle paths.
 */
#include "core/files/file_helper_ex.h"
#include "core/settings/client_info.h"
#include "tests/core/folders_fixture.h"

namespace client {
namespace {

class UtilPaths : public FoldersTest {};

TEST_F(UtilPaths, PreferTheWritableCopy) {
    make_file(package + "/a/b.txt", "packaged");
    EXPECT_EQ(Util::GetReadablePath("a/b.txt"), package + "/a/b.txt");
    EXPECT_EQ(Util::GetReadablePathForLoadFromFile("a/b.txt"), folder + "/base.apk!assets/a/b.txt");
    EXPECT_EQ(Util::GetDownStreamPath("a/b.txt"), package + "/a/b.txt");

    make_file(writable + "/a/b.txt", "newer");
    EXPECT_EQ(Util::GetReadablePath("a/b.txt"), writable + "/a/b.txt");
    EXPECT_EQ(Util::GetReadablePathForLoadFromFile("a/b.txt"), writable + "/a/b.txt");
    EXPECT_EQ(Util::GetDownStreamPath("a/b.txt"), "file:///" + writable + "/a/b.txt");
    EXPECT_EQ(Util::GetWritablePath(""), writable);
}

TEST_F(UtilPaths, FollowTheMapOfARemappedPackage) {
    // The map's name is the digest of the package's name.
    make_file(package + "/" + CommonProxy::MD5Buffer(as_bytes("com.studio.game")),
              R"({"a/b.txt": "x/1.dat", "same": "same"})");
    // A decoy: mapped names apply to the package alone, so this file must not be picked up. The
    // writable folder is searched under the asked name, as the last lines show.
    make_file(writable + "/x/1.dat", "not asked for");
    EXPECT_EQ(Util::GetReadablePath("/a\\b.txt"), package + "/x/1.dat");
    EXPECT_EQ(Util::GetReadOnlyPath("other"), package + "/other");
    // An entry that maps a name to itself does not count as a new path.
    EXPECT_FALSE(Util::HandlePath("same").isNewPath);
    make_file(writable + "/a/b.txt", "newer");
    EXPECT_EQ(Util::GetReadablePath("a/b.txt"), writable + "/a/b.txt");
}

TEST_F(UtilPaths, FollowTheMapInsideAPackageToo) {
    const std::map<std::string, std::string> packed{
        {CommonProxy::MD5Buffer(as_bytes("com.studio.game")), R"({"a/b.txt": "x/1.dat"})"},
        {"x/1.dat", "packaged"}};
    host().streaming_assets_path = [] { return "jar:file:///base.apk!/assets"; };
    // Both host functions share one lookup over the table, which is held by reference. An absent
    // entry yields an empty optional, which is how the package says that it has no such file.
    host().read_packaged = host().find_packaged = [&packed](const std::string& path) {
        const auto found = packed.find(path);
        if (found == packed.end()) return std::optional<Bytes>();
        const auto bytes = as_bytes(found->second);
        return std::optional(Bytes(bytes.begin(), bytes.end()));
    };
    // Runs again after the host functions have been replaced, so that the paths are set up from
    // the new package address.
    Util::Initpath();
    EXPECT_EQ(FileHelperEx::ReadAllText("/a/b.txt"), "packaged");
    EXPECT_EQ(Util::GetReadOnlyPath("a/b.txt"), "jar:file:///base.apk!/assets/x/1.dat");
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(UtilPaths, IgnoreAMapThatCantBeRead) {
    // Valid JSON, but not an object of names. Lookups fall back to the plain name, while isConfuse
    // stays set.
    make_file(package + "/" + CommonProxy::MD5Buffer(as_bytes("com.studio.game")), "[1]");
    EXPECT_EQ(Util::GetReadOnlyPath("a"), package + "/a");
    EXPECT_TRUE(Util::isConfuse);
}

TEST_F(UtilPaths, NameTheDownloadOfTheRemoteVersion) {
    ClientInfo::resRoot = "http://r";
    ClientInfo::resRootBak = "http://bak";
    ClientInfo::remoteResVersion = 12;
    // The version in the address is remoteResVersion, 12, and not the 3 passed in.
    EXPECT_EQ(Util::GetHTTPDownloadPath("a/b.kessab", 3, false), "http://r//a/b.kessab?v=12");
    ClientInfo::bOpenUrlRewrite = true;
    EXPECT_EQ(Util::GetHTTPDownloadPath("/a", 0, true),
              "http://bak/mobileclient_version_12//a?v=12");
    // The flag is static and would otherwise carry over into later tests.
    ClientInfo::bOpenUrlRewrite = false;
}

TEST_F(UtilPaths, FlattenBundlePathsBelowTheFirstFolder) {
    const struct {
        const char *path, *flat;
    } cases[] = {
        {"/assetbundle/android/ui/a/b/main.kessab", "/assetbundle/android/ui/a@b@main.kessab"},
        {"/assetbundle/android//ui/main.kessab", "/assetbundle/android/ui/main.kessab"},
        {"/ui/a/b.kessab", "/ui/a@b.kessab"},
        {"ui/a/b.kessab", "ui/a@b.kessab"},
        {"/assetbundle/android", "/assetbundle/android"},
        {"/android//map/a/b", "/android//map/a/b"},
    };
    for (const auto& [path, flat] : cases) EXPECT_EQ(Util::GetBranchPath(path), flat);
    EXPECT_EQ(Util::RecoverBranchPath("ui/a@b.kessab"), "ui/a/b.kessab");
    // Recovery is not a full inverse: this path keeps its @.
    EXPECT_EQ(Util::RecoverBranchPath("/map/a@b"), "/map/a@b");
}

}  // namespace
}  // namespace client
