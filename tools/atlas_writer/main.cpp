/*
 * Runs the recipe whose marker file lies in the folder, with the atlas as the fallback;
 * "dynamic.json" wins over "icons.json" if both are there.
 */
#include "tools/atlas_writer/atlas_writer.h"

int main(int argc, char** argv) {
    const tools::Recipe* recipe = &tools::kAtlasRecipe;
    for (const tools::Recipe* other : {&tools::kIconsRecipe, &tools::kDynamicRecipe}) {
        std::error_code ignored;
        if (argc > 1 && exists(std::filesystem::path(argv[1]) / other->file, ignored))
            recipe = other;
    }
    return tools::recipe_command(*recipe, argc, argv);
}
