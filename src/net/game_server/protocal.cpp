/*
 * Packs Lua values into game-server messages and unpacks arriving ones, guided by format texts or
 * field by field. For writing, `WriteBegin` puts the type at the start of the write buffer, the
 * writers append fields, and `Send` hands everything before the place to `NetManager`. For
 * reading, `take` copies a message into the read buffer and reads its type, and the readers go on
 * from there. Both buffers, their places and `m_write_index` are shared by all calls without a
 * lock, so they belong to one thread.
 */
#include "net/game_server/protocal.h"

#include <cmath>
#include <filesystem>
#include <limits>
#include <lua.hpp>
#include <optional>
#include <type_traits>

#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "engine/application/time.h"
#include "engine/number_text.h"
#include "engine/object/describe.h"
#include "net/game_server/net_manager.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

MessageBuffer g_write_msg;
MessageBuffer g_read_msg;
int m_write_index;  // the field of the running pass

// One variable for each number type, holding the value read last; `describe` shows four of them to
// scripts.
template <typename Number>
Number last_read{};

// ---- Format texts ----
// They come from Lua, so there is a zero behind the last letter: no letter, and no digit.

struct BadWidth {};

// Reads the width behind an `s` and moves on to the letter after it.
std::size_t take_width(const char*& at) {
    // Checked first, since a missing width is a different error from a wrong one: "s" at the end
    // of a format throws `FieldError`, while "sx" throws `BadWidth`.
    if (*at == '\0') throw FieldError("the text's width is missing");
    // Characters below '0' wrap to huge unsigned values, so one comparison with 9 rules out
    // everything that is no digit.
    const auto digit = [&] { return static_cast<unsigned>(*at - '0'); };
    if (digit() > 9) throw BadWidth();
    std::size_t width = 0;
    for (; digit() <= 9; ++at) {
        // Capped at one byte more than a message holds. However many digits follow, the width
        // can't overflow, and `MessageBuffer::take` is sure to refuse it: "s9999999" gives 131073.
        width = std::min<std::size_t>(width * 10 + digit(), MessageBuffer::kSize + 1);
    }
    return width;
}

// Reading reports its bad widths through this as well, though the text speaks of writing.
void log_bad_width() { VLog::Log("ERROR: pwrite_fmt param s has error format"); }

// Calls `visit.operator()<Number>()` for the number that a letter stands for; false for others.
template <typename Visit>
[[gnu::always_inline]] inline bool visit_number(char letter, Visit visit) {
    // A lower-case integer letter is signed and its capital unsigned. The sizes are fixed,
    // whatever the platform's own types are: 1 byte for c, 2 for h, 4 for i and 8 for l.
    switch (letter) {
        case 'c':
            visit.template operator()<std::int8_t>();
            return true;
        case 'C':
            visit.template operator()<std::uint8_t>();
            return true;
        case 'h':
            visit.template operator()<std::int16_t>();
            return true;
        case 'H':
            visit.template operator()<std::uint16_t>();
            return true;
        case 'i':
            visit.template operator()<std::int32_t>();
            return true;
        case 'I':
            visit.template operator()<std::uint32_t>();
            return true;
        case 'l':
            visit.template operator()<std::int64_t>();
            return true;
        case 'L':
            visit.template operator()<std::uint64_t>();
            return true;
        case 'f':
            visit.template operator()<float>();
            return true;
        case 'd':
            visit.template operator()<double>();
            return true;
    }
    // Also the way out for `s`, for `F` and for the zero at the format's end, which the callers
    // tell apart themselves.
    return false;
}

// ---- Writing ----

// The first number beyond the type's range, which a double holds exactly.
template <typename Integer>
constexpr double kBeyond = 2.0 * static_cast<double>(std::numeric_limits<Integer>::max() / 2 + 1);
// Either 0 or a negative power of two, so a double holds it exactly too. For `int8_t` the two
// bounds are -128 and 2 * (127 / 2 + 1) = 128; for `int64_t`, whose largest value a double can't
// hold, the upper one is exactly 2^63.
template <typename Integer>
constexpr double kLowest = static_cast<double>(std::numeric_limits<Integer>::min());

