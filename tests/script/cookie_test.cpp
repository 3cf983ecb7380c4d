/*
 * Checks how tables below the Lua global Cookies get to disk and back. WriteSingleCookie and
 * WriteAllCookie save them, finish_saving completes what is still to be written, and CreateCookie
 * reads a file into Cookies. Tests fill the tables with script text, save, clear the entry, read
 * it anew and compare on the Lua side. Others damage files, block the folder or offer values that
 * can't be saved, and check both the log and what is left on disk.
 */
#include <sys/resource.h>

#include "script/cookie_format.h"
#include "script/cookie_manager.h"
#include "script_fixture.h"

namespace client {
namespace {

using namespace CookieManagerSpace;

class CookieTest : public ScriptTest {
protected:
    CookieTest() {
        start();
        cookies = &CookieManager::Instance();
    }

    void run(const std::string& text) { LuaScriptMgr::Instance()->DoString(text); }
    // One name serves as the file's name and as the table's path below Cookies. finish_saving runs
    // here so that the file is in place when a test opens it.
    void save(const char* name) {
        cookies->WriteSingleCookie(name, name, "");
        cookies->finish_saving();
    }
    // Reads the table anew.
    void read_again(const char* name) {
        // Without the nil, a value still in Lua could pass for one read from the file.
        run("Cookies." + std::string(name) + " = nil");
        cookies->CreateCookie(name, "");
    }
    std::filesystem::path file(const std::string& name) const {
        return folder / "writable/cookies" / name;
    }
    // Every table needs some length, or its text doesn't shrink.
    static constexpr const char* kPadding = "for i = 1, 20 do Cookies.t['padding' .. i] = i end ";

