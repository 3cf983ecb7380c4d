/*
 * Estimates what a piece of text or an image will cost in widgets and quads, and takes that from
 * what is left of the label's budget. Text costs by the character, an image by the way it is
 * filled. Where the exact number isn't known the estimate goes high: a tag found anywhere counts
 * for the whole text, and a missing atlas for the smallest tiles.
 */
#include "ui/framework/richtext/rich_budget.h"

#include <algorithm>
#include <cmath>

#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

constexpr int kSlices = 9, kSmallestTile = 2, kQuadsOfAFill = 4;

int copies_for(TextEffect effect) {
    switch (effect) {
        case TextEffect::None:
            return 1;
        case TextEffect::Outline:
            return 5;
        case TextEffect::Outline8:
            return 9;
        case TextEffect::Outline16:
            return 18;
        case TextEffect::Outline32:
            return 34;
        default:
            return 2;
    }
}

int quads_per_character(const UIRichNode& node, RichText text) {
    const UIRichText& style = node.text();
    // A label follows the tags in brackets that the text itself may hold.
    const auto has_tag = [text](std::u32string_view tag) {
        return !std::ranges::search(text, tag, {}, &RichCharacter::code).empty();
    };
    const bool barred = style.underLine || style.stroke || has_tag(U"[u]") || has_tag(U"[s]");
    const bool bold_copies = !node.useBitmap && (style.bold || has_tag(U"[b]"));
    const UIFont* const font =
        node.useBitmap ? UILabel::GetSDFFont(style.bitmapFontName, false) : nullptr;
    const bool shader_draws_effect = font && font->isUsingSDF();
    // The factors multiply, as copies are copied again: barred, bold and with `Outline`, a
    // character costs 2 * 4 * 5 = 40 quads, and 16,000 last for 400 of them.
    return (barred ? 2 : 1) * (bold_copies ? 4 : 1) *
           (shader_draws_effect ? 1 : copies_for(style.effectStyle));
}

// Of its smallest frame. An atlas that isn't there may yet come, with any.
double tiles_of(const UIRichNode& node, UIAtlas* atlas) {
    const auto tiles = [&](Vector2 tile) {
        // A node of 100 by 50 with tiles of 32 takes 4 * 2, since cut tiles count whole. The lower
        // limit keeps a frame that is all border from dividing by zero.
        const Vector2 count = glm::ceil(glm::max(Vector2(node.width, node.height), 1.0f) /
                                        glm::max(tile, float(kSmallestTile)));
        return double(count.x) * count.y;
    };
    if (!atlas) return tiles(Vector2(0));
    double most = 1;
    for (const std::string& name : node.image().spriteList()) {
        const bool first = name.empty() && !atlas->spriteList().empty();
        if (const auto s = first ? atlas->spriteList()[0] : atlas->GetSprite(name)) {
            const Vector2 inner = Vector2(s->width, s->height) -
                                  Vector2(s->borderLeft, s->borderTop) -
                                  Vector2(s->borderRight, s->borderBottom);
            most = std::max(most, tiles(inner * atlas->pixelSize()));
        }
    }
    return most;
}

}  // namespace

bool RichBudget::take(int widgets, double quads) {
    // Looks at both before it takes either, so a refusal leaves `quads_` as it was, and
    // `take_text` can still cut by it.
    spent_ |= widgets > widgets_ || quads > quads_;
    if (spent_) return false;
    widgets_ -= widgets;
    quads_ -= quads;
    return true;
}

RichText RichBudget::take_text(const UIRichNode& node, RichText text) {
    const UIRichText& style = node.text();
    const int backgrounds = style.has_background();
    if (!take(1 + backgrounds, kSlices * backgrounds + double(style.tweenColorList.size()))) {
        return {};
    }
    const double each = quads_per_character(node, text);
    // With 1000 left and 40 for each character, 25 remain. A refusal means that the whole text
    // costs more than is left, so the cut is shorter than the text.
    return take(0, each * double(text.size())) ? text : text.first(std::size_t(quads_ / each));
}

bool RichBudget::take_image(const UIRichNode& node, RichDocument& document) {
    using Type = SpriteStyle::Type;
    const UIRichImage& image = node.image();
    const double quads = image.fillType == Type::Tiled
                             ? tiles_of(node, document.atlas(image.atlasName))
                         : image.fillType == Type::Sliced ? kSlices
                         : image.fillType == Type::Filled ? kQuadsOfAFill
                                                          : 1;
    // The first frame is in `quads` already, so a sliced image of 4 frames takes 9 + 3.
    return take(1, quads + image.frame_count - 1);
}

}  // namespace client
