// The remote console over real sockets.
#include <poll.h>

#include <fstream>
#include <set>
#include <thread>

#include "core/log/vlog.h"
#include "diag/console/console_server.h"
#include "diag/console/tcp_remote_server.h"
#include "engine/threads/thread.h"
#include "native/socket.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

// A developer's end of a connection.
class Peer {
public:
    Peer() : socket_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        auto there = native::Endpoint::ipv4(INADDR_LOOPBACK, TCPRemoteServer::listenerPort);
        connected = ::connect(socket_.descriptor(), there.get(), there.length) == 0;
    }

    void say(std::string_view text) const {
        EXPECT_EQ(::send(socket_.descriptor(), text.data(), text.size(), MSG_NOSIGNAL),
                  std::ssize(text));
    }

    // Takes what is there by now, or waits a moment for more. False when the other side hung up.
    bool listen() {
        char piece[65536];
        pollfd waited{socket_.descriptor(), POLLIN, 0};
        if (::poll(&waited, 1, 1) <= 0) return true;
        const ssize_t length = ::recv(socket_.descriptor(), piece, sizeof piece, 0);
        if (length > 0) heard.append(piece, length);
        return length > 0;
    }

    // Drops what came while it was still the newest.
    void forget() {
        do {
            heard.clear();
        } while (listen() && !heard.empty());
    }

    void hang_up(bool with_reset = false) {
        const linger at_once{with_reset, 0};
        ::setsockopt(socket_.descriptor(), SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once);
        socket_.close();
    }

    bool connected;
    std::string heard;

private:
    native::Socket socket_;
};

struct RemoteConsole : ClientTest {
    RemoteConsole() {
        TCPRemoteServer::listenerPort = 0;
        TCPRemoteServer::StartListener();
    }

    void wait(const std::function<bool()>& holds) {
        frames_until([&] {
            TCPRemoteServer::run_received();
            return holds();
        });
    }
    // Connected, and known as the newest: lines may be lost before that.
    void greet(Peer& peer) {
        ASSERT_TRUE(peer.connected);
        wait([&] {
            VLog::Log("welcome.");
            return peer.listen() && !peer.heard.empty();
        });
        VLog::Log("begin|");
        wait([&] { return peer.listen() && peer.heard.ends_with("begin|"); });
        peer.heard.clear();
    }
};

TEST_F(RemoteConsole, ListensToThisDeviceAlone) {
    char port[8];
    std::snprintf(port, sizeof port, ":%04X", TCPRemoteServer::listenerPort);
    std::set<std::string> addresses;  // one may be listed twice while other programs connect
    for (const char* const list : {"/proc/self/net/tcp", "/proc/self/net/tcp6"}) {
        std::ifstream file(list);
        for (std::string number, here, there, state, rest;
             file >> number >> here >> there >> state && std::getline(file, rest);) {
            if (here.ends_with(port) && state == "0A") addresses.insert(here);
        }
    }
    EXPECT_EQ(addresses, std::set{"0100007F" + std::string(port)});
}

TEST_F(RemoteConsole, RunsWhatIsTypedAndShowsTheLog) {
    scripts();
    Peer peer;
    greet(peer);
    peer.say("answer = 6 * 7 VLog.Log('It is ' .. answer .. '\xe4\xb8\xad.')");
    wait([&] { return peer.listen() && !peer.heard.empty(); });
    // Bytes that aren't ASCII come in as a mark each.
    EXPECT_EQ(peer.heard, "It is 42???.");

    peer.heard.clear();
    VLog::Log("\xe4\xb8\xad\xc3\xa9 ends|");
    wait([&] { return peer.listen() && peer.heard.ends_with("|"); });
    EXPECT_EQ(peer.heard, "?? ends|") << "and go out as one for each character";
}

TEST_F(RemoteConsole, SurvivesFailingScripts) {
    scripts();
    Peer peer;
    greet(peer);
    for (const auto& [text, fault] : {std::pair("nobody.there = 1", "attempt to index"),
                                      std::pair("this is no Lua", "'=' expected")}) {
        peer.say(text);
        wait([&] { return peer.listen() && peer.heard.find(fault) != peer.heard.npos; });
    }
    peer.say("VLog.Log('fine|')");
    wait([&] { return peer.listen() && peer.heard.ends_with("fine|"); });
}

