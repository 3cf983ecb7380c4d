#include "net/http/web_requests.h"

#include <exception>
#include <limits>

#include "net/http/http_accessor.h"

namespace client {

namespace {

HttpResponse run(const WebRequests::Transfer& transfer, engine::StopToken stop) {
    HttpResponse failure;
    try {
        return transfer(std::move(stop));
    } catch (const std::exception& error) {
        failure.error = error.what();
    }
    return failure;
}

}  // namespace

WebRequests::WebRequests() = default;
WebRequests::~WebRequests() = default;

void WebRequests::start(Transfer transfer, Done done) {
    pool_.request({std::move(transfer), std::move(done)});
    pool_.start(++running_, HttpAccessor::threadStackSize);
}

void WebRequests::update() {
    if (running_ == 0) return;
    pool_.deliver(std::numeric_limits<int>::max(), [this](Finished finished) {
        --running_;
        if (finished.done) finished.done(std::move(finished.answer));
    });
}

void WebRequests::finish_latest() { pool_.finish_latest(kGrace); }

void WebRequests::shut_down() {
    stop_.request_stop();
    pool_.stop();
}

void WebRequests::work(int worker) {
    while (std::optional<Job> job = pool_.next(worker)) {
        pool_.finish({run(job->transfer, stop_.get_token()), std::move(job->done)});
    }
}

}  // namespace client
