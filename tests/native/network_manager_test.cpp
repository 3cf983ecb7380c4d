/*
 * Runs the network manager through its handle functions against real servers on the loopback
 * interface. The fixture's callbacks turn each event into a line of text, and the tests call
 * Update until enough lines are there and compare them. Connections and listeners draw their ids
 * from one count that starts at 1 in each test, so the expected lines contain fixed numbers that
 * depend on the order of the calls.
 */
#include "native/network_manager.h"

#include <gmock/gmock.h>
#include <sys/resource.h>

#include <functional>
#include <string>
#include <thread>

#include "native/message_framing.h"
#include "tools/studio_service/game_server.h"

using Bytes = std::vector<std::uint8_t>;
using testing::ElementsAre;

namespace {

Bytes bytes(std::string_view text) { return Bytes(text.begin(), text.end()); }

// Gives the raw bytes of one message as the manager's own framing makes them, so that a test can
// split, join or cut them before sending.
Bytes framed(std::string_view text) {
    native::ByteQueue stream;
    native::append_message(stream, bytes(text));
    return {stream.bytes().begin(), stream.bytes().end()};
}

// A running manager that notes every callback as a line, and can do something inside it.
struct NetworkManager : testing::Test {
    // The callbacks are lambdas without captures and get no context argument, so what they write
    // to and call has to be static.
    inline static std::vector<std::string> events;
    inline static std::function<void()> inside;

    std::int32_t handle = 0;

    // The event is stored before `inside` runs, so events from an Update nested in it come behind
    // this one and the order of delivery stays visible.
    static void note(const std::string& event) {
        events.push_back(event);
        if (inside) inside();
    }

    NetworkManager() {
        // Both are shared by all tests of the process; an `inside` left from an earlier test would
        // refer to locals that are gone.
        events.clear();
        inside = nullptr;
        native::NetworkManager_Init(handle);
        native::NetworkManager_RegisterCallback(
            handle, [] { note("accept"); },
            [](std::uint32_t id, const std::uint8_t* bytes, std::int32_t length) {
                note(std::to_string(id) + " " + std::string(bytes, bytes + length));
            },
            [](std::uint32_t id) { note(std::to_string(id) + " lost"); },
            [](bool success, std::int32_t, std::uint32_t id, std::uint32_t address, std::uint16_t) {
                // The address is a number with its first part on top: 0x7F000001 >> 24 is 127.
                note(std::to_string(id) + (success ? " connected to " : " refused by ") +
                     std::to_string(address >> 24));
            });
        native::NetworkManager_Start(handle);
    }
    ~NetworkManager() override {
        native::NetworkManager_Stop(handle);
        // This setting takes no handle, so the 300 that one test sets would otherwise last into
        // the tests after it.
        native::NetworkManager_SetFrameDealCount(1000);
    }

