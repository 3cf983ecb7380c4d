/*
 * Sends a fixed heartbeat message from a thread of its own until it is told to stop. `Run`
 * prepares the message and starts the thread; `Stop` lowers a flag under the mutex, wakes the
 * thread and lets go of it. The mutex is held while sending, so `Stop` can't lower the flag in the
 * middle of a send.
 */
#include "net/game_server/heartbeat_thread.h"

#include <chrono>
#include <cstring>
#include <string>

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "net/game_server/net_manager.h"

namespace client {
namespace {

constexpr std::size_t threadStackSize = 131072;

}  // namespace

void HeartbeatThread::Run(std::uint32_t msg_type, std::uint32_t net_id) {
    if (thread) {
        VLog::Log("[keypath] Warning : Another heatbeat thread is runing, can't open new thread");
        return;
    }
    VLog::Log("[keypath] HeartbeatThread run msg_type: " + std::to_string(msg_type) +
              " ,net_id : " + std::to_string(net_id));
    // Has to be set before the thread exists: otherwise its first wait would end the loop after
    // one message.
    thread_start_flag = true;
    const auto rate = std::chrono::milliseconds(client_heartbeat_rate);
    // The sender shares the manager, which scripts may forget while it runs.
    const auto send = [=, manager = NetManager::shared()] {
        std::uint8_t message[sizeof msg_type];
        std::memcpy(message, &msg_type, sizeof msg_type);
        manager->Send(net_id, message);
    };
    thread = std::make_unique<engine::Thread>("heartbeat", threadStackSize, [this, rate, send] {
        std::unique_lock lock(mutex_);
        do {
            // The wait answers the predicate's value: false after a full interval, which sends
            // again, and true once the flag is down. The flag is looked at before waiting too, so
            // a wake-up that comes early isn't lost.
            send();
        } while (!stopped_.wait_for(lock, rate, [this] { return !thread_start_flag; }));
    });
}

void HeartbeatThread::Stop() {
    // The destructor comes here as well, often after a script has stopped the thread already.
    if (!thread) return;
    {
        const std::lock_guard lock(mutex_);
        thread_start_flag = false;
    }
    // Without this the thread would sleep out its interval, up to 8 seconds by default.
    stopped_.notify_one();
    thread.reset();
    VLog::Log("[keypath] HeartbeatThread stop sucess");
}

void HeartbeatThread::describe(engine::Describe<HeartbeatThread>& c) {
    c.base<Singleton<HeartbeatThread>>()
        .function<&HeartbeatThread::Run>("Run", "msgType, netId")
        .function<&HeartbeatThread::Stop>("Stop")
        .function<&HeartbeatThread::GetHBThreadState>("GetHBThreadState");
}

}  // namespace client
