// `ShaderWarmUp`: which shaders will be drawn with which keywords, so that they can be built
// ahead of that. A record of content, `fire.record.json`:
//
//     {"class": "ShaderWarmUp",
//      "shaders": [{"shader": {"asset": "fire"}, "keywords": ["FOG_ON", "SOFT"]}]}
#pragma once

#include <string>
#include <vector>

#include "engine/graphics/shading/shader.h"

namespace engine {

class ShaderWarmUp : public Asset {
public:
    struct Entry {
        Ref<Shader> shader;
        std::vector<std::string> keywords;  // all others are off
        static void describe(Describe<Entry>& c);
    };

    std::vector<Entry> shaders;

    // Takes as long as the back end needs to build them all.
    void run() const;

    static void describe(Describe<ShaderWarmUp>& c);
};

}  // namespace engine
