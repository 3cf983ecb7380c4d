#include "core/classes.h"

#include "core/log/vlog.h"
#include "core/math/bezier.h"
#include "core/math/curve_data.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/content/bundle.h"
#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "native/seed.h"

namespace client {

void add_core_classes() { engine::Classes::add<Bezier, CommonConst, CurveData, Util, VLog>(); }

namespace {

int do_nothing(lua_State*) { return 0; }

// Util.Iflog(flag, content, ...)
int log_if(lua_State* L) {
    if (!lua_toboolean(L, 1)) return 0;
    lua_remove(L, 1);
    return VLog::LogForScripts(L);
}

}  // namespace

void Util::describe(engine::Describe<Util>& c) {
    c.property<&m_data_path, &set_m_data_path>("m_data_path")
        .property<&debugUILog, &set_debugUILog>("debugUILog")
        .property<&m_persistent_data_path>("m_persistent_data_path")
        .property<&m_streaming_assets_path>("m_streaming_assets_path")
        .property<&m_android_loadfromfile_path>("m_android_loadfromfile_path")
        .property<&m_temporary_cache_path>("m_temporary_cache_path")
        .property<&m_lua_script_path>("m_lua_script_path")
        .property<&m_Platform>("m_Platform")
        .property<&resConfuseDirMap>("resConfuseDirMap")
        .property<&isConfuse>("isConfuse")
        .property<&isCheckConfuse>("isCheckConfuse")
        .function<&LoadVideo>("LoadVideo")
        .function<&NormalizePath>("NormalizePath")
        .function<&StripFirstSplash>("StripFirstSplash")
        .function<&GetWritablePath>("GetWritablePath")
        .function<&GetReadOnlyPath>("GetReadOnlyPath")
        .function<&GetReadOnlyPathForLoadFromFile>("GetReadOnlyPathForLoadFromFile")
        .function<&GetReadOnlyConfuseJsonPath>("GetReadOnlyConfuseJsonPath")
        .function<&GetCachePath>("GetCachePath")
        .function<&GetReadablePath>("GetReadablePath")
        .function<&GetReadablePathForLoadFromFile>("GetReadablePathForLoadFromFile")
        .function<&GetDownWritablePath>("GetDownWritablePath")
        .function<&GetDownReadOnlyPath>("GetDownReadOnlyPath")
        .function<&GetDownStreamPath>("GetDownStreamPath")
        .function<&GetHTTPDownloadPath>("GetHTTPDownloadPath")
        .function<&GetAssetPath>("GetAssetPath")
        .function<&GetBranchPath>("GetBranchPath")
        .function<&RecoverBranchPath>("RecoverBranchPath")
        .function<&GetPlatForm>("GetPlatForm")
        .function<&GetOsType>("GetOsType")
        .function<&LuaPath>("LuaPath")
        .function<&IsFunctionExist>("IsFunctionExist")
        .function<&DoLuaString>("DoLuaString")
        .function<&ReloadLua>("ReloadLua")
        .function<&ClearLuaPak>("ClearLuaPak")
        .function<&GetLuaObjectCount>("GetLuaObjectCount")
        .function<&GetLuaNullObjectCount>("GetLuaNullObjectCount")
        .function<&PrintLuaObject>("PrintLuaObject")
        .function<&StackTrace>("StackTrace")
        .function<&GetStackTraceModelName>("GetStackTraceModelName")
        .function<&GetChild>("GetChild")
        .function<&GetChildUILabel>("GetChildUILabel")
        .function<&GetStringWidth>("GetStringWidth")
        .function<&GetControl>("GetControl")
        .function<&GetChildUISprite>("GetChildUISprite")
        .function<&AddSlicedSpriteComponent>("AddSlicedSpriteComponent")
        .function<&SetObjectAndChildrenLayer>("SetObjectAndChildrenLayer")
        .function<&GetChildUIButton>("GetChildUIButton")
        .function<&SetUICameraDebug>("SetUICameraDebug")
        .function<&GetLastWorldPosition>("GetLastWorldPosition")
        .function<&GetLastTouchPosition>("GetLastTouchPosition")
        .function<&GetTerrainPos>("GetTerrainPos")
        .function<&GetTransformPos>("GetTransformPos")
        .function<&GetTransformLocalPos>("GetTransformLocalPos")
        .function<&GetTransformRotation>("GetTransformRotation")
        .function<&GetTransformEulerAngles>("GetTransformEulerAngles")
        .function<&GetTransformForward>("GetTransformForward")
        .function<&SetTransformPos>("SetTransformPos")
        .function<&SetTransformLocalPos>("SetTransformLocalPos")
        .function<&SetTransformRotation>("SetTransformRotation")
        .function<&PhysicRaycast>("PhysicRaycast")
        .function<&SetScreenResolution>("SetScreenResolution")
        .function<&SetOrientationAutoRight>("SetOrientationAutoRight")
        .function<&GetOrientationType>("GetOrientationType")
        .function<&IsSupport3DTouch>("IsSupport3DTouch")
        .function<&CommonProxy::GetDeviceScreenSize>("GetDeviceScreenSize")
        .function<&GetMemoryVail>("GetMemoryVail")
        .function<&GetLocalIp>("GetLocalIp")
        .function<&IsFunExist>("IsFunExist")
        .function<&IsMemExist>("IsMemExist")
        .function<[](const engine::LuaValue&) { return true; }>("ObjectIsExisted")
        .function<&zClientProxy::DoGCCollect>("DoGCCollect")
        .function<[](int level) { CommonProxy::PlayerLevel = level; }>("SetPlayerLevel")
        .property<&CommonProxy::IsFullPackage>("IsFullPackage")
        .function<&CommonProxy::Md5file>("md5file")
        .function<[](const Bytes& buffer) { return CommonProxy::MD5Buffer(buffer); }>("MD5Buffer")
        .function<&log_if>("Iflog")
        .function<&native::GetEnctyptSeed>("getEnctyptSeed")
        .function<&LoadBundleFile>("LoadBundleFile")
        .function<&GetPlatformBundleTexture>("GetPlatformBundleTexture")
        .function<&LoadTextureFromBundle>("LoadTextureFromBundle")
        .property<&DelayUnloadFrameConnt>("DelayUnloadFrameConnt");
    // Scripts made for other platforms call these.
    for (const char* name : {"Upgrade", "ClearUrlCache", "PauseEditor", "SetGameScreenSize"}) {
        c.function<&do_nothing>(name);
    }
}

}  // namespace client