    // Pumps until so many events are there; `pump` also takes them.
    void wait(std::size_t count) {
        // Gives up after 5000 rounds of about a millisecond or more, so a missing event fails the
        // comparison in the test instead of hanging it. One Update can bring more than `count`
        // events.
        for (int i = 0; i < 5000 && events.size() < count; ++i) {
            native::NetworkManager_Update(handle);
            if (events.size() < count) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    std::vector<std::string> pump(std::size_t count) {
        wait(count);
        // Leaves `events` empty for the next step; surplus events are returned as well, so an
        // exact comparison notices them.
        return std::exchange(events, {});
    }

    // The id is known at once, while success or failure comes later through the callback, during
    // an Update.
    std::int32_t start_connect(std::uint16_t port, std::uint64_t time_out = 0) {
        std::int32_t id = -1;
        EXPECT_TRUE(
            native::NetworkManager_ConnectAsynByDotted(handle, "127.0.0.1", port, id, time_out));
        return id;
    }

    // Uses up the event of the connect, so callers start with no events. The id is not returned;
    // callers derive it from the number of ids given out before.
    tools::GamePeer connect(tools::GameServer& server) {
        start_connect(server.port());
        tools::GamePeer peer = server.accept();
        pump(1);
        return peer;
    }

    bool send(std::uint32_t id, const Bytes& message) {
        return native::NetworkManager_Send(handle, id, message.data(),
                                           static_cast<std::int32_t>(message.size()));
    }

    std::string error() {
        std::int32_t length;
        const char* text = native::NetworkManager_GetErrorString(handle, length);
        return {text, static_cast<std::size_t>(length)};
    }

    std::string peer_name(std::uint32_t id) {
        std::int32_t length;
        const char* text = native::NetworkManager_GetPeerName(handle, id, length);
        return {text, static_cast<std::size_t>(length)};
    }
};

TEST_F(NetworkManager, ExchangesMessagesByEveryRoad) {
    tools::GameServer server;
    tools::GameServer server6(0, "::1");
    std::int32_t id = 0;
    EXPECT_TRUE(native::NetworkManager_Connect(handle, 0x7F000001, server.port(), id, 1000));
    EXPECT_EQ(id, 1);
    EXPECT_EQ(start_connect(server.port()), 2);
    EXPECT_TRUE(native::NetworkManager_ConnectAsynByWithDns(handle, "::1", server6.port(), id, 0));
    EXPECT_EQ(id, 3);
    // On the loopback the connection may be up already, but no Update has run since the connect,
    // so the manager still refuses to send.
    EXPECT_FALSE(send(2, bytes("too early")));
    // The blocking first connect reports by its return value and leaves no event. The other two
    // finish in either order, and an IPv6 peer is reported with a first part of 0.
    EXPECT_THAT(pump(2), testing::UnorderedElementsAre("2 connected to 127", "3 connected to 0"));

    // The first connection was up before the second was begun, so the accepted peers stand in the
    // order of their ids.
    tools::GamePeer peers[] = {server.accept(), server.accept(), server6.accept()};
    for (id = 1; id <= 3; ++id) {
        tools::GamePeer& peer = peers[id - 1];
        const Bytes longest(native::kMostMessageBytes, 'x');
        EXPECT_TRUE(send(id, bytes("ping")));
        EXPECT_TRUE(send(id, {}));
        EXPECT_TRUE(send(id, longest));
        EXPECT_FALSE(send(id, Bytes(longest.size() + 1)));
        // The peer has to read on a thread of its own while this one pumps: the longest message
        // need not fit into the socket buffers, and its rest would wait for a reader.
        std::thread answering([&] {
            for (const Bytes& message : {bytes("ping"), Bytes(), longest}) {
                EXPECT_EQ(peer.receive(), message);
            }
            peer.send(bytes("pong"));
            peer.send({});
        });
        const std::string from = std::to_string(id) + " ";
        // An empty message is an event too: its line is the id and the space with nothing behind
        // them.
        EXPECT_THAT(pump(2), ElementsAre(from + "pong", from));
        answering.join();
    }
    EXPECT_EQ(peer_name(1), "127.0.0.1:" + std::to_string(server.port()));
    EXPECT_EQ(peer_name(3), "[::1]:" + std::to_string(server6.port()));
    EXPECT_EQ(peer_name(4), "");

    native::NetworkManager_Disconnect(handle, 1);
    EXPECT_EQ(peers[0].receive(), std::nullopt);
    EXPECT_FALSE(send(1, bytes("late")));
}

TEST_F(NetworkManager, CutsMessagesOutOfAnyPieces) {
    tools::GameServer server;
    tools::GamePeer peer = connect(server);
    // With an Update after each byte, the manager has to keep an unfinished message from one call
    // to the next, even one whose length is still incomplete.
    for (const std::uint8_t byte : framed("piece by piece")) {
        peer.send_bytes({&byte, 1});
        native::NetworkManager_Update(handle);
    }
    EXPECT_THAT(pump(1), ElementsAre("1 piece by piece"));

    Bytes packet;
    for (int i = 0; i < 1000; ++i) {
        const Bytes message = framed(std::to_string(i));
        packet.insert(packet.end(), message.begin(), message.end());
    }
    peer.send_bytes(packet);
    // Limits how many messages one Update hands out: the 1000 that wait come as 300, 300, 300 and
    // 100, and those left over keep their order.
    native::NetworkManager_SetFrameDealCount(300);
    std::vector<std::string> received;
    for (const std::size_t most : {300, 300, 300, 100}) {
        native::NetworkManager_Update(handle);
        EXPECT_EQ(events.size(), most);
        for (std::string& event : std::exchange(events, {})) received.push_back(std::move(event));
    }
    ASSERT_EQ(received.size(), 1000u);
    for (int i = 0; i < 1000; ++i) EXPECT_EQ(received[i], "1 " + std::to_string(i));
}

TEST_F(NetworkManager, LosesAPeerThatBreaksOff) {
    struct Case {
        Bytes last_bytes;
        bool reset;
        const char* error;
    };
    // The cut message lacks only its last byte. The bytes {1, 0} end even sooner, within the
    // length itself, and four bytes of 255 are refused for the length they announce, with no
    // content behind them.
    const Bytes whole = framed("whole");
    const Bytes cut(whole.begin(), whole.end() - 1);
    const Case cases[] = {
        {{}, false, "The peer closed the connection"},
        {cut, false, "The peer closed the connection inside a message"},
        {{1, 0}, false, "The peer closed the connection inside a message"},
        {cut, true, "Connection reset by peer"},
        {{1, 0, 16, 0, 'x'}, false, "The peer announced a message beyond the limit"},
        {{255, 255, 255, 255}, false, "The peer announced a message beyond the limit"},
    };
    tools::GameServer server;
    std::uint32_t id = 0;
    for (const Case& broken : cases) {
        // Each round opens exactly one connection, so this count keeps step with the manager's
        // ids.
        ++id;
        {
            tools::GamePeer peer = connect(server);
            peer.send(bytes("before"));
            peer.send_bytes(broken.last_bytes);
            // A reset can discard bytes that the receiver has not read yet, so "before" has to
            // arrive first. It stays in `events` for the comparison below.
            wait(1);
            if (broken.reset) peer.reset();
        }
        const std::string which = std::to_string(id);
        EXPECT_THAT(pump(2), ElementsAre(which + " before", which + " lost"));
        EXPECT_EQ(error(), broken.error);
        EXPECT_FALSE(send(id, bytes("late")));
        // One more Update shows that a loss is reported once and not again.
        native::NetworkManager_Update(handle);
        EXPECT_THAT(events, ElementsAre());
    }
}

TEST_F(NetworkManager, KeepsWhatASlowReaderIsNotReadyFor) {
    tools::GameServer server;
    tools::GamePeer peer = connect(server);
    constexpr int kMessages = 300;
    // These 30 million bytes are sent before anybody reads, so the manager has to accept and keep
    // what the socket does not take. The fill byte wraps after 255, but neighbouring messages
    // still differ, which shows a wrong order.
    for (int i = 0; i < kMessages; ++i) {
        EXPECT_TRUE(send(1, Bytes(100'000, static_cast<std::uint8_t>(i))));
    }
    std::atomic<bool> done = false;
    std::thread reader([&] {
        for (int i = 0; i < kMessages; ++i) {
            EXPECT_EQ(peer.receive(), Bytes(100'000, static_cast<std::uint8_t>(i))) << i;
        }
        done = true;
    });
    while (!done) native::NetworkManager_Update(handle);
    reader.join();
}

TEST_F(NetworkManager, SendsAllBeforeItHangsUp) {
    tools::GameServer server;
    for (const bool at_the_end : {false, true}) {
        tools::GamePeer peer = connect(server);
        // The manager never takes this message. Closing a socket with unread input makes TCP send
        // a reset, which can destroy data still on its way to the peer, so hanging up has to avoid
        // that.
        peer.send(bytes("unread"));
        constexpr std::uint8_t kMessages = 20;
        const auto id = static_cast<std::uint32_t>(at_the_end ? 2 : 1);
        for (std::uint8_t i = 0; i < kMessages; ++i) {
            EXPECT_TRUE(send(id, Bytes(native::kMostMessageBytes, i)));
        }
        std::thread reader([&] {
            for (std::uint8_t i = 0; i < kMessages; ++i) {
                EXPECT_EQ(peer.receive(), Bytes(native::kMostMessageBytes, i));
            }
            EXPECT_EQ(peer.receive(), std::nullopt);
        });
        // No Update follows, so the rest of the messages has to get out through these calls alone.
        // The reader then expects the end of the stream, not an error.
        at_the_end ? native::finish_connections() : native::NetworkManager_Disconnect(handle, 1);
        reader.join();
    }
}

TEST_F(NetworkManager, SendsAllBeforeTheProcessMayEnd) {
    tools::GameServer server;
    tools::GamePeer peer = connect(server);
    constexpr int kMessages = 20;
    const Bytes message(native::kMostMessageBytes, 7);
    for (int i = 0; i < kMessages; ++i) EXPECT_TRUE(send(1, message));
    std::atomic<bool> done = false;
    // Only the messages are checked here, not the end of the stream: finish_sending is about
    // emptying what waits to be sent.
    std::thread reader([&] {
        for (int i = 0; i < kMessages; ++i) EXPECT_EQ(peer.receive(), message);
        done = true;
    });
    while (!done) native::finish_sending();  // it has a limit, and this machine may be busy
    reader.join();
}

TEST_F(NetworkManager, TellsWhatBecameOfAConnect) {
    // A server that lives for one statement finds a free port, which is closed again when it is
    // destroyed.
    std::uint16_t closed_port;
    { closed_port = tools::GameServer().port(); }
    start_connect(closed_port);
    EXPECT_THAT(pump(1), ElementsAre("1 refused by 127"));
    EXPECT_EQ(error(), "Connection refused");

    // A server that is busy with one client and lets one more wait answers nobody else.
    tools::GameServer busy(0, "127.0.0.1", 0);
    connect(busy);
    start_connect(busy.port());
    pump(1);
    start_connect(busy.port(), 30);
    // It is the fourth connect of this test: 1 was refused, 2 was accepted and 3 holds the only
    // waiting place.
    EXPECT_THAT(pump(1), ElementsAre("4 refused by 127"));
    EXPECT_EQ(error(), "Connection timed out");
    std::int32_t id = -1;
    // The blocking form meets the same limit, but tells it by its return value instead of an
    // event.
    EXPECT_FALSE(native::NetworkManager_Connect(handle, 0x7F000001, busy.port(), id, 30));
    EXPECT_EQ(error(), "Connection timed out");

    // These are refused at once, without an event: this function takes neither names nor IPv6
    // addresses nor a fifth part.
    for (const char* address : {"", "localhost", "::1", "127.0.0.1.1"}) {
        EXPECT_FALSE(
            native::NetworkManager_ConnectAsynByDotted(handle, address, closed_port, id, 0));
    }
    EXPECT_FALSE(
        native::NetworkManager_ConnectAsynByWithDns(handle, "127.0.0.1", closed_port, id, 0));

    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    // With a soft limit of 0 no new socket can be opened, while open ones go on working. The hard
    // limit stays as it was, so the soft one can be raised again afterwards.
    const rlimit none{0, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    EXPECT_FALSE(
        native::NetworkManager_ConnectAsynByDotted(handle, "127.0.0.1", busy.port(), id, 0));
    setrlimit(RLIMIT_NOFILE, &files);
    EXPECT_EQ(error(), "Too many open files");

    // The fixture's destructor stops the manager a second time, so Stop has to bear being
    // repeated.
    native::NetworkManager_Stop(handle);
    EXPECT_FALSE(
        native::NetworkManager_ConnectAsynByDotted(handle, "127.0.0.1", busy.port(), id, 0));
    EXPECT_EQ(id, -1);
}

TEST_F(NetworkManager, ListensToo) {
    std::uint16_t port;
    { port = tools::GameServer().port(); }
    std::int32_t id = -1;
    ASSERT_TRUE(native::NetworkManager_Listen(handle, port, 5, id, ""));
    EXPECT_EQ(id, 1);
    start_connect(port);
    EXPECT_THAT(pump(2), testing::UnorderedElementsAre("accept", "2 connected to 127"));
    EXPECT_TRUE(send(2, bytes("hello")));
    // The manager talks to itself here: 1 is the listener, 2 the outgoing side and 3 the accepted
    // side, so what is sent on 2 arrives from 3. The accept callback carries no id; it first shows
    // with a message.
    EXPECT_THAT(pump(1), ElementsAre("3 hello"));
    EXPECT_FALSE(native::NetworkManager_Listen(handle, port, 5, id, "")) << "the port is taken";
}

TEST_F(NetworkManager, LetsCallbacksDoAnything) {
    tools::GameServer server;
    const auto connected_with_three = [&] {
        tools::GamePeer peer = connect(server);
        for (const char* text : {"a", "b", "c"}) peer.send(bytes(text));
        return peer;
    };
    {
        const tools::GamePeer peer = connected_with_three();
        // Messages "b" and "c" may have been received already when "a" is handed out, but must not
        // be delivered once the callback has disconnected.
        inside = [&] { native::NetworkManager_Disconnect(handle, 1); };
        EXPECT_THAT(pump(1), ElementsAre("1 a"));
        native::NetworkManager_Update(handle);
        EXPECT_THAT(events, ElementsAre());
    }
    inside = nullptr;
    {
        const tools::GamePeer peer = connected_with_three();
        // Each callback starts another Update inside the running one; no message may come twice,
        // get lost or overtake another.
        inside = [&] { native::NetworkManager_Update(handle); };
        EXPECT_THAT(pump(3), ElementsAre("2 a", "2 b", "2 c"));
    }
    inside = nullptr;
    // Takes the loss of connection 2, whose peer was closed at the end of the block. Connection 1
    // left no such event, as the manager itself had ended it.
    pump(1);
    {
        const tools::GamePeer peer = connected_with_three();
        const tools::GamePeer other = connected_with_three();
        inside = [&] {
            inside = nullptr;
            native::NetworkManager_Stop(handle);
            native::NetworkManager_Init(handle);
            native::NetworkManager_Start(handle);
            // Ids 3 and 4 belong to the two connections above. The count goes on although the
            // manager was started anew, so an old id does not match the new connection.
            EXPECT_EQ(start_connect(server.port()), 5);
        };
        // Either old connection may deliver first, so only the text " a" is asked for. Everything
        // else that waited on both has to vanish with the Stop.
        EXPECT_THAT(pump(2), ElementsAre(testing::HasSubstr(" a"), "5 connected to 127"));
    }
}

}  // namespace
