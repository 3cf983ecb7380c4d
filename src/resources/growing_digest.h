// `GrowingDigest`: the MD5 digest of a file that is still being written at its end. It is taken on
// a thread of its own, so that it is there soon after the last byte.
//
//     GrowingDigest digest(path);       // begins with what is there
//     ... write; digest.grew(); ...
//     digest.digits()
#pragma once

#include <atomic>
#include <future>
#include <string>

namespace client {

class GrowingDigest {
public:
    explicit GrowingDigest(const std::string& path);
    ~GrowingDigest() { end(); }

    void grew();           // there is more, or is about to be
    std::string digits();  // once the file is whole; throws when it can't be read

private:
    static constexpr int kEnd = -1;
    std::atomic<int> steps_ = 0;
    std::future<std::string> digits_;

    void end();
    std::string read(const std::string& path);
};

}  // namespace client
