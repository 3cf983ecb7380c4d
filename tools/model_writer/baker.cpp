/*
 * Turns a figure into one mesh, a texture with the bone matrices of each baked frame, and a JSON
 * record that says where each clip lies in it. `bake` first merges the parts, which settles the
 * list of bones, then samples the clips one after another through `Puppet`. Vertex indices, bind
 * poses, matrices and bone records all follow the order of `BakedFigure::bones`, so no part may be
 * added once the first frame is written.
 */
#include "tools/model_writer/baker.h"

#include <algorithm>
#include <glm/gtc/packing.hpp>
#include <stdexcept>

#include "engine/animation/clip_files.h"

namespace tools {
namespace {

using namespace engine;
using Json = nlohmann::ordered_json;

constexpr std::size_t kLongestSide = 2048;  // what every device can take
// A pixel is four half floats, and three pixels hold the upper three rows of a matrix.
constexpr std::size_t kPixelBytes = 8, kPixelsForBone = 3;

// Leaves room for rounding, since each part computes its bind poses for itself.
bool alike(const Matrix4x4& a, const Matrix4x4& b) {
    return std::ranges::all_of(std::array{0, 1, 2, 3},
                               [&](int i) { return glm::distance(a[i], b[i]) < 1e-5f; });
}

// Parts share the bones that they are bound to alike.
void add_part(BakedFigure& baked, Figure::Part part) {
    std::vector<Matrix4x4>& poses = baked.mesh.bind_poses;
    std::vector<std::uint16_t> shared;
    for (std::size_t own = 0; own < part.bones.size(); ++own) {
        std::size_t i = 0;
        const Matrix4x4& pose = part.mesh.bind_poses[own];
        // Node and bind pose must both match, so a node that two parts bind differently stands in
        // the list twice.
        while (i < poses.size() && !(baked.bones[i] == part.bones[own] && alike(poses[i], pose)))
            ++i;
        if (i == poses.size()) baked.bones.push_back(part.bones[own]), poses.push_back(pose);
        shared.push_back(std::uint16_t(i));
    }
    for (auto& [bones, weights] : part.mesh.bone_weights) {
        // A slot without weight may still hold an index from the original skin, which could lie
        // beyond `shared`, so it becomes 0 without a lookup.
        for (std::size_t i = 0; i < 4; ++i) bones[i] = weights[int(i)] > 0 ? shared[bones[i]] : 0;
    }
    const std::int32_t first = baked.mesh.append_vertices(part.mesh);
    // Makes the one sub-mesh for the first part and changes nothing for later ones, whose corners
    // are shifted past the vertices already there.
    baked.mesh.triangles.resize(1);
    for (const auto corner : part.mesh.triangles[0])
        baked.mesh.triangles[0].push_back(first + corner);
}

// The figure's nodes as one clip moves them.
class Puppet {
public:
    Puppet(const gltf::Document& document, const gltf::Clip& clip)
        : clip_(make<AnimationClip>(clip_data_of(document, clip))) {
        posed_.nodes = document.nodes;
        for (const ClipTarget& target : clip_->targets()) {
            // Has no end of its own: it relies on the clip being made from this same document, so
            // that each target's path belongs to a node.
            int node = 0;
            while (posed_.path_of(node) != target.path) ++node;
            slots_.push_back(std::uint32_t(nodes_.size()));
            // Points into `posed_.nodes`, which therefore must not grow or be replaced afterwards.
            nodes_.push_back(&posed_.nodes[std::size_t(node)]);
        }
    }
    // A copy would point to the other's nodes and destroy the clip a second time.
    Puppet(const Puppet&) = delete;
    ~Puppet() { destroy_now(clip_); }

    float length() const { return clip_->length(); }

