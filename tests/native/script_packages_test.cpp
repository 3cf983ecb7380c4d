/*
 * Checks the script package reader with packages from the script packer, given from memory or from
 * disk. The fixture owns one reader; packages are added to it and scripts read back by path. For
 * the damage tests a package is opened into header, plain index and data, changed in one place and
 * closed again with proper compression and cipher, so that the reader's checks of the numbers
 * themselves are reached.
 */
#include "native/script_packages.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <cstring>
#include <filesystem>
#include <memory>
#include <optional>

#include "native/block_cipher.h"
#include "native/deflate.h"
#include "native/package_format.h"
#include "native/seed.h"
#include "tools/files.h"
#include "tools/script_packer/script_packer.h"

using Bytes = std::vector<std::uint8_t>;

namespace {

struct ScriptPackages : testing::Test {
    std::unique_ptr<native::ScriptPackages, void (*)(native::ScriptPackages*)> packages{
        native::PackageAnalyserNew(), native::DestroyInstance};

    bool add(const Bytes& package) {
        return native::ParsePackageFile2(packages.get(),
                                         reinterpret_cast<const char*>(package.data()),
                                         static_cast<int>(package.size()));
    }
    bool add(const tools::Scripts& scripts) {
        // The packed bytes are gone when this returns, but scripts are read later, so the reader
        // must not depend on this memory.
        return add(tools::pack_scripts(scripts, native::GetEnctyptSeed()));
    }

    // Both results start uninitialised, so GetFileBuff has to set them on failure too, to null and
    // 0. An empty script gives a buffer that is not null, which tells it from a missing one. The
    // caller frees the buffer, here after copying the text.
    std::optional<std::string> read(const char* path) {
        std::uint8_t* buffer;
        std::int32_t length;
        if (!native::GetFileBuff(packages.get(), path, &buffer, &length)) {
            EXPECT_EQ(buffer, nullptr);
            EXPECT_EQ(length, 0);
            return std::nullopt;
        }
        EXPECT_NE(buffer, nullptr);
        const std::string text(buffer, buffer + length);
        native::FreeHGlobal(buffer);
        return text;
    }
};

TEST_F(ScriptPackages, LaterPackageWins) {
    EXPECT_TRUE(add({{"a.lua", "old"}, {"b/a.lua", "below"}, {"/empty.lua", ""}}));
    // A slash in front makes no difference: "/a.lua" replaces the "a.lua" of the first package,
    // and "/empty.lua" is found as "empty.lua" below.
    EXPECT_TRUE(add({{"/a.lua", "new"}, {"c.lua", std::string(100000, 'c')}}));
    EXPECT_EQ(read("a.lua"), "new");
    EXPECT_EQ(read("/b/a.lua"), "below");
    EXPECT_EQ(read("empty.lua"), "");
    EXPECT_EQ(read("c.lua"), std::string(100000, 'c'));
    // A folder is not a script, although "b/a.lua" lies in it.
    EXPECT_EQ(read("b"), std::nullopt);
    EXPECT_TRUE(native::IsFileExist(packages.get(), "a.lua"));

    native::ClearLuaPak(packages.get());
    EXPECT_FALSE(native::IsFileExist(packages.get(), "a.lua"));
    EXPECT_EQ(read("a.lua"), std::nullopt);
}

TEST_F(ScriptPackages, ReadsWhatTheCommandPacked) {
    // The process id keeps test runs that go on side by side out of each other's folder.
    const auto folder =
        std::filesystem::temp_directory_path() / ("script_packages." + std::to_string(getpid()));
    std::filesystem::create_directories(folder / "scripts/game");
    const std::string text = "return 'bag'";
    tools::write_file(folder / "scripts/game/bag.lua", text);
    const auto package = (folder / "scripts.pak").string();
    // The seed is made from a text with a line end, as a key file has, and has to equal the one
    // that "the key" gives below.
    tools::write_file(package, tools::pack_scripts(tools::scripts_in(folder / "scripts"),
                                                   native::seed_from_text("the key\n")));

    EXPECT_FALSE(native::ParsePackageFile(packages.get(), package.c_str())) << "another seed";
    native::SetEncryptSeed(packages.get(), "the key");
    EXPECT_TRUE(native::ParsePackageFile(packages.get(), package.c_str()));
    // A new seed counts for packages added later; the one that is already open stays readable.
    native::SetEncryptSeed(packages.get(), "the next packages' key");
    // The packer puts "lua_source/" before the path within the folder, so "game/bag.lua" is found
    // under this name.
    EXPECT_EQ(read("lua_source/game/bag.lua"), text);

    EXPECT_FALSE(native::ParsePackageFile(packages.get(), nullptr));
    EXPECT_FALSE(native::ParsePackageFile(packages.get(), folder.c_str()));
    EXPECT_FALSE(native::ParsePackageFile(packages.get(), (package + "k").c_str()));

    // A package that is cut off while it is open loses its scripts, nothing more.
    std::filesystem::resize_file(package, 30);
    // Scripts of a package on disk are fetched from the file when asked for, so the cut shows only
    // now, as a missing script.
    EXPECT_EQ(read("lua_source/game/bag.lua"), std::nullopt);
    std::filesystem::remove_all(folder);
}

// A package taken apart, so that any of its numbers can be damaged and the rest still fits.
struct Opened {
    native::PackageHeader header;
    Bytes index;
    Bytes data;

