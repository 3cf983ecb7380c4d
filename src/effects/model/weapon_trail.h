// `WeaponTrail`: the ribbon that a blade sweeps.
//
//     hero:OpenWeaponTrail()      -- as the swing begins
//     hero:CloseWeaponTrail()
//
// Thirty times a second it records where the blade is, and lays a ribbon along the last ten
// records. That is an object of its own, in the world's space, which shows only while the component
// is active. The texture's u runs from the blade's end to its start, and v from now into the past.
// Ribbon, points and material end with the component.
#pragma once

#include <optional>

#include "effects/model/spline.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"

namespace client {

class WeaponTrail final : public engine::Component {
public:
    static constexpr int Granularity = 20;  // rows of three vertices
    static constexpr float Interval = 1.0f / 30;

    // To be set before `Init`.
    engine::Ref<engine::Transform> PointStart, PointEnd;
    engine::Ref<engine::Material> MyMaterial;
    engine::Color MyColor{1, 1, 1, 1};

    void Init();
    void Activate();  // the ribbon starts without length
    void Deactivate() { set_enabled(false); }
    void StopSmoothly(float fadeTime);  // it shrinks to the blade, then switches off
    void hide(bool hidden);  // afterwards the ribbon starts without length, in its next step

    float UpdateInterval() const { return Interval; }
    engine::Vector3 CurHeadPos() const { return blade().Position; }
    float TrailWidth() const { return mTrailWidth; }
    engine::SceneObject* ribbon() const { return mMeshObj.get(); }

    void enable() override { show_ribbon(true); }
    void start() override { Init(); }
    void late_update() override;  // once the blade is posed
    void disable() override { show_ribbon(false); }

    static void describe(engine::Describe<WeaponTrail>& c);

private:
    struct Fade {
        float mFadeTime, mFadeElapsedime = 0;
    };

    void dismantle() override;
    SplineControlPoint blade() const;
    void build_ribbon();
    void show_ribbon(bool shown);
    void begin_anew();
    void lay_ribbon(float share_of_length);

    Spline::Points mSnapshotList;  // the blade now, then the records, the newest first
    float mTrailWidth = 0, mElapsedTime = 0;
    std::optional<Fade> fade_;
    engine::Ref<engine::SceneObject> mMeshObj;
    engine::Ref<engine::Mesh> mesh_;
    bool mInited = false, hidden_ = false;
};

}  // namespace client
