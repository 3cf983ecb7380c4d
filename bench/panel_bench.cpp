// The panels' pass: at rest, with one widget moving, and while a panel opens and closes.
#include "bench/ratio.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/scene/frame.h"
#include "tests/support/patch.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

// A UI root and one material that all its patches share. `panel_of` may be called several times;
// the panels stay under the same root and their widgets' transforms are appended to one list.
class Stage {
public:
    Stage() { root_->transform().set_local_position({-2000, -2000, 0}); }

    // In rows, with depths in no order.
    UIPanel* panel_of(int count) {
        UIPanel* const panel = WDGTTools::AddPanel(&root_->object());
        for (int i = 0; i < count; ++i) {
            auto* const patch = WDGTTools::AddChild<Patch>(&panel->object());
            // Sixty to a row, 10 units apart: widget 61 is at (10, 10).
            patch->transform().set_local_position({i % 60 * 10, i / 60 * 10, 0});
            // 37 and 900 have no common factor, so the first 900 widgets get 900 different depths,
            // out of order: 24 gets 888 and 25 gets 25. Beyond that the depths repeat.
            patch->set_depth(i * 37 % 900);
            patch->set_material(material_.get());
            transforms.push_back(&patch->transform());
        }
        // Runs a few frames and passes first, so that building the new panel isn't counted in the
        // measurement that follows.
        for (int i = 0; i < 3; ++i) {
            engine::Frame::run();
            UIPanel::UpdatePanel();
        }
        return panel;
    }

    // In order of creation over all panels, not by depth. The pointers own nothing.
    std::vector<Transform*> transforms;

private:
    UIPanel* root_ = WDGTTools::CreateUI(false);
    Ref<Material> material_ =
        engine::make<Material>(engine::make<Shader>(engine::ShaderDescription::parse(R"(
            shader Plain
            pass
            both
            end
        )")));
};

const bench::Group idle([] {
    Stage stage;
    for (int i = 0; i < 10; ++i) stage.panel_of(300);
    // The volatile store keeps the compiler from dropping the loop whose sum nobody reads.
    volatile std::uint32_t kept = 0;
    bench::ratio("the pass over 3,000 idle widgets against reading their transforms' changes", 2,
                 UIPanel::UpdatePanel, [&] {
                     std::uint32_t sum = 0;
                     for (const Transform* transform : stage.transforms)
                         sum += transform->changes();
                     kept = sum;
                 });
});

const bench::Group moving([] {
    Stage stage;
    const UIDrawCall& drawCall = *stage.panel_of(3000)->drawCalls().at(0);
    float x = 0;

    // The yardstick's own sprite: four corners with their texture coordinates and colours. 3,000
    // of them fill the 12,000 vertices below.
    struct Quad {
        Vector3 corners[4];
        Vector2 places[4];
        Color32 colors[4];
    };
    std::vector<Quad> quads(3000);
    std::vector<Vector3> positions(12000);
    std::vector<Vector2> places(12000);
    std::vector<Color32> colors(12000);
    // Taken from the panel's own mesh, so both meshes have the same triangles. They are set once,
    // before the timing, as the yardstick rewrites only the vertices.
    const auto& indices = drawCall.mesh()->sub_meshes()[0].indices;
    const Ref<engine::Mesh> mesh = engine::make<engine::Mesh>();
    mesh->set_triangles(0, std::vector<std::int32_t>(indices.begin(), indices.end()));

    bench::ratio(
        "one of 3,000 sprites moves, against putting their quads into a mesh", 2.5,
        [&] {
            // x swings between 1 and 0, so every call is a real move. The first call also brings
            // the widget from its row at y = 250 to y = 0; after that only x changes.
            stage.transforms[1500]->set_local_position({x = 1 - x, 0, 0});
            UIPanel::UpdatePanel();
        },
        [&] {
            for (std::size_t i = 0; i < quads.size(); ++i) {
                // Sprite i owns the vertices from 4 * i on: sprite 2 fills 8 to 11.
                std::ranges::copy(quads[i].corners, &positions[4 * i]);
                std::ranges::copy(quads[i].places, &places[4 * i]);
                std::ranges::copy(quads[i].colors, &colors[4 * i]);
            }
            mesh->set_positions(positions);
            mesh->set_coordinates(0, std::span<const Vector2>(places));
            mesh->set_colors(colors);
            mesh->recalculate_bounds();
        });
});

const bench::Group opening([] {
    Stage stage;
    SceneObject &large = stage.panel_of(3000)->object(), &small = stage.panel_of(300)->object();
    const auto open_and_close = [](SceneObject& panel) {
        // A pass follows each change, so opening and closing are both paid for within the round,
        // which leaves the panel closed as it found it.
        for (const bool open : {true, false}) {
            panel.set_active(open);
            UIPanel::UpdatePanel();
        }
        engine::Objects::end_frame();
    };
    // Both start closed, so that each round's opening is a change, and the panel that isn't being
    // timed stays closed meanwhile.
    large.set_active(false);
    small.set_active(false);
    bench::ratio(
        "a panel of 3,000 widgets opens and closes, against ten times one of 300", 2,
        [&] { open_and_close(large); },
        [&] {
            // Ten rounds of 300 handle the same 3,000 widgets, so cost in step with the number of
            // widgets gives about 1 or less, and cost that grows with its square would give about
            // 10.
            for (int i = 0; i < 10; ++i) open_and_close(small);
        });
});

}  // namespace
}  // namespace client
