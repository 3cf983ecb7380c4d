/*
 * Decodes localized texts out of raw bytes. The constructor turns the bytes into valid UTF-8 once
 * and keeps them; from then on a single position moves forward through that text. Both readers
 * share it, so a call goes on where the one before stopped.
 */
#include "ui/toolkit/localization/byte_reader.h"

#include <algorithm>

#include "core/text/text.h"

namespace client {
namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";

std::string with_line_breaks(std::string_view text) {
    std::string result;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::string_view two = text.substr(i, 2);
        // Either pair counts as one break, and i then skips its second half; a lone carriage
        // return becomes a break too.
        const bool both = two == "\\n" || two == "\r\n";
        result += both || text[i] == '\r' ? '\n' : text[i];
        i += both;
    }
    return result;
}

}  // namespace

ByteReader::ByteReader(std::span<const std::uint8_t> bytes)
    : text_(valid_utf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()})),
      at_(text_.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0) {}

bool ByteReader::find_line() {
    while (at_ < text_.size() && std::uint8_t(text_[at_]) < 0x20) ++at_;
    return at_ < text_.size();
}

std::string_view ByteReader::take_until(const char* ends) {
    const std::size_t from = at_;
    at_ = std::min(text_.find_first_of(ends, from), text_.size());
    return std::string_view(text_).substr(from, at_ - from);
}

bool ByteReader::take(char expected) {
    const bool there = at_ < text_.size() && text_[at_] == expected;
    at_ += there;
    return there;
}

std::string ByteReader::read_quoted() {
    // Starts after the opening quote. A quote followed by another stands for one quote, and a
    // single one ends the field: a""b", gives a"b and stops at the comma.
    std::string field(take_until("\""));
    while (take('"') && take('"')) (field += '"') += take_until("\"");
    return field;
}

std::optional<ByteReader::Record> ByteReader::ReadCSV() {
    if (!find_line()) return {};
    Record record;
    do {
        std::string field = take('"') ? read_quoted() : "";
        field += take_until(",\r\n");
        record.push_back(with_line_breaks(field));
    } while (take(','));
    return record;
}

ByteReader::Pairs ByteReader::ReadDictionary() {
    Pairs pairs;
    while (find_line()) {
        const std::string_view line = take_until("\r\n");
        const std::size_t sign = line.find('=');
        if (line.starts_with("//") || sign == line.npos) continue;
        pairs[std::string(trimmed(line.substr(0, sign)))] =
            with_line_breaks(trimmed(line.substr(sign + 1)));
    }
    return pairs;
}

}  // namespace client
