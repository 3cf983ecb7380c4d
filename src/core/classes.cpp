#include "core/classes.h"

#include "core/common_const.h"
#include "core/util.h"
#include "core/vlog.h"
#include "engine/object/describe.h"

namespace client {

void add_core_classes() { engine::Classes::add<CommonConst, Util, VLog>(); }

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
        .function<&PrintLuaObject>("PrintLuaObject");
}

}  // namespace client
