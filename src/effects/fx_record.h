// `FxRecord`: what scripts can do with any effect that they have asked for, in the scene
// (`SceneFx`) or on a model (`AttachedFX`). Without an effect, or its object, nothing happens. Turns,
// sizes and the like may be asked for while it still loads.
#pragma once

#include <cstdint>
#include <memory>

#include "core/pools/object_pool.h"
#include "effects/fx_options.h"
#include "engine/scene/transform.h"

namespace client {

struct BoltSettings;
class ParticleInstance;

class FxRecord : public IPooledObjSupporter {
public:
    using Vector3 = engine::Vector3;
    using Space = engine::Transform::Space;

    virtual ~FxRecord() = default;

    ParticleInstance* instance() const { return FX.get(); }
    engine::SceneObject* GetSceneObject() const;

    // Records are used again and again: this changes whenever one lets go of its effect.
    std::uint32_t use() const { return use_; }

    void SetRotate(Vector3 axis, float angle, Space relativeTo);
    void SetRotateZ(float angle) { SetRotate(engine::kUp, angle, Space::kSelf); }
    void SetAbsoluteZ(float angle);
    void LookAtTarget(Vector3 worldPosTarget, bool onlyParent);
    void SetScale(float scale);  // of the object and of its particles
    void SetLocalScaleForAllChild(Vector3 scale);
    void SetLayer(int layer);
    virtual void SetHideObject(bool hide);
    void SetOptimizeAnimationActive(bool flag);
    void EnableEmission(bool flag);
    void Pause();
    void Resume();
    void SetPlaySpeed(float speed);

    // Makes it a bolt to a point or an object, from its success callback on. Scripts have six
    // forms: the point, or the object and an offset; then nothing, or a colour, one width or two,
    // the vertices for each unit of length, and how far those stray.
    void SetLightningEffect(const BoltSettings& bolt);

    // Its children of that name distort what is behind them.
    void SetMaskDistortionEffect(std::string_view nodeName, float timeFactor, float strength,
                                 float delayTime, float duration, bool useAlphaMask,
                                 const std::string& noiseTexture, float maskDownSample,
                                 float mainDownSample);

    // Whether it shows nothing: it still loads, is over the budget, or all effects are hidden.
    bool IsFxHideByPerformance() const;
    FxHideStrategy GetHideAdvanceEffect() const;

    // True without an effect, and never before it plays.
    bool IsTimeOut() const;
    // It will never play: its object has ended, or couldn't be loaded.
    bool lost() const;

    static void describe(engine::Describe<FxRecord>& c);

protected:
    engine::Transform* place() const;  // of the effect's object
    bool ready() const;                // it has the object that it will keep

    // Calls the script's callback; false when that has taken the effect away.
    bool survives_lua_callback();
    void release_effect();
    virtual void turned(Vector3 /*world_euler_angles*/) {}

    void Reset() override;

    std::shared_ptr<ParticleInstance> FX;
    Vector3 SpawnPos{0};
    double TimeOutDate = 0;  // by the time that its effect has played
    bool mIsPlaying = false, mHasCalledLuaCB = false;

private:
    std::uint32_t use_ = 0;
};

}  // namespace client