// Cuts off the fraction and clamps what is out of range, because converting such a double directly
// is undefined: for `uint32_t`, 5e9 becomes 4294967295 and -1 becomes 0.
template <typename Integer>
Integer nearest_in_range(double number) {
    if (number >= kLowest<Integer> && number < kBeyond<Integer>) [[likely]] {
        return static_cast<Integer>(number);
    }
    // NaN fails every comparison, so without this line it would come out as the largest value.
    if (std::isnan(number)) return 0;
    return number < 0 ? std::numeric_limits<Integer>::min() : std::numeric_limits<Integer>::max();
}

// How `WriteFMT` takes values.
struct Lenient {
    static constexpr std::string_view kError = "Protocal {2}  WriteFMT error : {0} \n lua {1}";

    template <typename Number>
    static Number number(lua_State* L, int index) {
        // Lua answers 0 for anything that is neither a number nor a text that reads as one, so
        // this never fails.
        const double value = lua_tonumber(L, index);
        if constexpr (std::is_floating_point_v<Number>) {
            return static_cast<Number>(value);
        } else if constexpr (sizeof(Number) < sizeof(std::int32_t)) {
            // Small fields clamp to 32 bits first and then keep the low bits, so they wrap where
            // larger ones clamp: 300 in a `uint8_t` becomes 300 - 256 = 44, and -1 becomes 255.
            return static_cast<Number>(nearest_in_range<std::int32_t>(value));
        } else {
            return nearest_in_range<Number>(value);
        }
    }

    [[noreturn]] static void fail_text(lua_State* L, int index) {
        engine::lua::fail_type(L, index, "string");
    }

    static constexpr bool kFileMayBeMissing = true;
};

// How `WriteFmt` does.
struct Strict {
    static constexpr std::string_view kError = "Protocal {2}  WriteFmt error : {0} \n lua {1}";

    template <typename Number>
    static Number number(lua_State* L, int index) {
        // Missing values and nil count as 0, booleans as 1 or 0, and texts are parsed. Tables,
        // functions and the like are refused, where `Lenient` would write 0.
        switch (lua_type(L, index)) {
            case LUA_TNONE:
            case LUA_TNIL:
                return 0;
            case LUA_TBOOLEAN:
                return static_cast<Number>(lua_toboolean(L, index));
            case LUA_TNUMBER:
                return in_range<Number>(lua_tonumber(L, index));
            case LUA_TSTRING:
                return parsed<Number>(lua_tostring(L, index));
        }
        throw FieldError("the value is no number");
    }

    [[noreturn]] static void fail_text(lua_State*, int) {
        throw FieldError("the value is no text");
    }

    static constexpr bool kFileMayBeMissing = false;

private:
    template <typename Number>
    static Number in_range(double value) {
        if constexpr (std::is_floating_point_v<Number>) {
            return static_cast<Number>(value);
        } else {
            // Rounds where `Lenient` cuts off; in the default rounding mode halves go to the even
            // neighbour, so 2.5 gives 2 and 3.5 gives 4.
            const double whole = std::nearbyint(value);
            // Tests the rounded number: for an `int8_t`, 127.4 still fits, but 127.5 rounds to 128
            // and fails. The condition is negated as a whole so that NaN fails too.
            if (!(whole >= kLowest<Number> && whole < kBeyond<Number>)) {
                throw FieldError("the number is too large or too small for its field");
            }
            return static_cast<Number>(whole);
        }
    }

    template <typename Number>
    static Number parsed(std::string_view text) {
        text = trimmed(text);
        if (text.starts_with('+')) text.remove_prefix(1);
        const auto number = engine::parse_number<Number>(text);
        if (!number) throw FieldError("the text is no number that fits its field");
        return *number;
    }
};

