// A main camera, "eye" to scripts, with the sample's shaders and a colour table that changes
// nothing.
#pragma once

#include "engine/application/device.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/sky_base.h"
#include "tests/support/client_fixture.h"

namespace client {

using namespace engine;

// Blue, with a sun where its transform stands.
class SmallSky : public SkyBase {
public:
    LightShaftParam shafts;

    std::optional<Look> look() const override { return Look{50, 0.5f, shafts}; }
    static void describe(Describe<SmallSky>& c);
};

class StackTest : public ClientTest {
public:
    StackTest();

    Ref<Camera> eye;
    Ref<HDRHelper> stack;
    std::string color_table = "{}";  // its recipe

    // From Lua, as "stack".
    void add_stack();
    // Gives it to the stack; "sky" to scripts.
    SmallSky* add_sky();

    // A square that faces the camera, of one colour or with so many checks along a side.
    static MeshRenderer* show(Vector3 place, float size, Color color, float checks = 0);
    static Material* material(std::string_view shader_text);
};

}  // namespace client
