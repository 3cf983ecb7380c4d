/*
 * Models a horned, hoofed mount and its saddle from tubes and balls, and returns a binary glTF
 * file with the recipe for it. `beast_files` gives a `Sculptor` the bones first, then two parts
 * and three clips, and asks for the bytes at the end. Bone names tie the tables together: knots
 * and clips use those from `skeleton`. Colours are fixed or a function of the place on the
 * surface, in the same space as the knots.
 */
#include <cmath>

#include "tools/sample_figures/sample_figures.h"
#include "tools/sample_figures/sculptor.h"

namespace tools {
namespace {

using engine::Vector3;
using Tubes = std::vector<Sculptor::Tube>;
using enum Sculptor::Wave::Motion;

// Parts and clips are named as in `beast_files` and `clips`, so a new or renamed one needs a
// change in both places. Under `baked` there is the body alone, without the saddle.
constexpr std::string_view kRecipe = R"({
    "material": {"shader": {"asset": "character", "bundle": "shader/model.kessab"}},
    "parts": {"body": {}, "saddle": {}},
    "clips": {"stat": {"loop": true}, "walk": {"loop": true}, "graze": {"loop": true}},
    "baked": {"parts": ["body"],
              "material": {"shader": {"asset": "baked1", "bundle": "shaderEX.kessab"}}}
}
)";

constexpr Vector3 kFur = rgb(0xd08a45), kCream = rgb(0xf8ead0), kDark = rgb(0x4a3226),
                  kHorn = rgb(0xeadfc2), kGold = rgb(0xf2c14e);

// clang-format off
Sculptor skeleton() {
    // Binding tips a rider forward by 90 degrees, and his front is -x.
    const engine::Quaternion for_rider = engine::from_euler({-90, 90, 0});
    // Places count from the figure's origin, not from the parent: the knee at 0.30 hangs from a
    // shoulder at 0.62. Each parent stands above its children, and a star covers both sides.
    // `Ride` lies near the top of the saddle's seat, whose middle knots reach up to about 0.99.
    return Sculptor({
        {"Bip_Spine",      "",               {0, 0.70, 0}},
        {"Bip_Hips",       "Bip_Spine",      {0, 0.70, -0.30}},
        {"Bip_Chest",      "Bip_Spine",      {0, 0.70, 0.28}},
        {"Bip_Neck",       "Bip_Chest",      {0, 0.72, 0.42}},
        {"Bip_Head",       "Bip_Neck",       {0, 1.10, 0.68}},
        {"Bip_*_Ear",      "Bip_Head",       {0.11, 1.22, 0.66}},
        {"Bip_Tail1",      "Bip_Hips",       {0, 0.84, -0.54}},
        {"Bip_Tail2",      "Bip_Tail1",      {0, 0.76, -0.68}},
        {"Bip_*_Shoulder", "Bip_Chest",      {0.15, 0.62, 0.32}},
        {"Bip_*_Knee",     "Bip_*_Shoulder", {0.15, 0.30, 0.33}},
        {"Bip_*_Forehoof", "Bip_*_Knee",     {0.15, 0.08, 0.32}},
        {"Bip_*_Thigh",    "Bip_Hips",       {0.15, 0.64, -0.34}},
        {"Bip_*_Hock",     "Bip_*_Thigh",    {0.16, 0.31, -0.42}},
        {"Bip_*_Hindhoof", "Bip_*_Hock",     {0.16, 0.08, -0.39}},
        {"Ride",           "Bip_Spine",      {0, 0.98, -0.02}, for_rider},
    });
}

// A pale belly, a dark back, and dapples between them.
Vector3 hide(Vector3 place, float) {
    // Dapples lie in rows 0.085 apart, each shifted by 0.37 of a column against the last. At y
    // 0.77 and z 0.1 the row is 9, the shift 3.33 and the column 4, so the centre is at y 0.765
    // and z 0.1005; the distance of 0.005 is below 0.019, which makes the place cream. The factor
    // 0.7 stretches a dapple along z.
    const float row = std::round(place.y / 0.085f), shift = row * 0.37f;
    const float column = std::round(place.z / 0.15f + shift);
    const float from_dapple = std::hypot(place.y - row * 0.085f, (place.z - (column - shift) * 0.15f) * 0.7f);
    const Vector3 fur = divided(kFur, kFur * 0.72f, place.y, 0.92, 0.12);
    const bool dappled = row >= 8 && row <= 10 && place.z < 0.3f && place.z > -0.52f;
    return divided(kCream, dappled ? divided(kCream, fur, from_dapple, 0.019) : fur, place.y, 0.53, 0.05);
}

// The border slants with the neck, in front of its middle line: cream begins at z 0.68 where y is
// 0.93, and at 0.80 where y is 1.10.
Vector3 throat(Vector3 place, float) {
    return divided(kFur, kCream, place.z - 0.68f * place.y, 0.05, 0.04);
}

Vector3 muzzle(Vector3 place, float) { return divided(kFur, kCream, place.z - place.y, -0.24, 0.04); }
Vector3 stocking(Vector3 place, float) { return divided(kCream, kFur, place.y, 0.2, 0.05); }

