/*
 * Finds materials that would stay invisible, textures given for a property that the shader doesn't
 * read, and effect pictures that are missing or can't be decoded as WebP. `run` goes through the
 * bundles of maps and effects; `check_material` looks at each material there, and `check_picture`
 * at an effect's bundle as a whole. Both add to one list of faults, which `run` hands over at the
 * end.
 */
#include "tools/game_writer/wrong_materials.h"

#include <algorithm>
#include <filesystem>
#include <nlohmann/json.hpp>
#include <optional>

#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader.h"
#include "engine/json_text.h"
#include "engine/object/class_info.h"
#include "resources/pictures/webp_image.h"

namespace tools {
namespace {

using Bundles = std::map<std::string, engine::BundleFile>;
using Entry = engine::BundleFile::Entry;
using engine::Json;

// `kFrames` lies within `kEffects`, so a path has to be tested against both.
const std::string kMaps = "/assetbundle/android/map/", kEffects = "/assetbundle/android/effect/",
                  kFrames = kEffects + "UIFrame/";  // atlases, which the client gives a shader

// Nothing when it is damaged, which others tell.
Json parsed(const Entry& entry) try {
    return engine::parse_json<Json>(*entry.bytes);
} catch (const std::exception&) {
    return {};
}

// Empty stands for a missing member, for one that is no string, and for an `object` that is none.
std::string text_in(const Json& object, const char* member) {
    const auto found = object.is_object() ? object.find(member) : object.end();
    return found != object.end() && found->is_string() ? found->get<std::string>() : "";
}

// Matches the entry's name or its file name, and the type as well, so a file of another kind with
// the same name isn't taken. Null when there is none; else the pointer is into `bundle` and lives
// no longer.
const Entry* file_in(const engine::BundleFile& bundle, std::string_view name,
                     const engine::ClassInfo& type) {
    const auto found = std::ranges::find_if(bundle.entries, [&](const Entry& entry) {
        return (entry.name == name || entry.file == name) && entry.kind->type().is(type);
    });
    return found == bundle.entries.end() ? nullptr : &*found;
}

class Check {
public:
    explicit Check(const Bundles& bundles) : bundles_(bundles) {}

    // Moves the faults out, so it is meant for one call on a temporary.
    std::vector<engine::ContentFault> run() && {
        for (const auto& [path, bundle] : bundles_) {
            const bool of_effect = path.starts_with(kEffects) && !path.starts_with(kFrames);
            if (!of_effect && !path.starts_with(kMaps)) continue;
            for (const Entry& entry : bundle.entries) {
                if (!entry.kind->type().is(engine::class_of<engine::Material>())) continue;
                check_material(path, bundle, entry);
            }
            if (of_effect) check_picture(path, bundle);
        }
        return std::move(faults_);
    }

private:
    void check_material(const std::string& path, const engine::BundleFile& bundle,
                        const Entry& material) {
        const Json content = parsed(material);
        if (!content.is_object()) return;
        if (!content.contains("shader")) {
            faults_.push_back({path, material.file, "without a \"shader\" it is invisible", true});
            return;
        }
        const Entry* const textures =
            file_in(bundle, material.name + "_info", engine::class_of<engine::TextAsset>());
        // For a map's material the check ends here; the text of textures is compared with the
        // shader in effects alone.
        if (!textures || !path.starts_with(kEffects)) return;
        const auto shader = shader_of(content["shader"], bundle);
        if (!shader) return;
        const Json list = parsed(*textures);
        for (const auto& [property, texture] : list.items()) {
            // An empty answer means that there is nothing to tell about the property.
            const std::string why = engine::why_unread(*shader, property);
            if (!why.empty()) faults_.push_back({path, textures->file, why});
        }
    }

    std::optional<engine::ShaderDescription> shader_of(const Json& named,
                                                       const engine::BundleFile& own) const try {
        const std::string name = text_in(named, "asset"), owner = text_in(named, "bundle");
        for (const auto& [path, bundle] : bundles_) {
            // Without a bundle's name the shader is sought in the material's own bundle, which is
            // told by its address, as `own` is an element of `bundles_`.
            if (owner.empty() ? &bundle != &own : bundle.name != owner) continue;
            const Entry* const file = file_in(bundle, name, engine::class_of<engine::Shader>());
            if (file) return engine::ShaderKind::read(*file->bytes);
        }
        return std::nullopt;
    } catch (const std::exception&) {
        // A damaged shader counts as not found, so no property is judged by it.
        return std::nullopt;
    }

    // "star_png" has to hold the WebP file "star".
    void check_picture(const std::string& path, const engine::BundleFile& bundle) {
        const std::string folder = std::filesystem::path(path).stem();
        // Passes over bundles without entries, so `entries[0]` below exists.
        if (!folder.ends_with("_png") || bundle.entries.empty()) return;
        const std::string name = folder.substr(0, folder.size() - 4);
        const Entry* const file = file_in(bundle, name, engine::class_of<engine::TextAsset>());
        if (!file) {
            faults_.push_back({path, "",
                               "it has to hold " + name + ".webp, not " + bundle.entries[0].file +
                                   ": the pictures of effects are WebP"});
            return;
        }
        try {
            // The picture's own size is read first, as decoding asks for it. The pixels are
            // dropped; decoding is done for the error that damage throws.
            const client::WebpInfo info = client::read_webp_info(*file->bytes);
            client::decode_webp(*file->bytes, info.width, info.height,
                                engine::TextureFormat::kRgba32);
        } catch (const client::WebpError& error) {
            faults_.push_back({path, file->file, error.what()});
        }
    }

    // Held by reference, so the bundles have to outlive the check.
    const Bundles& bundles_;
    std::vector<engine::ContentFault> faults_;
};

}  // namespace

std::vector<engine::ContentFault> wrong_materials(const Bundles& bundles) {
    return Check(bundles).run();
}

}  // namespace tools
