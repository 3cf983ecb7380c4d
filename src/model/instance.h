// `Instance`: one scene object with those of its components that models and effects ask for again
// and again. A model keeps its wrapper for life, and points it at whatever object it shows.
//
// The wrapper doesn't own the object. Without one every getter gives zero or null, and every setter
// does nothing. What is looked for below the object is looked for once, so that a rider who comes
// later isn't taken for a part of it.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {
class Animator;
class BoxCollider;
class ClassInfo;
class Component;
template <typename T>
class Describe;
class MeshFilter;
class MeshRenderer;
class SceneObject;
class SkinnedMeshRenderer;
class Transform;
}  // namespace engine

namespace client {

class GPUSkinningPlayerComponent;

class Instance {
public:
    using Vector3 = engine::Vector3;
    static constexpr int kNoBone = 255;  // so the bone at that place is never found

    virtual ~Instance();

    virtual void Cast(engine::SceneObject* go, bool destroyOldObject);
    virtual engine::SceneObject* UnCast();  // the object itself is untouched
    virtual void SetLayer(int layer);       // with all below it
    virtual void Reset();
    // `go` takes the old object's parent, place and scale, and its rotation unless it has one of
    // its own. The old one is the caller's.
    virtual engine::SceneObject* ReplaceInstanceObject(engine::SceneObject* go);

    engine::SceneObject* InstanceObject() const;
    void set_InstanceObject(engine::SceneObject* object);  // and nothing else
    engine::Transform* GetTransform() const;
    bool Empty() const { return !mObject; }
    std::uint32_t object_id() const { return mObject.id(); }  // also after its end

    engine::Component* GetComponent(const engine::ClassInfo& type) const;
    // The object's own, else the first among its active children.
    engine::SkinnedMeshRenderer* Renderer();
    engine::Animator* ObjAnimation();  // an own one is culled, one below always animates
    GPUSkinningPlayerComponent* ObjPlayerComponent();
    // The object's own alone, else all below it, also inactive ones. Some may have ended since.
    const std::vector<engine::Ref<engine::MeshRenderer>>& MeshRenders();
    engine::MeshFilter* MeshFilter() const;
    engine::BoxCollider* Boxcollider();
    void set_Boxcollider(engine::BoxCollider* collider);
    bool IsVisible() const;  // true unless its skinned renderer is on and out of sight

    // Every active transform, the object's own first, as they were when first asked for.
    const std::vector<engine::Ref<engine::Transform>>& Bones();
    engine::Transform* GetBoneByID(int boneID);
    int GetBoneIDByName(std::string_view boneName);
    engine::Transform* GetBoneByName(std::string_view boneName);

    Vector3 Pos() const;
    Vector3 LocalPos() const;
    Vector3 Scale() const;
    engine::Quaternion Rotate() const;
    engine::Quaternion LocalRotate() const;
    void set_Pos(Vector3 position);
    void set_LocalPos(Vector3 position);
    void set_Scale(Vector3 scale);
    void set_Rotate(engine::Quaternion rotation);
    void set_LocalRotate(engine::Quaternion rotation);

    // At `offset` in the parent's space: turned as the parent is, as it was, or turned and scaled
    // as the parent is.
    void Parent(engine::Transform* parent, Vector3 offset = Vector3(0));
    void ParentReserveRotation(engine::Transform* parent, Vector3 offset);
    void ParentFixedScale(engine::Transform* parent, Vector3 offset);
    void UnParent();

    // What is on that layer already is left alone, with all below it.
    static void SetLayer(engine::SceneObject* obj, int layer);
    int GetLayer() const;
    bool IsActive() const;
    void SetActive(bool active);

    static void describe(engine::Describe<Instance>& c);

private:
    struct Found {
        // Set once it was looked for, also in vain.
        template <typename T>
        using Below = std::optional<engine::Ref<T>>;

        Below<engine::SkinnedMeshRenderer> mRender;
        Below<engine::Animator> mAnimation;
        Below<GPUSkinningPlayerComponent> mPlayComponent;
        std::optional<std::vector<engine::Ref<engine::MeshRenderer>>> mMeshRenders;
        std::optional<std::vector<engine::Ref<engine::Transform>>> mBones;
        engine::Ref<engine::BoxCollider> mBoxCollider;
    };

    void wrap(engine::SceneObject* go);

    engine::Ref<engine::SceneObject> mObject;
    engine::Ref<engine::Transform> mTransform;
    Found found_;
};

}  // namespace client
