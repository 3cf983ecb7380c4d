// `GpuMesh`: a mesh's vertices and indices in buffers of OpenGL.
#pragma once

#include <vector>

#include "engine/graphics/commands/draw_call.h"
#include "engine/graphics/gles/device_resource.h"

namespace engine::gles {

class GpuMesh : public DeviceResource {
public:
    // The mesh's own, brought up to date.
    static GpuMesh& of(Mesh& mesh);

    GLuint vertex_array() const { return array_.get(); }

    void draw(int sub_mesh, const DrawPlaces& places) const;

private:
    struct Part {
        GLsizei count;
        std::size_t offset;
    };

    void upload(const Mesh& mesh);
    void upload_bone_weights(std::span<const BoneWeights> weights, std::size_t offset);
    void upload_indices(const Mesh& mesh, std::size_t vertices);

    std::uint32_t changes_ = 0;
    VertexArrayHandle array_ = VertexArrayHandle::make();
    BufferHandle vertices_ = BufferHandle::make(), indices_ = BufferHandle::make();
    GLenum index_type_ = GL_UNSIGNED_SHORT;
    std::vector<Part> parts_;
};

}  // namespace engine::gles
