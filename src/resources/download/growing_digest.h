// `GrowingDigest`: the MD5 digest of a file that is still being written at its end. It is taken on
// a thread of its own, so that it is there soon after the last byte.
//
//     GrowingDigest digest(path, stop);       // begins with what is there
//     ... write; digest.grew(); ...
//     digest.digits()
#pragma once

#include <atomic>
#include <future>
#include <string>

#include "core/data/bytes.h"
#include "engine/threads/stop.h"

namespace client {

class GrowingDigest {
public:
    GrowingDigest(const std::string& path, engine::StopToken stop);
    ~GrowingDigest() { go_to(kDropped); }

    void grew() { go_to((step_ + 1) & 0xffff); }  // there is more, or is about to be
    std::string digits();  // once the file is whole; throws when it can't be read, or on `stop`

private:
    enum : int { kWhole = -1, kDropped = -2 };  // otherwise a number that changes with each step
    std::atomic<int> step_ = 0;
    std::future<std::string> digits_;

    void go_to(int step);
    std::string read(const ByteSource& file);
};

// The same of a file that is whole, on this thread.
std::string digest_of(const std::string& path, engine::StopToken stop);

}  // namespace client
