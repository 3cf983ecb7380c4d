// A small picture studio: a real back end, a camera on the +z side that looks back at the origin
// and sees 4 x 4 units, and a shader that shows normals as colours.
#pragma once

#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "tests/engine_graphics/stage.h"
#include "tests/support/picture.h"

namespace engine {

// Maps each part of the normal from -1..1 to 0.4..1, so a white card that faces +z shows as (0.7,
// 0.7, 1) and stands out from the black background. _Lift moves vertices in the object's own
// space, which lets tests see whether other passes follow this vertex stage.
inline constexpr std::string_view kShaded = R"(
shader Shaded
property _MainTex texture white
property _Color color 1 1 1 1
property _Lift float 0
per_instance _Color _Lift
pass
both
    varying vec3 facing;
    varying vec2 place;
end
vertex
    void main() {
        facing = to_world_direction(normal);
        place = uv.xy;
        gl_Position = to_clip(position + vec3(0.0, _Lift, 0.0));
    }
end
fragment
    uniform sampler2D _MainTex;
    void main() {
        color_out = texture(_MainTex, place) * _Color * vec4(0.7 + 0.3 * normalize(facing), 1.0);
    }
end
)";

class PictureStudio : public client::ClientTest {
public:
    // Over 4 units this makes 32 pixels to a unit.
    static constexpr int kSide = 128;

    PictureStudio() {
        Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
        camera = Stage::camera();
        camera->set_target(make<RenderTexture>(RenderTextureFormat{kSide, kSide, 24}));
        camera->set_orthographic(true);
        // Half the height of the view, so y runs from -2 to 2, and the square target gives x the
        // same range.
        camera->set_orthographic_size(2);
        camera->set_background({0, 0, 0, 1});
        camera->transform().set_position({0, 0, 10});
        camera->transform().look_at({0, 0, 0});
        paint = make<Material>(Stage::shader(kShaded));
    }

    // Renders at once without running a frame, so changes made just before are what it shows. The
    // image is a copy that can still be compared after the scene has changed.
    Image picture() {
        camera->render();
        Image image{kSide, kSide, std::vector<Color32>(kSide * kSide)};
        EXPECT_TRUE(Graphics::device().read(*camera->target(), 0, 0, kSide, kSide, image.pixels));
        return image;
    }

    // What shows of this point of the world.
    Color32 at(const Image& image, Vector2 point) const {
        // Fractions are cut off, so pixel (96.4, 32.9) is read at 32 * 128 + 96 = 4192. As the
        // camera looks straight along z without perspective, things at other depths show at the
        // same x and y. A point outside the picture may throw.
        const Vector3 pixel = camera->world_to_screen(Vector3(point, 0));
        return image.pixels.at(std::size_t(int(pixel.y) * kSide + int(pixel.x)));
    }

    static int differing(const Image& a, const Image& b) {
        return engine::differing(a.pixels, b.pixels, 2);
    }

    // Everything shown shares the one paint, so a change to it reaches all of these objects, and
    // what differs between them has to go into a property block.
    MeshRenderer* show(const MeshData& data, Vector3 position = Vector3(0)) {
        SceneObject* object = SceneObject::create("plain");
        object->transform().set_position(position);
        object->add_component<MeshFilter>()->set_mesh(mesh_of(data));
        auto* renderer = object->add_component<MeshRenderer>();
        renderer->set_shared_material(paint.get());
        return renderer;
    }

    static Mesh* mesh_of(MeshData data) { return MeshKind::make(data); }

    // Adds a rectangle that faces +z.
    static void add_card(MeshData& mesh, Vector2 low, Vector2 high, BoneWeights weights = {}) {
        MeshData card;
        card.positions = {{low, 0}, {high.x, low.y, 0}, {high, 0}, {low.x, high.y, 0}};
        card.normals.assign(4, kForward);
        card.coordinates[0] = {{1, 0, 0, 0}, {0, 0, 0, 0}, {0, 1, 0, 0}, {1, 1, 0, 0}};
        if (weights != BoneWeights()) card.bone_weights.assign(4, weights);
        const std::int32_t first = mesh.append_vertices(card);
        // Keeps a single sub-mesh, so tests that want several split the triangles after the last
        // card. A second card starts at vertex 4 and adds 4, 5, 6 and 4, 6, 7.
        mesh.triangles.resize(1);
        for (const int corner : {0, 1, 2, 0, 2, 3}) mesh.triangles[0].push_back(first + corner);
    }
    static MeshData card(Vector2 low, Vector2 high, BoneWeights weights = {}) {
        MeshData mesh;
        add_card(mesh, low, high, weights);
        return mesh;
    }

    Ref<Camera> camera;
    Ref<Material> paint;
};

// Must stay equal to the background that the studio gives its camera.
inline constexpr Color32 kNothing{0, 0, 0, 255};

// The number is cut to 16 bits, so bones above 65535 would wrap around.
inline BoneWeights on_bone(int bone) { return {{std::uint16_t(bone)}, {1, 0, 0, 0}}; }

}  // namespace engine
