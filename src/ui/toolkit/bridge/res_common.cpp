/*
 * Creates the table of hooks on first use and fills it with defaults that work without the game's
 * services. Shaders and atlases are asked of `UILoader`, bundles are opened from the packaged
 * folder, and the pools hand out nothing. Services replace single hooks later by assigning to the
 * instance.
 */
#include "ui/toolkit/bridge/res_common.h"

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "engine/application/application.h"
#include "engine/content/bundle.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"
#include "ui/toolkit/bridge/ui_loader.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

std::unique_ptr<ResCommon> mInstance;
const engine::Reset reset{mInstance, ResCommon::m_Platform};

std::string packaged(std::string_view path) {
    return engine::Application::folders.packaged + "/" + std::string(path);
}

// The file is tested first, so a missing bundle gives an error in the log and null.
engine::Bundle* open_packaged(std::string_view path) {
    if (file_exists(packaged(path)))
        return engine::Bundle::open(std::filesystem::path(packaged(path)));
    VLog::LogError("[keypath] getbundleInStreamingAsset: file not exist, path = {0}", path);
    return nullptr;
}

}  // namespace

ResCommon& ResCommon::instance() {
    if (!mInstance) {
        // The instance must be stored before the defaults are bound: `BindResDelegate` calls
        // `instance()` itself and would otherwise recurse without end. Where the scene has a
        // "UI_Resource" object, the hooks stay empty.
        mInstance = std::make_unique<ResCommon>();
        if (!engine::Scene::find("UI_Resource")) BindResDelegate();
    }
    return *mInstance;
}

void ResCommon::BindResDelegate() {
    ResCommon& hooks = instance();
    hooks.findShader = [](Text name) { return UILoader::instance().FindShader(name); };
    hooks.getAtlas = [](SceneObject*, Text name, const voidDelegate&, bool) {
        return UILoader::instance().GetAtlas(name);
    };
    // Nothing is loaded here, so the callback runs at once and whoever waits for the atlases can
    // go on.
    hooks.getAtlases = [](const std::vector<std::string>&, const voidDelegate& fun) {
        if (fun) fun();
    };
    hooks.getsprite = [](Text symbol, UIAtlas*& atlas, std::vector<std::string>& sprites, UISprite*,
                         const voidDelegate& fun) {
        UILoader::instance().GetSprite(symbol, atlas, sprites, fun);
    };
    hooks.getIcon = [](UITexture*, Text, Text, const voidDelegate&, bool) {};
    // No list is kept for the frame: the sprite or texture fetches its picture during the call.
    hooks.pushSpriteIntoCreateContentList = std::mem_fn(&UISprite::InitAtlas);
    hooks.pushTextureIntoCreateContentList = std::mem_fn(&UITexture::GetTexture);
    hooks.pushLabelIntoCreateContentList = [](UILabel*) {};
    hooks.getSpriteFromPool = [] { return nullptr; };
    hooks.getButtonFromPool = [] { return nullptr; };
    hooks.getLabelFromPool = [] { return nullptr; };
    hooks.getUITexturePool = [] { return nullptr; };
    hooks.getbundleInStreamingAsset = open_packaged;
    hooks.getFilePathWithVersion = packaged;
    hooks.delayToUnload = [](engine::Bundle* bundle) {
        if (bundle) bundle->unload(false);
    };
}

// An empty hook gives null here; calling an empty `std::function` would throw.
Shader* ResCommon::FindShader(Text name) {
    const auto& hook = instance().findShader;
    return hook ? hook(name) : nullptr;
}

}  // namespace client
