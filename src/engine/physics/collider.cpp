/*
 * Gives every shape the same three services: `place` works out the shape in the world and returns
 * its bounds, `distance` says where a ray meets it from outside, and `each_part` shows it as
 * convex pieces. The latter two read only what the last `place` left in the members, so it has to
 * run first and again after a move or a change. `enable` and `disable` enter and remove the
 * collider in `Physics`, and the setters of the shapes reach its entry there through `reshape`.
 */
#include "engine/physics/collider.h"

#include <algorithm>
#include <limits>
#include <unordered_set>

#include "engine/affine.h"
#include "engine/finite.h"
#include "engine/graphics/meshes/last_reading.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/physics/rigid_body.h"
#include "engine/physics/slab.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

constexpr float kNever = std::numeric_limits<float>::infinity();

// Where a ray from outside enters a ball.
float distance_to_ball(const Ray& ray, Vector3 center, float radius) {
    const Vector3 from = ray.origin - center;
    const float along = glm::dot(from, ray.direction);
    const float outside = glm::dot(from, from) - radius * radius;
    // Solves for the t at which origin + t * direction is one radius from the center; the
    // direction must have the length 1. Starting 5 before the center of a ball of radius 1,
    // `along` is -5, `outside` 24 and `root` 1, which gives 5 - 1 = 4. A negative root is a miss.
    const float root = along * along - outside;
    // A start in or on the ball, or a ball that lies behind, counts as no hit.
    return outside > 0 && along < 0 && root >= 0 ? -along - std::sqrt(root) : kNever;
}

std::unordered_set<MeshCollider*>& mesh_colliders() {
    static auto* const all = new std::unordered_set<MeshCollider*>;  // objects may outlive statics
    return *all;
}

}  // namespace

void Collider::enable() { Physics::join(*this); }
void Collider::disable() { Physics::leave(*this); }

void Collider::reshape() {
    // The place counts from 1, and 0 means that the collider takes no part and has no entry.
    if (place_in_world_) Physics::entries_[place_in_world_ - 1].seen = 0;
}

// Works the shape out anew at each call, so it also refreshes what `distance` and `each_part`
// read.
Bounds Collider::bounds() { return place(); }

RigidBody* Collider::rigid_body() const { return object().component_in_parents<RigidBody>(); }

Bounds BoxCollider::place() {
    const Matrix4x4& to_world = transform().local_to_world();
    middle_ = transform().point_to_world(center_);
    Vector3 extents(0);
    int flat = -1, flats = 0;
    for (int i = 0; i < 3; ++i) {
        // Column i of the matrix is where the object's axis i goes in the world, so this is half
        // an edge of the box, turned and scaled.
        edges_[i] = Vector3(to_world[i]) * (size_[i] * 0.5f);
        // The upright box around a slanted one reaches as far as the half edges' absolute values
        // add up to. A square of size 2 turned by 45 degrees has half edges of (0.71, 0.71) and
        // (-0.71, 0.71), and so extents of 1.41.
        extents += glm::abs(edges_[i]);
        limit_[i] = 1;
        if (edges_[i] != Vector3(0)) continue;
        flat = i;
        ++flats;
    }
    Vector3 x = edges_[0], y = edges_[1], z = edges_[2];
    if (flats == 1) {
        // Without a thickness, its direction still tells on which side one is.
        const Vector3 normal = glm::cross(edges_[(flat + 1) % 3], edges_[(flat + 2) % 3]);
        (flat == 0 ? x : flat == 1 ? y : z) = glm::normalize(normal);
        // Inside now means exactly in the plane.
        limit_[flat] = 0;
    }
    const float volume = glm::dot(x, glm::cross(y, z));
    if (flats > 1 || volume == 0) {
        // No ray meets what has no surface.
        for (Vector3& direction : to_box_) direction = Vector3(0);
        limit_ = Vector3(-1);
    } else {
        // Each of these gives 1 for its own half edge and 0 for the other two, even if the box is
        // skewed, so that inside is -1 to 1 on every axis. With half edges of 2, 1 and 1 along the
        // axes the volume is 2 and the first becomes (0.5, 0, 0): a point 2 away from the middle
        // gives 1.
        to_box_[0] = glm::cross(y, z) / volume;
        to_box_[1] = glm::cross(z, x) / volume;
        to_box_[2] = glm::cross(x, y) / volume;
    }
    return {middle_, extents};
}

float BoxCollider::distance(const Ray& ray) const {
    const Vector3 from = ray.origin - middle_;
    float enter = -kNever, leave = kNever;
    for (int i = 0; i < 3; ++i) {
        // The box is where three slabs cross. `enter` and `leave` are handed from one slab to the
        // next, and the ray misses as soon as one of them fails.
        if (!within_slab(glm::dot(to_box_[i], from), glm::dot(to_box_[i], ray.direction),
                         -limit_[i], limit_[i], enter, leave)) {
            return kNever;
        }
    }
    // A negative entry means that the ray begins inside or that the box lies behind it.
    return enter >= 0 ? enter : kNever;
}

