/*
 * Copies a pose's bone matrices into a float texture when its change counter differs from the one
 * last seen here, and leaves that texture bound on its own unit for the draw.
 */
#include "engine/graphics/gles/gpu_pose.h"

#include <utility>

namespace engine::gles {

void GpuPose::bind(SkinPose& pose) {
    auto& own = in<GpuPose>(pose.gpu);
    glActiveTexture(GL_TEXTURE0 + kBonesUnit);
    glBindTexture(GL_TEXTURE_2D, own.texture_.get());
    if (std::exchange(own.changes_, pose.changes) != pose.changes) own.upload(pose);
}

void GpuPose::upload(const SkinPose& pose) {
    static std::vector<SkinPose::BoneMatrix> filled;  // kept for its memory
    // One row more than the full ones, so padding follows even a full row: 64 bones give 64 / 64 +
    // 1 = 2 rows.
    const int rows = int(pose.bones.size()) / kBonesInRow + 1, width = 3 * kBonesInRow;
    filled.assign(pose.bones.begin(), pose.bones.end());
    filled.resize(std::size_t(rows * kBonesInRow), SkinPose::BoneMatrix(1));
    if (std::exchange(rows_, rows) == rows) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, rows, GL_RGBA, GL_FLOAT, filled.data());
        return;
    }
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA32F, width, rows, 0, GL_RGBA, GL_FLOAT, filled.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
}

}  // namespace engine::gles
