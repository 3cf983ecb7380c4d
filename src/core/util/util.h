// `Util`: the helpers that scripts and every subsystem share. Each theme is implemented in the
// lowest folder that it can be, so this header names other folders' classes but never includes
// them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <unordered_map>
#include <vector>

#include "core/settings/common_proxy.h"
#include "engine/math.h"
#include "engine/reset.h"

namespace engine {
class Bundle;
class ClassInfo;
class Component;
class LuaFunction;
class SceneObject;
class Texture;
class Transform;
template <typename T>
class Describe;
}  // namespace engine

namespace client {

class Util {
public:
    // ---- Where files lie (core/util/util_paths.cpp) ----
    //
    // A resource has one relative path everywhere, such as "assetbundle/android/ui/main.kessab".
    // Its newest copy is in the writable folder, or else in the installed package, which can't be
    // written. A root and a normalised path are joined as they are, since that path begins with
    // "/".
    //
    // `Initpath` asks the host for the roots; before it they are empty. Main thread, except for
    // `GetWritablePath` and `NormalizePath`.

    static inline std::string m_persistent_data_path;       // the writable root
    static inline std::string m_streaming_assets_path;      // the package's root
    static inline std::string m_android_loadfromfile_path;  // the same, as bundles are opened from
    static inline std::string m_temporary_cache_path;
    static inline std::string m_lua_script_path;
    static inline std::string m_Platform;  // for `GetPlatForm`, in place of the device's
    // The device's: the one in the paths of scripts, bundles, lists and databases.
    static constexpr const char* kPlatform = "android";

    static const std::string& m_data_path() { return CommonProxy::m_data_path; }
    static void set_m_data_path(std::string_view path) { CommonProxy::m_data_path = path; }
    static bool debugUILog() { return CommonProxy::debugUILog; }
    static void set_debugUILog(bool on) { CommonProxy::debugUILog = on; }

    static void Initpath();

    static std::string NormalizePath(std::string_view path) {
        return CommonProxy::NormalizePath(path);
    }
    static std::string StripFirstSplash(std::string_view path) {
        return CommonProxy::StripFirstSplash(path);
    }

    static std::string GetWritablePath(std::string_view url);
    static std::string GetReadOnlyPath(std::string_view url);
    static std::string GetReadOnlyPathForLoadFromFile(std::string_view url);
    static std::string GetReadOnlyConfuseJsonPath(std::string_view url);
    static std::string GetCachePath(std::string_view url);

    // The writable copy if there is one, otherwise the packaged one.
    static std::string GetReadablePath(std::string_view url);
    static std::string GetReadablePathForLoadFromFile(std::string_view url);

    // The same places as addresses for the engine's web requests.
    static std::string GetDownWritablePath(std::string_view url);
    static std::string GetDownReadOnlyPath(std::string_view url);
    static std::string GetDownStreamPath(std::string_view url);

    // The address to download a resource from. The current remote version goes into it; `version`
    // doesn't.
    static std::string GetHTTPDownloadPath(std::string_view url, int version, bool useBakUrl);

    static std::string GetAssetPath(std::string_view resName);
    // Flattens a bundle path: folders below the first one are joined by "@". Maps keep theirs.
    static std::string GetBranchPath(std::string_view path);
    static std::string RecoverBranchPath(std::string_view path);

    static std::string GetPlatForm();
    static std::string GetOsType() { return GetPlatForm(); }

    // Throws when the folder isn't set.
    static const std::string& GetLuaScriptPath();

    // A remapped package stores its files under other paths and holds a map to them, which is
    // looked for on first use. Scripts have it looked for again by resetting `isCheckConfuse` and
    // the map.
    static inline std::optional<std::unordered_map<std::string, std::string>> resConfuseDirMap;
    static inline bool isConfuse = false;       // this is a remapped package
    static inline bool isCheckConfuse = false;  // it was looked for

    struct StoredPath {
        std::string path;
        bool isNewPath;
    };
    static StoredPath HandlePath(std::string_view originalPath);

    // ---- Single bundles (resources/loading/util_bundles.cpp) ----
    //
    // Null when there is no such bundle or texture.

    // The newest copy of a bundle, which the caller unloads.
    static engine::Bundle* LoadBundleFile(std::string_view path);
    static engine::Texture* GetPlatformBundleTexture(std::string_view path, std::string_view key);
    // From the bundle file at that very place, where the texture is a WebP picture.
    static engine::Texture* LoadTextureFromBundle(const std::string& path, std::string_view name);

    // Unloads a bundle some frames later, `DelayUnloadFrameConnt` after those that nobody holds.
    static void DelayToUnload(engine::Bundle* bundle);
    static inline int DelayUnloadFrameConnt = 5;

