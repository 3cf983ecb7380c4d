/*
 * Runs non-blocking TCP connections from a pump that polls them, with managers found by an integer
 * handle. Each pump goes over a copy of the connection list, moves each connection that isn't
 * closed on from its present state, and calls back. Open ones are flushed first; then whole
 * messages are handed out, and the socket is read when none is left. Sending threads share the
 * table and the outgoing queues with the pump under a mutex, while the incoming queues belong to
 * the pump alone. Callbacks run without that mutex, so they may send, connect and close.
 */
#include "native/network_manager.h"

#include <netinet/tcp.h>
#include <poll.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <system_error>
#include <thread>
#include <vector>

#include "native/farewell.h"
#include "native/message_framing.h"
#include "native/name_lookup.h"
#include "native/socket.h"

namespace native {
namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

constexpr milliseconds kLongestFinish(2000);

// Shared by all managers. An update reads it once at its start, so a change made in a callback
// counts from the next pump.
std::atomic<int> frame_deal_count = 1000;

// An entry of a manager's table. It is held by shared pointers, so that it outlives its removal
// from the table while the pump or a caller still works on it.
struct Connection {
    enum State { kListening, kLookingUp, kConnecting, kOpen };

    std::uint32_t id = 0;
    State state = kOpen;
    Endpoint peer;
    Socket socket;  // none while its name is looked up, nor once the connection is closed
    std::optional<NameLookup> lookup;
    ByteQueue incoming;
    ByteQueue outgoing;
    // EINPROGRESS means that the outcome is open. Any other value is what the connect call gave at
    // once, with 0 for success.
    int connect_error = EINPROGRESS;
    Clock::time_point connect_deadline;

    // While the name is looked up there is no socket yet, so a missing socket alone doesn't mean
    // closed.
    bool closed() const { return !socket && !lookup; }
};
using ConnectionPtr = std::shared_ptr<Connection>;

// The cap of a day, which 0 gets too, keeps a huge time-out from overflowing the sum, and its
// 86,400,000 ms still fit the int that poll takes. A time-out of 5000 ends five seconds from now.
Clock::time_point deadline_after(std::uint64_t time_out) {
    constexpr std::uint64_t kDay = 24 * 60 * 60 * 1000;
    return Clock::now() + milliseconds(time_out == 0 ? kDay : std::min(time_out, kDay));
}

// What became of a started connect after waiting for it: 0 once connected, EINPROGRESS before.
int connect_outcome(const Connection& connection, milliseconds wait) {
    if (connection.connect_error != EINPROGRESS) return connection.connect_error;
    pollfd ready{connection.socket.descriptor(), POLLOUT, 0};
    // With a wait of 0 this only looks. Nothing ready and an interrupted poll are treated alike:
    // the deadline decides whether the caller is to ask again.
    if (poll(&ready, 1, static_cast<int>(wait.count())) <= 0) {
        return Clock::now() < connection.connect_deadline ? EINPROGRESS : ETIMEDOUT;
    }
    // The socket is ready both after success and after failure; SO_ERROR tells which it was.
    int error = 0;
    socklen_t length = sizeof error;
    getsockopt(ready.fd, SOL_SOCKET, SO_ERROR, &error, &length);
    return error;
}

// When listen, connect or connect_later answers false, the reason is in error_. A false from send
// leaves error_ alone, which the mutex doesn't guard and other threads therefore mustn't touch.
class NetworkManager {
public:
    void register_callbacks(AcceptCallback accept, ReceiveCallback receive,
                            DisconnectCallback disconnect, ConnectCallback connect) {
        on_accept_ = accept;
        on_receive_ = receive;
        on_disconnect_ = disconnect;
        on_connect_ = connect;
    }

    void start() { running_ = true; }

    void stop() {
        running_ = false;
        // Goes over a copy, because close takes the mutex itself and erases from the table.
        for (const ConnectionPtr& connection : all()) close(*connection);
    }