// None for nil.
template <typename Values>
std::optional<std::string_view> text_at(lua_State* L, int index) {
    if (lua_isnoneornil(L, index)) return std::nullopt;
    // Looks at the real type, so a number isn't accepted as text, although Lua would convert it.
    if (lua_type(L, index) != LUA_TSTRING) Values::fail_text(L, index);
    // Lua's own length counts, so the text may contain zeros. The view points into Lua's string
    // and is good only while the value stays on the stack.
    std::size_t length;
    const char* text = lua_tolstring(L, index, &length);
    return std::string_view(text, length);
}

// True only when a non-empty text was written whole. The value is checked before the field is
// taken, so a wrong type leaves the place where it was.
template <typename Values>
bool write_text(lua_State* L, int index, std::size_t width) {
    const std::string_view text = text_at<Values>(L, index).value_or("");
    const std::span<std::uint8_t> field = g_write_msg.take(width);
    const bool fits = text.size() <= width;
    // A text that is too long isn't cut but dropped, and its field is all zeros. With a width of
    // 4, "abc" is followed by one zero, "abcd" fills the field without any, and "abcde" leaves
    // four zeros.
    const auto rest = fits ? std::ranges::copy(text, field.begin()).out : field.begin();
    std::fill(rest, field.end(), std::uint8_t{0});
    return fits && !text.empty();
}

template <typename Values>
void write_file(lua_State* L, int index) {
    const char* const name = lua_tostring(L, index);
    Bytes content;
    // No name, or an empty one, writes an empty file: just the length 0.
    if (name && *name) {
        const std::string path = Util::m_persistent_data_path + "/" + name;
        if (file_exists(path)) {
            content = read_file(path);
        } else if (!Values::kFileMayBeMissing) {
            throw FieldError("there is no file " + path);
        }
    }
    // Length and content are taken as one piece, after the file has been read, so a missing or
    // oversized file leaves no half field behind. A file of 10 bytes moves the place by 14.
    const std::span<std::uint8_t> field = g_write_msg.take(sizeof(std::int32_t) + content.size());
    // Can't overflow, since `take` has already refused anything beyond the buffer's size.
    const auto length = static_cast<std::int32_t>(content.size());
    std::memcpy(field.data(), &length, sizeof length);
    std::ranges::copy(content, field.begin() + sizeof length);
}

// Text or a file. False for a letter that there is no field for.
template <typename Values>
bool write_other(lua_State* L, int index, const char*& at) {
    if (*at == 's') {
        // Works on a copy, so that `at` still points to the letter when the width or the value
        // throws; `write_fields` counts from there.
        const char* next = at + 1;
        write_text<Values>(L, index, take_width(next));
        at = next;
    } else if (*at == 'F') {
        write_file<Values>(L, index);
        ++at;
    } else {
        return false;
    }
    return true;
}

// The format text is the first argument, its values follow. Returns where the pass ended.
template <typename Values>
int write_fields(lua_State* L) {
    const char* const format = engine::lua::Convert<std::string_view>::read(L, 1).data();
    // Fixed before the loop, so that it counts the script's arguments and nothing that is pushed
    // later.
    const int values_end = lua_gettop(L) + 1;
    const char* at = format;
    int index = 2;
    try {
        // The values drive the loop. Letters without a value are left unwritten, and surplus
        // values meet the zero at the format's end, which is no letter and breaks off, so the
        // format is never read beyond its end.
        for (; index < values_end; ++index) {
            const bool is_number = visit_number(*at, [=]<typename Number>() {
                g_write_msg.put(Values::template number<Number>(L, index));
            });
            if (is_number) {
                ++at;
            } else if (const char* next = at; write_other<Values>(L, index, next)) {
                at = next;
            } else {
                break;
            }
        }
    } catch (const BadWidth&) {
        log_bad_width();
        // Makes the answer 0. Fields written before the bad one stay in the message, and
        // `m_write_index` still counts them.
        at = format;
    } catch (const engine::lua::ArgumentError&) {
        // Caught ahead of the general handler so that it isn't logged there: a wrong argument goes
        // on to the caller, and `m_write_index` keeps its old value.
        throw;
    } catch (const std::runtime_error& error) {
        // The pass ends at the field that failed; those before it stay written.
        VLog::LogError(Values::kError, error.what(), LuaScriptMgr::Traceback(),
                       Protocal::g_write_msg_type);
    }
    // The first value is argument 2, so this is the number of fields written. After
    // `WriteFMT("ic", 5, 6, 7)` it is 2, and a single writer then takes argument 2 + 2 = 4.
    m_write_index = index - 2;
    // Counts the letters used up, with the digits of widths: "s16i" written whole answers 4.
    lua_pushinteger(L, at - format);
    return 1;
}

