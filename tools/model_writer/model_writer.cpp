/*
 * Reads a recipe and the one glTF file beside it, and cuts the figure into named bundles of files.
 * `write_model` parses the recipe, builds a `Figure` from the glTF file and lets a `Cutter`
 * collect the bundles in a map: the parts with their materials and pictures, then the skeleton,
 * the animation set and the baked object. The bundles refer to each other by name, so the names
 * that the methods put together must agree. `size_of` measures the finished bundles by reading
 * their meshes back.
 */
#include "tools/model_writer/model_writer.h"

#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "engine/box.h"
#include "tools/model_writer/baker.h"
#include "tools/webp_file.h"

namespace tools {
namespace {

namespace gltf = engine::gltf;
using Json = nlohmann::ordered_json;
using Bundles = std::map<std::string, BundleFiles>;

constexpr const char* kRecipeFile = "model.json";

// A view, not a copy: the text must outlive it.
std::span<const std::uint8_t> bytes_of(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

std::string glb_of(const gltf::Document& document) {
    const std::vector<std::uint8_t> file = gltf::write_glb(document);
    gltf::read(file);  // what the client would refuse is refused now
    return {file.begin(), file.end()};
}

Json asset(const std::string& name) { return {{"asset", name}}; }

// The client finds a material by its bundle's name with every "_mat" taken out.
std::string material_in(std::string bundle) {
    // `at` stays where the text was cut out, so a "_mat" that follows directly is found too:
    // "hero_a_mat_mat" becomes "hero_a".
    for (std::size_t at = 0; (at = bundle.find("_mat", at)) != bundle.npos;) bundle.erase(at, 4);
    return bundle;
}

// The figure's colour is the base and the recipe goes over it, so a "_Color" under the recipe's
// "numbers" wins, and its other numbers are added beside it.
Json material_of(const gltf::Surface& surface, const Json& besides) {
    const auto [r, g, b, a] = surface.color;
    Json material;
    material["numbers"]["_Color"] = {r, g, b, a};
    material.merge_patch(besides);
    return material;
}

// Works once: `cut` moves the bundles out. It keeps references to the name, recipe and figure,
// which must outlive it.
class Cutter {
public:
    Cutter(const std::string& name, const ModelRecipe& recipe, const Figure& figure)
        : name_(name), recipe_(recipe), figure_(figure), document_(figure.document()) {}

    Bundles cut() {
        for (const ModelRecipe::Part& wanted : recipe_.parts) {
            const Figure::Part part = figure_.part(wanted);
            add_mesh(name_ + "_" + wanted.name, part);
            add_material(name_ + "_" + wanted.name + "_mat", wanted, part.surface);
        }
        if (!figure_.is_prop()) add_skeleton();
        // A prop whose recipe asks for clips comes here too, so that `Figure::clip` is asked for
        // them and they aren't dropped without a word.
        if (!figure_.is_prop() || !recipe_.clips.empty()) add_animation_set();
        if (recipe_.baked) add_baked(name_ + "_baked");
        return std::move(bundles_);
    }

private:
    // `emplace` keeps what is there, so a clash is noticed and nothing is overwritten. For a
    // figure "hero", the parts "a" and "a_mat" clash: the material of the first and the mesh of
    // the second would both be "hero_a_mat".
    void add(const std::string& bundle, BundleFiles files) {
        if (!bundles_.emplace(bundle, std::move(files)).second) {
            throw std::runtime_error("two bundles would be named \"" + bundle + "\"");
        }
    }

    std::string path_of(const std::string& bundle) const {
        return recipe_.folder + "/" + bundle + ".kessab";
    }

    Json bone(int index) const {
        const gltf::Node& node = document_.nodes[std::size_t(index)];
        const engine::Quaternion& turn = node.rotation;
        Json object{{"name", node.name},
                    {"position", {node.position.x, node.position.y, node.position.z}},
                    {"rotation", {turn.x, turn.y, turn.z, turn.w}},
                    {"scale", {node.scale.x, node.scale.y, node.scale.z}}};
        // Looks through all nodes for those with this parent, and calls itself for each. The root
        // is the last node, so the bound leaves it out. A node that is no bone is dropped with all
        // that hangs below it. "children" appears with the first push, so a leaf has no such
        // member.
        for (int child = 0; child < figure_.root(); ++child) {
            if (document_.nodes[std::size_t(child)].parent == index && figure_.is_bone(child)) {
                object["children"].push_back(bone(child));
            }
        }
        return object;
    }

    void add_skeleton() {
        Json object{{"name", "characterbase"}};
        // Index 0 turns the null into an array of one. A braced {{"class", ...}} would be taken
        // for an object instead.
        object["components"][0]["class"] = "SkinnedMeshRenderer";
        object["children"][0] = bone(figure_.root());
        add(name_ + "_bone", {{"characterbase.object.json", object.dump(1)}});
    }

    // Makes three files that lead to each other: the record names the object, which is called like
    // the bundle, and the object's component names the mesh.
    void add_mesh(const std::string& bundle, const Figure::Part& part) {
        const std::string mesh = bundle + "_mesh";
        gltf::Document file;
        file.shapes = {{mesh, part.mesh, {}}};
        gltf::Node holder{.name = mesh, .shape = 0};
        Json names = Json::array(), components = Json::array();
        if (part.bones.empty()) {
            components.push_back({{"class", "MeshFilter"}, {"mesh", asset(mesh)}});
            components.push_back({{"class", "MeshRenderer"}});
        } else {
            components.push_back({{"class", "SkinnedMeshRenderer"}, {"mesh", asset(mesh)}});
            // All nodes go along, not just this part's bones, so that `part.bones` still holds the
            // right indices. The holder is pushed after them for the same reason: in front, it
            // would shift each index by one.
            file.nodes = bare_nodes();
            file.skins = {{part.bones, part.mesh.bind_poses}};
            holder.skin = 0;
        }
        file.nodes.push_back(holder);
        // In the order of `part.bones`, which is also the order of the skin's joints, so the n-th
        // name belongs to the n-th joint. A prop gets an empty list.
        for (const int bone : part.bones) names.push_back(document_.nodes[std::size_t(bone)].name);
        const Json record{
            {"class", "MeshHolder"}, {"BoneContent", names}, {"MeshContent", asset(bundle)}};
        const Json object{{"name", bundle}, {"components", components}};
        add(bundle, {{"meshHolder.record.json", record.dump(1)},
                     {bundle + ".object.json", object.dump(1)},
                     {mesh + ".mesh.glb", glb_of(file)}});
    }

    void add_material(const std::string& bundle, const ModelRecipe::Part& wanted,
                      const gltf::Surface& surface) {
        const Json material = material_of(surface, wanted.material);
        Json textures = Json::object();
        // A negative index means that the surface has no such picture. The file of textures is
        // written even if it stays empty.
        if (surface.picture >= 0) textures["_MainTex"] = texture(surface.picture);
        if (surface.normal_picture >= 0) textures["_NormalMap"] = texture(surface.normal_picture);
        const std::string name = material_in(bundle);
        add(bundle,
            {{name + ".material.json", material.dump(1)}, {name + "_info.json", textures.dump(1)}});
    }

    engine::Image image(int picture) const {
        const auto& [name, file] = document_.pictures[std::size_t(picture)];
        if (auto image = engine::decode_image(file)) return std::move(*image);
        // An empty file is reported as missing, any other that can't be decoded as damaged. A
        // picture without a name goes by its index.
        throw std::runtime_error(
            "the picture \"" + (name.empty() ? std::to_string(picture) : name) +
            (file.empty() ? "\" is missing: put it beside this file"
                          : "\" is damaged, or of a wrong kind: make it a PNG or JPEG"));
    }

    // Adds its bundle unless that is there, and tells how a material names it.
    std::string texture(int picture) {
        const std::string name = name_ + "_picture" + std::to_string(picture);
        const std::string bundle = name + "_png";
        // Parts that share a picture get the same index and so the same bundle. It is encoded
        // once, and `add` would throw if it came a second time.
        if (!bundles_.contains(bundle)) {
            const int quality = recipe_.picture_quality;
            const auto file = encode_webp(image(picture), {quality == 100, quality, quality});
            if (!file) throw std::runtime_error(name + " can't be made a WebP picture");
            add(bundle, {{name + ".webp", *file}});
        }
        return recipe_.absolute_paths ? path_of(bundle) : bundle;
    }

    std::vector<gltf::Node> bare_nodes() const {
        std::vector<gltf::Node> nodes = document_.nodes;
        // The indices of shapes and skins belong to the figure's document and would point at the
        // wrong ones, or at none, in a new file. The nodes keep their order, so indices of nodes
        // stay valid.
        for (gltf::Node& node : nodes) node.shape = node.skin = -1;
        return nodes;
    }

    std::string clip_file(const ModelRecipe::Clip& wanted) const {
        gltf::Document file;
        file.nodes = bare_nodes();
        // The clip is looked up by its name in the artist's file and stored under the recipe's.
        // Its channels aim at nodes by index, hence all the nodes.
        file.clips = {{wanted.name, figure_.clip(wanted.from).channels}};
        return glb_of(file);
    }

    // Every layer has a state "null" that plays nothing; those above the first begin in it.
    void add_animation_set() {
        const std::string set = name_ + "_anim";
        const Json nothing{{"name", "null"}};
        BundleFiles files;
        Json layers = Json::array(), places = Json::object();
        for (const ModelRecipe::Clip& clip : recipe_.clips) {
            const std::string shown = recipe_.split ? clip.name + "_tmp" : clip.name;
            // Indexing past the end fills the gap with nulls. A lone clip "wave" on layer 2 leaves
            // [null, null, {wave}] here. The steps after the loop make that three layers with the
            // states [null], [null] and [null, wave], where each null is the state of that name.
            layers[std::size_t(clip.layer)]["states"].push_back(
                {{"name", clip.name}, {"clip", asset(shown)}, {"loop", clip.loop}});
            const std::pair file(clip.name + ".clip.glb", clip_file(clip));
            files.push_back(recipe_.split ? std::pair(shown + ".clip.json", std::string("{}"))
                                          : file);
            if (!recipe_.split) continue;
            add(set + "_" + clip.name, {file});
            places[clip.name] = path_of(set + "_" + clip.name);
        }
        // At the end of the first layer, so that its first clip stays in front, but at the front
        // of the others.
        layers[0]["states"].push_back(nothing);
        for (std::size_t i = 1; i < layers.size(); ++i) {
            Json& states = layers[i]["states"];
            // A layer that was only filled in as a gap has no states yet, and `insert` throws on a
            // null.
            if (states.is_null()) states = Json::array();
            states.insert(states.begin(), nothing);
        }
        // The layers are complete only after the loop, yet the controller goes before the clips.
        files.emplace(files.begin(), set + ".controller.json", Json{{"layers", layers}}.dump(1));
        if (recipe_.split) files.emplace_back("animinfo.json", places.dump(1));
        add(set, std::move(files));
    }

    // One bundle with all of it, since the spawner of ready objects loads no other.
    void add_baked(const std::string& bundle) {
        const BakedFigure baked = bake(name_, figure_, recipe_);
        gltf::Document file;
        file.nodes = bare_nodes();
        // Last, as in `add_mesh`, so that `baked.bones` still points at the right nodes.
        file.nodes.push_back({.name = "mesh", .shape = 0, .skin = 0});
        file.shapes = {{"mesh", baked.mesh, {}}};
        file.skins = {{baked.bones, baked.mesh.bind_poses}};

        // Each asset named here is a file of this same bundle, without its endings: "mesh" is
        // "mesh.mesh.glb" and "matrices" is "matrices.bytes". Rename both or neither.
        const Json player{{"class", "GPUSkinningPlayerComponent"},
                          {"anim", asset(bundle + "_record")},
                          {"mesh", asset("mesh")},
                          {"mtrl", asset("material")},
                          {"textureRawData", asset("matrices")}};
        const Json filter{{"class", "MeshFilter"}, {"mesh", asset("mesh")}};
        const Json object{{"name", bundle},
                          {"components", {filter, Json{{"class", "MeshRenderer"}}, player}}};
        BundleFiles files{{bundle + ".object.json", object.dump(1)},
                          {bundle + "_record.record.json", baked.record.dump()},
                          {"mesh.mesh.glb", glb_of(file)},
                          {"matrices.bytes", baked.matrices}};

        Json material = material_of(baked.surface, recipe_.baked->material);
        // Set after the recipe's patch, so a recipe can't turn it off.
        material["instancing"] = true;
        for (const auto& [property, picture] : {std::pair{"_MainTex", baked.surface.picture},
                                                {"_NormalMap", baked.surface.normal_picture}}) {
            if (picture < 0) continue;
            const std::vector<std::uint8_t> png = engine::encode_png(image(picture));
            files.emplace_back(std::string(property) + ".png", std::string(png.begin(), png.end()));
            // Named after the property, not the picture. Here the figure's picture replaces a
            // texture that the recipe gave for the same property, whereas with "_Color" the recipe
            // wins.
            material["textures"][property] = asset(property);
        }
        files.emplace_back("material.material.json", material.dump(1));
        add(bundle, std::move(files));
    }

    const std::string& name_;
    const ModelRecipe& recipe_;
    const Figure& figure_;
    const gltf::Document& document_;
    Bundles bundles_;
};

// Goes through the whole folder even after a find, so that a second file is noticed. The result
// refers to a key of `folder`, which must outlive it. Endings count in small letters only.
const std::string& the_gltf_file(const FolderFiles& folder) {
    const std::string* found = nullptr;
    for (const auto& [file, content] : folder) {
        if (!file.ends_with(".glb") && !file.ends_with(".gltf")) continue;
        if (found) throw std::runtime_error("both " + *found + " and " + file + " lie beside it");
        found = &file;
    }
    if (!found) throw std::runtime_error("no .glb or .gltf lies beside it");
    return *found;
}

Bundles write_model(const std::string& name, const FolderFiles& folder) {
    const auto beside = [&](const std::string& file) -> std::optional<std::string> {
        // First the path as written, tidied: "./a/../skin.png" is looked up as "skin.png". Failing
        // that, the bare file name, so "art/skin.png" also finds a "skin.png" that lies directly
        // in the folder.
        const std::filesystem::path path = std::filesystem::path(file).lexically_normal();
        auto found = folder.find(path);
        if (found == folder.end()) found = folder.find(path.filename());
        return found == folder.end() ? std::nullopt : std::optional(found->second);
    };
    // Put before the text of any error. It changes only once the glTF file is found, so "no .glb
    // or .gltf lies beside it" is said of "model.json", and all later errors of the glTF file.
    std::string at_work = kRecipeFile;
    try {
        const std::optional<std::string> text = beside(kRecipeFile);
        if (!text) throw std::runtime_error("it is missing");
        const ModelRecipe recipe = ModelRecipe::parse(*text);
        at_work = the_gltf_file(folder);
        const Figure figure(gltf::read(bytes_of(folder.at(at_work)), beside), recipe.yaw,
                            recipe.scale);
        return Cutter(name, recipe, figure).cut();
    } catch (const std::exception& error) {
        throw std::runtime_error(at_work + ": " + error.what());
    }
}

// As its skeleton rests. It faces along x.
std::string size_of(const Bundles& bundles) {
    engine::Extent extent;
    for (const auto& [bundle, files] : bundles) {
        for (const auto& [file, content] : files) {
            // The endings pick the meshes out of all bundles, the baked one included.
            if (!file.ends_with(".mesh.glb")) continue;
            for (const gltf::Shape& shape : gltf::read(bytes_of(content)).shapes) {
                for (const engine::Vector3& position : shape.mesh.positions) extent.add(position);
            }
        }
    }
    // `extents` reach from the middle to the edge: 0.9 upwards makes a figure 1.8 m high.
    const engine::Vector3 size = extent.bounds().extents * 2.0f;
    char text[100];
    std::snprintf(text, sizeof text, "%.2f m high, %.2f m wide and %.2f m long", size.y, size.z,
                  size.x);
    return text;
}

}  // namespace

// The null stands for `outside`: the bundles depend on no file beyond the folder.
const Recipe kModelRecipe{kRecipeFile, write_model, nullptr, size_of};

}  // namespace tools