    void update(std::int32_t handle) {
        // Connections that a callback adds aren't in this copy and wait for the next pump.
        std::vector<ConnectionPtr> connections = all();
        // The modulo below needs at least one. With three connections, successive pumps begin at
        // 0, 1, 2 and then 0 again.
        if (connections.empty()) return;
        // Each time another one is the first, so that a busy one can't keep the others waiting.
        std::rotate(connections.begin(), connections.begin() + turn_++ % connections.size(),
                    connections.end());
        // The connections use up one number between them: if the first takes 400 of 1000, 600 are
        // left for the others. At 0 the rest are still flushed, but not read.
        int messages_left = frame_deal_count;
        for (const ConnectionPtr& connection : connections) {
            if (connection->closed()) continue;  // by a callback
            // One state is handled in each pump: a connection that becomes open here is first read
            // in the next one.
            switch (connection->state) {
                case Connection::kListening:
                    accept_from(*connection);
                    break;
                case Connection::kLookingUp:
                    finish_lookup(*connection, handle);
                    break;
                case Connection::kConnecting:
                    finish_connect(*connection, handle);
                    break;
                case Connection::kOpen:
                    exchange(*connection, messages_left);
                    break;
            }
        }
    }

    bool listen(const std::optional<Endpoint>& endpoint, int backlog, std::int32_t& id) {
        auto connection = std::make_shared<Connection>();
        connection->state = Connection::kListening;
        connection->socket = open_socket(endpoint);
        if (!connection->socket) return false;
        const int socket = connection->socket.descriptor();
        const int on = 1;
        // Has to come before bind. It lets a server take its port again while old connections on
        // it are still in TIME_WAIT.
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        if (bind(socket, endpoint->get(), endpoint->length) != 0 ||
            ::listen(socket, backlog) != 0) {
            return fail(errno);
        }
        // Only a socket that already listens enters the table, so a failure above has nothing to
        // take back.
        id = add(std::move(connection));
        return true;
    }

    // Brings the connect to its end before the connection enters the table. The pump thus never
    // sees it unfinished, and no connect callback comes for it.
    bool connect(const std::optional<Endpoint>& endpoint, std::uint64_t time_out,
                 std::int32_t& id) {
        ConnectionPtr connection = start_connect(endpoint, time_out);
        if (!connection) return false;
        int outcome;
        do {
            // Worked out anew in each round, as poll may return early. Rounding up turns 0.4 ms
            // into 1, which spares a spin on waits of 0; the lower bound matters because poll
            // takes a negative wait for an endless one.
            const auto left = connection->connect_deadline - Clock::now();
            outcome = connect_outcome(
                *connection, std::max(std::chrono::ceil<milliseconds>(left), milliseconds(0)));
        } while (outcome == EINPROGRESS);
        if (outcome != 0) return fail(outcome);
        connection->state = Connection::kOpen;
        id = add(std::move(connection));
        return true;
    }

    bool connect_later(const std::optional<Endpoint>& endpoint, std::uint64_t time_out,
                       std::int32_t& id) {
        ConnectionPtr connection = start_connect(endpoint, time_out);
        if (!connection) return false;
        // Enters the table still connecting, even if the system has refused it already. Only
        // update reports outcomes, so the caller has the id before the callback names it.
        id = add(std::move(connection));
        return true;
    }

    bool connect_later(const char* name, std::uint16_t port, std::uint64_t time_out,
                       std::int32_t& id) try {
        // open_socket tests this too, but only after the name is found, which is too late to
        // answer false here.
        if (!running_) return fail(kStopped);
        auto connection = std::make_shared<Connection>();
        connection->state = Connection::kLookingUp;
        // One deadline covers the look-up and the connect: of 5000 ms, a name that takes three
        // seconds leaves two for connecting.
        connection->connect_deadline = deadline_after(time_out);
        // This may throw for want of a thread; nothing is in the table yet, so the handler only
        // has to keep the error.
        connection->lookup.emplace(name, port);
        id = add(std::move(connection));
        return true;
    } catch (const std::system_error& error) {
        return fail(error.code().value());
    }

