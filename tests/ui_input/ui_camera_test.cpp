#include "ui/toolkit/input/ui_camera.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/lua/named_member.h"
#include "tests/support/allocations.h"
#include "tests/support/player.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/ui_widget.h"

using namespace client;
using testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

// Two targets of 100 x 100 side by side, "a" in the middle, whose events a script writes down.
class Pointers : public PlayerTest {
public:
    Pointers() {
        lua(R"(heard = {}
            function listen(widget, name)
                widget.name = name
                local listener = UIEventListener.Get(widget.cachedSceneObject)
                for event in ('click doubleClick hover press select scroll dragStart drag dragOver '
                        .. 'dragOut dragEnd drop key tooltip longPress pressure'):gmatch('%S+') do
                    listener['on_' .. event] = function(_, value)
                        if type(value) == 'table' then value = value.x end
                        if type(value) == 'userdata' then value = value.name end
                        if type(value) == 'number' then value = ('%g'):format(value) end
                        heard[#heard + 1] = name .. '.' .. event
                            .. (value == nil and '' or ':' .. tostring(value))
                    end
                end
            end)");
        a = listened("a", {0, 0});
        b = listened("b", {100, 0});
        forget_log();
    }

    UIWidget* listened(const std::string& name, Vector2 at, const UIRect* parent = nullptr) {
        UIWidget* const widget = add_target<UIWidget>(at, parent);
        expose(name, widget);
        lua("listen(" + name + ", '" + name + "')");
        return widget;
    }
    std::string heard() {
        return lua("local all = table.concat(heard, ' ') heard = {} return all");
    }
    std::string hit(Vector2 at) {
        return UICamera::Raycast(Vector3(on_screen(at), 0)) ? UICamera::lastHit.collider->name()
                                                            : "";
    }

    UIWidget *a, *b;
};

struct Gesture {
    const char* name;
    void (*make)(Pointers&);
    std::string events;
};
const std::string kDown = "a.press:true a.select:true ", kHover = "a.hover:true " + kDown;
const Gesture kGestures[] = {
    {"Tap",
     [](Pointers& t) {
         t.tap({0, 0});
     },
     kDown + "a.press:false a.click"},
    {"ShakyTap",
     [](Pointers& t) {
         t.drag({-20, 0}, {20, 0});
     },
     kDown + "a.press:false a.click"},
    {"SecondTap",
     [](Pointers& t) {
         t.press({0, 0}), t.finger(Pointers::Phase::kEnded, {0, 0}, 0, 2);
     },
     kDown + "a.press:false a.click a.doubleClick"},
    {"Drag",
     [](Pointers& t) {
         t.drag({-24, 0}, {24, 0}, 2);
     },
     kDown + "a.dragStart a.dragOver a.drag:48 a.dragOut a.dragEnd a.press:false"},
    {"SwipeDuringASlowFrame",
     [](Pointers& t) {
         t.press({-24, 0}), t.lift({24, 0});
     },
     kDown + "a.dragStart a.dragOver a.drag:48 a.dragOut a.dragEnd a.press:false"},
    {"Drop",
     [](Pointers& t) {
         t.drag({45, 0}, {55, 0}, 1);
     },
     kDown +
         "a.dragStart a.dragOver a.dragOut b.dragOver a.drag:10 b.dragOut a.dragEnd a.press:false"},
    {"FarDrop",
     [](Pointers& t) {
         t.drag({0, 0}, {100, 0}, 1);
     },
     kDown + "a.dragStart a.dragOver a.dragOut b.dragOver a.drag:100 b.dragOut a.dragEnd "
             "a.press:false b.drop:a"},
    {"LongPress",
     [](Pointers& t) {
         t.press({0, 0}), t.frames(4, 0.25), t.lift({0, 0});
     },
     kDown + "a.longPress a.press:false"},
    {"Pressure",
     [](Pointers& t) {
         t.press({0, 0}), t.finger(Pointers::Phase::kMoved, {0, 0}, 0, 1, 5), t.lift({0, 0});
     },
     kDown + "a.pressure a.press:false"},
    {"DoubleClick",
     [](Pointers& t) {
         t.click({0, 0}), t.click({0, 0});
     },
     kHover + "a.press:false a.hover:true a.click a.press:true a.press:false a.hover:true a.click "
              "a.doubleClick"},
    {"MouseArrivesPressed",
     [](Pointers& t) {
         t.point({300, 0});
         engine::Input::move_pointer(t.on_screen({0, 0}));
         t.mouse(true), t.mouse(false);
     },
     "a.hover:true a.hover:false " + kDown + "a.press:false a.hover:true a.click"},
    {"ClickDuringASlowFrame",
     [](Pointers& t) {
         using engine::Input;
         t.point({300, 0});
         Input::move_pointer(t.on_screen({0, 0}));
         for (const bool down : {true, false}) Input::press_mouse(0, down);
         Input::move_pointer(t.on_screen({100, 0}));
         t.frames(3);
     },
     "a.hover:true a.hover:false " + kDown +
         "a.press:false a.hover:true a.click a.hover:false b.hover:true"},
    {"ShortMouseDrag",
     [](Pointers& t) {
         t.point({0, 0}), t.mouse(true), t.point({6, 0}), t.mouse(false);
     },
     kHover +
         "a.dragStart a.dragOver a.drag:6 a.dragOut a.dragEnd a.press:false a.hover:true a.click"},
    {"TooltipAndWheel",
     [](Pointers& t) {
         t.point({0, 0}), t.frames(3, 0.25), t.wheel(0.5f), t.point({100, 0});
     },
     "a.hover:true a.tooltip:true a.scroll:0.5 a.tooltip:false a.hover:false b.hover:true"},
    {"Key",
     [](Pointers& t) {
         UICamera::controller->current = &t.a->object();
         t.strike(Pointers::Key::kTab);
     },
     "a.key:9"},
    {"Controller",
     [](Pointers& t) {
         UICamera::controller->current = &t.a->object();
         t.strike(Pointers::Key::kGamepad0);
     },
     kDown + "a.press:false a.click"},
};

class Gestures : public Pointers, public testing::WithParamInterface<const Gesture*> {};
TEST_P(Gestures, TellTheirEventsInOrder) {
    GetParam()->make(*this);
    EXPECT_EQ(heard(), GetParam()->events);
    EXPECT_EQ(UICamera::currentTouch, nullptr);
    EXPECT_EQ(UICamera::CountInputSources(), 0);
    EXPECT_THAT(UICamera::activeTouches, IsEmpty());
}
INSTANTIATE_TEST_SUITE_P(, Gestures, testing::ValuesIn([] {
                             std::vector<const Gesture*> all;
                             for (const Gesture& gesture : kGestures) all.push_back(&gesture);
                             return all;
                         }()),
                         [](const auto& row) { return std::string(row.param->name); });

TEST_F(Pointers, HitTheHighestThatShowsThere) {
    UIPanel* const window = add<UIPanel>();
    window->set_depth(1);
    window->set_clipping(UIDrawCall::Clipping::SoftClip);
    window->set_baseClipRegion({0, 0, 40, 40});
    UIWidget* const c = listened("c", {0, 0}, window);
    EXPECT_EQ(hit({0, 0}), "c");
    EXPECT_EQ(hit({30, 0}), "a");
    c->hitCheck = [](Vector3) { return false; };
    EXPECT_EQ(hit({0, 0}), "a");
    a->set_alpha(0);
    frame();
    EXPECT_EQ(hit({0, 0}), "");
    UICamera::eventHandler()->raycastRect.z = on_screen({99, 0}).x;
    EXPECT_EQ(hit({100, 0}), "");
    EXPECT_EQ(hit({98, 0}), "b");
}

TEST_F(Pointers, PinchUntilEitherFingerLifts) {
    a->SetDimensions(600, 600);
    a->set_depth(1);
    WDGTTools::UpdateWidgetCollider(&a->object());
    for (int round = 0; round < 2; ++round) {
        press({0, 0}, 0), press({10, 0}, 1), move({-50, 0}, 0), move({60, 0}, 1);
        EXPECT_THAT(heard(), Not(HasSubstr("scroll")));
        move({160, 0}, 1);
        EXPECT_EQ(heard(), "a.scroll:1");
        lift({160, 0}, 1), move({-60, 0}, 0), lift({-60, 0}, 0);
        EXPECT_THAT(heard(), HasSubstr("a.drag:-10"));
    }
}

TEST_F(Pointers, RestOverAWidgetWithoutAskingForMemory) {
    point({0, 0});
    frames(8, 0.25);  // until its tooltip is told
    if (!allocations_are_counted()) GTEST_SKIP();
    EXPECT_EQ(allocations_of([this] { frames(4); }), 0);
}

TEST_F(Pointers, LetGoOfWhatWasLiftedWhileTheCameraWasOff) {
    UICamera& camera = *UICamera::eventHandler();
    const auto behind_its_back = [&](auto lift) {
        heard();
        camera.set_enabled(false), lift(), camera.set_enabled(true), frame();
        EXPECT_EQ(UICamera::CountInputSources(), 0);
        EXPECT_THAT(heard(), AllOf(HasSubstr("a.press:false"), Not(HasSubstr("click"))));
    };
    press({0, 0}), behind_its_back([this] { lift({0, 0}); });
    point({0, 0}), mouse(true), behind_its_back([this] { mouse(false); });
}

TEST_F(Pointers, ShowThePointerOnlyWithTheMouse) {
    tap({0, 0});
    EXPECT_FALSE(Input::pointer_visible);
    click({100, 0});
    EXPECT_TRUE(Input::pointer_visible);
    EXPECT_EQ(UICamera::selectedObject(), &b->object());
}

TEST_F(Pointers, BearHandlersThatDestroyOrNeverEnd) {
    int depth = 0;
    UIEventListener::Get(&b->object())->onClick = [&](SceneObject* self) {
        ++depth, UICamera::Notify(self, "OnClick");
    };
    tap({100, 0});
    EXPECT_EQ(depth, 11);

    UIEventListener::Get(&a->object())->onDragStart = [&](SceneObject*) {
        destroy_now(&root->object());
    };
    drag({0, 0}, {100, 0});
    EXPECT_THAT(errors(), IsEmpty());
    EXPECT_EQ(lua("UICamera.GetTouch(-100), UICamera.GetMouse(3), UICamera.selectedObject"),
              "nil, nil, nil");
}

using Properties = Pointers;
TEST_F(Properties, AreReachedByName) {
    EXPECT_TRUE(write_member(*a, "width", 64));
    EXPECT_EQ(a->width(), 64);
    EXPECT_TRUE(write_member(*a, "color", Color{0, 1, 0.5f, 1}));
    EXPECT_EQ(read_member(*a, "color").value().get<Color>(), (Color{0, 1, 0.5f, 1}));
    EXPECT_FALSE(write_member(*a, "width", "wide"));
    EXPECT_FALSE(write_member(*a, "isVisible", false));
    EXPECT_FALSE(read_member(*a, "girth"));
}

TEST_F(Pointers, ComeFromAScriptsHooks) {
    lua(R"(phase = 0
        UICamera.onClick = function(object) clicked = object.name .. UICamera.currentTouchID end
        UICamera.GetInputTouchCount = function() return phase < 4 and 1 or 0 end
        UICamera.GetInputTouch = function()
            local touch = UICamera.Touch.New()
            touch.fingerId, touch.phase, touch.position = 7, phase, {x = 740, y = 360}
            phase = phase + 3
            return touch
        end)");
    frames(3);
    EXPECT_EQ(lua("clicked"), "b7");
}

TEST_F(Pointers, StayWhereAScriptsHookNamesThemOnlyWhenTheyMove) {
    lua(R"(coming = {}
        function install()
            UICamera.GetInputTouchCount = function() return coming[1] and 1 or 0 end
            UICamera.GetInputTouch = function(index)
                local touch = UICamera.Touch.New()
                touch.fingerId, touch.phase, touch.position = 7, coming[1], {x = coming[2], y = 360}
                coming = {}
                return touch
            end
        end
        function down() coming = {0, 640} end
        install())");
    const auto step = [this](const char* script) { return lua(script), frames(3), heard(); };
    heard();
    EXPECT_EQ(step("down()"), "a.press:true a.select:true");
    EXPECT_EQ(step("coming = {1, 685}"), "a.dragStart a.dragOver a.drag:45");
    EXPECT_EQ(step("coming = {3, 685}"), "a.dragOut a.dragEnd a.press:false");

    for (const char* end :
         {"UICamera.GetInputTouch = nil", "UICamera.GetInputTouchCount = nil", "install()",
          "local camera = UICamera.eventHandler"
          " camera.enabled = false camera.enabled = true"}) {
        lua("install()"), step("down()");
        EXPECT_EQ(step(end), "a.press:false") << end;
    }
}

}  // namespace
