/*
 * Turns the recent places of a blade into a textured mesh. `Init` waits until both points are set
 * and builds the mesh object once; from then on `late_update` takes a record per interval, shifts
 * the older ones down and has `lay_ribbon` run a spline through the list. `Activate` and the
 * return from hiding collapse the list onto the present blade, so that no ribbon stretches from an
 * old place. A fade shortens the stretch of spline that is laid, until the component switches
 * itself off.
 */
#include "effects/model/weapon_trail.h"

#include <algorithm>

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/object/describe.h"

namespace client {
namespace {

using engine::Vector2;
using engine::Vector3;

constexpr std::size_t kRows = WeaponTrail::Granularity;
template <typename T>
using PerVertex = std::array<T, kRows * 3>;

constexpr auto kIndices = [] {
    std::array<std::int32_t, (kRows - 1) * 12> indices{};
    // Two rows hold the vertices 0 to 2 and 3 to 5, and four triangles join them. The pattern
    // moves on by three vertices per pair of rows: index 12 is 12 / 12 * 3 + 3 = 6, the first
    // vertex of the third row.
    constexpr std::int32_t kBetweenTwoRows[]{3, 4, 0, 4, 1, 0, 4, 5, 1, 5, 2, 1};
    for (std::size_t i = 0; i < indices.size(); ++i) {
        indices[i] = std::int32_t(i / 12 * 3) + kBetweenTwoRows[i % 12];
    }
    return indices;
}();

}  // namespace

void WeaponTrail::Init() {
    if (mInited || !PointStart || !PointEnd) return;
    mInited = true;
    mTrailWidth = glm::length(blade().Normal);
    build_ribbon();
}

void WeaponTrail::Activate() {
    Init();
    if (!mInited) return;
    set_enabled(true);
    fade_.reset();
    if (!mMeshObj) return build_ribbon();
    begin_anew();
}

void WeaponTrail::begin_anew() {
    mElapsedTime = 0;
    mSnapshotList.fill(blade());
    lay_ribbon(1);
}

void WeaponTrail::StopSmoothly(float fadeTime) {
    // A fade under way keeps its elapsed time: 0.2 s into one, a call with 1 leaves 0.8 s.
    fade_ = Fade{fadeTime, fade_ ? fade_->mFadeElapsedime : 0};
}

void WeaponTrail::late_update() {
    if (!mInited) return;
    if (!PointStart || !PointEnd) return Deactivate();
    if (!mMeshObj) return build_ribbon();  // it has gone with its scene

    float left = 1;
    if (fade_) {
        left -= (fade_->mFadeElapsedime += engine::Time::delta()) / fade_->mFadeTime;
        // Negated as a whole, so that a fade time of zero, whose division can give NaN, ends the
        // ribbon too.
        if (!(fade_->mFadeTime > 0 && left >= 0)) return Deactivate();
    }
    if (hidden_) return;
    if (!mMeshObj->active_self()) {
        begin_anew();
        return show_ribbon(true);
    }
    mElapsedTime += engine::Time::delta();
    if (mElapsedTime < Interval) return;
    // The remainder counts towards the next record instead of being lost.
    mElapsedTime -= Interval;
    mSnapshotList[0] = blade();
    // The shift drops the oldest record and leaves the present blade in both of the first two
    // slots.
    std::copy_backward(mSnapshotList.begin(), mSnapshotList.end() - 1, mSnapshotList.end());
    lay_ribbon(left);
}

SplineControlPoint WeaponTrail::blade() const {
    if (!PointStart || !PointEnd) return mSnapshotList[0];
    const Vector3 start = PointStart->position(), end = PointEnd->position();
    return {(start + end) / 2.0f, end - start};
}

void WeaponTrail::build_ribbon() {
    mSnapshotList.fill(blade());  // the earlier records may be those of another map
    destroy(mesh_.get());
    mesh_ = engine::make<engine::Mesh>();
    mMeshObj = engine::SceneObject::create("WeaponTrailMesh: " + name());
    mMeshObj->set_layer(object().layer());
    mMeshObj->add_component<engine::MeshFilter>()->set_mesh(mesh_.get());
    auto* const renderer = mMeshObj->add_component<engine::MeshRenderer>();
    renderer->set_shadow_mode(engine::ShadowMode::kOff);
    renderer->set_receives_shadows(false);
    renderer->set_shared_material(MyMaterial.get());
    show_ribbon(active());
}

void WeaponTrail::show_ribbon(bool shown) {
    if (mMeshObj) mMeshObj->set_active(shown && !hidden_);
}

void WeaponTrail::hide(bool hidden) {
    hidden_ = hidden;
    if (hidden) show_ribbon(false);
}

void WeaponTrail::lay_ribbon(float share_of_length) {
    if (!mesh_) return;
    const Spline spline(mSnapshotList);
    PerVertex<Vector3> positions;
    PerVertex<Vector2> coordinates;
    for (std::size_t row = 0; row < kRows; ++row) {
        const float v = float(row) / kRows;
        const auto [middle, along] = spline.InterpolateByLen(share_of_length * v);
        const float length = glm::length(along);
        // Interpolation can change the blade's length, so each row is brought back to the width
        // measured in `Init`. A length of zero puts all three vertices in the middle instead of
        // dividing by it.
        const Vector3 to_end = length > 0 ? along * (mTrailWidth / length) : Vector3(0);
        for (std::size_t i = 0; i < 3; ++i) {
            const float u = float(i) / 2;
            positions[row * 3 + i] = middle + to_end * (0.5f - u);
            coordinates[row * 3 + i] = {u, v};
        }
    }
    PerVertex<engine::Color32> colors;
    colors.fill(engine::to_color32(MyColor));

    mesh_->set_positions(positions);
    mesh_->set_colors(colors);
    mesh_->set_coordinates(0, coordinates);
    // The triangles don't vary, so only a mesh fresh from `build_ribbon` needs them.
    if (mesh_->sub_meshes().empty() || mesh_->sub_meshes()[0].indices.empty()) {
        mesh_->set_triangles(0, kIndices);
    }
    mesh_->recalculate_bounds();
}

// Not `end`: on an object that is switched off it has built all this without ever waking.
void WeaponTrail::dismantle() {
    Component::dismantle();
    if (!mInited) return;
    for (const auto& point : {PointStart, PointEnd}) {
        if (point) destroy(&point->object());
    }
    destroy(mMeshObj.get());
    destroy(mesh_.get());
    destroy(MyMaterial.get());
}

void WeaponTrail::describe(engine::Describe<WeaponTrail>& c) { c.base<Component>(); }

}  // namespace client
