// MD5 digests, written as 32 lower-case hexadecimal digits. They tell whether a file arrived whole,
// not who made it. Any thread.
//
//     Md5 md5;
//     while (...) md5.add(piece);
//     md5.digits()
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

struct evp_md_ctx_st;

namespace client {

class Md5 {
public:
    Md5();
    void add(std::span<const std::uint8_t> bytes);
    std::string digits();  // ends the digest

private:
    struct Free {
        void operator()(evp_md_ctx_st* context) const;
    };
    std::unique_ptr<evp_md_ctx_st, Free> context_;
};

}  // namespace client
