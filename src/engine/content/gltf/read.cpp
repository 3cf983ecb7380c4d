// From what the library has parsed to a document that can be trusted.

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <numeric>

#include "engine/affine.h"
#include "engine/color.h"
#include "engine/content/gltf/library.h"
#include "engine/object/field_type.h"

namespace engine::gltf {
namespace {

// How far up `link_nodes` walks before it gives up on a node.
constexpr int kMostLevels = 256;
constexpr std::size_t kMostSubMeshes = 4096, kLongestName = 256;

void demand(bool holds, const char* otherwise) {
    if (!holds) throw ContentError(std::string("glTF: ") + otherwise);
}

// Lets -1 through as "none"; callers that need an element use `at`, which refuses that too.
template <typename T>
int index_in(const std::vector<T>& list, int index) {
    demand(index >= -1 && index < std::ssize(list), "an index is out of range");
    return index;
}

template <typename T>
const T& at(const std::vector<T>& list, int index) {
    demand(index_in(list, index) >= 0, "an index is missing");
    return list[std::size_t(index)];
}

// The comparison is false for NaN, so that fails as well, as does a double too large for a float,
// such as 1e39.
float finite(double number) {
    demand(std::abs(number) <= std::numeric_limits<float>::max(), "a number isn't finite");
    return float(number);
}

// A list in the JSON as a vector or matrix.
template <typename T>
T value_of(const std::vector<double>& numbers, T value) {
    // The library leaves the list empty when the file doesn't have it; the caller's default then
    // stands.
    if (numbers.empty()) return value;
    float parts[sizeof(T) / sizeof(float)];
    demand(numbers.size() == std::size(parts), "a vector has the wrong length");
    std::ranges::transform(numbers, parts, finite);
    return std::bit_cast<T>(parts);
}

// Parts that are finite can still have a length that overflows to infinity when squared, and a
// length of 0 gives no direction. Both end as no rotation, as does NaN, for which `length > 0` is
// false.
Quaternion unit_rotation(Vector4 parts) {
    const float length = glm::length(parts);
    if (!(length > 0) || std::isinf(length)) return kNoRotation;
    return {parts.w / length, parts.x / length, parts.y / length, parts.z / length};
}

// The lengths of the axes are the scale, and what remains after dividing by them is the rotation.
// A quaternion can't mirror, so a mirroring matrix gets a negative x scale first: axes of (-2, 0,
// 0), (0, 3, 0) and (0, 0, 4) give the scale (-2, 3, 4) and no rotation. An axis of length 0 turns
// into NaN here, which `unit_rotation` replaces with no rotation. Shear is lost.
void take_apart(const Matrix4x4& matrix, Node& node) {
    glm::mat3 axes(matrix);
    node.position = matrix[3];
    for (int i = 0; i < 3; ++i) node.scale[i] = finite(glm::length(axes[i]));
    if (mirrors(matrix)) node.scale.x = -node.scale.x;
    for (int i = 0; i < 3; ++i) axes[i] /= node.scale[i];
    const Quaternion turn = glm::quat_cast(axes);
    node.rotation = unit_rotation({turn.x, turn.y, turn.z, turn.w});
}

// The numbers of one accessor, known to lie inside their buffer.
class Numbers {
public:
    // Checks everything once, so that `each` can read without looking at bounds. It keeps a
    // pointer into the model's buffer, and so must not outlive the model.
    Numbers(const tinygltf::Model& model, const tinygltf::Accessor& accessor)
        : count_(accessor.count), type_(accessor.componentType), scaled_(accessor.normalized) {
        demand(!accessor.sparse.isSparse, "sparse accessors aren't read");
        const tinygltf::BufferView& view = at(model.bufferViews, accessor.bufferView);
        const std::vector<unsigned char>& buffer = at(model.buffers, view.buffer).data;
        width_ = tinygltf::GetNumComponentsInType(std::uint32_t(accessor.type));
        const int size = width_ * tinygltf::GetComponentSizeInBytes(std::uint32_t(type_));
        // A stride of 0 means that the elements are packed.
        stride_ = view.byteStride ? view.byteStride : std::size_t(size);
        // The last element needs just its own size, not a full stride: three positions of 12 bytes
        // with a stride of 16 end at 2 * 16 + 12 = 44. Count and offset are held against the
        // view's length first, before they enter that sum.
        demand(size > 0 && count_ > 0 && count_ <= view.byteLength &&
                   accessor.byteOffset <= view.byteLength &&
                   accessor.byteOffset + (count_ - 1) * stride_ + std::size_t(size) <=
                       view.byteLength &&
                   view.byteOffset + view.byteLength <= buffer.size(),
               "an accessor lies outside its view");
        first_ = &buffer[view.byteOffset + accessor.byteOffset];
    }

