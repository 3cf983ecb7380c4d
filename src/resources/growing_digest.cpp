/*
 * Reads the file on a second thread, which sleeps on steps_ at the file's present end until grew
 * or end wakes it.
 */
#include "resources/growing_digest.h"

#include "core/files.h"
#include "core/md5.h"

namespace client {

GrowingDigest::GrowingDigest(const std::string& path)
    : digits_(std::async(std::launch::async, [this, path] { return read(path); })) {}

void GrowingDigest::grew() {
    // The mask keeps the count from ever becoming kEnd, which is negative.
    steps_ = (steps_ + 1) & 0xffff;
    steps_.notify_one();
}

void GrowingDigest::end() {
    steps_ = kEnd;
    steps_.notify_one();
}

std::string GrowingDigest::digits() {
    end();
    return digits_.get();
}

std::string GrowingDigest::read(const std::string& path) {
    const ByteReader file = open_file(path);
    Bytes room(256 * 1024);
    Md5 md5;
    for (;;) {
        // Taken before reading, so growth during the read makes the wait return at once, and kEnd
        // is followed by one last read.
        const int step = steps_;
        while (const std::size_t length = file(room)) md5.add(std::span(room).first(length));
        if (step == kEnd) return md5.digits();
        steps_.wait(step);
    }
}

}  // namespace client
