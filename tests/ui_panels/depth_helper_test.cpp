// What isn't a widget, among widgets: `UIDepthHelper`, `ParticleClipHelper`.
#include "engine/content/bundle.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/skeleton/skeleton_animation.h"
#include "model/state/model_materials.h"
#include "tests/support/allocations.h"
#include "tests/ui_panels/plain_pictures_fixture.h"
#include "ui/framework/panels/particle_clip_helper.h"
#include "ui/framework/panels/ui_depth_helper.h"
#include "ui/framework/windows/game_ui_panel_base.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using engine::MeshRenderer, engine::SkeletonAnimation;
using testing::IsEmpty;

// Puts skeletons and plain meshes between pictures. `UIDepthHelper` gives them a place in the
// order of drawing by depth, as widgets have, and makes them follow their panel's alpha and
// clipping. The place shows as the queue of the renderer's material: that of the draw call below
// plus 5, so 3005 above a single picture at 3000.
class AmongWidgets : public PlainPicturesTest {
public:
    AmongWidgets() {
        sample_bundle("kelvo/shader");
        gull = sample_bundle("kelvo/gull")->main_asset<SceneObject>();
    }
    Ref<SceneObject> gull;

    SkeletonAnimation* add_gull(const engine::Component* parent, Vector2 at, int depth) {
        SceneObject* const made = WDGTTools::AddChild(&parent->object(), gull.get());
        made->transform().set_local_position({at, 0});
        // With `false` the helper works on copies of the materials, with `true` on the shared
        // ones. The object is under its parent before `Begin`, so the helper can find its panel
        // from the start.
        UIDepthHelper::Begin(*made, false)->set_depth(depth);
        return made->component<SkeletonAnimation>();
    }
    // 100 x 100 units.
    MeshRenderer* add_square(const engine::Component* parent, Material* material) {
        auto* const mesh = engine::make<engine::Mesh>();
        mesh->set_positions({{{-50, -50, 0}, {-50, 50, 0}, {50, 50, 0}, {50, -50, 0}}});
        mesh->set_triangles(0, std::array{0, 1, 2, 2, 3, 0});
        // Bounds don't follow from setting positions; without them the renderer could be culled as
        // if it were empty.
        mesh->recalculate_bounds();
        auto* const filter = add<engine::MeshFilter>(parent);
        filter->set_mesh(mesh);
        auto* const renderer = filter->object().add_component<MeshRenderer>();
        renderer->set_shared_material(material);
        return renderer;
    }
};