    CookieManager* cookies;
};

TEST_F(CookieTest, EveryValueReadsBackEqual) {
    // Created as T but used as Cookies.t below: names are turned to lower case.
    cookies->CreateCookie("T", "");
    // 0.1 + 0.2 needs 17 digits to come back equal, 1 / 0 has no literal, and the texts hold
    // quotes, line ends, a zero byte and the end of a long bracket. NaN stays outside values,
    // since it equals nothing and same() would fail on it.
    run(std::string(kPadding) + R"(
        values = {1, -0.125, 1e20, 2^53 + 1, 9007199254740991, 0.1 + 0.2, 1 / 0, -1 / 0, 1e-300,
                  true, false, "", "a\"b\\c\r\nd\0e", "]] --", [0.5] = "half", deep = {{{x = 1}}}}
        Cookies.t.values = values
        Cookies.t.nan = 0 / 0
    )");
    save("t");
    read_again("t");
    // same() walks the keys of its first table and misses those that only the second has, hence
    // the two calls with swapped arguments.
    run(R"(
        local function same(a, b)
            if type(a) ~= "table" then return a == b end
            for k, v in pairs(a) do if not same(v, b[k]) then return false end end
            return true
        end
        equal = same(values, Cookies.t.values) and same(Cookies.t.values, values)
    )");
    EXPECT_EQ(value("equal"), "true");
    EXPECT_EQ(value("Cookies.t.nan ~= Cookies.t.nan"), "true");
}

TEST_F(CookieTest, ATableWithMoreTextsThanAChunkMayHaveReadsBack) {
    cookies->CreateCookie("t", "");
    // 33000 keys and 33000 values make 66000 different strings, more than the 65536 constants that
    // one LuaJIT function can hold.
    run("for i = 1, 33000 do Cookies.t['key' .. i] = 'line\\n' .. i end");
    save("t");
    read_again("t");
    run(R"(
        found = 0
        for i = 1, 33000 do
            if Cookies.t["key" .. i] == "line\n" .. i then found = found + 1 end
        end
    )");
    EXPECT_EQ(value("found"), "33000");
}

TEST_F(CookieTest, WritesOnlyWhatHasChangedAndNoTableTakesAnothersFile) {
    run("for _, name in pairs{'hero', 'hero_bak'} do Cookies[name] = {} "
        "for i = 1, 20 do Cookies[name]['level' .. i] = 1 end end");
    cookies->WriteAllCookie("");
    cookies->finish_saving();
    // A second name for each file: once it is written anew, it has but one.
    for (const char* name : {"hero", "hero_bak"}) {
        std::filesystem::create_hard_link(file(name + std::string(".cfg")), file(name));
    }
    run("Cookies.hero.level1 = 2");
    cookies->WriteAllCookie("");
    read_again("hero");
    EXPECT_EQ(value("Cookies.hero.level1"), "2");
    // The old file keeps one name only if the save put a new file in its place; writing into it
    // would leave the count at 2. For hero_bak, 2 means that nothing was written.
    EXPECT_EQ(std::filesystem::hard_link_count(file("hero")), 1u);
    EXPECT_EQ(std::filesystem::hard_link_count(file("hero_bak")), 2u);
}

TEST_F(CookieTest, WhatTheDiskRefusesIsSavedWhenItCan) {
    // file("") ends in a slash, so parent_path() is the cookies folder itself. A plain file of
    // that name keeps the folder from being made.
    tools::write_file(file("").parent_path(), "");  // where the folder should be
    cookies->CreateCookie("t", "");
    run(kPadding);
    save("t");
    EXPECT_GE(logged("CookieHandler write file failed"), 1);
    // The disk has nothing of this table yet, so this read must not wipe out what the refused save
    // still holds.
    cookies->CreateCookie("t", "");
    EXPECT_EQ(value("Cookies.t.padding1"), "1") << "older than what was saved";
    std::filesystem::remove(file("").parent_path());
    // No new write is asked for: finish_saving tries the refused one again.
    cookies->finish_saving();
    read_again("t");
    EXPECT_EQ(value("Cookies.t.padding1"), "1");
}

TEST_F(CookieTest, RefusesWhatCannotBeSaved) {
    const struct {
        const char* text;
        const char* refused;
    } cases[] = {
        {"Cookies.f = print", "This Type Cannot Add to Cookies!"},
        {"Cookies[true] = 1", "Need Number or String Here!"},
        {"Cookies.f = {print}", "Table Contains Unsupported Value! Expected"},
        {"Cookies.f = {[true] = 1}", "Need Number or String Here!"},
        {"local t = {} for i = 1, 51 do t[i] = {} end Cookies.f = t", "Table Has Cycle!"},
    };
    for (const auto& one : cases) {
        forget_log();
        run(one.text);
        EXPECT_GE(logged(one.refused), 1) << one.text;
        EXPECT_EQ(value("rawget(Cookies, 'f')"), "nil") << one.text;
    }
    // The check for cycles goes by number: 51 empty tables side by side were refused above as a
    // cycle, while 50 are accepted.
    run("local t = {} for i = 1, 50 do t[i] = {} end Cookies.f = t");
    EXPECT_EQ(value("#Cookies.f"), "50");

    cookies->CreateCookie("t", "");
    cookies->CreateCookie("t", "");  // in place of the first
    run("Cookies.t.f = print");
    EXPECT_EQ(value("Cookies.t.f"), "nil");
}

TEST_F(CookieTest, TablesWithoutEndStopTheSave) {
    cookies->CreateCookie("t", "");
    run(std::string(kPadding) + "Cookies.t.kept = 1");
    save("t");
    // The loop is let in when it is assigned; the save finds it on its walk through the tables.
    run("Cookies.t.kept = 2 Cookies.t.inner = {} Cookies.t.inner.outer = Cookies.t");
    save("t");
    EXPECT_EQ(logged("contains itself"), 1);
    run("Cookies.t.inner = nil local t = Cookies.t for i = 1, 3000 do t.x = {} t = t.x end");
    save("t");
    EXPECT_EQ(logged("is nested too deeply to be saved"), 1);
    read_again("t");
    // In memory kept was 2, but both failed saves left the first file as it was.
    EXPECT_EQ(value("Cookies.t.kept"), "1");
}

TEST_F(CookieTest, DeletesWrongContentOnly) {
    cookies->CreateCookie("t", "");
    run(kPadding);
    save("t");
    const Bytes good = read_file(file("t.cfg"));
    const auto with = [&](std::size_t at, std::uint8_t byte) {
        Bytes bytes = good;
        bytes[at] = byte;
        return bytes;
    };
    // Apart from the short file, each case changes one byte of a good one: byte 0 spoils the mark,
    // byte 4 the version, and bytes 11 and 14 the packed data. The ^ 1 flips a bit, so that byte
    // differs whatever it was.
    const struct {
        Bytes bytes;
        const char* error;
    } cases[] = {
        {Bytes(11), "cookie file size is less than CookieHeader's length  "},
        {with(0, 0), "CookieFile Format Error!"},
        {with(4, 2), "CookieFile Need Update!"},
        {with(11, 0x7f), "cookie DataDeflate.Inflate failed"},
        {with(11, 0xff), "cookie DataDeflate.Inflate failed"},
        {with(14, good[14] ^ 1), "cookie DataDeflate.Inflate failed"},
    };
    for (const auto& one : cases) {
        forget_log();
        tools::write_file(file("t.cfg"), one.bytes);
        read_again("t");
        EXPECT_EQ(logged(std::string("Read cookie failed , error : ") + one.error), 1) << one.error;
        EXPECT_FALSE(std::filesystem::exists(file("t.cfg"))) << one.error;
        EXPECT_EQ(value("next(Cookies.t)"), "nil");
    }
    // What can't be read right now stays.
    tools::write_file(file("t.cfg"), good);
    // The sanitizer needs a file to check a type that it meets for the first time.
    EXPECT_ANY_THROW(read_file(file("none.cfg")));
    // With a limit of zero no further file can be opened, so a good file fails to open and must
    // not be deleted for it. The hard limit is kept, or the soft one could not be raised again
    // afterwards.
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    const rlimit none{0, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    read_again("t");
    setrlimit(RLIMIT_NOFILE, &files);
    EXPECT_EQ(logged("open cookie file failed"), 1);
    EXPECT_TRUE(std::filesystem::exists(file("t.cfg")));
}

TEST_F(CookieTest, NeverRunsAFilesText) {
    // These lines call ran(), loop without end or leave the form that a save writes; a reader that
    // ran the text would set has_run or hang. In 0x1E-ran"" the E is a hex digit, so a number
    // reader that takes E- for an exponent would misread it.
    const char* const lines[] = {
        R"(Cookies["t"] = ran())",
        R"(Cookies["t"] = 0x1E-ran"")",
        R"(Cookies["t"] = 1 ran())",
        R"(Cookies["t"] = "\065")",
        R"(Cookies["t"] = "a" .. ran())",
        R"(Cookies["t"] = Cookies["t"] or {ran()})",
        R"(Cookies["t"] = Cookies["u"] or {})",
        R"(Cookies[ran()] = 1)",
        R"(Cookies[(0/0)] = 1)",
        R"(Cookies["none"]["x"] = 1)",
        R"(Cookies = 1)",
        R"(ran())",
        R"(while true do end)",
        R"(Cookies["t"] = "open)",
        R"(Cookies["t"] = 1 -- )",
    };
    run("function ran() has_run = true end");
    std::string good;
    for (int i = 0; i < 20; ++i) good += "Cookies[\"u\"] = 1\n";
    for (const std::string line : lines) {
        forget_log();
        // Sealed like a real save, so the file gets as far as the text's reader. The twenty
        // harmless lines give the text the length it needs to shrink.
        make_file(file("t.cfg"), as_text(seal_cookie(good + line + "\n")));
        read_again("t");
        EXPECT_EQ(logged("Read cookie failed , error : push cookie table to lua failed t: "), 1)
            << line;
        EXPECT_EQ(value("next(Cookies.t)"), "nil") << line;
    }
    EXPECT_EQ(value("has_run"), "nil");
}

TEST_F(CookieTest, SavesPartsAndAll) {
    cookies->CreateCookie("t", "");
    run(std::string(kPadding) +
        "Cookies.t.part = {} "
        "for i = 1, 30 do Cookies.t.part['number' .. i] = i end Cookies.t[1] = print");
    cookies->WriteSingleCookie("Part", "t.part", (folder / "other").string());
    // A number and a missing entry are not tables, so neither of these two calls may leave a file.
    cookies->WriteSingleCookie("none", "t.padding1", "");
    cookies->WriteSingleCookie("none", "t.missing", "");
    cookies->finish_saving();
    EXPECT_FALSE(std::filesystem::exists(file("none.cfg")));
    cookies->WriteAllCookie("");
    cookies->finish_saving();
    EXPECT_TRUE(std::filesystem::exists(file("t.cfg")));
    run("Cookies.t = nil");
    // The file of a part keeps its path: reading it builds Cookies.t again, with part inside and
    // without the padding.
    cookies->CreateCookie("part", (folder / "other").string());
    EXPECT_EQ(value("Cookies.t.part.number30"), "30");
    EXPECT_EQ(value("Cookies.t.padding1"), "nil");
}

TEST_F(CookieTest, ANameMayHoldDotsOrBeANumber) {
    // A dot also divides a path, as in t.part, but here the whole name is a single key. 7 and 2.5
    // must find number keys, not texts.
    const struct {
        const char *name, *entry;
    } cases[] = {
        {"zhang.san", "Cookies['zhang.san']"}, {"7", "Cookies[7]"}, {"2.5", "Cookies[2.5]"}};
    const auto fill = [&](const char* entry, int level) {
        run(format("{0} = {{}} for i = 1, 20 do {0}['level' .. i] = {1} end", entry, level));
    };
    const auto level_after_reading = [&](const char* name, const std::string& entry) {
        run(entry + " = nil");
        cookies->CreateCookie(name, "");
        return value(entry + ".level20");
    };
    for (const auto& [name, entry] : cases) {
        fill(entry, 1);
        save(name);
        EXPECT_EQ(level_after_reading(name, entry), "1") << name;
        fill(entry, 2);
    }
    cookies->WriteAllCookie("");
    for (const auto& [name, entry] : cases) {
        EXPECT_EQ(level_after_reading(name, entry), "2") << name;
    }
}

}  // namespace
}  // namespace client
