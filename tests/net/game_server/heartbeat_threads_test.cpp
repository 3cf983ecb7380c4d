#include <gtest/gtest.h>

#include "net/game_server/heartbeat_thread.h"
#include "net/game_server/net_manager.h"
#include "tools/studio_service/game_server.h"

namespace client {
namespace {

using Message = std::vector<std::uint8_t>;

TEST(HeartbeatThreads, OneSenderAtATime) {
    tools::GameServer server;
    NetManager& net = NetManager::Instance();
    net.OnInit();
    net.Start();
    const int id = net.Connect(0x7F000001, server.port(), 0);
    tools::GamePeer peer = server.accept();
    HeartbeatThread& heartbeat = HeartbeatThread::Instance();

    heartbeat.client_heartbeat_rate = 5;
    heartbeat.Run(10000, id);
    heartbeat.Run(1, id);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(peer.receive(), (Message{0x10, 0x27, 0, 0}));
    heartbeat.Stop();
    EXPECT_FALSE(heartbeat.GetHBThreadState());

    // The first goes out at once; whatever the first sender had sent lies before it.
    heartbeat.client_heartbeat_rate = 60'000;
    heartbeat.Run(2, id);
    EXPECT_TRUE(heartbeat.GetHBThreadState());
    std::optional<Message> message;
    do {
        message = peer.receive();
    } while (message == (Message{0x10, 0x27, 0, 0}));
    EXPECT_EQ(message, (Message{2, 0, 0, 0}));

    // Scripts may forget everything while it runs.
    NetManager::DestroyInstance();
    HeartbeatThread::DestroyInstance();
}

}  // namespace
}  // namespace client
