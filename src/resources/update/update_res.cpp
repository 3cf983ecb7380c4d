#include "resources/update/update_res.h"

#include "core/data_encrypt.h"
#include "core/file_helper_ex.h"
#include "core/util.h"
#include "engine/content/bundle.h"
#include "engine/object/describe.h"
#include "resources/shader_manager.h"

namespace client {

engine::Ref<engine::Bundle> UpdateRes::updateBundle;

void UpdateRes::LoadRes() {
    auto bytes = FileHelperEx::ReadAllBytesInStreamingAsset(
        format("platform/{0}/PlatformBundle.kessab", Util::GetOsType()));
    if (!bytes) return VLog::LogError("there is no PlatformBundle.kessab");
    DataEncrypt::LoadEncryptBufferFromMemory(*bytes);
    updateBundle = engine::Bundle::open(*bytes);
    if (!updateBundle) return;
    for (const char* name : {"Transparent Colored", "Text", "SdfText"}) {
        if (auto* const shader = updateBundle->load<engine::Shader>(name)) {
            ShaderManager::Instance().AddShader(shader, true);
        } else {
            VLog::LogError("Can't Find Shader<{0}> in PlatformBundle.kessab", name);
        }
    }
}

void UpdateRes::UnloadRes() {
    if (updateBundle) Util::DelayToUnload(updateBundle.get());
    updateBundle = nullptr;
}

void UpdateRes::Confirm(bool confirm) {
    if (const auto callback = confirmCallback) callback(confirm);
}

void UpdateRes::describe(engine::Describe<UpdateRes>& c) {
    c.property<&UpdateRes::confirmCallback>("confirmCallback")
        .function<&UpdateRes::Confirm>("Confirm");
}

}  // namespace client
