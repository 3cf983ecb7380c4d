// `HeartbeatThread`: keeps a game-server connection alive with a message that has a type and no
// fields, sent at once and then every eight seconds, however long the frames take.
//
//     HeartbeatThread.GetInstance():Run(type, connection)
//     HeartbeatThread.GetInstance():Stop()
//
// The scripts start and stop it. `Stop` ends the thread; no heartbeat goes out after it.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>

#include "core/singleton.h"
#include "engine/threads/thread.h"

namespace client {

class HeartbeatThread : public Singleton<HeartbeatThread> {
public:
    ~HeartbeatThread() { Stop(); }

    // Only a warning while it runs already.
    void Run(std::uint32_t msg_type, std::uint32_t net_id);
    void Stop();
    bool GetHBThreadState() const { return thread != nullptr; }

    std::int32_t client_heartbeat_rate = 8000;  // milliseconds, for the next `Run`

    static void describe(engine::Describe<HeartbeatThread>& c);

private:
    std::mutex mutex_;
    std::condition_variable stopped_;
    bool thread_start_flag = false;
    std::unique_ptr<engine::Thread> thread;
};

}  // namespace client
