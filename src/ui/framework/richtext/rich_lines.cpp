/*
 * Fills lines from left to right with nodes, cutting texts where the room ends, and later turns
 * the lines into positions. `GenerateLine` asks the caller to make each piece, and the size it
 * returns widens the current line, which decides the room for the next. Pieces are stored in line
 * order, and `places` relies on this to walk them once. A piece that the caller refuses ends the
 * work, but what was placed before it stays.
 */
#include "ui/framework/richtext/rich_lines.h"

#include <algorithm>

namespace client {
namespace {

// Used only for placing; the line itself keeps a height of 0.
constexpr int kEmptyLineHeight = 18;

// How much of the spare room comes before.
float share_before(UIHAlign align) {
    return align == UIHAlign::UIAlign_AtRight ? 1 : align == UIHAlign::UIAlign_AtCenter ? 0.5f : 0;
}
float share_before(UIVAlign align) {
    return align == UIVAlign::UIAlign_AtBottom ? 1 : align == UIVAlign::UIAlign_AtCenter ? 0.5f : 0;
}

}  // namespace

// Lines from an earlier call are kept, and new nodes continue on the last one. A break at the very
// start leaves an empty line above the text.
void RichLines::GenerateLine(std::span<const UIRichNode> nodes, const Make& make) {
    for (const UIRichNode& node : nodes) {
        if (mLineList.empty()) NewLine();
        if (node.richType == UIRichType::RichTypeNewLine) {
            NewLine();
        } else if (node.richType == UIRichType::RichTypeImage) {
            if (!add_image(node, make)) return;
        } else if (!add_text(node, make)) {
            return;
        }
    }
}

bool RichLines::add_image(const UIRichNode& node, const Make& make) {
    if (!fits(node)) NewLine();
    // The second test is against a fresh line. An image that fails it is skipped, and true lets
    // the following nodes go on.
    return !fits(node) || AddNode(node, make(node, {}));
}

bool RichLines::add_text(const UIRichNode& node, const Make& make) {
    const RichText text = node.characters;
    // Without a font all widths are 0 and give no place to cut, so the text is made in one piece.
    if (fits(node) || !node.has_font) return AddNode(node, make(node, text));
    for (std::size_t start = 0; start < text.size();) {
        if (const std::size_t count = GetValidTextCount(text, start, room())) {
            if (!AddNode(node, make(node, text.subspan(start, count)))) return false;
            start += count;
        } else {
            NewLine();
            // On a fresh line a count of 0 can only mean that this character is too wide, and
            // going on would add lines forever. The negated comparison also stops at a width that
            // is not a number.
            if (!(text[start].width <= float(rules_.width))) return false;
        }
    }
    return true;
}

bool RichLines::AddNode(const UIRichNode& node, std::optional<Size> size) {
    if (!size) return false;
    pieces_.push_back({node.style, *size, mLineList.size() - 1});
    UIRichLine& line = mLineList.back();
    line.Width += size->width;
    line.Height = std::max(line.Height, size->height);
    return true;
}

// Digits and punctuation count as parts of a word too.
bool RichLines::isAlphet(RichCharacter character) const {
    const char32_t code = character.code;
    return rules_.keeps_words && code != ' ' && (code < 0x4E00 || code > 0x9FBB);
}

// With characters 10 wide and words kept, "to going" in a room of 50 fits five, then steps back to
// "to " and gives 3. If no character is left on a line already begun, the result is 0, and
// `add_text` retries on a new line.
std::size_t RichLines::GetValidTextCount(RichText text, std::size_t start,
                                         std::int64_t room) const {
    std::size_t end = start;
    for (float sum = 0; end < text.size() && (sum += text[end].width) <= float(room);) ++end;
    const std::size_t fitting = end - start;
    if (fitting == 0 || end == 1 || end == text.size()) return fitting;

    // The space may hang over the edge, so that the next line doesn't begin with it.
    if (text[end].code == ' ') return fitting + 1;
    if (isAlphet(text[end])) {
        while (end > start && isAlphet(text[end - 1])) --end;
    }
    // A word that an empty line doesn't hold is cut.
    return end == start && room == rules_.width ? fitting : end - start;
}

std::vector<Vector3> RichLines::places(Vector2 top_left, UIHAlign align, int interval) const {
    std::vector<Vector3> middles;
    auto piece = pieces_.begin();
    float top = top_left.y;
    // Lines without pieces only move `top` down, and those after the last piece are never reached.
    for (std::size_t number = 0; piece != pieces_.end(); ++number) {
        const auto [width, height] = mLineList[number];
        float left = top_left.x + share_before(align) * float(rules_.width - width);
        for (; piece != pieces_.end() && piece->line == number; ++piece) {
            const UIRichStyle& style = *piece->style;
            const Vector2 size(piece->size.width, piece->size.height);
            const float drop = share_before(style.align) * (float(height) - size.y);
            // A piece with its own position still takes up its width in the line.
            middles.push_back(style.hasPosition
                                  ? style.position
                                  : Vector3(left + size.x / 2, top - drop - size.y / 2, 0));
            left += size.x;
        }
        top -= float(interval) + float(height != 0 ? height : kEmptyLineHeight);
    }
    return middles;
}

}  // namespace client