    bool send(std::uint32_t id, std::span<const std::uint8_t> message) {
        // Held until the flush is over, so that messages from several threads don't mix and the
        // socket isn't closed in between.
        const std::lock_guard lock(mutex_);
        const auto found = connections_.find(id);
        if (found == connections_.end() || found->second->state != Connection::kOpen) return false;
        append_message(found->second->outgoing, message);
        // A failed flush answers false but leaves the connection in the table; the pump ends it
        // when reading fails.
        return flush(found->second->socket, found->second->outgoing);
    }

    // Hands on what the peers are ready for. True while something hasn't arrived yet.
    bool is_sending() {
        const std::lock_guard lock(mutex_);
        bool is_sending = false;
        for (const auto& [id, connection] : connections_) {
            if (connection->state != Connection::kOpen) continue;
            const Socket& socket = connection->socket;
            // A connection that can't be flushed doesn't count, or the caller would wait for bytes
            // that won't arrive.
            if (!flush(socket, connection->outgoing)) continue;
            // An empty queue isn't enough, since bytes already given to the system may still be on
            // their way. The loop doesn't stop at the first hit, so each open connection gets its
            // flush.
            is_sending |= !connection->outgoing.empty() || unconfirmed(socket) > 0;
        }
        return is_sending;
    }

    void disconnect(std::uint32_t id) {
        // An id that is unknown or already closed is passed over. The pointer held here keeps the
        // connection alive while close erases it.
        if (const ConnectionPtr connection = find(id)) close(*connection);
    }

    const std::string& peer_name(std::uint32_t id) {
        const ConnectionPtr connection = find(id);
        // Kept in a member because the caller gets a pointer into the text. An unknown id gives an
        // empty one.
        return peer_name_ = connection ? connection->peer.text() : "";
    }

    const std::string& error() const { return error_; }

private:
    ConnectionPtr find(std::uint32_t id) {
        const std::lock_guard lock(mutex_);
        const auto found = connections_.find(id);
        return found == connections_.end() ? nullptr : found->second;
    }

    std::vector<ConnectionPtr> all() {
        const std::lock_guard lock(mutex_);
        std::vector<ConnectionPtr> connections;
        for (const auto& [id, connection] : connections_) connections.push_back(connection);
        return connections;
    }

    std::int32_t add(ConnectionPtr connection) {
        const std::lock_guard lock(mutex_);
        // Ids count up from 1, for accepted and started connections alike, and a stop doesn't set
        // them back.
        connection->id = ++last_id_;
        connections_.emplace(last_id_, std::move(connection));
        return static_cast<std::int32_t>(last_id_);
    }

    // The caller must hold a pointer of its own, since the table's may be the last other one, and
    // mustn't hold the mutex, which isn't recursive.
    void close(Connection& connection) {
        const std::lock_guard lock(mutex_);
        connection.lookup.reset();
        // The socket and the bytes still waiting are handed over together. The exchange leaves an
        // empty socket behind, by which the pump notices that a callback has closed the
        // connection.
        if (connection.state == Connection::kOpen) {
            say_farewell(std::exchange(connection.socket, {}),
                         std::exchange(connection.outgoing, {}));
        }
        connection.socket.close();
        // Only the table forgets it here. The id stays in the object, for the callbacks that
        // follow a close.
        connections_.erase(connection.id);
    }

    bool fail(std::string error) {
        error_ = std::move(error);
        return false;
    }
    bool fail(int error) { return fail(std::generic_category().message(error)); }

    // None after a failure.
    Socket open_socket(const std::optional<Endpoint>& endpoint) {
        Socket opened;
        if (!endpoint) {
            fail(EADDRNOTAVAIL);
        } else if (!running_) {
            fail(kStopped);
        } else {
            // Non-blocking, so that connect, accept and recv don't hold up the pump;
            // close-on-exec, so that started programs don't inherit the socket.
            constexpr int kType = SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC;
            opened = Socket(socket(endpoint->address.ss_family, kType, 0));
            if (!opened) fail(errno);
        }
        return opened;
    }

