/*
 * Drives the network manager from Lua scripts against a local game server running in the same
 * process. The scripts define global callbacks that note what happened in global variables, and
 * the tests pump Update until those variables show the expected outcome. Received messages reach
 * the scripts once RegisterRecvCallback has been called, which the tests do after the scripts have
 * set up the manager. The manager is a singleton used from both Lua and C++, so the fixture
 * destroys it after each test to let connection ids start at 1 again.
 */
#include "net/game_server/net_manager.h"

#include <gtest/gtest.h>
#include <netdb.h>

#include <filesystem>
#include <thread>

#include "core/util/util.h"
#include "net/game_server/protocal.h"
#include "net/game_server/protocal_analyze.h"
#include "tests/net/script_state.h"
#include "tests/support/client_fixture.h"
#include "tools/files.h"
#include "tools/studio_service/game_server.h"

namespace client {
namespace {

struct NetManagerTest : ClientTest {
    ScriptState scripts{&engine::class_of<Protocal>(), &engine::class_of<NetManager>()};
    tools::GameServer server;

    const std::filesystem::path folder = writable;

    // Scripts find the server through the global port; a test that needs another server overwrites
    // it.
    NetManagerTest() { scripts.run("port = " + std::to_string(server.port())); }
    ~NetManagerTest() override { NetManager::DestroyInstance(); }  // before the server