// ---- Reading ----

template <typename Number>
void read_number(lua_State* L) {
    const Number value = last_read<Number> = g_read_msg.get<Number>();
    // `lua_Integer` may have only 32 bits, too few for a `uint32_t`, so that type goes as a
    // floating-point number like the 64-bit ones. A double holds integers exactly up to 2^53.
    if constexpr (std::is_integral_v<Number> && sizeof value <= 4 &&
                  !std::is_same_v<Number, std::uint32_t>) {
        lua_pushinteger(L, value);
    } else {
        lua_pushnumber(L, static_cast<lua_Number>(value));
    }
}

// The field's bytes up to the first zero.
std::string_view read_text(std::size_t width) {
    const std::string_view field = as_text(g_read_msg.take(width));
    // Without a zero `find` gives npos, and the whole field is the text. The place has moved by
    // the full width in either case.
    return field.substr(0, field.find('\0'));
}

// Saves a file under a name of its own, and returns that.
std::string read_file_blob() {
    const auto length = g_read_msg.get<std::int32_t>();
    // Has to come before the cast, which would turn a negative length into a huge one.
    if (length < 0) throw FieldError("the file's length is negative");
    const std::span<const std::uint8_t> content = g_read_msg.take(static_cast<std::size_t>(length));

    // A float is coarse: around 1000 seconds its steps are some 60 microseconds, so files that
    // arrive together can start from the same number. The loop below counts up until the name is
    // free.
    const auto seconds = static_cast<float>(engine::Time::now());
    auto number = static_cast<std::int64_t>(seconds * 1'000'000.0f);
    const std::string& chosen = Protocal::g_cur_savefile_path;
    const std::filesystem::path folder = chosen.empty() ? Util::m_persistent_data_path : chosen;
    std::string name;
    do {
        name = format("file_{0}.{1}", number++, Protocal::g_cur_savefile_format);
    } while (file_exists(folder / name));
    FileHelperEx::WriteFile(content, (folder / name).string(), false);
    // Only the name, without the folder; scripts that need the path have to add the folder
    // themselves.
    return name;
}

int push_text(lua_State* L, std::size_t width) {
    const std::string_view text = read_text(width);
    lua_pushlstring(L, text.data(), text.size());
    return 1;
}

int push_file(lua_State* L) {
    engine::lua::Convert<std::string>::push(L, read_file_blob());
    return 1;
}

// ---- Single fields, as scripts call them ----

template <typename Number>
int read_one(lua_State* L) {
    read_number<Number>(L);
    return 1;
}

// With something before the width it gives the bytes as they are, like a format text's `s`.
int read_string(lua_State* L) {
    const int arguments = lua_gettop(L);
    // The width is the last argument in both forms of the call.
    const auto width = engine::lua::Convert<std::uint32_t>::read(L, arguments);
    if (arguments > 1) return push_text(L, width);
    engine::lua::Convert<std::string>::push(L, valid_utf8(read_text(width)));
    return 1;
}

// These take the argument that the last pass ended at.
template <typename Number>
int write_one(lua_State* L) {
    // Leaves `m_write_index` alone, so single writers called one after the other all look at the
    // same argument position until another pass sets it. Errors aren't caught here, unlike in a
    // pass.
    g_write_msg.put(Lenient::number<Number>(L, m_write_index + 2));
    lua_pushinteger(L, 1);
    return 1;
}

int write_one_file(lua_State* L) {
    write_file<Lenient>(L, m_write_index + 2);
    lua_pushinteger(L, 0);
    return 1;
}

