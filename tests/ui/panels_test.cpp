/*
 * Checks what the panels' pass makes of widgets: how they are grouped into draw calls, which
 * queues these get, and what is rebuilt, reused or refused after a change. Tests change widgets or
 * panels, run a frame and read the draw calls of a panel, or the static lists of active and
 * inactive ones. The last test makes hundreds of rounds of random changes and compares the panel
 * with one built from nothing, so it also covers mixtures that the single tests leave out.
 */
#include <random>

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "panels_fixture.h"
#include "tests/support/allocations.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using testing::ElementsAre, testing::IsEmpty;
using Panels = PanelTest;

std::vector<int> queues(const UIPanel& panel) {
    std::vector<int> numbers;
    for (UIDrawCall* call : panel.drawCalls()) numbers.push_back(call->finalRenderQueue());
    return numbers;
}

TEST_F(Panels, NumberTheirQueuesInOrder) {
    UIPanel *const late = panel(2), *const early = panel(1), *const empty = panel(0);
    // Neighbours in depth have different materials, so each patch becomes a draw call of its own:
    // two here, three in the next line.
    for (int i = 0; i < 2; ++i) patch(i, i % 2 ? first : second, early);
    for (int i = 0; i < 3; ++i) patch(i, i % 2 ? first : second, late);
    frame();
    // Numbers rise by 5 from 3000 across panels in order of depth, not of creation: the early
    // panel takes two, and the late one goes on at 3010.
    EXPECT_THAT(queues(*early), ElementsAre(3000, 3005));
    EXPECT_THAT(queues(*late), ElementsAre(3010, 3015, 3020));

    early->renderQueue = UIPanel::RenderQueue::Explicit;
    early->startingRenderQueue = 4000;
    frame();
    // An explicit panel uses one number for all its draw calls, and the next automatic panel
    // starts one step after it.
    EXPECT_THAT(queues(*early), ElementsAre(4000, 4000));
    EXPECT_THAT(queues(*late), ElementsAre(4005, 4010, 4015));

    empty->renderQueue = UIPanel::RenderQueue::StartAt;
    empty->startingRenderQueue = 3500;
    late->set_depth(0);
    late->set_depth(-1);
    empty->set_depth(-2);
    frame();
    // The empty panel is now the lowest and has no draw calls, so it uses up no number and the
    // late panel begins right at its 3500.
    EXPECT_THAT(queues(*late), ElementsAre(3500, 3505, 3510));
}

TEST_F(Panels, SplitARunForAnotherMaterialAndJoinItAgain) {
    for (const int depth : {0, 1, 3}) patch(depth, first);
    frame();
    EXPECT_THAT(quads_by_draw_call(*root), ElementsAre(3));
    Patch* const between = patch(2, second);
    frame();
    // The new depth 2 lies between 1 and 3, so the run of three has to break: depths 0 and 1, then
    // the other material, then 3.
    EXPECT_THAT(quads_by_draw_call(*root), ElementsAre(2, 1, 1));

    // Noted while the widget is active, to see below that its draw call is kept in the inactive
    // list, not destroyed.
    UIDrawCall* const own = between->drawCall();
    between->object().set_active(false);
    frame();
    EXPECT_THAT(quads_by_draw_call(*root), ElementsAre(3));
    EXPECT_THAT(UIDrawCall::inactiveList(), testing::Contains(own));
}

TEST_F(Panels, LeaveIdleWidgetsAloneAndScrollWithoutUploads) {
    UIPanel* const view = clipping({0, 0, 200, 200});
    Patch *const idle = patch(0, first, view), *const busy = patch(1, first, view);
    // Has its own material, so that its later appearance doesn't change the mesh that `idle` and
    // `busy` share. It spans y from -250 to -150, below the region's edge at -100.
    Patch* const outside = patch(2, second, view, {0, -200});
    busy->set_every_frame(true);
    frames(2);
    const std::uint32_t uploads = idle->drawCall()->mesh()->changes();
    EXPECT_FALSE(outside->isVisible());

    for (float way = 0.3f; way < 60; way += 10) {
        // The panel goes up while its region goes down by the same way, so the region stays put on
        // the screen and the content scrolls through it.
        view->transform().set_local_position({0, way, 0});
        view->set_clipOffset({0, -way});
        frame();
    }
    // At the last step, 50.3, the region reaches down to -150.3 and meets the upper edge of
    // `outside` at -150.
    EXPECT_TRUE(outside->drawCall());
    // Scrolling moves the panel and not the vertices within it, so the shared mesh stays as it
    // was, even with `busy` updating in it.
    EXPECT_EQ(idle->drawCall()->mesh()->changes(), uploads);
    EXPECT_EQ(std::tuple(idle->fills, idle->updates, idle->resource_updates), std::tuple(1, 1, 1));
    // Two frames before the loop and six in it, for ways from 0.3 to 50.3.
    EXPECT_EQ(busy->updates, 8);

    idle->transform().set_local_position({0.25f, 0, 0});
    idle->request_resources();
    frame();
    // The corner at -50 moves by 0.25. The widget isn't filled again: its stored geometry only
    // gets the new transform.
    EXPECT_EQ(idle->drawCall()->mesh()->positions()[0], Vector3(-49.75f, -50, 0));
    EXPECT_EQ(std::tuple(idle->fills, idle->resource_updates), std::tuple(1, 2));
}

