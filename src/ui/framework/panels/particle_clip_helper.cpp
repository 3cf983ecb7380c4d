/*
 * Walks the tree below a panel at intervals and gives each mesh or particle renderer the panel's
 * rectangle in its own material. `start` finds the panel and clips once; `update` repeats this
 * when due, which also follows a panel that moves.
 */
#include "ui/framework/panels/particle_clip_helper.h"

#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "engine/skeleton/skeleton_renderer.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

void ParticleClipHelper::start() {
    m_Panel = object().component<UIPanel>();
    if (!m_Panel) return engine::log_error("ParticleClipHelper Can't find the right UIPanel");
    // Only logged; clipping goes on by the panel's corners.
    if (m_Panel->clipping() != UIPanel::Clipping::SoftClip) {
        engine::log_error("ParticleClipHelper Panel's clip type should be softClip");
    }
    interval_ = m_clipInterval;
    Clip();
}

void ParticleClipHelper::update() {
    if (m_Panel && !(engine::Time::now() < due_)) Clip();
}

void ParticleClipHelper::Clip() {
    due_ = engine::Time::now() + interval_;
    const Corners corners = m_Panel->worldCorners();
    // For x from 2 to 6, half is 2 and the centre 4, giving an offset of -2 and a factor of 0.5: 6
    // becomes 1 and 2 becomes -1.
    const Vector2 low = corners[0], half = (Vector2(corners[2]) - low) / 2.0f;
    clip_below(transform(), {-(low + half) / half, 1.0f / half});
}

void ParticleClipHelper::clip_below(const Transform& place, Vector4 area) {
    const SceneObject& object = place.object();
    // Leaves out the whole subtree of an inactive object.
    if (!object.active()) return;
    // A skeleton keeps its own materials, and is clipped by its depth helper.
    auto* const renderer = object.component<engine::MeshRenderer>();
    if (renderer && !object.component<engine::SkeletonRenderer>()) clip(*renderer, area);
    if (auto* const particles = object.component<engine::ParticleRenderer>())
        clip(*particles, area);
    for (const Transform* child : place.children()) clip_below(*child, area);
}

void ParticleClipHelper::clip(engine::Renderer& renderer, Vector4 area) {
    static const engine::Property kArea = "_Area";
    // Read before `material()`, which may put a copy in its place; only a material that differs is
    // recorded as a copy.
    const Material* const before = renderer.shared_material();
    Material* const own = renderer.material();
    if (!own) return;
    if (own != before) copies_.add(own);
    // Once the twin is set its name contains "Clip", so later rounds skip the search.
    if (const Shader* shader = own->shader();
        shader && shader->name().find("Clip") == std::string::npos) {
        if (Shader* const twin = find_twin(shader->name())) own->set_shader(twin);
    }
    own->set(kArea, area);
}

Shader* ParticleClipHelper::find_twin(const std::string& shader) {
    // Forgets the misses when the content has aged, so a twin may be found then.
    if (age_.has_passed()) without_twin_.clear();
    if (without_twin_.contains(shader)) return nullptr;
    Shader* const twin = ResCommon::FindShader(shader + "Clip 1");
    if (!twin) without_twin_.insert(shader);
    return twin;
}

void ParticleClipHelper::describe(engine::Describe<ParticleClipHelper>& c) {
    c.base<Component>().setting<&ParticleClipHelper::m_clipInterval>("m_clipInterval");
}

}  // namespace client
