/*
 * Draws the scene as seen in a mirror, and gives the picture to the materials that show it.
 * will_render leads: CreateMirrorObjects supplies the texture and a camera for the source, render
 * reflects that camera and draws, and hand_out passes on the texture with the matrix of
 * lookup_matrix. Texture and cameras are kept between frames until disable.
 */
#include "scene/v_reflection.h"

#include <algorithm>

#include "core/main_camera.h"
#include "engine/application/device.h"
#include "engine/application/quality.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "render/mirror.h"
#include "scene/reflection_turn.h"

namespace client {
namespace {

using namespace engine;

// Copied anew for each drawing, as the source's lens may have changed. Layers and target are not
// copied: render sets the mirror's own.
void copy_lens(Camera& to, const Camera& from) {
    to.set_clear_mode(from.clear_mode());
    to.set_background(from.background());
    to.set_far_plane(from.far_plane());
    to.set_near_plane(from.near_plane());
    to.set_orthographic(from.orthographic());
    to.set_field_of_view(from.field_of_view());
    to.set_aspect(from.aspect());
    to.set_orthographic_size(from.orthographic_size());
}

// The materials are shared, so other objects that use one get this reflection too. An inactive
// child is skipped with all below it.
void hand_out(const SceneObject& object, Texture* reflection, const Matrix4x4& lookup) {
    static const Property kTexture = "_ReflectionTex", kMatrix = "_ProjMatrix";
    for (Component* const component : object.all_components()) {
        const auto* const renderer = as<Renderer>(component);
        if (Material* const material = renderer ? renderer->shared_material() : nullptr) {
            material->set(kTexture, reflection);
            material->set(kMatrix, lookup);
        }
    }
    for (const Transform* child : object.transform().children()) {
        if (child->object().active()) hand_out(child->object(), reflection, lookup);
    }
}

}  // namespace

void VReflection::will_render() {
    const Camera* const source = Camera::current();
    // Cameras other than the main one, the mirror cameras among them, cause no reflection, and
    // neither does a drawing while another mirror has its turn. Mirrors that face each other thus
    // do not call one another without end.
    if (!source || source != MainCamera::GetMainCamera() || ReflectionTurn::taken()) return;
    const ReflectionTurn turn;
    render(CreateMirrorObjects(*source), *source);
    // What it has drawn may have switched it off.
    if (active()) hand_out(object(), m_ReflectionTexture.get(), lookup_matrix(*source));
}

Camera& VReflection::CreateMirrorObjects(const Camera& source) {
    const int side = possible_size(textureSize, textureSize).first;
    // Made again only when the possible size has changed, for instance after a script has set
    // textureSize.
    if (!m_ReflectionTexture || m_ReflectionTexture->width() != side) {
        destroy_now(m_ReflectionTexture.get());
        // The small format has 16 bits for a pixel and no alpha.
        const bool small = Graphics::device().can_draw_into(PixelFormat::kRgb565);
        m_ReflectionTexture = make<RenderTexture>(RenderTextureFormat{
            side, side, 16, small ? PixelFormat::kRgb565 : PixelFormat::kDefault});
        m_ReflectionTexture->set_name("__MirrorReflection" + std::to_string(id()));
        // Clamping keeps a lookup just past one edge from fetching colours of the opposite edge.
        m_ReflectionTexture->set_wrap(WrapMode::kClamp);
    }

    // The index adds an empty entry for a source seen for the first time, which is then filled
    // through this reference.
    Ref<Camera>& mirror = m_ReflectionCameras[source.id()];
    if (!mirror) {
        mirror = SceneObject::create("Mirror Refl Camera id" + std::to_string(id()) + " for " +
                                     std::to_string(source.id()))
                     ->add_component<Camera>();
        // Switched off, so that it draws only when render asks it to.
        mirror->set_enabled(false);
        mirror->allow_msaa = mirror->allow_hdr = false;
    }
    return *mirror;
}

void VReflection::render(Camera& mirror, const Camera& source) const {
    const Plane plane = plane_through(transform().position(), transform().up(), clipPlaneOffset);
    copy_lens(mirror, source);
    reflect_camera(mirror, source, plane);
    clip_behind_mirror(mirror, source, plane);
    mirror.set_layers(reflectLayers & ~Layers::mask({"Terrain"}));
    mirror.set_target(m_ReflectionTexture.get());

    if (mirror.transform().position().y != 0) {
        // Pixel lights and culling are settings for all drawing, so both are remembered here and
        // put back after the mirror's.
        const int lights = Quality::pixel_lights;
        const bool inverted = Graphics::inverted_culling();
        if (disablePixelLights) Quality::pixel_lights = 0;
        // A reflection reverses the winding of triangles; with the usual culling their back sides
        // would be drawn.
        Graphics::set_inverted_culling(!inverted);
        mirror.render();
        Graphics::set_inverted_culling(inverted);
        Quality::pixel_lights = lights;
    }
    mirror.transform().set_position(source.transform().position());
}

// Leads from the object's unscaled axes through world, view and clip space to the texture. The
// last step maps -w to 0 and w to w, so the shader still has to divide by w. The source's view
// serves because a point on the mirror plane is its own reflection.
Matrix4x4 VReflection::lookup_matrix(const Camera& source) const {
    Matrix4x4 unscaled = transform().local_to_world();
    const Vector3 scale = transform().world_scale();
    for (int axis = 0; axis < 3; ++axis) {
        // An axis of scale 2 has a column of length 2, which becomes 1. A scale of 0 is left
        // alone, as it cannot be divided out.
        if (scale[axis] != 0) unscaled[axis] /= scale[axis];
    }
    const Matrix4x4 clip_to_texture = pose_matrix(Vector3(0.5f), kNoRotation, Vector3(0.5f));
    return clip_to_texture * source.projection() * source.view() * unscaled;
}

void VReflection::disable() {
    destroy_now(m_ReflectionTexture.get());
    // The exchange empties the member before anything is destroyed. The whole object goes, since
    // it was created only to carry the camera.
    for (const auto& [source, mirror] : std::exchange(m_ReflectionCameras, {})) {
        if (mirror) destroy(&mirror->object());
    }
}

void VReflection::describe(Describe<VReflection>& c) {
    c.base<Component>()
        .stored<&VReflection::disablePixelLights>("disablePixelLights")
        .stored<&VReflection::textureSize>("textureSize")
        .stored<&VReflection::clipPlaneOffset>("clipPlaneOffset")
        .stored<&VReflection::reflectLayers>("reflectLayers")
        .property<&VReflection::disablePixelLights>("disablePixelLights")
        .property<&VReflection::textureSize>("textureSize")
        .property<&VReflection::clipPlaneOffset>("clipPlaneOffset")
        .property<&VReflection::reflectLayers>("reflectLayers");
}

}  // namespace client
