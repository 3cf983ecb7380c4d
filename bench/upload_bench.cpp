/*
 * Times the upload of a large file against the curl command, and checks that the upload's memory
 * doesn't grow with the file. Both post to Sink, a small HTTP server on a thread of this process,
 * which reads a request, drops the body and answers 200. Any failure aborts the run.
 */
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "bench/ratio.h"
#include "core/text/format.h"
#include "diag/profilers/game_perform_test_module.h"
#include "native/socket.h"

namespace {

using client::GamePerformTestModule;

constexpr std::int64_t kFileSize = 256 << 20;

// A service that reads what is posted, and keeps none of it.
class Sink {
public:
    // Port 0 lets the system choose a free one, and getsockname reads it back for the url.
    Sink() : listener_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        auto here = native::Endpoint::ipv4(INADDR_LOOPBACK, 0);
        if (::bind(listener_.descriptor(), here.get(), here.length) != 0 ||
            ::listen(listener_.descriptor(), 4) != 0 ||
            ::getsockname(listener_.descriptor(), here.get(), &here.length) != 0) {
            std::abort();
        }
        url = client::format("http://127.0.0.1:{0}/", here.port());
        thread_ = std::thread([this] {
            // Serves one connection after another until accept4 fails, which the destructor's
            // shutdown brings about.
            while (const native::Socket socket{
                ::accept4(listener_.descriptor(), nullptr, nullptr, SOCK_CLOEXEC)}) {
                serve(socket.descriptor());
            }
        });
    }
    ~Sink() {
        ::shutdown(listener_.descriptor(), SHUT_RDWR);
        // The thread uses the listener and the buffer, so it must end before they are destroyed.
        thread_.join();
    }

    std::string url;

private:
    void serve(int socket) {
        const auto read = [&] { return ::recv(socket, room_.data(), room_.size(), 0); };
        std::string head;
        std::size_t end;
        while ((end = head.find("\r\n\r\n")) == head.npos) head.append(room_.data(), read());
        constexpr std::string_view kLength = "Content-Length: ";
        std::int64_t left = 0;
        const char* const number = head.data() + head.find(kLength) + kLength.size();
        std::from_chars(number, head.data() + head.size(), left);
        // Part of the body may have come with the head. If 1,000 bytes were read and the blank
        // line starts at 196, then 1000 - 196 - 4 = 800 are already here.
        for (left -= std::ssize(head) - std::ssize(head.substr(0, end)) - 4; left > 0;) {
            left -= read();
        }
        constexpr std::string_view kAnswer =
            "HTTP/1.1 200 OK\r\nContent-Length: 0\r\nConnection: close\r\n\r\n";
        ::send(socket, kAnswer.data(), kAnswer.size(), MSG_NOSIGNAL);
    }

    native::Socket listener_;
    std::vector<char> room_ = std::vector<char>(1 << 20);
    std::thread thread_;
};

// The peak so far, which never falls. Curl runs as a process of its own and doesn't count.
long most_memory() {
    rusage usage;
    ::getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;  // KB
}

const bench::Group group([] {
    const std::string file = std::filesystem::temp_directory_path() / "upload_bench.zip";
    std::ofstream(file).close();
    // Grows the empty file to its size without writing 256 MiB; the new part reads as zeros.
    std::filesystem::resize_file(file, kFileSize);
    Sink sink;
    // The empty Expect header stops curl from waiting for a "100 Continue", which Sink doesn't
    // send.
    const std::string by_curl = client::format(
        "curl -s -H Expect: -F game=K21Game -F 'profiler_data=@{0}' {1}", file, sink.url);

    client::HttpParams fields;
    fields.set("game", "K21Game");
    std::string reply;
    const long before = most_memory();
    bench::ratio(
        "an upload of 256 MiB, to the curl command", 1.2,
        [&] {
            if (!GamePerformTestModule::UploadFileToRemoteUrl(sink.url, file, "profiler_data",
                                                              fields, reply)) {
                std::abort();
            }
        },
        [&] {
            if (std::system(by_curl.c_str()) != 0) std::abort();
        });
    std::filesystem::remove(file);
    // The limit is 16,384 KB. Holding the whole file would add about 262,144.
    if (most_memory() - before > 16 << 10) {
        std::puts("the upload's memory grows with the file");
        std::abort();
    }
});

}  // namespace