int write_string(lua_State* L) {
    const auto width = engine::lua::Convert<std::uint32_t>::read(L, 1);
    // Answers 1 when a non-empty text fitted, otherwise 0; the field takes up its width either
    // way.
    lua_pushinteger(L, write_text<Lenient>(L, m_write_index + 2, width));
    return 1;
}

// Taking the buffer as a template argument gives a plain function for each, which is what
// `describe` needs for a property.
template <MessageBuffer& kMessage>
std::int32_t place() {
    return static_cast<std::int32_t>(kMessage.place());
}
template <MessageBuffer& kMessage>
void set_place(std::int32_t place) {
    // Clamped by the buffer: -5 becomes 0, and anything beyond the end becomes the end.
    kMessage.set_place(place);
}
template <MessageBuffer& kMessage>
Bytes bytes() {
    // A copy of the whole buffer, whatever the message's length. Changes to it reach the message
    // only when it is assigned back.
    return {kMessage.bytes().begin(), kMessage.bytes().end()};
}
template <MessageBuffer& kMessage>
void set_bytes(Bytes bytes) {
    // Brings the bytes to the buffer's exact size, so shorter ones are filled up with zeros and
    // longer ones cut. The place doesn't move.
    bytes.resize(MessageBuffer::kSize);
    std::ranges::copy(bytes, kMessage.bytes().begin());
}

}  // namespace

const engine::Reset Protocal::reset_{g_write_msg, g_read_msg};

int Protocal::WriteBegin(std::uint32_t type) {
    // Must come before the place is reset, since it clears only what lies before the place.
    g_write_msg.clear_passed();
    g_write_msg.set_place(0);
    g_write_msg.put(type);
    g_write_msg_type = type;
    // Beginning a message changes the read type as well, so this names the message that was begun
    // or taken last.
    g_read_msg_type = static_cast<std::int32_t>(type);
    return 0;
}

int Protocal::WriteFMT(lua_State* L) { return write_fields<Lenient>(L); }

int Protocal::WriteFmt(lua_State* L) { return write_fields<Strict>(L); }

int Protocal::Send(std::uint32_t net_id) {
    NetManager::Instance().Send(net_id, g_write_msg.passed());
    // The bytes are cleared but the place stays, so the next message has to start with
    // `WriteBegin`.
    g_write_msg.clear_passed();
    return 0;
}

// The message may be at most `MessageBuffer::kSize` bytes long, as the copy doesn't check.
// Afterwards the place is 4, behind the type, where the first field begins.
void Protocal::take(std::span<const std::uint8_t> message) {
    g_read_msg.clear_passed();
    std::copy_n(message.data(), message.size(), g_read_msg.bytes().data());
    g_read_msg.set_place(0);
    g_read_msg_type = g_read_msg.get<std::int32_t>();
}

int Protocal::ReadFMT(lua_State* L) {
    // With exactly one argument on the stack, everything above it at the end is a result.
    LuaStack::CheckArgsCount(L, 1);
    const auto format = engine::lua::Convert<std::string_view>::read(L, 1);
    try {
        // A letter pushes at most one value, so the format's length is always enough room.
        if (!lua_checkstack(L, static_cast<int>(std::min<std::size_t>(format.size(), INT_MAX)))) {
            throw FieldError("there are more fields than Lua takes");
        }
        for (const char* at = format.data();;) {
            // Steps past the letter at once, so for an `s` it already points to the width. The
            // zero at the end matches nothing below and ends the loop.
            const char letter = *at++;
            if (visit_number(letter, [L]<typename Number>() { read_number<Number>(L); })) continue;
            if (letter == 's') {
                const char* next = at;
                push_text(L, take_width(next));
                at = next;
            } else if (letter == 'F') {
                push_file(L);
            } else {
                break;
            }
        }
    } catch (const BadWidth&) {
        // Here, as after a `FieldError`, the values read so far stay on the stack and are
        // returned, so a script gets fewer results than it asked for.
        log_bad_width();
    } catch (const FieldError& error) {
        VLog::LogError("ReadFMT " + std::string(error.what()) + " ID " +
                       std::to_string(g_read_msg_type));
    }
    // Leaves out the format itself: "ifs8" read whole answers 3.
    return lua_gettop(L) - 1;
}

