// The two ways in which `Veilcast` takes its picture away. With a shader that nobody knows, no
// picture shows.
#pragma once

#include <string>

#include "render/screens/veilcast.h"

namespace client {

// By a mask, slowly at first: the shader's "_Progress" is the square of the progress, up to 1.
class MaskTransition : public VeilcastDelegate {
public:
    std::string shader_name;
    std::string mask_name;    // a bundle's path, unless the game has bound `ResCommon::loadTexture`
    std::string effect_name;  // only kept

    void Init(Veilcast& host) override;
    void onScreenObscured(Veilcast& host, float progress) override;
};

class RippleTransition : public VeilcastDelegate {
public:
    std::string shader_name;
    float speed = 50, amplitude = 100;

    void Init(Veilcast& host) override;
    void onScreenObscured(Veilcast& host, float progress) override;
};

}  // namespace client
