/*
 * Runs one drawing test from start to end inside a single call. `run` makes the object, lets the
 * subclass put up its planes through `make_material` and `add_plane`, then renders once;
 * `after_render` leads to `evaluate`, where the subclass reads the pixels. Whatever passed through
 * `own` is destroyed in `end`.
 */
#include "render/quality/capability_test.h"

#include <memory>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"
#include "render/effect_shader.h"

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;

constexpr std::string_view kLayer = "Shadow_Only";
const Vector3 kPlace{-1000, -1000, -1000};

}  // namespace

void CapabilityTest::run(const engine::ClassInfo& type, std::string_view object_name) {
    // At once, since another test may follow in this frame, at the same place.
    const auto destroy = [](SceneObject* object) { engine::destroy_now(object); };
    // The pointer destroys the object on each way out, also when the test throws. The cast below
    // needs `type` to be a class derived from `CapabilityTest`.
    const std::unique_ptr<SceneObject, decltype(destroy)> object(SceneObject::create(object_name));
    auto* const test = static_cast<CapabilityTest*>(object->add_component(type));
    if (test->CreateTestPlane()) test->CreateCamera()->render();
}

engine::Material* CapabilityTest::make_material(std::string_view shader_name) {
    engine::Shader* const shader = find_effect_shader(shader_name);
    // The name is compared too, so a shader found under another name can't pass for the one asked
    // for.
    if (!shader || shader->name() != shader_name || !check_effect_layer(kLayer)) return nullptr;
    return own(engine::make<engine::Material>(shader));
}

void CapabilityTest::add_plane(std::string_view name, engine::Mesh* mesh,
                               engine::Material* material, float lower) {
    SceneObject* const plane = own(SceneObject::create(name));
    plane->set_layer(engine::Layers::find(kLayer));
    plane->transform().set_position(kPlace - Vector3(0, lower, 0));
    plane->add_component<engine::MeshFilter>()->set_mesh(mesh);
    plane->add_component<engine::MeshRenderer>()->set_shared_material(material);
}

engine::Camera* CapabilityTest::CreateCamera() {
    auto* const camera = object().add_component<engine::Camera>();
    // Switched off, as the one picture comes from the explicit `render` call in `run`.
    camera->set_enabled(false);
    // From 5 above, 10 degrees see a square less than 1 wide, so a plane of 24 x 24 fills every
    // pixel, even one lying 2 lower.
    camera->set_field_of_view(10);
    camera->set_far_plane(30);
    camera->set_layers(engine::Layers::mask({kLayer}));
    camera->set_background({0, 0, 0, 1});
    camera->allow_hdr = camera->allow_msaa = false;
    camera->set_target(own(
        engine::make<engine::RenderTexture>(engine::RenderTextureFormat{texWidth, texHeight, 32})));
    camera->target()->set_name(class_info().name());
    transform().set_euler_angles({90, 0, 0});
    transform().set_position(kPlace + Vector3(0, 5, 0));
    return camera;
}

const engine::Texture2D& CapabilityTest::read_picture(engine::TextureFormat format) {
    auto* const picture = own(engine::make<engine::Texture2D>(texWidth, texHeight, format));
    // The call names no source, so its moment matters: the tests make it from `evaluate`, just
    // after their camera has rendered.
    engine::Graphics::read_pixels({0, 0, texWidth, texHeight}, *picture);
    return *picture;
}

void CapabilityTest::end() {
    for (const auto& made : made_) engine::destroy_now(made.get());
}

void CapabilityTest::describe(engine::Describe<CapabilityTest>& c) { c.base<Component>(); }

}  // namespace client
