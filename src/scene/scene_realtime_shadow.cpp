/*
 * Points an orthographic camera along the scene's light, has it draw a shadow map around the role,
 * and hands the map and its matrix to shaders as globals. OpenShadowmaskDistance has to come
 * first, since update and OpenSceneShadow do nothing without the camera it makes. read_light sets
 * the direction in which follow_role places that camera. In each frame update moves it, fits its
 * view and only then publishes the matrix.
 */
#include "scene/scene_realtime_shadow.h"

#include "core/log/vlog.h"
#include "core/main_camera.h"
#include "engine/finite.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene.h"
#include "render/effect_shader.h"
#include "render/light_camera.h"

namespace client {
namespace {

using engine::Vector3;

constexpr float kLeastMove = 0.5f, kLeastResize = 1.9f, kSmallestView = 7;
constexpr int kLargestMap = 8192;

const engine::Property kMap = "_VShadowMapTexture", kMatrix = "_shadowMapProjectionMatrix";

float view_size(Vector3 to_eye, float largest) {
    // Rounded up to four decimals. A distance of 10 gives about 35.23; with a `largest` of 50, the
    // limit is reached from about 13.1 on.
    const float by_distance = std::ceil((glm::length(to_eye) * 4.7692f - 12.461f) * 10000) / 10000;
    if (!(by_distance < largest)) return largest;
    // The y of the unit direction counts from 0.3 (not at all) to 0.7 (fully), so a low eye keeps
    // the largest view. At distance 10 and y = 0.5, the result is 50 - 14.77 * 0.5, about 42.6.
    const float steepness = engine::clamp01((engine::direction_of(to_eye).y - 0.3f) / 0.4f);
    // The outer min lets a `largest` below 7 win over the smallest view.
    return std::min(std::max(largest + (by_distance - largest) * steepness, kSmallestView),
                    largest);
}

}  // namespace

void SceneRealtimeShadow::OpenShadowmaskDistance() {
    engine::destroy_now(mLightCamera.get());
    mLightCamera = object().add_component<engine::Camera>();
    if (!mLightCamera) return;
    set_up_light_camera(*mLightCamera, -1, float(shadowRange), {1, 1, 1, 1});
    mLightCamera->set_near_plane(0.03f);
    mLightCamera->set_far_plane(far_plane());
    const int side = std::clamp(mShadowResolution, 1, kLargestMap);
    replace_target(map_, mLightCamera.get(), "SceneRealtimeShadow", {side, side, 16},
                   engine::FilterMode::kPoint);
    engine::shader_globals().set(kMap, map_.get());
    // Makes the next update place the camera even if the role has stood still.
    mPreModelPos.reset();

    // Without it, the map would hold the scene's colours.
    engine::Shader* const caster = find_effect_shader("V/Util/ShadowCaster");
    mLightCamera->set_replacement(caster, "RenderType");
    if (!caster) mLightCamera->set_layers(0);
}

void SceneRealtimeShadow::OpenSceneShadow(bool open) {
    if (!enabled() || !mLightCamera) return;
    mLightCamera->set_enabled(open);
    engine::shader_globals().set(kMap, open ? map_.get() : nullptr);
}

void SceneRealtimeShadow::read_light() {
    // Done before the search, so without a light the object is left unturned, while mLightDir
    // keeps its last value.
    transform().set_rotation(engine::kNoRotation);
    const engine::SceneObject* const light = engine::Scene::find("Directional light");
    if (!light) return VLog::LogError("No Directional light Object in Scene.");
    mLightDir = -light->transform().forward();
    transform().set_rotation(light->transform().rotation());
    mPreModelPos.reset();  // turned where it stands, it would look past the role
}

void SceneRealtimeShadow::update() {
    if (!mLightCamera) return;
    if (mainRoleTrans) {
        follow_role();
        if (mainCameraTrans && MainCamera::GetMainCamera()) fit_view();
    }
    // Comes after the moves above, so the matrix includes them. While the camera is off, shaders
    // keep the last one.
    if (mLightCamera->enabled())
        engine::shader_globals().set(kMatrix, world_to_light_clip(*mLightCamera));
}

void SceneRealtimeShadow::follow_role() {
    const Vector3 role = mainRoleTrans->position();
    // Measured from the last place taken, not from the last frame: steps of 0.4 and 0.2 the same
    // way add up to 0.6 and move the camera.
    if (mPreModelPos && glm::distance(role, *mPreModelPos) <= kLeastMove) return;
    mPreModelPos = role;
    transform().set_position(role + engine::direction_of(mLightDir) * float(shadowHeight));
    mLightCamera->set_far_plane(far_plane());
}

void SceneRealtimeShadow::fit_view() {
    const float size =
        view_size(mainCameraTrans->position() - mainRoleTrans->position(), float(maxShadowRange));
    // Compared with the size in use: at 50, a wish for 48.5 changes nothing, but 48 is taken.
    if (std::abs(size - mLightCamera->orthographic_size()) >= kLeastResize) {
        mLightCamera->set_orthographic_size(size);
    }
}

void SceneRealtimeShadow::end() {
    if (mLightCamera) mLightCamera->set_enabled(false);  // it would draw onto the screen
    release_target(map_, mLightCamera.get());
}

void SceneRealtimeShadow::describe(engine::Describe<SceneRealtimeShadow>& c) {
    using S = SceneRealtimeShadow;
    // "sceneLightDirection" reads as the light's forward direction, as read_light last found it,
    // which is the opposite of mLightDir.
    c.base<Component>()
        .function<&S::OpenShadowmaskDistance>("OpenShadowmaskDistance")
        .function<&S::OpenSceneShadow>("OpenSceneShadow", "open")
        .property<[](S& s) { return -s.mLightDir; }, [](S& s, Vector3) { s.read_light(); }>(
            "sceneLightDirection")
        .property<&S::mainCameraTrans>("MainCameraTrans")
        .setting<&S::mShadowResolution>("mShadowResolution")
        .setting<&S::shadowHeight>("shadowHeight")
        .setting<&S::downClipPlane>("downClipPlane")
        .setting<&S::shadowRange>("shadowRange")
        .setting<&S::mainRoleTrans>("mainRoleTrans")
        .setting<&S::maxShadowRange>("maxShadowRange");
}

}  // namespace client