    explicit Opened(const Bytes& package) {
        std::memcpy(&header, package.data(), sizeof header);
        const auto index_start = package.begin() + sizeof header;
        Bytes sealed(index_start, index_start + header.header_length);
        native::decipher(sealed, native::GetEnctyptSeed());
        // Inflating needs the exact plain length beforehand, and the header supplies it.
        index.resize(header.header_length_orient);
        native::inflated_length(sealed, index);
        data.assign(index_start + header.header_length, package.end());
    }

    Bytes closed() const {
        Bytes sealed(index.size() + 64);
        sealed.resize(native::Deflate(sealed.data(), static_cast<int>(sealed.size()), index.data(),
                                      static_cast<int>(index.size())));
        native::encipher(sealed, native::GetEnctyptSeed());
        // The header is written as it stands, without computing its lengths anew, so a number
        // damaged there reaches the reader.
        Bytes package(sizeof header);
        std::memcpy(package.data(), &header, sizeof header);
        package.insert(package.end(), sealed.begin(), sealed.end());
        package.insert(package.end(), data.begin(), data.end());
        return package;
    }
};

TEST_F(ScriptPackages, RefusesDamageInEveryField) {
    const Opened whole(
        tools::pack_scripts({{"a.lua", "first"}, {"b.lua", "second"}}, native::GetEnctyptSeed()));
    const auto size = static_cast<std::uint32_t>(whole.closed().size());
    // Shows first that the undamaged package is accepted after opening and closing, as the
    // refusals below would prove nothing otherwise. It is then cleared, so that the later check
    // for "a.lua" sees only what refused packages left.
    ASSERT_TRUE(add(whole.closed()));
    native::ClearLuaPak(packages.get());

    using Header = native::PackageHeader;
    // Some values aim at arithmetic: 0xFFFFFFF0 plus the header's size, at least 20 bytes for its
    // five 32-bit numbers, wraps to a small sum in 32 bits and would pass a careless comparison
    // with the file's size.
    const std::tuple<const char*, std::uint32_t Header::*, std::uint32_t> header_damage[] = {
        {"fourcc", &Header::fourcc, 0x53464442},
        {"version", &Header::version, 2},
        {"more files than the index holds", &Header::file_count, 3},
        {"very many files", &Header::file_count, 0xFFFFFFFF},
        {"index ends behind the file", &Header::header_length, size - 19},
        {"index length wraps", &Header::header_length, 0xFFFFFFF0},
        {"index too short", &Header::header_length, 3},
        {"plain index shorter", &Header::header_length_orient, 10},
        {"plain index longer", &Header::header_length_orient, 100},
        {"plain index too long for memory", &Header::header_length_orient, 0xFFFFFFFF},
    };
    for (const auto& [what, field, value] : header_damage) {
        Opened damaged = whole;
        damaged.header.*field = value;
        EXPECT_FALSE(add(damaged.closed())) << what;
    }

    // The index's first entry: length of the name at 0, the name at 4, three numbers from 9.
    const std::tuple<const char*, std::size_t, std::uint32_t> entry_damage[] = {
        {"no name", 0, 0},
        {"name ends behind the index", 0, 1000},
        {"name length wraps", 0, 0xFFFFFFFF},
        {"script starts behind the file", 9, static_cast<std::uint32_t>(whole.data.size())},
        {"script offset wraps", 9, 0xFFFFFFFF},
        {"script ends behind the file", 13, static_cast<std::uint32_t>(whole.data.size() + 1)},
        {"script too long for memory", 17, 0xFFFFFFFF},
    };
    for (const auto& [what, at, value] : entry_damage) {
        Opened damaged = whole;
        // The name "a.lua" has 5 bytes, so the numbers start at 4 + 5 = 9 and follow at 13 and 17.
        // They are not aligned, hence the copy by bytes.
        std::memcpy(damaged.index.data() + at, &value, 4);
        EXPECT_FALSE(add(damaged.closed())) << what;
    }

    Opened twice = whole;
    // The first entry takes 4 + 5 + 3 * 4 = 21 bytes, so the second name starts at 4 + 21 = 25;
    // its 'b' becomes 'a', and both entries are called "a.lua".
    twice.index[4 + 21] = 'a';
    EXPECT_FALSE(add(twice.closed())) << "one path twice";

    // A refused package must leave nothing behind, not even entries that were in order before the
    // bad one.
    EXPECT_FALSE(native::IsFileExist(packages.get(), "a.lua"));

    // Damage of one script leaves the others.
    Opened script = whole;
    // Changes one bit in the first script's bytes. The index still fits, so the package is
    // accepted, and the damage is found when that script is read.
    script.data[0] ^= 1;
    EXPECT_TRUE(add(script.closed()));
    EXPECT_EQ(read("a.lua"), std::nullopt);
    EXPECT_EQ(read("b.lua"), "second");
}

}  // namespace
