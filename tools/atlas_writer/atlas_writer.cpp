/*
 * Turns a folder of pictures into the files of a bundle, in one of three ways. An atlas packs the
 * pictures into one image and describes their places in JSON; the other two ways write each
 * picture as a WebP file of its own. All three read the optional settings first and then the
 * pictures, whose borders are checked against their sizes. Clear pixels then get the colour of
 * their neighbours before the image is encoded. Whatever doesn't fit ends the work with an
 * exception that names the file or picture at fault.
 */
#include "tools/atlas_writer/atlas_writer.h"

#include <algorithm>
#include <array>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "engine/graphics/textures/image_file.h"
#include "engine/json_text.h"
#include "tools/picture_name.h"
#include "tools/recipe_member.h"
#include "tools/webp_file.h"

namespace tools {
namespace {

using engine::Color32;
using engine::Image;
using Json = nlohmann::ordered_json;

constexpr std::string_view kRecipeFile = "atlas.json", kIconsFile = "icons.json",
                           kDynamicFile = "dynamic.json";
// Around each sprite on all four sides, so that filtering at its edge doesn't reach the next
// sprite.
constexpr int kMargin = 2;
// The longest side of an atlas. The square of the first, 1048576, also limits the pixels of a
// loose picture.
constexpr int kLargestWebp = 1024, kLargestPng = 4096;

// The initial values apply to members that a recipe leaves out, or to all of them when there is no
// recipe file.
struct Settings {
    std::map<std::string, std::array<int, 4>> borders;
    bool beWithPng = false, losslessWebp = false;
    int pngZipLevel = 80, alphaZipLevel = 80;
    float pixelSize = 1;
    int filterMode = 1, CacheTime = 0;
};
// The names here are the members a recipe may have. A new field has to be added to this list too,
// or read_settings() refuses it as unknown.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Settings, borders, beWithPng, losslessWebp,
                                                pngZipLevel, alphaZipLevel, pixelSize, filterMode,
                                                CacheTime)

struct Sprite {
    std::string name;
    Image image;
    std::array<int, 4> border{};
    int x = 0, y = 0;  // of its cell, from the atlas's top left corner