    // None when there is no socket for it.
    ConnectionPtr start_connect(const std::optional<Endpoint>& endpoint, std::uint64_t time_out) {
        auto connection = std::make_shared<Connection>();
        connection->connect_deadline = deadline_after(time_out);
        return start_connect(*connection, endpoint) ? connection : nullptr;
    }

    // A refusal is kept for the pump, since it may come at once or later as the system pleases.
    bool start_connect(Connection& connection, const std::optional<Endpoint>& endpoint) {
        connection.socket = open_socket(endpoint);
        if (!connection.socket) return false;
        connection.state = Connection::kConnecting;
        connection.peer = *endpoint;
        const int socket = connection.socket.descriptor();
        const int on = 1;
        // Sends small messages at once, instead of holding them back until earlier ones are
        // confirmed.
        setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        const bool connected = ::connect(socket, endpoint->get(), endpoint->length) == 0;
        // A non-blocking connect usually gives EINPROGRESS, which leaves the outcome to a later
        // poll. Success or any other error is settled here and now.
        connection.connect_error = connected ? 0 : errno;
        return true;
    }

    void finish_lookup(Connection& connection, std::int32_t handle) {
        const NameLookup::Answer* const answer = connection.lookup->answer();
        // An answer that is there counts even after the deadline; only a missing one becomes a
        // time-out.
        if (!answer && Clock::now() < connection.connect_deadline) return;
        if (!answer) {
            fail(ETIMEDOUT);
        } else if (!answer->endpoint) {
            // Copies the text, which belongs to the look-up and may go with it in close.
            fail(answer->error);
        } else if (start_connect(connection, answer->endpoint)) {
            // The answer lies inside the look-up, so this waits until the endpoint has been used.
            // The deadline stays as it was, and a later pump reports the outcome.
            connection.lookup.reset();
            return;
        }
        // Only failures get here, among them a found address for which there was no socket.
        close(connection);
        on_connect_(false, handle, connection.id, 0, 0);
    }

    void finish_connect(Connection& connection, std::int32_t handle) {
        const int outcome = connect_outcome(connection, milliseconds(0));
        if (outcome == EINPROGRESS) return;
        if (outcome == 0) {
            // From here on send accepts messages for it. The lock ends with this block, because
            // the callback below may send and would otherwise wait for itself.
            const std::lock_guard lock(mutex_);
            connection.state = Connection::kOpen;
        } else {
            fail(outcome);
            close(connection);
        }
        // Close leaves the peer in place, so a failure is reported with its address and port too.
        on_connect_(outcome == 0, handle, connection.id, connection.peer.ipv4_address(),
                    connection.peer.port());
    }

    void accept_from(Connection& listener) {
        // Takes all the connections that wait. The socket is tested each time because the callback
        // may have closed the listener.
        while (listener.socket) {
            auto connection = std::make_shared<Connection>();
            connection->socket =
                Socket(accept4(listener.socket.descriptor(), connection->peer.get(),
                               &connection->peer.length, SOCK_NONBLOCK | SOCK_CLOEXEC));
            // Either none waits any more or accepting failed; the next pump tries again in both
            // cases.
            if (!connection->socket) return;
            // Its state is open by default, so it can be sent to at once and is read from the next
            // pump on.
            add(std::move(connection));
            on_accept_();
        }
    }

