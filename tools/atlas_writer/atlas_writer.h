// Packs a folder of pictures into a bundle: an atlas, icons, or pictures for the dynamic atlas.
//
//     atlas_writer FOLDER OUT
//
// The atlas is named as the folder is, and each sprite as its PNG or JPEG file without the ending.
// Beside them "atlas.json" says the rest; every member may be left out:
//
//     {"borders": {"button": [12, 14, 12, 12]},       left, bottom, right and top of a sprite
//      "beWithPng": false,                            a PNG texture in place of WebP data
//      "losslessWebp": false, "pngZipLevel": 80, "alphaZipLevel": 80,     how good the WebP is
//      "pixelSize": 1, "filterMode": 1, "CacheTime": 0}                   as `UIAtlas` has them
//
// The bundle holds an object with the `UIAtlas`, its material and its picture, all named like the
// atlas. Unless that is a PNG, whoever loads it gives the material its texture.
//
// Each sprite's edge is repeated around it, so that neighbours don't bleed into each other, also
// in a texture that is decoded at half its size. A WebP atlas has at most 1024 x 1024 pixels, which
// is what the client decodes; a PNG atlas 4096 x 4096.
//
// With "icons.json" or "dynamic.json" in place of "atlas.json", each picture stays by itself, as
// WebP data of its name; only the members about WebP count. The folder "gui/Icon/items" gives
// "gui/Icon/items.kessab", and "gui/Dynamic/faces" gives "gui/Dynamic/faces/faces.kessab".
#pragma once

#include "tools/recipe.h"

namespace tools {

extern const Recipe kAtlasRecipe, kIconsRecipe, kDynamicRecipe;

}  // namespace tools
