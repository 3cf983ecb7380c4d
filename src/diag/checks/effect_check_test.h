// `EffectCheckTest`: creates every effect of the package, one after another, and writes down those
// with a missing material or texture, or with objects that are switched off.
//
//     EffectCheckTest::Instance().checkMissEffect();
//     EffectCheckTest::Instance().OnUpdate();           // in every frame, until both files exist
//
// They are in "effect_check_file" in the working folder. Effects that lack something stay below the
// object "EffectCheck", to be looked at. One that never comes up, since its bundles are broken,
// stops the check there.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/object/ref.h"

namespace engine {
class SceneObject;
}  // namespace engine

namespace client {

class SceneFx;

class EffectCheckTest : public Singleton<EffectCheckTest> {
public:
    using Names = std::vector<std::string>;

    void checkMissEffect();
    void OnUpdate();

    void FXCreateSuccess(std::shared_ptr<SceneFx> fx);
    void process(engine::SceneObject& object, const engine::SceneObject& root);
    static bool CreateTargetFolder();

    Names file_list;  // still to check
    Names miss_mat_prefab_list, active_prefab_list;

private:
    void create_effect(const std::string& name);

    bool mIsUpdate = false;      // a check was begun
    bool mIsCreateSucc = false;  // the next effect may come
    engine::Ref<engine::SceneObject> obj;
};

}  // namespace client
