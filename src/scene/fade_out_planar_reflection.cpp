/*
 * Draws the scene mirrored at the object's plane into a texture and hands that to the water's
 * material. The engine's `will_render` starts it for the current camera; a helper camera, made at
 * the first need, takes over the view and draws. `late_update` empties the list of cameras served,
 * which lets each be drawn for again.
 */
#include "scene/fade_out_planar_reflection.h"

#include <algorithm>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "render/effect_shader.h"
#include "render/mirror.h"
#include "scene/reflection_turn.h"

namespace client {

using namespace engine;

void FadeOutPlanarReflection::start() {
    if (auto* renderer = object().component<MeshRenderer>()) {
        m_SharedMaterial = renderer->shared_material();
    }
    // For water at height 10 and a length of 2.5, the height published is 12.5.
    shader_globals().set("_WorldPosMirrorFadeHeight", transform().position().y + MirrorFadeLength);
    shader_globals().set("_WorldPosMirrorFadeLength", MirrorFadeLength);
}

void FadeOutPlanarReflection::will_render() {
    // The helper's own drawing may bring this water up again; the test keeps a reflection from
    // starting another one.
    if (Camera::current() && !ReflectionTurn::taken()) PlanarBeingRendered(*Camera::current());
}

void FadeOutPlanarReflection::PlanarBeingRendered(const Camera& source) {
    const Property sampler(reflectionSampler);
    if (std::ranges::count(m_HelperCameras, source.id()) == 0) {
        m_HelperCameras.push_back(source.id());
        if (!m_ReflectionCamera || !m_ReflectionCamera->target()) make_camera(source);
        if (!m_SharedMaterial || m_SharedMaterial->has_property(sampler)) {
            render(*m_ReflectionCamera, source);
        }
    }
    // Outside the block above, so the material gets the texture again even for a camera already
    // served.
    if (m_ReflectionCamera && m_SharedMaterial) {
        m_SharedMaterial->set(sampler, m_ReflectionCamera->target());
    }
}

void FadeOutPlanarReflection::make_camera(const Camera& source) {
    const std::string wanted = name() + "Reflection" + source.name();
    SceneObject* holder = Scene::find(wanted);
    // A holder found by its name is used but not owned, so `end` leaves it alone.
    if (!holder) own_object_ = holder = SceneObject::create(wanted);
    Camera* mirror = holder->component<Camera>();
    if (!mirror) mirror = holder->add_component<Camera>();
    m_ReflectionCamera = mirror;

    // Disabled, as it is to draw only when `render` asks it to.
    mirror->set_enabled(false);
    mirror->allow_hdr = mirror->allow_msaa = false;
    mirror->set_replacement(find_effect_shader("K5/ModelEffect/ReflectionModelWorldPos"));
    if (mirror->target()) return;
    own_texture_ = make<RenderTexture>(RenderTextureFormat{std::max(source.pixel_width(), 1),
                                                           std::max(source.pixel_height(), 1), 24});
    own_texture_->set_wrap(WrapMode::kClamp);
    mirror->set_target(own_texture_.get());
}

void FadeOutPlanarReflection::render(Camera& mirror, const Camera& source) const {
    // Water is taken out even if the mask has it, or it would show up in its own reflection.
    mirror.set_layers(reflectionMask & ~Layers::mask({"Water"}));
    mirror.depth_texture = false;
    mirror.set_clear_mode(ClearMode::kColor);
    mirror.set_background(clearColor);

    const Plane plane = plane_through(transform().position(), transform().up(), clipPlaneOffset);
    reflect_camera(mirror, source, plane);
    clip_behind_mirror(mirror, source, plane);
    // Turns the pitch round and keeps the rest: (30, 90, 0) becomes (-30, 90, 0).
    mirror.transform().set_euler_angles(source.transform().euler_angles() * Vector3(-1, 1, 1));

    // Lives to the end of the method and so spans the drawing, during which `will_render` asks
    // `taken()`.
    const ReflectionTurn turn;
    mirror.render();
}

void FadeOutPlanarReflection::end() {
    destroy(own_texture_.get());
    destroy(own_object_.get());
}

void FadeOutPlanarReflection::describe(Describe<FadeOutPlanarReflection>& c) {
    using T = FadeOutPlanarReflection;
    c.base<Component>()
        .stored<&T::reflectionMask>("reflectionMask")
        .stored<&T::clearColor>("clearColor")
        .stored<&T::reflectionSampler>("reflectionSampler")
        .stored<&T::clipPlaneOffset>("clipPlaneOffset")
        .stored<&T::MirrorFadeLength>("MirrorFadeLength");
}

}  // namespace client