TEST_F(Panels, NeedNoNewMemoryToRestMoveOrFade) {
    UIPanel* const view = clipping({0, 0, 200, 200});
    Patch* last = nullptr;
    for (int i = 0; i < 50; ++i) last = patch(i, first, view);
    frame();
    const auto passes = [&] {
        // The repeated 0.9 sets what is already there. The second pass after each step finds
        // nothing new, so rest is measured along with change.
        for (const float step : {1.0f, 0.9f, 0.9f, 0.8f}) {
            last->transform().set_local_position({step, 0, 0});
            last->set_alpha(step);
            UIPanel::UpdatePanel();
            UIPanel::UpdatePanel();
        }
    };
    // A first run lets the buffers grow to their size, so that the counted run below shows only
    // what each pass needs anew.
    passes();
    if (!allocations_are_counted()) GTEST_SKIP() << "needs a sanitizer";
    EXPECT_EQ(allocations_of(passes), 0);
}

TEST_F(Panels, BindAWidgetThatWaitedForThem) {
    SceneObject* const top = SceneObject::create();
    // No panel stands above this widget yet, so it has to wait.
    Patch* const waiting = patch(0, first, &top->transform());
    frame();
    EXPECT_TRUE(UIPanel::CreatePanelContainsWidget(waiting));
    UIPanel* const made = top->add_component<UIPanel>();
    frame();
    EXPECT_EQ(made->drawCallCount(), 1);
    // Destroys the component only. The object and the widget below it live on, without a panel.
    engine::destroy_now(made);
    frame();
    EXPECT_EQ(waiting->panel(), nullptr);
    EXPECT_THAT(UIDrawCall::activeList(), IsEmpty());
}

TEST_F(Panels, RefuseWhatAMeshCannotHold) {
    Patch* const widget = patch(0, first);
    // Vertices, expected triangles, expected line in the log. Four vertices make two triangles, so
    // 64996 give 32498. A refused widget leaves an empty mesh, and the last case shows that the
    // next good fill is drawn again.
    const std::tuple<int, int, const char*> cases[]{
        {64996, 32498, nullptr},
        {65000, 0, "Too many vertices on one panel: 65000"},
        {6, 0, "UIWidgets must fill the buffer with 4 vertices per quad. Found 6"},
        {8, 4, nullptr}};
    for (const auto& [vertices, triangles, line] : cases) {
        // The patch has written its own 4 vertices by now, so only the rest is appended: 2 for a
        // total of 6, which isn't a whole number of quads.
        widget->onPostFill = [more = vertices - 4](UIWidget*, UIGeometry& geometry) {
            geometry.verts.Append(more);
            geometry.uvs.Append(more);
            geometry.cols.Append(more);
        };
        widget->MarkAsChanged();
        frame();
        EXPECT_EQ(widget->drawCall()->triangles(), triangles);
        EXPECT_EQ(widget->drawCall()->mesh()->positions().size(), std::size_t(triangles * 2));
        if (line) {
            EXPECT_EQ(logged(line), 1);
        }
    }
}

TEST_F(Panels, LookUpTheTwinForTheirClipping) {
    Lines asked;
    // Finds nothing, so the search goes through all its fallbacks and leaves each name in `asked`.
    ResCommon::instance().findShader = [&](std::string_view name) {
        asked.emplace_back(name);
        return nullptr;
    };
    // The number at the end stands for the clip regions. This panel has one, so the search starts
    // from the name with 2 replaced by 1.
    first->set_shader(Shader::find("Hidden/Unlit/Text 2"));
    Patch* const widget = patch(0, first, clipping({0, 0, 10, 10}));
    frame();
    EXPECT_THAT(asked, ElementsAre("Hidden/Unlit/Text 1", "Unlit/Text 1", "Unlit/Text (SoftClip)",
                                   "Unlit/Transparent Colored"));
    EXPECT_EQ(logged("Unlit/Text shader doesn't have a clipped shader version for 1 clip regions"),
              1);
    // With no twin found, the draw call keeps the shader of its own material.
    EXPECT_EQ(widget->drawCall()->dynamicMaterial()->shader(), first->shader());
}