    // With the margin, and even: lossy WebP has one colour for two by two pixels.
    int cell_width() const { return (image.width + 1) / 2 * 2 + 2 * kMargin; }
    // A height of 5 takes 6 + 4 = 10, as does a height of 6. As all cells are even, they also
    // start at even places in the atlas.
    int cell_height() const { return (image.height + 1) / 2 * 2 + 2 * kMargin; }
};

[[noreturn]] void refuse(std::string_view file, const std::string& why) {
    throw std::runtime_error(std::string(file) + ": " + why);
}

// The handler around the whole body puts the file's name before any error, from broken JSON as
// well as from a wrong member.
Settings read_settings(const FolderFiles& folder, std::string_view name) try {
    const auto file = folder.find(std::string(name));
    if (file == folder.end()) return {};
    const auto recipe = engine::parse_json<nlohmann::json>(file->second);
    // The default settings as JSON, used for their keys: a misspelt member is refused instead of
    // silently having no effect.
    const nlohmann::json known = Settings();
    for (const auto& member : recipe.items()) {
        if (!known.contains(member.key())) {
            throw std::runtime_error("unknown \"" + member.key() + '"');
        }
        // Converts each member alone first, so that an error can name the member at fault. The
        // conversion of the whole recipe below wouldn't tell.
        const nlohmann::json alone{{member.key(), member.value()}};
        name_member(member.key(), [&] { return alone.get<Settings>(); });
    }
    return recipe.get<Settings>();
} catch (const std::exception& error) {
    refuse(name, error.what());
}

std::vector<Sprite> read_sprites(const FolderFiles& folder, const Settings& settings,
                                 std::string_view recipe) {
    std::vector<Sprite> sprites;
    const auto named = [&sprites](const std::string& name) {
        return std::ranges::find(sprites, name, &Sprite::name);
    };
    for (const auto& [file, content] : folder) {
        const std::filesystem::path path(file), ending = path.extension();
        if (ending != ".png" && ending != ".jpg" && ending != ".jpeg") {
            // A file that is named like a picture but has none of the three endings is an error;
            // skipping it would leave a picture out unnoticed. Other files are passed over.
            if (is_named_as_picture(file)) refuse(file, std::string(kPictureNames));
            continue;
        }
        std::optional<Image> image = engine::decode_image(
            {reinterpret_cast<const std::uint8_t*>(content.data()), content.size()});
        if (!image) refuse(file, "damaged picture");
        // Sprites are known by the name without its ending, so "a.png" and "a.jpg" would both be
        // "a".
        if (named(path.stem()) != sprites.end()) refuse(file, "another picture has this name");
        sprites.push_back({path.stem(), std::move(*image)});
    }
    if (sprites.empty()) refuse(recipe, "no pictures beside it");
    for (const auto& [name, border] : settings.borders) {
        const auto sprite = named(name);
        if (sprite == sprites.end()) refuse(recipe, "no picture \"" + name + "\"");
        const auto [left, bottom, right, top] = border;
        // Negative borders are ruled out first. After that the subtraction can't overflow, while
        // left + right could with huge numbers. Borders that meet are allowed: 4 and 6 fit a width
        // of 10.
        if (std::ranges::min(border) < 0 || left > sprite->image.width - right ||
            bottom > sprite->image.height - top) {
            refuse(recipe, "the borders of \"" + name + "\" don't fit it");
        }
        sprite->border = border;
    }
    return sprites;
}

// In rows, the tallest first. False when they don't fit.
bool place(std::vector<Sprite>& sprites, int width, int height) {
    // Sorts pointers, so the sprites themselves keep their order for the JSON. The stable sort
    // keeps that order among equal heights too, and the same folder gives the same atlas.
    std::vector<Sprite*> order;
    for (Sprite& sprite : sprites) order.push_back(&sprite);
    std::ranges::stable_sort(order, std::greater(), &Sprite::cell_height);
    struct Row {
        int y, used;
    };
    std::vector<Row> rows;
    int bottom = 0;
    for (Sprite* sprite : order) {
        if (sprite->cell_width() > width) return false;
        // Takes the first row with room. The row is high enough, because its first sprite was at
        // least as tall. In a width of 32, cells of 20 x 12, 16 x 10 and 12 x 8 give two rows: the
        // second cell opens one at y = 12, and the third fills the first row up to exactly 32.
        auto row = std::ranges::find_if(
            rows, [&](const Row& row) { return row.used + sprite->cell_width() <= width; });
        if (row == rows.end()) {
            row = rows.insert(row, {bottom, 0});
            bottom += sprite->cell_height();
        }
        sprite->x = row->used;
        sprite->y = row->y;
        row->used += sprite->cell_width();
    }
    return bottom <= height;
}

// A clear pixel takes the colour of its visible neighbours: filtering mixes it into their edges.
Color32 without_fringe(const Image& image, int x, int y) {
    // A place outside the picture gives the nearest pixel of its edge. pack() relies on this when
    // it asks for the margin, for instance x = -2.
    const auto at = [&image](int x, int y) {
        return image.pixels[std::size_t(std::clamp(y, 0, image.height - 1) * image.width +
                                        std::clamp(x, 0, image.width - 1))];
    };
    if (at(x, y).a > 0) return at(x, y);
    glm::ivec4 sum(0);
    for (int i = 0; i < 9; ++i) {
        const Color32 other = at(x + i % 3 - 1, y + i / 3 - 1);
        // Weighs each colour by its alpha: reds of 200 with alpha 255 and 100 with alpha 85 give
        // 59500 / 340 = 175. Clear neighbours count for nothing.
        sum += glm::ivec4(other.r, other.g, other.b, 1) * int{other.a};
    }
    // When all nine are clear the sum is 0, and the divisor of at least 1 leaves a clear black.
    sum /= std::max(sum.a, 1);
    return {std::uint8_t(sum.r), std::uint8_t(sum.g), std::uint8_t(sum.b), 0};
}

Image pack(std::vector<Sprite>& sprites, int largest) {
    // Grows from 16 x 16 to 32 x 16, 32 x 32 and so on. The width doubles first and is never the
    // smaller side, so it is enough to compare the width with the limit.
    Image atlas{16, 16, {}};
    while (!place(sprites, atlas.width, atlas.height)) {
        (atlas.width == atlas.height ? atlas.width : atlas.height) *= 2;
        if (atlas.width > largest) {
            const std::string side = std::to_string(largest);
            refuse(kRecipeFile, "the pictures don't fit into " + side + " x " + side + " pixels");
        }
    }
    atlas.pixels.assign(std::size_t(atlas.width * atlas.height), {0, 0, 0, 0});
    for (const Sprite& sprite : sprites) {
        for (int down = 0; down < sprite.cell_height(); ++down) {
            // Sprites are placed from the top, but the image's rows start at the bottom. In an
            // atlas 32 high, the first row of a cell at y = 0 is row 31.
            Color32* const row = &atlas.pixels[std::size_t(
                (atlas.height - 1 - sprite.y - down) * atlas.width + sprite.x)];
            // The first two rows lie above the picture: for a height of 5 they are 6 and 5, which
            // without_fringe() takes as its top row, 4. The lower margin and the row that makes
            // the height even repeat row 0.
            const int y = sprite.image.height - 1 - (down - kMargin);
            for (int x = 0; x < sprite.cell_width(); ++x) {
                row[x] = without_fringe(sprite.image, x - kMargin, y);
            }
        }
    }
    return atlas;
}

std::string webp_of(const Image& image, const Settings& settings, std::string_view recipe) {
    // For WebP, pngZipLevel is the level of the colours and alphaZipLevel that of the alpha.
    const auto file =
        encode_webp(image, {settings.losslessWebp, settings.pngZipLevel, settings.alphaZipLevel});
    if (!file) refuse(recipe, "no WebP can be made: the levels go from 0 to 100");
    return *file;
}

// Gives the place of the picture itself, inside its margin: a cell at x = 0 has its sprite at 2.
// The y counts from the top, as in place().
Json stored(const Sprite& sprite) {
    const auto [left, bottom, right, top] = sprite.border;
    return {{"name", sprite.name},
            {"x", sprite.x + kMargin},
            {"y", sprite.y + kMargin},
            {"width", sprite.image.width},
            {"height", sprite.image.height},
            {"originWidth", sprite.image.width},
            {"originHeight", sprite.image.height},
            {"borderLeft", left},
            {"borderRight", right},
            {"borderTop", top},
            {"borderBottom", bottom}};
}

std::map<std::string, BundleFiles> write_atlas(const std::string& name, const FolderFiles& folder) {
    const Settings settings = read_settings(folder, kRecipeFile);
    std::vector<Sprite> sprites = read_sprites(folder, settings, kRecipeFile);
    const Image image = pack(sprites, settings.beWithPng ? kLargestPng : kLargestWebp);

    const std::string material_file = name + ".material.json";
    Json atlas{{"class", "UIAtlas"},
               {"material", {{"asset", material_file}}},
               {"mPixelSize", settings.pixelSize},
               {"CacheTime", settings.CacheTime},
               {"filterMode", settings.filterMode},
               {"pngZipLevel", settings.pngZipLevel},
               {"alphaZipLevel", settings.alphaZipLevel},
               {"beWithPng", settings.beWithPng},
               {"losslessWebp", settings.losslessWebp}};
    // The first push_back() makes the array. There is at least one sprite, as read_sprites()
    // refuses a folder without pictures.
    for (const Sprite& sprite : sprites) atlas["mSprites"].push_back(stored(sprite));
    const Json object{{"name", name}, {"components", Json::array({atlas})}};

    BundleFiles files{{name + ".object.json", object.dump(1)}};
    // Starts as an object, so that an atlas with WebP gets "{}" and not "null". Its material names
    // no texture; just the PNG is entered as an asset.
    Json material = Json::object();
    if (settings.beWithPng) {
        const std::vector<std::uint8_t> png = engine::encode_png(image);
        files.emplace_back(name + ".png", std::string(png.begin(), png.end()));
        material["textures"]["_MainTex"]["asset"] = name + ".png";
    } else {
        files.emplace_back(name + ".webp", webp_of(image, settings, kRecipeFile));
    }
    files.emplace_back(material_file, material.dump(1));
    return {{name, std::move(files)}};
}

BundleFiles loose_pictures(const FolderFiles& folder, std::string_view recipe) {
    const Settings settings = read_settings(folder, recipe);
    BundleFiles files;
    for (const Sprite& sprite : read_sprites(folder, settings, recipe)) {
        Image image = sprite.image;
        // Multiplies in 64 bits, so huge sides can't overflow. The number of pixels counts and not
        // the side: 2048 x 512 is just allowed.
        if (std::int64_t{image.width} * image.height > kLargestWebp * kLargestWebp) {
            refuse(sprite.name, "it has more pixels than the client decodes");
        }
        // Splits the index into a place: with a width of 10, pixel 23 is x = 3, y = 2. A loose
        // picture gets no margin and keeps its size.
        for (int i = 0; i < std::ssize(image.pixels); ++i) {
            image.pixels[std::size_t(i)] =
                without_fringe(sprite.image, i % image.width, i / image.width);
        }
        files.emplace_back(sprite.name + ".webp", webp_of(image, settings, recipe));
    }
    return files;
}

std::map<std::string, BundleFiles> write_icons(const std::string& name, const FolderFiles& folder) {
    return {{name, loose_pictures(folder, kIconsFile)}};
}

std::map<std::string, BundleFiles> write_dynamic(const std::string& name,
                                                 const FolderFiles& folder) {
    // The bundle lies in a folder of its own name: "shop" becomes "shop/shop", while icons go to
    // plain "shop".
    return {{name + "/" + name, loose_pictures(folder, kDynamicFile)}};
}

}  // namespace

constexpr Recipe kAtlasRecipe{kRecipeFile, write_atlas};
constexpr Recipe kIconsRecipe{kIconsFile, write_icons};
constexpr Recipe kDynamicRecipe{kDynamicFile, write_dynamic};

}  // namespace tools
