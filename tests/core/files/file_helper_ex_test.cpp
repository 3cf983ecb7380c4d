#include "core/files/file_helper_ex.h"

#include <zip.h>

#include "core/data/data_encrypt.h"
#include "tests/core/folders_fixture.h"
#include "tests/support/release_key.h"

namespace client {
namespace {

class FileHelper : public FoldersTest {
protected:
    std::string make_archive(const std::vector<std::pair<std::string, std::string>>& entries) {
        const std::string path = folder + "/archive.zip";
        zip_t* const archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [name, text] : entries) {
            zip_source_t* const source = zip_source_buffer(archive, text.data(), text.size(), 0);
            zip_file_add(archive, name.c_str(), source, 0);
        }
        zip_dir_add(archive, "empty", 0);
        EXPECT_EQ(zip_close(archive), 0);
        return path;
    }
};

TEST_F(FileHelper, ReadsTheWritableCopyFirst) {
    make_file(package + "/a.txt", "packaged");
    EXPECT_EQ(FileHelperEx::ReadAllText("/a.txt"), "packaged");
    EXPECT_TRUE(FileHelperEx::WriteAllText("a.txt", ""));
    ASSERT_TRUE(FileHelperEx::ReadFileByPath("a.txt"));
    EXPECT_EQ(FileHelperEx::ReadAllText("a.txt"), "") << "an empty copy is a copy";
    EXPECT_EQ(FileHelperEx::ReadAllTextInStreamingAsset("a.txt"), "packaged");
    EXPECT_FALSE(FileHelperEx::ReadFileByPath("nowhere.txt"));
    EXPECT_EQ(FileHelperEx::ReadAllText("nowhere.txt"), "");
}

TEST_F(FileHelper, WithAReleaseKeyReadsOnlyScriptsThatMayBeRun) {
    const std::string place = writable + "/misc/a.lua";
    make_file(package + "/misc/a.lua", "packaged");
    make_file(place, "downloaded");
    EXPECT_EQ(as_text(*FileHelperEx::ReadScript("misc/a.lua")), "downloaded");
    const ReleaseKey studio;
    EXPECT_EQ(as_text(*FileHelperEx::ReadScript("misc/a.lua")), "packaged");
    make_file(place, studio.released("/misc/a.lua", 1, "downloaded"));
    EXPECT_THAT(as_text(*FileHelperEx::ReadScript("misc/a.lua")), testing::StartsWith("downl"));
}

TEST_F(FileHelper, EnciphersOnlyWhileThatIsOn) {
    const std::string text = "secret text";
    Bytes buffer(text.begin(), text.end());
    const std::string place = writable + "/new/folder/a.bin";
    EXPECT_TRUE(FileHelperEx::WriteFile(buffer, " " + place + "\n", true));
    EXPECT_EQ(content(place), text);

    TextEncrypt::Enabled = true;
    EXPECT_TRUE(FileHelperEx::WriteFile(buffer, place, true));
    EXPECT_EQ(content(place).size(), text.size() + 12);
    EXPECT_EQ(FileHelperEx::ReadAllText("new/folder/a.bin"), text);
    EXPECT_EQ(as_text(buffer), text) << "the caller's bytes stay as they are";
    TextEncrypt::Enabled = false;
    EXPECT_EQ(FileHelperEx::ReadAllText("new/folder/a.bin"), content(place));
}

TEST_F(FileHelper, LeavesTheOldFileWhenAWriteFails) {
    const std::string place = writable + "/a.txt";
    make_file(place, "old");
    int pieces = 0;
    const auto broken = [&](std::span<std::uint8_t> room) -> std::size_t {
        if (++pieces == 3) throw std::runtime_error("the line is cut");
        return room.size();
    };
    EXPECT_FALSE(FileHelperEx::WriteFile(broken, place));
    EXPECT_FALSE(FileHelperEx::FileConcat(place, {place, writable + "/missing"}, true));
    EXPECT_EQ(content(place), "old");
    EXPECT_EQ(file_count(), 1u);

    std::filesystem::create_directories(writable + "/folder/inside");
    EXPECT_FALSE(FileHelperEx::WriteAllText("folder", "in place of a folder"));
    EXPECT_FALSE(FileHelperEx::WriteAllText("a.txt/b", "below a file"));
    EXPECT_EQ(file_count(), 1u);
}

TEST_F(FileHelper, RefusesPathsThatLeadOut) {
    make_file(folder + "/outside.txt", "outside");
    make_file(package + "/a.txt", "packaged");
    const std::string out = "/x/../../outside.txt";
    EXPECT_FALSE(FileHelperEx::WriteAllText(out, "x"));
    EXPECT_FALSE(FileHelperEx::WriteFile(Bytes{1}, writable + "/../outside.txt", false));
    EXPECT_FALSE(FileHelperEx::CopyFile(package + "/a.txt", writable + "/..", true));
    EXPECT_FALSE(FileHelperEx::ExportFile("a.txt", writable + "/../outside.txt", false));
    EXPECT_FALSE(FileHelperEx::ReadFileByPath("../outside.txt"));
    EXPECT_EQ(content(folder + "/outside.txt"), "outside");
    EXPECT_TRUE(FileHelperEx::WriteAllText("a..b/..c", "only dots")) << "no segment of its own";
}

TEST_F(FileHelper, CopiesAndJoins) {
    const std::string a = writable + "/a", b = writable + "/b", to = writable + "/sub/to";
    make_file(a, "1");
    make_file(b, "22");
    EXPECT_TRUE(FileHelperEx::FileConcat(to, {a, b, a}, false));
    EXPECT_EQ(content(to), "1221");
    EXPECT_FALSE(FileHelperEx::FileConcat(to, {a}, false));
    EXPECT_FALSE(FileHelperEx::CopyFile(a, to, false));
    EXPECT_EQ(content(to), "1221");
    EXPECT_TRUE(FileHelperEx::CopyFile(a, to, true));
    EXPECT_EQ(content(to), "1");
    EXPECT_FALSE(FileHelperEx::CopyFile(writable + "/missing", to, true));
}

TEST_F(FileHelper, ExportsPackagedFiles) {
    make_file(package + "/db/a.db", "packaged");
    FileHelperEx::exportFileByPath("db/a.db", false);
    EXPECT_EQ(content(writable + "/db/a.db"), "packaged");
    make_file(writable + "/db/a.db", "used");
    FileHelperEx::exportFileByPath("db/a.db", false);
    EXPECT_EQ(content(writable + "/db/a.db"), "used");
    FileHelperEx::exportFileByPath("db/a.db", true);
    EXPECT_EQ(content(writable + "/db/a.db"), "packaged");
    EXPECT_FALSE(FileHelperEx::ExportFile("missing", false));
}

TEST_F(FileHelper, UnzipsBelowTheTarget) {
    const std::string big(300000, 'z');
    const std::string archive = make_archive({{"a.txt", ""}, {"sub/b.txt", big}, {"/c", "c"}});
    const std::string target = writable + "/out";
    EXPECT_TRUE(FileHelperEx::UnzipToDirectory(target, archive));
    EXPECT_EQ(content(target + "/a.txt"), "");
    EXPECT_EQ(content(target + "/sub/b.txt"), big);
    EXPECT_EQ(content(target + "/c"), "c");
    EXPECT_TRUE(std::filesystem::is_directory(target + "/empty"));

    EXPECT_FALSE(FileHelperEx::UnzipToDirectory(target, make_archive({{"../evil", "x"}})));
    EXPECT_FALSE(file_exists(writable + "/evil"));

    std::string damaged = content(make_archive({{"d", "stored as it is"}}));
    damaged[damaged.find("stored")] ^= 1;
    make_file(archive, damaged);
    EXPECT_FALSE(FileHelperEx::UnzipToDirectory(target, archive));
    EXPECT_FALSE(file_exists(target + "/d"));
}

}  // namespace
}  // namespace client
