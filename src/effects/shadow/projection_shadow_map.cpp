/*
 * Draws the skinned renderers of registered objects into one texture, seen from a camera that
 * stands back along the light, and hands the texture and its matrix to shaders as globals.
 * `enable` makes the camera, command buffer and map; `disable` puts a black texture in the map's
 * place. Each `update` moves the camera, eases its size, publishes the matrix and looks for
 * changes among the casters. The recorded draws are reused from frame to frame until a caster
 * changes or `forceChange` is set.
 */
#include "effects/shadow/projection_shadow_map.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "core/log/vlog.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene_object.h"
#include "render/effect_shader.h"
#include "render/light_camera.h"
#include "render/lighting/shader_global_ctrl.h"
#include "render/mirror.h"

namespace client {
namespace {

using engine::Camera;
using engine::Material;
using engine::Ref;
using engine::Renderer;
using engine::SceneObject;
using engine::Vector3;

const engine::Property kMap{"_ShadowMapTex"}, kToMap{"_shadowMapProjectionMatrix"};

constexpr int kSideOfLevel = 1024;
constexpr float kHighestLevel = 64;  // beyond any device

bool is_of_particles(const Ref<Material>& material) {
    return material && material->shader() &&
           material->shader()->name().find("Particles/") != std::string::npos;
}

// Also those that are switched off.
template <typename Visit>
void each_skin(const engine::Transform& tree, const Visit& visit) {
    for (engine::Component* component : tree.object().all_components()) {
        if (auto* skin = engine::as<engine::SkinnedMeshRenderer>(component)) visit(*skin);
    }
    for (const engine::Transform* child : tree.children()) each_skin(*child, visit);
}

bool shows_only_particles(const Renderer& renderer) {
    const auto& materials = renderer.shared_materials();
    // `all_of` is true for an empty list, so a renderer without materials is ruled out first.
    return !materials.empty() && std::ranges::all_of(materials, is_of_particles);
}

float distance_from(const engine::Plane& plane, Vector3 point) {
    return std::abs(glm::dot(plane.normal, point) + plane.distance);
}

}  // namespace

const engine::Reset ProjectionShadowMap::reset_{s_instance, enableShadow};

ProjectionShadowMap::ProjectionShadowMap() = default;
ProjectionShadowMap::~ProjectionShadowMap() = default;

ProjectionShadowMap* ProjectionShadowMap::instance() {
    if (!s_instance) {
        SceneObject* const home = SceneObject::create("ProjcectionShadowMap");
        home->keep_across_scenes();
        s_instance = home->add_component<ProjectionShadowMap>();
    }
    return s_instance.get();
}

void ProjectionShadowMap::EnableShadow(bool on) {
    enableShadow = on;
    instance()->set_enabled(on);
}

void ProjectionShadowMap::OpenSceneShadow(bool open) {
    // `update` goes on while the camera is off, so the matrix and the draws are current when it is
    // opened again.
    if (enabled() && m_shadowMapCamera) m_shadowMapCamera->set_enabled(open);
}

void ProjectionShadowMap::enable() {
    Camera* camera = object().component<Camera>();
    if (!camera) camera = object().add_component<Camera>();
    m_shadowMapCamera = camera;
    set_up_light_camera(*camera, -1, 8);
    camera->set_near_plane(1);
    camera->set_far_plane(m_farPlane);
    // With no layers the camera draws nothing of the scene by itself; the casters come from the
    // command buffer.
    camera->set_layers(0);
    camera->set_enabled(true);
    m_commandBuffer = std::make_shared<engine::CommandBuffer>("SceneShadowMapCommandBuffer");
    if (!obj2Render.empty()) forceChange = true;  // they would cast nothing until one of them left

    // The camera needs a map, also after a level that makes none.
    ChangeShadowMapQuality(std::max(1.0f, m_mapLevel));
}

void ProjectionShadowMap::disable() {
    if (!m_blackTex) {
        m_blackTex = engine::make<engine::Texture2D>(1, 1);
        m_blackTex->set_pixel(0, 0, engine::Color{0, 0, 0, 1});
        m_blackTex->apply(false);
    }
    engine::shader_globals().set(kMap, m_blackTex.get());
    release_target(renderTexture, m_shadowMapCamera.get());
    // `enable` reuses a camera that it finds on the object, and after a delayed destruction it
    // would find this dying one.
    engine::destroy_now(m_shadowMapCamera.get());  // `enable` may follow in this frame
}

void ProjectionShadowMap::end() {
    engine::destroy(m_ShadowMaterial.get());
    engine::destroy(m_blackTex.get());
}

// ---- The map ----

void ProjectionShadowMap::set_mapLevel(float level) {
    // The assignment sits inside the test: while switched off, neither the level nor the map
    // changes.
    if (enabled()) ChangeShadowMapQuality(m_mapLevel = level);
}

void ProjectionShadowMap::ChangeShadowMapQuality(float level) {
    if (!(level >= 1)) return;
    if (!m_shadowMapCamera) return release_target(renderTexture, nullptr);
    // The limit comes before the conversion, so a huge level can't overflow the int. Level 2.7
    // gives 2 * 1024 = 2048, and 100 is held at 64 * 1024 = 65536.
    const int side = int(std::min(level, kHighestLevel)) * kSideOfLevel;
    replace_target(renderTexture, m_shadowMapCamera.get(), "SceneShadowMap",
                   {side, side, 0, engine::PixelFormat::kR8}, engine::FilterMode::kPoint);
    engine::shader_globals().set(kMap, renderTexture.get());
}

int ProjectionShadowMap::GetNearSize(float s) {
    // Zero, negative and NaN give 0, and thus the least result, 2. For 1.5 the side is 1536 and
    // the result 2048. The highest side, 65536, is itself a power of two.
    const float side = s > 0 ? std::min(s, kHighestLevel) * kSideOfLevel : 0;
    return int(std::bit_ceil(std::max(unsigned(side), 2u)));
}

Material* ProjectionShadowMap::ShadowMaterial() {
    if (!m_ShadowMaterial) m_ShadowMaterial = make_effect_material("Hidden/V/Scene/ShadowReplace");
    return m_ShadowMaterial.get();
}

// ---- The light and the square ----

void ProjectionShadowMap::set_sceneLightDirection(Vector3 direction) {
    direction = engine::direction_of(direction);
    // The slope is replaced and only the horizontal heading kept. For a heading of (0.6, 0, 0.8)
    // and a length of 0.5, the light runs along (0.3, -1, 0.4): a point one unit up casts its
    // shadow half a unit away. With a length of 0 or less the given slope stays.
    if (m_shadowLength > 0 && !SceneShadowWithLight) {
        const Vector3 heading = engine::direction_of(Vector3(direction.x, 0, direction.z));
        direction = engine::direction_of(heading * m_shadowLength - engine::kUp);
    }
    m_sceneLightDirection = direction;
}

void ProjectionShadowMap::UpdateSceneLightDirection() {
    if (const ShaderGlobalCtrl* scene = ShaderGlobalCtrl::Instance()) {
        set_sceneLightDirection(-scene->gMainLightDir);
    }
}

void ProjectionShadowMap::set_shadowLength(float length) {
    m_shadowLength = length;
    // Puts the stored direction through the setter again, so the new slope counts at once. The
    // slope first given isn't remembered: a length of 0 keeps the last one.
    set_sceneLightDirection(m_sceneLightDirection);
}

void ProjectionShadowMap::set_shadowHeight(float height) {
    m_shadowHeight = height;
    // The main role is `height` in front of the camera, midway to the far plane: with 10, the
    // plane is at 20.
    m_farPlane = 2 * height;
    if (m_shadowMapCamera) m_shadowMapCamera->set_far_plane(m_farPlane);
}

void ProjectionShadowMap::update() {
    if (!m_mainCameraTrans || !m_shadowMapCamera) return;
    if (mainRoleTrans) follow_main_role();
    if (mainRoleTrans && Camera::main()) resize_square();
    // After the resizing, or shadows would swim while the square eases.
    engine::shader_globals().set(kToMap, world_to_picture(*m_shadowMapCamera));
    look_for_parts();
    // A forced recording skips `check_casters` and uses the flags of the last check. Casters that
    // have moved since are found by the next check and recorded then.
    if (forceChange || check_casters()) record_casters();
}

void ProjectionShadowMap::follow_main_role() {
    engine::Transform& light = transform();
    light.set_position(mainRoleTrans->position() - m_sceneLightDirection * m_shadowHeight);
    light.set_forward(m_sceneLightDirection);
    // Both planes hold the camera's view axis, which runs through the main role. A caster's
    // distance from them is its offset across and up the square, whatever its depth.
    leftPlane = plane_through(light.position(), light.right());
    topPlane = plane_through(light.position(), light.up());
}

void ProjectionShadowMap::resize_square() {
    const float distance = glm::distance(m_mainCameraTrans->position(), mainRoleTrans->position());
    // A distance of 10 gives about 9.45. The limits of 4 and 14 are reached at distances of about
    // 4 and 15; a `CameraSize` above 0 isn't limited.
    const float fitting = std::ceil((distance * 0.90909f + 0.3636f) * 10000) / 10000;
    cameraSize = CameraSize > 0 ? float(CameraSize) : std::max(4.0f, std::min(fitting, 14.0f));
    // Compared with the size at the last jump, not in the last frame, so slow drifting adds up:
    // from 9, a size of 9.8 does nothing, but 10.1 forces a recording.
    if (std::abs(cameraSize - lastCheckCameraSize) > 1) {
        forceChange = true;
        lastCheckCameraSize = cameraSize;
    }
    // Closes a tenth of the gap in each frame, from 8 toward 10 by way of 8.2 and 8.38, then
    // snaps. `check_casters` measures against the target size, not this eased one.
    const float size = m_shadowMapCamera->orthographic_size();
    m_shadowMapCamera->set_orthographic_size(
        std::abs(cameraSize - size) >= 0.005f ? std::lerp(size, cameraSize, 0.1f) : cameraSize);
}

// ---- The casters ----

bool ProjectionShadowMap::CullingObjectInfo::look_for_parts() {
    // Walks the tree in step with the stored parts, so the order of `each_skin` matters. A
    // renderer that is new, gone, moved or has another number of materials breaks the match; the
    // final count catches parts missing at the end. A material exchanged for another goes
    // unnoticed.
    std::size_t found = 0;
    bool known = true;
    each_skin(object->transform(), [&](Renderer& skin) {
        known = known && found < parts.size() && parts[found].renderer.get() == &skin &&
                parts[found].materials == skin.shared_materials().size();
        ++found;
    });
    if (known && found == parts.size()) return false;
    parts.clear();
    each_skin(object->transform(), [this](Renderer& skin) {
        parts.push_back({&skin, skin.shared_materials().size()});
    });
    // The new parts start with `casts` off, so their flags are worked out again. Outside the
    // square there is nothing to record, hence the result.
    enter_or_leave(isIn);
    return isIn;
}

bool ProjectionShadowMap::CullingObjectInfo::enter_or_leave(bool is_in) {
    isIn = is_in;
    bool changed = false;
    for (Part& part : parts) {
        const bool casts = isIn && part.renderer && part.renderer->active();
        changed |= std::exchange(part.casts, casts) != casts;
    }
    return changed;
}

bool ProjectionShadowMap::CullingObjectInfo::casts(const Material& material) const {
    // The entry must contain the material's name, not the other way round: "body_02" also covers a
    // material named "body". Hidden names win over `renderMats`.
    const auto names_it = [&](const std::string& entry) {
        return entry.find(material.name()) != std::string::npos;
    };
    return (renderMats.empty() || std::ranges::any_of(renderMats, names_it)) &&
           std::ranges::none_of(notShowMats, names_it);
}

ProjectionShadowMap::CullingObjectInfo* ProjectionShadowMap::find(const SceneObject* object) {
    const auto found = std::ranges::find_if(
        obj2Render, [&](const CullingObjectInfo& caster) { return caster.object.get() == object; });
    // A caster whose object is gone holds null too, and a null `object` must not match it.
    return object && found != obj2Render.end() ? &*found : nullptr;
}

void ProjectionShadowMap::AddSceneObject(SceneObject* object, std::optional<Names> renderMats) {
    if (!enabled() || !object || find(object)) return;
    obj2Render.push_back({object, renderMats.value_or(Names()), {}});
    // The caster starts outside, so it isn't drawn until `check_casters` finds it in the square.
    obj2Render.back().look_for_parts();
}

void ProjectionShadowMap::SetShadowObjHide(SceneObject* object, const Names& hide) {
    if (!enabled()) return;
    if (!object) return VLog::Log("SetShadowObjHide obj is null!");
    CullingObjectInfo* const caster = find(object);
    if (!caster) return;
    // Replaces the earlier list, so an empty `hide` lifts the hiding. Names are stored, not
    // renderers: a material of the same name elsewhere on the caster stops casting too.
    Names& hidden = caster->notShowMats = {};
    for (const std::string& path : hide) {
        const engine::Transform* const child = object->transform().find(path);
        if (!child) continue;
        for (const Renderer* renderer : child->object().components_in_children<Renderer>()) {
            for (const auto& material : renderer->shared_materials()) {
                if (material && !std::ranges::count(hidden, material->name())) {
                    hidden.push_back(material->name());
                }
            }
        }
    }
}

void ProjectionShadowMap::RemoveSceneObjectFromShadow(SceneObject* object) {
    if (!enabled()) return;
    std::erase_if(obj2Render, [&](const auto& caster) { return caster.object.get() == object; });
    forceChange = true;
}

void ProjectionShadowMap::Clear() {
    if (m_commandBuffer) m_commandBuffer->clear();
    if (m_shadowMapCamera) m_shadowMapCamera->remove_all_commands();
    objList.clear();
    forceChange = true;
}

void ProjectionShadowMap::look_for_parts() {
    // With three casters, each is looked at in every third frame. The wrap also catches an index
    // left beyond the end of a shortened list.
    if (++looked_at_ >= obj2Render.size()) looked_at_ = 0;
    if (obj2Render.empty() || !obj2Render[looked_at_].object) return;
    forceChange |= obj2Render[looked_at_].look_for_parts();
}

// Whether any casts more or less than before, which is then to be recorded in this frame.
bool ProjectionShadowMap::check_casters() {
    bool changed = false;
    for (auto caster = obj2Render.begin(); caster != obj2Render.end(); ++caster) {
        if (!caster->object) {
            // The iterator is no longer valid after this, so the loop ends. Flags that were
            // already updated won't count as changes again, so `forceChange` carries the news
            // over.
            obj2Render.erase(caster);
            forceChange = changed;  // in the next frame
            return false;
        }
        const Vector3 place = caster->object->transform().position();
        const float away =
            std::max(distance_from(leftPlane, place), distance_from(topPlane, place));
        // Entering and leaving have different limits, so a caster wavering at the edge doesn't
        // cause a recording each time: with a size of 8 and `aoi` 1, it enters below 8 and leaves
        // above 9.
        const bool is_in = away < cameraSize || (caster->isIn && away <= cameraSize + aoi);
        changed |= caster->enter_or_leave(is_in);
    }
    return changed;
}

void ProjectionShadowMap::record_casters() {
    forceChange = false;
    std::erase_if(obj2Render, [](const CullingObjectInfo& caster) { return !caster.object; });
    m_commandBuffer->clear();
    m_commandBuffer->clear_target(false, true, {0, 0, 0, 1});
    for (const CullingObjectInfo& caster : obj2Render) {
        for (const auto& [renderer, count, casts] : caster.parts) {
            if (!casts || !renderer) continue;
            // Particles are left out beside other parts, but drawn when they are the caster's only
            // part.
            if (caster.parts.size() > 1 && shows_only_particles(*renderer)) continue;
            const auto& materials = renderer->shared_materials();
            for (std::size_t slot = 0; slot < materials.size(); ++slot) {
                if (!materials[slot] || !caster.casts(*materials[slot])) continue;
                m_commandBuffer->draw_renderer(renderer.get(), ShadowMaterial(), int(slot));
            }
        }
    }
    // Without the removal, each recording would attach the same buffer once more.
    m_shadowMapCamera->remove_all_commands();
    m_shadowMapCamera->add_commands(engine::CameraEvent::kBeforeEffects, m_commandBuffer);
}

void ProjectionShadowMap::describe(engine::Describe<ProjectionShadowMap>& c) {
    using Self = ProjectionShadowMap;
    // Scripts use the quoted names: `m_mainCameraTrans` is `MainCameraTrans` there. Assigning a
    // property with a setter runs it.
    c.base<Component>()
        .property<&Self::instance>("instance")
        .property<&Self::SceneShadowWithLight>("SceneShadowWithLight")
        .property<&Self::renderTexture>("renderTexture")
        .property<&Self::mainRoleTrans>("mainRoleTrans")
        .property<&Self::CameraSize>("CameraSize")
        .property<&Self::aoi>("aoi")
        .property<&Self::objList>("objList")
        .property<&Self::m_mainCameraTrans>("MainCameraTrans")
        .property<&Self::mapLevel, &Self::set_mapLevel>("mapLevel")
        .property<&Self::sceneLightDirection, &Self::set_sceneLightDirection>("sceneLightDirection")
        .property<&Self::shadowHeight, &Self::set_shadowHeight>("shadowHeight")
        .property<&Self::shadowLength, &Self::set_shadowLength>("shadowLength")
        .function<&Self::EnableShadow>("EnableShadow", "on")
        .function<&Self::GetEnableShadow>("GetEnableShadow")
        .function<&Self::ChangeShadowMapQuality>("ChangeShadowMapQuality", "level")
        .function<&Self::AddSceneObject>("AddSceneObject", "object, renderMats")
        .function<&Self::SetShadowObjHide>("SetShadowObjHide", "object, hide")
        .function<&Self::RemoveSceneObjectFromShadow>("RemoveSceneObjectFromShadow", "object")
        .function<&Self::Clear>("Clear")
        .function<&Self::OpenSceneShadow>("OpenSceneShadow", "open")
        .function<&Self::enable>("OnEnable")
        .function<&Self::disable>("OnDisable");
}

}  // namespace client
