// Makes the bundles that labels load their fonts from, out of a TrueType file.
//
//     font_writer FOLDER OUT
//
// The font is named as the folder is. In it "font.json" says:
//
//     {"file": "Serif.ttf",            in the folder, or a whole path
//      "licence": "OFL.txt",           likewise, and may be left out; goes into each bundle
//      "size": 32,                     8 to 128: the pixels that glyphs are stored at
//      "characters": "0123456789",     with those of "characters.txt", if the folder has one
//      "art": false}
//
// A font NAME becomes two bundles: NAME with the file itself, and NAME_sdf with distance fields of
// the listed characters, the line feed and all signs of the markup. Their numbers fit the client's
// usual corrections, so that a text hardly moves when its label changes from the one to the other.
// An art font becomes NAME_bitmap: white pictures of just the listed characters.
#pragma once

#include "tools/recipe.h"

namespace tools {

extern const Recipe kFontRecipe;

}  // namespace tools
