// `Services`: where the instances of all `Singleton`s are kept, so that they can be ended together.
// Main thread only.
#pragma once

#include <memory>

namespace client {

class Services {
public:
    // The place of one class's instance. Never emptied at exit: services may be used by others'
    // destructors until the very end.
    class Slot {
    public:
        void* get() const { return instance_; }
        void fill(void* instance, void (*destroy)(void*));
        std::shared_ptr<void> share() const;  // null while it is empty
        void clear();

    private:
        void* instance_ = nullptr;
    };

    // Forgets every instance, the youngest first, and also those that are made meanwhile.
    static void destroy_all();
};

}  // namespace client
