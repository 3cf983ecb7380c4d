/*
 * Models a person with hair, two coats, a sword and six clips, and also hair and coats for a
 * guest, each returned as a binary glTF file with its recipe. `hero_files` and `guest_files` both
 * start from `skeleton` and then add their parts; the hero alone gets a body and clips. `coat`
 * cuts the clothes for both, so a change to it or to the bones reaches both figures. Hair and
 * clothes are slightly larger shapes around the body, so their measures have to change together
 * with it.
 */
#include <cmath>

#include "tools/sample_figures/sample_figures.h"
#include "tools/sample_figures/sculptor.h"

namespace tools {
namespace {

using engine::Vector3;
using Tubes = std::vector<Sculptor::Tube>;
using enum Sculptor::Wave::Motion;

// The names are those that `hero_files` and `clips` use. `wave` and `strike` have no loop here,
// and they are also the two clips that end with `true` in `clips`, so change both places together.
constexpr std::string_view kRecipe = R"({
    "material": {"shader": {"asset": "character", "bundle": "shader/model.kessab"}},
    "parts": {"body": {}, "hair": {}, "coat": {}, "coat2": {}, "sword": {}},
    "clips": {"stat": {"loop": true}, "walk": {"loop": true}, "wave": {}, "ride": {"loop": true},
              "strike": {}, "dash": {"loop": true}}
}
)";

// `guest_files` adds neither a body nor clips, so none are listed.
constexpr std::string_view kGuestRecipe = R"({
    "material": {"shader": {"asset": "character", "bundle": "shader/model.kessab"}},
    "parts": {"hair": {}, "hair2": {}, "coat": {}, "coat2": {}}
}
)";

constexpr Vector3 kSkin = rgb(0xf6c9a4), kBlush = rgb(0xf2a08c), kHair = rgb(0x8a4424),
                  kLeather = rgb(0x6b4429), kGold = rgb(0xf2c14e), kInk = rgb(0x2a1e24),
                  kWhite = rgb(0xffffff);

// clang-format off
Sculptor skeleton() {
    // Places count from the figure's origin, as those of knots do, so moving a joint means moving
    // the knots around it. A line with a star makes a left and a right bone, which is why
    // `Bip_Prop1` can hang from `Bip_R_Hand`; the right side has positive x. `sword` repeats the
    // place of `Bip_Prop1`.
    return Sculptor({
        {"Bip_Pelvis",     "",               {0, 0.80, 0}},
        {"Bip_Spine",      "Bip_Pelvis",     {0, 0.92, 0}},
        {"Bip_Chest",      "Bip_Spine",      {0, 1.06, 0}},
        {"Bip_Neck",       "Bip_Chest",      {0, 1.23, 0}},
        {"Bip_Head",       "Bip_Neck",       {0, 1.31, 0}},
        {"Bip_Ponytail1",  "Bip_Head",       {0, 1.60, -0.17}},
        {"Bip_Ponytail2",  "Bip_Ponytail1",  {0, 1.58, -0.29}},
        {"Bip_Ponytail3",  "Bip_Ponytail2",  {0, 1.43, -0.34}},
        {"Bip_Ponytail4",  "Bip_Ponytail3",  {0, 1.27, -0.32}},
        {"Bip_*_UpperArm", "Bip_Chest",      {0.18, 1.16, 0}},
        {"Bip_*_Forearm",  "Bip_*_UpperArm", {0.25, 0.96, -0.01}},
        {"Bip_*_Hand",     "Bip_*_Forearm",  {0.29, 0.78, 0.02}},
        {"Bip_Prop1",      "Bip_R_Hand",     {0.30, 0.72, 0.03}},
        {"Bip_*_Thigh",    "Bip_Pelvis",     {0.08, 0.77, 0}},
        {"Bip_*_Calf",     "Bip_*_Thigh",    {0.09, 0.43, 0.01}},
        {"Bip_*_Foot",     "Bip_*_Calf",     {0.09, 0.09, 0}},
    });
}

// `abs` folds the face in half, so that one centre serves both cheeks; blush gives way to skin at
// about 0.02 from it.
Vector3 face(Vector3 place, float) {
    const float from_cheek = glm::distance(Vector3(std::abs(place.x), place.y, place.z), {0.1, 1.395, 0.125});
    return divided(kBlush, kSkin, from_cheek, 0.02, 0.025);
}

