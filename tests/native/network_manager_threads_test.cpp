/*
 * Has four threads send on one connection while the main thread pumps and a further one reads at
 * the peer. Each message carries its sender's number and a running count, from which the reader
 * checks wholeness and order per thread.
 */
#include <gtest/gtest.h>

#include <atomic>
#include <cstring>
#include <thread>
#include <vector>

#include "native/network_manager.h"
#include "tools/studio_service/game_server.h"

namespace {

// Messages of several threads arrive whole and in each thread's order, while the pump runs, and
// every thread learns that the manager was stopped.
TEST(NetworkManagerThreads, SendSideBySide) {
    constexpr std::uint32_t kThreads = 4;
    constexpr std::uint32_t kMessages = 2000;
    tools::GameServer server;
    std::int32_t handle = 0;
    std::int32_t id = -1;
    native::NetworkManager_Init(handle);
    native::NetworkManager_Start(handle);
    ASSERT_TRUE(native::NetworkManager_Connect(handle, 0x7F000001, server.port(), id, 0));
    tools::GamePeer peer = server.accept();

    std::vector<std::thread> senders;
    for (std::uint32_t thread = 0; thread < kThreads; ++thread) {
        senders.emplace_back([&, thread] {
            std::int32_t own_handle = handle;
            // Has no end of its own: a sender runs until Send returns false, which happens once
            // the manager is stopped.
            for (std::uint32_t i = 0;; ++i) {
                const std::uint32_t message[] = {thread, i};
                if (!native::NetworkManager_Send(own_handle, id,
                                                 reinterpret_cast<const std::uint8_t*>(message),
                                                 sizeof message)) {
                    break;
                }
            }
        });
    }
    std::atomic<bool> enough = false;
    std::thread reader([&] {
        std::uint32_t next[kThreads] = {};
        while (const auto bytes = peer.receive()) {
            std::uint32_t message[2];
            ASSERT_EQ(bytes->size(), sizeof message);
            std::memcpy(message, bytes->data(), sizeof message);
            ASSERT_LT(message[0], kThreads);
            ASSERT_EQ(message[1], next[message[0]]++);
            // Watches the first thread only, until 2001 of its messages have come. The reader then
            // goes on until the connection ends.
            if (next[0] > kMessages) enough = true;
        }
    });
    while (!enough) native::NetworkManager_Update(handle);
    // Has to come before the joins: it makes Send fail in the senders and ends the stream for the
    // reader, and without it neither would finish.
    native::NetworkManager_Stop(handle);
    for (std::thread& sender : senders) sender.join();
    reader.join();
}

}  // namespace
