// `ParticleInstance`: one live effect. The manager makes it; a `SceneFx` or an `AttachedFX` owns
// it, and ends it with `DestroyOrCacheObject`.
//
// Its object is new, and ends with it. It may also end behind its back, with a bone or a scene:
// from then on the instance is `Empty`, and its operations do nothing.
#pragma once

#include <memory>
#include <string>

#include "core/pools/object_pool.h"
#include "effects/effect_parts.h"
#include "effects/fx_options.h"
#include "engine/lua/values.h"
#include "model/instance.h"

namespace client {

struct ArcSettings;
struct BoltSettings;

class ParticleInstance final : public Instance,
                               public IPooledObjSupporter,
                               public std::enable_shared_from_this<ParticleInstance> {
public:
    // The first two have an empty object in the effect's place: until its template is there, or for
    // good.
    enum class State { kLoading, kPlaceholder, kReal };

    struct Request {
        std::string name, pool_name;
        FxHideStrategy strategy = FxHideStrategy::NotHide;
        bool for_ui = false;     // stays hidden until its callback, and leaves no spare
        bool fit_scale = false;  // its particles are sized for the UI's root
    };

    ParticleInstance();
    ~ParticleInstance() override;

    const std::string& PSName() const { return use_.request.name; }
    const std::string& PSPoolName() const { return use_.request.pool_name; }
    FxHideStrategy GetHideAdvanceEffect() const { return use_.request.strategy; }
    bool IsCreateComplete() const { return use_.state != State::kLoading; }
    bool IsUsingFakeObject() const { return use_.state != State::kReal; }
    bool IsInstanceObjValid() const { return !Empty(); }
    int ActiveParticleSystemCnt() const { return parts_.system_count(); }

    // The seconds until all has faded, as its author wrote it; and how many of them have passed,
    // which takes longer while it is slowed, and stands still while it is paused.
    float LifeTime();
    double played_time();

    void CallLuaSucCallBack();  // once; the script may end this instance

    void Play(bool restart);  // shows it too
    void Stop();              // hides it too
    void Pause();
    void Resume();
    void EnableEmission(bool flag);
    void SetPlaySpeed(float speed);
    bool stands_still() const { return parts_.paused() || use_.mPlaySpeed == 0; }
    void SetForceLoop(bool loop) { use_.mFroceLoop = loop; }  // from the next `Play` on

    // An animated effect is hidden by switching off its parts instead of its object, unless that
    // optimisation is off.
    void MyFxSetActive(bool active);
    void SetHideObject(bool hide) { MyFxSetActive(!hide); }
    bool IsHide() const { return use_.mIsHide; }
    void SetOptimizeAnimationActive(bool flag) { use_.mOptimizeAnimationActive = flag; }

    void SetLayer(int layer) override;
    // Of the particles, against the sizes that their author gave them. A scaled effect leaves no
    // spare.
    void SetScale(float scale);
    void SetLocalScaleForAllChild(Vector3 scale);
    void rotate(Vector3 axis, float degrees, engine::Transform::Space space);
    void LookAtTarget(Vector3 worldPosTarget, bool onlyParent);

    // Only once it is real. A bolt without segments keeps the look that it has.
    void SetLightningEffect(const BoltSettings& bolt);
    void SetBezierLine(const ArcSettings& arc);

    // Makes its children of that name the mask of the screen's distortion; false when it has none.
    bool set_distortion_mask(std::string_view nodeName);

    void DestroyOrCacheObject();

    // With all below it. Nothing for -1, which the effects' layers are until scripts name them.
    static void put_on_layer(engine::SceneObject& go, int layer);
    static void HideHighLevelEffect(engine::SceneObject& go);
    static void HideMiddelLevelEffect(engine::SceneObject& go);
    static void DisableAllAnimation(engine::SceneObject& go);

    // ---- The manager's ----

    void begin(Request request, engine::LuaFunction sucCallBack);
    void take(engine::SceneObject& object, State state);
    void LoadResourceComplete(const engine::SceneObject& made);
    int PSKey() const { return use_.mPsKey; }  // another with every use of the record
    bool ObjectCanBeCache() const { return use_.mObjectCanCache; }

    void Cast(engine::SceneObject* go, bool destroyOldObject) override;
    engine::SceneObject* UnCast() override;
    void Reset() override;

private:
    struct Aim {
        Vector3 at, up;
    };
    // What scripts have asked for that a placeholder can't show: the effect has to follow it.
    struct Orders {
        engine::Quaternion turn = engine::kNoRotation;  // about its own axes
        Vector3 scale{1};                               // of the nodes below it
        std::optional<Aim> aim;                         // of its particles, in its own space
        std::optional<bool> emission;
    };
    // All that a use of the record begins anew.
    struct Use {
        Request request;
        State state = State::kLoading;
        int mPsKey = -1;
        engine::LuaFunction mSucCallBack;
        bool mObjectCanCache = true;
        bool mPlaying = false, mIsHide = false, mFroceLoop = false, mOptimizeAnimationActive = true;
        float mScale = 1, mPlaySpeed = 1, mMaxLifeTime = -1;
        double mPlayedTime = 0, mCountedAt = 0;  // the latter by the game's clock
        int mLayer = 0;
        Orders orders;
    };

    // What nobody has set of its pose is as the effect's author wrote it.
    void take_pose_of(const engine::Transform& made);
    void TryUpdatePlaySpeed();

    Use use_;
    EffectParts parts_;
};

}  // namespace client