// Each layer of the eye comes further forward than the last, or it would vanish inside: the white
// ends at z 0.157, the dark at 0.161 and the gleam at 0.163. The trousers stop at y 0.30 inside
// the boots, which begin at 0.32 and are wider, so that the open end is hidden.
Tubes body() {
    const Vector3 trousers = rgb(0x4a4658);
    return {
        Sculptor::ball({0, 1.46, 0.005}, {0.165, 0.175, 0.16}, "Bip_Head", face),
        Sculptor::ball({0.163, 1.44, 0}, {0.02, 0.036, 0.026}, "Bip_Head", kSkin),          // ear
        Sculptor::ball({0, 1.415, 0.158}, {0.016, 0.014, 0.016}, "Bip_Head", kSkin * 0.96f),  // nose
        Sculptor::ball({0.062, 1.452, 0.143}, {0.029, 0.034, 0.014}, "Bip_Head", kWhite),
        Sculptor::ball({0.059, 1.451, 0.151}, {0.019, 0.026, 0.010}, "Bip_Head", kInk),
        Sculptor::ball({0.064, 1.462, 0.159}, {0.006, 0.007, 0.004}, "Bip_Head", kWhite),
        {{{{0.035, 1.502, 0.157}, 0.005, 0.005, "Bip_Head"},                                 // brow
          {{0.065, 1.509, 0.146}, 0.007, 0.007, "Bip_Head"},
          {{0.095, 1.500, 0.132}, 0.004, 0.004, "Bip_Head"}}, kHair * 0.7f},
        {{{{0.001, 1.366, 0.140}, 0.005, 0.005, "Bip_Head"},                                 // smile
          {{0.020, 1.369, 0.140}, 0.005, 0.005, "Bip_Head"},
          {{0.038, 1.379, 0.141}, 0.003, 0.003, "Bip_Head"}}, rgb(0xa8483f)},
        {{{{0, 1.19, 0}, 0.055, 0.055, "Bip_Chest"},
          {{0, 1.26, 0}, 0.048, 0.048, "Bip_Neck"},
          {{0, 1.34, 0}, 0.05, 0.05, "Bip_Head"}}, kSkin},
        {{{{0, 0.78, 0}, 0.13, 0.09, "Bip_Pelvis"},                                          // shirt
          {{0, 0.92, 0}, 0.11, 0.08, "Bip_Spine"},
          {{0, 1.14, 0}, 0.13, 0.08, "Bip_Chest"}}, rgb(0xeee4cf), 0.8},
        {{{{0.17, 1.15, 0}, 0.04, 0.04, "Bip_*_UpperArm"},
          {{0.25, 0.96, -0.01}, 0.036, 0.036, "Bip_*_UpperArm", "Bip_*_Forearm"},
          {{0.27, 0.87, 0.005}, 0.035, 0.035, "Bip_*_Forearm"},
          {{0.29, 0.78, 0.02}, 0.028, 0.028, "Bip_*_Forearm", "Bip_*_Hand"}}, kSkin},
        Sculptor::ball({0.298, 0.735, 0.025}, {0.034, 0.058, 0.045}, "Bip_*_Hand", kSkin),
        {{{{0.288, 0.76, 0.05}, 0.016, 0.016, "Bip_*_Hand"},                                 // thumb
          {{0.280, 0.73, 0.078}, 0.014, 0.014, "Bip_*_Hand"}}, kSkin},
        {{{{0.07, 0.76, 0}, 0.07, 0.075, "Bip_*_Thigh", "Bip_Pelvis"},
          {{0.085, 0.58, 0.005}, 0.07, 0.073, "Bip_*_Thigh"},
          {{0.09, 0.43, 0.01}, 0.057, 0.06, "Bip_*_Thigh", "Bip_*_Calf"},
          {{0.09, 0.30, 0.005}, 0.048, 0.05, "Bip_*_Calf"}}, trousers},
        {{{{0.09, 0.32, 0.005}, 0.061, 0.063, "Bip_*_Calf"},                                 // boot
          {{0.09, 0.17, 0}, 0.051, 0.053, "Bip_*_Calf"},
          {{0.09, 0.06, 0}, 0.051, 0.055, "Bip_*_Foot"}}, kLeather, 0.4},
        {{{{0.09, 0.35, 0.006}, 0.071, 0.073, "Bip_*_Calf"},
          {{0.09, 0.30, 0.005}, 0.067, 0.069, "Bip_*_Calf"}}, kLeather * 1.35f, 0.25},
        {{{{0.09, 0.052, -0.015}, 0.052, 0.052, "Bip_*_Foot"},
          {{0.093, 0.048, 0.06}, 0.058, 0.048, "Bip_*_Foot"},
          {{0.096, 0.04, 0.115}, 0.05, 0.04, "Bip_*_Foot"}}, kLeather},
    };
}