void Protocal::SetFileSavePath(std::string_view folder) {
    g_cur_savefile_path = Util::GetWritablePath(folder);
    std::error_code ignored;  // the first file that can't be saved says why
    // This overload reports a failure in `ignored` instead of throwing it, and the path set above
    // stays in force.
    std::filesystem::create_directories(g_cur_savefile_path, ignored);
}

// Some names need care. `g_read_msg_length` and `g_cur_write_length` are the places in the two
// buffers, so assigning them moves where the next field is read or written. `pset_gs_id` and
// `pcur_msg_to_hex_string` ignore their arguments and answer the constants 0 and 1.
void Protocal::describe(engine::Describe<Protocal>& c) {
    c.function<&WriteBegin>("WriteBegin")
        .function<&WriteFMT>("WriteFMT")
        .function<&WriteFmt>("WriteFmt")
        .function<&Send>("Send")
        .function<&ReadFMT>("ReadFMT")
        .function<&read_one<std::int8_t>>("ReadChar")
        .function<&read_one<std::uint8_t>>("ReadUchar")
        .function<&read_one<std::int16_t>>("ReadShort")
        .function<&read_one<std::uint16_t>>("ReadUshort")
        .function<&read_one<std::int32_t>>("ReadInt")
        .function<&read_one<std::uint32_t>>("ReadUint")
        .function<&read_one<std::int64_t>>("ReadLong")
        .function<&read_one<std::uint64_t>>("ReadUlong")
        .function<&read_one<float>>("ReadFloat")
        .function<&read_one<double>>("ReadDouble")
        .function<&push_file>("ReadFileHelp")
        .function<&read_string>("ReadString")
        .function<&write_one<std::int8_t>>("WriteChar")
        .function<&write_one<std::uint8_t>>("WriteUchar")
        .function<&write_one<std::int16_t>>("WriteShort")
        .function<&write_one<std::uint16_t>>("WriteUshort")
        .function<&write_one<std::int32_t>>("WriteInt")
        .function<&write_one<std::uint32_t>>("WriteUint")
        .function<&write_one<std::int64_t>>("WriteLong")
        .function<&write_one<std::uint64_t>>("WriteUlong")
        .function<&write_one<float>>("WriteFloat")
        .function<&write_one<double>>("WriteDouble")
        .function<&write_one_file>("WriteFileHelp")
        .function<&write_string>("WriteString")
        .function<&SetFileSavePath>("SetFileSavePath")
        .function<&SetFileSaveFormate>("SetFileSaveFormate")
        .function<[](const LuaValue&, double) { return 0; }>("pset_gs_id")
        .function<[](const LuaValue&, double) { return 1; }>("pcur_msg_to_hex_string")
        .property<&g_read_msg_type>("g_read_msg_type")
        .property<&g_write_msg_type>("g_write_msg_type")
        .property<&g_gs_id>("g_gs_id")
        .property<&g_cur_read_length>("g_cur_read_length")
        .property<&g_write_msg_length>("g_write_msg_length")
        .property<&g_cur_savefile_path>("g_cur_savefile_path")
        .property<&g_cur_savefile_format>("g_cur_savefile_format")
        .property<&place<g_read_msg>, &set_place<g_read_msg>>("g_read_msg_length")
        .property<&place<g_write_msg>, &set_place<g_write_msg>>("g_cur_write_length")
        .property<&bytes<g_read_msg>, &set_bytes<g_read_msg>>("g_read_msg")
        .property<&bytes<g_write_msg>, &set_bytes<g_write_msg>>("g_write_msg")
        .property<&last_read<std::int8_t>>("m_reader_SByte")
        .property<&last_read<std::uint8_t>>("m_reader_byte")
        .property<&last_read<std::int16_t>>("m_reader_Int16")
        .property<&last_read<std::uint16_t>>("m_reader_UInt16");
}

}  // namespace client
