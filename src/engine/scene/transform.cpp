/*
 * Keeps the tree of placements and converts between local and world space. A write touches only
 * the local pose and marks this transform and those below it as stale; the next read that needs
 * the matrix makes it fresh, along with the stale ones above. World setters turn their value into
 * the parent's space and then use the local setters. A move within the tree is checked by
 * can_hold, then goes through detach and attach, which edit either a parent's children or the
 * scene's roots.
 */
#include "engine/scene/transform.h"

#include <algorithm>

#include "engine/affine.h"
#include "engine/application/log.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// Leaves out the fourth column, the translation, so it also works on a matrix whose fourth column
// is not set yet.
Vector3 turn_and_scale(const Matrix4x4& m, Vector3 v) {
    return Vector3(m[0] * v.x + m[1] * v.y + m[2] * v.z);
}

// A zero stays zero instead of becoming infinity: (2, 0, 4) gives (0.5, 0, 0.25).
Vector3 inverse_scale(Vector3 scale) {
    const auto inverse = [](float value) { return value == 0 ? 0 : 1 / value; };
    return {inverse(scale.x), inverse(scale.y), inverse(scale.z)};
}

// The scale that is left in `m` once `rotation` is taken out.
Vector3 scale_of(const Matrix4x4& m, Quaternion rotation) {
    const glm::mat3 axes = glm::mat3_cast(rotation);
    // Each column is measured along its own turned axis, so a negative scale keeps its sign and
    // skew drops out. After 90 degrees about z with an x scale of 2, the first column is (0, 2, 0)
    // and its axis (0, 1, 0), which gives 2.
    return {glm::dot(axes[0], Vector3(m[0])), glm::dot(axes[1], Vector3(m[1])),
            glm::dot(axes[2], Vector3(m[2]))};
}

// A root stands on level 1.
int level_of(const Transform& transform) {
    int level = 0;
    for (const Transform* at = &transform; at; at = at->parent()) ++level;
    return level;
}

int levels_in(const Transform& tree) {
    int below = 0;
    for (const Transform* child : tree.children()) below = std::max(below, levels_in(*child));
    return below + 1;
}

}  // namespace

// Several writes without a read between them raise the count only once, since the second finds
// this one stale. That is enough for whoever compares counts, because changes() refreshes before
// it answers and so the next write counts again.
void Transform::changed() {
    if (stale_) return;
    stale_ = true;
    ++changes_;
    for (Transform* child : children_) child->changed();
}

void Transform::refresh() const {
    if (parent_) {
        // The parent has to be fresh before this one is. Otherwise a later write further up would
        // stop at the stale parent and never reach this one.
        if (parent_->stale_) parent_->refresh();
        // As `pose_matrix`, but in place: this way the local matrix never goes through memory.
        const glm::mat3 axes = glm::mat3_cast(local_rotation_);
        local_to_world_ = affine_product(parent_->local_to_world_, {{axes[0] * local_scale_.x, 0},
                                                                    {axes[1] * local_scale_.y, 0},
                                                                    {axes[2] * local_scale_.z, 0},
                                                                    {local_position_, 1}});
    } else {
        local_to_world_ = pose_matrix(local_position_, local_rotation_, local_scale_);
    }
    stale_ = false;
}

Vector3 Transform::local_euler_angles() const { return to_euler(local_rotation_); }

void Transform::set_local_position(Vector3 position) {
    local_position_ = position;
    changed();
}

// Expects a unit rotation, since the conversions to local space take its conjugate as the inverse.
void Transform::set_local_rotation(Quaternion rotation) {
    local_rotation_ = rotation;
    rotation_was_set_ = true;
    changed();
}

void Transform::set_local_euler_angles(Vector3 degrees) { set_local_rotation(from_euler(degrees)); }

void Transform::set_local_scale(Vector3 scale) {
    local_scale_ = scale;
    scale_was_set_ = true;
    changed();
}

void Transform::set_local_pose(Vector3 position, Quaternion rotation, Vector3 scale) {
    local_position_ = position;
    local_rotation_ = rotation;
    local_scale_ = scale;
    rotation_was_set_ = scale_was_set_ = true;
    changed();
}

