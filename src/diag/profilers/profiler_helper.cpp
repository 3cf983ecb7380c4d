#include "diag/profilers/profiler_helper.h"

#include "core/log/vlog.h"
#include "core/singleton.h"
#include "script/lua_script_mgr.h"

namespace client {

void ProfilerHelper::PrintVNPROFILERStatus() {
    VLog::Log("VN_PROFILER is closed.");
    VLog::Log("ENABLE_PROFILER is closed.");
}

void ProfilerHelper::SetLuaProfilerInternal() {
    Singleton<LuaScriptMgr>::Instance().PushGlobalIndexToLua("OPEN_PROFILER_SAMPLE", true);
    VLog::Log("OPEN LUA PROFILER SAMPLE");
}

}  // namespace client
