/*
 * Collects reasons why a game's content could not be read or found, and turns them into texts for
 * its authors. `wrong_content` reads the archives into bundles, runs the checks that need just
 * those, and then hands them to `check_content`, which shows it their parts. On the way `Names`
 * gathers which bundles and pictures are asked for by name, both in lists and by components, and
 * it answers at the end, when it knows what there is. The faults are then sorted, given the place
 * of their source, and freed of repeats.
 */
#include "tools/game_writer/wrong_content.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <optional>
#include <ranges>
#include <tuple>

#include "core/text/text.h"
#include "effects/manager/effect_depend_info.h"
#include "engine/content/content_check.h"
#include "engine/content/text_asset.h"
#include "engine/json_text.h"
#include "engine/nearest_name.h"
#include "engine/object/class_info.h"
#include "engine/scene/layers.h"
#include "scene/load/depends_object.h"
#include "scene/load/walk_map.h"
#include "tools/game_writer/wrong_materials.h"
#include "tools/picture_name.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"

namespace tools {
namespace {

namespace fs = std::filesystem;

// Without a slash at its end, as the paths appended to it begin with one.
const std::string kBundles = "/assetbundle/android";
const std::string kEffectList = "/misc/android/effect.json";
const std::string kModelShaders = "/misc/android/model_shader.json";

// A component's text that names a bundle, and perhaps a picture in it.
struct Name {
    std::string kind;  // "atlas"
    std::string text;
    // Gets the text with one of the endings; the result is appended to `kBundles` and has to be a
    // bundle's path.
    std::function<std::string(const std::string& text)> path;  // below the bundles' folder
    std::string picture = "";
    std::vector<std::string> endings = {""};  // one of these bundles is enough
};

std::string font_path(const std::string& name) { return "/gui/Font/" + name + ".kessab"; }

// Those of one component. `folder` is that of its own bundle.
std::vector<Name> names_in(engine::Object& part, const std::string& folder) {
    using namespace client;
    std::vector<Name> names;
    if (const auto* const sprite = engine::as<UISprite>(&part)) {
        const auto* const moving = engine::as<UIExFrameASprite>(&part);
        names.push_back({"atlas", sprite->AtlasName(),
                         moving && moving->frameEffect ? ui_bundle::frames : ui_bundle::atlas,
                         sprite->spriteName()});
    } else if (const auto* const texture = engine::as<UITexture>(&part)) {
        const std::string& path = texture->TexturePath();
        const bool dynamic = texture->isDynamic();
        // A dynamic texture is looked up by the bare name: "a/hero.png" gives "hero". Others keep
        // their path as it stands.
        names.push_back({"folder of pictures", dynamic ? fs::path(path).stem().string() : path,
                         dynamic ? ui_bundle::dynamic : ui_bundle::icons, texture->TextureName()});
    } else if (const auto* const label = engine::as<UILabel>(&part)) {
        // A font "title" is found as "title", "title_sdf" or "title_bitmap".
        names.push_back({"font", label->FontName(), font_path, "", {"", "_sdf", "_bitmap"}});
    } else if (const auto* const owner = engine::as<DependsObject>(&part)) {
        for (const DependsObject::PrefabGroup& group : owner->DependObjects) {
            // The function is called in `Names::wrong`, when `folder` is long gone, so it captures
            // a copy.
            names.push_back({"group", in_lower_case(group.prefabName),
                             [=](const std::string& name) { return folder + name + ".kessab"; }});
        }
    }
    return names;
}

// Compares the names asked for with the bundles there are. Call `add_bundle` for each bundle
// first, then `ask` and `see` in any order, and `wrong` last: an atlas may be seen after the
// sprites that use it, so nothing can be answered earlier.
class Names {
public:
    void add_bundle(const std::string& path, const engine::BundleFile& bundle) {
        // A bundle without files gets an entry too. Its list stays empty, which `fault_of` takes
        // as holding any picture.
        std::vector<std::string>& pictures = pictures_[path];
        for (const auto& entry : bundle.entries) pictures.push_back(entry.name);
    }

