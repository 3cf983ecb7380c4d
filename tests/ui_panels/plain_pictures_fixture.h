// `PlainPicturesTest`: a `PlayerTest` with plain-coloured pictures at hand.
#pragma once

#include "engine/graphics/textures/texture_2d.h"
#include "tests/support/player.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {

class PlainPicturesTest : public PlayerTest {
public:
    // Each call makes a new 2 by 2 texture. The index i runs through (0,0), (1,0), (0,1), (1,1),
    // and `apply` has to follow the last pixel.
    static Texture* plain(Color color) {
        auto* const texture = engine::make<engine::Texture2D>(2, 2);
        for (int i = 0; i < 4; ++i) texture->set_pixel(i % 2, i / 2, color);
        texture->apply();
        return texture;
    }
    UITexture* add_patch(const engine::Component* parent, Vector2 at, glm::ivec2 size, Color color,
                         int depth = 0) {
        auto* const patch = add<UITexture>(parent, at);
        patch->set_mainTexture(plain(color));
        patch->SetDimensions(size.x, size.y);
        patch->set_depth(depth);
        return patch;
    }
    // The clip region is given by its centre and size, so the visible window lies around `at` and
    // doesn't start there.
    UIPanel* add_clipping(Vector2 at, Vector2 size) {
        auto* const panel = add<UIPanel>(nullptr, at);
        panel->set_clipping(UIPanel::Clipping::SoftClip);
        panel->set_baseClipRegion({0, 0, size});
        return panel;
    }
    // This hides the base's function of the same name, which is why the call below has to be
    // qualified.
    static testing::AssertionResult shows(const std::string& name) {
        return UiTest::shows(name, "ui_panels/pictures");
    }
};

}  // namespace client
