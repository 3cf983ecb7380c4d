/*
 * Draws with the real GLES device off screen and reads single pixels back, to check what the
 * recorded draws of other tests cannot show: texture and target formats, instancing, mip levels,
 * cube maps, shader errors and changing meshes. The fixture swaps the device in and sets the view
 * projection to identity, so the quad covers the whole target. A test makes a target, which also
 * becomes the current one, draws into it with paint and asks pixel() for the result.
 */
#include "engine/application/log.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/textures/cube_map.h"
#include "stage.h"
#include "tools/bundle_writer/shader_sources.h"

using namespace engine;

namespace {

// One shader for both kinds of texture: the keyword AROUND turns _MainTex from a flat texture into
// a cube map that is looked up along _Toward. Culling is off, so the winding of a mesh does not
// matter.
constexpr std::string_view kPaint = R"(
shader Paint
property _MainTex texture white
cull off
pass
keywords AROUND
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
#ifdef AROUND
    uniform samplerCube _MainTex;
    uniform vec4 _Toward;
    void main() { color_out = texture(_MainTex, _Toward.xyz); }
#else
    uniform sampler2D _MainTex;
    void main() { color_out = texture(_MainTex, place); }
#endif
end
)";

struct Gles : Stage {
    Gles() {
        // The device must be in place before the shader and the textures are made and used, since
        // their data goes to whichever device is current.
        Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
        shader_globals().set(property::kViewProjection, Matrix4x4(1));
        paint = make<Material>(shader(kPaint));
    }

    // Leaves the new target set and cleared, and pixel() reads from the current target. Making a
    // second one therefore moves both drawing and reading to it.
    static RenderTexture* target(RenderTextureFormat format) {
        RenderTexture* made = make<RenderTexture>(format);
        Graphics::set_target(made);
        Graphics::clear(true, true);
        return made;
    }

    static Color32 pixel(int x, int y) {
        Texture2D* read = make<Texture2D>(1, 1);
        EXPECT_TRUE(Graphics::read_pixels({float(x), float(y), 1, 1}, *read));
        return read->pixels(0, 0, 1, 1)[0];
    }

    // Compares channel by channel, because formats with few bits round. The text names the case,
    // as the callers run through loops.
    static void expect_near(Color32 got, Color32 wanted, int error, const std::string& what) {
        EXPECT_TRUE(std::abs(got.r - wanted.r) <= error && std::abs(got.g - wanted.g) <= error &&
                    std::abs(got.b - wanted.b) <= error && std::abs(got.a - wanted.a) <= error)
            << what << ": " << int(got.r) << " " << int(got.g) << " " << int(got.b) << " "
            << int(got.a);
    }

    Material* paint;
};

TEST_F(Gles, ReadsEveryTextureFormat) {
    target({4, 4});
    for (const TextureFormat format :
         {TextureFormat::kRgba32, TextureFormat::kArgb32, TextureFormat::kRgb24,
          TextureFormat::kRgb565, TextureFormat::kAlpha8, TextureFormat::kHalf,
          TextureFormat::kRgbaHalf}) {
        // With a width of 3 the rows take 9 bytes in kRgb24 and 3 in kAlpha8. Neither is a
        // multiple of four, the row alignment GLES assumes unless told otherwise, so a wrong
        // setting would shift the rows.
        Texture2D* picture = make<Texture2D>(3, 3, format);
        for (int i = 0; i < 9; ++i) picture->set_pixel(i % 3, i / 3, {1, 0.5f, 0.25f, 0.75f});
        picture->apply();
        paint->set_main_texture(picture);
        Graphics::draw_mesh(quad(), Matrix4x4(1), paint);
        // Read back from the picture instead of taken from the color written, because a format may
        // drop channels or round them.
        const Color wanted = picture->pixel(1, 1);
        const auto byte = [](float part) { return std::uint8_t(part * 255 + 0.5f); };
        expect_near(pixel(1, 1), {byte(wanted.r), byte(wanted.g), byte(wanted.b), byte(wanted.a)},
                    2, "format " + std::to_string(int(format)));
    }
}

