// `PicturedControlsTest`: with the sample's fonts, and an atlas of plain boxes.
#pragma once

#include "tests/ui_controls/controls_fixture.h"
#include "tests/ui_sprites/atlas_fixture.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {

class PicturedControlsTest : public ControlsTest {
public:
    PicturedControlsTest() {
        install_sample();
        const auto box = [](int size) {
            return as_png(paint(size, size, [size](Vector2 at) {
                const Vector2 off = glm::abs(at - 0.5f);
                const float shade = std::max(off.x, off.y) > 0.5f - 1 / float(size) ? 0.9f : 0.35f;
                return Color{shade, shade, shade, 1};
            }));
        };
        bundle = atlas_bundle(
            "boxes", {{"atlas.json", R"({"beWithPng": true, "borders": {"frame": [4, 4, 4, 4]}})"},
                      {"frame.png", box(16)},
                      {"step2.png", box(20)},
                      {"step1.png", box(10)},
                      {"step3.png", box(30)}});
        atlas = atlas_in(*bundle, "boxes");
    }

    UISprite* box(Vector2 at, int width, int height, const engine::Component* parent = nullptr) {
        UISprite* const made = add<UISprite>(parent, at);
        made->set_atlas(atlas.get());
        made->set_spriteName("frame");
        made->set_type(UISprite::Type::Sliced);
        made->SetDimensions(width, height);
        return made;
    }
    UILabel* label(std::string_view text, const engine::Component* parent = nullptr) {
        return UILabel::Create(&(parent ? parent : root.get())->object(), text, 20);
    }

    Ref<engine::Bundle> bundle;
    Ref<UIAtlas> atlas;
};

}  // namespace client
