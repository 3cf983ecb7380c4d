// `Services`: knows every `Singleton` that has been made, so that all can be ended. Main thread.
#pragma once

namespace client {

class Services {
public:
    // `Singleton` says this for each instance that it has made.
    static void add(void (*destroy)());

    // The youngest first, and also those that are made meanwhile.
    static void destroy_all();
};

}  // namespace client
