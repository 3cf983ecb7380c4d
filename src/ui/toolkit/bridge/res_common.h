// `ResCommon`: the hooks through which the toolkit and other low layers reach the game's services.
//
//     ResCommon::instance().getIcon = ...;                                  // at start-up
//     if (const auto& hook = ResCommon::instance().getIcon) hook(...);      // unset: skipped
//
// The last assignment holds. Until the services have installed theirs, the offline defaults serve:
// shaders by the engine's names, bundles from the packaged folder, and no atlas or icon.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "ui/toolkit/ui_types.h"

namespace engine {
class Bundle;
class Camera;
class Renderer;
class RenderTexture;
class Texture2D;
enum class TextureFormat;
}  // namespace engine

namespace client {

class GrassGPUManager;
class UIAtlas;
class UIButton;
class UILabel;
class UISprite;
class UITexture;

class ResCommon {
public:
    template <typename Signature>
    using Hook = std::function<Signature>;
    using Text = std::string_view;

    static ResCommon& instance();
    static void BindResDelegate();  // installs the offline defaults

    // The platform's folder in the paths of bundles.
    static std::string GetOsType() { return m_Platform.empty() ? "android" : m_Platform; }
    static inline std::string m_Platform;

    // Through `findShader`; none when it knows none of that name.
    static Shader* FindShader(Text name);
    Hook<Shader*(Text shaderName)> findShader;

    // An atlas that is loaded comes at once, and counts as held by the object. Otherwise none
    // comes, and `fun`, which may be empty, is called when the loading has ended.
    Hook<UIAtlas*(SceneObject* sprite, Text name, voidDelegate fun, bool frameEffect)> getAtlas;
    Hook<void(const std::vector<std::string>& atlasList, voidDelegate fun)> getAtlases;
    Hook<void(Text symbol, UIAtlas*& atlas, std::vector<std::string>& sprites, UISprite* sprite,
              voidDelegate fun)>
        getsprite;
    // Puts the sprite on the waiting list of an atlas that isn't loaded; true when it already was.
    Hook<bool(UISprite*)> checkDecodingAtlas, cancelDecodingAtlas;

    // Gives the widget its picture if that is there; otherwise calls `fun` once it can be asked.
    Hook<void(UITexture*, Text textureName, Text path, voidDelegate fun, bool lossless)> getIcon,
        getDynamic;

    // For the request of this frame's pass.
    Hook<void(UISprite*)> pushSpriteIntoCreateContentList;
    Hook<void(UITexture*)> pushTextureIntoCreateContentList;
    Hook<void(UILabel*)> pushLabelIntoCreateContentList;
    Hook<void(int groupIndex)> checkWindowOpen;  // one widget of that group has its picture

    // None: make a new one.
    Hook<UISprite*()> getSpriteFromPool;
    Hook<UIButton*()> getButtonFromPool;
    Hook<UILabel*()> getLabelFromPool;
    Hook<UITexture*()> getUITexturePool;

    Hook<engine::Bundle*(Text path)> getbundleInStreamingAsset;
    Hook<void(engine::Bundle*)> delayToUnload;  // what was taken from it stays
    Hook<std::string(Text path)> getFilePathWithVersion;

    Hook<Texture*(Text resName)> loadTexture, loadTextureFromBundle;
    Hook<Texture*(Text resName, int width, int height, engine::TextureFormat)> loadTextureFromBytes;
    Hook<engine::Texture2D*(std::span<const std::uint8_t> bytes, int textureCategory,
                            bool useRGB565, bool nolongerReadable)>
        convertWebpTexture;

    // Loads a map's grass, and gives it to the manager's `InitData`.
    Hook<void(Text sceneName, GrassGPUManager*)> loadGrassRes;

    Hook<std::string(Text key, Text data, Text lua_callback)> callPlatformFunc;
    Hook<bool()> supportImageEffects;
    // True when the post-processing stack will draw it in this frame, over its finished picture.
    Hook<bool(engine::Renderer*)> addSceneHudRender;

    // The characters' plane shadows: whether they are on; drawing them into a texture at once,
    // which switches their camera off; and that camera.
    Hook<bool()> getOpenPlaneShadow;
    Hook<void(engine::RenderTexture*)> handlePlaneShadowCamForPostEffect;
    Hook<engine::Camera*()> getPlaneShadowCamera;

    float UIWebpScale = 1;  // at which the UI's pictures are decoded
    bool OpenScrollViewTextureAntiAliasing = false;
};

}  // namespace client
