/*
 * Checks that merging the static meshes under one root saves draws without changing the picture,
 * and that a large scene loads over several frames and then replaces the old one in one go. The
 * two combining tests build a row of nine objects, measure it, call combine_static on its root and
 * measure again. The loading test packs a scene into a bundle and loads it twice, with the bundle
 * closed midway and then undisturbed.
 */
#include "engine/content/bundle.h"
#include "engine/content/loading.h"
#include "engine/graphics/meshes/static_combining.h"
#include "engine/graphics/textures/image_file.h"
#include "tests/engine_graphics/stage.h"
#include "tests/support/pixels.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace engine {
namespace {

class Combining : public Stage {
protected:
    // Nine in a row, of three materials by turns.
    void build_row(Material* const (&materials)[3]) {
        root = SceneObject::create("row");
        // Object i gets material i % 3, so 0, 3 and 6 share the first; x runs from -6 to 6.
        for (int i = 0; i < 9; ++i) {
            row.push_back(show(materials[i % 3], {float(i - 4) * 1.5f, 0, 15}));
            row.back()->transform().set_parent(&root->transform());
        }
    }
    std::size_t draws(Camera& camera) {
        recorder.clear();
        camera.render();
        return recorder.draws().size();
    }

    SceneObject* root = nullptr;
    std::vector<MeshRenderer*> row;
};

TEST_F(Combining, NeighboursAreOneDrawAndEachIsStillItsOwn) {
    build_row({material("a"), material("b"), material("c")});
    Camera& eye = *camera();
    const Bounds before = row[8]->bounds();
    ASSERT_EQ(draws(eye), 9u);
    combine_static(*root);
    const Mesh* const combined = row[0]->mesh();
    combine_static(*root);
    EXPECT_EQ(row[0]->mesh(), combined);
    EXPECT_EQ(row[8]->bounds(), before);
    EXPECT_EQ(draws(eye), 3u);
    // Object 3 is the middle one of the first material's three (0, 3, 6), so that draw splits in
    // two: 2 + 1 + 1 = 4.
    row[3]->set_enabled(false);
    EXPECT_EQ(draws(eye), 4u);
    // Out of the camera's view, object 0 leaves only object 6 to the first material, so three
    // draws remain.
    row[0]->transform().set_position({0, 0, -50});
    EXPECT_EQ(draws(eye), 3u);
}

TEST_F(Combining, LooksTheSameAlsoMirroredTurnedCopiedAndMoved) {
    draw_off_screen(96, 48);
    // Green and blue carry the uv, so a corner that ends up in the wrong place changes colours and
    // not only outlines.
    plain = shader(R"(shader Flat
property _Color color 1 1 1 1
pass
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color;
    void main() { color_out = vec4(_Color.r, place, 1.0); }
end
)");
    Material* const red = material("red");
    red->set("_Color", Color{0.5f, 0, 0, 1});
    build_row({red, material("white"), red});
    row[1]->transform().set_local_scale({-0.5f, 2, 1});
    row[2]->transform().set_local_scale({-0.5f, 3, 1});
    row[2]->transform().set_euler_angles({0, 180, 20});
    row[4]->object().set_active(false);
    Camera& eye = *camera();
    const auto picture = [&] {
        SceneObject* const twin = copy(&row[7]->object(), {0, 5, 15}, kNoRotation);
        eye.render();
        destroy_now(twin);
        return Graphics::screen_image()->pixels;
    };
    const std::vector<Color32> apart = picture();
    combine_static(*root);
    const std::vector<Color32> combined = picture();
    // Without this, two empty pictures would pass as equal.
    EXPECT_GT(differing(apart, std::vector(apart.size(), apart[0])), 200);
    EXPECT_LE(differing(apart, combined, 1), 2);
}

using SceneLoading = client::ClientTest;

TEST_F(SceneLoading, ALargeSceneTakesFramesAndComesAllAtOnce) {
    std::string objects = R"({"objects": [{"name": "first"})";
    for (int i = 0; i < 20000; ++i) objects += R"(, {"components": [{"class": "MeshFilter"}]})";
    const auto file = tools::pack_bundle({{"large.scene.json", objects + "]}"}});
    Loading::time_slice = 1;
    const Ref<SceneObject> old = SceneObject::create("old");
    // The closed bundle comes first: its load fails and leaves "old" in place, which the second
    // round needs to see replaced.
    for (const bool closed : {true, false}) {
        Bundle* const bundle = Bundle::open(file);
        const std::size_t alive = Objects::alive();
        std::optional<bool> loaded;
        load_scene_async("large", [&](bool is) { loaded = is; });
        frames(2);
        EXPECT_TRUE(old && !loaded && !Scene::find("first"));
        if (closed) bundle->unload(false);
        while (!loaded) frame();
        EXPECT_EQ(*loaded, !closed);
        EXPECT_EQ(bool(old), closed);
        if (closed) {
            // A failed load has to destroy the objects it had already made.
            EXPECT_LE(Objects::alive(), alive);
        }
    }
    EXPECT_EQ(Scene::roots().size(), 20001u);
}

}  // namespace
}  // namespace engine
