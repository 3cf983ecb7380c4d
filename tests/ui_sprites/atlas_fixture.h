// An atlas for tests, painted here and packed as a game's would be.
#pragma once

#include "engine/color.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "tests/support/ui_fixture.h"
#include "tools/atlas_writer/atlas_writer.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {

// `color_at` gets the place from (0, 0) at the bottom left to (1, 1).
inline engine::Image paint(int width, int height, const std::function<Color(Vector2)>& color_at) {
    // Pixels are added row by row from the bottom, the order in which `color_at` sees them.
    engine::Image image{width, height, {}};
    for (int i = 0; i < width * height; ++i) {
        // The half takes the middle of the pixel: with a width of 4, pixel 5 is the second of the
        // second row and gets x = 1.5 / 4 = 0.375. So 0 and 1 themselves are never asked for.
        const Vector2 place = (Vector2(i % width, i / width) + 0.5f) / Vector2(width, height);
        image.pixels.push_back(engine::to_color32(color_at(place)));
    }
    return image;
}

// Red grows to the right and green upward, with a white flag at the top left.
inline Color compass(Vector2 at) {
    // The four corners all differ, so a turned or mirrored picture shows at once.
    return at.x < 0.25f && at.y > 0.75f ? Color{1, 1, 1, 1} : Color{at.x, at.y, 0.4f, 1};
}

// Gives a string because `FolderFiles` holds the content of its files as strings.
inline std::string as_png(const engine::Image& image) {
    const auto bytes = engine::encode_png(image);
    return {bytes.begin(), bytes.end()};
}

// Runs the atlas recipe on files in memory; `at` throws if it wrote no bundle of that name.
inline engine::Bundle* atlas_bundle(const std::string& name, const tools::FolderFiles& folder) {
    const std::string bytes = tools::follow_recipe(tools::kAtlasRecipe, name, folder).at(name);
    return engine::Bundle::open(std::vector<std::uint8_t>(bytes.begin(), bytes.end()));
}

// Works on a copy of the loaded object, so a test that changes the atlas leaves the bundle's own
// one alone.
inline UIAtlas* atlas_in(engine::Bundle& bundle, const std::string& name) {
    return engine::copy(bundle.load<SceneObject>(name))->component<UIAtlas>();
}

class AtlasTest : public UiTest {
public:
    AtlasTest() {
        const auto frame = [](Vector2 at) {
            const Vector2 off = glm::abs(at - 0.5f);
            // Rounds the corners with a radius of 0.25, which is 8 of 32 pixels and so fits the
            // border of 8 set below. At the very corner the length is about 0.35, so it is
            // transparent.
            if (glm::length(glm::max(off - 0.25f, 0.0f)) > 0.25f) return Color{0, 0, 0, 0};
            // Fits a whole compass into the middle half: 0.25 becomes 0 and 0.75 becomes 1.
            if (std::max(off.x, off.y) < 0.25f) return compass(at * 2.0f - 0.5f);
            return Color{1, 0.3f + 0.7f * at.x, 0.6f * at.y, 1};
        };
        atlas = load("hud",
                     {{"atlas.json", R"({"beWithPng": true, "borders": {"frame": [8, 8, 8, 8]}})"},
                      {"compass.png", as_png(paint(32, 32, compass))},
                      {"frame.png", as_png(paint(32, 32, frame))},
                      {"odd.png", as_png(paint(31, 9, compass))}});
    }

    // Replaces `bundle` but not `atlas`; the caller decides whether to store the result there.
    UIAtlas* load(const std::string& name, const tools::FolderFiles& folder) {
        bundle = atlas_bundle(name, folder);
        return atlas_in(*bundle, name);
    }

    template <typename T = UISprite>
    T* sprite(const char* name, Vector2 position = {0, 0}, int width = 64, int height = 64) {
        T* const made = add<T>(nullptr, position);
        made->set_atlas(atlas.get());
        made->set_spriteName(name);
        made->SetDimensions(width, height);
        return made;
    }

    Ref<engine::Bundle> bundle;
    Ref<UIAtlas> atlas;
};

}  // namespace client