    std::size_t count() const { return count_; }
    int width() const { return width_; }

    // Hands over `(element, part, number)` for all of them.
    template <typename Take>
    void each(Take take) const {
        switch (type_) {
            case TINYGLTF_COMPONENT_TYPE_BYTE:
                return each_as<std::int8_t>(take);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
                return each_as<std::uint8_t>(take);
            case TINYGLTF_COMPONENT_TYPE_SHORT:
                return each_as<std::int16_t>(take);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
                return each_as<std::uint16_t>(take);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
                return each_as<std::uint32_t>(take);
            default:
                demand(type_ == TINYGLTF_COMPONENT_TYPE_FLOAT, "numbers of an unknown type");
                return each_as<float>(take);
        }
    }

private:
    template <typename Stored, typename Take>
    void each_as(Take take) const {
        const bool scaled = scaled_ && std::is_integral_v<Stored>;
        // Normalized integers are divided by the largest of their type: an unsigned byte of 255
        // gives 1, and one of 51 gives 0.2. Floats stay as they are even if marked as normalized.
        const double unit = scaled ? 1.0 / double(std::numeric_limits<Stored>::max()) : 1.0;
        for (std::size_t i = 0; i < count_; ++i) {
            for (int part = 0; part < width_; ++part) {
                Stored number;
                // Copied rather than dereferenced, as a number may lie at an address that isn't
                // aligned for its type.
                std::memcpy(&number, first_ + i * stride_ + std::size_t(part) * sizeof number,
                            sizeof number);
                take(i, part, double(number) * unit);
            }
        }
    }

    const unsigned char* first_;
    std::size_t count_, stride_;
    int width_, type_;
    bool scaled_;
};

// Turns the parsed model into a `Document`, list by list, keeping the order of the file so that
// the file's indices stay valid in it. It serves for one `read`, which moves the result out.
class Reader {
public:
    explicit Reader(const tinygltf::Model& model) : model_(model) {
        // Room grows with the buffers: 1000 bytes add 16000 numbers to the 1048576 that any file
        // may use. Without a limit, a small file could name one accessor thousands of times and
        // fill the memory.
        for (const tinygltf::Buffer& buffer : model.buffers) room_ += 16 * buffer.data.size();
    }

    Document read() {
        // The order matters. `shape` notes the bones that `node` compares with the skin, `node`
        // looks up shapes and skins that are already made, and `clip` looks up nodes. The change
        // of handedness comes last because everything before it is in the file's space.
        for (const auto& image : model_.images) {
            made_.pictures.push_back({image.uri.empty() ? image.name : image.uri, image.image});
        }
        for (const auto& material : model_.materials) made_.surfaces.push_back(surface(material));
        for (const auto& mesh : model_.meshes) made_.shapes.push_back(shape(mesh));
        for (const auto& own : model_.skins) made_.skins.push_back(skin(own));
        for (const auto& own : model_.nodes) made_.nodes.push_back(node(own));
        link_nodes();
        for (const auto& animation : model_.animations) made_.clips.push_back(clip(animation));
        change_handedness(made_);
        return std::move(made_);
    }

private:
    void spend(std::size_t numbers) {
        // Compared before subtracting, as `room_` is unsigned and would wrap around.
        demand(numbers <= room_, "it uses the same numbers over and over");
        room_ -= numbers;
    }

