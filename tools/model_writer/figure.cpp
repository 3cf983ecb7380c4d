/*
 * Takes parts out of a glTF document as meshes with their own bones, bind poses and normals. The
 * constructor first puts a turned and scaled root above all nodes and makes the names unique, on
 * which paths and searches rely. `part` then finds the mesh, cuts out the wanted surface, reduces
 * the skin to the joints in use and moves the result to where the figure stands at rest. A name
 * that isn't found throws an error that lists those there are.
 */
#include "tools/model_writer/figure.h"

#include <algorithm>
#include <set>
#include <stdexcept>

namespace tools {
namespace {

using namespace engine;

std::string listed(const std::set<std::string>& names) {
    std::string text;
    for (const std::string& name : names) text += (text.empty() ? "\"" : ", \"") + name + "\"";
    return text.empty() ? "none" : text;
}

[[noreturn]] void lacks(const char* what, const std::string& name,
                        const std::set<std::string>& present) {
    throw std::runtime_error(std::string("no ") + what + " is named \"" + name + "\"; it has " +
                             listed(present));
}

// The faces of one surface as the only sub-mesh, with the vertices that they use.
Figure::Part cut_out(const gltf::Document& document, const gltf::Shape& shape,
                     const ModelRecipe::Part& wanted) {
    Figure::Part part;
    std::vector<std::int32_t> corners;
    std::set<std::string> names;
    for (std::size_t i = 0; i < shape.surfaces.size(); ++i) {
        const int index = shape.surfaces[i];
        // A negative index means that the faces have no material; they count as a surface with
        // default values.
        const gltf::Surface surface =
            index < 0 ? gltf::Surface() : document.surfaces[std::size_t(index)];
        // Noted before the filter, so that the error can list every name. Surfaces of the same
        // name are merged, and the last one's look is kept.
        names.insert(surface.name);
        if (wanted.surface && surface.name != *wanted.surface) continue;
        part.surface = surface;
        corners.insert(corners.end(), shape.mesh.triangles[i].begin(),
                       shape.mesh.triangles[i].end());
    }
    if (wanted.surface && corners.empty()) lacks("material", *wanted.surface, names);
    if (corners.empty()) throw std::runtime_error("\"" + wanted.mesh + "\" has no triangles");
    if (!wanted.surface && names.size() > 1) {
        throw std::runtime_error("a part has one material, so make one for each \"surface\" of \"" +
                                 wanted.mesh + "\": " + listed(names));
    }
    // Comes last, since `corners` must hold all the faces before unused vertices are dropped.
    part.mesh = shape.mesh.with_only(corners);
    return part;
}

// The joints that have any weight become the part's bones.
void take_bones(Figure::Part& part, const gltf::Skin& skin) {
    // By the skin's joint; -1 means not taken yet. Bones are numbered by first use: if joints 7
    // and 3 come first, they become 0 and 1.
    std::vector<int> new_index(skin.joints.size(), -1);
    for (auto& [bones, weights] : part.mesh.bone_weights) {
        for (std::size_t i = 0; i < 4; ++i) {
            // Slots without weight keep their old index, which means nothing in the new list.
            if (weights[int(i)] == 0) continue;
            int& index = new_index[bones[i]];
            if (index < 0) {
                index = int(part.bones.size());
                part.bones.push_back(skin.joints[bones[i]]);
                part.mesh.bind_poses.push_back(skin.bind_poses[bones[i]]);
            }
            bones[i] = std::uint16_t(index);
        }
    }
}

void add_normals(MeshData& mesh) {
    mesh.normals.assign(mesh.positions.size(), Vector3(0));
    const std::vector<std::int32_t>& corners = mesh.triangles[0];
    const auto place = [&](std::size_t i) { return mesh.positions[std::size_t(corners[i])]; };
    for (std::size_t i = 0; i < corners.size(); i += 3) {
        // Its length is twice the face's area, so larger faces count more at a shared vertex. The
        // sums aren't of unit length; `move`, which `part` calls in either case, sees to that.
        const Vector3 face = glm::cross(place(i + 1) - place(i), place(i + 2) - place(i));
        for (std::size_t k = i; k < i + 3; ++k) mesh.normals[std::size_t(corners[k])] += face;
    }
}

Vector3 unit(Vector3 direction) {
    // Faces without area can leave a zero vector, which `normalize` would turn into NaN.
    return glm::length(direction) > 0 ? glm::normalize(direction) : kUp;
}

// Into another space. Bones go on bending it to the same places.
void move(MeshData& mesh, const Matrix4x4& by) {
    const Matrix4x4 back = glm::inverse(by);
    // Normals take the inverse transpose, so they stay upright on their faces under uneven
    // scaling; tangents lie in the faces and turn with them.
    const glm::mat3 turn(by), for_normals = glm::transpose(glm::mat3(back));
    for (Vector3& position : mesh.positions) position = by * Vector4(position, 1);
    for (Vector3& normal : mesh.normals) normal = unit(for_normals * normal);
    for (Vector4& tangent : mesh.tangents) tangent = {unit(turn * Vector3(tangent)), tangent.w};
    // `back` undoes `by`: a moved vertex reaches each bone's space at the same point as before.
    // This needs a matrix with an inverse, so no scale may be zero.
    for (Matrix4x4& pose : mesh.bind_poses) pose = pose * back;
}

}  // namespace

Figure::Figure(gltf::Document document, float yaw, float scale) : document_(std::move(document)) {
    const gltf::Node top{
        .name = "Bip_Root", .rotation = from_euler({0, yaw, 0}), .scale = Vector3(scale)};
    // These names are reserved: a node called "characterbase" becomes "characterbase_2".
    std::set<std::string> taken{top.name, "characterbase"};
    const auto claim_name = [&](gltf::Node& node) {
        const std::string wanted = node.name;
        // Counts up until the name is free, so a second "Arm" becomes "Arm_2", or "Arm_3" if that
        // is taken.
        for (int i = 2; !taken.insert(node.name).second; ++i) {
            node.name = wanted + "_" + std::to_string(i);
        }
    };
    for (gltf::Node& node : document_.nodes) {
        // The index that `top` gets when it is appended below; it must stay the next node added.
        if (node.parent < 0) node.parent = int(document_.nodes.size());
        if (node.shape < 0) claim_name(node);  // bones keep their names before meshes do
    }
    for (gltf::Node& node : document_.nodes) {
        if (node.shape >= 0) claim_name(node);
    }
    document_.nodes.push_back(top);
}

bool Figure::is_bone(int node) const {
    const gltf::Node& own = document_.nodes[std::size_t(node)];
    // A skinned mesh hangs on its joints, so its own node doesn't count as a bone unless it has
    // children or is itself a joint. All other nodes count.
    const bool skinned = own.shape >= 0 && own.skin >= 0 &&
                         !document_.shapes[std::size_t(own.shape)].mesh.bone_weights.empty();
    return !skinned || std::ranges::count(document_.nodes, node, &gltf::Node::parent) > 0 ||
           std::ranges::any_of(document_.skins, [&](const gltf::Skin& skin) {
               return std::ranges::count(skin.joints, node) > 0;
           });
}

int Figure::node_of_mesh(const std::string& name) const {
    std::set<std::string> present;
    int by_mesh = -1;
    for (int i = root(); i >= 0; --i) {
        const gltf::Node& node = document_.nodes[std::size_t(i)];
        if (node.shape < 0) continue;
        // A node's name goes before a mesh's, so this returns at once, while a match by mesh only
        // waits. As the loop runs downwards, the lowest node with that mesh is kept.
        if (node.name == name) return i;
        if (document_.shapes[std::size_t(node.shape)].name == name) by_mesh = i;
        present.insert(node.name);
    }
    if (by_mesh < 0) lacks("mesh", name, present);
    return by_mesh;
}

Figure::Part Figure::part(const ModelRecipe::Part& wanted) const {
    const int index = node_of_mesh(wanted.mesh);
    const gltf::Node& node = document_.nodes[std::size_t(index)];
    Part part = cut_out(document_, document_.shapes[std::size_t(node.shape)], wanted);
    MeshData& mesh = part.mesh;
    if (mesh.normals.empty()) add_normals(mesh);
    if (node.skin >= 0) take_bones(part, document_.skins[std::size_t(node.skin)]);

    if (!part.bones.empty()) {
        // Where its topmost bone holds it, so that bounds and resting vertices fit the skeleton.
        const auto top = std::ranges::min_element(part.bones, {}, [&](int bone) {
            return std::ranges::count(document_.path_of(bone), '/');
        });
        // After this, the top bone's bind pose is the inverse of its resting place, so at rest
        // that bone leaves the vertices where they are.
        move(mesh, document_.node_to_world(*top) *
                       mesh.bind_poses[std::size_t(top - part.bones.begin())]);
        return part;
    }
    mesh.bone_weights.clear();
    // A mesh without skin follows its own node as its one bone, at full weight. The bind pose
    // starts as identity, and `move` makes it the inverse of the node's place. A prop stays
    // without bones.
    if (!is_prop()) {
        part.bones = {index};
        mesh.bind_poses = {Matrix4x4(1)};
        mesh.bone_weights.assign(mesh.positions.size(), {{}, {1, 0, 0, 0}});
    }
    const Matrix4x4 place = document_.node_to_world(index);
    move(mesh, place);
    // A mirrored place turns the faces inside out. Reversing the whole list turns each triangle
    // around: 0 1 2 3 4 5 becomes 5 4 3 2 1 0.
    if (glm::determinant(place) < 0) {
        std::ranges::reverse(mesh.triangles[0]);
        for (Vector4& tangent : mesh.tangents) tangent.w = -tangent.w;
    }
    return part;
}

// The reference points into this figure's document, so it must not outlive the figure.
const gltf::Clip& Figure::clip(const std::string& name) const {
    std::set<std::string> present;
    for (const gltf::Clip& clip : document_.clips) {
        if (clip.name == name) return clip;
        present.insert(clip.name);
    }
    lacks("animation", name, present);
}

}  // namespace tools
