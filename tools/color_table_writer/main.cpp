/*
 * Runs the colour table's recipe with the command line's arguments.
 */
#include "tools/color_table_writer/color_table_writer.h"

int main(int argc, char** argv) {
    return tools::recipe_command(tools::kColorTableRecipe, argc, argv);
}
