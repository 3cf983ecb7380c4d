// The logic module: a driver that is delivered apart from the program, in the file
// "zynLogic.bytes". It is a shared library with one function that the client looks for:
//
//     extern "C" const engine::ClassInfo* client_driver() { return &engine::class_of<MyDriver>(); }
//
// It is compiled with the client but not linked with it: the client's own classes come from the
// program that loads it.
//
// The file holds it deflated and then enciphered with the seed below. The installed package has
// one. An update may bring another, which is used instead if it is due (`core/files/dll_status.h`)
// and the studio signed it (`core/data/release_signature.h`).
//
// A module stays loaded until the process ends.
#pragma once

#include <cstdint>

#include "engine/reset.h"

namespace engine {
class ClassInfo;
}

namespace client {

class LogicModule {
public:
    static inline std::uint32_t ENCRYPT_SEED = 0x3C71E5A9;

    // The driver's class out of the newest module, or else out of the packaged one. Throws when
    // that can't be loaded either.
    static const engine::ClassInfo& load();

private:
    static const engine::Reset reset_;
};

}  // namespace client
