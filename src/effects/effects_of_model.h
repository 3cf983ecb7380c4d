// `EffectsOfModel`: all that the effects keep for one model, which tells it of its life. The
// model's effect operations (`ModelData::AttachFx` and its like) are implemented on it.
#pragma once

#include <memory>
#include <vector>

#include "effects/fx_pass.h"
#include "engine/scene/component.h"
#include "model/model_effects.h"

namespace client {

class AttachedFX;
class ModelData;

class EffectsOfModel final : public ModelEffects {
public:
    using List = std::vector<std::shared_ptr<AttachedFX>>;

    static EffectsOfModel& of(ModelData& model);  // made with the first asking
    static EffectsOfModel* find(const ModelData& model);

    const List& GetCurrentAnimList() const { return mAttachedFXListForCurrentAnim; }
    const List& GetPlayOnceFxList() const { return mPlayOnceFx; }
    const List& GetStaticFxList() const { return mStaticFx; }

    // A component on the model's object, such as a blink. It ends when the model leaves that.
    void adopt(engine::Component& component);

    void update() override { UpdateAttachedFX(); }
    void animation_changed() override { remove_all(mAttachedFXListForCurrentAnim); }
    // Effects on the model's root move to the new object; those on bones end with the old one.
    void object_changed() override { end_components(); }
    void hide(bool hidden) override;
    void end() override;

private:
    friend class ModelData;

    void end_components();
    void UpdateAttachedFX();
    void RemoveAllAttachedFX();
    static void remove_all(List& list);
    static bool remove(List& list, const AttachedFX* fx, bool giveBack);

    List mAttachedFXListForCurrentAnim, mPlayOnceFx, mStaticFx;
    FxPass<AttachedFX> pass_;
    std::vector<engine::Ref<engine::Component>> components_;
};

}  // namespace client