// Places off the middle are written for positive x only, and eyes and horns once. A knot at a
// joint names the bones on both sides of it, so that the skin there follows both.
Tubes body() {
    const auto hoof = [](float x, float z, const std::string& bone) {
        return Sculptor::Tube{{{{x, 0.075, z}, 0.052, 0.054, bone},
                               {{x, 0.012, z + 0.005f}, 0.062, 0.068, bone}}, kDark, 0.2};
    };
    return {
        {{{{0, 0.71, -0.33}, 0.245, 0.245, "Bip_Hips"},
          {{0, 0.68, 0}, 0.255, 0.255, "Bip_Spine"},
          {{0, 0.70, 0.30}, 0.245, 0.265, "Bip_Chest"}}, hide},
        {{{{0, 0.74, 0.40}, 0.17, 0.19, "Bip_Chest", "Bip_Neck"},
          {{0, 0.93, 0.56}, 0.125, 0.14, "Bip_Neck"},
          {{0, 1.10, 0.67}, 0.105, 0.11, "Bip_Neck", "Bip_Head"}}, throat},
        {{{{0, 1.16, 0.71}, 0.14, 0.14, "Bip_Head"},
          {{0, 1.12, 0.84}, 0.112, 0.108, "Bip_Head"},
          {{0, 1.08, 0.95}, 0.082, 0.074, "Bip_Head"}}, muzzle},
        Sculptor::ball({0, 1.095, 1.012}, {0.04, 0.027, 0.022}, "Bip_Head", kDark),          // nose
        Sculptor::ball({0.098, 1.19, 0.80}, {0.028, 0.033, 0.03}, "Bip_Head", rgb(0x221a1c)),
        Sculptor::ball({0.112, 1.203, 0.818}, {0.008, 0.008, 0.008}, "Bip_Head", rgb(0xffffff)),
        {{{{0.11, 1.22, 0.66}, 0.025, 0.018, "Bip_*_Ear"},
          {{0.20, 1.25, 0.65}, 0.052, 0.02, "Bip_*_Ear"},
          {{0.30, 1.26, 0.64}, 0.01, 0.008, "Bip_*_Ear"}}, kFur * 0.85f},
        {{{{0.06, 1.26, 0.72}, 0.038, 0.038, "Bip_Head"},                                    // horn
          {{0.09, 1.39, 0.68}, 0.034, 0.034, "Bip_Head"},
          {{0.14, 1.47, 0.57}, 0.026, 0.026, "Bip_Head"},
          {{0.19, 1.47, 0.45}, 0.016, 0.016, "Bip_Head"},
          {{0.22, 1.52, 0.37}, 0.004, 0.004, "Bip_Head"}},
         [](Vector3, float along) { return kHorn * (0.9f + 0.1f * std::sin(along * 70)); }},
        {{{{0, 1.27, 0.66}, 0.03, 0.04, "Bip_Head"},                                         // mane
          {{0, 1.17, 0.57}, 0.045, 0.06, "Bip_Neck", "Bip_Head"},
          {{0, 1.03, 0.46}, 0.05, 0.06, "Bip_Neck"},
          {{0, 0.93, 0.32}, 0.03, 0.035, "Bip_Chest"}}, kDark * 1.4f},
        {{{{0, 0.84, -0.52}, 0.035, 0.035, "Bip_Hips"},
          {{0, 0.83, -0.62}, 0.026, 0.026, "Bip_Tail1"},
          {{0, 0.74, -0.69}, 0.03, 0.03, "Bip_Tail1", "Bip_Tail2"},
          {{0, 0.62, -0.71}, 0.055, 0.055, "Bip_Tail2"},
          {{0, 0.49, -0.72}, 0.008, 0.008, "Bip_Tail2"}},
         [](Vector3 place, float) { return divided(kDark * 1.4f, kFur, place.y, 0.72, 0.03); }},
        {{{{0.145, 0.64, 0.32}, 0.1, 0.125, "Bip_*_Shoulder", "Bip_Chest"},
          {{0.15, 0.45, 0.325}, 0.074, 0.084, "Bip_*_Shoulder"},
          {{0.15, 0.30, 0.33}, 0.054, 0.056, "Bip_*_Shoulder", "Bip_*_Knee"},
          {{0.15, 0.18, 0.325}, 0.043, 0.044, "Bip_*_Knee"},
          {{0.15, 0.08, 0.32}, 0.048, 0.05, "Bip_*_Knee", "Bip_*_Forehoof"}}, stocking},
        {{{{0.145, 0.66, -0.34}, 0.11, 0.165, "Bip_*_Thigh", "Bip_Hips"},
          {{0.155, 0.47, -0.36}, 0.084, 0.11, "Bip_*_Thigh"},
          {{0.16, 0.31, -0.42}, 0.054, 0.06, "Bip_*_Thigh", "Bip_*_Hock"},
          {{0.16, 0.18, -0.41}, 0.043, 0.044, "Bip_*_Hock"},
          {{0.16, 0.08, -0.39}, 0.048, 0.05, "Bip_*_Hock", "Bip_*_Hindhoof"}}, stocking},
        hoof(0.15, 0.32, "Bip_*_Forehoof"),
        hoof(0.16, -0.39, "Bip_*_Hindhoof"),
    };
}

