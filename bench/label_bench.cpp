/*
 * Measures how long a label takes to turn new text into vertices. Long mixed text is set against a
 * hand-written loop with one look-up and one quad for each character, and text with colour tags
 * against the same text without them. One label serves all the runs, so its font mode and
 * gradient, once set, hold for the runs that follow.
 */
#include <unordered_map>

#include "app/whole_client.h"
#include "bench/font.h"
#include "bench/ratio.h"
#include "core/text/text.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

constexpr int kCharacters = 2000;

std::u16string some_text(int seed) {
    std::u16string text;
    for (int i = seed; text.size() < kCharacters; ++i) {
        // Of every 16 characters, 8 are Chinese, 7 are Latin letters and one is a space. From seed
        // 0 it begins with eight Chinese characters, then "ijkl", a space and "nop".
        text += i % 16 < 8     ? char16_t(u'一' + i * 7 % 300)
                : i % 16 == 12 ? u' '
                               : char16_t(u'a' + i % 26);
    }
    return text;
}

// Shows the text anew each time.
bench::Work showing(UILabel* label, const std::string& text) {
    // Switches between the text and the text with a full stop, so no call sets what the label
    // already shows. The turn flips before use, so the full stop comes first.
    return [label, texts = std::array{text, text + "."}, turn = 0u]() mutable {
        label->set_text(texts[turn ^= 1]);
        label->UpdateGeometry();
        if (!label->hasVertices()) std::abort();
    };
}

const bench::Group group([] {
    add_all_classes();
    // The seeds differ by one, so the second text is the first moved on by one character: nearly
    // every place changes while the characters stay much the same.
    const std::u16string units[]{some_text(0), some_text(1)};
    const std::string texts[]{to_utf8(units[0]), to_utf8(units[1])};
    bench::install_font(texts[0] + texts[1]);
    UILabel* const label = UILabel::Create(&WDGTTools::CreateUI(false)->object(), texts[1], 16);
    label->set_overflowMethod(UILabel::Overflow::ShrinkContent);
    label->SetDimensions(1000, 1000);
    for (int i = 0; i < 2; ++i) engine::Frame::run(), UIPanel::UpdatePanel();

    std::unordered_map<char32_t, Vector4> glyphs;
    for (const char16_t c : units[0]) glyphs[c] = Vector4(c, 1, 2, 3);
    VertexLists lists;
    const auto by_hand = [&] {
        lists.Clear();
        float x = 0;
        for (const char16_t c : units[0]) {
            // The look-up needs no check, as the map was filled from this very text.
            const Vector4 g = glyphs.find(c)->second;
            Vector3* const verts = lists.verts.Append(4);
            Vector2* const uvs = lists.uvs.Append(4);
            for (int i = 0; i < 4; ++i) {
                // Corners go left, left, right, right, and i % 3 is zero for the first and last.
                // With x at 0 and the numbers above, they are (0, 3), (0, 1), (2, 1) and (2, 3).
                verts[i] = {i < 2 ? x : x + g.z, i % 3 ? g.y : g.w, 0};
                uvs[i] = {i < 2 ? g.x : g.z, i % 3 ? g.y : g.w};
            }
            std::fill_n(lists.cols.Append(4), 4, Color32{});
            std::fill_n(lists.uv2s.Append(4), 4, Vector2(g));
            std::fill_n(lists.uv3s.Append(4), 4, g);
            std::fill_n(lists.norms.Append(4), 4, Vector3(g));
            x += g.z;
        }
    };

    std::string words, tagged;
    for (int i = 0; i < 1500; ++i) words += "some words ", tagged += "[FF0000]some words[-] ";

    int turn = 0;
    const auto new_text = [&] {
        label->set_text(texts[turn++ % 2]);
        label->UpdateGeometry();
        // A full text has 125 spaces among its 2000 characters. Its other 1875 would make 7500
        // vertices at four each, so the bound of 6000 leaves room for spaces without quads.
        if (label->geometry.verts.size < 3 * kCharacters) std::abort();
    };
    for (const std::string font : {"distance fields", "dynamic font"}) {
        label->forUseDynamicFont = font == "dynamic font";
        bench::ratio("a label's new text, " + font + ", against a look-up and a quad each", 6,
                     new_text, by_hand);
        bench::ratio("3,000 words with 3,000 tags, " + font + ", against the words alone", 3,
                     showing(label, tagged), showing(label, words));
    }

    std::string letters, colors;
    // No colour is closed, so each letter opens one more, up to 8000.
    for (int i = 0; i < 8000; ++i) letters += "a", colors += "[FF0000]a";
    label->set_applyGradient(true);
    bench::ratio("8,000 colours that never end, in a gradient, against the letters alone", 8,
                 showing(label, colors), showing(label, letters));
});

}  // namespace
}  // namespace client
