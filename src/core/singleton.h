// One instance of a class for the whole process, created on first access:
//
//     class ResService : public Singleton<ResService> { ... };
//     ResService::Instance().Reset();
//
// It lives until `DestroyInstance`, which forgets it; the next access creates another. A class
// that doesn't derive from it can be held as `Singleton<T>` as well. Not synchronised: a service
// with worker threads is first accessed before those start. Give a service a constructor and a
// destructor in its implementation, or each of its users compiles them.
//
// Scripts know it as `Singleton_ResService` once it's described, and as the base of `ResService`
// when that says `.base<Singleton<ResService>>()`. They share the instance: one that is forgotten
// lives on until they let go of it.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "core/services.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

template <typename T>
class Singleton {
public:
    static T& Instance() {
        CreateInstance();
        return *static_cast<T*>(slot_.get());
    }
    static T& GetInstance() { return Instance(); }

    // The instance if there is one and `i` is 0; never creates it.
    static T* GetInstance(int i) { return i == 0 ? static_cast<T*>(slot_.get()) : nullptr; }

    static void CreateInstance() {
        if (!slot_.get()) slot_.fill(new T, [](void* it) { delete static_cast<T*>(it); });
    }
    static void DestroyInstance() { slot_.clear(); }

    static void describe(engine::Describe<Singleton>& c) {
        c.name(script_name())
            .template property<&shared>("Instance")
            .template function<&shared>("GetInstance")
            .template function<&existing>("GetInstance", "i")
            .template function<&CreateInstance>("CreateInstance")
            .template function<&DestroyInstance>("DestroyInstance");
    }

protected:
    static std::shared_ptr<T> shared() {
        CreateInstance();
        return existing(0);
    }

private:
    static inline Services::Slot slot_;

    static std::shared_ptr<T> existing(int i) {
        return i == 0 ? std::static_pointer_cast<T>(slot_.share()) : nullptr;
    }

    // "Singleton_" and the class's name, with the namespaces that it has within the client.
    static std::string script_name() {
        constexpr std::string_view kScope = "client::", kParameter = "T = ";
        std::string_view name = __PRETTY_FUNCTION__;
        name = name.substr(name.find(kParameter) + kParameter.size());
        name = name.substr(0, name.find_first_of(";]"));
        if (name.starts_with(kScope)) name.remove_prefix(kScope.size());
        std::string result = "Singleton_";
        for (std::size_t i = 0; i < name.size(); ++i) {
            if (name[i] == ':') ++i;
            result += name[i] == ':' ? '_' : name[i];
        }
        return result;
    }
};

}  // namespace client