Vector3 Transform::position() const { return Vector3(local_to_world()[3]); }

Quaternion Transform::rotation() const {
    // changes() refreshes first, so changes_ is up to date when it is noted below. As turned_
    // starts at 0 and changes_ at 1, the first call works the rotation out.
    if (turned_ != changes()) {
        rotation_ = parent_ ? parent_->rotation() * local_rotation_ : local_rotation_;
        turned_ = changes_;
    }
    return rotation_;
}

Vector3 Transform::euler_angles() const { return to_euler(rotation()); }

Vector3 Transform::world_scale() const { return scale_of(local_to_world(), rotation()); }

void Transform::set_position(Vector3 position) {
    set_local_position(parent_ ? parent_->point_to_local(position) : position);
}

void Transform::set_rotation(Quaternion rotation) {
    set_local_rotation(parent_ ? glm::conjugate(parent_->rotation()) * rotation : rotation);
}

void Transform::set_euler_angles(Vector3 degrees) { set_rotation(from_euler(degrees)); }

Vector3 Transform::forward() const { return rotation() * kForward; }
Vector3 Transform::up() const { return rotation() * kUp; }
Vector3 Transform::right() const { return rotation() * kRight; }
// These three replace the whole world rotation, starting from fixed axes, so nothing of the
// present rotation is kept.
void Transform::set_forward(Vector3 direction) { set_rotation(look_rotation(direction)); }
void Transform::set_up(Vector3 direction) { set_rotation(rotation_between(kUp, direction)); }
void Transform::set_right(Vector3 direction) { set_rotation(rotation_between(kRight, direction)); }

const Matrix4x4& Transform::local_to_world() const {
    if (stale_) refresh();
    return local_to_world_;
}

Matrix4x4 Transform::world_to_local() const {
    const Matrix4x4 turned = glm::mat4_cast(glm::conjugate(local_rotation_));
    const Vector3 scale = inverse_scale(local_scale_);
    Matrix4x4 inverse{1};
    for (int column = 0; column < 3; ++column) {
        // Multiplying every column by the whole vector scales the rows, which puts the inverse
        // scale after the inverse turn, the reverse of the order in the pose.
        inverse[column] = Vector4(Vector3(turned[column]) * scale, 0);
    }
    inverse[3] = Vector4(turn_and_scale(inverse, -local_position_), 1);
    // A world point has to pass through the parent's inverse first, so that one stands on the
    // right.
    return parent_ ? affine_product(inverse, parent_->world_to_local()) : inverse;
}

Vector3 Transform::point_to_world(Vector3 point) const {
    return vector_to_world(point) + position();
}

Vector3 Transform::vector_to_world(Vector3 vector) const {
    return turn_and_scale(local_to_world(), vector);
}

Vector3 Transform::point_to_local(Vector3 point) const {
    // The poses above are undone first, from the root down. With a parent at x 10 and this one at
    // local x 2 with scale 2, world x 16 becomes 6 and then (6 - 2) / 2 = 2.
    if (parent_) point = parent_->point_to_local(point);
    return glm::conjugate(local_rotation_) * (point - local_position_) *
           inverse_scale(local_scale_);
}

Vector3 Transform::vector_to_local(Vector3 vector) const {
    if (parent_) vector = parent_->vector_to_local(vector);
    return glm::conjugate(local_rotation_) * vector * inverse_scale(local_scale_);
}

Vector3 Transform::direction_to_world(Vector3 direction) const { return rotation() * direction; }

Vector3 Transform::direction_to_local(Vector3 direction) const {
    return glm::conjugate(rotation()) * direction;
}

void Transform::translate(Vector3 by, Space space) {
    // A step in its own space is turned but not scaled, so its length is in world units.
    set_position(position() + (space == Space::kSelf ? direction_to_world(by) : by));
}

