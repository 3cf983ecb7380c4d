#include "net/http/http_form.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <charconv>
#include <chrono>
#include <cstdint>
#include <stdexcept>

#include "net/http/http_address.h"

namespace client {

namespace {

// The way browsers do it, so every server's reader knows it.
std::string quote(std::string_view text) {
    std::string out = "\"";
    for (const char c : text) {
        switch (c) {
            case '"':
                out += "%22";
                break;
            case '\r':
                out += "%0D";
                break;
            case '\n':
                out += "%0A";
                break;
            default:
                out += c;
        }
    }
    return out + '"';
}

// A content type is a header's value: it ends at a line break.
std::string_view first_line(std::string_view text) {
    return text.substr(0, text.find_first_of("\r\n"));
}

std::string new_boundary() {
    // Ticks of 100 ns since the start of year 1.
    constexpr std::int64_t kTicksBefore1970 = 621355968000000000;
    using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10'000'000>>;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    const std::int64_t ticks = std::chrono::duration_cast<Ticks>(now).count() + kTicksBefore1970;
    std::array<char, 16> hex{};
    const char* end = std::to_chars(hex.begin(), hex.end(), ticks, 16).ptr;
    return std::string(27, '-').append(hex.cbegin(), end);
}

}  // namespace

void HttpForm::add_field(std::string_view name, std::string_view value) {
    parts_.push_back({.name = std::string(name), .value = std::string(value)});
}

void HttpForm::add_file(std::string_view name, std::string_view file_name,
                        std::string_view content_type, std::string content) {
    parts_.push_back({.name = std::string(name),
                      .value = std::move(content),
                      .is_file = true,
                      .file_name = std::string(file_name),
                      .content_type = std::string(first_line(content_type))});
}

void HttpForm::add_file_at(const std::string& path, std::string_view name,
                           std::string_view file_name, std::string_view content_type) {
    if (path.empty()) throw std::invalid_argument("there is no file to post");
    assert(std::ranges::all_of(parts_, [](const Part& part) { return part.path.empty(); }));
    add_file(name, file_name, content_type, {});
    parts_.back().path = path;
}

HttpBody HttpForm::encode() const {
    if (std::ranges::any_of(parts_, &Part::is_file)) return encode_multipart();
    HttpBody body{.content_type = "application/x-www-form-urlencoded"};
    for (const Part& part : parts_) {
        if (!body.content.empty()) body.content += '&';
        body.content += percent_encode(part.name) + '=' + percent_encode(part.value);
    }
    return body;
}

HttpBody HttpForm::encode_multipart() const {
    const std::string boundary = new_boundary();
    HttpBody body{.content_type = "multipart/form-data; boundary=" + boundary};
    std::string* out = &body.content;
    for (const Part& part : parts_) {
        *out += "\r\n--" + boundary + "\r\nContent-Disposition: form-data; name=";
        *out += quote(part.name);
        if (part.is_file) {
            *out += "; filename=" + quote(part.file_name) + "\r\nContent-Type: ";
            *out += part.content_type;
        }
        *out += "\r\n\r\n" + part.value;
        if (!part.path.empty()) {
            body.file = part.path;
            out = &body.content_behind;
        }
    }
    *out += "\r\n--" + boundary + "--\r\n";
    return body;
}

}  // namespace client
