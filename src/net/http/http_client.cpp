/*
 * Carries out HTTP requests with libcurl in the calling thread, which waits until the answer is
 * complete, failed or stopped. `fetch` makes an `Exchange` for each address in a chain of
 * redirects; the exchange borrows a line from `HttpLines`, sets up its handle, drives it in
 * `perform` and judges the outcome in `finish`. Meanwhile libcurl calls back into the exchange,
 * which passes the body of a 2xx answer through the unpacker, if there is one, and the length
 * limit to a `Destination`: a function or a file. Failures end up as text in the answer, and the
 * first reason wins.
 */
#include "net/http/http_client.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <span>
#include <string_view>

#include "core/text/text.h"
#include "net/http/http_address.h"
#include "net/http/http_lines.h"
#include "net/http/http_unpacker.h"
#include "net/http/outgoing_body.h"

namespace client {

namespace {

using Clock = std::chrono::steady_clock;
using Duration = std::chrono::milliseconds;
using Piece = std::span<const std::uint8_t>;

constexpr int kMostRedirects = 20;
constexpr std::chrono::seconds kBetweenLooks(1);  // at the time limit
constexpr Duration kLongestConnecting(20'000), kWhileConnecting(100);
constexpr std::int64_t kNotConnected = -1;  // in place of the bytes that have moved
// Of what only ends an answer, or is in the way: its head, and the body of a failure.
constexpr std::size_t kMostUnused = 1 << 20;

bool is_https(std::string_view url) { return in_lower_case(url.substr(0, 6)) == "https:"; }

struct TrustedRoots {
    std::mutex lock;
    std::string path;
};

// Never deleted, so a thread that still fetches while the process ends finds the lock alive.
TrustedRoots& trusted_roots() {
    static TrustedRoots* const roots = new TrustedRoots;
    return *roots;
}

// Returns a copy, as the path may be replaced as soon as the lock is released.
std::string trusted_roots_path() {
    const std::lock_guard guard(trusted_roots().lock);
    return trusted_roots().path;
}

// Where the body of a 2xx answer goes. Both operations give the reason when they fail.
class Destination {
public:
    virtual ~Destination() = default;
    // Called before the first `write` of a 2xx answer, and also when its body is empty, so that an
    // empty download still makes its file.
    virtual std::string begin() { return {}; }
    virtual std::string write(Piece piece) = 0;
};

// Turns what the function throws into a reason, because an exception mustn't pass through
// libcurl's C code, which makes the call.
class Taker : public Destination {
public:
    explicit Taker(const std::function<void(Piece)>& take) : take_(take) {}
    std::string write(Piece piece) override try {
        take_(piece);
        return {};
    } catch (const std::exception& error) {
        return error.what();
    }

private:
    // Only a reference: the function has to outlive this object.
    const std::function<void(Piece)>& take_;
};

// Keeps the first `length_` bytes of a file and writes behind them. The file is opened in `begin`,
// not in the constructor, so an answer that fails before its body leaves it untouched.
class File : public Destination {
public:
    File(const std::string& path, std::int64_t length) : path_(path), length_(length) {}
    ~File() override {
        if (file_ >= 0) ::close(file_);
    }

    std::string begin() override {
        // Without O_TRUNC, since the bytes that are held already must survive.
        file_ = ::open(path_.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0644);
        if (file_ < 0) return failure();
        // This also moves the position to the end, where the new bytes belong.
        if (::lseek(file_, 0, SEEK_END) == length_) return {};
        // Only where there is something to cut: after that, closing the file waits for the disk.
        if (::ftruncate(file_, length_) != 0 || ::lseek(file_, length_, SEEK_SET) < 0) {
            return failure();
        }
        return {};
    }

    std::string write(Piece piece) override {
        while (!piece.empty()) {
            // One call may take only part of the piece, so the loop goes on with the rest; a
            // signal's interruption isn't a failure.
            const ssize_t length = ::write(file_, piece.data(), piece.size());
            if (length < 0 && errno == EINTR) continue;
            if (length < 0) return failure();
            piece = piece.subspan(length);
        }
        return {};
    }

private:
    const std::string path_;
    const std::int64_t length_;  // of what stays
    int file_ = -1;

    // Reads `errno`, so it has to follow the failed call directly.
    std::string failure() const { return "can't write " + path_ + ": " + std::strerror(errno); }
};

// One exchange with one host: a redirect is followed by another.
class Exchange {
public:
    Exchange(const HttpRequest& request, const std::string& url, bool is_post,
             Destination& destination)
        : request_(request),
          url_(url),
          is_post_(is_post),
          goes_once_(is_post || request.goes_once),
          destination_(destination) {}

    // Made for one call: the answer is moved out, and the body, headers and counters aren't set
    // back.
    HttpResponse run() {
        const HttpLines::Lease line = HttpLines::take(url_, request_.leaves_room, request_.stop);
        if (!line) {
            // Without a line nothing was sent; the answer then says that the request was stopped.
            give_up(false);
            return std::move(answer_);
        }
        easy_ = line->easy;
        try {
            // Done before the handle is touched, so the early return has nothing to undo.
            if (is_post_ && !request_.post->file.empty()) body_.emplace(*request_.post);
        } catch (const std::exception& error) {
            answer_.error = error.what();
            return std::move(answer_);
        }
        // A kept connection may have been closed by the server in the meantime. A request that
        // mustn't be sent twice can't simply be repeated then, so it uses an old connection only
        // when that is surely open.
        const bool connects_anew = line->needs_renewal || (goes_once_ && !line->is_surely_open());
        prepare(connects_anew);
        const CURLcode result = perform(*line);
        finish(result);
        // libcurl doesn't copy the list, so it has to live until the transfer is over.
        curl_slist_free_all(headers_);
        // The handle goes back to the line and outlives this exchange; the reset removes its
        // pointers to `this`, `reason_` and the body.
        curl_easy_reset(easy_);
        // A redirect also carries an error, its status not being 2xx, but says nothing against the
        // connection.
        line->needs_renewal = !answer_.error.empty() && redirect_.empty();
        // Remembers that a request that goes once ended without a status on a kept connection. An
        // earlier mark stays.
        line->hangs_up |= !connects_anew && goes_once_ && answer_.status == 0;
        return std::move(answer_);
    }

    const std::string& redirect() const { return redirect_; }

private:
    const HttpRequest& request_;
    const std::string& url_;
    const bool is_post_, goes_once_;
    Destination& destination_;

    CURL* easy_ = nullptr;
    curl_slist* headers_ = nullptr;
    std::optional<OutgoingBody> body_;
    char reason_[CURL_ERROR_SIZE] = "";
    HttpResponse answer_;
    std::string redirect_;
    bool is_connected_ = false;
    bool begun_ = false;
    std::int64_t length_ = 0;  // of the body so far, unpacked
    std::int64_t known_ = 0;   // bytes to come that are held already
    std::size_t unused_ = 0;
    std::optional<HttpUnpacker> unpacker_;

    // `curl_easy_setopt` takes variable arguments and converts nothing, so numbers must come in as
    // exactly `long` or `curl_off_t`; hence `1L` and `long{...}` below.
    template <typename Value>
    void set(CURLoption option, Value value) {
        curl_easy_setopt(easy_, option, value);
    }

    // Following redirects stays off, as is libcurl's default, because `fetch` follows them itself.
    // Strings set as options are copied by libcurl, except for the post fields.
    void prepare(bool connects_anew) {
        set(CURLOPT_URL, url_.c_str());
        set(CURLOPT_PATH_AS_IS, 1L);
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        set(CURLOPT_PROXY, "");
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L);  // a stopped request doesn't wait for the name service
        set(CURLOPT_FRESH_CONNECT, long{connects_anew});
        // The first of several addresses has half of it, the next half of the rest.
        set(CURLOPT_CONNECTTIMEOUT_MS, long{std::min(time_limit(), kLongestConnecting).count()});
        set(CURLOPT_PREREQDATA, this);
        set(
            CURLOPT_PREREQFUNCTION, +[](void* self, char*, char*, int, int) -> int {
                return static_cast<Exchange*>(self)->connected() ? CURL_PREREQFUNC_OK
                                                                 : CURL_PREREQFUNC_ABORT;
            });
        set(CURLOPT_BUFFERSIZE, long{request_.buffer_size});
        set(CURLOPT_ERRORBUFFER, reason_);
        // With a file of roots set, the directory is switched off, so that its certificates don't
        // count as well.
        if (const std::string roots = trusted_roots_path(); !roots.empty()) {
            set(CURLOPT_CAINFO, roots.c_str());
            set(CURLOPT_CAPATH, nullptr);
        }

        for (const std::string& header : request_.headers) add_header(header);
        // Set as a plain header instead of through libcurl's own option, which would make libcurl
        // unpack the body before `HttpUnpacker` sees it.
        if (request_.unpack) add_header("Accept-Encoding: gzip,deflate");
        if (is_post_) {
            add_header("Content-Type: " + request_.post->content_type);
            add_header("Expect:");  // many servers never answer it
            if (body_) {
                prepare_body();
            } else {
                // libcurl keeps only the pointer; the content belongs to the request, which
                // outlives the transfer. The explicit size lets it hold zero bytes.
                const std::string& content = request_.post->content;
                set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(content.size()));
                set(CURLOPT_POSTFIELDS, content.c_str());
            }
        }
        if (!request_.keep_alive) {
            add_header("Connection: close");
            set(CURLOPT_FORBID_REUSE, 1L);
        }
        set(CURLOPT_HTTPHEADER, headers_);
        // With 500 bytes held this asks for "500-", everything from the byte at offset 500 on.
        if (request_.held > 0) {
            set(CURLOPT_RANGE, (std::to_string(request_.held) + "-").c_str());
        }

        set(CURLOPT_HEADERDATA, this);
        set(
            CURLOPT_HEADERFUNCTION, +[](char* line, std::size_t, std::size_t length, void* self) {
                auto& exchange = *static_cast<Exchange*>(self);
                exchange.read_status_line({line, length});
                // Any other number than `length` makes libcurl end the transfer. By then
                // `may_drop` has set the reason, which `finish` leaves in place.
                return exchange.may_drop(length) ? length : 0;
            });
        set(CURLOPT_WRITEDATA, this);
        set(
            CURLOPT_WRITEFUNCTION, +[](char* data, std::size_t, std::size_t length, void* self) {
                const Piece piece(reinterpret_cast<const std::uint8_t*>(data), length);
                return static_cast<Exchange*>(self)->receive(piece) ? length : 0;
            });
    }

