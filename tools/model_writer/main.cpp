/*
 * Hands the model recipe and the command line to `recipe_command`, whose result becomes the exit
 * code.
 */
#include "tools/model_writer/model_writer.h"

int main(int argc, char** argv) { return tools::recipe_command(tools::kModelRecipe, argc, argv); }
