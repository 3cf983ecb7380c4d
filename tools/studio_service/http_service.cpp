/*
 * Plays a web server on the loopback address, with answers that can be slow, cut short, packed or
 * refused. One thread accepts connections and starts a thread for each, which reads its requests
 * in turn, records them, chooses an answer and writes it through a `Stream`. Scripts, folders,
 * records and the connection list are shared under `Impl::lock`, which is not held while a script
 * runs or a body is written, so a slow client holds up only itself. Destruction hangs up on the
 * connections to wake their threads, then joins them.
 */
#include "tools/studio_service/http_service.h"

#include <netinet/tcp.h>
#include <poll.h>
#include <signal.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <list>
#include <mutex>
#include <sstream>
#include <stdexcept>
#include <system_error>
#include <thread>
#include <utility>

namespace service {

namespace {

using namespace std::chrono_literals;

// The most that goes out in one step at full speed; `Request::sent` advances after each step.
constexpr std::int64_t kChunk = 1 << 20;

// Only binds; listening is left to the caller. Port 0 lets the system choose, and `port_of` finds
// out which one it took.
native::Socket bound_socket(int port) {
    native::Socket socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    const int on = 1;
    ::setsockopt(socket.descriptor(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    const auto here = native::Endpoint::ipv4(INADDR_LOOPBACK, static_cast<std::uint16_t>(port));
    if (::bind(socket.descriptor(), here.get(), here.length) != 0) {
        throw std::system_error(errno, std::generic_category(), "can't use the port");
    }
    return socket;
}

int port_of(const native::Socket& socket) {
    native::Endpoint here;
    ::getsockname(socket.descriptor(), here.get(), &here.length);
    return here.port();
}

std::string url_of(const char* scheme, int port, std::string_view path) {
    return std::string(scheme) + "://127.0.0.1:" + std::to_string(port) + std::string(path);
}

// One accepted connection, plain or enciphered.
class Stream {
public:
    // The descriptor is borrowed: the `Connection` owns it and must keep it open until this object
    // is gone, since the destructor may still write the TLS farewell.
    Stream(int socket, SSL_CTX* context)
        : socket_(socket), ssl_(context ? SSL_new(context) : nullptr) {
        if (ssl_) SSL_set_fd(ssl_.get(), socket);
    }
    ~Stream() {
        if (ssl_) SSL_shutdown(ssl_.get());
    }

    bool open() { return !ssl_ || SSL_accept(ssl_.get()) == 1; }

    // Zero or less means the end or an error, which `read_request` treats alike.
    std::int64_t read(char* into, std::size_t room) {
        return ssl_ ? SSL_read(ssl_.get(), into, static_cast<int>(room))
                    : ::recv(socket_, into, room, 0);
    }

    // One call may take only some of the bytes, so it goes on with the remainder. On false, a part
    // may already have been sent.
    bool write(std::string_view bytes) {
        while (!bytes.empty()) {
            const auto length =
                ssl_ ? SSL_write(ssl_.get(), bytes.data(), static_cast<int>(bytes.size()))
                     : ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (length <= 0) return false;
            bytes.remove_prefix(length);
        }
        return true;
    }

    bool write_file(int file, off_t offset, std::int64_t length) {
        // Enciphering needs the bytes in memory, so `sendfile` serves plain connections only. The
        // buffer is as large as the range asked for, which `send_body` keeps to one step.
        if (ssl_) {
            std::string bytes(length, '\0');
            return ::pread(file, bytes.data(), length, offset) == length && write(bytes);
        }
        while (length > 0) {
            // `sendfile` moves `offset` on by itself. It gives 0 at the end of the file, so a file
            // that has shrunk since it was opened ends in false and not in an endless loop.
            const ssize_t sent = ::sendfile(socket_, file, &offset, length);
            if (sent <= 0) return false;
            length -= sent;
        }
        return true;
    }

    // Waits. False when the other side, or the service, hangs up first.
    bool pause(std::chrono::milliseconds time) {
        // Asks for hang-ups only, so a further request arriving early doesn't cut the wait short.
        // Without time to wait it returns true and doesn't look at the socket.
        pollfd waited{socket_, POLLRDHUP, 0};
        return time <= 0ms || ::poll(&waited, 1, static_cast<int>(time.count())) == 0;
    }

    // Sends nothing yet: the reset goes out when `serve` closes the socket.
    void reset() {
        const linger at_once{1, 0};
        ::setsockopt(socket_, SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once);
    }

private:
    const int socket_;
    const std::unique_ptr<SSL, FreeWith<SSL_free>> ssl_;
};

std::string lower(std::string text) {
    // `unsigned char` matters, as `std::tolower` is undefined for negative values.
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// `from_chars` leaves its target alone when it finds no number or one too large, so `otherwise`
// comes back. Whatever follows the digits is ignored: "2-5" gives 2.
std::int64_t number_of(std::string_view text, std::int64_t otherwise) {
    std::from_chars(text.data(), text.data() + text.size(), otherwise);
    return otherwise;
}

// Reads the next request; `rest` holds what came behind the one before.
std::optional<Request> read_request(Stream& stream, std::string& rest) {
    char piece[16384];
    const auto read_on = [&] {
        const std::int64_t length = stream.read(piece, sizeof piece);
        if (length > 0) rest.append(piece, length);
        return length > 0;
    };
    std::size_t head_end;
    // Searches from the start after each read, so a blank line split between two reads is still
    // found.
    while ((head_end = rest.find("\r\n\r\n")) == rest.npos) {
        if (!read_on()) return {};
    }

    Request request;
    // Keeps the line end of the last line, so that the search for "\r\n" in the loop below
    // succeeds for every header.
    const std::string head = rest.substr(0, head_end + 2);
    rest.erase(0, head_end + 4);
    const std::size_t first_end = head.find("\r\n");
    // In "GET /a HTTP/1.1" the first space is at 3 and the last at 6, so the target starts at 4
    // and is 2 long.
    const std::size_t target = head.find(' ') + 1;
    request.method = head.substr(0, target - 1);
    request.target = head.substr(target, head.rfind(' ', first_end) - target);
    for (std::size_t at = first_end + 2; at < head.size();) {
        const std::size_t end = head.find("\r\n", at);
        // `end` bounds both searches, which could otherwise run on into the next line. A line
        // without a colon becomes a name with an empty value, and a repeated name keeps its last
        // value.
        const std::size_t colon = std::min(head.find(':', at), end);
        const std::size_t value = std::min(head.find_first_not_of(": ", colon), end);
        request.headers[lower(head.substr(at, colon - at))] = head.substr(value, end - value);
        at = end + 2;
    }

    const std::size_t length = number_of(request.header("content-length"), 0);
    // Without a Content-Length the body is empty. A connection that ends before the body is
    // complete yields no request, so nothing is recorded.
    while (rest.size() < length) {
        if (!read_on()) return {};
    }
    request.body = rest.substr(0, length);
    rest.erase(0, length);
    return request;
}

// What an answer sends: bytes from memory or from a file.
struct Content {
    // Used only when `file` is null; `length` is the size of whichever of the two is sent.
    std::string text;
    std::unique_ptr<std::FILE, FreeWith<std::fclose>> file = nullptr;
    std::int64_t length = 0;

    bool send(Stream& stream, std::int64_t offset, std::int64_t count) const {
        return file ? stream.write_file(::fileno(file.get()), offset, count)
                    : stream.write(std::string_view(text).substr(offset, count));
    }
};

Content from_text(std::string text) {
    Content content{.text = std::move(text)};
    content.length = static_cast<std::int64_t>(content.text.size());
    return content;
}

// Packs everything in memory before the head is written, because Content-Length must give the
// packed size.
Content packed(const Content& plain, Packing packing) {
    std::string input = plain.text;
    if (plain.file) {
        input.resize(plain.length);
        // A short or failed read leaves just the bytes that came.
        input.resize(std::max<ssize_t>(
            ::pread(::fileno(plain.file.get()), input.data(), plain.length, 0), 0));
    }
    z_stream stream{};
    // Adding 16 asks zlib for a gzip wrapper. Without it the result has the zlib wrapper, which is
    // what HTTP means by "deflate".
    const int window = MAX_WBITS + (packing == Packing::kGzip ? 16 : 0);
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, window, 8, Z_DEFAULT_STRATEGY);
    // Room for the worst case, so that a single `deflate` call with `Z_FINISH` can complete;
    // `total_out` then trims the string.
    std::string output(deflateBound(&stream, input.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(input.data());
    stream.avail_in = static_cast<uInt>(input.size());
    stream.next_out = reinterpret_cast<Bytef*>(output.data());
    stream.avail_out = static_cast<uInt>(output.size());
    deflate(&stream, Z_FINISH);
    output.resize(stream.total_out);
    deflateEnd(&stream);
    return from_text(std::move(output));
}

std::string unescaped(std::string_view path) {
    std::string out;
    for (std::size_t i = 0; i < path.size(); ++i) {
        int code = 0;
        const char* const digits = path.data() + i + 1;
        // Both digits must be there and be valid, or the '%' stays as it is: "%20" becomes a
        // space, while "%2" and "%zz" are kept.
        if (path[i] == '%' && i + 2 < path.size() &&
            std::from_chars(digits, digits + 2, code, 16).ptr == digits + 2) {
            out += static_cast<char>(code);
            i += 2;
        } else {
            out += path[i];
        }
    }
    return out;
}

Content open_file(const std::string& folder, std::string_view rest) {
    const std::string path = unescaped(rest);
    // Looks at the unescaped path, so "%2e%2e" counts as "..". The added slash catches a path that
    // ends in "/..".
    if ((path + '/').find("/../") != path.npos) return {};
    Content content;
    content.file.reset(std::fopen((folder + path).c_str(), "rbe"));
    struct stat status {};
    // `fopen` can open a directory for reading, hence the test for a regular file. Content without
    // a file becomes a 404 in `Impl::answer`.
    if (!content.file || ::fstat(::fileno(content.file.get()), &status) != 0 ||
        !S_ISREG(status.st_mode)) {
        return {};
    }
    content.length = status.st_size;
    return content;
}

// `count` can be zero or less for a range behind the end, which `Impl::send` answers with 416.
struct Part {
    std::int64_t first, count;
    bool is_range = false;
};

// "bytes=2-", "bytes=2-5" or "bytes=-3"; anything else means the whole.
Part part_of(const std::string& range, std::int64_t length) {
    constexpr std::string_view kUnit = "bytes=";
    const std::size_t dash = range.find('-');
    if (!range.starts_with(kUnit) || dash == range.npos) return {0, length};
    // For 10 bytes, "bytes=2-5" gives first 2 and count 4, "bytes=2-" gives 2 and 8, and
    // "bytes=12-" gives 12 and -2. Of a list of ranges only the first is used.
    const std::int64_t first = number_of(std::string_view(range).substr(kUnit.size()), -1);
    const std::int64_t last = number_of(std::string_view(range).substr(dash + 1), length - 1);
    // Nothing before the dash: the number counts from the end, so "bytes=-3" of 10 bytes gives
    // first 7 and count 3. More than the length means everything.
    if (dash == kUnit.size())
        return {std::max<std::int64_t>(length - last, 0), std::min(last, length), true};
    return {first, std::min(last, length - 1) - first + 1, true};
}

const char* reason(int status) {
    switch (status) {
        case 200:
            return "OK";
        case 206:
            return "Partial Content";
        case 404:
            return "Not Found";
        case 416:
            return "Range Not Satisfiable";
        case 500:
            return "Internal Server Error";
        default:
            return "Scripted";
    }
}

}  // namespace

struct HttpService::Impl {
    struct Folder {
        std::string path;
        Answer manner;
    };
    // Its own thread sets `ended` as its last step under the lock; the entry stays until
    // `accept_all` or the destructor has joined that thread.
    struct Connection {
        native::Socket socket;
        std::thread thread;
        bool ended = false;
    };

    const native::Socket listener;
    const std::unique_ptr<SSL_CTX, FreeWith<SSL_CTX_free>> tls;

    mutable std::mutex lock;  // over everything below
    std::map<std::string, Script> scripts;
    std::map<std::string, Folder> folders;
    // Shared with the connection's thread, which goes on writing `status` and `sent` even when
    // `forget_requests` has emptied the list. Those two fields change under the lock.
    std::vector<std::shared_ptr<Request>> requests;
    // A list, because each thread holds a reference to its entry while others are added and
    // removed.
    std::list<Connection> connections;
    int connections_so_far = 0;
    int most_connections = 0;
    bool ending = false;

    std::thread acceptor;

    Impl(int port, SSL_CTX* context) : listener(bound_socket(port)), tls(context) {
        ::listen(listener.descriptor(), 512);
        // Writing to who has hung up is an error here, not a signal; the threads inherit it.
        sigset_t broken_pipe, before;
        sigemptyset(&broken_pipe);
        sigaddset(&broken_pipe, SIGPIPE);
        // `sendfile` and `SSL_write` have no `MSG_NOSIGNAL`, so the mask has to do it. The
        // caller's own mask comes back once the thread exists.
        pthread_sigmask(SIG_BLOCK, &broken_pipe, &before);
        acceptor = std::thread([this] { accept_all(); });
        pthread_sigmask(SIG_SETMASK, &before, nullptr);
    }

    ~Impl() {
        {
            // The lock must be free again before the joins, since the connections' threads need it
            // to finish.
            const std::lock_guard guard(lock);
            ending = true;
            for (Connection& connection : connections) hang_up(connection);
        }
        ::shutdown(listener.descriptor(), SHUT_RDWR);
        // Once the acceptor is gone nobody adds or removes entries, so the list can be walked
        // without the lock.
        acceptor.join();
        for (Connection& connection : connections) connection.thread.join();
    }

    // Shuts down but doesn't close: the thread may still be using the descriptor, and `serve`
    // closes it under the lock.
    static void hang_up(Connection& connection) {
        ::shutdown(connection.socket.descriptor(), SHUT_RDWR);
    }

    void accept_all() {
        for (;;) {
            // Waits without the lock, which the other threads need meanwhile.
            native::Socket socket(::accept4(listener.descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
            const std::lock_guard guard(lock);
            // Tested under the lock, so a connection accepted during destruction is never added
            // behind the hang-ups.
            if (ending) return;
            if (!socket) continue;
            const int on = 1;
            ::setsockopt(socket.descriptor(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            // Joining under the lock can't deadlock: a thread that shows `ended` needs the lock no
            // more.
            connections.remove_if([](Connection& connection) {
                if (connection.ended) connection.thread.join();
                return connection.ended;
            });
            Connection& connection = connections.emplace_back();
            connection.socket = std::move(socket);
            // The new thread first asks for the lock held here, so it begins its work only when
            // the entry is complete.
            connection.thread = std::thread(
                [this, &connection, number = ++connections_so_far] { serve(connection, number); });
            const auto open = std::ranges::count(connections, false, &Connection::ended);
            most_connections = std::max(most_connections, static_cast<int>(open));
        }
    }

    void serve(Connection& connection, int number) {
        int socket;
        {
            const std::lock_guard guard(lock);
            socket = connection.socket.descriptor();
        }
        {
            // The inner block destroys the stream before the socket is closed below.
            Stream stream(socket, tls.get());
            std::string rest;
            for (bool open = stream.open(); open;) {
                std::optional<Request> request = read_request(stream, rest);
                if (!request) break;
                request->connection = number;
                const auto record = std::make_shared<Request>(std::move(*request));
                {
                    const std::lock_guard guard(lock);
                    requests.push_back(record);
                }
                // The connection stays open for further requests unless the answer failed or ended
                // it, or the client asked for "close".
                open = answer(stream, *record) && lower(record->header("connection")) != "close";
            }
        }
        const std::lock_guard guard(lock);
        connection.socket.close();
        connection.ended = true;
    }

    // The longest prefix that fits.
    std::optional<std::pair<std::string_view, Folder>> folder_of(std::string_view path) const {
        // The caller holds the lock. The folder is copied, but the rest of the path points into
        // `path`, which must outlive the result. "/res" fits "/res/a" with the rest "/a", but
        // neither "/resource" nor "/res" alone.
        std::optional<std::pair<std::string_view, Folder>> best;
        for (const auto& [prefix, folder] : folders) {  // a longer prefix comes behind a shorter
            const std::string_view rest = path.substr(std::min(prefix.size(), path.size()));
            if (path.starts_with(prefix) && rest.starts_with('/')) best.emplace(rest, folder);
        }
        return best;
    }

    // False when the connection is to end.
    bool answer(Stream& stream, Request& request) {
        const std::string path = request.path();
        // Copied under the lock and run without it, so a script may take its time or call the
        // service itself.
        Script script;
        std::optional<std::pair<std::string_view, Folder>> folder;
        {
            const std::lock_guard guard(lock);
            if (const auto found = scripts.find(path); found != scripts.end())
                script = found->second;
            folder = folder_of(path);
        }
        Answer answer = script   ? script(request)
                        : folder ? folder->second.manner
                                 : Answer{.status = 404};

        // All these cases leave by the return below, with the request's status still 0. A silent
        // answer waits until one side hangs up, a day at most.
        if (answer.fate == Fate::kRefused) stream.reset();
        if (answer.fate == Fate::kSilent) stream.pause(24h);
        if (answer.fate != Fate::kAnswered || !stream.pause(answer.delay)) return false;

        Content content;
        // A body of its own wins over the file. The file is sent only with status 200, so a
        // scripted 500 without a body stays empty.
        if (answer.body) {
            content = from_text(*std::move(answer.body));
        } else if (folder && answer.status == 200) {
            content = open_file(folder->second.path, folder->first);
            if (!content.file) answer.status = 404;
        }
        return send(stream, request, answer, std::move(content)) && !answer.ends_connection;
    }

    bool send(Stream& stream, Request& request, Answer& answer, Content content) {
        std::string head;
        // Comes before the ranges, because packing changes the length; a packed answer is always
        // sent whole.
        if (answer.packing != Packing::kNone) {
            content = packed(content, answer.packing);
            answer.ranges = Ranges::kIgnored;
            head += answer.packing == Packing::kGzip ? "Content-Encoding: gzip\r\n"
                                                     : "Content-Encoding: deflate\r\n";
        }
        Part part{0, content.length};
        if (answer.status == 200 && answer.ranges != Ranges::kIgnored) {
            const std::string length = std::to_string(content.length);
            part = part_of(request.header("range"), content.length);
            if (part.is_range && (part.count <= 0 || answer.ranges == Ranges::kRefused)) {
                answer.status = 416;
                part = {0, 0};
                head += "Content-Range: bytes */" + length + "\r\n";
            } else if (part.is_range) {
                answer.status = 206;
                head += "Content-Range: bytes " + std::to_string(part.first) + '-' +
                        std::to_string(part.first + part.count - 1) + '/' + length + "\r\n";
            }
        }
        for (const std::string& header : answer.headers) head += header + "\r\n";
        // Put together last, as the range may have changed the status and the length.
        head = "HTTP/1.1 " + std::to_string(answer.status) + ' ' + reason(answer.status) +
               "\r\nContent-Length: " + std::to_string(part.count) + "\r\n" + head + "\r\n";
        {
            // Set before the first byte goes out, so a client that has the answer finds its status
            // in `requests`.
            const std::lock_guard guard(lock);
            request.status = answer.status;
        }
        return stream.write(head) && send_body(stream, request, answer, content, part);
    }

    bool send_body(Stream& stream, Request& request, const Answer& answer, const Content& content,
                   Part part) {
        constexpr int kStepsPerSecond = 50;
        // Content-Length still names the full count, so the client can tell that the body was cut.
        const std::int64_t end = std::min(part.count, answer.cut_after.value_or(part.count));
        // A pace of 100000 makes steps of 2000 bytes; the minimum of 1 keeps a pace below 50
        // moving.
        const std::int64_t step =
            answer.pace > 0 ? std::max<std::int64_t>(answer.pace / kStepsPerSecond, 1) : kChunk;
        const auto begin = std::chrono::steady_clock::now();
        for (std::int64_t sent = 0; sent < end;) {
            const std::int64_t count = std::min(step, end - sent);
            if (!content.send(stream, part.first + sent, count)) return false;
            sent += count;
            {
                const std::lock_guard guard(lock);
                request.sent = sent;
            }
            if (answer.pace > 0) {
                // Reckoned from the beginning, so that delays don't add up: at a pace of 100000,
                // 4000 bytes are due after 40 ms. When it is late, `left` is negative and `pause`
                // returns at once.
                const auto due = begin + std::chrono::microseconds(sent * 1'000'000 / answer.pace);
                const auto left = due - std::chrono::steady_clock::now();
                if (!stream.pause(std::chrono::duration_cast<std::chrono::milliseconds>(left))) {
                    return false;
                }
            }
        }
        // False after a cut, which makes `serve` close the connection.
        return end == part.count;
    }
};

HttpService::HttpService(int port) : impl_(std::make_unique<Impl>(port, nullptr)) {}

HttpService::HttpService(const Identity& identity, int port)
    : impl_([&] {
          SSL_CTX* const context = SSL_CTX_new(TLS_server_method());
          // OpenSSL takes its own references to the certificate and the key, so `identity` needn't
          // outlive this call.
          SSL_CTX_use_certificate(context, identity.certificate.get());
          SSL_CTX_use_PrivateKey(context, identity.key.get());
          return std::make_unique<Impl>(port, context);
      }()) {}

HttpService::~HttpService() = default;

std::vector<std::pair<std::string, std::string>> Request::form() const {
    std::string rest = body;
    // Comes before unescaping, so that "%2B" remains a plus. The split at '&' does too:
    // "a=1%262&b" gives "a" with "1&2", and "b" with nothing.
    std::ranges::replace(rest, '+', ' ');
    std::istringstream parts(rest);
    std::vector<std::pair<std::string, std::string>> fields;
    for (std::string part; std::getline(parts, part, '&');) {
        const std::size_t equals = std::min(part.find('='), part.size());
        const std::size_t value = std::min(equals + 1, part.size());
        fields.emplace_back(unescaped(part.substr(0, equals)), unescaped(part.substr(value)));
    }
    return fields;
}

int HttpService::port() const { return port_of(impl_->listener); }

std::string HttpService::url(std::string_view path) const {
    return url_of(impl_->tls ? "https" : "http", port(), path);
}

void HttpService::answer(const std::string& path, Answer answer) {
    // Every request gets a fresh copy, because `Impl::answer` moves the body out of its answer.
    this->answer(path, [answer = std::move(answer)](const Request&) { return answer; });
}

void HttpService::answer_in_turn(const std::string& path, std::vector<Answer> answers) {
    // Shared by all copies of the script, since `Impl::answer` copies it for each request. It has
    // its own lock because scripts run outside the service's.
    struct Line {
        std::mutex lock;
        std::vector<Answer> answers;
        std::size_t next = 0;
    };
    const auto line = std::make_shared<Line>();
    line->answers = std::move(answers);
    answer(path, [line](const Request&) {
        const std::lock_guard guard(line->lock);
        const std::size_t now = line->next;
        // Stops at the last: three answers go out as 0, 1, 2, 2 and so on. The list needs at least
        // one, as `at` throws on an empty one.
        if (now + 1 < line->answers.size()) ++line->next;
        return line->answers.at(now);
    });
}

void HttpService::answer(const std::string& path, Script script) {
    const std::lock_guard guard(impl_->lock);
    // Replaces an earlier script for the path; requests already being answered keep their copy.
    impl_->scripts[path] = std::move(script);
}

void HttpService::serve_folder(const std::string& prefix, const std::string& folder,
                               Answer manner) {
    // Drops slashes at the end, because `folder_of` wants the rest to begin with one: "/res/"
    // becomes "/res", and "/" becomes the empty prefix.
    const std::size_t end = prefix.find_last_not_of('/') + 1;
    const std::lock_guard guard(impl_->lock);
    impl_->folders[prefix.substr(0, end)] = {folder, std::move(manner)};
}

std::vector<Request> HttpService::requests(std::string_view path) const {
    const std::lock_guard guard(impl_->lock);
    std::vector<Request> found;
    for (const std::shared_ptr<Request>& request : impl_->requests) {
        // Copies under the lock, since answers in progress still change their records.
        if (path.empty() || request->path() == path) found.push_back(*request);
    }
    return found;
}

void HttpService::forget_requests() {
    const std::lock_guard guard(impl_->lock);
    impl_->requests.clear();
}

int HttpService::most_connections() const {
    const std::lock_guard guard(impl_->lock);
    return impl_->most_connections;
}

// Bound without listening: the port stays ours, and the system refuses for us.
ClosedPort::ClosedPort() : socket_(bound_socket(0)) {}
std::string ClosedPort::url(std::string_view path) const {
    return url_of("http", port_of(socket_), path);
}

}  // namespace service