void Transform::rotate(Vector3 axis, float degrees, Space space) {
    const float length = glm::length(axis);
    if (!(length > 0)) return;
    const Quaternion turn = glm::angleAxis(glm::radians(degrees), axis / length);
    // Both setters below raise the flag, so its old value is kept here and put back at the end.
    const bool was_set = rotation_was_set_;
    if (space == Space::kSelf) {
        // Multiplied on the right, the turn is about the object's own axes; on the left, as below,
        // about the world's. Normalizing keeps rounding errors from adding up over many small
        // turns.
        set_local_rotation(glm::normalize(local_rotation_ * turn));
    } else {
        set_rotation(glm::normalize(turn * rotation()));
    }
    rotation_was_set_ = was_set;
}

// Writes the field itself, because set_local_scale would raise scale_was_set_.
void Transform::scale_by(Vector3 factors) {
    local_scale_ *= factors;
    changed();
}

void Transform::look_at(Vector3 point, Vector3 up) {
    const Vector3 direction = point - position();
    if (glm::dot(direction, direction) > 0) set_rotation(look_rotation(direction, up));
}

std::vector<Transform*>& Transform::siblings() {
    return parent_ ? parent_->children_ : Scene::roots_;
}

void Transform::attach(Transform* parent) {
    parent_ = parent;
    siblings().push_back(this);
    changed();
}

// The list must be fetched while parent_ still names the old parent. Marks nothing as changed;
// set_parent does so afterwards through attach or changed.
void Transform::detach() {
    // From the end: whoever came last most often goes first.
    std::vector<Transform*>& list = siblings();
    const auto found = std::find(list.rbegin(), list.rend(), this);
    // The base of a reverse iterator lies one element further on, hence the step: for b in a, b,
    // c, found.base() is at c and that of the next one at b.
    if (found != list.rend()) list.erase(std::next(found).base());
    parent_ = nullptr;
}

bool Transform::can_hold(const Transform& child) const {
    if (is_child_of(&child)) {
        log_error("\"" + child.name() + "\" can't be put below itself");
        return false;
    }
    const int level = level_of(*this) + 1;
    // A move that takes the child no deeper needs no count of its levels. Below a parent on level
    // 499, a root without children would end on 500 and passes; one with children needs at least
    // 499 + 2 = 501 and is refused.
    if (level <= level_of(child) || level - 1 + levels_in(child) <= kMostLevels) return true;
    log_error("\"" + child.name() + "\" can't be put below \"" + name() + "\": a tree has " +
              std::to_string(kMostLevels) + " levels at most");
    return false;
}

void Transform::set_parent(Transform* parent, bool keep_world) {
    if (parent == parent_ || object().left_ || (parent && !parent->can_hold(*this))) return;
    // These three are read before detach, which cuts the way to the old parent and root.
    const Matrix4x4 world = local_to_world();
    const Quaternion turned = rotation();
    const bool in_scene = root().object().in_scene_;

    detach();
    if (!parent && !in_scene) {
        changed();
    } else {
        attach(parent);
    }
    object().in_scene_ = !parent && in_scene;
    if (keep_world) {
        // An unscaled object at world x 5, put under an unturned parent at x 3 with scale 2, gets
        // local x 1 and scale 0.5.
        const Matrix4x4 local = parent ? affine_product(parent->world_to_local(), world) : world;
        // The fields are written without another changed(): this transform is stale since attach
        // or changed above, and nothing here reads it in between.
        local_position_ = Vector3(local[3]);
        local_rotation_ = parent ? glm::conjugate(parent->rotation()) * turned : turned;
        local_scale_ = scale_of(local, local_rotation_);
    }
    object().settle();
}

int Transform::child_index() const {
    const auto& list = const_cast<Transform*>(this)->siblings();
    return static_cast<int>(std::find(list.begin(), list.end(), this) - list.begin());
}

