/*
 * Turns a pose, a flat list of floats, into the positions and colours of a mesh. prepare() builds
 * mesh, material copies and buffers for the current skeleton and shows a first pose. From then on
 * show() updates the pose and runs place_bones() and then write_corners(), which reads the
 * placements, while colours are rewritten only when they may have changed. release() ends mesh and
 * copies before another skeleton comes or the component goes.
 */
#include "engine/skeleton/skeleton_renderer.h"

#include <cmath>
#include <limits>

#include "engine/color.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {

constexpr std::size_t kCorners = 4;  // of a picture, clockwise from the lower left

SkeletonRenderer::SkeletonRenderer() = default;
SkeletonRenderer::~SkeletonRenderer() = default;

void SkeletonRenderer::set_skeleton(Skeleton* skeleton) {
    // The old mesh goes first, since prepare() returns at once while there is one.
    release();
    skeleton_ = skeleton;
    prepare();
}

void SkeletonRenderer::prepare() {
    if (mesh_ || !skeleton_) return;
    release();
    const SkeletonData& data = skeleton_->data();
    make_mesh(data);
    if (auto* const filter = object().component<MeshFilter>()) filter->set_mesh(mesh_.get());

    // Cameras draw what nothing else tells apart by the age of its material: so each run has a
    // copy of its own, made in drawing order.
    for (const SkeletonData::Run& run : data.runs) {
        const Material* const shared = skeleton_->material(run.material);
        // A run without a material keeps an empty place, so that copies and sub-meshes stay in
        // step.
        renderMaterials.emplace_back(shared ? make<Material>(shared) : nullptr);
    }
    renderer_ = object().component<MeshRenderer>();
    apply_settings();

    pose_ = data.rest_pose;
    bones_.resize(data.parents.size());
    corners_.assign(data.pictures.size() * kCorners, Vector3(0));
    colors_.resize(corners_.size());
    // Needed here, as show(nullptr, 0) finds shown_ null already and skips the colours. The
    // buffers must have their sizes by now, since the writing goes straight into them.
    write_colors(data);
    show_first_pose();
}

void SkeletonRenderer::make_mesh(const SkeletonData& data) {
    mesh_ = make<Mesh>();
    mesh_->set_name(skeleton_->name());
    std::vector<Vector2> coordinates;
    for (const SkeletonData::Picture& picture : data.pictures) {
        const auto [x, y, width, height] = picture.rectangle;
        // write_corners() writes the positions in this same order; the two must agree.
        coordinates.insert(coordinates.end(),
                           {{x, y}, {x, y + height}, {x + width, y + height}, {x + width, y}});
    }
    mesh_->set_coordinates(0, std::span<const Vector2>(coordinates));
    int sub_mesh = 0;
    for (const SkeletonData::Run& run : data.runs) {
        std::vector<std::int32_t> indices;
        for (std::size_t picture = run.first; picture < run.end; ++picture) {
            // Two triangles share the corners 0 and 2: the picture at place 2 gives 8, 9, 10 and
            // 10, 11, 8.
            for (const int corner : {0, 1, 2, 2, 3, 0}) {
                indices.push_back(std::int32_t(picture * kCorners) + corner);
            }
        }
        mesh_->set_triangles(sub_mesh++, indices);
    }
}

void SkeletonRenderer::release() {
    destroy_now(mesh_.get());
    for (const Ref<Material>& copy : std::exchange(renderMaterials, {})) destroy_now(copy.get());
    // It points into the old skeleton's data; null makes the next animation start from the rest
    // pose.
    shown_ = nullptr;
}

void SkeletonRenderer::dismantle() {
    Component::dismantle();
    release();
}

void SkeletonRenderer::show(const SkeletonData::Animation* animation, float time) {
    if (!mesh_ || !skeleton_) return;
    const SkeletonData& data = skeleton_->data();
    const bool other = std::exchange(shown_, animation) != animation;
    // Going back to rest is needed only when the animation changes: the same one sets the same
    // numbers each time, while another may leave some of them alone.
    if (other) pose_ = data.rest_pose;
    if (animation) {
        for (const auto& [number, curve] : animation->tracks) pose_[number] = curve.evaluate(time);
    }
    place_bones(data);
    write_corners(data);
    // A change needs colours even without fades, as the last animation may have left other alphas.
    if (other || (animation && animation->fades)) write_colors(data);
}

