/*
 * Brings photos into the temporary folder and resizes them there. `pick_photo` takes a given file
 * or asks through a dialog, and both ways end in `report`, which copies the file and tells the
 * game its name. `resize_photo` decodes one file, averages its pixels down or repeats them up to
 * the size wanted, and writes a JPEG. Failures to read become warnings, so the game goes on.
 */
#include "app/desktop/phone/desktop_photos.h"

#include <algorithm>
#include <filesystem>

#include "app/desktop/phone/programs.h"
#include "app/desktop/phone/request_data.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "engine/application/application.h"
#include "engine/graphics/textures/image_file.h"
#include "platform/host_activity.h"

namespace client {
namespace {

using engine::Application, engine::Image;

// Limits the memory for a result, and keeps the products in `covered` within an int for source
// sides below 262144.
constexpr int kLargestSide = 8192;

// Empty when it can't be.
std::string copy_to_temporary(const std::string& file) try {
    // Only the last part of the path is kept, so the copy lies directly in the folder.
    const std::string name = "/" + std::filesystem::path(file).filename().string();
    const Bytes photo = read_file(file);
    return FileHelperEx::WriteAllBytesAbs(Application::folders.temporary + name, photo) ? name : "";
} catch (const std::system_error& error) {
    VLog::LogWarning("the photo can't be read: {0}", error.what());
    return "";
}

void report(const std::string& file) {
    HostActivity::call_back("ImagePicker_OnPickFinish",
                            file.empty() ? "" : copy_to_temporary(file));
}

const std::string& temporary(const std::string& path) {
    const std::string folder = Application::folders.temporary + "/";
    // The folder is compared with its slash, or "/tmp/game2" would pass for "/tmp/game". The rest
    // is looked at as well, since ".." could lead out again behind a right beginning.
    if (!path.starts_with(folder)) throw HostError(path + " is outside the temporary folder");
    refuse_parent_segments(path.substr(folder.size()));
    return path;
}

// The pixels of the source that one of the result covers; one at least.
std::pair<int, int> covered(int pixel, int side, int source_side) {
    // From 10 pixels to 4, the ranges are 0 to 2, 2 to 5, 5 to 7 and 7 to 10, without gap or
    // overlap. From 2 to 4, pixel 0 would cover 0 to 0, and the minimum makes that 0 to 1, so
    // pixels are repeated.
    const int first = pixel * source_side / side;
    return {first, std::max(first + 1, (pixel + 1) * source_side / side)};
}

Image resized(const Image& source, int width, int height) {
    Image result{width, height, {}};
    result.pixels.reserve(std::size_t(width) * height);
    for (int y = 0; y < height; ++y) {
        const auto [bottom, top] = covered(y, height, source.height);
        for (int x = 0; x < width; ++x) {
            const auto [left, right] = covered(x, width, source.width);
            // In 64 bits, as the sum over a large area can exceed an int.
            std::int64_t red = 0, green = 0, blue = 0;
            for (int row = bottom; row < top; ++row) {
                for (int column = left; column < right; ++column) {
                    const engine::Color32 pixel = source.pixels[row * source.width + column];
                    red += pixel.r, green += pixel.g, blue += pixel.b;
                }
            }
            // At least 1, because `covered` gives no empty range; the divisions rely on it.
            const int count = (top - bottom) * (right - left);
            // The source's alpha is left out: a JPEG has none.
            result.pixels.push_back({std::uint8_t(red / count), std::uint8_t(green / count),
                                     std::uint8_t(blue / count), 255});
        }
    }
    return result;
}

}  // namespace

void pick_photo(const std::optional<std::string>& file) {
    if (file) return report(*file);
    Programs& programs = Programs::Instance();
    if (programs.runs("zenity")) return;  // its answer serves this request too
    // Returns while the dialog is open; the answer comes to the callback, which cuts off the
    // line's end. Empty output is reported as no choice.
    const bool asked = programs.start(
        {"zenity", "--file-selection", "--file-filter=*.png *.jpg *.jpeg *.PNG *.JPG *.JPEG"},
        [](const std::string& line) { report(line.substr(0, line.rfind('\n'))); });
    // Without this, a request whose dialog can't start would stay unanswered.
    if (!asked) report("");
}

void resize_photo(const std::string& data) try {
    const RequestData request(data);
    const int width = request.number("width"), height = request.number("height");
    // Refused before a file is read. `resized` divides by both sides, so neither may be 0.
    if (std::min(width, height) < 1 || std::max(width, height) > kLargestSide) {
        throw HostError("no picture has that size");
    }
    const std::string& destination = temporary(request.text("dest_jpeg_file_path"));
    const auto source =
        engine::decode_image(read_file(temporary(request.text("src_jpeg_file_path"))));
    if (!source) throw HostError("the file is no picture");
    // Brought into range rather than refused: 0 becomes 1, and 150 becomes 100.
    const int quality = std::clamp(request.number("quality"), 1, 100);
    FileHelperEx::WriteAllBytesAbs(destination,
                                   engine::encode_jpeg(resized(*source, width, height), quality));
} catch (const std::runtime_error& error) {
    VLog::LogWarning("ResizeJpegImage: {0}", error.what());
}

}  // namespace client
