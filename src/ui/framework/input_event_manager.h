// `InputEventManager`: tells scripts of the touches that fall on the world, beside all windows, and
// of what lies under them.
//
//     local input = InputEventManager.GetInstance()
//     input.onClick = function(at)
//         local point = input:GetHitTerrianPos(at)
//         if input:IsCanReach() then walk_to(point) end
//     end
//
// It also tells of keys: "Up" when one is let go, "Down" as it goes down, "Press" in every frame
// until then. Whoever gives true for the back key has dealt with it, and the player isn't asked
// whether to quit:
//
//     input:RegisterKeyUpBind(Engine.Input.Key.Escape, function() return close_a_window() end)
//
// While somebody types into a field, the keys of a keyboard are the field's, from when they go down
// until they are let go; but the back key and return are told of, too. So is what was held before,
// to its end.
//
// Touches come through an invisible widget behind all others, which scripts' `GetInstance` makes
// when it is missing: twice as large as the screen. Positions are pixels from the lower left.
#pragma once

#include <map>
#include <set>
#include <vector>

#include "core/singleton.h"
#include "engine/lua/values.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class InputEventManager : public Singleton<InputEventManager> {
public:
    ~InputEventManager();

    // Each gets the position; `onDrag` also the step, and `onScroll` only the amount.
    engine::LuaFunction onClick, onPress, onRelease, onDrag, onDragStart, onDragEnd, onScroll;

    engine::LuaFunction onSlide;  // only kept for scripts

    std::map<int, engine::LuaFunction> keyBindPress, keyBindUp, keyBindDown;  // by the key's code

    // Tells of the keys. Has the platform ask whether to quit when the back key is let go.
    void OnUpdate();

    Vector2 getTouchPos() const;  // while an event is being told; else zero

    // Through the main camera. Zero where there is no terrain, which `IsCanReach` then tells.
    Vector3 GetHitTerrianPos(Vector2 pos);
    bool IsCanReach() const { return m_isCanReach; }
    // The `id` of each collider's object, nearest first, but for those on these layers.
    std::vector<int> GetHitSceneObjectByScreenPos(Vector2 pos,
                                                  const std::vector<int>& layers) const;

    Vector3 GetAcceleration() const;  // as `engine::Input` has it

    // Logs what scripts hold, by class.
    static void PrintObjectLog();

    static void describe(engine::Describe<InputEventManager>& c);

private:
    friend class Singleton<InputEventManager>;
    InputEventManager();

    static std::shared_ptr<InputEventManager> with_dispatcher();
    static void listen(SceneObject& dispatcher);
    void tell_typing_apart();

    bool m_isCanReach = false;
    bool was_typing_ = false;
    std::set<int> typed_;  // keys that last went down into a field
};

}  // namespace client
