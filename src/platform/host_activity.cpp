#include "platform/host_activity.h"

#include <mutex>
#include <utility>
#include <vector>

#include "core/log/vlog.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"

namespace client {
namespace {

std::unique_ptr<HostActivity>& installed() {
    static auto* const activity = new std::unique_ptr<HostActivity>;
    return *activity;
}

struct Callback {
    std::string method, text;
};
std::mutex callbacks_lock;
std::vector<Callback> callbacks;

const engine::Reset reset{installed(), callbacks};

}  // namespace

HostActivity& HostActivity::current() {
    if (!installed()) throw HostError("there is no host activity");
    return *installed();
}

void HostActivity::install(std::unique_ptr<HostActivity> activity) {
    installed() = std::move(activity);
}

void HostActivity::call_back(std::string method, std::string text) {
    const std::lock_guard guard(callbacks_lock);
    callbacks.push_back({std::move(method), std::move(text)});
}

void HostActivity::deliver() {
    std::vector<Callback> arrived;
    {
        const std::lock_guard guard(callbacks_lock);
        arrived.swap(callbacks);
    }
    for (const Callback& callback : arrived) {
        engine::SceneObject* receiver = engine::Scene::find("GameMain");
        if (!receiver) {
            VLog::LogWarning("{0}: there is no GameMain to hear it", callback.method);
            continue;
        }
        try {
            receiver->send_message(callback.method, callback.text);
        } catch (const std::exception& error) {
            VLog::LogError("{0}: {1}", callback.method, error.what());
        }
    }
}

}  // namespace client
