// From a document to a binary file.

#include <algorithm>
#include <bit>
#include <nlohmann/json.hpp>

#include "engine/content/gltf/document.h"

namespace engine::gltf {
namespace {

using Tree = nlohmann::json;
using Bytes = std::vector<std::uint8_t>;

// Component type codes of the glTF standard: unsigned integers of 8, 16 and 32 bits, then 32-bit
// floats.
constexpr int kBytes = 5121, kShorts = 5123, kWords = 5125, kFloats = 5126;

// Reinterprets the value's memory as floats, so T must consist of nothing but floats. A Vector3
// becomes a list of three numbers, a lone float a list of one, which is the form an accessor's
// "min" and "max" take.
template <typename T>
Tree list_of(const T& value) {
    return std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(value);
}

// Builds a Narrow from each Vector4, which drops the trailing components.
template <typename Narrow>
std::vector<Narrow> narrowed(const std::vector<Vector4>& values) {
    return {values.begin(), values.end()};
}

// Collects the JSON in `root_` and the raw data in `buffer_`, and joins them in `file()`. Each
// picture, surface, shape, skin, node and clip adds one entry to its list, in document order, so
// the document's indices hold in the file unchanged. Whoever skips or splits an entry must
// renumber what refers to it. Both members keep growing, so a Writer serves for one document.
class Writer {
public:
    Bytes write(const Document& document) {
        root_["asset"]["version"] = "2.0";
        for (const Picture& picture : document.pictures) add(picture);
        for (const Surface& surface : document.surfaces) add(surface);
        for (const Shape& shape : document.shapes) add(shape);
        for (const Skin& skin : document.skins) {
            root_["skins"].push_back({{"joints", skin.joints},
                                      {"inverseBindMatrices", accessor(skin.bind_poses, "MAT4")}});
        }
        for (const Node& node : document.nodes) add(node);
        // Children are entered in a second pass because a parent may stand after its child.
        // Touching `root_["nodes"][5]` before that node was added would fill the list with nulls,
        // and the later `push_back` would land at a wrong index.
        for (std::size_t i = 0; i < document.nodes.size(); ++i) {
            const int parent = document.nodes[i].parent;
            (parent < 0 ? root_["scenes"][0]["nodes"]
                        : root_["nodes"][std::size_t(parent)]["children"])
                .push_back(i);
        }
        // Without nodes there is no "scenes" list, so there must be no index into it either.
        if (!document.nodes.empty()) root_["scene"] = 0;
        for (const Clip& clip : document.clips) add(clip);
        return file();
    }

private:
    // Returns the index of the new entry. The list comes into being with its first entry, so kinds
    // of which there are none don't appear in the file as empty lists.
    std::size_t listed(const char* list, Tree item) {
        root_[list].push_back(std::move(item));
        return root_[list].size() - 1;
    }

    // Appends the raw bytes of the values to the shared buffer and returns the index of the view
    // on them.
    template <typename T>
    std::size_t view(const std::vector<T>& values) {
        const std::size_t offset = buffer_.size(), size = values.size() * sizeof(T);
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(values.data());
        buffer_.insert(buffer_.end(), bytes, bytes + size);
        // Padding keeps the next view's offset a multiple of four. Ten bytes at offset 0 grow the
        // buffer to (10 + 3) / 4 * 4 = 12, while "byteLength" stays 10.
        buffer_.resize((buffer_.size() + 3) / 4 * 4);
        return listed("bufferViews", {{"buffer", 0}, {"byteOffset", offset}, {"byteLength", size}});
    }

    // Here "count" is the number of elements, not of numbers: five Vector3 give 5 with type
    // "VEC3". `type` and `numbers` must fit T, as nothing checks them against it.
    template <typename T>
    std::size_t accessor(const std::vector<T>& values, const char* type, int numbers = kFloats) {
        Tree made{{"bufferView", view(values)},
                  {"count", values.size()},
                  {"type", type},
                  {"componentType", numbers}};
        // Normalized bytes are read as fractions, 255 as 1.0. Bone indices go out as shorts and so
        // stay whole numbers.
        if (numbers == kBytes) made["normalized"] = true;
        return listed("accessors", std::move(made));
    }

