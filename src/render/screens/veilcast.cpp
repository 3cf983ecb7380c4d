/*
 * Covers the screen with a still picture of itself, which a delegate then takes away as the caller
 * reports progress. `transitionWithDelegate` prepares the quad and the material and starts
 * `show_picture`, which takes the picture at the end of the frame, turns on a camera of its own
 * and calls `onScreenObscured`. From then on the caller drives `SetProgress`, and finishes with
 * `cleanup`. All of it hangs on one shared instance, made on demand.
 */
#include "render/screens/veilcast.h"

#include <limits>

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/routine.h"
#include "engine/scene/scene.h"
#include "render/screens/transitions.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Graphics;
using engine::Screen;

constexpr int kLayer = 31;
constexpr float kHalfHeight = 5;  // of what the camera sees

Ref<Veilcast> mInstance;

const engine::Reset reset{mInstance, Veilcast::onScreenObscured, Veilcast::onTransitionComplete,
                          Veilcast::keepVeilcastInstance};

engine::Mesh* make_quad() {
    // Fills the camera's view exactly: at 1920 by 1080, x is 16 / 9 * 5, about 8.89.
    const float y = kHalfHeight, x = float(Screen::width()) / float(Screen::height()) * y;
    auto* const quad = engine::make<engine::Mesh>();
    engine::MeshData data;
    data.positions = {{-x, -y, 0}, {-x, y, 0}, {x, -y, 0}, {x, y, 0}};
    data.coordinates[0] = {{0, 0, 0, 0}, {0, 1, 0, 0}, {1, 0, 0, 0}, {1, 1, 0, 0}};
    // Both triangles share the diagonal from 1 to 2 and wind the same way, so they face the same
    // side.
    data.triangles = {{0, 1, 2, 3, 2, 1}};
    quad->assign(data);
    return quad;
}

Texture* take_screenshot() {
    const int width = Screen::width(), height = Screen::height();
    auto* const picture =
        engine::make<engine::Texture2D>(width, height, engine::TextureFormat::kRgb24);
    // With no target set, the pixels come from the screen itself.
    Graphics::set_target(nullptr);
    Graphics::read_pixels({0, 0, float(width), float(height)}, *picture);
    // Shaders that shift the coordinates past an edge get the edge's colour, not the opposite
    // side.
    picture->set_wrap(engine::WrapMode::kClamp);
    picture->apply(false);
    return picture;
}

Camera* make_camera(Transform& host) {
    auto* const camera = SceneObject::create("Camera")->add_component<Camera>();
    camera->transform().set_parent(&host, false);
    // Five units back from the quad, which puts it between the near plane at -0.1 and the far one
    // at 10.
    camera->transform().set_local_position({0, 0, -5});
    camera->set_orthographic(true);
    camera->set_orthographic_size(kHalfHeight);
    camera->set_near_plane(-0.1f);
    camera->set_far_plane(10);
    // The highest depth draws after the other cameras; as nothing is cleared, the new screen shows
    // wherever the picture has gone.
    camera->set_depth(std::numeric_limits<float>::max());
    camera->set_clear_mode(engine::ClearMode::kNothing);
    camera->allow_hdr = camera->allow_msaa = false;
    return camera;
}

}  // namespace

Veilcast* Veilcast::GetInstance() {
    if (mInstance) return mInstance.get();
    // One that already stands in a scene is taken as it is, without the layer, place and
    // persistence given to a new one.
    if (const auto found = engine::Scene::components<Veilcast>(); !found.empty()) {
        mInstance = found.front();
    } else {
        SceneObject* const object = SceneObject::create("Veilcast");
        object->set_layer(kLayer);
        object->transform().set_position(Vector3(99999));
        object->keep_across_scenes();
        mInstance = object->add_component<Veilcast>();
    }
    return mInstance.get();
}

void Veilcast::TransitionMaskFX(const std::string& shader, const std::string& mask_path,
                                const std::optional<std::string>& fx_path) {
    const auto mask = std::make_shared<MaskTransition>();
    mask->shader_name = shader;
    mask->mask_name = mask_path;
    mask->effect_name = fx_path.value_or("");
    transitionWithDelegate(mask);
}

