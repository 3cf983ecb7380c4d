// `Collider`: the shape by which ray queries and triggers find an object. See `physics.h`.
//
// Shapes stand in their object's space and follow its placement at once. A sphere stays one however
// unevenly its object is scaled: it takes the largest of the three scales.
#pragma once

#include <functional>

#include "engine/graphics/meshes/mesh.h"
#include "engine/physics/convex.h"
#include "engine/physics/triangle_tree.h"
#include "engine/scene/component.h"

namespace engine {

class RigidBody;

class Collider : public Component {
public:
    // Triggers tell who enters them. Rays hit them like any other collider.
    bool is_trigger() const { return is_trigger_; }
    void set_trigger(bool trigger) { is_trigger_ = trigger; }

    Bounds bounds();                // in the world
    RigidBody* rigid_body() const;  // of its object, or of the nearest above

    void enable() override;
    void disable() override;

    static void describe(Describe<Collider>& c);

protected:
    // After a change of the shape's settings.
    void reshape();

    // Works out the shape in the world and gives its bounds.
    virtual Bounds place() = 0;

    // How far along the ray, whose direction has the length 1, its surface is met from outside;
    // infinite when it isn't.
    virtual float distance(const Ray& ray) const = 0;

    // Shows convex parts that make up all of the shape that lies within `near`.
    virtual void each_part(const Bounds& near,
                           const std::function<void(const Convex&)>& visitor) const = 0;

private:
    friend class Physics;

    bool is_trigger_ = false;
    std::size_t place_in_world_ = 0;  // from 1, while it takes part
};

class BoxCollider : public Collider {
public:
    Vector3 center() const { return center_; }
    Vector3 size() const { return size_; }  // may be 0 along one axis
    void set_center(Vector3 center) { center_ = center, reshape(); }
    void set_size(Vector3 size) { size_ = size, reshape(); }

    static void describe(Describe<BoxCollider>& c);

protected:
    Bounds place() override;
    float distance(const Ray& ray) const override;
    void each_part(const Bounds& near,
                   const std::function<void(const Convex&)>& visitor) const override;

private:
    Vector3 center_{0}, size_{1};

    // In the world. A point p is inside when each dot(to_box_[i], p - middle_) is within limit_[i].
    Vector3 middle_{0}, edges_[3]{}, to_box_[3]{}, limit_{0};
};

class SphereCollider : public Collider {
public:
    Vector3 center() const { return center_; }
    float radius() const { return radius_; }
    void set_center(Vector3 center) { center_ = center, reshape(); }
    void set_radius(float radius) { radius_ = radius, reshape(); }

    static void describe(Describe<SphereCollider>& c);

protected:
    Bounds place() override;
    float distance(const Ray& ray) const override;
    void each_part(const Bounds& near,
                   const std::function<void(const Convex&)>& visitor) const override;

private:
    Vector3 center_{0};
    float radius_ = 0.5f;
    Convex shape_;
};

class CapsuleCollider : public Collider {
public:
    enum Direction : int { kX, kY, kZ };

    Vector3 center() const { return center_; }
    float radius() const { return radius_; }
    float height() const { return height_; }  // with both round ends
    Direction direction() const { return direction_; }
    void set_center(Vector3 center) { center_ = center, reshape(); }
    void set_radius(float radius) { radius_ = radius, reshape(); }
    void set_height(float height) { height_ = height, reshape(); }
    void set_direction(Direction direction) { direction_ = direction, reshape(); }

    static void describe(Describe<CapsuleCollider>& c);

protected:
    Bounds place() override;
    float distance(const Ray& ray) const override;
    void each_part(const Bounds& near,
                   const std::function<void(const Convex&)>& visitor) const override;

private:
    Vector3 center_{0};
    float radius_ = 0.5f, height_ = 2;
    Direction direction_ = kY;
    Convex shape_;
};

// Stands where its mesh does. It keeps what it needs of the mesh, also when that is no longer
// readable: even one that is switched off, or only sleeps in content.
class MeshCollider : public Collider {
public:
    MeshCollider();
    ~MeshCollider() override;

    Mesh* mesh() const { return mesh_.get(); }
    void set_mesh(Mesh* mesh) { mesh_ = mesh, reshape(); }

    static void describe(Describe<MeshCollider>& c);

protected:
    Bounds place() override;
    float distance(const Ray& ray) const override;
    void each_part(const Bounds& near,
                   const std::function<void(const Convex&)>& visitor) const override;

private:
    static void keep_triangles_of(Mesh& mesh);

    Ref<Mesh> mesh_;
    std::shared_ptr<const TriangleTree> triangles_;
    Matrix4x4 to_world_{1}, to_mesh_{1};
};

}  // namespace engine