    void ask(const std::string& bundle, const std::string& file, const std::string& owner,
             Name name) {
        if (!name.text.empty()) asked_.push_back({bundle, file, owner, std::move(name)});
    }

    // Shown every part of the content.
    void see(const std::string& bundle, const std::string& file, engine::Object& part) {
        if (auto* const atlas = engine::as<client::UIAtlas>(&part)) {
            std::vector<std::string>& pictures = pictures_[bundle];
            // In a bundle with an atlas, a picture is one of the sprites and not a file, so the
            // names from `add_bundle` go.
            pictures.clear();
            for (const auto& sprite : atlas->spriteList()) pictures.push_back(sprite->name);
        }
        // From "/assetbundle/android/map/town/town.kessab" it keeps "/map/town/town.kessab", and
        // of that the folder "/map/town/". The `min` is needed because `substr` throws when it
        // starts beyond the end of a shorter path.
        const std::string below = bundle.substr(std::min(kBundles.size(), bundle.size()));
        for (Name& name : names_in(part, below.substr(0, below.rfind('/') + 1))) {
            ask(bundle, file, static_cast<engine::Component&>(part).name(), std::move(name));
        }
    }

    // Once it has seen all.
    std::vector<engine::ContentFault> wrong() const {
        std::vector<engine::ContentFault> faults;
        for (const auto& [bundle, file, owner, name] : asked_) {
            const std::string what = fault_of(name);
            if (what.empty()) continue;
            faults.push_back({bundle, file, owner.empty() ? what : '"' + owner + "\": " + what});
        }
        return faults;
    }

private:
    struct Asked {
        std::string bundle, file, owner;
        Name name;
    };

    std::string fault_of(const Name& name) const {
        // The first ending with a bundle decides. If that one lacks the picture, the others aren't
        // tried.
        for (const std::string& ending : name.endings) {
            const auto found = pictures_.find(kBundles + name.path(name.text + ending));
            if (found == pictures_.end()) continue;
            const std::vector<std::string>& pictures = found->second;
            if (name.picture.empty() || pictures.empty() ||
                std::ranges::count(pictures, name.picture) > 0) {
                return "";
            }
            engine::NearestName meant(name.picture);
            for (const std::string& picture : pictures) meant.consider(picture);
            return "no picture \"" + name.picture + "\" in \"" + name.text + '"' + meant.hint();
        }
        return "no " + name.kind + " \"" + name.text + '"' + nearest(name);
    }

    // Any end of a bundle's path may be what leads to it.
    std::string nearest(const Name& name) const {
        // A `path` function can't be turned round, so the tails of each known path are put through
        // it. With `font_path`, "title_sdf" leads back to
        // "/assetbundle/android/gui/Font/title_sdf.kessab", so both "title_sdf" and, without its
        // ending, "title" are candidates; "Font/title_sdf" doesn't and is passed over.
        engine::NearestName meant(name.text);
        for (const auto& [path, pictures] : pictures_) {
            const std::string stem = fs::path(path).replace_extension();
            for (std::size_t at = stem.rfind('/'); at > 0 && at != stem.npos;
                 at = stem.rfind('/', at - 1)) {
                const std::string known = stem.substr(at + 1);
                if (kBundles + name.path(known) != path) continue;
                for (const std::string& ending : name.endings) {
                    if (known.ends_with(ending)) {
                        meant.consider(known.substr(0, known.size() - ending.size()));
                    }
                }
            }
        }
        return meant.hint();
    }

