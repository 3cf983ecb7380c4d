// `SkeletonRenderer`: shows a `Skeleton` in a pose, as the mesh of the `MeshRenderer` beside it.
//
//     {"class": "SkeletonRenderer", "skeleton": {"asset": "gull"}}
//
// The mesh has a sub-mesh for each run of one material. Each is drawn with a copy of that material,
// so that every skeleton can have a shader, a queue and a clip rectangle of its own; the UI's
// `UIDepthHelper` sets these. Mesh and copies end with the component.
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "engine/skeleton/skeleton.h"

namespace engine {

class Mesh;
class MeshRenderer;
class Shader;

class SkeletonRenderer : public Component {
public:
    SkeletonRenderer();
    ~SkeletonRenderer() override;

    Skeleton* skeleton() const { return skeleton_.get(); }
    void set_skeleton(Skeleton* skeleton);

    // Makes mesh and copies unless they are there. Waking does; for those who wake earlier.
    void prepare();

    // Fades all of its pictures, beyond what their pose says.
    void set_alpha(float alpha);

    // What the copies get in place of their materials' own; no shader and -1 leave those.
    Shader* SkeletalShader() const;
    void set_SkeletalShader(Shader* shader);
    int renderQueue() const { return rq; }
    void set_renderQueue(int queue);
    bool cliped = false;  // the next two become "_ClipRange0" and "_ClipArgs0"
    Vector4 ClipRange0{0}, ClipArgs0{0};

    // Hands all that to the copies, provided that `MaterialsDirty` is on. The setters turn it on,
    // and it stays so.
    void UpdateMaterialProp();
    bool MaterialsDirty = false;

    void awake() override { prepare(); }

    static void describe(Describe<SkeletonRenderer>& c);

protected:
    // Writes the pose into the mesh: the one at rest, changed by the animation if there is one.
    void show(const SkeletonData::Animation* animation, float time);
    virtual void show_first_pose() { show(nullptr, 0); }

    void dismantle() override;

private:
    struct Placement {  // of a bone, in the object's space
        Vector2 right, up, origin;
    };

    void make_mesh(const SkeletonData& data);
    void release();
    void place_bones(const SkeletonData& data);
    void write_corners(const SkeletonData& data);
    void write_colors(const SkeletonData& data);
    void apply_settings();

    Ref<Skeleton> skeleton_;
    Ref<Mesh> mesh_;
    Ref<MeshRenderer> renderer_;
    std::vector<Ref<Material>> renderMaterials;
    Ref<Shader> skeletalShader;
    int rq = -1;
    float alpha_ = 1;

    const SkeletonData::Animation* shown_ = nullptr;  // whose numbers the pose holds
    std::vector<float> pose_;
    std::vector<Placement> bones_;
    std::vector<Vector3> corners_;
    std::vector<Color32> colors_;
};

}  // namespace engine