    // The body is read piece by piece through `send` instead of being held in memory. No post
    // fields are set, which is why libcurl asks the read function.
    void prepare_body() {
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t{body_->length()});
        set(CURLOPT_POST, 1L);
        set(CURLOPT_UPLOAD_BUFFERSIZE, long{HttpRequest::kFilePiece});
        set(CURLOPT_READDATA, this);
        set(
            CURLOPT_READFUNCTION, +[](char* room, std::size_t, std::size_t length, void* self) {
                return static_cast<Exchange*>(self)->send({room, length});
            });
    }

    std::size_t send(std::span<char> room) try {
        return body_->read(room, request_.sending);
    } catch (const std::exception& error) {
        fail(error.what());
        return CURL_READFUNC_ABORT;
    }

    void add_header(const std::string& line) {
        headers_ = curl_slist_append(headers_, line.c_str());
    }

    // Asked again when a kept connection ended without an answer: libcurl would then send the
    // request once more, though the server may have carried it out.
    bool connected() {
        // The first call only notes that the connection stands, which `bytes_moved` needs to know.
        // A second one ends a request that goes once, and lets others be sent again.
        if (!std::exchange(is_connected_, true) || !goes_once_) return true;
        cut_off("the server hung up without an answer");
        return false;
    }

    // Alternates between letting libcurl work and waiting for the socket, until the transfer ends,
    // stalls too long or is stopped.
    CURLcode perform(HttpLine& line) {
        CURLM* const multi = line.multi;
        // Ends the wait in `curl_multi_poll` at once when another thread asks to stop;
        // `curl_multi_wakeup` may be called from there.
        const engine::StopCallback wake(request_.stop, [multi] { curl_multi_wakeup(multi); });
        curl_multi_add_handle(multi, easy_);
        CURLcode result = CURLE_OK;
        // Differs from the 0 bytes of a fresh connection, so the time limit starts anew once
        // connecting is over.
        std::int64_t moved = kNotConnected;
        Clock::time_point last_move = Clock::now();
        for (int running = 1;;) {
            curl_multi_perform(multi, &running);
            const Clock::time_point now = Clock::now();
            const auto waited = std::chrono::floor<Duration>(now - last_move);
            answer_.longest_wait = std::max(answer_.longest_wait, waited);
            if (running == 0) {
                int left;
                if (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
                    result = message->data.result;
                }
                break;
            }
            // Each movement restarts the clock: with a limit of 15 s, a download that gets some
            // bytes every 10 s may take as long as it likes.
            if (const std::int64_t sum = bytes_moved(); sum != moved) {
                moved = sum;
                last_move = now;
            }
            // Connecting has a limit of its own, and goes on to the next address only when it's
            // looked after.
            const auto left = moved == kNotConnected
                                  ? kWhileConnecting
                                  : std::chrono::ceil<Duration>(last_move + time_limit() - now);
            // While connecting, `left` is 100 ms, so this can't be true; libcurl's connect timeout
            // ends that phase. Later `left` is rounded up, so 0.4 ms still counts as time left.
            const bool timed_out = left <= left.zero();
            if (request_.stop.stop_requested() || timed_out) {
                // Reports the wait that used up the limit, even if an earlier one was longer under
                // a more patient limit.
                if (timed_out) answer_.longest_wait = waited;
                give_up(timed_out);
                // Only tells `finish` that the transfer failed; `give_up` has already set the
                // reason.
                result = CURLE_ABORTED_BY_CALLBACK;
                break;
            }
            // Waits a second at most, even with 14 s left, because `patience` may give a shorter
            // limit the next time it's asked.
            const int pause = static_cast<int>(std::min<Duration>(left, kBetweenLooks).count());
            curl_multi_poll(multi, nullptr, 0, pause, nullptr);
        }
        // Needed here as well as in `begin`, which doesn't run before the end when no body
        // arrives.
        read_head();
        curl_easy_getinfo(easy_, CURLINFO_ACTIVESOCKET, &line.socket);
        line.answered = Clock::now();
        curl_multi_remove_handle(multi, easy_);
        return result;
    }