    // Sets the nodes to the clip's pose at that time and returns the same document each time, so a
    // result holds only until the next call. Nodes or properties without a curve keep their
    // resting values.
    const gltf::Document& at(float seconds) {
        using enum ClipTarget::Property;
        std::vector<Vector4> values(slots_.size());
        clip_->evaluate(seconds, slots_, values);
        for (std::size_t i = 0; i < values.size(); ++i) {
            const ClipTarget::Property property = clip_->targets()[i].property;
            const Vector4 value = values[i];
            if (property == kPosition) nodes_[i]->position = value;
            // The quaternion is built with w first, while the clip's value has it last.
            if (property == kRotation) nodes_[i]->rotation = {value.w, value.x, value.y, value.z};
            if (property == kScale) nodes_[i]->scale = value;
        }
        return posed_;
    }

private:
    AnimationClip* const clip_;
    gltf::Document posed_;
    std::vector<std::uint32_t> slots_;
    std::vector<gltf::Node*> nodes_;
};

void add_frame(BakedFigure& baked, const gltf::Document& posed) {
    for (std::size_t bone = 0; bone < baked.bones.size(); ++bone) {
        // Takes a vertex of the resting mesh into the bone's space, then to where the posed bone
        // carries it.
        const Matrix4x4 bend = posed.node_to_world(baked.bones[bone]) * baked.mesh.bind_poses[bone];
        for (int i = 0; i < 12; ++i) {
            // The matrix is indexed by column, then row, so this goes along the rows: i = 5 is
            // column 1 of row 1. The last row is left out, as it is 0, 0, 0, 1.
            const std::uint16_t half = glm::packHalf1x16(bend[i % 4][i / 4]);
            baked.matrices += {char(half & 0xff), char(half >> 8)};
        }
    }
}

Json add_clip(BakedFigure& baked, const Figure& figure, const ModelRecipe::Clip& wanted, int fps) {
    Puppet puppet(figure.document(), figure.clip(wanted.from));
    // Matrices of all clips lie in one run; the clip's start is counted in pixels, not bytes.
    const std::size_t first = baked.matrices.size() / kPixelBytes;
    // A clip of 1 second at 30 gives 30 frames, at 0 to 29/30. Very short ones still get one
    // frame.
    const float frames = std::max(std::floor(puppet.length() * float(fps)), 1.0f);
    const double pixels =
        double(first) + double(frames) * double(baked.bones.size() * kPixelsForBone);
    // Checked in floating point before any frame is made, so a huge clip neither overflows `count`
    // nor fills the memory. The limit is 2048 * 2048 = 4,194,304 pixels; with 30 bones, at 90
    // pixels a frame, 46,603 frames fit.
    if (pixels > kLongestSide * kLongestSide) {
        throw std::runtime_error("the baked clips don't fit a texture from \"" + wanted.name +
                                 "\" on: take a lower \"fps\"");
    }
    const int count = int(frames);
    for (int frame = 0; frame < count; ++frame) {
        const bool held = !wanted.loop && frame == count - 1;  // so it has to be the very end
        add_frame(baked, puppet.at(held ? puppet.length() : float(frame) / float(fps)));
    }
    return {{"name", wanted.name},
            {"length", puppet.length()},
            {"fps", fps},
            {"wrapMode", int(wanted.loop)},
            {"pixelSegmentation", first},
            {"frames", std::vector<Json>(std::size_t(count), Json::object())}};
}

Json bone_records(const BakedFigure& baked, const gltf::Document& document) {
    Json bones = Json::array();
    for (const int node : baked.bones) {
        bones.push_back(
            {{"name", document.nodes[std::size_t(node)].name}, {"guid", document.path_of(node)}});
    }
    // A second pass, because a child is noted in its parent's record, which may come later in the
    // list.
    for (std::size_t i = 0; i < baked.bones.size(); ++i) {
        for (int k = 0; k < 4; ++k) {
            const Vector4 column = baked.mesh.bind_poses[i][k];
            bones[i]["bindpose"].push_back({column.x, column.y, column.z, column.w});
        }
        const int parent = document.nodes[std::size_t(baked.bones[i])].parent;
        const auto found = std::ranges::find(baked.bones, parent);
        // A bone whose direct parent isn't baked gets no parent, even if a node further up is in
        // the list.
        if (found == baked.bones.end()) continue;
        const auto index = std::size_t(found - baked.bones.begin());
        bones[i]["parentBoneIndex"] = index;
        bones[index]["childrenBonesIndices"].push_back(i);
    }
    return bones;
}

}  // namespace

// Needs `recipe.baked` to be set.
BakedFigure bake(const std::string& name, const Figure& figure, const ModelRecipe& recipe) {
    BakedFigure baked;
    for (const ModelRecipe::Part& wanted : recipe.baked->parts) {
        Figure::Part part = figure.part(wanted);
        // Only the first part finds the list of bones empty, so its material becomes the one that
        // the others are held to.
        if (baked.bones.empty()) baked.surface = part.surface;
        if (part.bones.empty()) throw std::runtime_error("a prop has nothing to bake");
        if (part.surface.picture != baked.surface.picture ||
            part.surface.color != baked.surface.color) {
            throw std::runtime_error("a baked figure has one material, but \"" + wanted.name +
                                     "\" has another picture or colour");
        }
        add_part(baked, std::move(part));
    }

    Json clips = Json::array();
    for (const ModelRecipe::Clip& clip : recipe.clips) {
        if (clip.layer == 0) clips.push_back(add_clip(baked, figure, clip, recipe.baked->fps));
    }
    if (clips.empty()) throw std::runtime_error("there is no clip of layer 0 to bake");

    const std::size_t pixels = baked.matrices.size() / kPixelBytes;
    const auto width = std::size_t(std::ceil(std::sqrt(double(pixels))));
    // The nearest to a square: 1000 pixels give a width of 32 and a height of (1000 + 31) / 32 =
    // 32. As the pixels are at most 2048 squared, neither side exceeds 2048.
    const std::size_t height = (pixels + width - 1) / width;
    // Fills the last rows up with zeros, as the texture has to be a full rectangle.
    baked.matrices.resize(width * height * kPixelBytes);
    // Records of one guid share all in the client: a figure that was updated must have another.
    const std::size_t version = std::hash<std::string>()(baked.matrices);
    baked.record = {{"class", "GPUSkinningAnimation"},
                    {"guid", recipe.folder + "/" + name + "#" + std::to_string(version)},
                    {"name", name},
                    {"bones", bone_records(baked, figure.document())},
                    {"clips", clips},
                    {"textureWidth", width},
                    {"textureHeight", height}};
    return baked;
}

}  // namespace tools
