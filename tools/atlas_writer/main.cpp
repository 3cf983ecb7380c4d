#include "tools/atlas_writer/atlas_writer.h"

int main(int argc, char** argv) { return tools::recipe_command(tools::kAtlasRecipe, argc, argv); }