Vector3 strands(Vector3 place, float) {
    const float streak = std::sin(std::atan2(place.x, place.z + 0.06f) * 23);
    const float shine = std::exp(-std::pow((place.y - 1.6f) * 22, 2.0f));
    return kHair * (0.95f + 0.07f * streak + 0.3f * shine);
}

// The cap is larger than the head, 0.178 against 0.165, but its centre lies further back: it ends
// at z 0.142, where the head reaches 0.165, so the face stays free. The ponytail's inner knots
// share neighbouring bones and so bend with both, though no clip here moves these bones.
Tubes hair() {
    const auto lock = [](Vector3 root, Vector3 middle, Vector3 tip, float width) {
        return Sculptor::Tube{{{root, width * 0.8f, 0.025, "Bip_Head"},
                               {middle, width, 0.028, "Bip_Head"},
                               {tip, 0.007, 0.006, "Bip_Head"}}, kHair * 1.08f};
    };
    return {
        Sculptor::ball({0, 1.495, -0.03}, {0.178, 0.178, 0.172}, "Bip_Head", strands),
        lock({0, 1.64, 0.05}, {0, 1.595, 0.128}, {0, 1.525, 0.163}, 0.045),
        lock({0.03, 1.635, 0.04}, {0.07, 1.59, 0.112}, {0.10, 1.52, 0.133}, 0.043),
        lock({0.09, 1.60, 0.02}, {0.142, 1.53, 0.06}, {0.148, 1.40, 0.065}, 0.03),
        {{{{0, 1.59, -0.15}, 0.035, 0.035, "Bip_Head"},
          {{0, 1.615, -0.22}, 0.04, 0.04, "Bip_Ponytail1"},
          {{0, 1.57, -0.30}, 0.064, 0.058, "Bip_Ponytail1", "Bip_Ponytail2"},
          {{0, 1.43, -0.34}, 0.068, 0.058, "Bip_Ponytail2", "Bip_Ponytail3"},
          {{0, 1.27, -0.32}, 0.042, 0.036, "Bip_Ponytail3", "Bip_Ponytail4"},
          {{0, 1.14, -0.34}, 0.006, 0.006, "Bip_Ponytail4"}},
         [](Vector3 place, float along) {
             // Streaks follow the hanging hair, one for each 0.033 of x (2 pi / 190), so about
             // four across its greatest width of 0.136. The hair gets lighter with `along`.
             return kHair * (0.9f + 0.07f * std::sin(place.x * 190) + 0.35f * along);
         }},
        {{{{0, 1.598, -0.175}, 0.047, 0.047, "Bip_Head"},                                    // ribbon
          {{0, 1.609, -0.205}, 0.047, 0.047, "Bip_Head"}}, kGold, 0.25},
    };
}

