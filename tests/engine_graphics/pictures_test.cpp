/*
 * Draws whole scenes off screen at 256 by 192 and compares the captured picture, mostly with a
 * stored one through looks_like, and in two tests with a capture taken earlier in the same test.
 * The shaders at the top cover lighting, clipping with blending, stencil and full-screen passes.
 * The fixture sets the light as a global and offers the meshes, textures and cameras that the
 * scenes are put together from.
 */
#include "engine/application/device.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/shading/shader_warm_up.h"
#include "stage.h"
#include "tests/support/picture.h"

using namespace engine;

namespace {

// A side that faces the light gets the full color, one turned away keeps a quarter of it. The
// light direction points away from the light, hence the minus, and facing is normalized again
// because interpolation between corners can shorten it.
constexpr std::string_view kLit = R"(
shader Lit
property _Color color 1 1 1 1
pass
both
    varying vec3 facing;
end
vertex
    void main() { facing = to_world_direction(normal); gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color, _LightDirection;
    void main() {
        float light = max(dot(normalize(facing), -normalize(_LightDirection.xyz)), 0.0);
        color_out = vec4(_Color.rgb * (0.25 + 0.75 * light), 1.0);
    }
end
)";

// Soft edges around a part of the quad, as panels clip what is in them.
constexpr std::string_view kClipped = R"(
shader Clipped
property _MainTex texture white
property _Color color 1 1 1 1
property _ClipRange vector 0 0 1 1
tag Queue Transparent
blend source_alpha one_minus_source_alpha
depth_write off
pass
keywords SOFT
both
    varying vec2 place, within;
end
vertex
    uniform vec4 _MainTex_ST, _ClipRange;
    void main() {
        place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
        within = position.xy * _ClipRange.zw + _ClipRange.xy;
        gl_Position = to_clip(position);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    void main() {
        color_out = texture(_MainTex, place) * _Color;
        vec2 edge = 1.0 - abs(within);
    #ifdef SOFT
        color_out.a *= clamp(min(edge.x, edge.y) * 4.0, 0.0, 1.0);
    #else
        if (min(edge.x, edge.y) < 0.0) discard;
    #endif
    }
end
)";

// The names in brackets are filled in from the material, so the same shader can write the stencil
// mask or be limited by it.
constexpr std::string_view kFlat = R"(
shader Flat
property _Color color 1 1 1 1
cull off
stencil [_Stencil]
stencil_test [_StencilTest]
stencil_pass [_StencilPass]
color_mask [_ColorMask]
pass
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color;
    void main() { color_out = _Color; }
end
)";

// Both passes share the varying declared before them. "Shift" averages two samples to the left and
// right and is a plain copy when _Shift is 0. "Swap" rotates the colors where something was drawn
// and paints a gradient where the depth is still 1, the cleared value.
constexpr std::string_view kScreen = R"(
shader Screen
property _MainTex texture white
cull off
depth_test always
depth_write off
both
    varying vec2 place;
end
pass "Shift"
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
    uniform sampler2D _MainTex;
    uniform float _Shift;
    void main() {
        color_out = 0.5 * (texture(_MainTex, place + vec2(_Shift, 0.0)) +
                           texture(_MainTex, place - vec2(_Shift, 0.0)));
    }
end
pass "Swap"
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
    uniform sampler2D _MainTex, _SceneDepth;
    void main() {
        float depth = texture(_SceneDepth, place).r;
        color_out = depth < 1.0 ? texture(_MainTex, place).gbra : vec4(place, 0.0, 1.0);
    }
end
)";

struct Pictures : Stage {
    Pictures() {
        draw_off_screen(256, 192);
        shader_globals().set("_LightDirection", Vector4(1, -2, 1.5f, 0));
    }

    Material* colored(Shader* shader, Color color) {
        Material* made = make<Material>(shader);
        made->set("_Color", color);
        return made;
    }

    // Builds a cube of side 1 with four corners of its own per side, 24 in all, because corners
    // shared between sides could not carry a different normal for each.
    static Mesh* cube() {
        const Vector3 sides[]{{1, 0, 0}, {-1, 0, 0}, {0, 1, 0}, {0, -1, 0}, {0, 0, 1}, {0, 0, -1}};
        std::vector<Vector3> positions, normals;
        std::vector<std::int32_t> triangles;
        for (const Vector3& out : sides) {
            // For the top and bottom the usual up direction would be parallel to out and the cross
            // product below would be zero, so forward takes its place.
            const Vector3 up = out.y == 0 ? kUp : kForward;
            const Vector3 right = glm::cross(up, -out);  // as one looks at that side
            const auto first = std::int32_t(positions.size());
            // Lower left, upper left, upper right, lower right as seen from outside. The index
            // pattern 0 1 2, 0 2 3 depends on this order for the winding, and with it for culling.
            for (const auto& [x, y] : {std::pair(-1, -1), {-1, 1}, {1, 1}, {1, -1}}) {
                positions.push_back((out + right * float(x) + up * float(y)) * 0.5f);
                normals.push_back(out);
            }
            for (const int i : {0, 1, 2, 0, 2, 3}) triangles.push_back(first + i);
        }
        Mesh* made = make<Mesh>();
        made->set_positions(positions);
        made->set_normals(normals);
        made->set_triangles(0, std::span<const std::int32_t>(triangles));
        made->recalculate_bounds();
        return made;
    }

