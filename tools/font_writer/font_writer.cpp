/*
 * Renders the characters that a recipe asks for, packs their pictures into one texture and
 * describes them in tables for the client. `write_font` collects the characters, renders each into
 * a `Font`, and leaves the rest to `art_bundle` or `sdf_bundle`. These first call `pack`, which
 * sets the places and the texture's size that the tables and `paint` rely on. An art font keeps
 * its glyphs in alpha and makes one bundle; any other spreads distance fields over four channels
 * and also gets a bundle with the font file itself.
 */
#include "tools/font_writer/font_writer.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "engine/graphics/fonts/font_face.h"
#include "engine/graphics/fonts/shelves.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/json_text.h"
#include "tools/files.h"
#include "tools/recipe_member.h"

namespace tools {
namespace {

namespace fs = std::filesystem;
using Json = nlohmann::ordered_json;
using engine::GlyphPicture;

constexpr std::string_view kRecipeFile = "font.json";
constexpr const char* kListFile = "characters.txt";
// Added to each distance-field font, whatever characters its recipe names.
constexpr std::string_view kMarkup = " []/=-_0123456789ABCDEFabcdefilprsu";
constexpr int kLargestSide = 4096;

// What the client does to a distance-field table whose size is the font's (`UILabelSDFExt`).
constexpr double kAdvanceFactor = 0.7, kSpaceFactor = 2, kLowering = 24;
constexpr int kMargin = 2;  // of a glyph's field that belongs to its rectangle

struct Settings {
    std::string file, licence;
    int size;
    bool art;
    std::string characters;
};

[[noreturn]] void fail(std::string_view file, const std::string& reason) {
    throw std::runtime_error(std::string(file) + ": " + reason);
}

// Whatever goes wrong in here, a missing "file" included, is reported under the recipe's name. The
// size is checked before its fraction is cut off, so 32.9 counts as 32 but 128.5 is refused.
Settings read_settings(const FolderFiles& folder) try {
    const Json in = engine::parse_json<Json>(folder.at(std::string(kRecipeFile)));
    const double size = member(in, "size", 32.0);
    if (size < 8 || size > 128) throw std::runtime_error("the size is from 8 to 128");
    return {in.at("file"), member(in, "licence", ""), int(size), member(in, "art", false),
            member(in, "characters", "")};
} catch (const std::exception& error) {
    fail(kRecipeFile, error.what());
}

// The folder comes first. Outside it only absolute paths count, so that the result doesn't depend
// on the directory the tool is started in.
std::string content_of(const std::string& file, const FolderFiles& folder) {
    if (folder.contains(file)) return folder.at(file);
    if (!fs::path(file).is_absolute() || !fs::is_regular_file(file)) fail(file, "it isn't there");
    return read_file(file);
}

void add_characters(std::set<char32_t>& all, std::string_view text, std::string_view file) {
    for (std::size_t i = 0; i < text.size();) {
        const auto lead = static_cast<unsigned char>(text[i++]);
        // The ones at the top of the first byte tell the length. 0xE2 has three, so two bytes
        // follow and the mask 0x3f >> 2 keeps its low four bits; with 0x82 and 0xAC after it, that
        // makes U+20AC.
        const int following = std::max(std::countl_one(lead) - 1, 0);
        char32_t character = following == 0 ? lead : lead & (0x3f >> following);
        // A byte from 0x80 to 0xBF can't come first: it has a single leading one, so `following`
        // is 0 though the byte isn't ASCII.
        bool valid = lead < 0x80 || (following >= 1 && following <= 3);
        for (int n = 0; valid && n < following; ++n) {
            valid = i < text.size() && (text[i] & 0xc0) == 0x80;
            if (valid) character = character << 6 | (text[i++] & 0x3f);
        }
        if (!valid) fail(file, "it isn't UTF-8");
        // Control characters are dropped, so the list of characters may be broken into lines.
        if (character >= U' ') all.insert(character);
    }
}

// A glyph without a picture, such as a space, is never placed: it keeps x, y and channel 0 and
// matters only for its advance.
struct Glyph {
    char32_t character;
    GlyphPicture picture;
    int x = 0, y = 0;  // of the picture's top left corner, from the texture's
    std::size_t channel = 0;
};

struct Font {
    std::vector<Glyph> glyphs;
    int width = 0, height = 0;  // of the texture
    double baseline = 0;        // below the top of the line
};

// Where a label puts that of a dynamic font: so that a bracket stands in the middle of the line.
double baseline_of(engine::FontFace& face, int size) {
    for (const char32_t character : {U')', U'A'}) {
        const auto glyph = face.render(character, size, engine::FontStyle::kNormal);
        // A bracket 30 high whose top is 24 above the baseline gives 24 + (32 - 30) / 2 = 25 at
        // size 32. If it is missing or gives no top, "A" is tried, and after that the size itself
        // is the baseline.
        if (glyph && glyph->top != 0)
            return std::nearbyint(glyph->top + (size - glyph->height) / 2.0);
    }
    return size;
}

// In the smallest texture that takes them all, dealt out evenly over its channels.
void pack(Font& font, std::size_t channels, int gap) {
    // These point into `font.glyphs`, which mustn't grow while they are in use.
    std::vector<Glyph*> order;
    for (Glyph& glyph : font.glyphs) {
        if (glyph.picture.width > 0) order.push_back(&glyph);
    }
    // Shelves waste less when the tallest come first. The stable sort keeps glyphs of equal height
    // in the order of their characters, so the same input gives the same texture.
    std::ranges::stable_sort(order, std::greater{}, [](Glyph* g) { return g->picture.height; });
    for (engine::Shelves area(64, 64, gap); area.width() <= kLargestSide; area.grow()) {
        // Each attempt begins with empty layers of the current size; `area` itself takes no
        // glyphs.
        std::vector<engine::Shelves> layers(channels, area);
        std::size_t placed = 0;
        for (Glyph* glyph : order) {
            // With four channels the fifth glyph returns to the first one. Each channel has
            // shelves of its own, so glyphs in different channels may cover the same pixels.
            const std::size_t channel = placed % channels;
            const auto place = layers[channel].take(glyph->picture.width, glyph->picture.height);
            // One glyph without room ends the attempt, and all are placed anew in the next size.
            if (!place) break;
            glyph->x = place->x;
            glyph->y = place->y;
            glyph->channel = channel;
            ++placed;
        }
        font.width = area.width();
        font.height = area.height();
        // Without any pictures this holds at once, and the texture stays at 64 x 64.
        if (placed == order.size()) return;
    }
    fail(kRecipeFile, "the glyphs don't fit 4096 x 4096 pixels");
}

std::string paint(const Font& font, bool art) {
    using engine::Color32;
    constexpr std::uint8_t Color32::*kChannels[]{&Color32::r, &Color32::g, &Color32::b,
                                                 &Color32::a};
    // Art writes only alpha, so its colour stays white everywhere, and filtering at a glyph's edge
    // mixes in no dark pixels.
    const Color32 clear = art ? Color32{255, 255, 255, 0} : Color32{0, 0, 0, 0};
    engine::Image image{font.width, font.height,
                        std::vector(std::size_t(font.width * font.height), clear)};
    for (const Glyph& glyph : font.glyphs) {
        const GlyphPicture& picture = glyph.picture;
        // Places count from the top but the image's rows from the bottom: in a texture 64 high, a
        // picture 10 high at y = 4 starts at row 50.
        const int bottom = font.height - glyph.y - picture.height;
        for (int i = 0; i < picture.width * picture.height; ++i) {
            const int at = (bottom + i / picture.width) * font.width + glyph.x + i % picture.width;
            image.pixels[std::size_t(at)].*kChannels[art ? 3 : glyph.channel] =
                picture.pixels[std::size_t(i)];
        }
    }
    const std::vector<std::uint8_t> png = engine::encode_png(image);
    return {png.begin(), png.end()};
}

// The font's object, its material and its picture.
BundleFiles font_files(const std::string& name, const Font& font, int size, bool art,
                       const Json& glyphs, const Json& numbers) {
    const Json table{{"mSize", size},
                     {"mBase", int(font.baseline)},
                     {"mWidth", font.width},
                     {"mHeight", font.height},
                     {"mSaved", glyphs}};
    // The parts find each other by name, so "_m" and "_t" must match the files returned below.
    const Json component{{"class", "UIFont"}, {"mMat", {{"asset", name + "_m"}}}, {"mFont", table}};
    const Json object{{"name", name}, {"components", Json::array({component})}};
    Json material{{"numbers", numbers}};
    material["textures"]["_MainTex"]["asset"] = name + "_t";
    return {{name + ".object.json", object.dump()},
            {name + "_m.material.json", material.dump(1)},
            {name + "_t.png", paint(font, art)}};
}

BundleFiles art_bundle(const std::string& name, Font& font, int size) {
    // Each rectangle grows by a pixel on every side below, so a gap under 2 would let neighbours
    // overlap.
    pack(font, 1, 4);
    Json glyphs = Json::array();
    for (const Glyph& glyph : font.glyphs) {
        const GlyphPicture& picture = glyph.picture;
        // A picture of 10 x 12 at (5, 7) gets a rectangle of 12 x 14 at (4, 6). The offsets move
        // back by the same pixel, so the glyph stays where it was on the line.
        const int edge = picture.width > 0 ? 1 : 0;  // for soft edges when it is enlarged
        glyphs.push_back({{"index", int(glyph.character)},
                          {"x", glyph.x - edge},
                          {"y", glyph.y - edge},
                          {"width", picture.width + 2 * edge},
                          {"height", picture.height + 2 * edge},
                          {"offsetX", picture.left - edge},
                          {"offsetY", int(font.baseline) - picture.top - edge},
                          {"advance", std::lround(picture.advance)},
                          {"channel", 15}});
    }
    return font_files(name, font, size, true, glyphs, Json::object());
}

BundleFiles sdf_bundle(const std::string& name, Font& font, int size, int spread) {
    // Quads grow by the spread and move by a shadow's offset: the gap keeps neighbours out.
    pack(font, 4, spread + kMargin);
    // Here a glyph is a bare list whose meaning lies in the order of its numbers. The line break
    // is written by hand, because `add_characters` never lets one through.
    Json glyphs = Json::array({{'\n', 0, 0, 0, 0, 0, 0, 0, 1, 1}});
    for (const Glyph& glyph : font.glyphs) {
        const GlyphPicture& picture = glyph.picture;
        // The field reaches beyond the glyph by the spread, and all but the margin is cut from the
        // rectangle. With a spread of 6, 4 pixels go from each side, and a field of 30 x 40 leaves
        // 22 x 32.
        const int cut = picture.width > 0 ? spread - kMargin : 0;
        // The advance is divided by what the client multiplies it with: 14 is stored as 14 / 0.7 =
        // 20, and for a space as 14 / 1.4 = 10.
        const double factor = kAdvanceFactor * (glyph.character == U' ' ? kSpaceFactor : 1);
        // The lowering is added beforehand in the vertical offset: a top of 24, a cut of 4 and a
        // baseline of 25 give 24 - 4 - 25 + 24 = 19. Channels count from 1 here, but from 0 in
        // `Glyph`.
        glyphs.push_back({int(glyph.character), glyph.x + cut, glyph.y + cut,
                          picture.width - 2 * cut, picture.height - 2 * cut, picture.left + cut,
                          picture.top - cut - font.baseline + kLowering,
                          std::round(picture.advance / factor * 1000) / 1000, 1,
                          glyph.channel + 1});
    }
    const Json table{{"pointSize", size},
                     {"scale", 1},
                     {"padding", spread},
                     {"atlasWidth", font.width},
                     {"atlasHeight", font.height},
                     {"material", {{"asset", name + "_m"}}},
                     {"glyphs", glyphs}};
    const Json numbers{{"_PointSize", Json::array({size})}, {"_Spread", Json::array({spread})}};
    // The `UIFont` gets an empty glyph list, since the glyphs stand in the table added below.
    BundleFiles files = font_files(name, font, size, false, Json::array(), numbers);
    files.emplace_back(name + "_fa.sdf.json", table.dump());
    return files;
}

// Puts the font file's name before the reason that the face gives.
engine::FontFace open_face(const std::string& file, const std::string& bytes) try {
    return engine::FontFace({bytes.begin(), bytes.end()});
} catch (const std::runtime_error& error) {
    fail(file, error.what());
}

std::map<std::string, BundleFiles> write_font(const std::string& name, const FolderFiles& folder) {
    const Settings settings = read_settings(folder);
    const std::string bytes = content_of(settings.file, folder);
    engine::FontFace face = open_face(settings.file, bytes);

    // A set, so repeated characters do no harm and the order in which they are listed doesn't
    // change the output.
    std::set<char32_t> characters;
    add_characters(characters, settings.characters, kRecipeFile);
    if (folder.contains(kListFile)) add_characters(characters, folder.at(kListFile), kListFile);
    if (!settings.art) characters.insert(kMarkup.begin(), kMarkup.end());

    // Size 32 gives a spread of 6 and size 128 gives 24; size 8 would give 1 and is raised to 4.
    const int size = settings.size, spread = std::clamp(size * 3 / 16, 4, 32);
    Font font;
    font.baseline = baseline_of(face, size);
    for (const char32_t character : characters) {
        auto picture = settings.art ? face.render(character, size, engine::FontStyle::kNormal)
                                    : face.render_distances(character, size, spread);
        // One missing character stops the whole font; the message gives its code as a decimal
        // number.
        if (!picture) fail(settings.file, "it has no character " + std::to_string(character));
        font.glyphs.push_back({character, std::move(*picture)});
    }

    std::map<std::string, BundleFiles> bundles;
    if (settings.art) {
        bundles[name + "_bitmap"] = art_bundle(name + "_bitmap", font, size);
    } else {
        const fs::path ending = fs::path(settings.file).extension();
        // Only ".otf" and ".ttc" in small letters are kept; any other ending becomes ".ttf".
        bundles[name] = {
            {name + (ending == ".otf" || ending == ".ttc" ? ending.string() : ".ttf"), bytes}};
        bundles[name + "_sdf"] = sdf_bundle(name + "_sdf", font, size, spread);
    }
    // The licence goes into each bundle, so the font file and its pictures both carry it.
    for (auto& [bundle, files] : bundles) {
        if (settings.licence.empty()) break;
        files.emplace_back("licence.txt", content_of(settings.licence, folder));
    }
    return bundles;
}

// Lists the absolute paths that the recipe names, which reading the folder alone wouldn't show. An
// empty licence isn't absolute, so it drops out as well.
std::vector<fs::path> files_outside(const FolderFiles& folder) {
    const Settings settings = read_settings(folder);
    std::vector<fs::path> files{settings.file, settings.licence};
    std::erase_if(files, [](const fs::path& file) { return !file.is_absolute(); });
    return files;
}

}  // namespace

constexpr Recipe kFontRecipe{kRecipeFile, write_font, files_outside};

}  // namespace tools
