// `ModelRecipe`: what a "model.json" says; `docs/models.md` explains it.
#pragma once

#include <nlohmann/json.hpp>
#include <optional>
#include <string>
#include <vector>

namespace tools {

struct ModelRecipe {
    struct Part {
        std::string name;
        std::string mesh;                    // in the file: the name of a node or of its mesh
        std::optional<std::string> surface;  // only its faces of this material
        nlohmann::ordered_json material;     // as in a `.material.json`
    };
    struct Clip {
        std::string name;
        std::string from;  // its name in the file
        bool loop = false;
        int layer = 0;
    };
    struct Baked {
        std::vector<Part> parts;
        nlohmann::ordered_json material;
        int fps;
    };

    float yaw = 0;  // degrees that turn the figure's front to -x
    float scale = 1;
    std::vector<Part> parts;
    std::vector<Clip> clips;
    std::optional<Baked> baked;
    bool split = false;
    std::string folder;  // of the bundles, below the root of all
    bool absolute_paths = false;
    int picture_quality = 0;

    // Throws an exception that says what is wrong.
    static ModelRecipe parse(std::string_view text);
};

}  // namespace tools