TEST_F(Gles, DrawsIntoEveryPixelFormat) {
    Texture2D* picture = make<Texture2D>(1, 1);
    picture->set_pixel(0, 0, {1, 0.5f, 0.25f, 1});
    picture->apply();
    paint->set_main_texture(picture);
    // Values differ where bits are few. In kRgb565, 0.5 becomes 32 of 63, which is 130, and 0.25
    // becomes 8 of 31, which is 66. Formats with red alone give 0 for green and blue.
    const std::pair<PixelFormat, Color32> cases[]{
        {PixelFormat::kDefault, {255, 128, 64}},   {PixelFormat::kDefaultHdr, {255, 128, 64}},
        {PixelFormat::kRgb565, {255, 130, 66}},    {PixelFormat::kR8, {255, 0, 0}},
        {PixelFormat::kRHalf, {255, 0, 0}},        {PixelFormat::kRFloat, {255, 0, 0}},
        {PixelFormat::kR11G11B10, {255, 128, 64}},
    };
    for (const auto& [format, wanted] : cases) {
        // Not every device can draw into every format, so such cases are passed over and not
        // counted as failures.
        if (!Graphics::device().can_draw_into(format)) continue;
        // With 4 samples the target has to be resolved before it can be read, both directly and as
        // the source of a copy. Hence the two checks.
        for (const int samples : {1, 4}) {
            const std::string what =
                "format " + std::to_string(int(format)) + ", samples " + std::to_string(samples);
            RenderTexture* drawn = target({4, 4, 24, format, samples});
            Graphics::draw_mesh(quad(), Matrix4x4(1), paint);
            expect_near(pixel(1, 1), wanted, 3, what);
            target({4, 4});
            Graphics::copy(drawn, Graphics::target().color);
            expect_near(pixel(1, 1), wanted, 3, what + ", copied");
        }
    }
}

TEST_F(Gles, DrawsManyAtOnce) {
    target({8, 8});
    // At scale 0.25 the first quad spans -0.75 to -0.25, which is pixels 1 and 2 of 8; the second
    // covers pixels 5 and 6. Pixel (2, 6) lies in neither.
    const Matrix4x4 places[]{pose_matrix({-0.5f, -0.5f, 0}, kNoRotation, Vector3(0.25f)),
                             pose_matrix({0.5f, 0.5f, 0}, kNoRotation, Vector3(0.25f))};
    CommandList list;
    list.draw_instances(quad(), places, paint);
    Graphics::run(list);
    EXPECT_EQ(pixel(2, 2).r, 255);
    EXPECT_EQ(pixel(6, 6).r, 255);
    EXPECT_EQ(pixel(2, 6).r, 0);
    // A single draw after an instanced one must use its own matrix and not one left over from the
    // instances.
    Graphics::draw_mesh(quad(), places[0] * Matrix4x4(1), paint);  // alone again
    EXPECT_EQ(pixel(2, 6).r, 0);
}

// A target of 16, 8 or 4 pixels makes the device choose level 0, 1 or 2. Level 1 keeps the bright
// red written into it, while level 2 still carries the dark red of level 0.
TEST_F(Gles, MipLevelsKeepWhatWasWrittenThere) {
    Texture2D* picture = make<Texture2D>(16, 16, TextureFormat::kRgb24, true);
    const std::vector<Color32> dark(16 * 16, {10, 0, 0}), bright(8 * 8, {200, 0, 0});
    picture->set_pixels(0, 0, 16, 16, dark);
    picture->set_level_pixels(1, 0, 0, 8, 8, bright);
    // A side of 16 gives the levels 16, 8, 4, 2 and 1, numbered 0 to 4. Writing to level 5 must
    // simply have no effect.
    picture->set_level_pixels(5, 0, 0, 1, 1, bright);  // there is none
    picture->apply(false);
    paint->set_main_texture(picture);
    for (const auto& [side, red] : {std::pair{16, 10}, {8, 200}, {4, 10}}) {
        target({side, side});
        Graphics::draw_mesh(quad(), Matrix4x4(1), paint);
        EXPECT_EQ(pixel(1, 1).r, red) << side;
    }
}

