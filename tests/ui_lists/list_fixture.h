// `ListTest`: a player, and scripts that make lists:
//
//     lua("list = content(100)");     lua("list = system(100, horizontal)");
//
// The window is 300 long and 200 across, a cell 50 long. `heard()` gives what the list has told
// its script since the last time: "+7@2" for a fill of cell 7 on the third copy, "-7@2" when that
// leaves, and "wrap", "stop", "scroll" and "release:-50".
#pragma once

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "tests/support/patch.h"
#include "tests/support/player.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {

// Steps the filmed lists once a frame, as a test scene has nothing else here that calls
// `UpdateAllScrollView`.
class ListStepper : public engine::Component {
public:
    void update() override { UIScrollViewSystem::UpdateAllScrollView(); }
    static void describe(engine::Describe<ListStepper>& c) { c.base<Component>(); }
};

class ListTest : public PlayerTest {
public:
    // The scripts below read the globals `window` and `template` when a list is made, not when
    // they are defined. A test can therefore expose a fresh template before its next list.
    ListTest() {
        SceneObject::create("ListStepper")->add_component<ListStepper>();
        expose("window", &window->object());
        expose("template", &add<UIWidget>()->object());
        // `told`, `numbers` and `copies` are shared by the functions here and hidden from tests. A
        // copy gets its number when it is first told of, so the first three are 0, 1 and 2
        // whatever their ids. `on_fill`, `on_leave` and `on_wrap` are looked up at each call, so a
        // test may define them after the list is made. `scrolled` reads the stage of a filmed
        // list, which moves with the scroll, or else the view itself, which moves against it;
        // hence the two signs. Adding 0 turns -0 into 0.
        lua(R"(
            vertical, horizontal = 1, 0
            local told, numbers, copies = {}, {}, 0
            function heard()
                local all = table.concat(told, " ")
                told = {}
                return all
            end
            local function tell(what) told[#told + 1] = what end
            local function of_cell(sign, also)
                return function(copy, index, ...)
                    if not numbers[copy.id] then numbers[copy.id], copies = copies, copies + 1 end
                    tell(sign .. index .. "@" .. numbers[copy.id])
                    if _G[also] then _G[also](index, copy, ...) end
                end
            end
            local function sizes(way)
                if way == horizontal then return Vector2(300, 200), Vector2(50, 200) end
                return Vector2(200, 300), Vector2(200, 50)
            end
            local function listen(list)
                list:SetCellInvisibleCallBack(of_cell("-", "on_leave"))
                list:SetClipMoveCallBack(function() tell("wrap") if on_wrap then on_wrap() end end)
                list:SetMoveStopCallBack(function() tell("stop") end)
                return list
            end
            function content(count, way, lookups)
                local view, cell = sizes(way)
                return listen(UIScrollViewContent.CreateScrollView(window, view, cell, count,
                    way or vertical, template, of_cell("+", "on_fill"), lookups, false, false))
            end
            function system(count, way, lookups)
                local view, cell = sizes(way)
                local list = UIScrollViewSystem.Create(window, view, cell, count, way or vertical,
                    template, of_cell("+", "on_fill"), lookups, 1, false)
                list:SetOnScrollCallBack(function() tell("scroll") end)
                list:SetOnReleaseCallBack(function(to) tell("release:" .. to) end)
                return listen(list)
            end
            function scrolled(way)
                local clip = list.transform:Find("clipWidget")
                local place = (clip or list.transform).localPosition
                local forward = way == horizontal and place.x or -place.y
                return 0 + (clip and forward or -forward)
            end)");
        // Drops what the setup has logged, so that a test counts its own lines.
        forget_log();
    }

    // Made by its initializer, before the body of the constructor exposes it.
    Ref<UIWidget> window = add<UIWidget>();

    std::string heard() { return lua("heard()"); }
    // `way` is pasted in as the name of a Lua global, so it must be "vertical" or "horizontal".
    double scrolled(const std::string& way = "vertical") {
        return std::stod(lua("scrolled(" + way + ")"));
    }
    // Also throws away what was told meanwhile; a test that wants the first fills must not call
    // this before `heard()`.
    void settle() { frames(100), heard(); }
    // Without momentum.
    void drag_slowly(Vector2 from, Vector2 to) {
        press(from), move(glm::mix(from, to, 0.5f)), move(to);
        // The finger rests here before it lifts, so no speed is left to carry the list on.
        frames(100);
        lift(to);
    }
    // Null when the view has no such part, for instance before it has built its stage.
    SceneObject* part(const std::string& path) {
        Transform* const found = window->transform().find("UIScrollView/" + path);
        return found ? &found->object() : nullptr;
    }
};

}  // namespace client
