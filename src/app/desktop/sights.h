// `Sights`: what the game draws, from the making of one on.
//
//     Sights sights;
//     ... some frames ...
//     sights.lines()
//
// Each different thing has one line, with its shader and its pictures. What lacks its shader isn't
// drawn, and has none:
//
//     "Main Camera: dome, V/Environ/Skybox, _MoonSampler moon, _NoiseTex cloud_noise"
//     "UI Root/hud/Bar/disc/icon_book, Unlit/Transparent Colored, icon_book of common"
//
// Widgets are those that show when `lines` is called. Main thread.
#pragma once

#include <set>
#include <string>

namespace engine {
struct DrawCall;
}

namespace client {

class Sights {
public:
    Sights();
    ~Sights();
    Sights(const Sights&) = delete;
    Sights& operator=(const Sights&) = delete;

    std::set<std::string> lines() const;

private:
    void see(const engine::DrawCall& call);

    std::set<std::string> drawn_;
    const int listener_;
};

}  // namespace client
