// The cheap bloom, for every effect that has it: what is bright is taken out at a reduced size,
// blurred, and added to the picture.
#pragma once

#include <string_view>

namespace engine {
class Material;
class RenderTexture;
}  // namespace engine

namespace client {

struct FastBloom {
    static constexpr std::string_view kShader = "V/ScreenEffect/FastBloom";

    enum class Resolution : int { Low, High };    // a quarter of each side, or half
    enum class BlurType : int { Standard, Sgx };  // the second spares dependent texture reads

    Resolution resolution;
    BlurType blurType;
    float threshold, intensity, blurSize;
    int blurIterations;
};

// Without a material that draws, the picture passes as it is.
void draw_fast_bloom(const FastBloom& bloom, engine::Material* material,
                     engine::RenderTexture* source, engine::RenderTexture* destination);

}  // namespace client