    void exchange(Connection& connection, int& messages_left) {
        {
            // Released before the messages are handed out, as the receive callback may send.
            const std::lock_guard lock(mutex_);
            // A broken connection shows when it is read.
            flush(connection.socket, connection.outgoing);
        }
        // What an earlier pump left over comes before new bytes. If one read brings three messages
        // and the limit is 1, a lone connection hands them out over three pumps.
        while (messages_left > 0) {
            if (const auto message = take_message(connection.incoming)) {
                --messages_left;
                on_receive_(connection.id, message->data(),
                            static_cast<std::int32_t>(message->size()));
                if (!connection.socket) return;  // closed by the callback
                continue;
            }
            // Tested only when no message could be taken, so those ahead of the overlong one have
            // been handed out.
            if (is_broken(connection.incoming)) {
                return lose(connection, "The peer announced a message beyond the limit");
            }
            const std::span<std::uint8_t> room = connection.incoming.room(kLeastRead);
            const ssize_t length =
                recv(connection.socket.descriptor(), room.data(), room.size(), 0);
            if (length > 0) {
                connection.incoming.added(static_cast<std::size_t>(length));
            } else if (length == 0) {
                // Whole messages have been taken by now, so any bytes left are the beginning of
                // one that was cut off.
                return lose(connection, connection.incoming.empty()
                                            ? "The peer closed the connection"
                                            : "The peer closed the connection inside a message");
            } else {
                // Having nothing to read for now isn't a failure; the connection just waits for
                // the next pump.
                if (!would_wait(errno)) lose(connection, std::generic_category().message(errno));
                return;
            }
        }
    }

    void lose(Connection& connection, std::string reason) {
        // The error is set and the connection closed before the callback, which can therefore read
        // the reason and finds the id gone.
        fail(std::move(reason));
        close(connection);
        on_disconnect_(connection.id);
    }

    static constexpr std::size_t kLeastRead = 32 * 1024;
    static constexpr const char* kStopped = "The network manager is stopped";

    // These do nothing, so the pump can call them before any are registered.
    AcceptCallback on_accept_ = [] {};
    ReceiveCallback on_receive_ = [](auto...) {};
    DisconnectCallback on_disconnect_ = [](auto...) {};
    ConnectCallback on_connect_ = [](auto...) {};
    bool running_ = false;
    std::size_t turn_ = 0;
    std::string peer_name_;
    std::string error_;

    // Guards what `send` touches on any thread: the connections, and the state, the socket's
    // closing and the outgoing bytes of each.
    std::mutex mutex_;
    std::map<std::uint32_t, ConnectionPtr> connections_;
    std::uint32_t last_id_ = 0;
};

// Managers are never destroyed, since any thread may still send.
struct Managers {
    std::mutex mutex;
    // A map's elements stay where they are when others are added, so a reference to a manager
    // holds after the lock is released.
    std::map<std::int32_t, NetworkManager> by_handle;

    static Managers& get() {
        static auto* const managers = new Managers;
        return *managers;
    }
};

NetworkManager& manager(std::int32_t handle) {
    Managers& managers = Managers::get();
    const std::lock_guard lock(managers.mutex);
    // A handle not seen before gets a new manager, which is stopped.
    return managers.by_handle[handle];
}

const char* returned(const std::string& text, std::int32_t& length) {
    length = static_cast<std::int32_t>(text.size());
    return text.c_str();
}

}  // namespace

std::int32_t NetworkManager_Init(std::int32_t& handle) {
    static std::atomic<std::int32_t> last_handle = 0;
    if (handle == 0) handle = ++last_handle;
    // A manager used again loses its connections here, but keeps its callbacks and goes on
    // counting its ids.
    manager(handle).stop();
    return handle;
}

void NetworkManager_RegisterCallback(std::int32_t& handle, AcceptCallback accept,
                                     ReceiveCallback receive, DisconnectCallback disconnect,
                                     ConnectCallback connect) {
    manager(handle).register_callbacks(accept, receive, disconnect, connect);
}

void NetworkManager_Start(std::int32_t& handle) { manager(handle).start(); }

void NetworkManager_Update(std::int32_t& handle) { manager(handle).update(handle); }

void NetworkManager_Stop(std::int32_t& handle) { manager(handle).stop(); }

