/*
 * Draws one plane with a half-float texture and works out two abilities from the colour of a
 * middle pixel. `CreateTestPlane` prepares the texture, `evaluate` stores both answers together in
 * `measured`, and the getters read them through `findings`. If the test never gets as far as
 * `evaluate`, both answers stay false.
 */
#include "render/quality/check_support_vert_tex_2d_lod.h"

#include "core/log/vlog.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "render/quality/common_static_mesh.h"

namespace client {
namespace {

struct Findings {
    bool supportVertTex2DLodTest = false, supportRGBAHalfTest = false;
};

bool initedSupportVertTex2DLodTest = false;
// Empty means not measured, which differs from a measured no: `findings` warns only for the first.
std::optional<Findings> measured;

const engine::Reset reset{initedSupportVertTex2DLodTest, measured};

Findings findings() {
    if (measured) return *measured;
    VLog::LogWarningOrError(
        "CheckSupportVertTex2DLod not finished yet, try call this function later");
    return {};
}

}  // namespace

void CheckSupportVertTex2DLod::BeginCheckTex2DLod() {
    // Set before the test runs, so an exception doesn't lead to a second try.
    if (std::exchange(initedSupportVertTex2DLodTest, true)) return;
    try {
        run(engine::class_of<CheckSupportVertTex2DLod>(), "CheckSupportVertTex2DLodObject");
    } catch (const std::exception& error) {
        VLog::LogWarningOrError("CheckSupportVertTex2DLod failed: {0}", error.what());
    }
}

bool CheckSupportVertTex2DLod::GetSupportVertTex2DLodTest() {
    return findings().supportVertTex2DLodTest;
}

bool CheckSupportVertTex2DLod::GetSupportRGBAHalfTest() { return findings().supportRGBAHalfTest; }

bool CheckSupportVertTex2DLod::CreateTestPlane() {
    constexpr std::string_view kShader = "V/Util/CheckSupportVertTex2DLod";
    engine::Material* const material = make_material(kShader);
    if (!material) {
        VLog::LogWarningOrError("Can't find shader {0}, CheckSupportVertTex2DLod failed.", kShader);
        return false;
    }
    auto* const texture =
        own(engine::make<engine::Texture2D>(texWidth, texHeight, engine::TextureFormat::kRgbaHalf));
    for (int x = 0; x < texWidth; ++x) {
        // A half float holds 257 exactly, while a format limited to the range 0 to 1 would cut it
        // to 1. That difference is what the shader can tell by.
        for (int y = 0; y < texHeight; ++y) texture->set_pixel(x, y, {257, 0, 0, 1});
    }
    texture->apply();
    material->set_main_texture(texture);
    // This mesh is made for the test alone, so `own` may destroy it; the shared one must not go
    // there.
    add_plane("TestPlaneA", own(CommonStaticMesh::CreateMesh("HeadLightMesh", 24, 24)), material);
    return true;
}

void CheckSupportVertTex2DLod::evaluate() {
    const engine::Color middle =
        read_picture(engine::TextureFormat::kRgbaHalf).pixel(texWidth / 2, texHeight / 2);
    // Both comparisons are exact, so a channel that is merely close to 1 counts as no answer.
    const bool both = middle.r == 1, reading_alone = !both && middle.b == 1;
    // Where nothing could be read, nothing speaks against half floats.
    measured = {both || reading_alone, !reading_alone};
    VLog::Log("finish check Vertex shader support : {0}", measured->supportVertTex2DLodTest);
}

void CheckSupportVertTex2DLod::describe(engine::Describe<CheckSupportVertTex2DLod>& c) {
    c.base<CapabilityTest>();
}

}  // namespace client