    // `patience` can shorten the request's limit but not extend it.
    Duration time_limit() const {
        return request_.patience ? std::min(request_.patience(), request_.time_limit)
                                 : request_.time_limit;
    }

    std::int64_t bytes_moved() const {
        if (!is_connected_) return kNotConnected;
        curl_off_t sent = 0, received = 0;
        curl_easy_getinfo(easy_, CURLINFO_SIZE_UPLOAD_T, &sent);
        curl_easy_getinfo(easy_, CURLINFO_SIZE_DOWNLOAD_T, &received);
        return sent + received;
    }

    // The redirect is copied, since its text belongs to the handle and is gone after the reset.
    // libcurl gives it as a full address, even when the server sent a relative one.
    void read_head() {
        long status = 0;
        curl_easy_getinfo(easy_, CURLINFO_RESPONSE_CODE, &status);
        answer_.status = static_cast<int>(status);
        const char* redirect = nullptr;
        curl_easy_getinfo(easy_, CURLINFO_REDIRECT_URL, &redirect);
        if (redirect) redirect_ = redirect;
    }

    // "HTTP/1.1 404 Not Found", before the headers. The one of the last answer stays.
    void read_status_line(std::string_view line) {
        if (!line.starts_with("HTTP/")) return;
        // In "HTTP/1.1 404 Not Found" the code begins at 9 and the text at 13. Without a second
        // space `text` becomes the line's size, and the status text stays empty.
        const std::size_t code = std::min(line.find(' '), line.size() - 1) + 1;
        const std::size_t text = std::min(line.find(' ', code), line.size() - 1) + 1;
        answer_.status_text = line.substr(text, line.find_first_of("\r\n", text) - text);
    }