TEST_F(Gles, SeesCubeMapsByDirection) {
    CubeMap* sky = make<CubeMap>(1);
    const std::pair<CubeMap::Face, Vector4> faces[]{{CubeMap::kRight, {1, 0, 0, 0}},
                                                    {CubeMap::kTop, {0, 1, 0, 0}},
                                                    {CubeMap::kBack, {0, 0, -1, 0}}};
    for (const auto& [face, toward] : faces) {
        // A red of its own for each face, so a mixed-up face shows as a wrong number. Six faces
        // numbered from 0 reach at most 210, which fits into a byte.
        const Color32 own{std::uint8_t(face * 40 + 10), 0, 0};
        sky->set_face(face, {&own, 1});
    }
    sky->apply();
    paint->set(property::kMainTex, sky);
    paint->set_keyword("AROUND", true);
    target({4, 4});
    for (const auto& [face, toward] : faces) {
        paint->set("_Toward", toward);
        Graphics::draw_mesh(quad(), Matrix4x4(1), paint);
        EXPECT_EQ(pixel(1, 1).r, face * 40 + 10);
    }
}

TEST_F(Gles, ABrokenShaderIsLoggedAndDrawsNothing) {
    std::string message;
    const int listener =
        log_messages().add([&](LogKind, const std::string& text) { message = text; });
    const auto files = tools::resolve_shaders(
        {{"a.shader", "shader Broken\npass \"One\"\nvertex\ninclude b.inc\nint i = no;\nend"},
         {"b.inc", "\nvoid main() { oops(); }"}});
    Shader* broken = shader(files[0].second);
    target({4, 4});
    Graphics::draw_mesh(quad(), Matrix4x4(1), make<Material>(broken));
    // Removed as soon as the draw is done, since the listener writes into a local string.
    log_messages().remove(listener);
    EXPECT_FALSE(broken->supported());
    EXPECT_TRUE(message.starts_with("shader Broken, pass \"One\": ")) << message;
    for (const char* part : {"oops", "b.inc:2", "a.shader:5"}) {
        EXPECT_NE(message.find(part), std::string::npos) << message;
    }
    EXPECT_EQ(pixel(1, 1).r, 0);
}

TEST_F(Gles, AMeshCanGrowShrinkAndPointBeyondItsEnd) {
    target({4, 4});
    Mesh* mesh = make<Mesh>();
    std::vector<Vector3> corners{{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}};
    corners.resize(100, Vector3(NAN));  // stale ones that no triangle uses
    const std::int32_t triangles[]{0, 1, 2, 0, 2, 3, 90, 91, 92};
    mesh->set_positions(corners);
    // Only the first six indices are used, two triangles that make up the square.
    mesh->set_triangles(0, std::span(triangles).first(6));
    Graphics::draw_mesh(mesh, Matrix4x4(1), paint);
    EXPECT_EQ(pixel(3, 0).r, 255);

    Graphics::clear(true, true);
    // Index 3 now points past the three corners. The whole draw is dropped, so even the upper left
    // pixel, which the intact first triangle would cover, stays empty.
    mesh->set_positions(std::span(corners).first(3));
    Graphics::draw_mesh(mesh, Matrix4x4(1), paint);
    EXPECT_EQ(pixel(0, 3).r, 0);
    mesh->set_triangles(0, std::span(triangles).first(3));
    // Gives up the copy in main memory: the mesh can still be drawn, but its positions can no
    // longer be read.
    mesh->upload(false);
    Graphics::draw_mesh(mesh, Matrix4x4(1), paint);
    EXPECT_EQ(pixel(0, 3).r, 255);
    EXPECT_TRUE(mesh->positions().empty());
}

}  // namespace