// `hem` is the height of the lower end and has to stay below the next knot, at 0.76; the calls
// pass 0.5 to 0.63. The two lowest knots follow the pelvis alone, so the legs swing inside the
// skirt and need the room that its flare to 0.205 gives.
Tubes coat(Vector3 cloth, Vector3 trim, Vector3 collar, float hem) {
    // Captures by value, since this function lives on in the tubes when `coat` has returned and
    // its parameters are gone.
    const auto tunic = [=](Vector3 place, float) {
        // The absolute sine makes 18 arches around the body, so the trim's upper edge moves
        // between 0.025 and 0.05 above the hem.
        const float diamonds = std::abs(std::sin(std::atan2(place.x, place.z) * 9)) * 0.025f;
        // Darker towards the hem: with a hem at 0.63 the factor is 0.78 there, and 0.78 + 0.45 *
        // 0.605 = 1.05 at the neck's 1.235.
        const Vector3 shaded = cloth * (0.78f + 0.45f * (place.y - hem));
        // Without the test of z, the stripe would run down the back too.
        const Vector3 front = place.z > 0 ? divided(trim, shaded, std::abs(place.x), 0.016) : shaded;
        return divided(trim, front, place.y, hem + 0.025f + diamonds);
    };
    // At equal heights these have to stay wider than what `body` has there: the sleeve starts with
    // 0.062 where the arm has 0.04. Otherwise skin or shirt would show through the cloth.
    return {
        {{{{0, hem, 0}, 0.205, 0.185, "Bip_Pelvis"},
          {{0, 0.76, 0}, 0.172, 0.135, "Bip_Pelvis"},
          {{0, 0.90, 0}, 0.13, 0.102, "Bip_Pelvis", "Bip_Spine"},
          {{0, 1.06, 0.003}, 0.155, 0.115, "Bip_Spine", "Bip_Chest"},
          {{0, 1.17, 0}, 0.162, 0.1, "Bip_Chest"},
          {{0, 1.235, 0}, 0.08, 0.065, "Bip_Chest"}}, tunic, 0.05},
        {{{{0.165, 1.155, 0}, 0.062, 0.064, "Bip_*_UpperArm"},                               // sleeve
          {{0.215, 1.06, -0.005}, 0.054, 0.056, "Bip_*_UpperArm"},
          {{0.25, 0.96, -0.01}, 0.048, 0.05, "Bip_*_UpperArm", "Bip_*_Forearm"},
          {{0.272, 0.865, 0.006}, 0.046, 0.048, "Bip_*_Forearm"}}, cloth},
        {{{{0.270, 0.87, 0.005}, 0.053, 0.055, "Bip_*_Forearm"},                             // cuff
          {{0.282, 0.815, 0.014}, 0.057, 0.059, "Bip_*_Forearm"}}, trim, 0.2},
        {{{{0, 0.865, 0}, 0.146, 0.116, "Bip_Pelvis", "Bip_Spine"},                          // belt
          {{0, 0.915, 0}, 0.139, 0.111, "Bip_Pelvis", "Bip_Spine"}}, kLeather, 0.1},
        Sculptor::ball({0, 0.89, 0.114}, {0.034, 0.034, 0.012}, "Bip_Spine", kGold),
        Sculptor::ball({0, 1.235, 0}, {0.115, 0.045, 0.1}, "Bip_Chest", collar),
    };
}

// Red, with a collar of fur and plates on the shoulders.
Tubes festive_coat() {
    Tubes tubes = coat(rgb(0xc8372d), kGold, rgb(0xfaf3e3), 0.58);
    tubes.push_back(Sculptor::ball({0.19, 1.185, 0}, {0.088, 0.05, 0.082}, "Bip_*_UpperArm", kGold));
    // `ball` was given one bone, the arm's. With the chest as the other, the plates don't follow a
    // raised arm all the way. This has to come right after `push_back`, while `back` is still the
    // plates.
    for (Sculptor::Knot& knot : tubes.back().knots) knot.other_bone = "Bip_Chest";
    return tubes;
}

// The guest's: short, below a straw hat with a ribbon.
Tubes guest_hair() {
    const Vector3 dark = rgb(0x3a2530), straw = rgb(0xe8cd86);
    const auto lock = [dark](Vector3 root, Vector3 middle, Vector3 tip) {
        return Sculptor::Tube{{{root, 0.05, 0.05, "Bip_Head"},
                               {middle, 0.055, 0.07, "Bip_Head"},
                               {tip, 0.03, 0.04, "Bip_Head"}}, dark * 1.15f};
    };
    // The hat's pieces overlap so that no gap shows: the ribbon goes from y 1.59 to 1.655 and the
    // crown starts at 1.65. The ribbon's 0.18 to 0.185 keeps it outside the crown's 0.178.
    return {
        Sculptor::ball({0, 1.495, -0.035}, {0.18, 0.178, 0.168}, "Bip_Head", dark),
        lock({0.14, 1.56, -0.02}, {0.165, 1.43, -0.02}, {0.155, 1.30, 0.01}),
        {{{{0, 1.55, -0.13}, 0.15, 0.07, "Bip_Head"},
          {{0, 1.40, -0.13}, 0.165, 0.07, "Bip_Head"},
          {{0, 1.29, -0.11}, 0.12, 0.05, "Bip_Head"}}, dark},
        {{{{0, 1.575, -0.02}, 0.33, 0.32, "Bip_Head"},                                       // brim
          {{0, 1.60, -0.02}, 0.31, 0.30, "Bip_Head"}}, straw * 0.95f, 0.2},
        {{{{0, 1.59, -0.02}, 0.185, 0.185, "Bip_Head"},
          {{0, 1.655, -0.02}, 0.18, 0.18, "Bip_Head"}}, rgb(0xd8604a), 0.1},
        {{{{0, 1.65, -0.02}, 0.178, 0.178, "Bip_Head"},
          {{0, 1.73, -0.02}, 0.155, 0.155, "Bip_Head"}}, straw, 0.4},
    };
}