    // ---- Sprites (ui/toolkit/sprites/util_sprites.cpp) ----

    // The `UISprite` of that child; the second gives the child one if it has none.
    static engine::Component* GetChildUISprite(engine::SceneObject* go, std::string_view name);
    static engine::Component* AddSlicedSpriteComponent(engine::SceneObject* go,
                                                       std::string_view name);

    // ---- The UI's input (ui/toolkit/input/util_input.cpp) ----

    static engine::Component* GetChildUIButton(engine::SceneObject* go, std::string_view name);
    static void SetUICameraDebug(bool on);  // of the first root's camera
    static std::tuple<float, float, float> GetLastWorldPosition();
    static std::tuple<float, float> GetLastTouchPosition();

    // ---- Videos (media/video_helper.cpp, whose header says more) ----

    static void LoadVideo(std::string_view video, engine::SceneObject* parent,
                          const engine::LuaFunction& cb,
                          const std::optional<engine::LuaFunction>& errcb);

    // ---- Objects in the scene (core/util/util_scene.cpp) ----

    // The object of that name among `go` and everything below, inactive ones too.
    static engine::SceneObject* GetChild(engine::SceneObject* go, std::string_view name,
                                         bool includeSelf = false);
    // One component for each pair of a child's name and a class's name; empty when one is missing.
    static std::vector<engine::Component*> GetControl(engine::SceneObject* obj,
                                                      const std::vector<std::string>& args);
    // These two: ui/toolkit/text/text_for_lower_folders.cpp. The width is in the default font.
    static engine::Component* GetChildUILabel(engine::SceneObject* go, std::string_view name);
    static float GetStringWidth(std::string_view str, int size, bool isBold, bool isItalic);
    static void SetObjectAndChildrenLayer(engine::SceneObject* gObj, int layer);
    // The ground above or below `pos`, on the layer "Terrain"; `pos` itself where there is none.
    static engine::Vector3 GetTerrainPos(engine::Vector3 pos);

    // Scripts that count every table take placements as plain numbers.
    using Three = std::tuple<float, float, float>;
    using Four = std::tuple<float, float, float, float>;
    static Three GetTransformPos(const engine::Transform& trans);
    static Three GetTransformLocalPos(const engine::Transform& trans);
    static Four GetTransformRotation(const engine::Transform& trans);
    static Three GetTransformEulerAngles(const engine::Transform& trans);
    static Three GetTransformForward(const engine::Transform& trans);
    static void SetTransformPos(engine::Transform& trans, float x, float y, float z);
    static void SetTransformLocalPos(engine::Transform& trans, float x, float y, float z);
    static void SetTransformRotation(engine::Transform& trans, float x, float y, float z, float w);
    // 1 and the point that a ray meets, or 0 and zeros.
    static std::tuple<int, float, float, float> PhysicRaycast(float x1, float y1, float z1,
                                                              float x2, float y2, float z2,
                                                              float distance, std::uint32_t layer);

    // ---- Screen and device (core/util/util_scene.cpp, platform/util_device.cpp) ----
    // This one: ui/framework/scrollview/ui_scroll_view_system.cpp.
    static void SetScreenResolution(int width, int height);
    static void SetOrientationAutoRight(bool may_turn);
    static int GetOrientationType();  // portrait 1, upside down 2, landscape left 3, right 4
    static bool IsSupport3DTouch();
    static float GetMemoryVail();  // free memory in MB
    static std::string GetLocalIp();

    // ---- What this client can do (core/util/feature_names.cpp) ----
    static bool IsFunExist(std::string_view funName);
    // Whether scripts see a member of that name in a class.
    static bool IsMemExist(const engine::ClassInfo* t, std::string_view m);

    // ---- Scripts (script/util_scripts.cpp) ----

    // Where the scripts stand: as text, and as the names of the functions, "outer()->inner()".
    static std::string StackTrace();
    static std::string GetStackTraceModelName();

    // The place of a script inside the packages; empty when none has it.
    static std::string LuaPath(const std::string& name);
    // Lets scripts be required from the writable folder too.
    static void AddSearchPath();
    static bool IsFunctionExist(std::string_view funName);
    static void DoLuaString(std::string_view s);
    static void ReloadLua();
    static void ClearLuaPak();
    // What scripts hold of the engine, and how much of it has ended.
    static int GetLuaObjectCount();
    static int GetLuaNullObjectCount();
    static void PrintLuaObject();

    // ---- Keys (core/util/util_paths.cpp) ----

    // Derives the text key from the package's name.
    static void InitEncryptKey();

    static void describe(engine::Describe<Util>& c);  // core/classes.cpp

private:
    static const engine::Reset reset_;
};

}  // namespace client
