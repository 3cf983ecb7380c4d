// `Callback`: something to call later, as content keeps it: a component, the name of one of its
// handlers and an argument for it.
//
//     std::vector<Callback> onFinished;      // .stored<&Door::onFinished>("onFinished")
//     Callback::call(onFinished);
//
// In content the argument is null, a flag, a number, a text, a list of two to four numbers (a
// vector or a colour), or {"class": ..., "object": ...} for an object of that class.
#pragma once

#include <string>
#include <vector>

#include "engine/object/describe.h"
#include "engine/scene/component.h"

namespace engine {

struct Callback {
    Ref<Component> target;
    std::string method;
    Value argument;

    // False when the target is gone. What can't be called by that name is logged.
    bool call() const;

    // The list may change meanwhile.
    static void call(std::vector<Callback> list);

    static void describe(Describe<Callback>& c);
};

void write_value(Json& out, const Value& value, const References& refs);
void read_value(const Json& in, Value& value, const References& refs);
void each_ref(Value& value, const RefVisitor& visitor);

}  // namespace engine
