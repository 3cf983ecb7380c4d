/*
 * Turns the text of a recipe into a `ModelRecipe`, or throws at the first thing that it can't
 * accept. `parse` checks the members' names, reads the plain values, then the parts and clips, and
 * the baked figure last, since that copies parts already read. Materials are built in layers by
 * merge patches: the shared one, then the part's own. A baked material starts from that of the
 * first baked part.
 */
#include "tools/model_writer/model_recipe.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "engine/json_text.h"
#include "tools/recipe_member.h"

namespace tools {
namespace {

using Json = nlohmann::ordered_json;

// The first is a count, so layers end at 15, while 240 itself is allowed. The messages in
// `read_clip` and `read_baked` spell these limits out and must change with them.
constexpr int kMostLayers = 16, kMostFps = 240;

// Absent members take defaults, so without this check a misspelt one would be passed over in
// silence.
void check_members(const Json& object, std::initializer_list<std::string_view> known) {
    if (!object.is_object()) throw std::runtime_error(object.dump() + " should be an object");
    for (const auto& member : object.items()) {
        if (std::ranges::find(known, member.key()) != known.end()) continue;
        throw std::runtime_error("unknown member \"" + member.key() + "\"");
    }
}

// Names become parts of file names.
const std::string& checked_name(const std::string& name) {
    const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '_' || c == '-'; };
    // `all_of` holds for an empty name, so that needs its own test.
    if (!name.empty() && std::ranges::all_of(name, plain)) return name;
    throw std::runtime_error("the name \"" + name + "\" may have letters, digits, _ and - only");
}

float yaw_for(const std::string& front) {
    const std::map<std::string, float> yaws{{"+z", -90}, {"-z", 90}, {"+x", 0}, {"-x", 180}};
    if (!yaws.contains(front)) throw std::runtime_error("the front is +z, -z, +x or -x");
    return yaws.at(front);  // the file's +x is the engine's -x
}

// `material` is a copy of the shared one, and the part's patch goes over it. A null in the patch
// removes a member: {"shader": "A", "x": 1} patched with {"x": null} leaves {"shader": "A"}. The
// shader is looked for only afterwards, so either layer may name it.
ModelRecipe::Part read_part(const std::string& name, const Json& in, Json material) {
    check_members(in, {"mesh", "surface", "material"});
    material.merge_patch(member(in, "material", Json::object()));
    if (!material.contains("shader")) {
        throw std::runtime_error("the material of \"" + name + "\" names no shader");
    }
    ModelRecipe::Part part{checked_name(name), member(in, "mesh", name), {}, {}};
    part.material = std::move(material);
    if (in.contains("surface")) part.surface = member(in, "surface", "");
    return part;
}

ModelRecipe::Clip read_clip(const std::string& name, const Json& in) {
    check_members(in, {"from", "loop", "layer"});
    // Checked as a double before it is cut to a whole number: 2.7 becomes 2, but -0.5 is refused
    // rather than becoming 0.
    const double layer = member(in, "layer", 0.0);
    if (layer < 0 || layer >= kMostLayers) throw std::runtime_error("layers go from 0 to 15");
    if (name == "null" || name.find("_tmp") != name.npos) {
        throw std::runtime_error("the client can't play a clip named \"" + name + "\"");
    }
    return {checked_name(name), member(in, "from", name), member(in, "loop", false), int(layer)};
}

ModelRecipe::Baked read_baked(const Json& in, const std::vector<ModelRecipe::Part>& all) {
    check_members(in, {"parts", "material", "fps"});
    const double fps = member(in, "fps", 30.0);
    if (fps < 1 || fps > kMostFps) throw std::runtime_error("\"fps\" goes from 1 to 240");
    // Without "parts" all of them are baked. With it the list starts empty and is filled by name,
    // so an empty list is an error and doesn't mean all.
    ModelRecipe::Baked baked{in.contains("parts") ? decltype(baked.parts)() : all, {}, int(fps)};
    for (const std::string& name : member(in, "parts", std::vector<std::string>())) {
        const auto part = std::ranges::find(all, name, &ModelRecipe::Part::name);
        if (part == all.end()) throw std::runtime_error("no part is named \"" + name + "\"");
        baked.parts.push_back(*part);
    }
    if (baked.parts.empty()) throw std::runtime_error("there is no part to bake");
    if (!in.contains("material") || !in["material"].contains("shader")) {
        throw std::runtime_error("the baked material names no shader");
    }
    // Only the first part's material is taken over, so the order of "parts" matters. Its shader is
    // dropped, which is why the baked material has to name one itself.
    baked.material = baked.parts[0].material;
    baked.material.erase("shader");
    baked.material.merge_patch(in["material"]);
    return baked;
}

}  // namespace

ModelRecipe ModelRecipe::parse(std::string_view text) {
    const Json in = engine::parse_json<Json>(text);
    check_members(in, {"front", "scale", "material", "parts", "clips", "split", "folder",
                       "absolutePaths", "pictureQuality", "baked"});
    ModelRecipe recipe;
    recipe.yaw = yaw_for(member(in, "front", "+z"));
    recipe.scale = member(in, "scale", 1.0f);
    if (!(recipe.scale > 0)) throw std::runtime_error("the scale must be above 0");
    recipe.split = member(in, "split", false);
    recipe.folder = member(in, "folder", "model/characters");
    recipe.absolute_paths = member(in, "absolutePaths", false);
    // Out of range is pulled in, not refused: 120 gives 100, and 84.9 is cut to 84.
    recipe.picture_quality = int(std::clamp(member(in, "pictureQuality", 85.0), 0.0, 100.0));
    const Json none = Json::object();
    // These need names of their own: `items()` only refers to its object, and a temporary would be
    // gone before the loop ran.
    const Json parts = member(in, "parts", none), clips = member(in, "clips", none);
    for (const auto& part : parts.items()) {
        recipe.parts.push_back(read_part(part.key(), part.value(), member(in, "material", none)));
    }
    for (const auto& clip : clips.items()) {
        recipe.clips.push_back(read_clip(clip.key(), clip.value()));
    }
    if (in.contains("baked")) recipe.baked = read_baked(in["baked"], recipe.parts);
    return recipe;
}

}  // namespace tools
