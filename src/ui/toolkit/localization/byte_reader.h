// `ByteReader`: reads the two forms that localized texts come in. Any bytes will do; what isn't
// UTF-8 becomes U+FFFD. In both forms, a backslash and an n stand for a line break.
//
//     KEY,English,Deutsch                  // a comment
//     hello,"Hello, ""you""",Hallo         hello = Hallo
//
// A field in quotes may go on over several lines; one that is never closed takes all the rest.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace client {

class ByteReader {
public:
    using Record = std::vector<std::string>;
    using Pairs = std::map<std::string, std::string, std::less<>>;

    explicit ByteReader(std::span<const std::uint8_t> bytes);

    std::optional<Record> ReadCSV();  // the next one, which has a field at least; none at the end
    Pairs ReadDictionary();           // all that is left; of two pairs with one key, the later

private:
    bool find_line();
    std::string_view take_until(const char* ends);
    bool take(char expected);
    std::string read_quoted();

    std::string text_;
    std::size_t at_ = 0;
};

}  // namespace client
