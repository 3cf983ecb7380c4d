// `CinemaEffectsControl`: gives a story's effect events their meaning. It puts the hooks on
// (`story_hooks.h`), and turns what they raise into screen effects and calls of two functions:
//
//     GUI      "open", panel                   "close", panel
//              "screen_effect", name, seconds  "common_event", name, parameters
//     model    "Blink" | "Dissolve" | "FadeOut" | "Common", the actor's path, the event's payload
//
// Its driver owns it. The hooks don't keep it alive, since those on models outlast the story.
#pragma once

#include <memory>
#include <string>

#include "effects/story/story_hooks.h"
#include "engine/lua/values.h"

namespace client {

class ModelData;

class CinemaEffectsControl : public std::enable_shared_from_this<CinemaEffectsControl> {
public:
    engine::LuaFunction onGuiEventCallback, onModelEffectCallback;
    bool dontPlayPPS = false;  // image effects are only logged

    void Init(engine::SceneObject& root);

    // Hooks the story's cameras that have no hook yet.
    void InitCameraDelegate();
    // In place of whoever listened to that model.
    void InitModelDataDelegate(const ModelData* model);

    // Below the root; for what is outside, from the top of its own tree.
    static std::string GetObjPath(const engine::Transform& obj, const engine::Transform* root);

private:
    void InitGuiBehavior();
    void OnScreenEffect(const std::string& name, const EffectPayload& payload);
    void ImageEffectTriggerDelegate(const std::string& name, engine::SceneObject& camera,
                                    const EffectPayload& payload);
    void ModelEffectTriggerDelegate(const std::string& name, engine::SceneObject& actor,
                                    const EffectPayload& payload);

    // Calls `handler` with the control and the event's values, as long as there is one.
    template <typename Handler>
    auto listener(Handler handler);

    engine::Ref<engine::SceneObject> storyPrefab;
};

}  // namespace client