    Numbers numbers(int accessor, int fewest_parts, int most_parts) {
        const Numbers found(model_, at(model_.accessors, accessor));
        demand(found.width() >= fewest_parts && found.width() <= most_parts,
               "an accessor has the wrong type");
        // Paid before the caller makes room for the numbers, so a file over its limit fails
        // without that memory being taken.
        spend(found.count() * std::size_t(found.width()));
        return found;
    }

    // Of floats, vectors or matrices. Parts that the file doesn't have stay as in `plain`.
    template <typename T>
    std::vector<T> values(int accessor, int fewest_parts = sizeof(T) / sizeof(float),
                          T plain = T(0)) {
        // `T` has to consist of floats alone, since its size gives the most parts and the numbers
        // are written into it as an array of floats.
        const Numbers found = numbers(accessor, fewest_parts, sizeof(T) / sizeof(float));
        std::vector<T> all(found.count(), plain);
        found.each([&](std::size_t i, int part, double number) {
            reinterpret_cast<float*>(&all[i])[part] = finite(number);
        });
        return all;
    }

    // A texture stands between material and picture. Either may be missing, and both cases give
    // -1.
    int picture(int texture) const {
        return texture < 0 ? -1 : index_in(model_.images, at(model_.textures, texture).source);
    }

    Surface surface(const tinygltf::Material& material) const {
        const auto& base = material.pbrMetallicRoughness;
        return {material.name, value_of(base.baseColorFactor, Color{1, 1, 1, 1}),
                picture(base.baseColorTexture.index), picture(material.normalTexture.index)};
    }

    MeshData vertices(const std::map<std::string, int>& attributes) {
        MeshData mesh;
        // A channel that the mesh lacks gives an empty list, not an error. Positions are read
        // first, so that the others can be compared with their number; while they are being read
        // themselves, the comparison is passed over.
        const auto channel = [&]<typename T>(const char* name, int fewest_parts, T plain) {
            const auto found = attributes.find(name);
            if (found == attributes.end()) return std::vector<T>();
            std::vector<T> all = values(found->second, fewest_parts, plain);
            demand(mesh.positions.empty() || all.size() == mesh.positions.size(),
                   "the channels of a mesh differ in length");
            return all;
        };
        mesh.positions = channel("POSITION", 3, Vector3(0));
        demand(!mesh.positions.empty(), "a mesh has no positions");
        mesh.normals = channel("NORMAL", 3, Vector3(0));
        mesh.tangents = channel("TANGENT", 4, Vector4(0));
        // Colors may come with three parts; the alpha then stays 1 from the plain value.
        for (const Vector4& c : channel("COLOR_0", 3, Vector4(1))) {
            mesh.colors.push_back(to_color32({c.r, c.g, c.b, c.a}));
        }
        mesh.coordinates[0] = channel("TEXCOORD_0", 2, Vector4(0));
        mesh.coordinates[1] = channel("TEXCOORD_1", 2, Vector4(0));

        const std::vector<Vector4> joints = channel("JOINTS_0", 4, Vector4(0));
        const std::vector<Vector4> weights = channel("WEIGHTS_0", 4, Vector4(0));
        demand(joints.size() == weights.size(), "joints and weights don't come together");
        mesh.bone_weights.resize(joints.size());
        for (std::size_t i = 0; i < joints.size(); ++i) {
            for (int k = 0; k < 4; ++k) {
                // Slots without weight are passed over before their joint is looked at, so a
                // meaningless number there does no harm. The range checked below is what fits into
                // 16 bits; whether the skin has the joint is for `node` to find out.
                if (weights[i][k] <= 0) continue;
                demand(joints[i][k] >= 0 && joints[i][k] <= 0xffff, "a joint is out of range");
                mesh.bone_weights[i].bones[std::size_t(k)] = std::uint16_t(joints[i][k]);
                mesh.bone_weights[i].weights[k] = weights[i][k];
            }
        }
        return mesh;
    }

