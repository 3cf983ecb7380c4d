// `HomeLock`: a home has one client. Two would write the same files, and record each other's halves
// as whole. A phone sees to that by itself.
//
// The home is held until this object or the process ends, however that ends. Nothing is written for
// it.
#pragma once

#include <string>

namespace client {

class HomeLock {
public:
    // Gives a client that is just ending a moment. Throws when another one keeps the home.
    explicit HomeLock(const std::string& home);
    ~HomeLock();
    HomeLock(const HomeLock&) = delete;
    HomeLock& operator=(const HomeLock&) = delete;

private:
    const int folder_;
};

}  // namespace client
