// How a record that scripts know leaves its use.
#pragma once

#include "core/singleton.h"
#include "effects/record_pool.h"
#include "script/lua_script_mgr.h"

namespace client {

// One that is given back reads as destroyed to scripts; any other stays theirs, and is never lent
// again.
template <typename T>
void end_record(RecordPool<T>& pool, T& record, bool giveBack) {
    const auto alive = record.shared_from_this();
    if (!giveBack) return pool.KickOutObjectFromPool(pool.KeyOf(&record));
    Singleton<LuaScriptMgr>::Instance().ReleaseLuaObj(&record);
    pool.GiveBackObject(pool.KeyOf(&record));
}

}  // namespace client
