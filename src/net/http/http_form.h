// A form for a POST request: text fields and files, in the order in which they were added.
//
//     HttpForm form;
//     form.add_field("game", "zyngame");
//     form.add_file_at(path, "clientLog", "clientLog.dat", "application/octet-stream");
//     request.post = form.encode();
//
// Without a file it goes out as "application/x-www-form-urlencoded", with one as
// "multipart/form-data". Names can hold anything: they can't break out of their part's header.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "net/http/http_client.h"

namespace client {

class HttpForm {
public:
    void add_field(std::string_view name, std::string_view value);
    void add_file(std::string_view name, std::string_view file_name, std::string_view content_type,
                  std::string content);
    // One that lies on the disk, and is read as it goes out. A form has one such file at most. An
    // empty path throws `std::invalid_argument`.
    void add_file_at(const std::string& path, std::string_view name, std::string_view file_name,
                     std::string_view content_type);

    HttpBody encode() const;

private:
    struct Part {
        std::string name, value;
        bool is_file = false;
        std::string file_name = {}, content_type = {};
        std::string path = {};  // of the value, where that lies on the disk
    };
    std::vector<Part> parts_;

    HttpBody encode_multipart() const;
};

}  // namespace client
