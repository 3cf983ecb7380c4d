/*
 * Turns records into Protocol Buffers bytes and back, and into text for a log. Encoding goes
 * through the members by rising field number and opens a nested writer for each inner message;
 * decoding takes the fields in whatever order they come and hands inner messages to helpers. The
 * field numbers are the format: a change has to be made in the encoder and the decoder alike, and
 * bytes stored before it would no longer read the same.
 */
#include "diag/records/test_object.h"

#include <ctime>
#include <protozero/pbf_reader.hpp>
#include <protozero/pbf_writer.hpp>

#include "core/text/format.h"

namespace client {
namespace {

using protozero::pbf_reader;
using protozero::pbf_writer;

// Zeros are left out, and decode_date() restores them because its date starts with zeros.
void encode(const DateTime& date, pbf_writer to) {
    if (date.seconds != 0) to.add_int64(1, date.seconds);
    if (date.nanoseconds != 0) to.add_int32(2, date.nanoseconds);
}

void encode(const InnerObject& inner, pbf_writer to) {
    if (!inner.Attr1.empty()) to.add_string(1, inner.Attr1);
    // The nested writer fills in the date's length when it is destroyed, and `to` mustn't be
    // written to before that. It ends with this call, ahead of the next field.
    encode(inner.Attr2, {to, 2});
    if (inner.Attr3) to.add_bool(3, true);
    // The members' names are no guide to the numbers: Attr4 is field 6 and Attr5 is field 9.
    if (inner.Attr4 != 0) to.add_uint32(6, inner.Attr4);
    // A negative int32 travels sign-extended to 64 bits, so -63 takes ten bytes after its tag.
    if (inner.Attr5 != 0) to.add_int32(9, inner.Attr5);
}

DateTime decode_date(pbf_reader from) {
    DateTime date;
    while (from.next()) {
        switch (from.tag()) {
            case 1:
                date.seconds = from.get_int64();
                break;
            case 2:
                date.nanoseconds = from.get_int32();
                break;
            default:
                // next() may be called again only once the current value is consumed, so unknown
                // fields have to be skipped.
                from.skip();
        }
    }
    return date;
}

std::string decode_decimal(pbf_reader from) {
    // Matches the initial value of DecimalAttr, for a message without field 1. The digits stay
    // text, so 34.10091 isn't rounded.
    std::string text = "0";
    while (from.next()) {
        if (from.tag() == 1) {
            text = from.get_string();
        } else {
            from.skip();
        }
    }
    return text;
}

InnerObject decode_inner(pbf_reader from) {
    InnerObject inner;
    while (from.next()) {
        switch (from.tag()) {
            case 1:
                inner.Attr1 = from.get_string();
                break;
            case 2:
                // get_message() gives a reader that is bounded to the nested message, so the
                // helper's loop stops where the date ends.
                inner.Attr2 = decode_date(from.get_message());
                break;
            case 3:
                inner.Attr3 = from.get_bool();
                break;
            case 6:
                // Only the low eight bits are kept: 300 would arrive as 44.
                inner.Attr4 = static_cast<std::uint8_t>(from.get_uint32());
                break;
            case 9:
                // Narrowed in the same way, with a sign: 200 would arrive as -56.
                inner.Attr5 = static_cast<std::int8_t>(from.get_int32());
                break;
            default:
                from.skip();
        }
    }
    return inner;
}

// Gives the UTC day alone, without the time of day: 1,264,982,400 becomes 2010-02-01.
std::string day_of(const DateTime& date) {
    const auto seconds = static_cast<std::time_t>(date.seconds);
    tm day{};
    char text[32];
    if (!gmtime_r(&seconds, &day)) return {};  // a year beyond all counting
    // strftime() returns the number of characters written, 10 for 2010-02-01, which sets the
    // string's length.
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d", &day)};
}

template <typename Item>
std::string listed(const std::vector<Item>& items, std::string_view form) {
    std::string text;
    // Empty text marks the first item, which gets no comma before it. This holds because an item
    // never formats to nothing: it is a number or has quotes around it.
    for (const Item& item : items) text += (text.empty() ? "" : ", ") + format(form, item);
    return text;
}

}  // namespace

std::string TestObject::encode() const {
    std::string bytes;
    pbf_writer to(bytes);
    if (!StringAttr1.empty()) to.add_string(1, StringAttr1);
    if (!StringAttr2.empty()) to.add_string(2, StringAttr2);
    if (IntAttr != 0) to.add_int32(3, IntAttr);
    if (LongAttr != 0) to.add_int64(4, LongAttr);
    // The temporary writer closes the inner message at the end of this statement. For "34.10091"
    // that message is ten bytes long: a tag, the length 8 and eight characters.
    if (DecimalAttr != "0") pbf_writer(to, 5).add_string(1, DecimalAttr);
    if (FloatAttr != 0) to.add_float(6, FloatAttr);
    // A list that is present but empty writes nothing, so it comes back as absent.
    if (ArrayAttr) {
        // Zeros are written here, as leaving one out would shift the items after it: {600, -9, 0}
        // makes three fields.
        for (const std::int32_t item : *ArrayAttr) to.add_int32(7, item);
    }
    if (ListAttr) {
        for (const std::string& item : *ListAttr) to.add_string(8, item);
    }
    if (EmbeddedAttr) client::encode(*EmbeddedAttr, {to, 9});
    return bytes;
}

TestObject TestObject::decode(std::string_view bytes) {
    TestObject object;
    // The reader looks at the caller's bytes without copying them. The strings in the result are
    // copies, so the bytes are needed only until the return.
    pbf_reader from(bytes.data(), bytes.size());
    while (from.next()) {
        switch (from.tag()) {
            case 1:
                object.StringAttr1 = from.get_string();
                break;
            case 2:
                object.StringAttr2 = from.get_string();
                break;
            case 3:
                object.IntAttr = from.get_int32();
                break;
            case 4:
                object.LongAttr = from.get_int64();
                break;
            case 5:
                object.DecimalAttr = decode_decimal(from.get_message());
                break;
            case 6:
                object.FloatAttr = from.get_float();
                break;
            case 7:
                // The first item creates the list; without items it stays absent.
                if (!object.ArrayAttr) object.ArrayAttr.emplace();
                object.ArrayAttr->push_back(from.get_int32());
                break;
            case 8:
                if (!object.ListAttr) object.ListAttr.emplace();
                object.ListAttr->push_back(from.get_string());
                break;
            case 9:
                // A second field 9 would replace the first and not merge with it.
                object.EmbeddedAttr = decode_inner(from.get_message());
                break;
            default:
                from.skip();
        }
    }
    return object;
}

std::string InnerObject::ToString() const {
    // Doubled braces print as one. The closing brace is indented by three spaces to line up with
    // the members of TestObject, whose label stands before the opening one.
    return format(
        "{{\r\n"
        "      Attr1: \"{0}\",\r\n"
        "      Attr2: \"{1}\",\r\n"
        "      Attr3: {2},\r\n"
        "      Attr4: {3},\r\n"
        "      Attr5: {4}\r\n"
        "   }}",
        Attr1, day_of(Attr2), Attr3, Attr4, Attr5);
}

std::string TestObject::ToString() const {
    std::string text = format(
        "TestObject {{\r\n"
        "   StringAttr1: \"{0}\",\r\n"
        "   StringAttr2: \"{1}\",\r\n"
        "   IntAttr: {2},\r\n"
        "   LongAttr: {3},\r\n"
        "   DecimalAttr: {4},\r\n"
        "   FloatAttr: {5},\r\n",
        StringAttr1, StringAttr2, IntAttr, LongAttr, DecimalAttr, FloatAttr);
    // Absent members get no line, while a list that is present but empty still prints its
    // brackets.
    if (ArrayAttr) text += "   ArrayAttr: [ " + listed(*ArrayAttr, "{0}") + " ],\r\n";
    if (ListAttr) text += "   ListAttr: [ " + listed(*ListAttr, "\"{0}\"") + " ],\r\n";
    if (EmbeddedAttr) text += "   EmbeddedAttr: " + EmbeddedAttr->ToString() + "\r\n";
    return text + "}";
}

}  // namespace client
