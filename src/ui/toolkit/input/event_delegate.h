// `EventDelegate`: something to call later. It is either a plain function, or a component with the
// name of one of its handlers and the arguments for it; only the second kind is kept in content,
// and follows its target into a copy. Controls keep lists of them:
//
//     EventDelegate::List onFinished;                    // .stored<&Door::onFinished>(...)
//     EventDelegate::Add(onFinished, {door, "Lock"});    // a `.handler` of the door's class
//     EventDelegate::Add(onFinished, [] { ... }, true);  // runs once
//     EventDelegate::Execute(onFinished);
//
// Two delegates are equal when they name the same handler of the same component, or when one is a
// copy of the other: keep a plain function's delegate to remove it later. What goes wrong in a list
// is logged, and the rest of the list runs.
#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/object/value.h"
#include "engine/scene/component.h"

namespace engine {
struct Handler;
class LuaFunction;
}  // namespace engine

namespace client {

class EventDelegate {
public:
    using Callback = std::function<void()>;
    using List = std::vector<EventDelegate>;

    // One argument: a fixed value, else what an object's property or field holds at the time of the
    // call, else that object.
    struct Parameter {
        engine::Value obj = {};
        std::string field = {};
        engine::Value mValue = {};

        engine::Value value() const;
        static void describe(engine::Describe<Parameter>& c);
    };

    EventDelegate() = default;
    template <std::invocable Function>
    EventDelegate(Function function) {
        Set(std::move(function));
    }
    EventDelegate(engine::Component* target, std::string methodName,
                  std::vector<Parameter> parameters = {});

    static Callback FromLuaFunction(const engine::LuaFunction& function);

    bool oneShot = false;  // leaves its list when it has run

    // A new target or name drops the parameters.
    engine::Component* target() const { return mTarget.get(); }
    void set_target(engine::Component* target) { Set(target, mMethodName); }
    const std::string& methodName() const { return mMethodName; }
    void set_methodName(std::string name) { Set(target(), std::move(name)); }
    std::vector<Parameter>& parameters();  // one for each that the handler takes

    bool isValid() const;    // has a function, or a living target and a name
    bool isEnabled() const;  // has a function, or an enabled target

    void Set(Callback callback);
    void Set(engine::Component* target, std::string methodName);
    void Clear() { Set(nullptr, {}); }

    // False when there is nothing to call. The call may change or destroy this delegate.
    bool Execute();

    bool operator==(const EventDelegate& other) const;
    std::string ToString() const;  // "UILabel/SetCurrentPercent", "[delegate]"

    // Runs the list in order. It may change meanwhile: what is appended runs in the same pass.
    static void Execute(List& list);
    static bool IsValid(const List& list);  // one of them is
    static void Set(List& list, EventDelegate delegate);
    // Appends it, unless the list has an equal one. Gives the entry, until the list changes.
    static EventDelegate& Add(List& list, EventDelegate delegate);
    static EventDelegate& Add(List& list, EventDelegate delegate, bool oneShot);
    static bool Remove(List& list, const EventDelegate& delegate);

    static void describe(engine::Describe<EventDelegate>& c);

private:
    void Cache();

    engine::Ref<engine::Component> mTarget;
    std::string mMethodName;
    std::vector<Parameter> mParameters;
    std::shared_ptr<const Callback> mCachedCallback;
    bool mCached = false;  // `mMethod` was looked for
    const engine::Handler* mMethod = nullptr;
};

}  // namespace client
