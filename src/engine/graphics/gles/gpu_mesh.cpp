/*
 * Keeps a mesh's data in OpenGL buffers and draws runs of its sub-meshes. `of` compares the mesh's
 * change count with the one last uploaded and uploads everything again when they differ. An upload
 * puts the vertex inputs one after another into a single buffer, the bone weights behind them, and
 * the indices into a second buffer. The vertex array records all of this, so `draw` needs it bound
 * by the caller and sets up nothing itself.
 */
#include "engine/graphics/gles/gpu_mesh.h"

#include <cstddef>

#include "engine/graphics/gles/program.h"

namespace engine::gles {
namespace {

// One input of the vertex stage, with the layout of a single vertex's share.
struct Channel {
    const void* values;
    std::size_t count, size;  // of vertices, and of one in bytes
    GLint numbers;
    GLenum type;
};

}  // namespace

GpuMesh& GpuMesh::of(Mesh& mesh) {
    auto& own = in<GpuMesh>(mesh.gpu());
    if (own.changes_ != mesh.changes()) {
        own.upload(mesh);
        own.changes_ = mesh.changes();
        mesh.uploaded();
    }
    return own;
}

void GpuMesh::upload(const Mesh& mesh) {
    const std::size_t count = mesh.positions().size();
    const auto coordinates = [&](int set) {
        const Mesh::Coordinates& from = mesh.coordinates(set);
        return Channel{from.numbers.data(), from.count(), std::size_t(from.size) * 4, from.size,
                       GL_FLOAT};
    };
    // The place in this list is the number of the input in the shaders. Colours are input 3, for
    // which the device sets white as the constant.
    const Channel channels[]{
        {mesh.positions().data(), count, 12, 3, GL_FLOAT},
        {mesh.normals().data(), mesh.normals().size(), 12, 3, GL_FLOAT},
        {mesh.tangents().data(), mesh.tangents().size(), 16, 4, GL_FLOAT},
        mesh.float_colors().empty()
            ? Channel{mesh.colors().data(), mesh.colors().size(), 4, 4, GL_UNSIGNED_BYTE}
            : Channel{mesh.float_colors().data(), mesh.float_colors().size(), 16, 4, GL_FLOAT},
        coordinates(0),
        coordinates(1),
    };
    const bool skinned = count > 0 && mesh.bone_weights().size() == count;
    // Only channels with a value for each vertex get room. For 100 vertices with positions,
    // normals and one set of two coordinates that is 1200 + 1200 + 800 = 3200 bytes. The loop
    // below has to pass over the same channels, or the offsets would not fit.
    std::size_t bytes = skinned ? count * sizeof(BoneWeights) : 0;
    for (const Channel& channel : channels) {
        if (channel.count == count) bytes += count * channel.size;
    }

    glBindVertexArray(array_.get());
    glBindBuffer(GL_ARRAY_BUFFER, vertices_.get());
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes), nullptr, GL_DYNAMIC_DRAW);
    std::size_t offset = 0;
    for (GLuint i = 0; i < std::size(channels); ++i) {
        const Channel& channel = channels[i];
        if (channel.count != count || count == 0) {
            // The input then reads its constant. Switching it off matters because an earlier
            // upload may have left it on.
            glDisableVertexAttribArray(i);
            continue;
        }
        const std::size_t size = count * channel.size;
        glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), GLsizeiptr(size), channel.values);
        glEnableVertexAttribArray(i);
        // Bytes are scaled, so that 255 arrives as 1.0; floats are taken as they are.
        glVertexAttribPointer(i, channel.numbers, channel.type, channel.type == GL_UNSIGNED_BYTE,
                              GLsizei(channel.size), reinterpret_cast<const void*>(offset));
        offset += size;
    }
    upload_bone_weights(skinned ? mesh.bone_weights() : std::span<const BoneWeights>(), offset);
    upload_indices(mesh, count);
}

void GpuMesh::upload_bone_weights(std::span<const BoneWeights> weights, std::size_t offset) {
    for (const GLuint input : {kBoneIndices, kBoneWeights}) {
        weights.empty() ? glDisableVertexAttribArray(input) : glEnableVertexAttribArray(input);
    }
    if (weights.empty()) return;
    glBufferSubData(GL_ARRAY_BUFFER, GLintptr(offset), GLsizeiptr(weights.size_bytes()),
                    weights.data());
    // The bone numbers reach the shader as floats and unscaled: bone 7 is 7.0. Numbers and weights
    // of a vertex lie together, hence the shared stride.
    glVertexAttribPointer(kBoneIndices, 4, GL_UNSIGNED_SHORT, GL_FALSE, sizeof(BoneWeights),
                          reinterpret_cast<const void*>(offset + offsetof(BoneWeights, bones)));
    glVertexAttribPointer(kBoneWeights, 4, GL_FLOAT, GL_FALSE, sizeof(BoneWeights),
                          reinterpret_cast<const void*>(offset + offsetof(BoneWeights, weights)));
}

void GpuMesh::upload_indices(const Mesh& mesh, std::size_t vertices) {
    static std::vector<std::uint16_t> narrow;  // kept for its memory
    // Up to 65536 vertices the highest index is 65535, which still fits 16 bits.
    const bool wide = vertices > 0x10000;
    const std::size_t size = wide ? 4 : 2;
    index_type_ = wide ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT;

    parts_.clear();
    std::size_t total = 0;
    for (const Mesh::SubMesh& part : mesh.sub_meshes()) {
        // A sub-mesh that points beyond the vertices is left out, as the draw would read past the
        // buffer. It keeps an empty entry, so that the others keep their numbers.
        const bool whole = part.highest < vertices;
        parts_.push_back({whole ? GLsizei(part.indices.size()) : 0, total * size});
        if (whole) total += part.indices.size();
    }
    // The vertex array remembers this binding, so `upload` has to have bound it before.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_.get());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(total * size), nullptr, GL_DYNAMIC_DRAW);
    for (std::size_t i = 0; i < parts_.size(); ++i) {
        const std::vector<std::uint32_t>& indices = mesh.sub_meshes()[i].indices;
        if (parts_[i].count == 0) continue;
        const void* from = indices.data();
        if (!wide) {
            narrow.assign(indices.begin(), indices.end());
            from = narrow.data();
        }
        glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, GLintptr(parts_[i].offset),
                        GLsizeiptr(indices.size() * size), from);
    }
}

void GpuMesh::draw(int sub_mesh, const DrawPlaces& places) const {
    const auto first = std::size_t(sub_mesh), count = std::size_t(places.sub_meshes);
    // Negative numbers turn into huge ones and fail here as well. Subtracting instead of adding
    // keeps the sum from overflowing.
    if (first >= parts_.size() || count > parts_.size() - first) return;
    GLsizei corners = 0;
    // Neighbouring sub-meshes lie next to each other in the buffer, so one call draws them all: 6
    // and 12 indices make 18 from the first one's offset.
    for (const Part& part : std::span(parts_).subspan(first, count)) corners += part.count;
    if (corners == 0) return;
    const auto* from = reinterpret_cast<const void*>(parts_[first].offset);
    if (places.instanced) {
        glDrawElementsInstanced(GL_TRIANGLES, corners, index_type_, from, places.count);
    } else {
        glDrawElements(GL_TRIANGLES, corners, index_type_, from);
    }
}

}  // namespace engine::gles