// `inside` is the distance to the nearest edge: the ends at z -0.22 and 0.18, or the lower border
// at y 0.65. At y 0.8 and z 0.16 it is min(0.02, 0.15) = 0.02, less than 0.035, so gold; at z 0 it
// is 0.15, so teal.
Vector3 blanket(Vector3 place, float) {
    const float inside = std::min(0.2f - std::abs(place.z + 0.02f), place.y - 0.65f);
    return divided(kGold, rgb(0x2a8c86), inside, 0.035);
}

// The layers depend on the body's size. In the middle the blanket reaches up to 0.955, above the
// back's 0.935, while its underside at 0.555 is hidden in the body, which goes down to 0.425. The
// girth shows below the blanket, since 0.264 is more than the body's 0.255, but less than the
// blanket's 0.268. A thicker body would push through them.
Tubes saddle() {
    const Vector3 leather = rgb(0x7a4526);
    return {
        {{{{0, 0.765, -0.22}, 0.262, 0.2, "Bip_Spine", "Bip_Hips"},
          {{0, 0.755, -0.02}, 0.268, 0.2, "Bip_Spine"},
          {{0, 0.765, 0.18}, 0.264, 0.205, "Bip_Spine", "Bip_Chest"}}, blanket, 0.05},
        {{{{0, 0.68, -0.05}, 0.264, 0.264, "Bip_Spine"},                                     // girth
          {{0, 0.68, 0.01}, 0.264, 0.264, "Bip_Spine"}}, leather, 0.02},
        {{{{0, 1.01, -0.21}, 0.11, 0.035, "Bip_Spine"},
          {{0, 0.95, -0.12}, 0.15, 0.045, "Bip_Spine"},
          {{0, 0.945, 0.06}, 0.13, 0.045, "Bip_Spine"},
          {{0, 1.00, 0.17}, 0.05, 0.035, "Bip_Spine"}}, leather},
        Sculptor::ball({0, 1.045, 0.195}, {0.03, 0.03, 0.03}, "Bip_Spine", kGold),
    };
}

// Bones add their turns to those of their parents. In `graze`, by the first numbers, the chest
// pitches by 10 and the shoulders by -14, which keeps the forelegs nearly upright; the neck's 76
// and the head's -32 then leave the head at 54.
std::vector<Sculptor::Clip> clips() {
    return {
        {"stat", 3, {{"Bip_Neck", kPitch, 0, 2},
                     {"Bip_Head", kYaw, 0, 7, 0.2},
                     {"Bip_*_Ear", kRoll, 0, 8, 0, 2},
                     {"Bip_Tail1", kYaw, 0, 16, 0, 2},
                     {"Bip_Tail2", kRoll, 0, -16, -0.15, 2}}},
        {"walk", 1, {{"Bip_Spine", kRise, -0.014, 0.008, 0.2, 2},
                     {"Bip_Spine", kRoll, 0, 1.5},
                     {"Bip_Neck", kPitch, 8, 3, 0, 2},
                     {"Bip_Head", kPitch, -5, -2, -0.1, 2},
                     {"Bip_*_Ear", kRoll, 0, 5, 0, 2},
                     {"Bip_Tail1", kYaw, 0, 12},
                     {"Bip_*_Shoulder", kPitch, -8, 22},
                     {"Bip_*_Knee", kPitch, 22, 22, -0.25},
                     {"Bip_*_Forehoof", kPitch, 0, 10, -0.15},
                     {"Bip_*_Thigh", kPitch, 3, 20, 0.4},
                     {"Bip_*_Hock", kPitch, -14, -16, 0.15},
                     {"Bip_*_Hindhoof", kPitch, 10, 12, 0.2}}},
        {"graze", 4, {{"Bip_Chest", kPitch, 10},
                      {"Bip_*_Shoulder", kPitch, -14},
                      {"Bip_Neck", kPitch, 76, 3, 0, 2},
                      {"Bip_Neck", kYaw, 0, 9},
                      {"Bip_Head", kPitch, -32, 3, 0, 8},
                      {"Bip_*_Ear", kRoll, 0, 10, 0, 3},
                      {"Bip_Tail1", kYaw, 0, 22, 0, 3},
                      {"Bip_Tail2", kRoll, 0, -20, -0.15, 3}}},
    };
}
// clang-format on

}  // namespace

// The bones have to be there before the parts and clips that name them, and `glb` comes after all
// that the file should hold.
FolderFiles beast_files() {
    Sculptor beast = skeleton();
    beast.add_part("body", body());
    beast.add_part("saddle", saddle());
    for (const Sculptor::Clip& clip : clips()) beast.add_clip(clip);
    return {{"beast.glb", beast.glb()}, {"model.json", std::string(kRecipe)}};
}

}  // namespace tools