// Fair, in a bun that a ribbon holds.
Tubes guest_bun() {
    const Vector3 fair = rgb(0xe6b45c);
    // By value again, because the tubes keep this function longer than `fair` exists here. As in
    // the hero's hair, a whole factor, 21, avoids a seam at the back.
    const auto strands = [fair](Vector3 place, float) {
        return fair * (0.94f + 0.08f * std::sin(std::atan2(place.x, place.z + 0.06f) * 21));
    };
    return {
        Sculptor::ball({0, 1.495, -0.03}, {0.178, 0.178, 0.172}, "Bip_Head", strands),
        {{{{0.02, 1.64, 0.06}, 0.04, 0.025, "Bip_Head"},
          {{0.09, 1.59, 0.115}, 0.045, 0.028, "Bip_Head"},
          {{0.145, 1.48, 0.075}, 0.012, 0.01, "Bip_Head"}}, fair * 1.06f},
        {{{{0, 1.64, -0.09}, 0.075, 0.075, "Bip_Head"},
          {{0, 1.675, -0.105}, 0.07, 0.07, "Bip_Head"}}, rgb(0x4fb3a5), 0.3},
        Sculptor::ball({0, 1.725, -0.12}, {0.092, 0.08, 0.09}, "Bip_Head", fair * 1.04f),
    };
}

// It points along its bone's z, as a weapon's trail does.
Tubes sword() {
    // Knots are set from the place of `Bip_Prop1` in `skeleton`, so z 0 is in the hand and both
    // have to move together. The tip, at 0.76, ends up at z 0.79.
    const auto at = [](float z, float width, float depth) {
        return Sculptor::Knot{{0.30, 0.72, 0.03f + z}, width, depth, "Bip_Prop1"};
    };
    // The grip runs through the hand from -0.08 to 0.07, where guard and then blade begin. As the
    // tubes lie along z, depth points up and down: the guard's 0.095 makes it a crossbar. The
    // blade changes colour at y 0.72, its middle line, so its lower half is darker than the upper
    // one.
    return {
        {{at(-0.08, 0.017, 0.017), at(0.07, 0.017, 0.017)}, kLeather * 0.7f},
        {{at(-0.10, 0.026, 0.026), at(-0.095, 0.026, 0.026)}, kGold},
        {{at(0.07, 0.024, 0.095), at(0.09, 0.024, 0.095)}, kGold, 0.5},
        {{at(0.09, 0.01, 0.038), at(0.35, 0.01, 0.04), at(0.62, 0.009, 0.036), at(0.76, 0.002, 0.003)},
         [](Vector3 place, float) { return divided(rgb(0xaebccb), rgb(0xf0f6fb), place.y, 0.72); }},
    };
}

