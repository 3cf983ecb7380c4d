/*
 * Grades every texel of a neutral colour table and writes the result twice: as half floats for one
 * bundle and as a PNG for another. The recipe is read into a `Grade`, which is then applied to
 * each texel's own colour, so both forms come from the same numbers and differ only in precision.
 */
#include "tools/color_table_writer/color_table_writer.h"

#include <array>
#include <glm/gtc/packing.hpp>
#include <nlohmann/json.hpp>

#include "engine/color.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/json_text.h"
#include "tools/recipe_member.h"

namespace tools {
namespace {

using engine::Vector3;

constexpr const char* kRecipeFile = "color_table.json";
constexpr int kSteps = 32;

struct Grade {
    float contrast, saturation;
    Vector3 lift, gain;

    // Saturation comes first, then contrast, then lift and gain. With a contrast of 1.05, a gray
    // of 0.9 becomes 0.4 * 1.05 + 0.5 = 0.92. The clamp keeps strong settings within 0 to 1.
    Vector3 operator()(Vector3 color) const {
        const Vector3 gray(glm::dot(color, Vector3(0.2126f, 0.7152f, 0.0722f)));
        color = (glm::mix(gray, color, saturation) - 0.5f) * contrast + 0.5f;
        return glm::clamp(lift + (gain - lift) * color, 0.0f, 1.0f);
    }
};

Grade read_grade(const nlohmann::json& recipe) {
    const auto three = [&](const char* name, float usual) {
        const auto [r, g, b] = member(recipe, name, std::array{usual, usual, usual});
        return Vector3(r, g, b);
    };
    return {member(recipe, "contrast", 1.0f), member(recipe, "saturation", 1.0f), three("lift", 0),
            three("gain", 1)};
}

std::map<std::string, BundleFiles> write_table(const std::string&, const FolderFiles& folder) {
    const auto recipe = engine::parse_json<nlohmann::json>(folder.at(kRecipeFile));
    const Grade grade = read_grade(recipe);
    engine::Image image{kSteps * kSteps, kSteps, {}};
    std::string halves;
    for (int y = 0; y < image.height; ++y) {
        for (int x = 0; x < image.width; ++x) {
            // Column 33 is the second texel of the second slice, so red and blue are both 1/31.
            // Dividing by 31 and not 32 makes the last step exactly 1.
            const Vector3 color = grade(Vector3(x % kSteps, y, x / kSteps) / float(kSteps - 1));
            image.pixels.push_back(engine::to_color32({color.x, color.y, color.z, 1}));
            for (const float part : {color.x, color.y, color.z, 1.0f}) {
                const std::uint16_t half = glm::packHalf1x16(part);
                // The low byte goes first, whatever the byte order of the machine that runs this.
                halves += {char(half & 0xff), char(half >> 8)};
            }
        }
    }
    const std::vector<std::uint8_t> png = engine::encode_png(image);
    std::map<std::string, BundleFiles> bundles;
    bundles[member(recipe, "bytes", "commonBytes/lut_bytes")].emplace_back("table.bytes", halves);
    bundles[member(recipe, "png", "commonTexture/hdr_lut_png")].emplace_back(
        "table.png", std::string(png.begin(), png.end()));
    return bundles;
}

}  // namespace

constexpr Recipe kColorTableRecipe{kRecipeFile, write_table};

}  // namespace tools