void BoxCollider::each_part(const Bounds&,
                            const std::function<void(const Convex&)>& visitor) const {
    // The eight corners. A box is convex, so it is shown whole whatever `near` is; if it is flat,
    // corners coincide in pairs.
    const Vector3 x = edges_[0], y = edges_[1], z = edges_[2], m = middle_;
    visitor({m - x - y - z, m - x - y + z, m - x + y - z, m - x + y + z, m + x - y - z,
             m + x - y + z, m + x + y - z, m + x + y + z});
}

Bounds SphereCollider::place() {
    const Vector3 scale = glm::abs(transform().world_scale());
    // One point with a radius is a ball. The absolute values matter for mirrored objects: a radius
    // of 0.5 under the scale (1, -3, 2) becomes 1.5.
    shape_ = Convex({transform().point_to_world(center_)},
                    radius_ * glm::max(scale.x, glm::max(scale.y, scale.z)));
    return shape_.bounds();
}

float SphereCollider::distance(const Ray& ray) const {
    return distance_to_ball(ray, shape_.points[0], shape_.radius);
}

void SphereCollider::each_part(const Bounds&,
                               const std::function<void(const Convex&)>& visitor) const {
    visitor(shape_);
}

Bounds CapsuleCollider::place() {
    const Vector3 scale = glm::abs(transform().world_scale());
    // Keeps the index within the three axes, whatever number the setting holds.
    const int along = std::clamp(direction_, kX, kZ);
    // Only the two scales across the axis widen the capsule; for kY these are z and x.
    const float radius = radius_ * glm::max(scale[(along + 1) % 3], scale[(along + 2) % 3]);
    Vector3 axis(0);
    axis[along] = 1;
    // Half the line between the centers of the round ends. Height 2 and radius 0.5, unscaled,
    // leave 1 - 0.5 = 0.5; a height below the diameter leaves 0, and the capsule is a ball.
    const float half = glm::max(height_ * 0.5f * scale[along] - radius, 0.0f);
    const Vector3 middle = transform().point_to_world(center_);
    // `half` already contains the scale along the axis.
    const Vector3 reach = transform().direction_to_world(axis) * half;
    shape_ = Convex({middle - reach, middle + reach}, radius);
    return shape_.bounds();
}

float CapsuleCollider::distance(const Ray& ray) const {
    const Vector3 a = shape_.points[0], axis = shape_.points[1] - a;
    const float length = glm::dot(axis, axis), radius = shape_.radius;
    const Vector3 from = ray.origin - a;
    // `length` is the squared length of the axis, so the quotient is a share from 0 at the first
    // end to 1 at the second. A capsule without an axis uses its one point.
    const float height = length > 0 ? clamp01(glm::dot(from, axis) / length) : 0;
    const Vector3 to_axis = from - axis * height;
    if (glm::dot(to_axis, to_axis) <= radius * radius) return kNever;  // begins within

    float nearest =
        glm::min(distance_to_ball(ray, a, radius), distance_to_ball(ray, shape_.points[1], radius));
    // What follows divides by `length`.
    if (length == 0) return nearest;
    // The side between the two ends: the same in the plane across the axis.
    const Vector3 flat_from = from - axis * (glm::dot(from, axis) / length);
    // Without its part along the axis the step is shorter than 1, which is why `speed` appears in
    // the equation below. The result still counts along the full ray.
    const Vector3 flat_step = ray.direction - axis * (glm::dot(ray.direction, axis) / length);
    const float speed = glm::dot(flat_step, flat_step), along = glm::dot(flat_from, flat_step);
    const float root = along * along - speed * (glm::dot(flat_from, flat_from) - radius * radius);
    if (speed > 0 && root >= 0) {
        // For an axis from (0, 0, 0) to (0, 2, 0), radius 1 and a ray from (-5, 1, 0) towards +x,
        // `along` is -5, `root` 25 - 24 = 1 and `side` 4.
        const float side = (-along - std::sqrt(root)) / speed;
        const float at = glm::dot(from + ray.direction * side, axis);
        // `at` runs from 0 to `length` between the ends, 2 of 4 in that example. Beyond them the
        // endless cylinder has no capsule, and only the balls count. A ray parallel to the axis
        // has no speed and meets only the balls.
        if (side >= 0 && at >= 0 && at <= length) nearest = glm::min(nearest, side);
    }
    return nearest;
}

void CapsuleCollider::each_part(const Bounds&,
                                const std::function<void(const Convex&)>& visitor) const {
    visitor(shape_);
}

MeshCollider::MeshCollider() {
    // The first collider made registers the callback, once for all of them.
    [[maybe_unused]] static const int once = last_reading.add(&keep_triangles_of);
    mesh_colliders().insert(this);
}

