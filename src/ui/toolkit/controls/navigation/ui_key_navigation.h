// `UIKeyNavigation`: makes its object a stop for the controller's directions, which move the hover,
// and for Tab, which moves the selection.
//
// Each direction leads to the object that is named for it, while that is active and has an enabled
// collider; else to the nearest other stop on the screen within 45 degrees of it.
//
// `UIButtonKeys` is the older form, whose links name other such components.
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
enum class Key : int;
}

namespace client {

class UIKeyNavigation : public engine::Component {
public:
    // Which way it searches. An `Explicit` one neither searches nor is found.
    enum class Constraint { None, Vertical, Horizontal, Explicit };

    static std::vector<UIKeyNavigation*> list();  // the enabled ones
    static UIKeyNavigation* current();            // on the hovered object

    Constraint constraint = Constraint::None;
    Ref<SceneObject> onUp, onDown, onLeft, onRight, onClick, onTab;
    bool startsSelected = false;  // is hovered at its start, and when enabled again

    bool isColliderEnabled() const;

    SceneObject* GetLeft();
    SceneObject* GetRight();
    SceneObject* GetUp();
    SceneObject* GetDown();
    // The direction is in its own space; distances along its x and y count by these weights.
    SceneObject* Get(Vector3 direction, float x = 1, float y = 1);

    void OnNavigate(engine::Key key);
    void OnKey(engine::Key key);

    void enable() override;
    void start() override;
    void disable() override;

    static void describe(engine::Describe<UIKeyNavigation>& c);

private:
    void OnClick();
    SceneObject* neighbour(const Ref<SceneObject>& named, Vector2 direction);
    void take_hover();

    static ChangingList<UIKeyNavigation> enabled_ones_;
    ListPlace place_ = 0;
    bool mStarted = false;
};

class UIButtonKeys : public UIKeyNavigation {
public:
    Ref<UIButtonKeys> selectOnClick, selectOnUp, selectOnDown, selectOnLeft, selectOnRight;

    void Upgrade();  // moves each into the newer link, where that is empty

    void enable() override;

    static void describe(engine::Describe<UIButtonKeys>& c);
};

}  // namespace client
