/*
 * Builds the light on the first `open`, as a flat mesh or a projector, and keeps it until `end`.
 * Later calls of `open` only refresh its settings. Whether it shows depends on two flags, set by
 * `open` and `close` and by `hide`, which `show` combines, so either can change while the other
 * holds the light dark. Its place changes only through `follow`.
 */
#include "model/state/head_light.h"

#include "core/settings/common_const.h"
#include "engine/graphics/marks/projector.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"
#include "render/quality/common_static_mesh.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::Vector3;

constexpr const char* kLight = "model/auxTexture/commonTexture/Light_png.kessab";
constexpr const char* kFalloff = "model/auxTexture/commonTexture/CharacterShadowFadeout_png.kessab";

// Clamped, so that the picture doesn't repeat outside its edges when it is projected. Null passes
// through if the texture is missing.
engine::Texture* clamped(const char* bundle) {
    engine::Texture* const texture = SyncResLoader::LoadTextureFromBundle(bundle);
    if (texture) texture->set_wrap(engine::WrapMode::kClamp);
    return texture;
}

}  // namespace

// `follow` runs only for a new light, after the builder has set the offset that it adds. For an
// existing projector a new offset is stored here and takes effect with the next `follow`.
void HeadLight::open(const Settings& settings, Vector3 model_position) {
    if (!mHeadLight) {
        CommonConst::Use2DHeadLight ? OpenHeadLight2D(settings) : OpenHeadLight3D(settings);
        follow(model_position);
    }
    is_open_ = true;
    show();
    // The flat picture has no projector, so for it a repeated `open` changes intensity and colour
    // but not its shape.
    if (auto* projector = mHeadLight->component<engine::Projector>()) {
        projector->far_plane = settings.farClip;
        projector->aspect = settings.aspect;
        mHeadLightOffset = settings.offset;
    }
    if (!material_) return;
    material_->set(ShaderManager::IntensityId, settings.intensity);
    material_->set(ShaderManager::ColorId, settings.color);
}

// `open` comes here only without a light object, so `end` is there for a material that may be left
// over from an earlier one.
void HeadLight::create(std::string_view name, std::string_view shader) {
    end();
    mHeadLight = engine::SceneObject::create(name);
    mHeadLight->keep_across_scenes();
    material_ = engine::make<engine::Material>(ShaderManager::Instance().FindShader(shader));
}

void HeadLight::OpenHeadLight2D(const Settings& settings) {
    create("HeadLight2D", "V/Scene/SpriteAdditiveOrder5");
    material_->set_main_texture(SyncResLoader::LoadTextureFromBundle(kLight));
    // The aspect shortens z alone: size 8 and aspect 2 give a scale of 2, 2, 1.
    const float scale = settings.size * 0.25f;
    mHeadLight->transform().set_local_scale({scale, scale, scale / settings.aspect});
    mHeadLight->add_component<engine::MeshFilter>()->set_mesh(
        CommonStaticMesh::sharedHeadLightMesh());
    mHeadLight->add_component<engine::MeshRenderer>()->set_shared_material(material_.get());
}

void HeadLight::OpenHeadLight3D(const Settings& settings) {
    create("HeadLight3D", "V/ModelEffect/ProjectorLight");
    material_->set("_FalloffTex", clamped(kFalloff));
    material_->set("_ShadowTex", clamped(kLight));
    auto* const projector = mHeadLight->add_component<engine::Projector>();
    projector->material = material_;
    projector->near_plane = 0.1f;
    projector->orthographic_size = settings.size;
    projector->ignored_layers = static_cast<std::uint32_t>(settings.ignoreLayers);
    mHeadLightOffset = settings.offset;
    // A quarter turn about x points the projector straight down.
    mHeadLight->transform().set_euler_angles({90, 0, 0});
}

void HeadLight::close() {
    is_open_ = false;
    show();
}

void HeadLight::hide(bool hidden) {
    hidden_ = hidden;
    show();
}

void HeadLight::show() {
    if (mHeadLight) mHeadLight->set_active(is_open_ && !hidden_);
}

// The flat picture takes only x and z from the model, so it stays level when the model rises or
// sinks, and ignores the offset.
void HeadLight::follow(Vector3 model_position) {
    if (!mHeadLight) return;
    const float level = float(CommonConst::WaterHeight) + float(CommonConst::deltaHeight / 2);
    mHeadLight->transform().set_position(CommonConst::Use2DHeadLight
                                             ? Vector3(model_position.x, level, model_position.z)
                                             : model_position + mHeadLightOffset);
}

void HeadLight::end() {
    destroy(std::exchange(mHeadLight, nullptr).get());
    destroy(std::exchange(material_, nullptr).get());
}

}  // namespace client
