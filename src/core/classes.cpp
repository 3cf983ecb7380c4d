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
        .function<&LoadVideo>(
            "LoadVideo",
            "video, parent, cb(picture: UITexture, player: Video.VideoPlayer), errcb()")
        .function<&NormalizePath>("NormalizePath", "path")
        .function<&StripFirstSplash>("StripFirstSplash", "path")
        .function<&GetWritablePath>("GetWritablePath", "url")
        .function<&GetReadOnlyPath>("GetReadOnlyPath", "url")
        .function<&GetReadOnlyPathForLoadFromFile>("GetReadOnlyPathForLoadFromFile", "url")
        .function<&GetReadOnlyConfuseJsonPath>("GetReadOnlyConfuseJsonPath", "url")
        .function<&GetCachePath>("GetCachePath", "url")
        .function<&GetReadablePath>("GetReadablePath", "url")
        .function<&GetReadablePathForLoadFromFile>("GetReadablePathForLoadFromFile", "url")
        .function<&GetDownWritablePath>("GetDownWritablePath", "url")
        .function<&GetDownReadOnlyPath>("GetDownReadOnlyPath", "url")
        .function<&GetDownStreamPath>("GetDownStreamPath", "url")
        .function<&GetHTTPDownloadPath>("GetHTTPDownloadPath", "url, version, useBakUrl")
        .function<&GetAssetPath>("GetAssetPath", "resName")
        .function<&GetBranchPath>("GetBranchPath", "path")
        .function<&RecoverBranchPath>("RecoverBranchPath", "path")
        .function<&GetPlatForm>("GetPlatForm")
        .function<&GetOsType>("GetOsType")
        .function<&LuaPath>("LuaPath", "name")
        .function<&IsFunctionExist>("IsFunctionExist", "funName")
        .function<&DoLuaString>("DoLuaString", "code")
        .function<&ReloadLua>("ReloadLua")
        .function<&ClearLuaPak>("ClearLuaPak")
        .function<&GetLuaObjectCount>("GetLuaObjectCount")
        .function<&GetLuaNullObjectCount>("GetLuaNullObjectCount")
        .function<&PrintLuaObject>("PrintLuaObject")
        .function<&StackTrace>("StackTrace")
        .function<&GetStackTraceModelName>("GetStackTraceModelName")
        .function<&GetChild>("GetChild", "go, name, includeSelf")
        .function<&GetChildUILabel>("GetChildUILabel", "go, name")
        .function<&GetStringWidth>("GetStringWidth", "str, size, isBold, isItalic")
        .function<&GetControl>("GetControl", "obj, args")
        .function<&GetChildUISprite>("GetChildUISprite", "go, name")
        .function<&AddSlicedSpriteComponent>("AddSlicedSpriteComponent", "go, name")
        .function<&SetObjectAndChildrenLayer>("SetObjectAndChildrenLayer", "gObj, layer")
        .function<&GetChildUIButton>("GetChildUIButton", "go, name")
        .function<&SetUICameraDebug>("SetUICameraDebug", "on")
        .function<&GetLastWorldPosition>("GetLastWorldPosition")
        .function<&GetLastTouchPosition>("GetLastTouchPosition")
        .function<&GetTerrainPos>("GetTerrainPos", "pos")
        .function<&GetTransformPos>("GetTransformPos", "trans")
        .function<&GetTransformLocalPos>("GetTransformLocalPos", "trans")
        .function<&GetTransformRotation>("GetTransformRotation", "trans")
        .function<&GetTransformEulerAngles>("GetTransformEulerAngles", "trans")
        .function<&GetTransformForward>("GetTransformForward", "trans")
        .function<&SetTransformPos>("SetTransformPos", "trans, x, y, z")
        .function<&SetTransformLocalPos>("SetTransformLocalPos", "trans, x, y, z")
        .function<&SetTransformRotation>("SetTransformRotation", "trans, x, y, z, w")
        .function<&PhysicRaycast>("PhysicRaycast", "x1, y1, z1, x2, y2, z2, distance, layer")
        .function<&SetScreenResolution>("SetScreenResolution", "width, height")
        .function<&SetOrientationAutoRight>("SetOrientationAutoRight", "mayTurn")
        .function<&GetOrientationType>("GetOrientationType")
        .function<&IsSupport3DTouch>("IsSupport3DTouch")
        .function<&CommonProxy::GetDeviceScreenSize>("GetDeviceScreenSize")
        .function<&GetMemoryVail>("GetMemoryVail")
        .function<&GetLocalIp>("GetLocalIp")
        .function<&IsFunExist>("IsFunExist", "funName")
        .function<&IsMemExist>("IsMemExist", "type, member")
        .function<[](const engine::LuaValue&) { return true; }>("ObjectIsExisted", "object")
        .function<&zClientProxy::DoGCCollect>("DoGCCollect")
        .function<[](int level) { CommonProxy::PlayerLevel = level; }>("SetPlayerLevel", "level")
        .property<&CommonProxy::IsFullPackage>("IsFullPackage")
        .function<&CommonProxy::Md5file>("md5file", "path")
        .function<[](const Bytes& buffer) { return CommonProxy::MD5Buffer(buffer); }>("MD5Buffer",
                                                                                      "buffer")
        .function<&log_if>("Iflog")
        .function<&native::GetEnctyptSeed>("getEnctyptSeed")
        .function<&LoadBundleFile>("LoadBundleFile", "path")
        .function<&GetPlatformBundleTexture>("GetPlatformBundleTexture", "path, key")
        .function<&LoadTextureFromBundle>("LoadTextureFromBundle", "path, name")
        .property<&DelayUnloadFrameConnt>("DelayUnloadFrameConnt");
    // Scripts made for other platforms call these.
    for (const char* name : {"Upgrade", "ClearUrlCache", "PauseEditor", "SetGameScreenSize"}) {
        c.function<&do_nothing>(name);
    }
}

}  // namespace client
