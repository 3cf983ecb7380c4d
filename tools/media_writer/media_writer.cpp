/*
 * Turns a folder's JSON recipe into a bundle that holds one sound or one video. Both kinds go
 * through `by_recipe`, which parses the recipe, checks its length and puts the recipe's name
 * before the message of any error. Notes are read alike for both. A video also decodes the
 * pictures beside its recipe, and its pixels are computed while `mp4_file` asks for them, so
 * pictures and settings have to live until that returns.
 */
#include "tools/media_writer/media_writer.h"

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>

#include "engine/color.h"
#include "engine/json_text.h"
#include "tools/media_writer/sound_writer.h"
#include "tools/media_writer/video_writer.h"
#include "tools/picture_name.h"
#include "tools/recipe_member.h"

namespace tools {
namespace {

using nlohmann::json;
using Bundles = std::map<std::string, BundleFiles>;

// Whatever goes wrong is the recipe's fault.
template <typename Write>
Bundles by_recipe(const std::string& file, const FolderFiles& folder, Write write) try {
    const json recipe = engine::parse_json<json>(folder.at(file));
    const double seconds = recipe.at("seconds");
    // The upper bound also limits the sample buffer: 600 seconds at the highest rate, 48,000, are
    // 28.8 million samples.
    if (!(seconds > 0 && seconds <= 600)) throw std::runtime_error("\"seconds\" go up to 600");
    return write(recipe, seconds);
} catch (const std::exception& error) {
    throw std::runtime_error(file + ": " + error.what());
}

std::vector<Note> notes_of(const json& recipe) {
    std::vector<Note> notes;
    for (const json& given : member(recipe, "notes", json::array())) {
        // A note must give its "hertz", as `at` throws without it; whatever else is missing takes
        // the default of `Note`.
        const Note usual;
        notes.push_back(
            {given.at("hertz"), member(given, "at", usual.at),
             member(given, "seconds", usual.seconds), member(given, "volume", usual.volume),
             member(given, "attack", usual.attack), member(given, "decay", usual.decay),
             member(given, "overtones", usual.overtones), member(given, "roars", usual.roars)});
    }
    return notes;
}

Bundles write_sound(const std::string& name, const FolderFiles& folder) {
    return by_recipe("sound.json", folder, [&](const json& recipe, double seconds) {
        const int rate = std::clamp(member(recipe, "rate", 44'100), 8'000, 48'000);
        const auto samples =
            play_notes(notes_of(recipe), seconds, rate, member(recipe, "loop", false));
        return Bundles{{name, {{name + ".ogg", ogg_file(samples, 1, rate)}}}};
    });
}

// The colour at a place from (0, 0) to (1, 1), blended from the four nearest pixels.
engine::Color colour_at(const engine::Image& image, engine::Vector2 place) {
    const engine::Vector2 last(image.width - 1, image.height - 1);
    // Pixel centres lie at halves: in a picture 4 wide, 0.5 becomes 0.5 * 4 - 0.5 = 1.5, halfway
    // between pixels 1 and 2. The clamp makes the outer half pixel repeat the edge.
    const engine::Vector2 at = glm::clamp(place * (last + 1.0f) - 0.5f, engine::Vector2(0), last);
    const auto pixel = [&](int right, int up) {
        const int x = std::min(int(at.x) + right, image.width - 1);
        const int y = std::min(int(at.y) + up, image.height - 1);
        const engine::Color32 c = image.pixels[std::size_t(y * image.width + x)];
        return engine::Color{c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, 1};
    };
    const engine::Vector2 part = glm::fract(at);
    return mix(mix(pixel(0, 0), pixel(1, 0), part.x), mix(pixel(0, 1), pixel(1, 1), part.x),
               part.y);
}

// `progress` counts in slides.
engine::Color slide_show(const std::vector<engine::Image>& slides, float progress,
                         engine::Vector2 place) {
    constexpr float kFade = 0.25f, kZoom = 0.12f;
    const auto slide = [&](std::size_t number) {
        // A slide starts to show a quarter before its number, at full size, and ends one after it,
        // at 1 - 0.12 * 1.25 = 0.85 of the picture, which looks nearer.
        const float size = 1 - kZoom * (progress - float(number) + kFade);
        return colour_at(slides[number], 0.5f + (place - 0.5f) * size);
    };
    const auto number = std::size_t(progress);
    // Above 0 only in the last quarter of a slide: at 1.9 it is (1.9 - 1 - 1 + 0.25) / 0.25 = 0.6.
    // The last slide has none to fade into.
    const float next = (progress - float(number) - 1 + kFade) / kFade;
    if (next <= 0 || number + 1 == slides.size()) return slide(number);
    return mix(slide(number), slide(number + 1), next);
}

Bundles write_video(const std::string& name, const FolderFiles& folder) {
    return by_recipe("video.json", folder, [&](const json& recipe, double seconds) {
        std::vector<engine::Image> slides;
        for (const auto& [file, content] : folder) {
            auto image =
                engine::decode_image(std::vector<std::uint8_t>(content.begin(), content.end()));
            // The content decides what is a slide. A file that can't be decoded matters only if
            // its name promises a picture, so the recipe itself is passed over.
            if (image) {
                slides.push_back(std::move(*image));
            } else if (is_named_as_picture(file)) {
                throw std::runtime_error(file + ": " + std::string(kPictureNames));
            }
        }
        if (slides.empty()) throw std::runtime_error("there is no picture beside it");

        Video video;
        video.width = member(recipe, "width", video.width);
        video.height = member(recipe, "height", video.height);
        video.frame_rate = member(recipe, "frame_rate", video.frame_rate);
        // Rounded up, so that the pictures last at least as long as asked: 0.1 seconds at 24 are 3
        // frames.
        video.frames = int(std::ceil(seconds * video.frame_rate));
        video.colour = [&](int frame, int x, int y) {
            const auto place =
                (engine::Vector2(x, y) + 0.5f) / engine::Vector2(video.width, video.height);
            // Stays below the number of slides, since `frame` stays below `video.frames`;
            // `slide_show` relies on it for its index.
            const float progress = float(slides.size()) * float(frame) / float(video.frames);
            return engine::to_color32(slide_show(slides, progress, place));
        };
        if (recipe.contains("notes")) {
            video.sound = play_notes(notes_of(recipe), seconds, Video::kSoundRate);
        }
        return Bundles{{name, {{"", mp4_file(video)}}}};
    });
}

}  // namespace

// The header's `extern` gives these external linkage, which `constexpr` alone would not.
constexpr Recipe kSoundRecipe{"sound.json", write_sound};
constexpr Recipe kVideoRecipe{"video.json", write_video};

}  // namespace tools
