/*
 * Speaks just enough FTP to take uploads and keep them in memory. One thread accepts control
 * connections in turn; `serve` reads the commands of each and sends back what `answer` returns. A
 * file comes over a second connection, to a port that "EPSV" opened before. Only `files_` is
 * shared with callers, under `lock_`.
 */
#include "tools/studio_service/ftp_service.h"

#include <algorithm>

namespace service {
namespace {

native::Socket listening_socket() {
    native::Socket socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0));
    // Port 0 lets the system pick a free one, which `port_of` asks for later.
    auto here = native::Endpoint::ipv4(INADDR_LOOPBACK, 0);
    ::bind(socket.descriptor(), here.get(), here.length);
    ::listen(socket.descriptor(), 1);
    return socket;
}

native::Socket accepted(const native::Socket& listener) {
    return native::Socket(::accept4(listener.descriptor(), nullptr, nullptr, SOCK_CLOEXEC));
}

std::string port_of(const native::Socket& socket) {
    native::Endpoint here;
    ::getsockname(socket.descriptor(), here.get(), &here.length);
    return std::to_string(here.port());
}

// Up to the line's end, or to that of the connection.
std::string read_until(int socket, char end) {
    std::string text;
    // Byte by byte, so that nothing behind the line's end is taken from the socket.
    for (char c; ::recv(socket, &c, 1, 0) == 1 && c != end;) text += c;
    return text;
}

std::string read_all(int socket) {
    std::string content;
    char piece[65536];
    // The client marks the end of a file by closing the data connection, where `recv` gives 0.
    for (ssize_t length; (length = ::recv(socket, piece, sizeof piece, 0)) > 0;) {
        content.append(piece, length);
    }
    return content;
}

// Without MSG_NOSIGNAL, writing to a client that is gone could end the process by SIGPIPE.
void tell(int socket, const std::string& line) {
    ::send(socket, (line + "\r\n").data(), line.size() + 2, MSG_NOSIGNAL);
}

}  // namespace

FtpService::FtpService() : listener_(listening_socket()) {
    thread_ = std::thread([this] {
        while (const native::Socket control = accepted(listener_)) serve(control.descriptor());
    });
}

// The shutdown makes a waiting `accept4` fail, which ends the loop. A client still being served
// holds up the join until `serve` returns.
FtpService::~FtpService() {
    ::shutdown(listener_.descriptor(), SHUT_RDWR);
    thread_.join();
}

std::string FtpService::url(std::string_view path) const {
    return "ftp://127.0.0.1:" + port_of(listener_) + std::string(path);
}

std::map<std::string, std::string> FtpService::files() const {
    const std::lock_guard guard(lock_);
    return files_;
}

void FtpService::serve(int control) {
    folder_.clear();
    binary_ = false;
    tell(control, "220 ready");
    for (;;) {
        std::string line = read_until(control, '\n');
        if (line.empty()) return;
        line.pop_back();  // the "\r"
        // "STOR a.zip" splits at 4 into "STOR" and "a.zip". For "PWD" there is no space, so both
        // bounds fall back to the length and the value is empty.
        const std::size_t end = std::min(line.find(' '), line.size());
        const std::string value = line.substr(std::min(end + 1, line.size()));
        tell(control, answer(line.substr(0, end), value, control));
    }
}

std::string FtpService::answer(std::string_view command, std::string_view value, int control) {
    if (command == "USER") return "230 welcome";
    if (command == "PWD") return "257 \"/\"";
    if (command == "QUIT") return "221 bye";
    if (command == "CWD") {
        // Folders add up: "reports" and then "STOR phone.zip" store "reports/phone.zip".
        folder_.append(value).append("/");
        return "250 done";
    }
    if (command == "TYPE") {
        binary_ = value == "I";
        return "200 done";
    }
    if (command == "EPSV") {
        data_listener_ = listening_socket();
        return "229 here (|||" + port_of(data_listener_) + "|)";
    }
    if (command != "STOR" || !binary_ || !data_listener_) return "502 no";
    // Goes out before the data is read, as a client may wait for it before it sends.
    tell(control, "150 go on");
    const native::Socket data = accepted(data_listener_);
    // Each file needs an "EPSV" of its own.
    data_listener_ = {};
    std::string content = read_all(data.descriptor());
    // Locked only once the content is there, so `files` needn't wait for a transfer. The file is
    // in the map before the client reads "226".
    const std::lock_guard guard(lock_);
    files_[folder_ + std::string(value)] = std::move(content);
    return "226 stored";
}

}  // namespace service