    // Starts from what show() makes and replaces its mesh, so the object must already have a
    // MeshFilter.
    MeshRenderer* place(Mesh* mesh, Material* material, Vector3 position, Vector3 scale = {1, 1, 1},
                        Vector3 angles = {0, 0, 0}) {
        MeshRenderer* shown = show(material, position);
        shown->object().component<MeshFilter>()->set_mesh(mesh);
        shown->transform().set_local_scale(scale);
        shown->transform().set_euler_angles(angles);
        return shown;
    }

    // A letter F on a light ground, which shows when it is mirrored or upside down.
    static Texture2D* letter() {
        constexpr std::string_view rows[]{"........", ".#####..", ".#......", ".####...",
                                          ".#......", ".#......", ".#......", "........"};
        Texture2D* made = make<Texture2D>(8, 8);
        // Without smoothing the edges of the letter stay hard when it is enlarged.
        made->set_filter(FilterMode::kPoint);
        for (int y = 0; y < 8; ++y) {
            for (int x = 0; x < 8; ++x) {
                // The rows are written from the top down while y counts upwards from the bottom: y
                // 6 takes rows[1], the top bar of the letter.
                const bool ink = rows[7 - y][std::size_t(x)] == '#';
                made->set_pixel(x, y, ink ? Color{0.1f, 0.1f, 0.4f, 1} : Color{1, 0.9f, 0.6f, 1});
            }
        }
        made->apply(false);
        return made;
    }

    // In this view the size of a thing does not depend on its distance, so z in the tests only
    // decides what lies in front.
    Camera* flat_camera() {
        Camera* eye = camera();
        eye->set_orthographic(true);
        eye->set_orthographic_size(1.5f);
        eye->set_background({0.2f, 0.25f, 0.3f, 1});
        return eye;
    }
};

TEST_F(Pictures, ALitSceneWithTwoCameras) {
    Shader* lit = shader(kLit);
    Mesh* box = cube();
    place(box, colored(lit, {0.5f, 0.7f, 0.4f, 1}), {0, -1, 6}, {8, 0.1f, 8});
    place(box, colored(lit, {0.9f, 0.3f, 0.2f, 1}), {-1, 0, 5}, {1, 2, 1}, {0, 30, 0});
    place(box, colored(lit, {0.3f, 0.4f, 0.9f, 1}), {1.2f, -0.4f, 7}, {1, 1, 1}, {20, 45, 0});
    Camera* eye = camera();
    eye->set_background({0.6f, 0.8f, 1, 1});
    eye->transform().set_position({0, 1.5f, 0});
    eye->transform().set_euler_angles({15, 0, 0});
    // Depth 1 draws this camera after the other one, over a part of its picture. The part starts
    // at 0.65 of the width and 0.6 of the height, and the camera looks straight down from height
    // 10.
    Camera* above = camera("map", 1);
    above->set_background({0.1f, 0.1f, 0.1f, 1});
    above->set_viewport({0.65f, 0.6f, 0.3f, 0.35f});
    above->set_orthographic(true);
    above->transform().set_position({0, 10, 6});
    above->transform().set_euler_angles({90, 0, 0});
    draw_cameras();
    EXPECT_TRUE(looks_like(Graphics::capture(), "lit_scene"));
}

TEST_F(Pictures, AClippedAndBlendedStack) {
    flat_camera();
    Shader* clipped = shader(kClipped);
    Texture2D* letter_f = letter();
    // The queue fixes the order of the layers whatever their distance. The red one lies farthest
    // away at 9 and is still blended over the letter at 2, which is possible because the shader
    // writes no depth.
    const auto layer = [&](Color color, Vector3 position, Vector4 clip, int queue) {
        Material* made = colored(clipped, color);
        made->set_queue(queue);
        made->set("_ClipRange", clip);
        place(quad(), made, position);
        return made;
    };
    layer({1, 1, 1, 1}, {-0.4f, 0, 2}, {0, 0, 1, 1}, 3000)->set_main_texture(letter_f);
    // The factor 1.5 moves the cut to a height of 2/3, where 1.5 times y reaches 1, so strips at
    // the top and bottom are discarded.
    layer({1, 0, 0, 0.5f}, {0.3f, 0.3f, 9}, {0, 0, 1, 1.5f}, 3001);
    // Here 1.2 x + 0.2 reaches 1 at x 2/3, so the right side is cut earlier than the left. With
    // SOFT the opacity falls to 0 over the last quarter of the range instead of breaking off.
    layer({0, 0.6f, 0, 0.8f}, {0.7f, -0.3f, 1}, {0.2f, 0, 1.2f, 1}, 3002)
        ->set_keyword("SOFT", true);
    draw_cameras();
    EXPECT_TRUE(looks_like(Graphics::capture(), "clipped_stack"));
}