// The set holds plain pointers, and `keep_triangles_of` would otherwise follow one to a freed
// collider.
MeshCollider::~MeshCollider() { mesh_colliders().erase(this); }

void MeshCollider::keep_triangles_of(Mesh& mesh) {
    for (MeshCollider* collider : mesh_colliders()) {
        // Goes by the mesh alone, not by whether the collider is enabled or was ever placed.
        if (collider->mesh() == &mesh) collider->triangles_ = TriangleTree::of(mesh);
    }
}

Bounds MeshCollider::place() {
    triangles_ = mesh_ ? TriangleTree::of(*mesh_) : nullptr;
    // Without triangles the bounds shrink to the object's position, and both queries below find
    // nothing.
    if (!triangles_) return {transform().position(), Vector3(0)};
    to_world_ = transform().local_to_world();
    to_mesh_ = transform().world_to_local();
    const Bounds local = triangles_->bounds();
    Vector3 extents(0);
    // The same sum of absolute columns as for a box, here around the mesh's own bounds.
    for (int i = 0; i < 3; ++i) extents += glm::abs(Vector3(to_world_[i])) * local.extents[i];
    return {transform().point_to_world(local.center), extents};
}

float MeshCollider::distance(const Ray& ray) const {
    if (!triangles_) return kNever;
    // The 1 lets the matrix move the origin, the 0 keeps it from moving the direction. The
    // direction is not brought back to length 1, so a number of steps along it means the same in
    // both spaces: in an object scaled by 2 it has the length 0.5, and 6 steps are 3 units of the
    // mesh.
    const Ray local{Vector3(to_mesh_ * Vector4(ray.origin, 1)),
                    Vector3(to_mesh_ * Vector4(ray.direction, 0))};
    // A mirroring placement reverses the order in which a triangle's corners run, so the tree is
    // told of it.
    return triangles_->distance(local, mirrors(to_world_));
}

void MeshCollider::each_part(const Bounds& near,
                             const std::function<void(const Convex&)>& visitor) const {
    if (!triangles_) return;
    const auto world = [this](Vector3 p) { return Vector3(to_world_ * Vector4(p, 1)); };
    // The upright box in the mesh's space that contains all of `near`. When the object is turned
    // it is larger than `near`, so triangles a little outside may be shown too.
    Bounds local{Vector3(to_mesh_ * Vector4(near.center, 1)), Vector3(0)};
    for (int i = 0; i < 3; ++i) local.extents += glm::abs(Vector3(to_mesh_[i])) * near.extents[i];
    triangles_->each_within(local, [&](const TriangleTree::Triangle& t) {
        visitor({world(t.a), world(t.b), world(t.c)});
    });
}

void Collider::describe(Describe<Collider>& c) {
    // The rigid body is looked up at each reading, so it has no setter and is not stored.
    c.base<Component>()
        .stored<&Collider::is_trigger_>("isTrigger")
        .property<&Collider::is_trigger, &Collider::set_trigger>("isTrigger")
        .property<&Collider::rigid_body>("attachedRigidbody");
}

void BoxCollider::describe(Describe<BoxCollider>& c) {
    // Stored members name the fields themselves; properties name the setters, so that a change
    // made through them reaches `reshape`.
    c.base<Collider>()
        .stored<&BoxCollider::center_>("center")
        .stored<&BoxCollider::size_>("size")
        .property<&BoxCollider::center, &BoxCollider::set_center>("center")
        .property<&BoxCollider::size, &BoxCollider::set_size>("size");
}

void SphereCollider::describe(Describe<SphereCollider>& c) {
    c.base<Collider>()
        .stored<&SphereCollider::center_>("center")
        .stored<&SphereCollider::radius_>("radius")
        .property<&SphereCollider::center, &SphereCollider::set_center>("center")
        .property<&SphereCollider::radius, &SphereCollider::set_radius>("radius");
}

void CapsuleCollider::describe(Describe<CapsuleCollider>& c) {
    c.base<Collider>()
        .stored<&CapsuleCollider::center_>("center")
        .stored<&CapsuleCollider::radius_>("radius")
        .stored<&CapsuleCollider::height_>("height")
        .stored<&CapsuleCollider::direction_>("direction")
        .property<&CapsuleCollider::center, &CapsuleCollider::set_center>("center")
        .property<&CapsuleCollider::radius, &CapsuleCollider::set_radius>("radius")
        .property<&CapsuleCollider::height, &CapsuleCollider::set_height>("height")
        .property<&CapsuleCollider::direction, &CapsuleCollider::set_direction>("direction");
}

void MeshCollider::describe(Describe<MeshCollider>& c) {
    c.base<Collider>()
        .stored<&MeshCollider::mesh_>("sharedMesh")
        .property<&MeshCollider::mesh, &MeshCollider::set_mesh>("sharedMesh");
}

}  // namespace engine
