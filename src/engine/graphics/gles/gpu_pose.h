// `GpuPose`: the bone matrices of one skinned renderer in a texture, since a figure of many parts
// has more of them than uniforms hold. Each is three pixels; rows of them go up, and behind the
// last bone stands at least one matrix that changes nothing.
#pragma once

#include "engine/graphics/gles/gpu_texture.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"

namespace engine::gles {

inline constexpr int kBonesUnit = kUploadUnit - 1;
inline constexpr int kBonesInRow = 64;

class GpuPose : public DeviceResource {
public:
    // Brings the pose's own up to date, and puts it on `kBonesUnit`.
    static void bind(SkinPose& pose);

private:
    void upload(const SkinPose& pose);

    TextureHandle texture_ = TextureHandle::make();
    std::uint32_t changes_ = 0;
    int rows_ = 0;
};

}  // namespace engine::gles