    // Positions and times must tell their range.
    template <typename T>
    std::size_t ranged(const std::vector<T>& values, const char* type) {
        const std::size_t index = accessor(values, type);
        // An empty list throws here, so a mesh without positions or a channel without times ends
        // the whole write.
        T low = values.at(0), high = low;
        // Vectors are compared component by component: (1, 5, 0) and (3, 2, 0) give low (1, 2, 0)
        // and high (3, 5, 0), neither of which need be a real point.
        for (const T& value : values) low = glm::min(low, value), high = glm::max(high, value);
        root_["accessors"][index].update({{"min", list_of(low)}, {"max", list_of(high)}});
        return index;
    }

    void add(const Picture& picture) {
        // A JPEG file begins with the byte 0xff, a PNG with 0x89. Whatever doesn't begin with 0xff
        // is declared a PNG, and an empty file throws.
        const bool jpeg = picture.file.at(0) == 0xff;
        const Tree image{{"name", picture.name},
                         {"bufferView", view(picture.file)},
                         {"mimeType", jpeg ? "image/jpeg" : "image/png"}};
        // One image and one texture per picture keep both lists in step, so a surface's picture
        // index can be used as a texture index.
        listed("textures", {{"source", listed("images", image)}});
    }

    void add(const Surface& surface) {
        // The standard takes a missing "metallicFactor" as 1, full metal, so the 0 has to be
        // written out.
        Tree base{{"baseColorFactor", list_of(surface.color)}, {"metallicFactor", 0}};
        if (surface.picture >= 0) base["baseColorTexture"]["index"] = surface.picture;
        Tree made{{"name", surface.name}, {"pbrMetallicRoughness", base}};
        if (surface.normal_picture >= 0) made["normalTexture"]["index"] = surface.normal_picture;
        listed("materials", made);
    }

    Tree attributes(const MeshData& mesh) {
        Tree made{{"POSITION", ranged(mesh.positions, "VEC3")}};
        // Leaves out an attribute that the mesh has no values for, since an accessor must not be
        // empty.
        const auto channel = [&](const char* name, const auto& values, const char* type,
                                 int numbers = kFloats) {
            if (!values.empty()) made[name] = accessor(values, type, numbers);
        };
        std::vector<std::array<std::uint16_t, 4>> joints;
        std::vector<Vector4> weights;
        // Bones and weights lie together in each vertex, but are two attributes in the file, so
        // they are split into lists of equal length and order.
        for (const BoneWeights& vertex : mesh.bone_weights) {
            joints.push_back(vertex.bones);
            weights.push_back(vertex.weights);
        }
        channel("NORMAL", mesh.normals, "VEC3");
        channel("TANGENT", mesh.tangents, "VEC4");
        channel("COLOR_0", mesh.colors, "VEC4", kBytes);
        channel("TEXCOORD_0", narrowed<Vector2>(mesh.coordinates[0]), "VEC2");
        channel("TEXCOORD_1", narrowed<Vector2>(mesh.coordinates[1]), "VEC2");
        channel("JOINTS_0", joints, "VEC4", kShorts);
        channel("WEIGHTS_0", weights, "VEC4");
        return made;
    }

    void add(const Shape& shape) {
        // The vertices are written once, and the primitives all point to the same accessors,
        // differing in indices and material.
        const Tree shared = attributes(shape.mesh);
        Tree primitives = Tree::array();
        for (std::size_t i = 0; i < shape.mesh.triangles.size(); ++i) {
            // Skipping leaves `i` counting, so later triangle lists still find their own surface:
            // if list 0 is empty, list 1 becomes the first primitive but keeps `surfaces[1]`.
            if (shape.mesh.triangles[i].empty()) continue;
            Tree primitive{{"attributes", shared},
                           {"indices", accessor(shape.mesh.triangles[i], "SCALAR", kWords)}};
            if (i < shape.surfaces.size() && shape.surfaces[i] >= 0) {
                primitive["material"] = shape.surfaces[i];
            }
            primitives.push_back(primitive);
        }
        listed("meshes", {{"name", shape.name}, {"primitives", primitives}});
    }

