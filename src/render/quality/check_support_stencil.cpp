/*
 * Measures once whether the stencil holds back the second of two overlapping planes, and keeps the
 * answer for later callers. `BeginCheckStencil` starts the test, `CreateTestPlane` sets it up and
 * `evaluate` stores the result. A missing shader or an exception leaves the result empty, and
 * `GetSupportStencilTest` then answers true.
 */
#include "render/quality/check_support_stencil.h"

#include "core/log/vlog.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "render/quality/common_static_mesh.h"

namespace client {
namespace {

constexpr float stencilBaseValue = 0.05f;

bool initedSupportStencilTest = false;
std::optional<bool> supportStencilTest;  // once it is measured

const engine::Reset reset{initedSupportStencilTest, supportStencilTest};

}  // namespace

void CheckSupportStencil::BeginCheckStencil() {
    // The flag is set before the test starts, so one that throws isn't tried again.
    if (std::exchange(initedSupportStencilTest, true)) return;
    try {
        run(engine::class_of<CheckSupportStencil>(), "CheckSupportStencilObject");
    } catch (const std::exception& error) {
        VLog::LogWarningOrError(
            "GetSupportStencilTest error, set supportStencilTest to true for default. error = {0}",
            error.what());
    }
}

bool CheckSupportStencil::GetSupportStencilTest() {
    if (supportStencilTest) return *supportStencilTest;
    VLog::LogWarningOrError("CheckSupportStencil not finished yet, try call this function later");
    return true;
}

bool CheckSupportStencil::CreateTestPlane() {
    engine::Material* const material = make_material("V/Util/CheckSupportStencil");
    if (!material) {
        VLog::LogWarningOrError(
            "Can't find shader K5/Util/CheckSupportStencil, CheckSupportStencil failed, set "
            "support stencil test to true.");
        return false;
    }
    material->set("_StencilBaseValue", stencilBaseValue);
    add_plane("TestStencilPlaneA", CommonStaticMesh::sharedHeadLightMesh(), material);
    // Lies 2 below the first and shares its material, so both add the same red to the pixels they
    // cover.
    add_plane("TestStencilPlaneB", CommonStaticMesh::sharedHeadLightMesh(), material, 2);
    return true;
}

void CheckSupportStencil::evaluate() {
    const engine::Texture2D& picture = read_picture(engine::TextureFormat::kArgb32);
    float red = 0;
    for (int x = 0; x < texWidth; ++x) {
        for (int y = 0; y < texHeight; ++y) red += picture.pixel(x, y).r;
    }
    constexpr int kPixels = texWidth * texHeight;
    // The average number of planes drawn per pixel. One plane gives 64 * 0.05 = 3.2 in red, and
    // 3.2 / 0.05 / 64 = 1; two give 6.4 and so 2.
    const float planes = red / stencilBaseValue / kPixels;
    // Only a ratio near 2 speaks against the stencil. The margin takes in the rounding of
    // eight-bit colours; a black picture, with the ratio 0, still counts as support.
    supportStencilTest = !(double(planes) > 1.8 && double(planes) < 2.2);
    VLog::Log(
        "CalStencilValue totalRenderPixelValue ={0}, stencilBaseValue = {1}, "
        "totalRenderPixelCount={2}, ratio={3}, supportStencilTest={4}",
        red, stencilBaseValue, kPixels, planes, *supportStencilTest);
}

void CheckSupportStencil::describe(engine::Describe<CheckSupportStencil>& c) {
    c.base<CapabilityTest>()
        .function<&BeginCheckStencil>("BeginCheckStencil")
        .function<&GetSupportStencilTest>("GetSupportStencilTest");
}

}  // namespace client
