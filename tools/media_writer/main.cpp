/*
 * Runs the video recipe if the folder holds its file, otherwise the sound recipe.
 */
#include "tools/media_writer/media_writer.h"

int main(int argc, char** argv) {
    using namespace tools;
    const bool is_video = argc > 1 && exists(std::filesystem::path(argv[1]) / kVideoRecipe.file);
    return recipe_command(is_video ? kVideoRecipe : kSoundRecipe, argc, argv);
}
