// `NetManager`: the connections to game servers, as scripts use them.
//
//     local net = NetManager.GetInstance()
//     net:OnInit(); net:Start()
//     local connection = net:ConnectAsyn("game.example.com", 9000, 5000)   -- -1 when it can't be
//     function OnNetAsyncConnected(success, manager, connection) ... end
//     every frame: net:Update()
//
// The scripts own its life: nothing else starts, pumps or stops it. Everything that arrives reaches
// them inside `Update` (see `ProtocalAnalyze`). Only `Send` may be called on any thread; all else
// belongs to the main thread. Time-outs are in milliseconds, 0 for the system's own.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "core/singleton.h"

namespace client {

class NetManager : public Singleton<NetManager> {
public:
    NetManager();
    ~NetManager();

    using Singleton::shared;  // to keep it while another thread sends

    void OnInit();
    void Start();
    void Update();
    void Stop();
    void OnDestroy();  // also disconnects `net_id`

    // All of these answer the connection's id, or -1.
    int Listen(std::uint16_t port, int backlog, const std::string& address);
    int Connect(std::uint32_t ipv4_address, std::uint16_t port, std::uint64_t time_out);
    // An address or a name. That a name isn't known arrives as `OnNetAsyncConnected(false)`, and
    // the log says why.
    int ConnectAsyn(const std::string& address, std::uint16_t port, std::uint64_t time_out);
    int ConnectAsynOld(const std::string& address, std::uint16_t port, std::uint64_t time_out);
    int ConnectAsynByDotted(const std::string& address, std::uint16_t port, std::uint64_t time_out);
    int ConnectAsynByWithDns(const std::string& ipv6_address, std::uint16_t port,
                             std::uint64_t time_out);
    int ConnectAsynByWithDnsOld(const std::string& ipv6_address, std::uint16_t port,
                                std::uint64_t time_out);

    bool Send(std::uint32_t net_id, std::span<const std::uint8_t> message);
    void Disconnect(std::uint32_t net_id);  // what was sent still arrives
    std::string GetPeerName(std::uint32_t net_id);
    void SetFrameDealCount(int count);  // messages in one `Update`
    std::string GetErrorCode();         // the last error's text
    void log_no_address();              // when a name has led nowhere

    // For scripts to keep what they like in.
    std::int32_t login_async_handle = -1;
    std::uint32_t net_id = 0;

    static void describe(engine::Describe<NetManager>& c);

private:
    int connect_by_name(const std::string& name, std::uint16_t port, std::uint64_t time_out);

    std::int32_t m_net_manager = 0;
};

}  // namespace client
