/*
 * Counts and lists the boxes in the live Lua state's `ObjectTable`, and can record where each one
 * was taken. Recording works through the table's two hooks: `entered` writes a box's name and
 * traceback into `entries`, `left` removes them. The `entered` hook being set is itself the sign
 * that recording is on. The printed reports collect garbage first, so that what scripts have
 * already dropped doesn't count, and then walk the slots and join each box with its entry.
 */
#include "script/object_translator.h"

#include <algorithm>
#include <unordered_map>

#include "core/files/file_helper_ex.h"
#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "engine/reset.h"
#include "script/debugger.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

using engine::lua::Box;
using engine::lua::ObjectTable;

struct Entry {
    std::string name;
    std::string trace;
};

std::unordered_map<std::uint32_t, Entry> entries;  // by slot
int next_snapshot = 0;

// Asked for anew at each use instead of being kept, since the state can be absent; the result is
// then null.
const ObjectTable* table() {
    engine::lua::State* state = engine::lua::State::live();
    return state ? &state->objects() : nullptr;
}

void collect_garbage() {
    if (LuaScriptMgr* scripts = LuaScriptMgr::Instance()) scripts->LuaGC();
}

// Walks what is held, in the order of its slots.
template <typename Visit>
void each_box(Visit visit) {
    // Without a state the loop ends before its first round, so `visit` isn't called at all. Slots
    // that give no box are passed over.
    const ObjectTable* objects = table();
    for (std::size_t i = 0; objects && i < objects->slots(); ++i) {
        if (const Box* box = objects->in_slot(i)) visit(*box);
    }
}

bool recording() { return ObjectTable::entered != nullptr; }

// Empty for what scripts got before the statistic was opened.
Entry entry_of(const Box& box) {
    const auto found = entries.find(box.slot);
    return found == entries.end() ? Entry() : found->second;
}

const engine::Reset reset{entries, next_snapshot};

}  // namespace

int ObjectTranslator::GetObjCnt() {
    return table() ? static_cast<int>(table()->known_objects()) : 0;
}

int ObjectTranslator::GetIdleSpace() {
    return table() ? static_cast<int>(table()->idle().size()) : 0;
}

int ObjectTranslator::GetNullObjCnt() {
    int count = 0;
    each_box([&count](const Box& box) { count += !box.present(); });
    return count;
}

void ObjectTranslator::OpenLuaObjectStatistic() {
    if (recording()) return;
    // Switching the statistic off only removes the hooks, so entries of an earlier recording may
    // still be here, under slots that have since changed hands.
    entries.clear();
    ObjectTable::entered = [](const Box& box) {
        // The name is taken now, so that the report on null objects can still give it after the
        // object has ended.
        entries[box.slot] = {engine::lua::text_of(box), LuaScriptMgr::Traceback()};
    };
    ObjectTable::left = [](const Box& box) { entries.erase(box.slot); };
}

void ObjectTranslator::PrintLuaObject() {
    if (!recording() || !table()) return;
    // These counts are from before the collection, so they can be higher than the number of lines
    // in the file.
    Debugger::Log("ObjectTranslator.PrintLuaObject objects.count[{0}]\tobjectsBackMap.Count[{1}]",
                  table()->slots(), table()->known_objects());
    collect_garbage();
    std::string text;
    each_box([&](const Box& box) {
        auto [name, trace] = entry_of(box);
        // Keeps each box on a single line of the file.
        std::replace(trace.begin(), trace.end(), '\n', '|');
        text += format("id[{0}]\tcurrent_name[{1}]\tadd_name[{2}]\ttrace[{3}]\n", box.slot,
                       engine::lua::text_of(box), name, trace);
    });
    // The number goes up with each snapshot: "snap0.txt", then "snap1.txt".
    FileHelperEx::WriteAllBytesAbs(
        GetWritablePath("snap" + std::to_string(next_snapshot++) + ".txt"), as_bytes(text));
}

void ObjectTranslator::PrintNullObjectName() {
    if (!recording() || !table()) return;
    Debugger::Log("PrintNullObjectName begin");
    collect_garbage();
    each_box([](const Box& box) {
        if (box.present()) return;
        const Entry entry = entry_of(box);
        Debugger::Log("lua_null_object   key[{0}]  name[ {1} ]  trace : {2}", box.slot, entry.name,
                      entry.trace);
    });
    Debugger::Log("PrintNullObjectName end");
}

void ObjectTranslator::PrintNullObjectCount() {
    collect_garbage();
    Debugger::LogWarning(
        "Analyze Lua leak object count when game quit, leak lua object count = {0}",
        GetNullObjCnt());
}

bool CommonConst::LuaObjectStatistic() { return recording(); }
void CommonConst::set_LuaObjectStatistic(bool on) {
    if (on) return ObjectTranslator::OpenLuaObjectStatistic();
    ObjectTable::entered = ObjectTable::left = nullptr;
}

std::string ObjectTranslator::NormalizePath(std::string_view path) {
    // "snap0.txt" becomes "/snap0.txt" and an empty path "/", so the result can be put right
    // behind a folder.
    return with_single_slashes((path.starts_with('/') ? "" : "/") + std::string(path));
}

std::string ObjectTranslator::GetWritablePath(std::string_view name) {
    return Util::m_persistent_data_path + NormalizePath(name);
}

}  // namespace client
