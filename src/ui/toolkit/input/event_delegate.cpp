/*
 * Calls either a stored callback or a method that is looked up by name on a component, alone or as
 * part of a list. For a method, Cache finds the handler on first use and fits the number of
 * parameters to it, then Execute gathers their values and runs it. The list functions compare
 * delegates by what they call, and running a list allows for callbacks that change it.
 */
#include "ui/toolkit/input/event_delegate.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/content/stored_value.h"
#include "engine/lua/named_member.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {
namespace {

using engine::Value;

void log_mismatch(const engine::Component& target, const engine::Handler& method,
                  const std::vector<Value>& arguments) {
    std::string received;
    for (const Value& argument : arguments) {
        received += (received.empty() ? "" : ", ") + engine::kind_of(argument);
    }
    VLog::Log(
        "Error calling {0}.{1}: the arguments don't fit\n  Expected: {2} of other types\n"
        "  Received: {3}\n",
        target.class_info().name(), method.name, method.parameters, received);
}

}  // namespace

Value EventDelegate::Parameter::value() const {
    // A value set directly wins. Otherwise the field is read from the object in obj; if that
    // yields nothing, obj itself is passed, and without an object an empty value.
    if (!mValue.empty()) return mValue;
    engine::Object* const object = obj.get<engine::AnyRef>().value_or(nullptr).object();
    return object ? engine::read_member(*object, field).value_or(obj) : Value();
}

EventDelegate::Callback EventDelegate::FromLuaFunction(const engine::LuaFunction& function) {
    return [function] {
        // The hook is read at each call, so it may be installed after the delegate was made; while
        // there is none, the call does nothing.
        if (const auto hook = UIHelper::callLuaFunction) hook(function, {});
    };
}

void EventDelegate::Parameter::describe(engine::Describe<Parameter>& c) {
    c.name("EventDelegate.Parameter")
        .stored<&Parameter::obj>("obj")
        .stored<&Parameter::field>("field")
        .stored<&Parameter::mValue>("mValue");
}

EventDelegate::EventDelegate(engine::Component* target, std::string methodName,
                             std::vector<Parameter> parameters)
    : mTarget(target), mMethodName(std::move(methodName)), mParameters(std::move(parameters)) {}

std::vector<EventDelegate::Parameter>& EventDelegate::parameters() {
    Cache();
    return mParameters;
}

bool EventDelegate::isValid() const { return mCachedCallback || (mTarget && !mMethodName.empty()); }

bool EventDelegate::isEnabled() const { return mCachedCallback || (mTarget && mTarget->enabled()); }

void EventDelegate::Set(Callback callback) {
    Clear();
    if (callback) mCachedCallback = std::make_shared<const Callback>(std::move(callback));
}

void EventDelegate::Set(engine::Component* target, std::string methodName) {
    // The assignment below replaces the whole delegate, including this flag.
    const bool once = oneShot;
    *this = {target, std::move(methodName)};
    oneShot = once;
}

void EventDelegate::Cache() {
    // The flag is set even when the lookup fails, so a missing method is logged once and not at
    // each call.
    if (std::exchange(mCached, true) || !mTarget || mMethodName.empty()) return;
    mMethod = mTarget->class_info().handler(mMethodName);
    if (!mMethod) {
        VLog::Log("Could not find method '{0}' on {1}", mMethodName, mTarget->class_info().name());
    } else if (mParameters.size() != mMethod->parameters) {
        // A wrong count discards the parameters there were: one stored for a method that takes two
        // becomes two empty ones.
        mParameters.assign(mMethod->parameters, {});
    }
}

bool EventDelegate::Execute() {
    // This copy keeps the callback alive while it runs, even if it clears or replaces the
    // delegate.
    if (const auto callback = mCachedCallback) {
        (*callback)();
        return true;
    }
    Cache();
    engine::Component* const target = mTarget.get();
    const engine::Handler* const method = mMethod;
    if (!target || !method) return false;
    std::vector<Value> arguments;
    for (const Parameter& parameter : mParameters) arguments.push_back(parameter.value());
    // Arguments that don't fit are only logged; the result still is true, as there was a method to
    // call.
    if (!method->run(target, arguments)) log_mismatch(*target, *method, arguments);
    return true;
}

bool EventDelegate::operator==(const EventDelegate& other) const {
    // Callbacks compare by shared pointer, so copies of a delegate are equal, but two made
    // separately from the same function aren't.
    return mCachedCallback == other.mCachedCallback && mTarget == other.mTarget &&
           mMethodName == other.mMethodName;
}

std::string EventDelegate::ToString() const {
    if (!mTarget) return mCachedCallback ? "[delegate]" : "";
    return mTarget->class_info().name() + "/" + (mMethodName.empty() ? "[delegate]" : mMethodName);
}

void EventDelegate::Execute(List& list) {
    for (std::size_t i = 0; i < list.size();) {
        const EventDelegate running = list[i];
        try {
            list[i].Execute();
        } catch (const std::exception& error) {
            VLog::Log(error.what());
        }
        // If another delegate now stands at i, the list has changed and i stays: when A in A, B
        // removes itself, B moves to 0 and runs next. One that threw still gets here, so a
        // one-shot is removed all the same.
        if (i >= list.size() || list[i] != running) continue;
        if (running.oneShot) {
            list.erase(list.begin() + std::ptrdiff_t(i));
        } else {
            ++i;
        }
    }
}

bool EventDelegate::IsValid(const List& list) {
    return std::any_of(list.begin(), list.end(), std::mem_fn(&EventDelegate::isValid));
}

void EventDelegate::Set(List& list, EventDelegate delegate) { list = {std::move(delegate)}; }

EventDelegate& EventDelegate::Add(List& list, EventDelegate delegate) {
    // Equality ignores oneShot and the parameters, so a delegate already listed stays as it is,
    // with its own.
    const auto found = std::find(list.begin(), list.end(), delegate);
    return found != list.end() ? *found : list.emplace_back(std::move(delegate));
}

EventDelegate& EventDelegate::Add(List& list, EventDelegate delegate, bool oneShot) {
    delegate.oneShot = oneShot;
    return Add(list, std::move(delegate));
}

bool EventDelegate::Remove(List& list, const EventDelegate& delegate) {
    const auto found = std::find(list.begin(), list.end(), delegate);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

void EventDelegate::describe(engine::Describe<EventDelegate>& c) {
    // Only the target and method form is stored; a callback isn't among these fields.
    c.stored<&EventDelegate::mTarget>("mTarget")
        .stored<&EventDelegate::mMethodName>("mMethodName")
        .stored<&EventDelegate::mParameters>("mParameters")
        .stored<&EventDelegate::oneShot>("oneShot");
}

}  // namespace client
