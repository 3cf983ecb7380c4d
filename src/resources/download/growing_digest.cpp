/*
 * Hashes a file on a second thread while it grows. The reader goes to the present end, then sleeps
 * until step_ tells it of more bytes, of the final end, or that nobody wants the result.
 */
#include "resources/download/growing_digest.h"

#include <stdexcept>

#include "core/data/md5.h"
#include "core/files/files.h"
#include "core/settings/common_proxy.h"

namespace client {
namespace {

ByteSource open_until(const std::string& path, engine::StopToken stop) {
    return [file = open_file(path), stop = std::move(stop)](std::span<std::uint8_t> room) {
        if (stop.stop_requested()) throw std::runtime_error("download stopped");
        return file(room);
    };
}

}  // namespace

std::string digest_of(const std::string& path, engine::StopToken stop) {
    return CommonProxy::MD5Stream(open_until(path, std::move(stop)));
}

// step_ is declared before digits_, so it is ready when the thread begins and outlives it: the
// future's destructor waits for the thread.
GrowingDigest::GrowingDigest(const std::string& path, engine::StopToken stop)
    : digits_(std::async(std::launch::async, [=, this] { return read(open_until(path, stop)); })) {}

void GrowingDigest::go_to(int step) {
    step_ = step;
    step_.notify_one();
}

std::string GrowingDigest::digits() {
    go_to(kWhole);
    return digits_.get();
}

std::string GrowingDigest::read(const ByteSource& file) {
    Bytes room(256 * 1024);
    Md5 md5;
    // The step is read before the file. If it changes after that, wait returns at once, and an
    // empty read counts as the end only if kWhole was set before it.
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
