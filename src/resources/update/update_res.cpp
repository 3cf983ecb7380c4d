/*
 * Gives the loading screen's scripts their objects, textures, shaders and transforms. `LoadRes`
 * reads one bundle from the installed package and keeps it in `updateBundle`; the loaders take
 * things out of it by name until `UnloadRes` lets it go. `ReadBundleTexture` doesn't need that
 * bundle, as it opens another for a single texture. `describe` binds all this to the names that
 * the scripts call.
 */
#include "resources/update/update_res.h"

#include "core/data/data_encrypt.h"
#include "core/files/file_helper_ex.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/application/device.h"
#include "engine/content/bundle.h"
#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "engine/scene/transform.h"
#include "platform/activity_helper.h"
#include "resources/loading/open_bundle.h"
#include "resources/loading/sync_res_loader.h"
#include "resources/shaders/shader_manager.h"

namespace client {
namespace {

using engine::Transform;

// The reference parameters reach the scripts as several results, which is why `describe` doesn't
// list them among the parameters.
void screen_size(float& x, float& y) {
    x = static_cast<float>(engine::Screen::width());
    y = static_cast<float>(engine::Screen::height());
}

// The getter is a template argument, so position and scale share this code and each instance is
// still a plain function that `describe` can bind.
template <engine::Vector3 (Transform::*Get)() const>
void get_vector(const Transform& transform, float& x, float& y, float& z) {
    const engine::Vector3 value = (transform.*Get)();
    x = value.x;
    y = value.y;
    z = value.z;
}
template <void (Transform::*Set)(engine::Vector3)>
void set_vector(Transform& transform, float x, float y, float z) {
    (transform.*Set)({x, y, z});
}

void get_rotation(const Transform& transform, float& x, float& y, float& z, float& w) {
    const engine::Quaternion value = transform.local_rotation();
    x = value.x;
    y = value.y;
    z = value.z;
    w = value.w;
}
void set_rotation(Transform& transform, float x, float y, float z, float w) {
    // The scripts pass w last, the quaternion takes it first: 0, 0, 0, 1 from a script becomes {1,
    // 0, 0, 0}, which is no rotation.
    transform.set_local_rotation({w, x, y, z});
}

}  // namespace

engine::Ref<engine::Bundle> UpdateRes::updateBundle;

void UpdateRes::LoadRes() {
    // A repeated call replaces the bundle. If reading or opening then fails, `updateBundle` stays
    // null and the loaders answer null.
    UnloadRes();
    auto bytes = FileHelperEx::ReadAllBytesInStreamingAsset(
        format("platform/{0}/PlatformBundle.kessab", Util::GetOsType()));
    if (!bytes) return VLog::LogError("there is no PlatformBundle.kessab");
    // Works on the buffer itself, so it has to come before `open`, which reads the same bytes.
    DataEncrypt::LoadEncryptBufferFromMemory(*bytes);
    updateBundle = engine::Bundle::open(*bytes);
    if (!updateBundle) return VLog::LogError("PlatformBundle.kessab is damaged");
    for (const char* name : {"Transparent Colored", "Text", "SdfText"}) {
        if (auto* const shader = updateBundle->load<engine::Shader>(name)) {
            ShaderManager::Instance().AddShader(shader, true);
        } else {
            // A missing shader doesn't end the loop; the others are still registered.
            VLog::LogError("Can't Find Shader<{0}> in PlatformBundle.kessab", name);
        }
    }
}

void UpdateRes::UnloadRes() {
    // The pointer has to be handed over before the reference is cleared. From then on the loaders
    // refuse, whenever the bundle itself goes.
    if (updateBundle) Util::DelayToUnload(updateBundle.get());
    updateBundle = nullptr;
}

bool UpdateRes::has_bundle() {
    if (!updateBundle) VLog::LogError("Bundle released !");
    return static_cast<bool>(updateBundle);
}

engine::SceneObject* UpdateRes::LoadSceneObject(std::string_view objName) {
    if (!has_bundle()) return nullptr;
    auto* const original = updateBundle->load<engine::SceneObject>(objName);
    if (!original) VLog::LogError("Can't Find Object<{0}> in PlatformBundle.kessab", objName);
    // The loaded object serves as a pattern: each call copies it, so what a script changes on one
    // copy doesn't show in the next.
    return original ? engine::copy(original) : nullptr;
}

engine::Texture* UpdateRes::LoadTexture(std::string_view texName) {
    if (!has_bundle()) return nullptr;
    auto* const texture = updateBundle->load<engine::Texture>(texName);
    if (!texture) {
        VLog::LogError("Can't Find Texture<{0}> in PlatformBundle.kessab", texName);
        // The name usually comes from a script, and its stack tells which call asked for it.
        print_lua_stack();
    }
    return texture;
}

engine::Texture* UpdateRes::ReadBundleTexture(std::string_view bundleName) {
    // The name serves twice: "logo" opens "platform/logo.kessab" and takes the texture "logo" out
    // of it.
    engine::Bundle* const bundle = open_bundle(format("platform/{0}.kessab", bundleName));
    if (!bundle) {
        VLog::LogError("Can't Load Bundle {0}", bundleName);
        return nullptr;
    }
    auto* const texture = bundle->load<engine::Texture>(bundleName);
    // Only after the texture has been loaded, and also when the bundle has none of that name; the
    // caller then gets null.
    Util::DelayToUnload(bundle);
    return texture;
}

void UpdateRes::ForceUpdate() { ActivityHelper::OpenBowser(ClientInfo::forceUpdateUrl); }

void UpdateRes::popUpdateAlertView(std::string_view title, std::string_view message,
                                   std::string_view confirm, std::string_view cancel) {
    ActivityHelper::popUpdateAlertView(title, message, confirm, cancel, ClientInfo::forceUpdateUrl);
}

void UpdateRes::Confirm(bool confirm) {
    // Calls a copy, because the callback may replace `confirmCallback` while it runs, which would
    // destroy the function being executed. With none set, the answer is dropped.
    if (const auto callback = confirmCallback) callback(confirm);
}

// The scripts find everything here under `UpdateRes`, also what belongs elsewhere, such as
// `SyncResLoader::LoadTextureFromPng` or the transform helpers above. A renamed string breaks the
// scripts that call it, while a renamed C++ function doesn't.
void UpdateRes::describe(engine::Describe<UpdateRes>& c) {
    describe_widgets(c);
    c.property<&UpdateRes::confirmCallback>("confirmCallback")
        .function<&UpdateRes::LoadRes>("LoadRes")
        .function<&UpdateRes::UnloadRes>("UnloadRes")
        .function<&UpdateRes::LoadSceneObject>("LoadSceneObject", "objName")
        .function<&UpdateRes::LoadTexture>("LoadTexture", "texName")
        .function<&UpdateRes::ReadBundleTexture>("ReadBundleTexture", "bundleName")
        .function<&UpdateRes::PlayBGMusic>("PlayBGMusic", "bg, loop, vol")
        .function<&UpdateRes::ForceUpdate>("ForceUpdate")
        .function<&UpdateRes::popUpdateAlertView>("popUpdateAlertView",
                                                  "title, message, confirm, cancel")
        .function<&SyncResLoader::LoadTextureFromPng>("LoadTextureFromPng", "resName")
        .function<&UpdateRes::Confirm>("Confirm", "confirm")
        .function<&screen_size>("ScreenSize")
        .function<&get_vector<&Transform::local_position>>("GetTransformLocalPos", "transform")
        .function<&set_vector<&Transform::set_local_position>>("SetTransformLocalPos",
                                                               "transform, x, y, z")
        .function<&get_rotation>("GetTransformLocalRotation", "transform")
        .function<&set_rotation>("SetTransformLocalRotation", "transform, x, y, z, w")
        .function<&get_vector<&Transform::local_scale>>("GetTransformLocalScale", "transform")
        .function<&set_vector<&Transform::set_local_scale>>("SetTransformLocalScale",
                                                            "transform, x, y, z");
}

}  // namespace client