void Transform::set_child_index(int index) {
    std::vector<Transform*>& list = siblings();
    const auto from = std::find(list.begin(), list.end(), this);
    // Returning here also keeps an empty list from the clamp, whose upper bound would be -1.
    if (from == list.end()) return;
    const auto to = list.begin() + std::clamp(index, 0, static_cast<int>(list.size()) - 1);
    // Those in between shift by one and keep their order. In a, b, c, d, moving a to 2 gives b, c,
    // a, d, and moving d to 1 gives a, d, b, c.
    if (from < to) {
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
}

Transform* Transform::find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    // Names may repeat, so a child that lacks the rest of the path doesn't end the search:
    // "arm/hand" is found under a second "arm" if the first has no "hand".
    for (Transform* child : children_) {
        if (child->name() != first) continue;
        if (slash == std::string_view::npos) return child;
        if (Transform* found = child->find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

bool Transform::is_child_of(const Transform* other) const {
    const Transform* at = this;
    while (at && at != other) at = at->parent_;
    return at != nullptr;
}

Transform& Transform::root() {
    Transform* at = this;
    while (at->parent_) at = at->parent_;
    return *at;
}

void Transform::dismantle() {
    destroy_now(&object());
    Component::dismantle();
}

// The stored position and rotation are the local fields, while the properties of the same names
// are the world values; the local ones are the properties localPosition and localRotation.
void Transform::describe(Describe<Transform>& c) {
    c.base<Component>()
        .stored<&Transform::local_position_>("position")
        .stored<&Transform::local_rotation_>("rotation")
        .stored<&Transform::local_scale_>("scale")
        .quick_property<&Transform::local_position, &Transform::set_local_position>("localPosition")
        .quick_property<&Transform::local_rotation, &Transform::set_local_rotation>("localRotation")
        .quick_property<&Transform::local_euler_angles, &Transform::set_local_euler_angles>(
            "localEulerAngles")
        .quick_property<&Transform::local_scale, &Transform::set_local_scale>("localScale")
        .quick_property<&Transform::position, &Transform::set_position>("position")
        .quick_property<&Transform::rotation, &Transform::set_rotation>("rotation")
        .quick_property<&Transform::euler_angles, &Transform::set_euler_angles>("eulerAngles")
        .property<&Transform::world_scale>("worldScale")
        .quick_property<&Transform::forward, &Transform::set_forward>("forward")
        .quick_property<&Transform::up, &Transform::set_up>("up")
        .quick_property<&Transform::right, &Transform::set_right>("right")
        .property<&Transform::parent,
                  [](Transform& self, Transform* parent) { self.set_parent(parent); }>("parent")
        .property<[](Transform& self) { return &self.root(); }>("root")
        .property<[](Transform& self) { return static_cast<int>(self.children().size()); }>(
            "childCount")
        .property<&Transform::child_index, &Transform::set_child_index>("childIndex")
        .property<&Transform::changes>("changes")
        .property<&Transform::local_to_world>("localToWorld")
        .property<&Transform::world_to_local>("worldToLocal")
        .function<[](Transform& self, Transform* parent, std::optional<bool> keep_world) {
            self.set_parent(parent, keep_world.value_or(true));
        }>("SetParent", "parent, keepWorld")
        .function<[](Transform& self, int index) -> Transform* {
            const auto& children = self.children();
            return index >= 0 && index < static_cast<int>(children.size()) ? children[index]
                                                                           : nullptr;
        }>("Child", "index")
        .function<[](Transform& self, std::string_view path) { return self.find(path); }>("Find",
                                                                                          "path")
        .function<[](Transform& self, Transform* other) { return self.is_child_of(other); }>(
            "IsChildOf", "other")
        .function<[](Transform& self, Vector3 by, std::optional<Space> space) {
            self.translate(by, space.value_or(Space::kSelf));
        }>("Translate", "by, space")
        .function<[](Transform& self, Vector3 axis, float degrees, std::optional<Space> space) {
            self.rotate(axis, degrees, space.value_or(Space::kSelf));
        }>("Rotate", "axis, degrees, space")
        .function<[](Transform& self, Vector3 point, std::optional<Vector3> up) {
            self.look_at(point, up.value_or(kUp));
        }>("LookAt", "point, up")
        .enumeration<Space>("Space", {{"World", Space::kWorld}, {"Self", Space::kSelf}})
        .function<&Transform::point_to_world>("PointToWorld", "point")
        .function<&Transform::point_to_local>("PointToLocal", "point")
        .function<&Transform::vector_to_world>("VectorToWorld", "vector")
        .function<&Transform::vector_to_local>("VectorToLocal", "vector")
        .function<&Transform::direction_to_world>("DirectionToWorld", "direction")
        .function<&Transform::direction_to_local>("DirectionToLocal", "direction");
}

}  // namespace engine
