/*
 * Sets up a scene whose main camera and colour table are ready before a test adds more to it. The
 * constructor replaces two loaders of the ResCommon bridge, and these build the table from
 * `color_table` at the moment they are called, so a test can still change the recipe before the
 * table is first asked for. The stack and the sky are joined through Lua: `add_stack` sets the
 * global that `add_sky` then writes to, so the stack has to come first. Squares and the sky get
 * their shaders from the texts below, one shader for each name.
 */
#include "tests/support/stack_fixture.h"

#include "core/data/bytes.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/object/describe.h"
#include "render/effect_shader.h"
#include "script/lua_script_mgr.h"
#include "tools/color_table_writer/color_table_writer.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

// The parity of the two floored coordinates picks the dark checks. With _Checks 4, place (0.3,
// 0.1) becomes (1, 0), the sum is odd, and the colour is multiplied by 0.3. With _Checks 0 both
// are 0 and the colour stays as it is.
constexpr std::string_view kChecks = R"(
shader "Test/Checks"
property _MainTex texture white
property _Color color 1 1 1 1
property _Checks float 0
pass
cull off
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    uniform float _Checks;
    void main() {
        vec2 check = floor(place * _Checks);
        color_out = texture(_MainTex, place) * _Color;
        color_out.rgb *= 1.0 - 0.7 * mod(check.x + check.y, 2.0);
    }
end
)";

// The blue is mixed by world height: y = 12.5 lies halfway between the two colours.
constexpr std::string_view kSky = R"(
shader "Test/Sky"
property _Sun vector 0 0 1 0
pass
cull off
both
    varying vec3 world;
end
vertex
    void main() { world = to_world(position + vec3(0.0, 0.0, 0.8)); gl_Position = _ViewProjection * vec4(world, 1.0); }
end
fragment
    uniform vec4 _Sun;
    void main() {
        float sun = smoothstep(0.3, 0.05, distance(normalize(world), normalize(_Sun.xyz)));
        color_out = vec4(mix(vec3(0.3, 0.4, 0.55), vec3(0.05, 0.15, 0.45), world.y / 25.0) + sun * 1.2, 1.0);
    }
end
)";

// Runs the recipe as the only input of the colour table writer and copies out the first file of
// the named bundle. The copy is needed because `file` refers into the local `bundles`.
Bytes table_file(const std::string& recipe, const std::string& bundle) {
    const auto bundles = tools::kColorTableRecipe.write("", {{"color_table.json", recipe}});
    const std::string& file = bundles.at(bundle).front().second;
    return {file.begin(), file.end()};
}

}  // namespace

void SmallSky::describe(Describe<SmallSky>& c) { c.base<SkyBase>(); }

StackTest::StackTest() {
    sample_bundle("shader/shaderEX");
    eye = SceneObject::create("eye")->add_component<Camera>();
    eye->object().set_tag("MainCamera");
    eye->set_background({0.1f, 0.12f, 0.25f, 1});
    expose("eye", eye.get());
    forget_log();  // of starting scripts without a game

    ResCommon& bridge = ResCommon::instance();
    // Raw bytes carry no size or format, so these come from the caller, while the picture below
    // brings its own. Both loaders hold `this` and may be called only while the fixture lives.
    bridge.loadTextureFromBytes = [this](auto, int width, int height, TextureFormat format) {
        auto* const table = make<Texture2D>(width, height, format);
        EXPECT_TRUE(table->load_raw(table_file(color_table, "commonBytes/lut_bytes")));
        table->apply();
        return table;
    };
    bridge.loadTextureFromBundle = [this](auto) {
        return make<Texture2D>(*decode_image(table_file(color_table, "commonTexture/hdr_lut_png")));
    };
}

void StackTest::add_stack() {
    // Added from Lua so that the script global and the C++ reference mean the same component. It
    // relies on "eye", which the constructor has exposed.
    lua("stack = eye.object:AddComponent(HDRHelper)");
    stack = eye->object().component<HDRHelper>();
}

SmallSky* StackTest::add_sky() {
    auto* const sky = SceneObject::create("sky")->add_component<SmallSky>();
    // The sky's own transform serves as the sun, so moving one moves the other. The position has
    // to be set before _Sun is filled from it below.
    sky->sun = &sky->transform();
    sky->sun->set_position({-10, 8, 40});
    sky->skyMesh = screen_quad();
    sky->skyMat = material(kSky);
    sky->skyMat->set("_Sun", Vector4(sky->sun->position(), 0));
    sky->blitMat = make_effect_material("V/Environ/Blit");
    sky->lightshaftMat = make_effect_material("V/Environ/LightShafts");
    sky->clearlightshaftMat = make_effect_material("V/Environ/ClearLightShafts");
    sky->shafts.thresholdColorSun = Gradient({{{0.6f, 0.6f, 0.6f, 1}, 0}}, {});
    sky->shafts.lightShaftsColorSun = Gradient({{{1, 1, 0, 1}, 0}, {{1, 0.5f, 1, 1}, 1}}, {});
    expose("sky", sky);
    // Needs the Lua global "stack", so `add_stack` must have run, and "sky" must be exposed by
    // now.
    lua("stack.skyMgr = sky");
    return sky;
}

Material* StackTest::material(std::string_view shader_text) {
    ShaderDescription description = ShaderDescription::parse(shader_text);
    // A shader that already has this name is used again and the new text is dropped, so two
    // different texts need two names. The name is read before the description is moved from.
    Shader* const known = Shader::find(description.name);
    return make<Material>(known ? known : make<Shader>(std::move(description)));
}

MeshRenderer* StackTest::show(Vector3 place, float size, Color color, float checks) {
    SceneObject* const object = SceneObject::create("square");
    object->transform().set_position(place);
    // The scale is half the size, which fits a quad two units wide: size 3 gives 1.5.
    object->transform().set_local_scale(Vector3(size / 2));
    object->add_component<MeshFilter>()->set_mesh(screen_quad());
    auto* const renderer = object->add_component<MeshRenderer>();
    // Each square gets a material of its own, so its colour and checks don't reach the others,
    // though they share one shader.
    renderer->set_shared_material(material(kChecks));
    renderer->shared_material()->set("_Color", color);
    renderer->shared_material()->set("_Checks", checks);
    return renderer;
}

}  // namespace client