    // Looks in the last answer and gives an empty view when the header is absent. The view points
    // into libcurl's memory, so use it before asking for another header.
    std::string_view header(const char* name) const {
        curl_header* found = nullptr;
        return curl_easy_header(easy_, name, 0, CURLH_HEADER, -1, &found) == CURLHE_OK
                   ? found->value
                   : std::string_view();
    }

    bool is_success() const { return answer_.status / 100 == 2; }

    // Runs once, at the first piece of the body or, without one, from `finish`; the headers are
    // complete by then. An answer other than 2xx doesn't reach the destination.
    bool begin() {
        begun_ = true;
        read_head();
        if (!is_success()) return true;
        if (answer_.status == 206) {
            constexpr std::string_view kUnit = "bytes ";
            const std::string_view range = header("Content-Range");
            if (range.starts_with(kUnit)) {
                // "bytes 500-999/1000" gives 500, as reading stops at the "-". Without a readable
                // range `length_` stays 0, which fits only when nothing is held.
                std::from_chars(range.data() + kUnit.size(), range.data() + range.size(), length_);
            }
            if (length_ != request_.held) {
                return fail("the server sent another range than was asked for");
            }
        }
        if (const std::string_view encoding = header("Content-Encoding");
            request_.unpack && HttpUnpacker::knows(encoding)) {
            unpacker_.emplace(encoding);
        }
        // If 500 bytes are held and the server ignores the range, a plain 200 starts at 0 and its
        // first 500 bytes are skipped. After a 206 this is 0.
        known_ = request_.held - length_;
        return fail(destination_.begin());
    }

