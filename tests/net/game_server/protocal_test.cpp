/*
 * Pins down the byte layout of messages and how scripts write and read them by format text. A
 * message starts with four bytes of type, followed by its fields in little-endian order without
 * padding between them. Writing begins with WriteBegin and appends at a write position, while take
 * loads a message and sets the read position behind the type. Buffers and positions are static
 * members of Protocal, so they carry over from one call to the next, and several tests rely on
 * that.
 */
#include "net/game_server/protocal.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "core/files/files.h"
#include "core/util/util.h"
#include "tests/net/script_state.h"
#include "tests/support/client_fixture.h"
#include "tools/files.h"

namespace client {
namespace {

struct ProtocalTest : ClientTest {
    ScriptState scripts{&engine::class_of<Protocal>()};
    const std::filesystem::path folder = writable;

    // What the script writes into a message of type 7, behind the type, and its results.
    std::string written(const std::string& script) {
        // Only the first result of the script is kept in at. The hex text starts at byte 5, behind
        // the type, and ends at the write position. If the script raises an error, the text of
        // that error comes back instead.
        return scripts.run("Protocal.WriteBegin(7); local at = " + script + R"(
            local hex = {}
            for byte in Protocal.g_write_msg:sub(5, Protocal.g_cur_write_length):gmatch(".") do
                hex[#hex + 1] = ("%02x"):format(byte:byte())
            end
            return at, table.concat(hex))");
    }

    std::string read(std::string_view message, const std::string& script) {
        Protocal::take(as_bytes(message));
        return scripts.run("return " + script);
    }
};

TEST_F(ProtocalTest, WritesWhatScriptsGive) {
    // The number in front is how many characters of the format were dealt with, not how many
    // fields: 'is4C' gives 4 for three fields, and 'CxC' gives 1 because it stops at the unknown
    // x. WriteFMT wraps the narrow integers, so 300 as C becomes 2c, but clamps the wide ones, so
    // 1e10 as i becomes 7fffffff. Text is filled up with zeros, and text longer than its field
    // leaves only zeros.
    const std::pair<const char*, const char*> cases[] = {
        {"WriteFMT('is4C', -1, 'ab', 300)", "4 ffffffff616200002c "},
        {"WriteFMT('s3s3s2s2', 'abc', 'abcd', nil, '')", "8 61626300000000000000 "},
        {"WriteFMT('s3', 'a\\0b')", "2 610062 "},
        {"WriteFMT('iiI', 2.9, -2.9, -5)", "3 02000000feffffff00000000 "},
        {"WriteFMT('iiiI', 1e10, -1e10, 0/0, 1e10)", "4 ffffff7f0000008000000000ffffffff "},
        {"WriteFMT('hHcC', 65537, -1, 257, -1)", "4 0100ffff01ff "},
        {"WriteFMT('lL', 1e30, 1e30)", "2 ffffffffffffff7fffffffffffffffff "},
        {"WriteFMT('lL', -1e30, -1)", "2 00000000000000800000000000000000 "},
        {"WriteFMT('fd', 0.5, '0.5')", "2 0000003f000000000000e03f "},
        {"WriteFMT('CC', {}, 'x')", "2 0000 "},
        {"WriteFMT('iii', 1, 2)", "2 0100000002000000 "},
        {"WriteFMT('CxC', 1, 2, 3)", "1 01 "},
        {"WriteFMT('', 1)", "0  "},
        {"WriteFmt('iis2C', 2.5, '-3', 'ä', true)", "5 02000000fdffffffc3a401 "},
        {"WriteFmt('Cfd', nil, 0.5, ' +0.5 ')", "3 000000003f000000000000e03f "},
    };
    for (const auto& [script, expected] : cases) {
        EXPECT_EQ(written("Protocal." + std::string(script)), expected) << script;
    }
}

TEST_F(ProtocalTest, StopsAtAFieldThatCannotBeWritten) {
    // WriteFmt is stricter than WriteFMT: it refuses values out of range, fractions given as text
    // and missing files. Either way the fields before the bad one stay written, here the single
    // 01.
    const std::pair<const char*, const char*> cases[] = {
        {"WriteFmt('CCC', 1, 256, 2)", "1 01 "},
        {"WriteFmt('CC', 1, -1)", "1 01 "},
        {"WriteFmt('CL', 1, 2^64)", "1 01 "},
        {"WriteFmt('Ci', 1, '1.5')", "1 01 "},
        {"WriteFmt('Cs2', 1, 5)", "1 01 "},
        {"WriteFmt('CF', 1, 'none')", "1 01 "},
        {"WriteFMT('Cs131072', 1, 'a')", "1 01 "},
        {"WriteFMT('Cs99999999999999999999', 1, 'a')", "1 01 "},
        {"WriteFMT('Cs', 1, 'a')", "1 01 "},
    };
    for (const auto& [script, expected] : cases) {
        Protocal::g_write_msg_type = 0;
        EXPECT_EQ(written("Protocal." + std::string(script)), expected) << script;
    }
    EXPECT_TRUE(ScriptState::logged("Protocal 7  WriteFmt error : "));
    EXPECT_TRUE(ScriptState::logged("Protocal 7  WriteFMT error : "));

    // With another field behind it, a text field without a width gives 0 instead of the position
    // reached, yet the byte already written stays.
    EXPECT_EQ(written("Protocal.WriteFMT('Csi', 1, 'a', 2)"), "0 01 ");
    EXPECT_TRUE(ScriptState::logged("ERROR: pwrite_fmt param s has error format"));
    EXPECT_NE(written("Protocal.WriteFMT('s2', 5)").find("string expected"), std::string::npos);

    // A message may be exactly as long as the buffer.
    EXPECT_EQ(scripts.run("Protocal.WriteBegin(7); return Protocal.WriteFMT('s131068', 'a'),"
                          "Protocal.WriteFMT('C', 1), Protocal.g_cur_write_length"),
              "7 0 131072 ");
}

TEST_F(ProtocalTest, ReadsFieldsOntoTheStack) {
    const std::string type(4, '\1');
    // Reading stops at the first bad field and returns those before it. Text ends at its first
    // null, but the position moves on by the full width: 's8s1' gives ab and then X. Widths and
    // file lengths that reach past the buffer are refused, as in 'Cs131068', where 4 + 1 + 131068
    // is one byte too many.
    const std::tuple<std::string_view, const char*, const char*> cases[] = {
        {{"ab\0cdefgX", 9}, "Protocal.ReadFMT('s8s1')", "ab X "},
        {"\xff\xff\xff\xff\xff\xff", "Protocal.ReadFMT('cChH')", "-1 255 -1 65535 "},
        {"\xfe\xff\xff\xff\xfe\xff\xff\xff", "Protocal.ReadFMT('iI')", "-2 4294967294 "},
        {"\xff\xff\xff\xff\xff\xff\xff\xff", "Protocal.ReadLong()", "-1 "},
        {"\xff\xff\xff\xff\xff\xff\xff\xff", "Protocal.ReadUlong()", "1.844674407371e+19 "},
        {{"\0\0\0\x3f\0\0\0\0\0\0\xe0\x3f", 12}, "Protocal.ReadFMT('fd')", "0.5 0.5 "},
        {{"\1\0\0\0\2\0\0\0", 8}, "Protocal.ReadFMT('ixi')", "1 "},
        {{"\1\0\0\0\2\0\0\0", 8}, "Protocal.ReadFMT('isi')", "1 "},
        {{"\1\0\0\0\2\0\0\0", 8}, "Protocal.ReadFMT('is')", "1 "},
        {"abc", "Protocal.ReadString(2), Protocal.ReadChar(), Protocal.g_read_msg_length",
         "ab 99 7 "},
        {"ab\xe8", "Protocal.ReadString(3)", "ab\uFFFD "},
        {"abc", "Protocal.ReadFMT('Cs131068')", "97 "},
        {"abc", "Protocal.ReadFMT('s4294967296')", ""},
        {"\1\xff\xff\xff\xff", "Protocal.ReadFMT('CF')", "1 "},
        {"\1\xff\xff\xff\x7f", "Protocal.ReadFMT('CF')", "1 "},
    };
    for (const auto& [fields, script, expected] : cases) {
        EXPECT_EQ(read(type + std::string(fields), script), expected) << script;
    }
    EXPECT_TRUE(ScriptState::logged("ReadFMT the field reaches beyond the message's end ID "));

    // Lua promises a called C function only 20 free stack slots, so ReadFMT must make room itself
    // for this many results.
    const std::string many = "select('#', Protocal.ReadFMT(('C'):rep(5000)))";
    EXPECT_EQ(read(type, many), "5000 ");
}

TEST_F(ProtocalTest, CarriesFiles) {
    const Bytes content{'a', 0, 'b'};
    tools::write_file(folder / "sent.bin", content);
    // A file is written as a four-byte length and its content. An empty name and a missing file
    // both become length 0, so the fields behind them stay in step.
    EXPECT_EQ(written("Protocal.WriteFMT('FFFC', 'sent.bin', '', 'none', 1)"),
              "4 03000000610062000000000000000001 ");

    // Behind the type lie a file of 3 bytes, a file of 2 bytes and the single byte 5. The explicit
    // size is needed because of the nulls inside.
    const std::string_view message("\1\1\1\1\3\0\0\0a\0b\2\0\0\0cd\5", 18);
    const std::string unsorted = read(message, "Protocal.ReadFMT('F')");
    EXPECT_EQ(read_file((folder / unsorted.substr(0, unsorted.size() - 1)).string()), content);
    // Loads the same message again, which puts the read position back before the first file.
    read(message, "nil");
    scripts.run("Protocal.SetFileSavePath('received'); Protocal.SetFileSaveFormate('png')");
    const std::string names = scripts.run(
        "local a, b, c = Protocal.ReadFMT('FFC'); assert(a ~= b and c == 5); return a, b");
    const std::string first = names.substr(0, names.find(' '));
    const std::string second = names.substr(first.size() + 1, names.size() - first.size() - 2);
    EXPECT_TRUE(first.starts_with("file_") && first.ends_with(".png")) << first;
    EXPECT_EQ(read_file((folder / "received" / first).string()), content);
    EXPECT_EQ(read_file((folder / "received" / second).string()), (Bytes{'c', 'd'}));
}

TEST_F(ProtocalTest, TakesAndGivesSingleFieldsToo) {
    tools::write_file(folder / "sent", Bytes{'x'});
    // Writing and reading walk the same unchanged table, so pairs gives the same order both times
    // and the fields match up. The refused WriteString(2, "text") still leaves two zero bytes,
    // which is why one ReadString(7) covers both texts, 5 + 2 bytes, before the file.
    EXPECT_EQ(scripts.run(R"(
        local fields = {Char = -1, Uchar = 255, Short = -300, Ushort = 65535, Int = -70000,
                        Uint = 4e9, Long = -2^40, Ulong = 2^40, Float = 0.5, Double = 0.1}
        Protocal.WriteBegin(7)
        Protocal.WriteFMT("")  -- from now on a step takes its second argument
        for name, value in pairs(fields) do assert(Protocal["Write" .. name](nil, value) == 1) end
        assert(Protocal.WriteString(5, "text") == 1 and Protocal.WriteString(2, "text") == 0)
        assert(Protocal.WriteFileHelp(nil, "sent") == 0)

        local length = Protocal.g_cur_write_length
        Protocal.g_read_msg, Protocal.g_read_msg_length = Protocal.g_write_msg, 4
        for name, value in pairs(fields) do
            local read = Protocal["Read" .. name]()
            assert(read == value, name .. " gives " .. read)
        end
        assert(Protocal.m_reader_SByte == -1 and Protocal.m_reader_UInt16 == 65535)
        local text, file = Protocal.ReadString(7), Protocal.ReadFileHelp()
        return text, file:gsub("%d+", "1"), Protocal.g_read_msg_length == length)"),
              "text file_1.tmp true ");
}

TEST_F(ProtocalTest, KeepsWhatLiesBehindAShorterMessage) {
    read(std::string(100, 'a'), "Protocal.ReadFMT('s6')");  // up to byte 10
    // The new message fills bytes 0 to 19: four of type and sixteen for the first field. The next
    // field reads byte 20, which still holds an a from the longer message.
    EXPECT_EQ(read(std::string(20, 'b'), "Protocal.ReadFMT('s16s1')"),
              std::string(16, 'b') + " a ");
    read(std::string(4, 'c'), "nil");
    // A message shorter than its type is an exception: the missing bytes count as zero instead of
    // keeping the old c, so the type is 2 + 1 * 256 = 258.
    EXPECT_EQ(read("\2\1", "Protocal.g_read_msg_type"), "258 ");
}

}  // namespace
}  // namespace client