    void add(const Node& node) {
        const Quaternion& turn = node.rotation;
        // The file wants the quaternion as x, y, z, w. Naming the four makes the order independent
        // of how Quaternion lies in memory, which `list_of` would copy.
        Tree made{{"name", node.name},
                  {"translation", list_of(node.position)},
                  {"rotation", {turn.x, turn.y, turn.z, turn.w}},
                  {"scale", list_of(node.scale)}};
        if (node.shape >= 0) made["mesh"] = node.shape;
        if (node.skin >= 0) made["skin"] = node.skin;
        listed("nodes", made);
    }

    void add(const Clip& clip) {
        // Both tables are indexed by the channel's own enum values, so their order must follow
        // those enums.
        constexpr const char* kTargets[]{"translation", "rotation", "scale"};
        constexpr const char* kInterpolations[]{"STEP", "LINEAR", "CUBICSPLINE"};
        Tree samplers = Tree::array(), channels = Tree::array();
        for (const Channel& channel : clip.channels) {
            // The channel is pushed first because `samplers.size()` is then the index that its
            // sampler is about to get.
            channels.push_back(
                {{"sampler", samplers.size()},
                 {"target", {{"node", channel.node}, {"path", kTargets[channel.target]}}}});
            samplers.push_back(
                {{"input", ranged(channel.times, "SCALAR")},
                 {"output", channel.target == Channel::kRotation
                                ? accessor(channel.values, "VEC4")
                                : accessor(narrowed<Vector3>(channel.values), "VEC3")},
                 {"interpolation", kInterpolations[channel.interpolation]}});
        }
        listed("animations", {{"name", clip.name}, {"samplers", samplers}, {"channels", channels}});
    }

    Bytes file() {
        // A buffer without a "uri" means the binary chunk of this same file. It has to be listed
        // before the JSON is dumped.
        if (!buffer_.empty()) listed("buffers", {{"byteLength", buffer_.size()}});
        std::string text = root_.dump();
        // Chunks must be multiples of four bytes long. Spaces are used because they leave the JSON
        // valid.
        text.resize((text.size() + 3) / 4 * 4, ' ');

        Bytes made;
        const auto put = [&](const auto& bytes) {
            for (const auto byte : bytes) made.push_back(std::uint8_t(byte));
        };
        const auto put_word = [&](std::size_t word) {
            put(std::bit_cast<std::array<char, 4>>(std::uint32_t(word)));
        };
        put(std::string_view("glTF"));
        put_word(2);
        // The total length: 12 bytes of file header and 8 of JSON chunk header make the 20, and
        // the binary chunk has a header of 8 too. With 100 bytes of text and 12 of data this is 20
        // + 100 + 8 + 12 = 140.
        put_word(20 + text.size() + (buffer_.empty() ? 0 : 8 + buffer_.size()));
        put_word(text.size());
        // This is a std::string, so unlike the literal "BIN" below it puts no terminating zero.
        put("JSON" + text);
        if (buffer_.empty()) return made;
        put_word(buffer_.size());
        put("BIN");  // with its zero
        put(buffer_);
        return made;
    }

    Tree root_;
    Bytes buffer_;
};

}  // namespace

std::vector<std::uint8_t> write_glb(const Document& document) {
    // `change_handedness` works on a copy because the caller's document is const. It must run
    // before the write, which takes the values as they are.
    Document in_file = document;
    change_handedness(in_file);
    return Writer().write(in_file);
}

}  // namespace engine::gltf