TEST_F(Pictures, AChainOfCopies) {
    Camera* eye = flat_camera();
    eye->depth_texture = true;
    Material* printed = make<Material>(shader(kClipped));
    printed->set_main_texture(letter());
    // Among the opaque things, so that the letter is drawn before the camera copies its depth.
    printed->set_queue(2000);
    place(quad(), printed, {0, 0, 2});
    // The shader turns depth writing off. Without this switch the letter would leave no depth, and
    // the "Swap" pass would take it for empty background.
    printed->shader()->variant()->passes[0].state.fixed[Setting::kDepthWrite] = 1;

    Material* screen = make<Material>(shader(kScreen));
    auto chain = std::make_shared<CommandBuffer>("chain");
    // A quarter of the screen in each direction and without depth, so the picture is visibly
    // coarser when it is enlarged again.
    chain->take_temporary("_Small", {64, 48, 0, PixelFormat::kArgbHalf});
    chain->take_temporary("_Large", {-1, -1});
    // The globals change between the copies as the commands run: the first copy is blurred by 0.04
    // to both sides, the second only enlarges.
    chain->set("_Shift", 0.04f);
    chain->copy(RenderTarget::camera(), "_Small", screen, 0);
    chain->set("_Shift", 0.0f);
    chain->copy("_Small", "_Large", screen, 0);
    chain->copy("_Large", RenderTarget::camera(), screen, 1);
    eye->add_commands(CameraEvent::kBeforeEffects, chain);
    draw_cameras();
    EXPECT_TRUE(looks_like(Graphics::capture(), "copies"));
}

// Width NaN and an infinite part both count as no pixels. Neither the camera's clearing to green
// nor a command buffer with the same part may change the picture from before.
TEST_F(Pictures, APartOfTheScreenThatIsNoneShowsNothing) {
    Camera* eye = flat_camera();
    place(quad(), colored(shader(kFlat), {1, 0, 0, 1}), {0, 0, 5});
    draw_cameras();
    const std::vector<std::uint8_t> before = Graphics::capture();
    for (const Rect& part : {Rect{0, 0, NAN, 1}, Rect{-INFINITY, 0, INFINITY, 1}}) {
        eye->set_background({0, 1, 0, 1});
        eye->set_viewport(part);
        EXPECT_EQ(eye->pixel_width(), 0);
        const auto buffer = std::make_shared<CommandBuffer>("nowhere");
        buffer->set_viewport(part);
        // The buffer stays with the camera, so the second round runs the one from the first as
        // well.
        eye->add_commands(CameraEvent::kBeforeEffects, buffer);
        draw_cameras();
        EXPECT_EQ(Graphics::capture(), before);
    }
}

TEST_F(Pictures, AStencilMasksWhatFollows) {
    flat_camera();
    Shader* flat = shader(kFlat);
    // The reference value is 1 for the three things; test and action decide whether one writes it
    // or is limited by it. A color mask of 0 writes no color and 15 writes the four channels.
    const auto masked = [&](Color color, int queue, Compare test, StencilAction action, int mask) {
        Material* made = colored(flat, color);
        made->set_queue(queue);
        made->set("_Stencil", 1.0f);
        made->set("_StencilTest", float(test));
        made->set("_StencilPass", float(action));
        made->set("_ColorMask", float(mask));
        return made;
    };
    // The turned square only marks the stencil and stays invisible. Its queue must be the lowest:
    // the yellow quad then shows inside the mark and the blue one outside it.
    place(quad(), masked({}, 2000, Compare::kAlways, StencilAction::kReplace, 0), {-0.3f, 0, 5},
          {0.8f, 0.8f, 1}, {0, 0, 45});
    place(quad(), masked({1, 0.8f, 0, 1}, 2001, Compare::kEqual, StencilAction::kKeep, 15),
          {0, 0.2f, 4});
    place(quad(), masked({0, 0.6f, 0.9f, 1}, 2002, Compare::kNotEqual, StencilAction::kKeep, 15),
          {0.6f, -0.2f, 3}, {1, 0.6f, 1});
    draw_cameras();
    EXPECT_TRUE(looks_like(Graphics::capture(), "stencil"));
}

// Building shaders ahead of time must leave nothing behind that alters later draws. The list also
// holds an entry without a shader and one that has already been drawn, and neither may disturb the
// run.
TEST_F(Pictures, StayTheSameWhenShadersAreBuiltInBetween) {
    flat_camera();
    Shader* flat = shader(kFlat);
    place(quad(), colored(flat, {1, 0.8f, 0, 1}), {0, 0, 5});
    draw_cameras();
    const std::vector<std::uint8_t> before = Graphics::capture();

    auto* warm_up = make<ShaderWarmUp>();
    warm_up->shaders = {{shader(kClipped), {"SOFT"}}, {nullptr, {}}, {flat, {}}};
    warm_up->run();
    // This shader was never drawn here, so its pass can have been built only by the warm-up.
    EXPECT_TRUE(warm_up->shaders[0].shader->variant()->passes[0].gpu);
    draw_cameras();
    EXPECT_EQ(Graphics::capture(), before);
}

}  // namespace