// Parents carry their children, so turns add up or cancel. In `ride` the calves' pitch of 58
// undoes the thighs' -58, and in `dash` the head's -20 takes back most of the spine's 28. In
// `strike` the spine and the chest swing by 22 each, with equal timing, so the chest gets 44 in
// all. The pelvis is the root, and its rise moves the whole figure: -0.66 in `ride` brings it from
// 0.80 down to 0.14.
std::vector<Sculptor::Clip> clips() {
    return {
        {"stat", 3, {{"Bip_Pelvis", kRise, -0.004, 0.003},
                     {"Bip_Chest", kPitch, 0, -1.5},
                     {"Bip_Head", kPitch, 0, 1.5, -0.1},
                     {"Bip_*_UpperArm", kRoll, -3, 1},
                     {"Bip_*_Forearm", kPitch, -10, 2},
                     {"Bip_*_Thigh", kRoll, 2},
                     {"Bip_*_Foot", kRoll, -2},
                     {"Bip_Prop1", kPitch, 48}}},
        {"walk", 0.9, {{"Bip_Pelvis", kRise, -0.022, 0.018, 0.25, 2},
                       {"Bip_Pelvis", kYaw, 0, 5},
                       {"Bip_Spine", kPitch, 3},
                       {"Bip_Chest", kYaw, 0, -10},
                       {"Bip_Head", kYaw, 0, 4},
                       {"Bip_*_Thigh", kPitch, -10, 25},
                       {"Bip_*_Calf", kPitch, 26, 23, -0.18},
                       {"Bip_*_Foot", kPitch, -6, 9, -0.1},
                       {"Bip_*_UpperArm", kPitch, 2, -26},
                       {"Bip_*_Forearm", kPitch, -24, -13, -0.05},
                       {"Bip_Prop1", kPitch, 40}}},
        {"wave", 2, {{"Bip_R_UpperArm", kRoll, 92},
                     {"Bip_R_Forearm", kRoll, 58, 20, 0, 4},
                     {"Bip_R_Hand", kYaw, 80},
                     {"Bip_L_Forearm", kPitch, -12},
                     {"Bip_Chest", kRoll, 5},
                     {"Bip_Head", kRoll, 4, 2, 0, 2}}, true},
        {"ride", 1.8, {{"Bip_Pelvis", kRise, -0.66},
                       {"Bip_Spine", kPitch, 4, 1.5, 0, 2},
                       {"Bip_*_Thigh", kPitch, -58},
                       {"Bip_*_Thigh", kYaw, 58},
                       {"Bip_*_Calf", kPitch, 58},
                       {"Bip_*_UpperArm", kPitch, -25},
                       {"Bip_*_UpperArm", kYaw, -28},
                       {"Bip_*_Forearm", kPitch, -45, 3}}},
        {"strike", 0.6, {{"Bip_Pelvis", kRise, -0.05},
                         {"Bip_Spine", kYaw, 0, 22, 0.05},
                         {"Bip_Spine", kPitch, 8},
                         {"Bip_Chest", kYaw, 0, 22, 0.05},
                         {"Bip_R_UpperArm", kPitch, -88, -22, 0.05},
                         {"Bip_R_UpperArm", kYaw, 20, 58},
                         {"Bip_Prop1", kPitch, 75},
                         {"Bip_L_UpperArm", kPitch, 30},
                         {"Bip_R_Thigh", kPitch, -35},
                         {"Bip_L_Thigh", kPitch, 12},
                         {"Bip_*_Calf", kPitch, 25}}, true},
        {"dash", 0.4, {{"Bip_Pelvis", kRise, -0.07, 0.02, 0.25, 2},
                       {"Bip_Spine", kPitch, 28},
                       {"Bip_Head", kPitch, -20},
                       {"Bip_*_Thigh", kPitch, -18, 48},
                       {"Bip_*_Calf", kPitch, 50, 40, -0.18},
                       {"Bip_*_UpperArm", kPitch, 45},
                       {"Bip_Prop1", kPitch, 80}}},
    };
}
// clang-format on

}  // namespace

// The name given to a part is its key in the recipe. `glb` comes after the last part and clip, so
// that the file holds them all.
FolderFiles hero_files() {
    Sculptor hero = skeleton();
    hero.add_part("body", body());
    hero.add_part("hair", hair());
    hero.add_part("coat", coat(rgb(0x2f7fc1), rgb(0xf4ead2), rgb(0xf08a3c), 0.63));
    hero.add_part("coat2", festive_coat());
    hero.add_part("sword", sword());
    for (const Sculptor::Clip& clip : clips()) hero.add_clip(clip);
    return {{"hero.glb", hero.glb()}, {"model.json", std::string(kRecipe)}};
}

// These parts are placed around the hero's joints and measures, as there is no body here to fit
// them to. The hems, at 0.5 and 0.56, hang lower than the hero's 0.63 and 0.58.
FolderFiles guest_files() {
    Sculptor guest = skeleton();
    guest.add_part("hair", guest_hair());
    guest.add_part("hair2", guest_bun());
    guest.add_part("coat", coat(rgb(0x3f9c72), rgb(0xfaf0d7), rgb(0xfaf0d7), 0.5));
    guest.add_part("coat2", coat(rgb(0x7a52ad), rgb(0xf7d9e3), rgb(0xf3a6bd), 0.56));
    return {{"guest.glb", guest.glb()}, {"model.json", std::string(kGuestRecipe)}};
}

}  // namespace tools
