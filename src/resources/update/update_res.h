// `UpdateRes`: what the scripts of the loading screen get from the client, before the game's own
// scripts and most classes are there. Vectors aren't either, so places come and go as numbers:
//
//     local x, y, z = UpdateRes.GetTransformLocalPos(bar)
//     UpdateRes.SetTransformLocalScale(bar, 0.5, 1, 1)
//     local width, height = UpdateRes.ScreenSize()
//
// Everything that the screen shows is in a bundle of its own, which is open for as long as the
// screen is. Main thread.
#pragma once

#include <functional>
#include <string_view>

#include "engine/object/ref.h"

namespace engine {
class Bundle;
class SceneObject;
class Texture;
template <typename T>
class Describe;
}  // namespace engine

namespace client {

class UITexture;
class UIWidget;

class UpdateRes {
public:
    // Opens the bundle, and registers its shaders for the time until the game's own are there.
    static void LoadRes();
    static void UnloadRes();

    // Out of that bundle; null, with a logged error, when it is closed or has none of that name.
    static engine::SceneObject* LoadSceneObject(std::string_view objName);  // a copy
    static engine::Texture* LoadTexture(std::string_view texName);
    // The texture that is named as its bundle, "platform/<name>.kessab". An update can bring it.
    static engine::Texture* ReadBundleTexture(std::string_view bundleName);
    // A clip of that bundle; in `media/sound/update_res_music.cpp`.
    static void PlayBGMusic(std::string_view bg, bool loop, float vol);

    // Both lead the player to the store: at once, or through a dialog of the host.
    static void ForceUpdate();
    static void popUpdateAlertView(std::string_view title, std::string_view message,
                                   std::string_view confirm, std::string_view cancel);

    // Who hears whether the player wants to download over mobile data. It stays until another one
    // is asked for, and hears every answer.
    static inline std::function<void(bool)> confirmCallback;
    static void Confirm(bool confirm);

    // ---- With the toolkit, in `ui/toolkit/bridge/update_res_widgets.cpp` ----

    static engine::SceneObject* root();                            // of the first UI root
    static void SetColor(UIWidget& w, float r, float g, float b);  // opaque
    static void SetTextureBorder(UITexture& texture, float x, float y, float z, float w);
    static void AddWidgetCollider(engine::SceneObject* go);
    // For whoever works on the screen: takes it through all that it can show, with captions. In
    // between it waits for an answer to the question about mobile data.
    static void TestLoadingPanel();

    static void describe(engine::Describe<UpdateRes>& c);

private:
    static void describe_widgets(engine::Describe<UpdateRes>& c);
    static void print_lua_stack();

    static engine::Ref<engine::Bundle> updateBundle;
    static bool has_bundle();
};

}  // namespace client