    // With `longest` 1000 and 900 bytes counted, a piece of 300 has 100 written before the request
    // fails. With `known_` at 500, two pieces of 300 leave only the last 100 to write.
    bool write_in_limit(Piece plain) {
        const std::int64_t room = std::max<std::int64_t>(request_.longest - length_, 0);
        answer_.is_too_long = std::ssize(plain) > room;
        length_ += std::ssize(plain);
        if (answer_.is_too_long) plain = plain.first(room);
        const std::int64_t known = std::min(known_, std::ssize(plain));
        known_ -= known;
        return fail(destination_.write(plain.subspan(known))) &&
               (!answer_.is_too_long || fail("the answer is too long"));
    }

    // Head lines and an unwanted body share one count, so together they may reach 1 MiB.
    bool may_drop(std::size_t length) {
        return (unused_ += length) <= kMostUnused || fail("the answer goes on for ever");
    }

    bool receive(Piece piece) {
        if (!begun_ && !begin()) return false;
        if (!is_success()) return may_drop(piece.size());
        const bool is_taken = take(piece);
        // Reports the bytes as they came over the network, before unpacking.
        if (request_.received) request_.received(piece.size());
        return is_taken;
    }

    bool take(Piece piece) {
        const auto write = [this](Piece plain) { return write_in_limit(plain); };
        if (!unpacker_) return write(piece);
        // When the destination refused the bytes, its reason is set already and "damaged" doesn't
        // replace it.
        return unpacker_->write(piece, write) || fail("the packed answer is damaged");
    }

