/*
 * Words the errors of bound calls and finds objects in userdata. An exception caught in `guarded`
 * comes to `push_error`, which names the running member, tells a bad self from a bad argument or
 * value, and leaves one string for `lua_error`. `fail_count` throws into that same path.
 */
#include "engine/lua/thunk.h"

#include "engine/lua/object_table.h"
#include "engine/object/class_info.h"

namespace engine::lua {
namespace {

// Lists the overloads of the same name, as in `: it takes (number) or (string)`; empty when none
// has parameter text.
std::string usage(const Member& function) {
    std::string forms;
    for (const Member& form : function.owner->members()) {
        if (form.name != function.name || form.parameters.empty()) continue;
        forms += (forms.empty() ? ": it takes (" : " or (") + std::string(form.parameters) + ")";
    }
    return forms;
}

}  // namespace

void push_error(lua_State* L, const std::exception& error) {
    const Member* member = running_member(L);
    std::string text = error.what();
    if (member) {
        const std::string name = member->owner->name() + "." + std::string(member->name);
        const bool of_object =
            member->kind == Member::kFunction || member->kind == Member::kProperty;
        const auto* argument = dynamic_cast<const ArgumentError*>(&error);
        if (!argument) {
            text = name + ": " + text;
        } else if (argument->index == 1 && of_object) {
            text = "calling '" + name + "' on bad self (" + text + ")";
        } else if (argument->index > 0 && member->fits) {
            // Stack index 3 of a method is argument #2, since self stands at 1; a static
            // function's index stays as it is.
            text = "bad argument #" + std::to_string(argument->index - of_object) + " to '" + name +
                   "' (" + text + ")" + usage(*member);
        } else if (argument->index > 0) {
            text = "bad value for '" + name + "' (" + text + ")";
        }
    }
    push_script_place(L);
    lua_pushlstring(L, text.data(), text.size());
    lua_concat(L, 2);
}

Object* object_in(const void* userdata, const ClassInfo& wanted) {
    Object* const object = static_cast<const Box*>(userdata)->object.object();
    return object && object->is(wanted) ? object : nullptr;
}

void fail_count(lua_State* L, int given) {
    const Member* member = running_member(L);
    const std::string name =
        member ? member->owner->name() + "." + std::string(member->name) : "function";
    // Index 0 matches no branch in `push_error`, which then leaves the text as it is: it already
    // names the function.
    throw ArgumentError(0, "no overload for method '" + name + "' takes '" + std::to_string(given) +
                               "' arguments" + (member ? usage(*member) : ""));
}

}  // namespace engine::lua
