#include "platform/host_activity.h"

#include <utility>

#include "core/log/vlog.h"
#include "engine/object/value.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"
#include "engine/threads/inbox.h"

namespace client {
namespace {

std::unique_ptr<HostActivity>& installed() {
    static auto* const activity = new std::unique_ptr<HostActivity>;
    return *activity;
}

struct Callback {
    std::string method, text;
};
engine::Inbox<Callback> callbacks;

const engine::Reset reset{installed(), [] { callbacks.take(); }};

}  // namespace

HostActivity& HostActivity::current() {
    if (!installed()) throw HostError("there is no host activity");
    return *installed();
}

void HostActivity::install(std::unique_ptr<HostActivity> activity) {
    installed() = std::move(activity);
}

void HostActivity::call_back(std::string method, std::string text) {
    callbacks.put({std::move(method), std::move(text)});
}

void HostActivity::deliver() {
    for (const Callback& callback : callbacks.take()) {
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
