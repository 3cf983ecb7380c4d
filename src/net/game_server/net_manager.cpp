/*
 * Gives scripts an object around the native network manager: nearly every method passes the handle
 * `m_net_manager` and its arguments on to one native function. A script initialises it, starts it,
 * and then calls `Update` again and again; events come back through the callbacks of
 * `ProtocalAnalyze` that `Start` registers. The connecting methods first find out whether they
 * were given a numeric address or a name, and choose the native call by that. `describe` lists
 * what scripts can reach.
 */
#include "net/game_server/net_manager.h"

#include <optional>
#include <string_view>

#include "core/data/bytes.h"
#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "native/network_manager.h"
#include "native/socket.h"
#include "net/game_server/protocal_analyze.h"

namespace client {
namespace {

// What kind of address the text is; none for a name.
std::optional<int> address_family(const std::string& text) {
    for (const int family : {AF_INET, AF_INET6}) {
        if (native::Endpoint::parse(family, text.c_str(), 0)) return family;
    }
    return {};
}

// Passes the id through unchanged, so that it can be wrapped around a call in a return statement.
int logged(int id) {
    if (id == -1) {
        VLog::Log("[KeyPath] NetManaInterface.NetworkManager_ConnectAsynByDotted False");
    }
    return id;
}

}  // namespace

NetManager::NetManager() = default;
NetManager::~NetManager() = default;

void NetManager::OnInit() {
    VLog::Log("NetManager Init");
    native::NetworkManager_Init(m_net_manager);
}

void NetManager::Start() {
    VLog::Log("NetManager Start");
    // The callbacks are registered before the start, so that they are in place when the first
    // event comes.
    native::NetworkManager_RegisterCallback(
        m_net_manager, &ProtocalAnalyze::OnAccept, &ProtocalAnalyze::OnRecv,
        &ProtocalAnalyze::OnDisconnect, &ProtocalAnalyze::OnConnect);
    native::NetworkManager_Start(m_net_manager);
}

void NetManager::Update() { native::NetworkManager_Update(m_net_manager); }

void NetManager::Stop() { native::NetworkManager_Stop(m_net_manager); }

// Disconnects before stopping, while the manager still runs. The connection is the one that
// scripts have stored in `net_id`, or 0 when they have stored none.
void NetManager::OnDestroy() {
    VLog::Log("NetManager ondestroy");
    Disconnect(net_id);
    Stop();
}

int NetManager::Listen(std::uint16_t port, int backlog, const std::string& address) {
    // The native call gets the id as a variable to fill in. It starts as -1, so a call that leaves
    // it alone is answered as a failure; the other connecting methods rely on the same.
    std::int32_t id = -1;
    native::NetworkManager_Listen(m_net_manager, port, backlog, id, address.c_str());
    return id;
}

int NetManager::Connect(std::uint32_t ipv4_address, std::uint16_t port, std::uint64_t time_out) {
    std::int32_t id = -1;
    native::NetworkManager_Connect(m_net_manager, ipv4_address, port, id, time_out);
    return id;
}

// Three ways out: a name goes to `connect_by_name`, an IPv6 address to `ConnectAsynByWithDns`, and
// an IPv4 address to `ConnectAsynByDotted`. Only the last has its failure logged here, as the text
// in `logged` names that very call.
int NetManager::ConnectAsyn(const std::string& address, std::uint16_t port,
                            std::uint64_t time_out) {
    const std::optional<int> family = address_family(address);
    if (!family) return connect_by_name(address, port, time_out);
    // Comparing the optional with a plain value is fine here, since an empty one has returned
    // above.
    const bool is_ipv6 = family == AF_INET6;
    VLog::Log("[KeyPath] Connect IP ip[{0}] ipType[{1}] isIPV6[{2}]", address,
              is_ipv6 ? "InterNetworkV6" : "InterNetwork", is_ipv6);
    return is_ipv6 ? ConnectAsynByWithDns(address, port, time_out)
                   : logged(ConnectAsynByDotted(address, port, time_out));
}

// Differs from `ConnectAsyn` in making no distinction between the address families: any numeric
// address takes the dotted call.
int NetManager::ConnectAsynOld(const std::string& address, std::uint16_t port,
                               std::uint64_t time_out) {
    if (!address_family(address)) return connect_by_name(address, port, time_out);
    VLog::Log("[KeyPath] Connect IP {0}", address);
    return logged(ConnectAsynByDotted(address, port, time_out));
}

int NetManager::connect_by_name(const std::string& name, std::uint16_t port,
                                std::uint64_t time_out) {
    VLog::Log("[KeyPath] Connect {0}", name);
    std::int32_t id = -1;
    native::NetworkManager_ConnectAsynByName(m_net_manager, name.c_str(), port, id, time_out);
    // This covers a failure that shows at once. A name that turns out to be unknown later has an
    // id by then, and is reported through the connect callback.
    if (id == -1) log_no_address();
    return id;
}

// Reads the manager's last error at the moment of the call, so it belongs right behind the
// failure, before another error takes its place.
void NetManager::log_no_address() {
    VLog::LogError("[keypath] ConnectAsyn Exception: {0} ", GetErrorCode());
}

int NetManager::ConnectAsynByDotted(const std::string& address, std::uint16_t port,
                                    std::uint64_t time_out) {
    std::int32_t id = -1;
    native::NetworkManager_ConnectAsynByDotted(m_net_manager, address.c_str(), port, id, time_out);
    return id;
}

// Takes the address as it is, without finding out its family; `ConnectAsyn` does that before it
// comes here.
int NetManager::ConnectAsynByWithDns(const std::string& ipv6_address, std::uint16_t port,
                                     std::uint64_t time_out) {
    std::int32_t id = -1;
    native::NetworkManager_ConnectAsynByWithDns(m_net_manager, ipv6_address.c_str(), port, id,
                                                time_out);
    return id;
}

int NetManager::ConnectAsynByWithDnsOld(const std::string& ipv6_address, std::uint16_t port,
                                        std::uint64_t time_out) {
    std::int32_t id = -1;
    native::NetworkManager_ConnectAsynByWithDnsOld(m_net_manager, ipv6_address.c_str(), port, id,
                                                   time_out);
    return id;
}

// The parameter hides the member `net_id`, here and in the methods below: the connection meant is
// the caller's, not the stored one.
bool NetManager::Send(std::uint32_t net_id, std::span<const std::uint8_t> message) {
    return native::NetworkManager_Send(m_net_manager, net_id, message.data(),
                                       static_cast<std::int32_t>(message.size()));
}

void NetManager::Disconnect(std::uint32_t net_id) {
    native::NetworkManager_Disconnect(m_net_manager, net_id);
}

std::string NetManager::GetPeerName(std::uint32_t net_id) {
    std::int32_t length = 0;
    const char* text = native::NetworkManager_GetPeerName(m_net_manager, net_id, length);
    // Built from pointer and length, so the text needs no zero at its end, and the result is a
    // copy that the caller owns.
    return {text, static_cast<std::size_t>(length)};
}

void NetManager::SetFrameDealCount(int count) {
    VLog::Log("[keypath] NetManager.SetFrameDelaCount    {0}", count);
    // The one native call here without the handle: the count isn't given for this manager in
    // particular.
    native::NetworkManager_SetFrameDealCount(count);
}

std::string NetManager::GetErrorCode() {
    std::int32_t length = 0;
    const char* text = native::NetworkManager_GetErrorString(m_net_manager, length);
    return {text, static_cast<std::size_t>(length)};
}

// The names on the right are what scripts call, so changing one breaks them. `Send` goes through a
// lambda, because scripts pass a byte string and a length where the method takes a span.
void NetManager::describe(engine::Describe<NetManager>& c) {
    c.base<Singleton<NetManager>>()
        .function<&NetManager::OnInit>("OnInit")
        .function<&NetManager::Start>("Start")
        .function<&NetManager::Update>("Update")
        .function<&NetManager::Stop>("Stop")
        .function<&NetManager::OnDestroy>("OnDestroy")
        .function<&NetManager::Listen>("Listen", "port, backlog, address")
        .function<&NetManager::Connect>("Connect", "ipv4Address, port, timeOut")
        .function<&NetManager::ConnectAsyn>("ConnectAsyn", "address, port, timeOut")
        .function<&NetManager::ConnectAsynOld>("ConnectAsynOld", "address, port, timeOut")
        .function<&NetManager::ConnectAsynByDotted>("ConnectAsynByDotted", "address, port, timeOut")
        .function<&NetManager::ConnectAsynByWithDns>("ConnectAsynByWithDns",
                                                     "ipv6Address, port, timeOut")
        .function<&NetManager::ConnectAsynByWithDnsOld>("ConnectAsynByWithDnsOld",
                                                        "ipv6Address, port, timeOut")
        .function<[](NetManager& self, std::uint32_t net_id, std::string_view bytes, int length) {
            // `substr` stops at the string's end: a length of 10 with 4 bytes sends 4. A negative
            // length turns into a huge one, which is harmless here, as the next line refuses it
            // before anything is sent.
            const auto message = as_bytes(bytes.substr(0, static_cast<std::size_t>(length)));
            return length >= 0 && self.Send(net_id, message);
        }>("Send", "netId, bytes, length")
        .function<&NetManager::Disconnect>("Disconnect", "netId")
        .function<&NetManager::GetPeerName>("GetPeerName", "netId")
        .function<&NetManager::SetFrameDealCount>("SetFrameDealCount", "count")
        .function<&NetManager::GetErrorCode>("GetErrorCode")
        .property<&NetManager::login_async_handle>("login_async_handle")
        .property<&NetManager::net_id>("net_id");
}

}  // namespace client
