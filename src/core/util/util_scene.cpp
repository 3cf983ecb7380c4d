/*
 * Gives scripts their access to the scene: searches by name, placements as plain numbers, rays,
 * and a few questions about the screen and about classes. The searches share one walk,
 * `each_below`, which goes depth first and ends when its callback gives true; `GetControl` builds
 * on `GetChild` in turn. Placements are unpacked into tuples, so that no table is made for them.
 * Nothing is kept here between calls: the orientation lives in `engine::Screen`.
 */
#include <algorithm>

#include "core/util/util.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/object/class_info.h"
#include "engine/physics/physics.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::SceneObject;
using engine::Transform;
using engine::Vector3;

// Calls `use` for the object and everything below, until that gives true.
template <typename Use>
bool each_below(SceneObject& object, const Use& use) {
    // A parent comes before its children, and a child's whole branch before the next child. So of
    // two objects with the same name, the one in the earlier branch is found, even if the other
    // lies higher up.
    if (use(object)) return true;
    for (Transform* child : object.transform().children()) {
        if (each_below(child->object(), use)) return true;
    }
    return false;
}

Util::Three three(Vector3 v) { return {v.x, v.y, v.z}; }

}  // namespace

// The last argument has no effect: `go` itself is always tested, and is the result if it has the
// name.
SceneObject* Util::GetChild(SceneObject* go, std::string_view name, bool) {
    if (!go || name.empty()) return nullptr;
    SceneObject* found = nullptr;
    each_below(*go, [&](SceneObject& object) {
        if (object.name() == name) found = &object;
        return found != nullptr;
    });
    return found;
}

std::vector<engine::Component*> Util::GetControl(SceneObject* obj,
                                                 const std::vector<std::string>& args) {
    std::vector<engine::Component*> controls;
    // A last name without a class is left out: {"a", "UILabel", "b"} gives one component.
    for (std::size_t i = 0; i + 1 < args.size(); i += 2) {
        const std::string &name = args[i], &type_name = args[i + 1];
        const SceneObject* child = GetChild(obj, name);
        // All or nothing: the result is either empty or has the component of pair n at place n, so
        // callers can unpack it by position. A null `obj` ends here too, since `GetChild` then
        // gives null.
        if (!child) {
            // The name is joined in beforehand and no arguments are passed, so the log doesn't
            // format the line and braces in a name do no harm.
            VLog::Log("Can't find Obj:" + name);
            return {};
        }
        const engine::ClassInfo* type = engine::Classes::find(type_name);
        // An unknown class and a missing component end alike, with the same message.
        engine::Component* control = type ? child->component(*type) : nullptr;
        if (!control) {
            VLog::Log("Can't find " + type_name + " int " + name);
            return {};
        }
        controls.push_back(control);
    }
    return controls;
}

void Util::SetObjectAndChildrenLayer(SceneObject* gObj, int layer) {
    if (!gObj) return;
    each_below(*gObj, [=](SceneObject& object) {
        object.set_layer(layer);
        // Never true, so that the walk reaches the whole tree.
        return false;
    });
}

Vector3 Util::GetTerrainPos(Vector3 pos) {
    // The ray starts at height 1000 and runs 2000 down, so it finds ground between 1000 and -1000.
    // The height in `pos` plays no part, except that it comes back unchanged when nothing is hit.
    const auto hit = engine::Physics::raycast({{pos.x, 1000, pos.z}, {0, -1, 0}}, 2000,
                                              engine::Layers::mask({"Terrain"}));
    return hit ? hit->point : pos;
}

Util::Three Util::GetTransformPos(const Transform& trans) { return three(trans.position()); }
Util::Three Util::GetTransformLocalPos(const Transform& trans) {
    return three(trans.local_position());
}
Util::Three Util::GetTransformEulerAngles(const Transform& trans) {
    return three(trans.euler_angles());
}
Util::Three Util::GetTransformForward(const Transform& trans) { return three(trans.forward()); }
Util::Four Util::GetTransformRotation(const Transform& trans) {
    const engine::Quaternion q = trans.rotation();
    return {q.x, q.y, q.z, q.w};
}
void Util::SetTransformPos(Transform& trans, float x, float y, float z) {
    trans.set_position({x, y, z});
}
void Util::SetTransformLocalPos(Transform& trans, float x, float y, float z) {
    trans.set_local_position({x, y, z});
}
// Scripts give x, y, z, w, the order in which `GetTransformRotation` returns them, but the
// engine's quaternion takes w first: no rotation, 0, 0, 0, 1, is passed on as {1, 0, 0, 0}.
void Util::SetTransformRotation(Transform& trans, float x, float y, float z, float w) {
    trans.set_rotation({w, x, y, z});
}

// The second three numbers are the ray's direction, not its end, and `layer` is a mask of layers,
// as in `GetTerrainPos`. The leading 1 or 0 tells a hit at the origin from none.
std::tuple<int, float, float, float> Util::PhysicRaycast(float x1, float y1, float z1, float x2,
                                                         float y2, float z2, float distance,
                                                         std::uint32_t layer) {
    const auto hit = engine::Physics::raycast({{x1, y1, z1}, {x2, y2, z2}}, distance, layer);
    if (!hit) return {0, 0, 0, 0};
    return {1, hit->point.x, hit->point.y, hit->point.z};
}

void Util::SetOrientationAutoRight(bool may_turn) {
    engine::Screen::turns_right = may_turn;
    engine::Screen::orientation = engine::Orientation::kLandscapeLeft;
}

// The window's shape overrules the orientation asked for: landscape right in a window of 600 by
// 800 counts as portrait and gives 1. A square window changes nothing. `upright` is taken
// beforehand, so the second test can't undo the first. The sum at the end relies on the
// enumerators' order, portrait first and landscape right fourth.
int Util::GetOrientationType() {
    using enum engine::Orientation;
    const int width = engine::Screen::width(), height = engine::Screen::height();
    engine::Orientation held = engine::Screen::orientation;
    const bool upright = held == kPortrait || held == kPortraitUpsideDown;
    // A window has the shape that its player gives it, whatever was asked for.
    if (upright && width > height) held = kLandscapeLeft;
    if (!upright && width < height) held = kPortrait;
    return static_cast<int>(held) + 1;
}

bool Util::IsSupport3DTouch() { return engine::Input::feels_pressure(); }

bool Util::IsMemExist(const engine::ClassInfo* t, std::string_view m) {
    const auto is_there = [m](const auto& list) {
        return std::ranges::any_of(list, [m](const auto& it) { return it.name == m; });
    };
    // Inherited members count too, so the walk goes up through the base classes. A null class has
    // no members and gives false.
    for (; t; t = t->base()) {
        if (is_there(t->members()) || is_there(t->constants())) return true;
    }
    return false;
}

}  // namespace client
