// Takes any markup through a whole label, from parsing to its draw calls. The first byte is the
// label's width and whether words are kept; the second, how often the rest is repeated.

#include <cstdlib>
#include <ctime>

#include "rich_stage.h"

using namespace client;

namespace {

constexpr std::size_t kLongestMessage = 128 * 1024;
constexpr std::size_t kMostBytes = std::size_t(256) << 20;  // that one text may take
constexpr int kMostSeconds = 60;                            // of processor time, with sanitizers

}  // namespace

extern "C" [[gnu::weak]] std::size_t __sanitizer_get_current_allocated_bytes();

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const RichStage* const stage = new RichStage;
    if (size < 3) return 0;
    const std::string_view piece(reinterpret_cast<const char*>(data) + 2, size - 2);
    std::string text(piece);
    for (int doubled = 240; doubled < data[1]; ++doubled) {
        if (text.size() < kLongestMessage) text += text;
    }
    text.resize(std::min(text.size(), kLongestMessage));

    const auto allocated = [] {
        const auto count = &__sanitizer_get_current_allocated_bytes;
        return count ? count() : 0;
    };
    const std::size_t bytes = allocated();
    const std::clock_t began = std::clock();
    UIRichlabel::isWordWrapEnabled = data[0] & 1;
    UIRichlabel* const label = UIRichlabel::Create(&stage->root->object(), text, 4 * data[0], 40);
    for (int i = 0; i < 3; ++i) stage->frame();

    const std::vector<UIWidget*> widgets = label->object().components_in_children<UIWidget>();
    int vertices = 0;
    for (const UIWidget* widget : widgets) vertices += widget->geometry.verts.size;
    if (widgets.size() > 2001 || vertices > 4 * 16000) std::abort();
    if (allocated() > bytes + kMostBytes) std::abort();
    destroy_now(&label->object());
    stage->frame();
    if ((std::clock() - began) / CLOCKS_PER_SEC > kMostSeconds) std::abort();
    return 0;
}
