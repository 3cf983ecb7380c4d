/*
 * Opens bundles at once by path and puts off their unloading by some frames. The texture methods
 * take one asset and pass the bundle to DelayToUnload, which runs UnloadBundleAsync as a routine;
 * LoadBundleFile leaves the unloading to its caller.
 */
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/textures/texture.h"
#include "engine/scene/routine.h"
#include "resources/loading/open_bundle.h"
#include "resources/pictures/webp_convert.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

engine::Routine UnloadBundleAsync(engine::Ref<engine::Bundle> bundle) {
    const std::uint32_t start = engine::Time::frame();
    // Unsigned subtraction keeps the count right when the frame counter wraps: from 4294967290 to
    // 4 makes 10 frames.
    const auto waited = [start] { return static_cast<int>(engine::Time::frame() - start); };
    while (waited() < CommonConst::BundleDelayUnLoadFrame + Util::DelayUnloadFrameConnt) {
        co_await engine::next_frame();
    }
    // The bundle may have gone during the wait, hence the test. With false, assets taken from it
    // stay.
    if (bundle) bundle->unload(false);
}

}  // namespace

engine::Bundle* Util::LoadBundleFile(std::string_view path) {
    ResLoadInfo where = ResService::Instance().GetResLoadInfo(path);
    return open_bundle(where);
}

engine::Texture* Util::GetPlatformBundleTexture(std::string_view path, std::string_view key) {
    engine::Bundle* const bundle = open_bundle(std::string(path));
    auto* const texture = bundle ? bundle->load<engine::Texture>(key) : nullptr;
    if (!texture) VLog::Log("Load Texture From Bundle [{0}] get null", GetReadablePath(path));
    if (bundle) DelayToUnload(bundle);
    return texture;
}

engine::Texture* Util::LoadTextureFromBundle(const std::string& path, std::string_view name) {
    engine::Bundle* const bundle = open_bundle_at(path);
    if (!bundle) return nullptr;
    DelayToUnload(bundle);
    // The bundle holds the picture as encoded bytes in a text asset; without that asset nothing is
    // converted.
    const auto* picture = bundle->load<engine::TextAsset>(name);
    return picture ? WebPConvert::ConvertTextureImmediately(
                         picture->bytes(), TextureCategory::OtherTexture, true, false)
                   : nullptr;
}

void Util::DelayToUnload(engine::Bundle* bundle) {
    zClientProxy::StartRoutineFunc(UnloadBundleAsync(bundle));
}

}  // namespace client