    std::map<std::string, std::vector<std::string>> pictures_;  // of every bundle
    std::vector<Asked> asked_;
};

std::string effect_path(const std::string& name) { return "/effect/" + name + ".kessab"; }
std::string shader_path(const std::string& name) { return "/shader/" + name + ".kessab"; }

// What one effect needs is open together. Without a list, that is the effect's own bundle.
std::string why_unlisted(const client::EffectDependInfo& list, const std::string& loaded,
                         const std::string& other) {
    // Both are open if `effect` brings in both. If a line "boss" brings in "spark" and "glow",
    // then "spark" may use "glow" without a line of its own.
    const auto opens_both = [&](const std::string& effect) {
        const auto needs = list.GetAllDepenList(effect);
        return std::ranges::count(needs, other) > 0 &&
               (effect == loaded || std::ranges::count(needs, loaded) > 0);
    };
    const auto& lines = list.m_ResourcesInfo;
    if (opens_both(loaded) || std::ranges::any_of(lines | std::views::keys, opens_both)) return "";
    const std::string lacks = "package/misc/android/effect.json lacks ";
    // Says what to write: the missing name in a line that exists, or else a whole line, such as
    // "spark": ["glow"].
    return lines.contains(loaded) ? lacks + '"' + other + "\" in its line \"" + loaded + '"'
                                  : lacks + '"' + loaded + "\": [\"" + other + "\"]";
}

// For `check_content`. The bundles of shaders are always open, and those outside the folder may be.
std::string why_closed(const client::EffectDependInfo& list, const std::string& loaded,
                       const std::string& other) {
    static const std::string kEffects = kBundles + "/effect/";
    // An empty text means no objection. Shaders are known by "shader" anywhere in the path.
    if (!other.starts_with(kBundles) || other.find("shader") != other.npos) return "";
    if (loaded.starts_with(kBundles + "/gui/UI/")) {
        return "a window opens no other bundle; put a copy into " + folder_of_bundle(loaded);
    }
    if (!loaded.starts_with(kEffects)) return "";
    if (!other.starts_with(kEffects)) return "effects open only bundles of bundles/effect";
    const auto name_of = [](const std::string& path) {
        // The list's names keep subfolders and lose the extension:
        // "/assetbundle/android/effect/UIFrame/star.kessab" is "UIFrame/star".
        return fs::path(path.substr(kEffects.size())).replace_extension().string();
    };
    return why_unlisted(list, name_of(loaded), name_of(other));
}

// An effect names its textures in a text beside the material.
void ask_for_textures(const std::string& bundle, const engine::BundleFile::Entry& entry,
                      Names& names) {
    const auto textures = engine::parse_json<engine::Json>(*entry.bytes);
    // The whole text is converted before the first name is asked, so a value that is no string
    // throws and leaves nothing half done; `try_to` makes a fault of it.
    for (const auto& [property, texture] : textures.get<std::map<std::string, std::string>>()) {
        // A texture "star" needs "/effect/star_png.kessab" or "/effect/star_jpg.kessab" below the
        // bundles' folder.
        names.ask(bundle, entry.file, "", {"picture", texture, effect_path, "", {"_png", "_jpg"}});
    }
}

// The list of what each bundle of the effects needs.
void ask_for_bundles(const client::EffectDependInfo& effects, Names& names) {
    for (const auto& [bundle, needs] : effects.m_ResourcesInfo) {
        // The line "Shader" is no effect: it isn't looked for itself, and what it lists lies below
        // "/shader/".
        const bool shaders = bundle == "Shader";
        if (!shaders) names.ask(kEffectList, "", "", {"bundle", bundle, effect_path});
        for (const std::string& need : needs) {
            names.ask(kEffectList, "", "", {"bundle", need, shaders ? shader_path : effect_path});
        }
    }
}

// The list of shader bundles that figures need.
void ask_for_shaders(const std::string& list, Names& names) {
    // Throws for damaged text, and below for a missing "shader" or an entry that is no string, so
    // it is run through `try_to`.
    const auto file = engine::parse_json<engine::Json>(list);
    for (const std::string shaders : file.at("shader")) {
        names.ask(kModelShaders, "", "", {"bundle", shaders, shader_path});
    }
}

using Bundles = std::map<std::string, engine::BundleFile>;
using Faults = std::vector<engine::ContentFault>;

// Runs `read` and turns an exception into a fault of that bundle and file, so that one damaged
// file doesn't hide what is wrong in the rest.
template <typename Read>
void try_to(Faults& faults, const std::string& bundle, const std::string& file, const Read& read) {
    try {
        read();
    } catch (const std::exception& error) {
        faults.push_back({bundle, file, error.what()});
    }
}

void ask_for_all_textures(const Bundles& bundles, Names& names, Faults& faults) {
    for (const auto& [path, bundle] : bundles) {
        if (!path.starts_with(kBundles + "/effect/")) continue;
        for (const auto& entry : bundle.entries) {
            if (!entry.name.ends_with("_info")) continue;
            try_to(faults, path, entry.file, [&] { ask_for_textures(path, entry, names); });
        }
    }
}

// None when it is damaged.
std::optional<client::EffectDependInfo> effect_list(const MadeGame& game, Faults& faults) {
    std::optional<client::EffectDependInfo> list;
    const auto file = game.files.find(kEffectList);
    // A game without the file gets an empty list, not none, so that effects are still checked
    // against it.
    if (file == game.files.end()) return list.emplace();
    try_to(faults, kEffectList, "", [&] { list = client::EffectDependInfo::parse(file->second); });
    return list;
}

Bundles bundles_of(const MadeGame& game, Faults& faults) {
    Bundles bundles;
    for (const auto& [path, name] : game.unmade)
        bundles[path].name = name;  // holds whatever is asked
    for (const auto& [path, content] : game.files) {
        if (!path.starts_with(kBundles) && !path.ends_with(".kessab")) continue;
        if (!content.starts_with("PK")) continue;  // a video
        const std::span bytes(reinterpret_cast<const std::uint8_t*>(content.data()),
                              content.size());
        std::vector<std::string> wrong_files;
        try_to(faults, path, "", [&] {
            // The right side is evaluated first, so a bundle that can't be read adds no entry, and
            // names that lead to it are reported as well.
            bundles[path] = engine::read_bundle(bytes, fs::path(path).filename(), &wrong_files);
        });
        for (const std::string& text : wrong_files) {
            // The texts have the form "file: reason"; the first ": " splits them, and later ones
            // stay in the reason.
            const std::size_t colon = text.find(": ");
            faults.push_back({path, text.substr(0, colon), text.substr(colon + 2)});
        }
    }
    return bundles;
}

// "map/Data/townData" has to hold that of the map "town". Scripts may choose other names, but
// hardly one that is almost a map's.
Faults wrong_walk_maps(const Bundles& bundles) {
    const std::string maps = kBundles + "/map/";
    const auto is_walk_map = [](const engine::BundleFile::Entry& entry) {
        return entry.file.ends_with(client::WalkMapKind::suffix);
    };
    Faults faults;
    for (const auto& [path, bundle] : bundles) {
        if (!path.starts_with(maps + "Data/") || bundle.entries.empty()) continue;
        if (!std::ranges::any_of(bundle.entries, is_walk_map)) {
            faults.push_back({path, "", "it has no \"….walk.png\""});
        }
        const std::string name = fs::path(path).stem();
        engine::NearestName meant(name);
        for (const auto& [other, content] : bundles) {
            const std::string map = fs::path(other).stem();
            // A map is a bundle with the name of its folder: "map/town/town.kessab" makes
            // "townData" a candidate.
            if (other == maps + map + "/" + map + ".kessab") meant.consider(map + "Data");
        }
        if (meant.name().empty() || meant.name() == name) continue;
        faults.push_back({path, "", "no map takes this" + meant.hint(), true});
    }
    return faults;
}

// The game takes them for texts. WebP pictures are texts to it too, but it decodes those itself.
Faults unread_pictures(const Bundles& bundles) {
    Faults faults;
    for (const auto& [path, bundle] : bundles) {
        if (path.ends_with("_png.kessab")) continue;  // an effect's, which has to be WebP
        for (const engine::BundleFile::Entry& entry : bundle.entries) {
            if (!entry.kind->type().is(engine::class_of<engine::TextAsset>())) continue;
            if (entry.file.ends_with(".webp") || !is_named_as_picture(entry.file)) continue;
            faults.push_back({path, entry.file, std::string(kPictureNames), true});
        }
    }
    return faults;
}

// The game takes a bundle's main file for the effect, which is the first unless the bundle says.
Faults wrong_effects(const Bundles& bundles) {
    const auto is_object = [](const engine::BundleFile::Entry& entry) {
        return entry.kind->type().is(engine::class_of<engine::SceneObject>());
    };
    Faults faults;
    for (const auto& [path, bundle] : bundles) {
        if (!path.starts_with(kBundles + "/effect/") || !path.ends_with("_prefab.kessab")) continue;
        const auto& files = bundle.entries;
        // The test for no files comes first, since `main` is an index into them.
        if (files.empty() || is_object(files[bundle.main])) continue;
        const auto effect = std::ranges::find_if(files, is_object);
        // Either there is no object at all, or another file is taken as the main one, and then the
        // object's name is given for "main".
        faults.push_back({path, files[bundle.main].file,
                          effect == files.end()
                              ? "an effect needs a \"….object.json\""
                              : "it comes before the effect's object; take it away, or say so in "
                                "bundle.json: {\"main\": \"" +
                                    effect->name + "\"}"});
    }
    return faults;
}

// A source recorded for the bundle names the place alone; otherwise it is the bundle's folder and,
// if known, the file.
std::string source_of(const MadeGame& game, const engine::ContentFault& fault) {
    const auto source = game.sources.find(fault.bundle);
    if (source != game.sources.end()) return source->second;
    return folder_of_bundle(fault.bundle) + (fault.file.empty() ? "" : "/" + fault.file);
}

}  // namespace

std::vector<Lack> wrong_content(const MadeGame& game) {
    if (const auto layers = game.files.find("/layers.json"); layers != game.files.end()) {
        engine::Layers::read(layers->second);
    }
    Faults faults;
    Bundles bundles = bundles_of(game, faults);
    Names names;
    // Has to come before `names.see`, which replaces the file names by an atlas's sprites, and
    // before `bundles` is moved away.
    for (const auto& [path, bundle] : bundles) names.add_bundle(path, bundle);
    ask_for_all_textures(bundles, names, faults);
    for (const Faults& found : {wrong_materials(bundles), wrong_effects(bundles),
                                wrong_walk_maps(bundles), unread_pictures(bundles)}) {
        faults.insert(faults.end(), found.begin(), found.end());
    }
    if (const auto list = game.files.find(kModelShaders); list != game.files.end()) {
        try_to(faults, kModelShaders, "", [&] { ask_for_shaders(list->second, names); });
    }
    // Stays empty if the list is damaged, so `why_closed` doesn't judge by a list that couldn't be
    // read.
    engine::WhyClosed closed;
    if (const auto list = effect_list(game, faults)) {
        ask_for_bundles(*list, names);
        // `bind_front` keeps a copy, as `list` ends with this block.
        closed = std::bind_front(why_closed, *list);
    }
    const auto see = [&](const std::string& bundle, const std::string& file, engine::Object& part) {
        names.see(bundle, file, part);
    };
    // The braces evaluate from left to right: `check_content` shows the parts to `names` through
    // `see` before `names.wrong()` answers. Swapped, the components' names would be missing.
    // `bundles` isn't used after the move.
    for (const Faults& found :
         {engine::check_content(std::move(bundles), see, closed), names.wrong()}) {
        faults.insert(faults.end(), found.begin(), found.end());
    }

    // File by file, and in each from top to bottom.
    std::ranges::stable_sort(faults, {}, [](const engine::ContentFault& fault) {
        // Being stable, the sort keeps faults of one file in the order in which they were found.
        return std::tie(fault.bundle, fault.file);
    });
    std::vector<Lack> lacks;
    for (const engine::ContentFault& fault : faults) {
        const std::string text = source_of(game, fault) + ": " + fault.what;
        // Several faults may give one text, such as two nameless components of a file that ask for
        // the same missing atlas; the first is kept.
        if (std::ranges::count(lacks, text, &Lack::text) == 0)
            lacks.push_back({!fault.may_work, text});
    }
    return lacks;
}

}  // namespace tools