TEST_F(AmongWidgets, AGullFlapsBetweenTwoPicturesAndIsClippedWithThem) {
    draw(560, 260);
    // The panel is 200 x 200 and the picture in it 260 x 250, so picture, post and gull are all
    // cut at its edges. The post at depth 6 has to cover the gull at 5, and the gull the sky at 4.
    UIPanel* const panel = add_clipping({130, 0}, {200, 200});
    std::vector<SkeletonAnimation*> gulls;
    for (const auto& [parent, x] : {std::pair(root.get(), -140), std::pair(panel, 0)}) {
        add_patch(parent, {x, 0}, {260, 250}, {0.33f, 0.6f, 0.86f, 1}, 4);
        add_patch(parent, {x + 30, 0}, {8, 250}, {0.45f, 0.3f, 0.2f, 1}, 6);
    }
    gulls.push_back(add_gull(root.get(), {-140, -10}, 5));
    // Not directly below its panel, as in a list's cell.
    gulls.push_back(add_gull(add<UIWidget>(panel, {70, 0}), {-20, 10}, 5));
    // One gull is held still while the other flaps for 30 frames.
    gulls[0]->speed = 0;
    frames(30);
    EXPECT_TRUE(shows("gulls"));
    EXPECT_EQ(gulls[0]->SkeletalShader()->name(), "Skeletal/Skeleton");
    // The gull in the clipping panel has changed to a shader that clips; once clipping is off it
    // must return to the plain one.
    EXPECT_EQ(gulls[1]->SkeletalShader()->name(), "Hidden/Skeletal/Skeleton 1");

    panel->set_clipping(UIPanel::Clipping::None);
    frames(2);
    EXPECT_EQ(gulls[1]->SkeletalShader()->name(), "Skeletal/Skeleton");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(AmongWidgets, AGullIsHiddenAndFadesWithItsPanel) {
    draw(128, 128);
    UIPanel* const panel = add<UIPanel>();
    // The highest red of any pixel after a new frame. The empty screen is measured first, so that
    // "hidden" means equal to it and not merely dark.
    const auto brightest = [this] {
        frame();
        return std::ranges::max(engine::Graphics::screen_image().value().pixels, {}, &Color32::r).r;
    };
    const int empty = brightest();
    panel->set_panelAlpha(0);  // as a window that still waits for its pictures
    // Speed 0 keeps the pose, so differences in brightness come from the alpha alone.
    add_gull(panel, {0, 0}, 5)->speed = 0;
    EXPECT_EQ(brightest(), empty);
    panel->set_panelAlpha(1);
    const int full = brightest();
    EXPECT_GT(full, empty + 100);
    panel->set_alpha(0.2f);
    const int faint = brightest();
    EXPECT_GT(faint, empty);
    EXPECT_LT(faint, full - 40);
    panel->set_alpha(0);
    EXPECT_EQ(brightest(), empty);
}

TEST_F(AmongWidgets, MeshesShowInTheFrameInWhichTheirWindowDoes) {
    draw(64, 64);
    UIPanel* const panel = add<UIPanel>();
    add_patch(panel, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    MeshRenderer* const square = add_square(panel, new_material());
    // Draws a frame before it looks, so each call tells what that one frame showed.
    const auto is_seen = [&] { return frame(), square->visible(); };
    ASSERT_TRUE(is_seen());
    panel->set_panelAlpha(0);  // as a window that still waits for its pictures
    UIDepthHelper::Begin(square->object(), false)->set_depth(5);
    EXPECT_FALSE(is_seen());
    // Switching the renderer off and on must not undo the helper's hiding.
    square->set_enabled(false);
    square->set_enabled(true);
    EXPECT_FALSE(is_seen());
    panel->set_panelAlpha(1);
    EXPECT_TRUE(is_seen());
    EXPECT_EQ(square->shared_material()->queue(), 3005);

    panel->set_alpha(0);
    EXPECT_FALSE(is_seen());
    // The panel's alpha is still 0: without its helper the mesh no longer follows the panel.
    UIDepthHelper::End(square->object());
    frame();
    EXPECT_TRUE(is_seen());
}

// A window's own step runs after the panels' pass.
TEST_F(AmongWidgets, MeshesThatComeAfterThePassWaitForTheirPlace) {
    draw(64, 64);
    add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    MeshRenderer* const square = add_square(root.get(), new_material());
    square->object().set_active(false);
    auto* const window = add<GameUIPanelBase>();
    window->set_ResourceReady(true);
    expose("window", window);
    expose("square", &square->object());
    // The call clears itself first, so that it runs once. It wakes the square and begins its
    // helper when this frame's pass over the panels is over.
    lua(R"(window.updateCall = function()
               window.updateCall = nil
               square:SetActive(true)
               UIDepthHelper.Begin(square, false).depth = 5
           end)");
    frame();
    // Active but not drawn: with no place yet, the mesh would show for one frame in the wrong
    // order.
    EXPECT_TRUE(square->active() && !square->visible());
    frame();
    EXPECT_TRUE(square->visible());
    EXPECT_EQ(square->shared_material()->queue(), 3005);
}

TEST_F(AmongWidgets, AGullPlaysWithoutAllocatingAndLeavesNothingBehind) {
    draw(64, 64);
    UIPanel* const panel = add_clipping({0, 0}, {200, 200});
    const auto visit = [&] {
        SkeletonAnimation* const bird = add_gull(panel, {0, 0}, 5);
        // Lets the helper and its draw call be set up first, since only the steady state has to do
        // without allocations.
        frames(3);
        // The parts of a frame that concern the bird, called directly so that nothing else is
        // counted.
        const auto step = [bird] {
            bird->late_update();
            UIPanel::UpdatePanel();
            bird->object().component<UIDepthHelper>()->drawCall()->will_render();
        };
        if (allocations_are_counted()) {
            EXPECT_EQ(allocations_of(step), 0);
        }
        engine::destroy(&bird->object());
        // `destroy` takes effect later, so the count of living objects has to wait for it.
        frames(2);
    };
    visit();
    // Counted after a first visit, which may fill caches that stay; a second one must then add
    // nothing.
    const std::size_t objects = engine::Objects::alive();
    visit();
    EXPECT_EQ(engine::Objects::alive(), objects);
}

TEST_F(AmongWidgets, MeshesGetTheQueueOfTheirDepthInCopiesThatEndWithThem) {
    Material* const shared = new_material();
    UITexture* const below = add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    UITexture* const above = add_patch(nullptr, {0, 0}, {9, 9}, {0, 1, 0, 1}, 6);
    MeshRenderer* const between = add_square(root.get(), shared);
    MeshRenderer* const on_top = add_square(root.get(), shared);
    UIDepthHelper::Begin(between->object(), false)->set_depth(5);
    UIDepthHelper::Begin(on_top->object(), false)->set_depth(7);
    frames(2);
    // Each mesh is placed relative to the picture right below it, although both were given the
    // same material. That material keeps its own 3000.
    EXPECT_EQ(between->shared_material()->queue(), below->drawCall()->renderQueue() + 5);
    EXPECT_EQ(on_top->shared_material()->queue(), above->drawCall()->renderQueue() + 5);
    EXPECT_EQ(shared->queue(), 3000);

    const auto lives = [](std::uint32_t id) {  // a `Ref` would hold it
        return std::ranges::count(engine::Asset::all(), id, &engine::Asset::id) == 1;
    };
    const auto first = between->shared_material()->id();
    // Going to sleep ends the copy, and waking makes a new one. Only ids are kept for the
    // comparison.
    between->object().set_active(false);
    between->object().set_active(true);
    frames(2);
    const auto second = between->shared_material()->id();
    EXPECT_FALSE(lives(first));
    EXPECT_EQ(between->shared_material()->queue(), 3005);

    engine::destroy(&between->object());
    UIDepthHelper::End(on_top->object());
    frames(3);
    EXPECT_FALSE(lives(second));
    // The copy is gone, so `End` has to leave the renderer with a material that still lives.
    EXPECT_TRUE(on_top->shared_material());
}

// As the parts of an effect do, one after the other.
TEST_F(AmongWidgets, MeshesKeepTheirPlaceWhenTheFirstOfThemEnds) {
    UITexture* const picture = add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    auto* const effect = add<engine::MeshFilter>();
    // A renderer without a material comes first, so the helper can't take its draw call from the
    // first renderer it meets.
    MeshRenderer* const bare = add_square(effect, nullptr);
    MeshRenderer* const first = add_square(effect, new_material());
    MeshRenderer* const second = add_square(effect, new_material());
    UIDepthHelper* const helper = UIDepthHelper::Begin(effect->object(), false);
    helper->set_depth(3);
    frames(2);
    // Depth 3 lies below the picture at 4; the change to 5 further down has to carry the one
    // remaining mesh to the other side.
    EXPECT_LT(first->shared_material()->queue(), picture->drawCall()->renderQueue());
    // Takes away what the helper met first, so that its place must now rest on `second`.
    engine::destroy(&bare->object());
    engine::destroy(&first->object());
    frame();
    helper->set_depth(5);
    frames(2);
    EXPECT_GT(second->shared_material()->queue(), picture->drawCall()->renderQueue());
}

TEST_F(AmongWidgets, AHelperTakesUpWhatComesLaterAndMayBeginAnewAtOnce) {
    UITexture* const picture = add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    // Nothing here can be drawn yet, so the helper begins with no renderer at all.
    const Ref<SceneObject> content = &add<engine::MeshFilter>()->object();
    UIDepthHelper::Begin(*content, false)->set_depth(5);
    frames(2);
    UIDepthHelper::End(*content);
    // Begun again in the same frame as `End`. It must not return the helper that is about to go,
    // or the object would have none two frames later.
    UIDepthHelper::Begin(*content, false)->set_depth(5);
    frames(2);
    ASSERT_TRUE(content->component<UIDepthHelper>());
    const MeshRenderer* const late =
        add_square(content->component<UIDepthHelper>(), new_material());
    SceneObject& empty = add<engine::MeshFilter>(late)->object();
    frames(2);
    EXPECT_GT(late->shared_material()->queue(), picture->drawCall()->renderQueue());
    // No object is added this time, only a renderer on one that was already there, so watching for
    // new children would not be enough.
    auto* const filled = empty.add_component<MeshRenderer>();
    filled->set_shared_material(new_material());
    frames(2);
    EXPECT_GT(filled->shared_material()->queue(), picture->drawCall()->renderQueue());
}

// A hat joins the figure.
TEST_F(AmongWidgets, AFigureKeepsTheMaterialsThatItsModelHasMade) {
    Material* const shared = new_material();
    add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    // The model makes its own materials either before the helper begins or only afterwards;
    // neither order may cost the figure the model's set.
    for (const bool before : {false, true}) {
        SCOPED_TRACE(before);
        MeshRenderer* const figure = add_square(root.get(), shared);
        ModelMaterials model;
        if (before) model.copy(*figure);
        UIDepthHelper::Begin(figure->object(), false)->set_depth(5);
        frames(2);
        // From here the figure wears materials that the helper did not choose. The hat makes the
        // helper look through its renderers again, and it must not put its earlier copies back.
        model.copy(*figure);
        const MeshRenderer* const hat = add_square(figure, shared);
        frames(2);
        EXPECT_EQ(figure->shared_materials(), model.current());
        // The same once more with the set for fading, while hat and feather still need their own
        // place at 3005.
        const ModelMaterials::Materials fade = model.cover(*figure);
        const MeshRenderer* const feather = add_square(figure, shared);
        frames(2);
        EXPECT_EQ(figure->shared_materials(), fade);
        for (const MeshRenderer* part : std::vector<const MeshRenderer*>{figure, hat, feather}) {
            EXPECT_EQ(part->shared_material()->queue(), 3005);
        }
        EXPECT_NE(shared->queue(), 3005) << "others show it in the world";
        engine::destroy(&figure->object());
        frame();
    }
}

TEST_F(AmongWidgets, AFigureKeepsItsPlaceInOtherClothes) {
    add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    auto* const figure = add<engine::SkinnedMeshRenderer>();
    UIDepthHelper::Begin(figure->object(), false)->set_depth(5);
    // New clothes replace the helper's copy on the renderer. It has to notice a material that
    // isn't its own and copy that in turn, leaving the given one untouched.
    for (Material* const clothes : {new_material(), new_material()}) {
        figure->set_shared_material(clothes);
        frames(2);
        EXPECT_EQ(figure->shared_material()->queue(), 3005);
        EXPECT_NE(clothes->queue(), 3005);
    }
    // The object has a helper already. Asking for shared materials now must not let it move the
    // queue of the next clothes.
    UIDepthHelper::Begin(figure->object(), true);
    Material* const shared = new_material();
    figure->set_shared_material(shared);
    frames(2);
    EXPECT_NE(shared->queue(), 3005) << "others wear it in the world";
}

TEST_F(AmongWidgets, AFigureTakesAnothersPlace) {
    add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, 4);
    for (const bool shares : {false, true}) {
        SCOPED_TRACE(shares);
        auto* const stage = add<engine::MeshFilter>();
        const auto enter = [&] {
            auto* const figure = add<engine::SkinnedMeshRenderer>(stage);
            figure->set_shared_material(new_material());
            return figure;
        };
        const auto* const first = enter();
        UIDepthHelper::Begin(stage->object(), shares)->set_depth(5);
        frames(2);
        // Destroyed at once, and the next figure enters before a frame passes. The helper never
        // sees the stage empty, and the number of renderers stays the same, so it has to compare
        // the renderers themselves.
        engine::destroy_now(&first->object());
        const auto* const next = enter();
        frames(2);
        EXPECT_EQ(next->shared_material()->queue(), 3005);
        engine::destroy_now(&stage->object());
    }
}

TEST_F(AmongWidgets, AHelperOutlivesTheOneItSharedADrawCallWith) {
    Material* const shared = new_material();
    std::vector<UIDepthHelper*> helpers;
    for (int i = 0; i < 2; ++i) {
        SceneObject& object = add_square(root.get(), shared)->object();
        // The objects sleep until their helpers exist, and wake one after the other.
        object.set_active(false);
        helpers.push_back(UIDepthHelper::Begin(object, true));
        object.set_active(true);
    }
    frames(2);
    // Both helpers share a material and therefore a draw call; the rest of the test means nothing
    // without that.
    ASSERT_EQ(helpers[0]->drawCall(), helpers[1]->drawCall());
    engine::destroy(&helpers[1]->object());
    frame();
    // A picture below the remaining helper, whose depth was never set, calls for a new place. It
    // must still reach the draw call after the other helper has gone. As the material is shared,
    // the queue shows on `shared` itself.
    add_patch(nullptr, {0, 0}, {9, 9}, {1, 0, 0, 1}, -1);
    frames(2);
    EXPECT_EQ(shared->queue(), 3005);
}

TEST_F(AmongWidgets, EffectsAreClippedToTheirPanelAlsoThoseThatComeLater) {
    draw(128, 128);
    sample_bundle("shader/effects");
    UIPanel* const panel = add_clipping({0, 0}, {40, 60});
    // On the panel before the effect exists, so the glow must be found by a later look.
    panel->object().add_component<ParticleClipHelper>();
    frame();
    const MeshRenderer* const glow =
        add_square(panel, engine::make<Material>(Shader::find("Effects/Glow")));
    frames(5);
    EXPECT_EQ(glow->shared_material()->shader()->name(), "Effects/GlowClip 1");
    // The panel reaches to 20 and 30 from its centre and the square to 50. The first point lies 2
    // units inside a corner, the next two 2 units outside an edge.
    EXPECT_EQ(pixel(18, 28).r, 255);
    EXPECT_LT(pixel(22, 0).r, 50);
    EXPECT_LT(pixel(0, -32).r, 50);
    EXPECT_THAT(errors(), IsEmpty());

    int lookups = 0;
    // Finds nothing and counts the questions. Two materials and 20 frames may cost a single
    // lookup, so a failure has to be remembered as well.
    ResCommon::instance().findShader = [&](std::string_view) { return ++lookups, nullptr; };
    add_square(panel, new_material()), add_square(panel, new_material());
    frames(20);
    EXPECT_EQ(lookups, 1) << "each is a warning";

    // This one is not on the clipping panel and has to report once that it found none.
    add<ParticleClipHelper>();
    frame();
    EXPECT_EQ(logged("Can't find the right UIPanel"), 1);
}

using InTheGame = ClientTest;

TEST_F(InTheGame, AScriptLoadsTheGullAndPutsItIntoAPanel) {
    start_game();
    forget_log();
    lua("SkeletalAnimLoader.LoadManifest()");
    // Loading runs over several frames, so the script may ask for the gull only after the clipping
    // shader can be found.
    frames_until([] { return Shader::find("Hidden/Skeletal/Skeleton 1"); });
    frames(8);
    // The gull arrives in a callback some frames later. It joins the panel before its helper
    // begins, and the global `gull` is what the wait below looks for.
    lua(R"(
        panel = UIPanel.Create(UIRoot.ActiveMainRoot.object)
        panel.clipping = 3
        panel.baseClipRegion = Vector4(0, 0, 300, 300)
        SkeletalAnimLoader.LoadSkeletalAnim("gull", function(made)
            gull = made
            gull.transform:SetParent(panel.transform, false)
            UIDepthHelper.Begin(gull, false).depth = 5
        end))");
    frames_until([this] { return lua("gull") != "nil"; });
    frames(20);
    lua("bird = gull:GetComponent(Skeletal.SkeletonAnimation)");
    // The name shows that the panel clips the gull, the time that it is playing, and the last
    // value that a script can start another animation by name.
    EXPECT_EQ(lua("bird.SkeletalShader.name, bird.time > 0, bird:Play('glide', true)"),
              "Hidden/Skeletal/Skeleton 1, true, true");
    EXPECT_TRUE(ResCommon::FindShader("Effects/GlowClip 1"));
    EXPECT_TRUE(ResCommon::FindShader("V/ScreenEffect/ScreenCircleEffect"));
    // Gives errors from the animation just started a few frames to appear.
    frames(3);
    EXPECT_THAT(errors(), IsEmpty());
}

}  // namespace
}  // namespace client
