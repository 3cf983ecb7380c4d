// One instance of a class for the whole process, created on first access:
//
//     class ResService : public Singleton<ResService> { ... };
//     ResService::Instance().Reset();
//
// It lives until `DestroyInstance`, which forgets it; the next access creates another. A class
// that doesn't derive from it can be held as `Singleton<T>` as well. Not synchronised: a service
// with worker threads is first accessed before those start. One that scripts get hold of also
// derives from `std::enable_shared_from_this`.
#pragma once

#include <memory>

namespace client {

template <typename T>
class Singleton {
public:
    static T& Instance() {
        CreateInstance();
        return *slot();
    }
    static T& GetInstance() { return Instance(); }

    // The instance if there is one and `i` is 0; never creates it.
    static T* GetInstance(int i) { return i == 0 ? slot().get() : nullptr; }

    static void CreateInstance() {
        if (!slot()) slot().reset(new T);
    }
    static void DestroyInstance() { slot().reset(); }

private:
    // Never destroyed at exit: services may be used by others' destructors until the very end.
    static std::shared_ptr<T>& slot() {
        static auto* const slot = new std::shared_ptr<T>;
        return *slot;
    }
};

}  // namespace client