    // Lets the scripts pump until that expression is true.
    void wait(const std::string& expression) {
        // The expression has to give true itself, not merely a truthy value, because the result is
        // compared as text, where each value is followed by a space. Update runs at least once
        // even if the expression already holds, and after about ten seconds the loop gives up, so
        // that a lost event fails the test instead of hanging it.
        EXPECT_EQ(scripts.run("local ends = os.time() + 10;"
                              "repeat NetManager.GetInstance():Update() until " +
                              expression + " or os.time() > ends; return " + expression),
                  "true ");
    }
};

std::string first_address_of(const char* name) {
    addrinfo* found = nullptr;
    if (getaddrinfo(name, nullptr, nullptr, &found) != 0) return "";
    char address[NI_MAXHOST] = "";
    getnameinfo(found->ai_addr, found->ai_addrlen, address, sizeof address, nullptr, 0,
                NI_NUMERICHOST);
    freeaddrinfo(found);
    return address;
}

TEST_F(NetManagerTest, FindsTheGameServerByItsName) {
    // Depending on the machine, localhost resolves to the IPv4 or the IPv6 loopback address first,
    // so the server listens on whichever the resolver names first.
    const tools::GameServer named(0, first_address_of("localhost").c_str());
    scripts.run("port = " + std::to_string(named.port()) + R"(
        function OnNetRecv() end
        function OnNetAsyncConnected(success) connected = success end
        net = NetManager.GetInstance(); net:OnInit(); net:Start())");
    ProtocalAnalyze::RegisterRecvCallback();
    scripts.run("net:ConnectAsyn('localhost', port, 5000)");
    wait("connected");
}

TEST_F(NetManagerTest, LetsScriptsTalkToTheGameServer) {
    tools::write_file(folder / "sent", Bytes{'x'});
    // Each client gets its first message back, then one a byte over the 131072 that a message may
    // have, then its second message back. The second echo can only arrive if the client drops the
    // long message and keeps the connection. The peer closes at the end of each round, which the
    // script sees as a disconnection.
    std::thread echo([this] {
        for (int client = 0; client < 2; ++client) {
            tools::GamePeer peer = server.accept();
            peer.send(*peer.receive());
            peer.send(std::vector<std::uint8_t>(131073));  // too long for the client
            peer.send(*peer.receive());
        }
    });
    EXPECT_EQ(scripts.run(R"(
        net = NetManager.GetInstance()
        net:OnInit()
        net:Start()
        received = 0

        Protocal.SetFileSavePath("received")
        local format = "cChHiIlLfds5s3F"
        function send(connection)
            Protocal.WriteBegin(10000)
            Protocal.WriteFMT(format, -1, 255, -300, 65535, -70000, 4e9, -2^40, 2^40, 0.5, 0.1,
                              "text", "abc", "sent")
            Protocal.Send(connection)
        end
        function OnNetRecv(type, connection)
            fields = table.concat({type, connection, Protocal.ReadFMT(format)}, " ")
            fields = fields:gsub("file_%d+", "file")
            received = received + 1
        end
        function OnNetAsyncConnected(success, manager, connection)
            connected = success and connection
            send(connection)
        end
        function OnNetDisconnect(connection) lost = connection end
        first = net:ConnectAsyn("127.0.0.1", port, 5000))"),
              "");
    ProtocalAnalyze::RegisterRecvCallback();

    // The second round connects anew after the first connection was lost and expects id 2, so ids
    // aren't reused.
    for (const char* const id : {"1", "2"}) {
        wait("received == 1");
        // The answer has passed through both writer and reader, so each value must survive at the
        // edge of its type. The file comes back as the name of a newly stored copy, whose changing
        // digits the script removes.
        EXPECT_EQ(scripts.run("received = 0; send(connected); return fields"),
                  "10000 " + std::string(id) +
                      " -1 255 -300 65535 -70000 4000000000 -1099511627776 1099511627776 0.5 0.1 "
                      "text abc file.tmp ");
        wait("received == 1");
        wait("lost == " + std::string(id));
        EXPECT_EQ(scripts.run("received = 0; return net:GetErrorCode()"),
                  "The peer closed the connection ");
        if (id[0] == '1') scripts.run("net:ConnectAsyn('127.0.0.1', port, 5000)");
    }
    echo.join();
    EXPECT_TRUE(ScriptState::logged("Connect IP ip[127.0.0.1] ipType[InterNetwork] isIPV6[False]"));
    EXPECT_TRUE(ScriptState::logged("is_suc : True net_id:1 ip:127.0.0.1 port:"));
}

TEST_F(NetManagerTest, ListensAndHangsUpForScripts) {
    // The temporary server picks a port and frees it at the end of this statement, which leaves a
    // number the manager can listen on itself.
    const std::uint16_t own_port = tools::GameServer().port();
    scripts.run(R"(
        function OnNetRecv(type, connection) from = connection end
        function OnNetAsyncConnected(success, manager, connection) connected = connection end
        function OnNetDisconnect(connection) lost = connection end
        net = NetManager.GetInstance(); net:OnInit(); net:Start(); net:SetFrameDealCount(5))");
    ProtocalAnalyze::RegisterRecvCallback();
    scripts.run("port = " + std::to_string(own_port));
    // The first call takes the port and gets id 1; the second finds it taken and gets -1.
    EXPECT_EQ(scripts.run("return net:Listen(port, 5, ''), net:Listen(port, 5, '')"), "1 -1 ");
    scripts.run("net:ConnectAsynByDotted('127.0.0.1', port, 5000)");
    wait("connected ~= nil");
    scripts.run("Protocal.WriteBegin(9); Protocal.Send(connected)");
    wait("from ~= nil");
    EXPECT_TRUE(scripts.run("return net:GetPeerName(from)").starts_with("127.0.0.1"));
    scripts.run("net:Disconnect(from)");
    // Both ends live in the same manager: from is the accepted end and connected the calling one.
    // Hanging up the first must be reported for the second.
    wait("lost == connected");
    EXPECT_EQ(scripts.run("net.net_id = 1; net:OnDestroy();"
                          "return net:ConnectAsynByDotted('127.0.0.1', port, 10)"),
              "-1 ");
}

TEST_F(NetManagerTest, ChoosesTheRoadByTheAddress) {
    scripts.run(R"(
        function OnNetRecv() end
        function OnNetAsyncConnected(success, manager, id) if not success then failed = id end end
        net = NetManager.GetInstance(); net:OnInit(); net:Start())");
    EXPECT_EQ(scripts.run("return net:ConnectAsyn('::1', port, 1)"), "1 ");
    EXPECT_TRUE(ScriptState::logged("ip[::1] ipType[InterNetworkV6] isIPV6[True]"));
    // The dotted variant refuses an IPv6 address at once and uses up no id: the next attempt gets
    // 2. A name that can't be resolved does take an id, since its failure is reported later
    // through the callback.
    EXPECT_EQ(scripts.run("return net:ConnectAsynOld('::1', port, 1)"), "-1 ");
    EXPECT_TRUE(ScriptState::logged("NetworkManager_ConnectAsynByDotted False"));
    EXPECT_EQ(scripts.run("return net:ConnectAsyn('no such name', port, 0)"), "2 ");
    wait("failed == 2");
    EXPECT_TRUE(ScriptState::logged("ConnectAsyn Exception: "));

    EXPECT_EQ(scripts.run("return net:Connect(0x7F000001, port, 1000)"), "3 ");
    // The length argument decides how much is sent, so only abc of abcdef goes out. A negative
    // length and an unknown connection are refused.
    EXPECT_EQ(
        scripts.run("return net:Send(3, 'abcdef', 3), net:Send(3, 'abc', -1), net:Send(9, '', 0)"),
        "true false false ");
    EXPECT_EQ(server.accept().receive(), (std::vector<std::uint8_t>{'a', 'b', 'c'}));
}

}  // namespace
}  // namespace client