    // True when there is nothing to report; the first reason stays.
    bool fail(std::string reason) {
        if (answer_.error.empty()) answer_.error = std::move(reason);
        return answer_.error.empty();
    }

    // The connection is to blame, unless this side has ended the exchange and said why.
    void cut_off(const char* reason) {
        if (!answer_.error.empty()) return;
        answer_.was_cut_off = true;
        answer_.error = reason;
    }

    void give_up(bool timed_out) {
        answer_.timed_out = timed_out;
        cut_off(timed_out ? "the request timed out" : "the request was stopped");
    }

    void finish(CURLcode result) {
        if (result == CURLE_OPERATION_TIMEDOUT) return give_up(true);  // while connecting
        // A complete answer without a body hasn't begun yet; this checks its range and lets the
        // destination begin.
        if (result == CURLE_OK && !begun_) begin();
        if (result != CURLE_OK) {
            // Does nothing when a callback or `give_up` ended the transfer, since their reason is
            // set. `reason_` is more exact than libcurl's general text but may be empty.
            cut_off(reason_[0] ? reason_ : curl_easy_strerror(result));
        } else if (!is_success()) {
            fail("the server answered with status " + std::to_string(answer_.status));
        } else if (unpacker_ && !unpacker_->is_whole()) {
            fail("the packed answer ended early");
        }
    }
};

HttpResponse fetch(const HttpRequest& request, Destination& destination) {
    std::string url = escape_illegal(request.url);
    bool is_post = request.post.has_value();
    for (int redirects = 0;; ++redirects) {
        Exchange exchange(request, url, is_post, destination);
        HttpResponse answer = exchange.run();
        if (exchange.redirect().empty()) return answer;
        // Checked before the next exchange, so nothing is sent to the unencrypted address.
        if (!request.may_leave_https && is_https(url) && !is_https(exchange.redirect())) {
            answer.error = "the server sends away from https";
            return answer;
        }
        // Counting starts at 0, so 20 redirects are followed and the answer of the 21st exchange
        // ends it if it redirects again.
        if (redirects == kMostRedirects) {
            answer.error = "too many redirects";
            return answer;
        }
        url = escape_illegal(exchange.redirect());
        // Only 307 and 308 ask for the same method and body again; after 301, 302 or 303 the next
        // request is a GET.
        if (answer.status != 307 && answer.status != 308) is_post = false;
    }
}

}  // namespace

HttpResponse http_fetch(const HttpRequest& request) {
    std::vector<std::uint8_t> body;
    HttpResponse answer = http_fetch(
        request, [&](Piece piece) { body.insert(body.end(), piece.begin(), piece.end()); });
    // Also after a failure, so the answer then holds whatever part of the body arrived.
    answer.body = std::move(body);
    return answer;
}

HttpResponse http_fetch(const HttpRequest& request, const std::function<void(Piece)>& take) {
    Taker taker(take);
    return fetch(request, taker);
}

HttpResponse http_fetch_to_file(const HttpRequest& request, const std::string& path) {
    std::error_code absent;
    const std::uintmax_t size = std::filesystem::file_size(path, absent);
    HttpRequest rest = request;
    // If the file is complete already, with 500 of 500 bytes, the range starts past the end and
    // the server answers 416. The second round holds 0 and fetches everything; the old content is
    // cut only once a 2xx answer begins.
    for (rest.held = absent ? 0 : static_cast<std::int64_t>(size);; rest.held = 0) {
        File file(path, rest.held);
        HttpResponse answer = fetch(rest, file);
        // Otherwise nothing follows what the file holds, so nothing shows that it is of this
        // resource.
        if (answer.status != 416 || rest.held == 0) return answer;
    }
}

void http_distrust(const std::string& url) { HttpLines::distrust(url); }

// Exchanges that are already set up keep the former path; later ones read the new one.
void set_http_trusted_roots(const std::string& path) {
    const std::lock_guard guard(trusted_roots().lock);
    trusted_roots().path = path;
}

}  // namespace client
