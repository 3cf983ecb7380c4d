// `SceneCheckConfig`: from where on the editor's check of a map complains. L, M and H are the
// quality levels low, medium and high; times are milliseconds.
#pragma once

namespace client {

// Holds the check's limits and cost factors as compile-time constants, with no state and no code
// that applies them. Many come once for each quality level, so one is best changed with its
// neighbours in view: the cost factors never rise from L to H, while the GPU resource ratios do.
struct SceneCheckConfig {
    static constexpr float CPU_CHECK_LOW = 0.85f, CPU_CHECK_MID = 0.7f;
    static constexpr float CPU_CHECK_HIGH = 0.7f, CPU_CHECK_MOVIE = 0.55f;
    // The bad time has to stay below the very bad one, 7 under 10 and 20 under 25, or the milder
    // grade has no range left.
    static constexpr float CPU_BAD_TIME = 7, CPU_VERYBAD_TIME = 10;
    static constexpr float GPU_BAD_TIME = 20, GPU_VERYBAD_TIME = 25;

    static constexpr float L_PRE_PASS_TIME = 0.025f, L_PRE_MESH_TIME = 0.06f;
    static constexpr float L_PRE_BATCHRENDERADD = 0.0015f;
    static constexpr float L_A = 0.0025f, L_B = 0.07f, L_CULLING = 0.0015f;

    static constexpr float M_PRE_PASS_TIME = 0.02f, M_PRE_MESH_TIME = 0.05f;
    static constexpr float M_PRE_BATCHRENDERADD = 0.0013f;
    static constexpr float M_A = 0.002f, M_B = 0.05f, M_CULLING = 0.001f;

    static constexpr float H_PRE_PASS_TIME = 0.017f, H_PRE_MESH_TIME = 0.041f;
    static constexpr float H_PRE_BATCHRENDERADD = 0.001f;
    static constexpr float H_A = 0.0016f, H_B = 0.044f, H_CULLING = 0.001f;

    static constexpr float GPU_CHECK_STANDARD_TIME_LOW = 5;
    static constexpr float GPU_CHECK_STANDARD_TIME_MID = 2;
    static constexpr float GPU_CHECK_STANDARD_TIME_HIGH = 1.5f;
    static constexpr float GPU_CHECK_RESOURCE_RATIO_LOW = 0.8f;
    static constexpr float GPU_CHECK_RESOURCE_RATIO_MID = 0.85f;
    static constexpr float GPU_CHECK_RESOURCE_RATIO_HIGH = 0.9f;
    static constexpr float GPU_RENDER_TRIANGLE_LOW = 0.00005f;
    static constexpr float GPU_RENDER_TRIANGLE_MID = 0.00003f;
    static constexpr float GPU_RENDER_TRIANGLE_HIGH = 0.000015f;

    static constexpr float MIN_CHECK_LENGTH = 10;
    static constexpr int MAX_VERTEX_COUNT = 15000, MAX_TRIANGLE_COUNT = 15000;
    // 1048576 is 1024 times 1024, and 4194304 is 2048 times 2048. As areas they leave the shape
    // open: 2048 by 512 equals the first.
    static constexpr float MAX_TEXTURE_AREA = 1048576, MAX_LIGHTMAP_AREA = 4194304;
};

}  // namespace client