// Stands for a label with a distance-field font.
class Letters : public Patch {
public:
    WidgetType widgetType() const override { return WidgetType::Label; }
    // Agrees to every merge, so the panel alone decides when one happens.
    bool CanMergeFontDc(UIWidget&) override { return true; }
    static void describe(engine::Describe<Letters>& c) { c.base<Patch>(); }
};

TEST_F(Panels, MergeDistanceFieldLabelsOfOneFontOnlyWhenTheyArePlaced) {
    Shader* const shader = first->shader();
    shader->set_name("Some/SdfText");
    const auto label = [&](int depth) {
        auto* const made = add<Letters>();
        made->set_depth(depth);
        // Each label has its own material on the one shader, so equal materials can't be what
        // joins them.
        made->set_material(engine::make<Material>(shader));
        return made;
    };
    label(0);
    Letters* const before = label(1);
    frame();
    Letters* const placed = label(2);
    frames(2);
    // The two labels of the first frame stay apart. The third came to a panel that already had
    // draw calls, and joined the one below it by taking over its material.
    EXPECT_THAT(quads_by_draw_call(*root), ElementsAre(1, 2));
    EXPECT_EQ(placed->material(), before->material());
}

TEST_F(Panels, SurviveCallbacksThatDestroyAnything) {
    using Hook = std::function<void(Patch&, voidDelegate)>;
    // One entry for each callback that the pass can call in the middle of its work. All are set on
    // or through the middle patch.
    const Hook hooks[]{
        [](Patch& w, voidDelegate f) { w.onChange = f; },
        [](Patch& w, voidDelegate f) { w.onVisibleChange = [f](bool) { f(); }; },
        [](Patch& w, voidDelegate f) { w.onPostFill = [f](UIWidget*, UIGeometry&) { f(); }; },
        [](Patch& w, voidDelegate f) { w.onDrawCallChanged = [f](UIDrawCall*) { f(); }; },
        [](Patch& w, voidDelegate f) { w.set_onRender([f](Material*) { f(); }); },
        [](Patch& w, voidDelegate f) { UIPanel::Find(&w.transform())->onGeometryUpdated = f; }};
    for (const Hook& hook : hooks) {
        // 0 to 2 destroy that patch, 3 destroys the whole panel, and 4 raises the depth of the
        // patch that is calling.
        for (int victim = 0; victim < 5; ++victim) {
            const Ref<UIPanel> view = clipping({0, 0, 200, 200});
            std::vector<Ref<Patch>> all;
            for (int i = 0; i < 3; ++i)
                all.push_back(patch(i, i == 1 ? second : first, view.get()));
            int calls = 0;
            hook(*all[1], [&] {
                // A new depth can cause the same callback again, so the action stops after three
                // calls.
                if (++calls > 3) return;
                // The references turn null once their object is gone, so a later call doesn't
                // destroy it twice.
                if (victim < 3 && all[victim]) engine::destroy_now(&all[victim]->object());
                if (victim == 3 && view) engine::destroy_now(&view->object());
                if (victim == 4) all[1]->set_depth(all[1]->depth() + 1);
            });
            frames(6);
            EXPECT_GT(calls, 0);
            int quads = 0;
            for (UIDrawCall* call : UIDrawCall::activeList()) quads += call->triangles() / 2;
            // One patch of three is gone, or all went with the panel, or all are left in another
            // order.
            EXPECT_EQ(quads, victim < 3    ? 2
                             : victim == 3 ? 0
                                           : 3)
                << &hook - hooks << " " << victim;
            // The callback refers to `all`, `view` and `calls`, so its panel has to go before
            // these leave scope.
            if (view) engine::destroy_now(&view->object());
            frame();
        }
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Panels, BuildDrawCallsAnewThatOthersDestroyed) {
    Patch* const widget = patch(0, first);
    frame();
    // The draw calls hang under a top object of their own, so this takes them away while the
    // widget stays.
    engine::destroy_now(&widget->drawCall()->transform().root().object());
    frame();
    EXPECT_THAT(quads_by_draw_call(*root), ElementsAre(1));
}

struct Vertex {
    const Material* material;
    Vector3 position;
    Color32 color;

    // Only red and alpha are compared, as the random changes leave green and blue at 1. Alpha may
    // differ by one step, since it can be rounded differently on another path.
    bool operator==(const Vertex& other) const {
        return material == other.material && position == other.position &&
               color.r == other.color.r && std::abs(color.a - other.color.a) <= 1;
    }
};

// Puts the vertices of all draw calls in one row, in drawing order. A different order of widgets
// shows up, but a run split between two calls of one material doesn't. The base material is used
// because both panels share it.
std::vector<Vertex> drawn_by(const UIPanel& panel) {
    std::vector<Vertex> vertices;
    for (const UIDrawCall* call : panel.drawCalls()) {
        for (std::size_t i = 0; i < call->mesh()->positions().size(); ++i) {
            vertices.push_back(
                {call->baseMaterial(), call->mesh()->positions()[i], call->mesh()->colors()[i]});
        }
    }
    return vertices;
}

TEST_F(Panels, DrawAfterRandomChangesWhatAFreshPanelDraws) {
    // A fixed seed gives the same numbers on each run, so a failing round can be met again.
    std::mt19937 random(12);
    const auto below = [&](std::size_t count) { return int(random() % count); };
    const Ref<Material> materials[]{first, second, new_material()};
    frame();
    // Counted after a frame and with the three materials already made, as the base for the check
    // at the end.
    const std::size_t objects = engine::Objects::alive();

    UIPanel* const changed = clipping({0, 0, 300, 300});
    std::vector<Ref<Patch>> widgets;
    // Depths have to be unique, since for equal ones nothing here fixes an order that the copy
    // would repeat. The loop ends because at most 61 widgets share 200 depths.
    const auto free_depth = [&] {
        for (;;) {
            const int depth = below(200);
            if (std::ranges::none_of(widgets, [=](auto& w) { return w->depth() == depth; }))
                return depth;
        }
    };
    const auto somewhere = [&] { return Vector2(below(500) - 250, below(100)); };

    for (int round = 0; round < 400; ++round) {
        for (int changes = 1 + below(6); changes > 0; --changes) {
            // Destroying a patch also destroys the patches below it, so several references may
            // have turned null. They must go before `free_depth` reads them.
            std::erase(widgets, nullptr);
            Patch* const some = widgets.empty() ? nullptr : widgets[below(widgets.size())].get();
            const float alpha = float(below(5)) / 4;
            // With no widget left, the only choice is to make one.
            switch (some ? below(14) : 0) {
                case 0:
                case 1:
                case 2:
                    if (widgets.size() > 60) break;
                    // If there is a widget to hang it under, one in three new patches becomes its
                    // child, which gives nested alpha and positions.
                    widgets.push_back(patch(
                        free_depth(), materials[below(3)],
                        some && below(3) == 0 ? static_cast<UIRect*>(some) : changed, somewhere()));
                    break;
                case 3:
                    engine::destroy_now(&some->object());
                    break;
                case 4:
                    // Hides the widget one time in three. It stays in the list and can be changed
                    // while hidden.
                    some->object().set_active(below(3) > 0);
                    break;
                case 5:
                case 6:
                    some->set_alpha(alpha);
                    break;
                case 7:
                    some->set_color({alpha, 1, 1, float(below(3)) / 2});
                    break;
                case 8:
                    some->set_depth(free_depth());
                    break;
                case 9:
                    some->set_material(materials[below(3)].get());
                    break;
                case 10:
                    some->transform().set_local_position({somewhere(), 0});
                    break;
                case 11:
                    changed->set_clipOffset(somewhere());
                    break;
                case 12:
                    below(4) == 0 ? changed->Rebuild() : some->set_width(10 + below(200));
                    break;
                case 13:
                    changed->set_alpha(std::max(alpha, 0.5f));
                    break;
            }
        }
        frame();
        const std::vector<Vertex> drawn = drawn_by(*changed);

        // Same region, offset and alpha as the changed panel, but with draw calls built in one go.
        UIPanel* const fresh = clipping(changed->baseClipRegion());
        fresh->set_clipOffset(changed->clipOffset());
        fresh->set_alpha(changed->alpha());
        const std::function<void(UIRect&, UIRect*)> copy_children = [&](UIRect& from, UIRect* to) {
            for (Transform* child : from.transform().children()) {
                // An inactive widget draws nothing, and neither do its children, so the whole
                // branch is left out.
                if (!child->object().active()) continue;
                auto* const old = child->object().component<Patch>();
                Patch* const made =
                    patch(old->depth(), old->material(), to, child->local_position());
                made->set_color(old->color());
                made->set_width(old->width());
                copy_children(*old, made);
            }
        };
        copy_children(*changed, fresh);
        frame();
        // Stops at the first difference, since later rounds would build on the same wrong state.
        ASSERT_TRUE(drawn == drawn_by(*fresh)) << "round " << round;
        engine::destroy_now(&fresh->object());
    }

    engine::destroy_now(&changed->object());
    EXPECT_THAT(UIDrawCall::activeList(), IsEmpty());
    // Draw calls that wait for reuse are objects too and would spoil the count.
    UIDrawCall::ReleaseInactive();
    frames(2);
    constexpr std::size_t kManager = 4;  // "DC Manager" and "Inactive", with their transforms
    EXPECT_EQ(engine::Objects::alive(), objects + kManager);
}

}  // namespace
}  // namespace client
