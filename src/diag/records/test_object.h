// `TestObject`: a message with a member of every kind, for a look at how records travel as
// Protocol Buffers.
//
//     const std::string bytes = record.encode();
//     const TestObject read = TestObject::decode(bytes);
//
// Members that have their initial value aren't written. Each has the number in its comment.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

// Since the beginning of 1970, in UTC.
struct DateTime {
    std::int64_t seconds = 0;      // 1
    std::int32_t nanoseconds = 0;  // 2
};

struct InnerObject {
    std::string Attr1;       // 1
    DateTime Attr2;          // 2
    bool Attr3 = false;      // 3
    std::uint8_t Attr4 = 0;  // 6
    std::int8_t Attr5 = 0;   // 9

    std::string ToString() const;
};

struct TestObject {
    std::string StringAttr1;                             // 1
    std::string StringAttr2;                             // 2
    std::int32_t IntAttr = 0;                            // 3
    std::int64_t LongAttr = 0;                           // 4
    std::string DecimalAttr = "0";                       // 5, a message of its text: 1
    float FloatAttr = 0;                                 // 6
    std::optional<std::vector<std::int32_t>> ArrayAttr;  // 7, one by one
    std::optional<std::vector<std::string>> ListAttr;    // 8
    std::optional<InnerObject> EmbeddedAttr;             // 9

    std::string encode() const;
    // Throws `protozero::exception` when the bytes are no such message.
    static TestObject decode(std::string_view bytes);

    std::string ToString() const;  // several lines
};

}  // namespace client