    // Of the vertices from `first` up to `end`.
    std::vector<std::int32_t> triangles(const tinygltf::Primitive& primitive, std::int32_t first,
                                        std::int32_t end) {
        std::vector<std::int32_t> corners;
        if (primitive.indices < 0) {
            // Without indices the vertices are taken in their order. No accessor is read for that,
            // so the cost is counted here.
            spend(std::size_t(end - first));
            corners.resize(std::size_t(end - first));
            std::iota(corners.begin(), corners.end(), first);
        } else {
            numbers(primitive.indices, 1, 1).each([&](std::size_t, int, double index) {
                // Indices count from the primitive's own first vertex. With `first` 100 and `end`
                // 104, index 3 becomes 103 and index 4 is refused.
                demand(index >= 0 && index < end - first, "a triangle's corner is out of range");
                corners.push_back(first + std::int32_t(index));
            });
        }
        if (primitive.mode == TINYGLTF_MODE_TRIANGLES) {
            // Drops corners left over at the end: of 8, the first 6 stay.
            corners.resize(corners.size() / 3 * 3);
            return corners;
        }
        std::vector<std::int32_t> single;
        // Strips and fans give one triangle for each corner from the third on. In a strip every
        // other one has its first two corners swapped, so that all face the same way: 0, 1, 2,
        // then 2, 1, 3. A fan keeps corner 0: 0, 1, 2, then 0, 2, 3. Fewer than three corners give
        // none.
        for (std::size_t i = 2; i < corners.size(); ++i) {
            const bool fan = primitive.mode == TINYGLTF_MODE_TRIANGLE_FAN;
            const std::size_t a = fan ? 0 : i - 2 + i % 2, b = fan ? i - 1 : i - 1 - i % 2;
            single.insert(single.end(), {corners[a], corners[b], corners[i]});
        }
        return single;
    }

    Shape shape(const tinygltf::Mesh& mesh) {
        demand(mesh.primitives.size() <= kMostSubMeshes, "a mesh has too many parts");
        Shape made{mesh.name, {}, {}};
        made.mesh.coordinate_size = 2;
        const std::map<std::string, int>* last = nullptr;  // primitives often share their vertices
        std::int32_t first = 0;
        for (const tinygltf::Primitive& primitive : mesh.primitives) {
            // A primitive passed over adds neither triangles nor a surface, so the two lists stay
            // in step.
            if (primitive.mode < TINYGLTF_MODE_TRIANGLES) continue;
            // Compares with the primitive before it alone. When the attributes are the same,
            // `first` still marks the vertices appended last, which reach to the end of the mesh,
            // so the range given to `triangles` is right in both cases.
            if (!last || *last != primitive.attributes) {
                first = made.mesh.append_vertices(vertices(primitive.attributes));
            }
            last = &primitive.attributes;
            made.mesh.triangles.push_back(
                triangles(primitive, first, std::int32_t(made.mesh.positions.size())));
            made.surfaces.push_back(index_in(model_.materials, primitive.material));
        }
        // Adds an entry for each shape, 0 when it has no bones, so that `bones_named_` and
        // `shapes` share their indices. The number is the highest bone plus one: a mesh that names
        // bone 41 needs a skin of 42 joints.
        std::size_t& bones = bones_named_.emplace_back(0);
        for (const BoneWeights& vertex : made.mesh.bone_weights) {
            bones = std::max(bones, std::ranges::max(vertex.bones) + std::size_t{1});
        }
        return made;
    }

    Skin skin(const tinygltf::Skin& from) {
        Skin made{from.joints, {}};
        // Called for its check alone: a joint has to be a node of the file. It asks the model
        // because `made_.nodes` is still empty at this point.
        for (const int joint : made.joints) at(model_.nodes, joint);
        if (from.inverseBindMatrices >= 0) {
            made.bind_poses = values<Matrix4x4>(from.inverseBindMatrices);
            demand(made.bind_poses.size() >= made.joints.size(), "a skin lacks bind poses");
        }
        // Cuts off poses beyond the joints, or fills in identities when the file gives none.
        made.bind_poses.resize(made.joints.size(), Matrix4x4(1));
        return made;
    }

