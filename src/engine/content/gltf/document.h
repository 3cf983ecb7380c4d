// `gltf::Document`: what a glTF 2.0 file holds, as plain data in the engine's own space.
//
//     const gltf::Document figure = gltf::read(file);
//     for (const gltf::Node& node : figure.nodes) ...
//
// Files are right-handed, with counter-clockwise faces and v from the top. Reading and writing
// alone change that: they mirror x, reverse the winding and flip v. A figure that faces +z in its
// file faces +z here, and its left hand stays its left.
//
// What `read` gives can be trusted: every index is -1 (none) or in range, the nodes form trees that
// a scene can hold, numbers are finite, and the whole is in proportion to the file's size. Morph
// targets, extensions, cameras, points and lines are left out. Any thread.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/graphics/meshes/mesh_data.h"

namespace engine::gltf {

struct Node {
    std::string name;  // read: never empty ("node7"), and with "_" for "/"
    int parent = -1;
    Vector3 position{0};
    Quaternion rotation = kNoRotation;
    Vector3 scale{1};
    int shape = -1, skin = -1;  // a skin has a joint for each bone that the shape names
};

struct Skin {
    std::vector<int> joints;            // nodes
    std::vector<Matrix4x4> bind_poses;  // one for each
};

// A mesh of the file, with a sub-mesh for each of its primitives. Its bind poses are the skin's.
struct Shape {
    std::string name;
    MeshData mesh;
    std::vector<int> surfaces;  // one for each sub-mesh
};

// A material of the file.
struct Surface {
    std::string name;
    Color color{1, 1, 1, 1};
    int picture = -1, normal_picture = -1;
};

struct Picture {
    std::string name;                // that of its file, if it lies outside
    std::vector<std::uint8_t> file;  // PNG or JPEG; empty when it wasn't to be had
};

// The keys of one property of one node.
struct Channel {
    enum Target { kPosition, kRotation, kScale };
    enum Interpolation { kStep, kLinear, kCubic };

    int node = 0;
    Target target = kPosition;
    Interpolation interpolation = kLinear;
    std::vector<float> times;  // seconds; at least one, and they never fall
    // x, y, z and, of a rotation, w. One for each time; cubic ones have three: the slope before,
    // the value, the slope after.
    std::vector<Vector4> values;
};

struct Clip {
    std::string name;
    std::vector<Channel> channels;
};

struct Document {
    std::vector<Node> nodes;
    std::vector<Skin> skins;
    std::vector<Shape> shapes;
    std::vector<Surface> surfaces;
    std::vector<Picture> pictures;
    std::vector<Clip> clips;

    // The names from its root down to it: "Bip_Root/Hip".
    std::string path_of(int node) const;
    Matrix4x4 node_to_world(int node) const;
};

// The bytes of a file that a document names; none when there is no such file.
using FilesBeside = std::function<std::optional<std::string>(const std::string& name)>;

// Of a `.glb` or a `.gltf`. It opens no file: what lies outside comes from `beside`, or is missing.
// Throws `ContentError`.
Document read(std::span<const std::uint8_t> file, const FilesBeside& beside = nullptr);

// As a `.glb`. Equal documents give equal bytes.
std::vector<std::uint8_t> write_glb(const Document& document);

// From the space of files to the engine's, and back: it is its own inverse.
void change_handedness(Document& document);

}  // namespace engine::gltf