void Veilcast::TransitionRippleFX(const std::string& shader, std::optional<float> speed,
                                  std::optional<float> amplitude) {
    const auto ripple = std::make_shared<RippleTransition>();
    ripple->shader_name = shader;
    // A value left out keeps the default of `RippleTransition`.
    if (speed) ripple->speed = *speed;
    if (amplitude) ripple->amplitude = *amplitude;
    transitionWithDelegate(ripple);
}

void Veilcast::transitionWithDelegate(std::shared_ptr<VeilcastDelegate> delegate) {
    // A null delegate leaves a running transition untouched.
    if (!delegate) return;
    // `cleanup` leaves a kept instance inactive, so it has to be woken before a routine starts on
    // it.
    object().set_active(true);
    // Otherwise a `show_picture` still waiting from the last transition would go on with the new
    // delegate.
    stop_routines();
    if (camera_) camera_->set_enabled(false);  // it isn't to film the last one's picture
    delegate_ = delegate;

    engine::Mesh* const own_mesh = delegate->meshForDisplay();
    // Only the quad made here is destroyed; a mesh from the delegate stays the delegate's.
    engine::destroy_now(quad_.get());
    if (!own_mesh) quad_ = make_quad();
    WDGTTools::AddMissingComponent<engine::MeshFilter>(object())->set_mesh(own_mesh ? own_mesh
                                                                                    : quad_.get());
    // A new one, which has nothing of the last transition.
    engine::destroy_now(std::exchange(material, engine::make<Material>()).get());
    WDGTTools::AddMissingComponent<engine::MeshRenderer>(object())->set_shared_material(
        material.get());

    // Needs the new material in place, since delegates write their shader and values into it.
    delegate->Init(*this);
    start_routine(show_picture());
}

engine::Routine Veilcast::show_picture() {
    // Only then is the frame fully drawn, and the screenshot complete.
    co_await engine::end_of_frame();
    Texture* const own_picture = delegate_->textureForDisplay();
    engine::destroy_now(screenshot_.get());
    if (!own_picture) screenshot_ = take_screenshot();
    if (material) material->set_main_texture(own_picture ? own_picture : screenshot_.get());
    if (!camera_) camera_ = make_camera(transform());
    camera_->set_enabled(true);
    // The picture is set up to hide the screen by now, so the listener can change what lies
    // beneath.
    onScreenObscured();
}

void Veilcast::SetProgress(float progress) {
    // The copy keeps the delegate alive if its own step ends the transition, which empties
    // `delegate_`.
    const auto running = delegate_;
    if (running && material) running->onScreenObscured(*this, progress);
}

void Veilcast::drop_transition() {
    stop_routines();
    delegate_ = nullptr;
    engine::destroy_now(quad_.get());
    engine::destroy_now(screenshot_.get());
    // The material and the filter outlive the picture and the quad, so both must let go of them.
    // The material itself stays, for a kept instance.
    if (material) material->set_main_texture(nullptr);
    if (auto* const filter = object().component<engine::MeshFilter>()) filter->set_mesh(nullptr);
    if (camera_) camera_->set_enabled(false);
}

void Veilcast::cleanup() {
    // The listener may end the instance itself, hence the second test.
    if (mInstance) onTransitionComplete();
    if (!mInstance) return;
    mInstance->drop_transition();
    SceneObject& host = mInstance->object();
    // An instance is kept only if that was asked for and its material still exists; otherwise the
    // next `GetInstance` finds or makes another.
    if (!keepVeilcastInstance || !mInstance->material) {
        mInstance = nullptr;
        engine::destroy(&host);
    }
    host.set_active(false);  // also so that no search finds one that is about to end
}

void Veilcast::end() {
    // Goes first, as it still touches the material destroyed below. This also tidies up when the
    // object ends without `cleanup`.
    drop_transition();
    engine::destroy_now(material.get());
}

void Veilcast::describe(engine::Describe<Veilcast>& c) {
    c.base<Component>()
        .property<&GetInstance>("Instance")
        .function<&GetInstance>("GetInstance")
        .function<&Veilcast::TransitionMaskFX>("TransitionMaskFX", "shader, maskPath, fxPath")
        .function<&Veilcast::TransitionRippleFX>("TransitionRippleFX", "shader, speed, amplitude")
        .function<&Veilcast::transitionWithDelegate>("transitionWithDelegate", "delegate")
        .function<&Veilcast::SetProgress>("SetProgress", "progress")
        .function<[](std::optional<Veilcast*>) { cleanup(); }>("cleanup", "veilcast");
}

}  // namespace client