    Node node(const tinygltf::Node& from) const {
        Node made;
        demand(from.name.size() <= kLongestName, "a node's name is too long");
        // `read` adds the node after this returns, so the size is this node's own index.
        made.name = from.name.empty() ? "node" + std::to_string(made_.nodes.size()) : from.name;
        // `path_of` puts "/" between names, so one within a name would look like another level.
        std::ranges::replace(made.name, '/', '_');
        made.position = value_of(from.translation, made.position);
        made.rotation = unit_rotation(value_of(from.rotation, Vector4(0, 0, 0, 1)));
        made.scale = value_of(from.scale, made.scale);
        // A matrix takes the place of the position, rotation and scale set above.
        if (!from.matrix.empty()) take_apart(value_of(from.matrix, Matrix4x4(1)), made);
        made.shape = index_in(made_.shapes, from.mesh);
        made.skin = index_in(made_.skins, from.skin);
        // Checked here because a mesh and a skin meet in a node; the same mesh may be used with
        // several skins.
        demand(made.shape < 0 || made.skin < 0 ||
                   at(bones_named_, made.shape) <= at(made_.skins, made.skin).joints.size(),
               "a mesh names a joint that its skin lacks");
        return made;
    }

    void link_nodes() {
        for (std::size_t i = 0; i < model_.nodes.size(); ++i) {
            for (const int child : model_.nodes[i].children) {
                // Files list children, while the document holds parents. A child listed twice,
                // even by the same node, fails here.
                demand(at(made_.nodes, child).parent < 0, "a node has two parents");
                made_.nodes[std::size_t(child)].parent = int(i);
            }
        }
        // One parent each doesn't rule out a circle, from which the walk up would never return.
        // The count ends it: a node may have up to 255 others above it. `path_of` and
        // `node_to_world` recurse along the same way and rely on this.
        for (const Node& own : made_.nodes) {
            int levels = 0;
            for (int above = own.parent; above >= 0; above = at(made_.nodes, above).parent) {
                demand(++levels < kMostLevels, "its nodes form a circle, or too deep a tree");
            }
        }
    }

    Clip clip(const tinygltf::Animation& animation) {
        Clip made{animation.name, {}};
        for (const tinygltf::AnimationChannel& from : animation.channels) {
            constexpr std::string_view kTargets[]{"translation", "rotation", "scale"};
            const auto target = std::ranges::find(kTargets, from.target_path);
            // Channels for other properties, or for no node, are left out. An index beyond the
            // nodes still throws.
            if (target == std::end(kTargets) || index_in(made_.nodes, from.target_node) < 0) {
                continue;
            }
            const tinygltf::AnimationSampler& keys = at(animation.samplers, from.sampler);
            Channel& channel = made.channels.emplace_back();
            channel.node = from.target_node;
            // The place in `kTargets` is the value of the enum, so both must keep the same order.
            channel.target = Channel::Target(target - kTargets);
            // Other names leave the default, linear.
            if (keys.interpolation == "STEP") channel.interpolation = Channel::kStep;
            if (keys.interpolation == "CUBICSPLINE") channel.interpolation = Channel::kCubic;
            channel.times = values<float>(keys.input);
            channel.values =
                values<Vector4>(keys.output, channel.target == Channel::kRotation ? 4 : 3);
            // With cubic keys, 10 times need 30 values.
            const std::size_t each = channel.interpolation == Channel::kCubic ? 3 : 1;
            demand(channel.values.size() == channel.times.size() * each,
                   "the times and values of a clip differ in number");
            // Equal neighbours pass, so two keys may share a time.
            demand(std::ranges::is_sorted(channel.times), "the times of a clip fall");
        }
        return made;
    }

    const tinygltf::Model& model_;
    Document made_;
    std::vector<std::size_t> bones_named_;  // by each shape
    std::size_t room_ = 1 << 20;            // how many numbers may still be read
};

}  // namespace

Document read(std::span<const std::uint8_t> file, const FilesBeside& beside) {
    // The parsed model is a temporary that lasts until the end of this statement, which is as long
    // as the reader's reference to it is used.
    return Reader(parse(file, beside)).read();
}

}  // namespace engine::gltf
