#include "resources/download/growing_digest.h"

#include "core/data/md5.h"
#include "core/files/files.h"

namespace client {

GrowingDigest::GrowingDigest(const std::string& path)
    : digits_(std::async(std::launch::async, [this, path] { return read(path); })) {}

void GrowingDigest::go_to(int step) {
    step_ = step;
    step_.notify_one();
}

std::string GrowingDigest::digits() {
    go_to(kWhole);
    return digits_.get();
}

std::string GrowingDigest::read(const std::string& path) {
    const ByteReader file = open_file(path);
    Bytes room(256 * 1024);
    Md5 md5;
    for (int step = step_; step != kDropped; step = step_) {
        if (const std::size_t length = file(room)) {
            md5.add(std::span(room).first(length));
        } else if (step == kWhole) {
            return md5.digits();
        } else {
            step_.wait(step);
        }
    }
    return {};
}

}  // namespace client