bool NetworkManager_Listen(std::int32_t handle, std::uint16_t port, std::int32_t backlog,
                           std::int32_t& id, const char* bind_address) {
    const char* const address = bind_address[0] ? bind_address : "0.0.0.0";
    return manager(handle).listen(Endpoint::parse(AF_UNSPEC, address, port), backlog, id);
}

bool NetworkManager_Connect(std::int32_t& handle, std::uint32_t address, std::uint16_t port,
                            std::int32_t& id, std::uint64_t time_out) {
    return manager(handle).connect(Endpoint::ipv4(address, port), time_out, id);
}

bool NetworkManager_ConnectAsynByDotted(std::int32_t& handle, const char* address,
                                        std::uint16_t port, std::int32_t& id,
                                        std::uint64_t time_out) {
    return manager(handle).connect_later(Endpoint::parse(AF_INET, address, port), time_out, id);
}

bool NetworkManager_ConnectAsynByWithDns(std::int32_t& handle, const char* ipv6_address,
                                         std::uint16_t port, std::int32_t& id,
                                         std::uint64_t time_out) {
    return manager(handle).connect_later(Endpoint::parse(AF_INET6, ipv6_address, port), time_out,
                                         id);
}

bool NetworkManager_ConnectAsynByWithDnsOld(std::int32_t& handle, const char* ipv6_address,
                                            std::uint16_t port, std::int32_t& id,
                                            std::uint64_t time_out) {
    return NetworkManager_ConnectAsynByWithDns(handle, ipv6_address, port, id, time_out);
}

bool NetworkManager_ConnectAsynByName(std::int32_t& handle, const char* name, std::uint16_t port,
                                      std::int32_t& id, std::uint64_t time_out) {
    return manager(handle).connect_later(name, port, time_out, id);
}

bool NetworkManager_Send(std::int32_t& handle, std::uint32_t id, const std::uint8_t* bytes,
                         std::int32_t length) {
    // The same limit that breaks an incoming stream: 1048576 bytes pass, 1048577 don't.
    if (length < 0 || static_cast<std::uint32_t>(length) > kMostMessageBytes) return false;
    return manager(handle).send(id, {bytes, static_cast<std::size_t>(length)});
}

void NetworkManager_Disconnect(std::int32_t& handle, std::uint32_t id) {
    manager(handle).disconnect(id);
}

const char* NetworkManager_GetPeerName(std::int32_t handle, std::uint32_t id,
                                       std::int32_t& length) {
    return returned(manager(handle).peer_name(id), length);
}

// With 0, exchange would never read, and neither messages nor closed peers would be noticed.
void NetworkManager_SetFrameDealCount(std::int32_t count) { frame_deal_count = std::max(count, 1); }

const char* NetworkManager_GetErrorString(std::int32_t& handle, std::int32_t& length) {
    return returned(manager(handle).error(), length);
}

void finish_sending() {
    const Clock::time_point end = Clock::now() + kLongestFinish;
    const auto is_sending = [] {
        Managers& managers = Managers::get();
        const std::lock_guard lock(managers.mutex);
        bool one_is = false;
        // Asks each manager even after one has said yes, because the question also flushes its
        // queues.
        for (auto& [handle, manager] : managers.by_handle) one_is |= manager.is_sending();
        return one_is;
    };
    while (is_sending() && Clock::now() < end) std::this_thread::sleep_for(milliseconds(10));
    // The farewells get only what is left of the time: about 500 ms if the queues took 1.5
    // seconds.
    finish_farewells(std::chrono::ceil<milliseconds>(end - Clock::now()));
}

void finish_connections() {
    Managers& managers = Managers::get();
    {
        const std::lock_guard lock(managers.mutex);
        for (auto& [handle, manager] : managers.by_handle) manager.stop();
    }
    // Stopping has passed the open connections' waiting bytes to the farewells, which get the full
    // time here. The lock is released first, so that calls on other threads aren't held up.
    finish_farewells(kLongestFinish);
}

}  // namespace native
