// A small scene with the sample's shaders for maps. Its main camera, "eye" to scripts, looks down
// on the origin from the front.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/content/bundle.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/lights/light.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "script/lua_script_mgr.h"
#include "tests/support/client_fixture.h"
#include "tests/support/picture.h"

namespace client {

using namespace engine;

// Builds the scene anew for each test, which then adds its own boxes. A test that logs an error
// fails in the destructor, unless it forgets the log before it ends.
class Yard : public ClientTest {
public:
    Yard() {
        // A layer's number is its place in this list, so Plants is 3. Layer distances are indexed
        // by that number.
        Layers::read(R"(["Default", "Water", "Terrain", "Plants"])");
        sample_bundle("shader/shaderEX");
        sample_bundle("map/shader_bake");
        eye = SceneObject::create("eye")->add_component<Camera>();
        eye->object().set_tag("MainCamera");
        eye->set_background({0.5f, 0.68f, 0.85f, 1});
        look({0, 2.2f, -5.5f}, {0, 0, 0});
        Transform& sun = SceneObject::create("sun")->transform();
        sun.set_forward({0.3f, -0.6f, 0.7f});
        sun.object().add_component<Light>()->intensity = 0.7f;
        RenderSettings::ambient_sky_color = {0.55f, 0.58f, 0.62f, 1};
        expose("eye", eye.get());
        // Drops what the set-up logged, so the destructor judges the test's own messages.
        forget_log();
    }
    ~Yard() override { EXPECT_THAT(errors(), testing::IsEmpty()); }

    Ref<Camera> eye;

    void look(Vector3 from, Vector3 at) const {
        eye->transform().set_position(from);
        eye->transform().look_at(at);
    }

    // Makes a cube of side 1 and leaves the size to the object's scale. The mesh and the material
    // are new for each box, so a test may change one box's material without touching another's.
    static MeshRenderer* box(Vector3 middle, Vector3 size, Color color,
                             const char* shader = "Sample/Lit") {
        MeshData data;
        data.triangles.resize(1);
        for (int side = 0; side < 6; ++side) {
            Vector3 out(0), along(0);
            // side / 2 is the axis and side % 2 the direction: side 3 gives out = +y, along = z
            // and across = y × z = +x.
            out[side / 2] = side % 2 ? 1.0f : -1.0f;
            along[(side / 2 + 1) % 3] = 1;
            const Vector3 across = glm::cross(out, along);
            // along × across equals out for both directions of an axis, because across is made
            // from out. One corner order therefore winds all six faces the same way.
            for (const int corner : {0, 1, 2, 2, 1, 3})
                data.triangles[0].push_back(side * 4 + corner);
            for (const Vector3 corner :
                 {-along - across, along - across, across - along, along + across}) {
                // out and corner hold -1 or 1 on separate axes, so halving them puts the faces 0.5
                // from the middle. Sides share no corners, since their normals differ.
                data.positions.push_back((out + corner) / 2.0f);
                data.normals.push_back(out);
            }
        }
        SceneObject* const object = SceneObject::create("box");
        object->transform().set_position(middle);
        object->transform().set_local_scale(size);
        object->add_component<MeshFilter>()->set_mesh(make<Mesh>());
        object->component<MeshFilter>()->mesh()->assign(data);
        auto* const renderer = object->add_component<MeshRenderer>();
        renderer->set_shared_material(make<Material>(Shader::find(shader)));
        renderer->shared_material()->set("_Color", color);
        return renderer;
    }

    // The draws of the next frame.
    std::vector<Recorder::Record> next_draws() {
        // The recorder has to be in place before the frame whose draws it returns.
        Recorder& recorder = Recorder::install();
        frame();
        return recorder.draws();
    }
    static testing::AssertionResult shows(const std::string& name) {
        return looks_like(Graphics::capture(), name, "scenery/pictures");
    }
};

}  // namespace client