TEST_F(RemoteConsole, ShowsTheLogToTheNewestPeerAndRunsTheTextsOfAll) {
    scripts();
    Peer older;
    greet(older);
    Peer newer;
    greet(newer);
    older.forget();
    older.say("VLog.Log('for the newer one|')");
    wait([&] { return newer.listen() && newer.heard.ends_with("|"); });
    EXPECT_EQ(newer.heard, "for the newer one|");
    EXPECT_TRUE(older.listen());
    EXPECT_THAT(older.heard, IsEmpty());

    // The older one's end changes nothing for the newer.
    for (const bool with_reset : {false, true}) {
        older.hang_up(with_reset);
        newer.heard.clear();
        for (int i = 0; i < 20; ++i) {
            VLog::Log("still here|");
            wait([&] { return newer.listen() && newer.heard.ends_with("|"); });
            newer.heard.clear();
        }
        older = Peer();
        greet(older);
        newer = Peer();
        greet(newer);
    }

    // The newest one's end leaves nobody, until another comes.
    older.forget();
    newer.hang_up(true);
    Peer last;
    greet(last);
    EXPECT_TRUE(older.listen());
    EXPECT_THAT(older.heard, IsEmpty());
}

TEST_F(RemoteConsole, HangsUpOnWhoNeverReads) {
    Peer deaf;
    greet(deaf);
    const std::string line(1 << 20, 'x');
    // More than the system's buffers hold too.
    for (std::size_t i = 0; i < 4 * ConsoleServer::kMostWaiting / line.size(); ++i) {
        TCPRemoteServer::SendBackMsg(line);
    }
    std::size_t arrived = 0;
    wait([&] {
        const bool open = deaf.listen();
        arrived += std::exchange(deaf.heard, {}).size();
        return !open;
    });
    EXPECT_LT(arrived, 4 * ConsoleServer::kMostWaiting);
    Peer next;
    greet(next);
}

TEST_F(RemoteConsole, KeepsTheLinesOfSeveralThreadsWhole) {
    constexpr int kThreads = 4, kLines = 2000;
    Peer peer;
    greet(peer);
    std::vector<std::unique_ptr<engine::Thread>> threads;
    for (int i = 0; i < kThreads; ++i) {
        threads.push_back(std::make_unique<engine::Thread>([i] {
            const std::string line = '<' + std::string(20 + i, char('a' + i)) + '>';
            for (int n = 0; n < kLines; ++n) VLog::Log(line);
        }));
    }
    std::size_t expected = 0;
    for (int i = 0; i < kThreads; ++i) expected += kLines * (22 + i);
    wait([&] { return peer.listen() && peer.heard.size() >= expected; });
    threads.clear();

    std::array<int, kThreads> lines{};
    for (std::string_view rest = peer.heard; !rest.empty();) {
        const std::size_t end = std::min(rest.find('>'), rest.size() - 1) + 1;
        const int thread = rest[1] - 'a';
        ASSERT_EQ(rest.substr(0, end), '<' + std::string(20 + thread, rest[1]) + '>');
        ++lines[thread];
        rest.remove_prefix(end);
    }
    EXPECT_THAT(lines, testing::Each(kLines));
}

using RemoteConsoleStart = ClientTest;

TEST_F(RemoteConsoleStart, IsSilentWithItsPortInUse) {
    const auto other = ConsoleServer::open(0);
    const auto hook = VLog::remote_echo.load();
    for (const int port : {other->port(), -2, 70000}) {
        TCPRemoteServer::Started = false;
        TCPRemoteServer::listenerPort = port;
        TCPRemoteServer::StartListener();
        TCPRemoteServer::run_received();
        EXPECT_EQ(VLog::remote_echo.load(), hook);
    }
    EXPECT_THAT(errors(), IsEmpty());
}

}  // namespace
}  // namespace client
