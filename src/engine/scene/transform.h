// `Transform`: where an object stands, in its parent's space and in the world's, and who its
// parent and children are. Every scene object has exactly one; ending it ends its object.
//
// World values are worked out when asked for and kept until something above changes. Whoever
// derives something from a placement keeps the last `changes()` it has seen and compares: that
// costs next to nothing while nothing moves, however deep the tree.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {

class Transform : public Component {
public:
    Vector3 local_position() const { return local_position_; }
    Quaternion local_rotation() const { return local_rotation_; }
    Vector3 local_euler_angles() const;
    Vector3 local_scale() const { return local_scale_; }
    void set_local_position(Vector3 position);
    void set_local_rotation(Quaternion rotation);
    void set_local_euler_angles(Vector3 degrees);
    void set_local_scale(Vector3 scale);
    void set_local_pose(Vector3 position, Quaternion rotation, Vector3 scale);  // all at once

    Vector3 position() const;
    Quaternion rotation() const;
    Vector3 euler_angles() const;
    Vector3 world_scale() const;  // without the skew that turned, unevenly scaled parents cause
    void set_position(Vector3 position);
    void set_rotation(Quaternion rotation);
    void set_euler_angles(Vector3 degrees);

    Vector3 forward() const;
    Vector3 up() const;
    Vector3 right() const;
    void set_forward(Vector3 direction);
    void set_up(Vector3 direction);
    void set_right(Vector3 direction);

    // Where a scale is zero there is no way back: `world_to_local` and the conversions to local
    // space then give zero along that axis, never infinity.
    const Matrix4x4& local_to_world() const;
    Matrix4x4 world_to_local() const;
    Vector3 point_to_world(Vector3 point) const;
    Vector3 point_to_local(Vector3 point) const;
    Vector3 vector_to_world(Vector3 vector) const;
    Vector3 vector_to_local(Vector3 vector) const;
    Vector3 direction_to_world(Vector3 direction) const;  // turned only, never scaled
    Vector3 direction_to_local(Vector3 direction) const;

    enum class Space { kWorld, kSelf };
    void translate(Vector3 by, Space space = Space::kSelf);
    void rotate(Vector3 axis, float degrees, Space space = Space::kSelf);
    void scale_by(Vector3 factors);
    void look_at(Vector3 point, Vector3 up = kUp);

    // Whether anybody has set its rotation or its scale since it was made. To turn it by some
    // degrees, to scale it by a factor and to hang it elsewhere only change what it has.
    bool rotation_was_set() const { return rotation_was_set_; }
    bool scale_was_set() const { return scale_was_set_; }

    Transform* parent() const { return parent_; }
    // Keeps the place in the world, or the local pose. Null puts it at the root. It becomes the
    // last child. A parent that `can_hold` denies is refused. An object that
    // was told of its end stays where it is.
    void set_parent(Transform* parent, bool keep_world = true);
    // False, with a logged error, for one above it, and where the tree would have more than
    // `kMostLevels`: so whatever walks a tree may call itself for the children.
    bool can_hold(const Transform& child) const;
    static constexpr int kMostLevels = 500;

    const std::vector<Transform*>& children() const { return children_; }
    int child_index() const;  // at the root: among all root objects
    void set_child_index(int index);
    Transform* find(std::string_view path) const;    // "child/grandchild"; null when there is none
    bool is_child_of(const Transform* other) const;  // itself counts
    Transform& root();

    // Rises with every write to this placement or one above it. Never 0.
    std::uint32_t changes() const {
        if (stale_) refresh();
        return changes_;
    }

    static void describe(Describe<Transform>& c);

protected:
    void dismantle() override;

private:
    friend class ObjectTree;
    friend class SceneObject;
    friend class TreeCopy;

    void changed();
    void refresh() const;
    std::vector<Transform*>& siblings();
    void attach(Transform* parent);
    void detach();

    Vector3 local_position_{0};
    Quaternion local_rotation_ = kNoRotation;
    Vector3 local_scale_{1};
    Transform* parent_ = nullptr;
    std::vector<Transform*> children_;

    // A stale transform has only stale ones below it, so a write stops at the first it meets.
    // Whoever reads makes it fresh, and with it everything above.
    std::uint32_t changes_ = 1;
    mutable bool stale_ = true;
    bool rotation_was_set_ = false, scale_was_set_ = false;
    mutable std::uint32_t turned_ = 0;  // the `changes_` that `rotation_` belongs to
    mutable Quaternion rotation_ = kNoRotation;
    mutable Matrix4x4 local_to_world_{1};
};

}  // namespace engine
