// A flat figure written by hand in the conventions of glTF, so that nothing of ours has turned it:
// right-handed, counter-clockwise, v from the top. It faces +z, with an F on its chest. Its left
// arm, the one at +x, hangs on a bone that is raised; the clip "Lower" takes it down within a
// second.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/graphics/textures/image_file.h"
#include "tools/recipe.h"

// The buffer has 404 bytes: 328 of floats in view 0, then 76 in view 1, made of 32 for joints, 32
// for weights and 12 for indices. Offsets and counts must change together with what
// lettered_figure() writes. The badge has no indices: it draws the chest's four points again as a
// fan (mode 6), made smaller and mirrored by its matrix.
inline nlohmann::json lettered_figure_text() {
    return nlohmann::json::parse(R"({
 "asset": {"version": "2.0"},
 "nodes": [{"name": "Hip", "children": [1]},
           {"name": "Arm", "translation": [0.5, 0.5, 0], "rotation": [0, 0, 0.38268, 0.92388],
            "children": [3]},
           {"name": "Body", "mesh": 0, "skin": 0},
           {"name": "Badge", "mesh": 1, "matrix": [-0.3,0,0,0, 0,0.2,0,0, 0,0,1,0, 1.3,0,0.1,1]}],
 "skins": [{"joints": [0, 1], "inverseBindMatrices": 5}],
 "meshes": [{"primitives": [{"attributes": {"POSITION": 0, "TEXCOORD_0": 1, "JOINTS_0": 2,
                                            "WEIGHTS_0": 3}, "indices": 4, "material": 0}]},
            {"primitives": [{"attributes": {"POSITION": 8}, "mode": 6, "material": 1}]}],
 "materials": [{"name": "Shirt", "pbrMetallicRoughness": {"baseColorTexture": {"index": 0}}},
               {"name": "Red", "pbrMetallicRoughness": {"baseColorFactor": [1, 0, 0, 1]}}],
 "textures": [{"source": 0}], "images": [{"uri": "letter.png"}],
 "animations": [{"name": "Lower", "samplers": [{"input": 6, "output": 7}],
                 "channels": [{"sampler": 0, "target": {"node": 1, "path": "rotation"}}]}],
 "accessors": [
  {"bufferView": 0, "byteOffset": 0,   "count": 8,  "type": "VEC3",   "componentType": 5126},
  {"bufferView": 0, "byteOffset": 96,  "count": 8,  "type": "VEC2",   "componentType": 5126},
  {"bufferView": 1, "byteOffset": 0,   "count": 8,  "type": "VEC4",   "componentType": 5121},
  {"bufferView": 1, "byteOffset": 32,  "count": 8,  "type": "VEC4",   "componentType": 5121,
   "normalized": true},
  {"bufferView": 1, "byteOffset": 64,  "count": 12, "type": "SCALAR", "componentType": 5121},
  {"bufferView": 0, "byteOffset": 160, "count": 2,  "type": "MAT4",   "componentType": 5126},
  {"bufferView": 0, "byteOffset": 288, "count": 2,  "type": "SCALAR", "componentType": 5126},
  {"bufferView": 0, "byteOffset": 296, "count": 2,  "type": "VEC4",   "componentType": 5126},
  {"bufferView": 0, "byteOffset": 0,   "count": 4,  "type": "VEC3",   "componentType": 5126}],
 "bufferViews": [{"buffer": 0, "byteLength": 328},
                 {"buffer": 0, "byteOffset": 328, "byteLength": 76}],
 "buffers": [{"uri": "figure.bin", "byteLength": 404}]})");
}

// A test may pass a changed text; buffer and picture stay the same. The floats follow the
// accessors: positions, texture places, two inverse bind matrices, two times, two rotations. The
// arm's matrix undoes Arm's shift of 0.5, 0.5 but not its turn, so the arm lies level as written
// and stands 45 degrees up on its bone. The clip goes from there to 45 degrees down.
inline tools::FolderFiles lettered_figure(const nlohmann::json& text = lettered_figure_text()) {
    // clang-format off
    const float floats[]{
        -0.5, -1, 0,   0.5, -1, 0,    0.5, 1, 0,      -0.5, 1, 0,     // the chest
        0.5, 0.4f, 0,  1.6f, 0.4f, 0, 1.6f, 0.6f, 0,  0.5, 0.6f, 0,   // the arm
        0, 1,  1, 1,  1, 0,  0, 0,   0.9f, 0.9f,  0.9f, 0.9f,  0.9f, 0.9f,  0.9f, 0.9f,
        1, 0, 0, 0,  0, 1, 0, 0,  0, 0, 1, 0,  0, 0, 0, 1,
        1, 0, 0, 0,  0, 1, 0, 0,  0, 0, 1, 0,  -0.5, -0.5, 0, 1,
        0, 1,
        0, 0, 0.38268f, 0.92388f,  0, 0, -0.38268f, 0.92388f};
    // clang-format on
    std::string buffer(reinterpret_cast<const char*>(floats), sizeof floats);
    // Corners 0 to 3, the chest, follow joint 0, and 4 to 7, the arm, joint 1. The braces add the
    // zero bytes too, where a C string would end at the first.
    for (int i = 0; i < 8; ++i) buffer += {char(i / 4), 0, 0, 0};
    // As a normalized byte, 255 is a weight of 1, so a corner hangs wholly on its first joint.
    for (int i = 0; i < 8; ++i) buffer += {char(255), 0, 0, 0};
    buffer += {0, 1, 2, 0, 2, 3, 4, 5, 6, 4, 6, 7};

    const char* const rows[]{"........", ".######.", ".##.....", ".####...",
                             ".##.....", ".##.....", "........", "........"};
    engine::Image letter{32, 32, {}};
    for (int i = 0; i < 32 * 32; ++i) {
        // Eight by eight cells of 4 pixels. An Image starts with its bottom row, the drawing with
        // its top one, hence 7 minus the row. Pixel 805 is in row 25, column 5: rows[1][1], which
        // is ink.
        const bool ink = rows[7 - i / 32 / 4][i % 32 / 4] == '#';
        letter.pixels.push_back(ink ? engine::Color32{0, 0, 255} : engine::Color32{255, 255, 255});
    }
    const auto png = engine::encode_png(letter);
    return {{"figure.gltf", text.dump()},
            {"figure.bin", buffer},
            {"letter.png", {png.begin(), png.end()}}};
}

// Only a view: the string must outlive it.
inline std::span<const std::uint8_t> bytes_of(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
