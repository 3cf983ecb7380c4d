// `ReflectionTurn`: lets one mirror of the scene render at a time, so that none begins inside the
// picture of another, or inside its own.
//
//     if (ReflectionTurn::taken()) return;
//     const ReflectionTurn turn;
#pragma once

namespace client {

class ReflectionTurn {
public:
    static bool taken() { return s_InsideRendering; }

    ReflectionTurn() { s_InsideRendering = true; }
    ~ReflectionTurn() { s_InsideRendering = false; }
    ReflectionTurn(const ReflectionTurn&) = delete;
    ReflectionTurn& operator=(const ReflectionTurn&) = delete;

private:
    static inline bool s_InsideRendering = false;
};

}  // namespace client
