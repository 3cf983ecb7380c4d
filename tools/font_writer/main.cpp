/*
 * Runs the font recipe as a command of its own.
 */
#include "tools/font_writer/font_writer.h"

int main(int argc, char** argv) { return tools::recipe_command(tools::kFontRecipe, argc, argv); }
