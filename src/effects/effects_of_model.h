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

    // A component on the model's object, such as a blink. It ends when the model leaves that. One
    // that shows something of its own elsewhere has a `hide`, and is hidden with the model.
    template <typename Effect>
    void adopt(Effect& effect, bool hidden) {
        Part part{&effect};
        if constexpr (requires { effect.hide(hidden); }) {
            part.hide = [](engine::Component& it, bool on) { static_cast<Effect&>(it).hide(on); };
            effect.hide(hidden);
        }
        adopt(part);
    }

    void update() override { UpdateAttachedFX(); }
    void animation_changed() override { remove_all(mAttachedFXListForCurrentAnim); }
    // Effects on the model's root move to the new object; those on bones end with the old one,
    // unless that was a dummy.
    void object_changed() override;
    void hide(bool hidden) override;
    void end() override;

private:
    friend class ModelData;

    struct Part {
        engine::Ref<engine::Component> component;
        void (*hide)(engine::Component&, bool hidden) = nullptr;
    };

    void adopt(const Part& part);
    void hide_attached(bool hidden);
    template <typename Visit>
    void each_attached(Visit visit);
    void end_components();
    void UpdateAttachedFX();
    void RemoveAllAttachedFX();
    static void remove_all(List& list);
    static bool remove(List& list, const AttachedFX* fx, bool giveBack);

    List mAttachedFXListForCurrentAnim, mPlayOnceFx, mStaticFx;
    FxPass<AttachedFX> pass_;
    std::vector<Part> parts_;
};

}  // namespace client
