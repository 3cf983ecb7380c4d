#include "bench/ratio.h"
#include "tests/ui_richtext/rich_stage.h"

namespace client {
namespace {

constexpr std::size_t kShort = 16 * 1024, kLong = 8 * kShort;

// So many of the first and then of the second that they fill the size.
std::string markup(std::size_t size, std::string_view first, std::string_view second) {
    std::string head, tail;
    while (head.size() + tail.size() < size) {
        head += first;
        tail += second;
    }
    return head + tail;
}

// Up to the nodes with their widths. The layout is left out: its budget would end the long text
// where it ends the short one, and hide any growth.
const bench::Group group([] {
    const RichStage stage;
    const struct {
        std::string name;
        std::string_view first, second;
    } kinds[]{{"unclosed tags", "<b>", ""},
              {"nested tags", "<font size='9'>a", "</font>"},
              {"open quotes", "<a b=\"<a c='", ""},
              {"glyphs missing by turns", "a龍", ""}};
    for (const auto& [name, first, second] : kinds) {
        const auto build = [](std::string text, int times) {
            return [text = std::move(text), times] {
                for (int i = 0; i < times; ++i) {
                    const RichDocument document(text);
                    if (document.nodes().empty() || document.ends_early()) std::abort();
                }
            };
        };
        bench::ratio("building 128 KiB of " + name + " against eight times 16 KiB", 1.5,
                     build(markup(kLong, first, second), 1),
                     build(markup(kShort, first, second), 8));
    }
});

}  // namespace
}  // namespace client
