// A small stage for drawing tests: a recorder, a shader, a quad, and objects that show it.
#pragma once

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/scene.h"
#include "tests/support/client_fixture.h"

namespace engine {

// The pass declares FOG and TINT, so these are the keywords that can select a program in tests
// using this shader.
inline constexpr std::string_view kPlainShader = R"(
shader "Test/Plain"
property _MainTex texture white
property _Color color 1 1 1 1
tag RenderType Opaque
pass "Base"
keywords FOG TINT
)";

// Base for tests that draw: it puts a Recorder in place before the test body, so that draws can be
// read back from it, and offers short ways to build what a camera needs to see something.
class Stage : public client::ClientTest {
public:
    Stage() : recorder(Recorder::install()) {}

    static Shader* shader(std::string_view text) {
        return make<Shader>(ShaderDescription::parse(text));
    }

    // The plain shader is made on the first call and held in plain, so all materials from here
    // share it. Until then plain is empty.
    Material* material(std::string_view name, int queue = -1) {
        if (!plain) plain = shader(kPlainShader);
        Material* made = make<Material>(plain.get());
        made->set_name(name);
        made->set_queue(queue);
        return made;
    }

    // The object takes the material's name. A null material is allowed and gives a renderer
    // without one, on an object named "bare".
    MeshRenderer* show(Material* material, Vector3 position = {0, 0, 5}) {
        SceneObject* object = SceneObject::create(material ? material->name() : "bare");
        object->transform().set_position(position);
        object->add_component<MeshFilter>()->set_mesh(quad());
        auto* renderer = object->add_component<MeshRenderer>();
        renderer->set_shared_material(material);
        return renderer;
    }

    static Camera* camera(std::string_view name = "camera", float depth = 0) {
        auto* camera = SceneObject::create(name)->add_component<Camera>();
        camera->set_depth(depth);
        return camera;
    }

    static Mesh* quad() { return screen_quad(); }

    // The materials of all draws, in order; plain copies are "Engine/Copy".
    std::vector<std::string> drawn() const {
        // Names are read from the materials now, not at the time of the draw, so the materials
        // must still exist.
        std::vector<std::string> names;
        for (const auto& draw : recorder.draws()) names.push_back(draw.material->name());
        return names;
    }

    Recorder& recorder;
    Ref<Shader> plain;
};

using Names = std::vector<std::string>;

}  // namespace engine