void SkeletonRenderer::place_bones(const SkeletonData& data) {
    using enum SkeletonData::BoneNumber;
    for (std::size_t i = 0; i < bones_.size(); ++i) {
        const float* const own = &pose_[i * kBoneNumbers];
        const float angle = glm::radians(own[kAngle]);
        const float sine = std::sin(angle), cosine = std::cos(angle);
        Placement bone{Vector2(cosine, sine) * own[kScaleX], Vector2(-sine, cosine) * own[kScaleY],
                       Vector2(own[kX], own[kY])};
        // Parents stand before children in the list, so the parent's placement already belongs to
        // this pose. Only the origin gets the parent's origin added; the axes are directions.
        if (data.parents[i] >= 0) {
            const Placement& parent = bones_[std::size_t(data.parents[i])];
            const auto turned = [&parent](Vector2 v) {
                return parent.right * v.x + parent.up * v.y;
            };
            bone = {turned(bone.right), turned(bone.up), turned(bone.origin) + parent.origin};
        }
        bones_[i] = bone;
    }
}

void SkeletonRenderer::write_corners(const SkeletonData& data) {
    Vector2 least(std::numeric_limits<float>::max()), most = -least;
    Vector3* next = corners_.data();
    for (const SkeletonData::Picture& picture : data.pictures) {
        const Placement& bone = bones_[picture.bone];
        const Vector2 left = bone.origin + bone.right * picture.low.x;
        const Vector2 right = bone.origin + bone.right * picture.high.x;
        const Vector2 bottom = bone.up * picture.low.y, top = bone.up * picture.high.y;
        *next++ = {left + bottom, 0};
        *next++ = {left + top, 0};
        *next++ = {right + top, 0};
        *next++ = {right + bottom, 0};
        // Every corner is one of left or right plus one of bottom or top, so the two minima add up
        // to the least of all four.
        least = glm::min(least, glm::min(left, right) + glm::min(bottom, top));
        most = glm::max(most, glm::max(left, right) + glm::max(bottom, top));
    }
    mesh_->set_positions(corners_);
    // Without pictures the box still has its starting limits, with least above most.
    if (corners_.empty()) return;
    // Middle and half size: a box from (1, 2) to (5, 4) gives (3, 3) and (2, 1).
    mesh_->set_bounds({Vector3(least + most, 0) / 2.0f, Vector3(most - least, 0) / 2.0f});
}

void SkeletonRenderer::write_colors(const SkeletonData& data) {
    for (std::size_t i = 0; i < data.pictures.size(); ++i) {
        Color color = data.pictures[i].color;
        // The pose's alpha replaces the picture's own, which the rest pose started from; 0.5 there
        // with an alpha_ of 0.5 gives 0.25.
        color.a = clamp01(pose_[data.first_alpha() + i]) * alpha_;
        std::fill_n(&colors_[i * kCorners], kCorners, to_color32(color));
    }
    mesh_->set_colors(colors_);
}

void SkeletonRenderer::set_alpha(float alpha) {
    if (std::exchange(alpha_, alpha) == alpha) return;
    // Without a mesh the value waits for prepare(), which writes the colours.
    if (mesh_ && skeleton_) write_colors(skeleton_->data());
}

Shader* SkeletonRenderer::SkeletalShader() const { return skeletalShader.get(); }

void SkeletonRenderer::set_SkeletalShader(Shader* shader) {
    // An equal shader leaves the flag as it is, so an earlier change isn't lost.
    MaterialsDirty |= shader != skeletalShader.get();
    skeletalShader = shader;
}

void SkeletonRenderer::set_renderQueue(int queue) {
    rq = queue;
    MaterialsDirty = true;
}

void SkeletonRenderer::UpdateMaterialProp() {
    if (MaterialsDirty) apply_settings();
}

void SkeletonRenderer::apply_settings() {
    static const Property kRange = "_ClipRange0", kArguments = "_ClipArgs0";
    for (const Ref<Material>& copy : renderMaterials) {
        if (!copy) continue;
        if (skeletalShader) copy->set_shader(skeletalShader.get());
        if (rq >= 0) copy->set_queue(rq);
        if (!cliped) continue;
        copy->set(kRange, ClipRange0);
        copy->set(kArguments, ClipArgs0);
    }
    if (renderer_ && renderer_->shared_materials() != renderMaterials) {
        renderer_->set_shared_materials(renderMaterials);
    }
}

void SkeletonRenderer::describe(Describe<SkeletonRenderer>& c) {
    using T = SkeletonRenderer;
    c.base<Component>()
        .needs<MeshFilter, MeshRenderer>()
        .stored<&T::skeleton_>("skeleton")
        .property<&T::SkeletalShader, &T::set_SkeletalShader>("SkeletalShader")
        .property<&T::MaterialsDirty>("MaterialsDirty")
        .function<&T::UpdateMaterialProp>("UpdateMaterialProp");
}

}  // namespace engine
