/*
 * Turns layered source folders into the files of an installed game, and writes such a package or
 * reads it back. make_game gathers the layers in memory, sorts files into bundles by their folder,
 * lets recipes take the place of their folders, adds manifests, packs the rest, and last weighs
 * finished files against what was made. Failures are collected in the MadeGame, so that one broken
 * bundle doesn't hide the next. files_for_later picks paths from that result and install_game
 * writes it. What reads a package relies on the list and the notes that install_game leaves there.
 */
#include "tools/game_writer/game_writer.h"

#include <algorithm>
#include <cstdlib>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>

#include "engine/json_text.h"
#include "engine/nearest_name.h"
#include "tools/atlas_writer/atlas_writer.h"
#include "tools/bundle_writer/shader_sources.h"
#include "tools/color_table_writer/color_table_writer.h"
#include "tools/files.h"
#include "tools/font_writer/font_writer.h"
#include "tools/game_writer/manifests.h"
#include "tools/media_writer/media_writer.h"
#include "tools/model_writer/model_writer.h"
#include "tools/script_packer/script_packer.h"

namespace tools {
namespace {

namespace fs = std::filesystem;
using Files = std::map<std::string, std::string>;

// These two have no leading slash because they are joined to the package's folder: `package /
// "/pack"` would drop the folder and mean the root. Where a path as the client knows it is needed,
// the slash is put in front.
constexpr std::string_view kList = "pack/rawpack/local_res.json";
constexpr std::string_view kRemaining = "version/remote/android_remain_file.json";
constexpr const char *kFullPackage = "40", *kSmallPackage = "1";

// What is read of a source.
constexpr std::string_view kParts[]{"scripts", "bundles", "package", "include", "later.json"};

// The slash at the end matters: cutting this many characters off a path leaves
// "gui/UI/bag.kessab", with no slash before it, which is the form that kNeededAtOnce and
// "later.json" use.
constexpr std::string_view kBundles = "/assetbundle/android/";
// What the client takes without waiting, as paths below that begin.
constexpr std::string_view kNeededAtOnce[]{"start.", "shader/", "kelvo/kelvo.xxx",
                                           "model/auxTexture/", "model/prefab/circleshadow"};

// The order decides: recipe_in takes the first whose file is in the folder, so a folder with two
// recipe files goes by the earlier one here.
constexpr const Recipe* kRecipes[]{&kAtlasRecipe, &kIconsRecipe, &kDynamicRecipe,
                                   &kFontRecipe,  &kModelRecipe, &kColorTableRecipe,
                                   &kSoundRecipe, &kVideoRecipe};

std::string as_text(std::span<const std::uint8_t> bytes) { return {bytes.begin(), bytes.end()}; }

// What is in the folders of that name, with later sources in place of earlier ones.
Files gather(std::span<const fs::path> sources, const char* folder,
             Files (*read)(const fs::path& folder) = read_folder) {
    Files files;
    for (const fs::path& source : sources) {
        // A source may leave out any of the folders. Files of the same path are replaced whole,
        // never merged.
        if (!fs::exists(source / folder)) continue;
        for (auto& [path, content] : read(source / folder)) files[path] = std::move(content);
    }
    return files;
}

// Its notes, drafts and tools are the author's own, but not what is named almost like a part.
void name_unread(const fs::path& source, std::vector<Lack>& lacks) {
    // Looks at the top level of the source alone.
    for (const auto& entry : fs::directory_iterator(source)) {
        const std::string name = entry.path().filename();
        const bool is_editors = name.find_first_of(".#") == 0 || name.ends_with('~');
        if (is_editors || std::ranges::count(kParts, name) > 0) continue;
        engine::NearestName meant(name);
        // The nearest name may be one letter longer than what stands there, but not more:
        // "package" has 7 letters against 4 + 1 for "pack", so that stays unmentioned, while
        // "scripts" for "script" has 7 against 6 + 1.
        for (const std::string_view part : kParts) meant.consider(part);
        // "pack" may be anything, though "package" begins with it.
        if (!meant.name().empty() && meant.name().size() <= name.size() + 1) {
            lacks.push_back({false, entry.path().string() + ": nobody reads this" + meant.hint()});
        } else if (name.ends_with(".lua")) {
            lacks.push_back({false, entry.path().string() + " lies outside scripts/"});
        }
    }
}

// What a package tells about itself, beside the game's files: the studio's lists as they were then.
Files notes_on(const nlohmann::json& all, int version, const std::set<std::string>& later) {
    // refuse_others_files calls this with empty values just for the paths, so a note that is added
    // here is at once recognized as the writer's own there.
    return {{"/version/remote/android_remote_file.json", all.dump(1)},
            {"/" + std::string(kRemaining), nlohmann::json(later).dump(1)},
            {"/version/version.txt", std::to_string(version)},
            {"/version/level.txt", later.empty() ? kFullPackage : kSmallPackage}};
}

nlohmann::json list_of(const fs::path& package) {
    return engine::parse_json<nlohmann::json>(read_file(package / kList));
}

void refuse_others_files(const fs::path& package) {
    if (!fs::exists(package)) return;
    // Without a list this stays null, which contains no path and is no object.
    const auto list = fs::exists(package / kList) ? list_of(package) : nlohmann::json();
    const Files notes = notes_on({}, 0, {});
    for (const auto& entry : fs::recursive_directory_iterator(package)) {
        // Asks about the entry itself and not what it points to, so a link to a folder counts as a
        // file and has to be known like any other.
        if (fs::is_directory(entry.symlink_status())) continue;
        const std::string name = entry.path().lexically_relative(package).generic_string();
        const bool ours = name == kList || list.contains("/" + name) || notes.contains("/" + name);
        // A familiar name isn't enough. Without a list that is an object, even a
        // "version/version.txt" is taken for somebody else's, and the folder stays as it is. A
        // folder with no files at all passes.
        if (ours && list.is_object()) continue;
        throw std::runtime_error(package.string() + " isn't replaced: it holds " + name +
                                 ", which game_writer didn't write");
    }
}

// What fails is noted, each line of it by itself, and the rest goes on.
template <typename Step>
bool try_to(std::vector<Lack>& lacks, const std::string& place, const Step& step) try {
    step();
    return true;
} catch (const std::exception& error) {
    // An error of two lines in "bundles/gui/bag" becomes two entries, each beginning with
    // "bundles/gui/bag: ", so that every printed line tells where it belongs.
    std::istringstream lines(error.what());
    for (std::string line; std::getline(lines, line);) {
        lacks.push_back({true, place + ": " + line});
    }
    return false;
}

// Null means that the folder is a plain bundle, to be packed as it is.
const Recipe* recipe_in(const BundleFiles& folder) {
    for (const Recipe* recipe : kRecipes) {
        if (std::ranges::count(folder, recipe->file, &BundleFiles::value_type::first))
            return recipe;
    }
    return nullptr;
}

// The last source that has it, counted from 1; 0 for none.
std::ptrdiff_t last_with(const fs::path& file, std::span<const fs::path> sources) {
    // Searches from the back. Of three sources, a file in the first two is found one step after
    // rbegin, and the distance from there to rend is 2; when nothing is found, the distance is 0.
    const auto has = [&file](const fs::path& source) { return fs::exists(source / file); };
    return sources.rend() - std::find_if(sources.rbegin(), sources.rend(), has);
}

// Somebody's own sound in the place of one that an earlier source has as notes.
bool has_later_sound(const fs::path& folder, const BundleFiles& files,
                     std::span<const fs::path> sources) {
    const auto recipe = last_with(folder / kSoundRecipe.file, sources);
    for (const auto& [name, content] : files) {
        const fs::path ending = fs::path(name).extension();
        const bool is_sound = ending == ".ogg" || ending == ".wav";
        // The sound has to come from a later source than the recipe. With notes in source 1 and a
        // sound in source 2, 2 > 1 holds; both in the same source leave the recipe in force.
        if (is_sound && recipe > 0 && last_with(folder / name, sources) > recipe) return true;
    }
    return false;
}

// Which sources hold the folder's files that a message names, where those are more than one.
std::string sources_of_named(const std::string& message, const std::string& folder,
                             const BundleFiles& files, std::span<const fs::path> sources) {
    std::set<fs::path> holders;
    std::string told;
    // A file counts as named when its name occurs anywhere in the message. The result reads like "
    // (a.png in base, b.json in mine)", and stays empty when one source holds them all, as the
    // place at the front of the message is then enough.
    for (const auto& [file, content] : files) {
        if (message.find(file) == message.npos) continue;
        const auto last = last_with(fs::path(folder) / file, sources);
        // Zero would become an index before the first source.
        if (last == 0) continue;
        const fs::path& source = sources[std::size_t(last - 1)];
        holders.insert(source);
        told += (told.empty() ? " (" : ", ") + file + " in " + source.string();
    }
    return holders.size() > 1 ? told + ")" : "";
}

// Takes out the folders that hold a recipe, and adds what their writers make of them.
void follow_recipes(std::map<std::string, BundleFiles>& bundles, std::span<const fs::path> sources,
                    const fs::path& kept, MadeGame& game) {
    // This has to come before the recipes are followed: with its sound recipe taken out, the
    // folder counts as a plain bundle, and the later sound is packed.
    for (auto& [path, files] : bundles) {
        if (!has_later_sound(folder_of_bundle(path), files, sources)) continue;
        std::erase_if(files, [](const auto& file) { return file.first == kSoundRecipe.file; });
    }
    std::erase_if(bundles, [&](const auto& bundle) {
        const Recipe* const recipe = recipe_in(bundle.second);
        if (!recipe) return false;
        const fs::path path = bundle.first;
        const std::string source = folder_of_bundle(path);
        // Marks where this folder's own messages begin, so that the sources are added to these and
        // not to those of folders before it.
        const std::size_t lacks_before = game.lacks.size();
        const bool made = try_to(game.lacks, source, [&] {
            const FolderFiles folder(bundle.second.begin(), bundle.second.end());
            // relative_path drops the leading slash, which would otherwise throw `kept` away. The
            // ending is added only in the second branch: "k" gives
            // "k/assetbundle/android/gui/bag.kessab.made", while an empty `kept` stays empty.
            const fs::path file = kept.empty() ? kept : kept / path.relative_path() += ".made";
            for (auto& [name, bytes] : follow_recipe(*recipe, path.stem(), folder, file)) {
                // One recipe can give several bundles; they all lie beside the folder's own path.
                // The recipe noted in game.sources is needed again when make_game compares them
                // with finished files.
                const std::string place = path.parent_path() / (name + ".kessab");
                game.sources[place] = source + "/" + std::string(recipe->file);
                game.files[place] = std::move(bytes);
            }
        });
        if (!made) game.unmade[path] = path.filename();
        for (Lack& lack : std::span(game.lacks).subspan(lacks_before)) {
            lack.text += sources_of_named(lack.text, source, bundle.second, sources);
        }
        // The folder goes even when its writer failed. Otherwise its raw sources would be packed
        // as a plain bundle.
        return true;
    });
}

}  // namespace

SourceFiles source_files(std::span<const fs::path> sources) {
    SourceFiles files;
    // The folder's name is put back in front, since gather gives paths below it and
    // what_game_lacks expects "scripts/main.lua".
    for (const std::string folder : {"scripts", "bundles", "package"}) {
        for (auto& [path, content] : gather(sources, folder.c_str())) {
            files[folder + "/" + path] = std::move(content);
        }
    }
    return files;
}

std::string folder_of_bundle(const std::string& path) {
    const std::string folder = fs::path(path).replace_extension();
    // A path elsewhere keeps its ending, as a folder in package/ carries it too:
    // "/platform/a.kessab" gives "package/platform/a.kessab".
    return folder.starts_with(kBundles) ? "bundles/" + folder.substr(kBundles.size())
                                        : "package" + path;
}

MadeGame make_game(std::span<const fs::path> sources, const fs::path& kept) {
    MadeGame game;
    for (const fs::path& source : sources) {
        const auto has = [&source](const char* folder) { return fs::exists(source / folder); };
        if (!has("scripts") && !has("bundles") && !has("package")) {
            game.lacks.push_back({true, source.string() + " holds nothing of a game"});
        }
        // A source that is missing or is a file was noted just above; iterating over it would
        // throw and end the whole run.
        if (fs::is_directory(source)) name_unread(source, game.lacks);
    }
    try_to(game.lacks, "scripts", [&] {
        // The seed is worked out inside the step too, so that settings which disagree about the
        // key become a message like any other.
        game.files["/scriptspak/android/game.pak"] = as_text(pack_scripts(
            gather(sources, "scripts", scripts_in), script_seed(source_files(sources))));
    });

    std::map<std::string, BundleFiles> bundles;
    for (auto& [path, content] : gather(sources, "bundles")) {
        const fs::path file(path);
        if (!file.has_parent_path()) {
            game.lacks.push_back({false, "bundles/" + path + " lies in no bundle's folder"});
            continue;
        }
        // Only the direct parent counts: "gui/bag/a.png" and "gui/bag/big/b.png" go to two
        // bundles, "gui/bag" and "gui/bag/big". As the sources are already laid over each other,
        // one bundle may hold files of several.
        bundles[std::string(kBundles) + file.parent_path().string() + ".kessab"].emplace_back(
            file.filename(), std::move(content));
    }
    Files finished;
    for (auto& [path, content] : gather(sources, "package")) {
        const fs::path file("/" + path), folder = file.parent_path();
        if (folder.extension() == ".kessab") {
            bundles[folder].emplace_back(file.filename(), std::move(content));
        } else {
            finished[file] = std::move(content);
        }
    }
    // Recipes come first, so that their folders are no longer among the bundles when manifests are
    // added, and packing comes last, so that it takes in whatever add_manifests has put there.
    follow_recipes(bundles, sources, kept, game);
    for (const auto& [path, needed] : add_manifests(bundles)) {
        game.lacks.push_back({true, folder_of_bundle(path) + ": no map can load " +
                                        folder_of_bundle(needed) +
                                        ", which lies outside bundles/map/"});
    }
    const Files includes = gather(sources, "include");
    for (const auto& [path, files] : bundles) {
        const bool made = try_to(game.lacks, folder_of_bundle(path), [&] {
            game.files[path] = as_text(pack_bundle(resolve_shaders(files, includes)));
        });
        if (!made) game.unmade[path] = name_of_bundle(path, files);
    }
    for (auto& [path, content] : finished) {
        // Such as a film, which an earlier source may have as pictures.
        const auto recipe = game.sources.find(path);
        const fs::path folder = recipe == game.sources.end()
                                    ? fs::path(folder_of_bundle(path))
                                    : fs::path(recipe->second).parent_path();
        const auto made = last_with(folder, sources);
        const auto ready = last_with("package" + path, sources);
        // Beside its recipe, a single part of a figure is there to replace what that makes.
        const bool is_made_later = folder == folder_of_bundle(path) ? made >= ready : made > ready;
        // Asking whether the file was made is what lets ordinary files through: for
        // "/misc/loading.lua" both searches look for the same path and tie. It also lets a
        // finished file step in where making it failed.
        if (is_made_later && game.files.contains(path)) continue;
        game.files[path] = std::move(content);
        game.sources[path] = "package" + path;
    }
    return game;
}

std::set<std::string> files_for_later(const GameFiles& game, std::span<const fs::path> sources) {
    // The lists of the sources add up; a later one doesn't replace an earlier one.
    std::set<std::string> later;
    for (const fs::path& source : sources) {
        if (!fs::exists(source / "later.json")) continue;
        nlohmann::json names;
        try {
            names = engine::parse_json<nlohmann::json>(read_file(source / "later.json"));
        } catch (const std::exception& error) {
            throw std::runtime_error(std::string("later.json: ") + error.what());
        }
        for (const std::string name : names) {
            const std::string path = std::string(kBundles) + name;
            bool fits_any = false;
            // A name is a beginning, not a whole path: "model/p" takes in each bundle below
            // "model/" whose path goes on with "p". Sorted paths put them in one row.
            for (auto file = game.lower_bound(path);
                 file != game.end() && file->first.starts_with(path); ++file) {
                later.insert(file->first);
                fits_any = true;
            }
            if (!fits_any) {
                throw std::runtime_error("later.json: no bundle's path begins with " + name);
            }
        }
    }
    for (const std::string& path : later) {
        for (const std::string_view needed : kNeededAtOnce) {
            // Each path here begins with kBundles, so the cut is always possible. The dot in
            // "start." keeps "startup.kessab" free to wait while "start.kessab" is refused.
            if (!path.substr(kBundles.size()).starts_with(needed)) continue;
            throw std::runtime_error("later.json: the client can't wait for " + path);
        }
    }
    return later;
}

void install_game(const GameFiles& files, int version, const fs::path& package,
                  const std::set<std::string>& later) {
    const auto write = [&package](const std::string& path, std::string_view content) {
        // The leading slash has to go, or the path would lead out of the package's folder.
        const fs::path place = package / path.substr(1);
        fs::create_directories(place.parent_path());
        write_file(place, content);
    };
    // Has to come before remove_all, so that a refusal leaves the folder untouched.
    refuse_others_files(package);
    fs::remove_all(package);
    // `all` names every file of the version and `list` just those written now; the two are equal
    // when nothing is left for later.
    auto list = nlohmann::json::object(), all = list;
    for (const auto& [path, content] : files) {
        all[path] = {{"version", version}};
        if (!later.contains(path)) list[path] = all[path];
    }
    // The list goes first: by it, a package that was broken off is known as ours too.
    write("/" + std::string(kList), list.dump(1));
    for (const auto& [path, content] : files) {
        if (!later.contains(path)) write(path, content);
    }
    // The notes go last, and "version.txt" is the last of them by its path, so a package that was
    // broken off has no version yet.
    for (const auto& [path, content] : notes_on(all, version, later)) write(path, content);
}

GameFiles installed_game(const fs::path& package) {
    const auto list = list_of(package);
    GameFiles files;
    // The notes and the list itself aren't in the list, so what comes back is the game's files
    // alone.
    for (const auto& [path, entry] : list.items())
        files[path] = read_file(package / path.substr(1));
    return files;
}

int installed_version(const fs::path& package) {
    // A text that doesn't begin with a number gives 0, which the command never writes, as it asks
    // for at least 1.
    return std::atoi(read_file(package / "version/version.txt").c_str());
}

std::set<std::string> missing_files(const fs::path& package) {
    // The file holds a plain array of paths, empty for a full package.
    return engine::parse_json<nlohmann::json>(read_file(package / kRemaining));
}

}  // namespace tools
