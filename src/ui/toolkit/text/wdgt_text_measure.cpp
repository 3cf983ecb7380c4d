// Sizes, alignment, and where carets can stand.

#include <algorithm>
#include <limits>

#include "ui/toolkit/text/text_walk.h"

namespace client {
namespace {

using engine::Vector2;
using engine::Vector3;

// Vertices that are aligned line by line.
class Lines {
public:
    // Keeps a reference and reads the walk's pen and width at each later call, so the walk must
    // stay where it is: a copied finder would still align by the walk it was copied from.
    Lines(const TextWalk& walk, int elements) : walk_(walk), elements_(elements) {}

    std::vector<Vector3> verts;

    // Aligns just the vertices added since the last call, by the width the walk reports now, so it
    // has to run before the pen starts the next line.
    void end_line() {
        walk_.settings.Align(std::span(verts).subspan(line_), walk_.line_width(), elements_);
        line_ = verts.size();
    }
    // The walk leaves its last line open, so that line is ended here. The vertices are moved out,
    // which leaves this object used up.
    std::vector<Vector3> finish() {
        end_line();
        return std::move(verts);
    }

    // As high as the pen's line.
    void add_quad(float left, float right) {
        const float top = -walk_.y, bottom = top - walk_.settings.finalLineHeight;
        // Left corners come before right ones, because `justify` moves the first half of a
        // character's vertices as its left edge and the rest as its right.
        verts.insert(verts.end(),
                     {{left, bottom, 0}, {left, top, 0}, {right, top, 0}, {right, bottom, 0}});
    }

private:
    const TextWalk& walk_;
    int elements_;
    std::size_t line_ = 0;
};

struct Measurer : WidthWalk {
    using WidthWalk::WidthWalk;
    float widest = 0;
    void meet(const TextPiece&) {}
    void place(const TextPiece&, float) {}
    void end_line() { widest = std::max(widest, line_width()); }
};

// One vertex and one index for each place a caret can stand: `meet` adds the place before a piece,
// `place` the one after it, so neighbours can yield the same spot twice.
struct StopFinder : WidthWalk {
    using WidthWalk::WidthWalk;
    Lines lines{*this, 1};
    std::vector<int> indices;

    void add(float at, std::size_t index) {
        lines.verts.emplace_back(at, -y - float(settings.fontSize) * settings.fontScale / 2, 0);
        indices.push_back(int(index));
    }
    void meet(const TextPiece& piece) {
        if (piece.kind != TextPiece::kTag && piece.kind != TextPiece::kControl) add(x, piece.index);
    }
    void place(const TextPiece& piece, float advance) {
        add(x + advance, piece.index + engine::units_of(piece.ch));
    }
    void end_line() { lines.end_line(); }
};

struct BoxFinder : WidthWalk {
    using WidthWalk::WidthWalk;
    // Two vertices a box, low corner then high, but one index: box i is at 2 * i and 2 * i + 1, as
    // `GetExactCharacterIndex` reads them.
    Lines lines{*this, 2};
    std::vector<int> indices;

    void meet(const TextPiece&) {}
    void place(const TextPiece& piece, float advance) {
        lines.verts.emplace_back(x, -y - settings.finalLineHeight, 0);
        lines.verts.emplace_back(x + advance, -y, 0);
        indices.push_back(int(piece.index));
    }
    void end_line() { lines.end_line(); }
};

struct Selector : WidthWalk {
    Selector(const WDGTText& settings, WDGTText::Text text, int start, int end)
        : WidthWalk(settings, text), start(start), end(end) {}
    int start, end;
    Lines caret{*this, 4}, highlight{*this, 4};

    void add_caret() {
        // Later calls change nothing, so the caret stays before the first marked piece whose index
        // has reached `end`.
        if (caret.verts.empty()) caret.add_quad(x - 1, x + 1);
    }
    void mark(const TextPiece& piece, float width) {
        const int index = int(piece.index);
        if (index >= end) add_caret();
        // The selection may run backwards, and its upper bound is left out: start 5 and end 2
        // highlight 2, 3 and 4.
        if (index >= std::min(start, end) && index < std::max(start, end)) {
            highlight.add_quad(x, x + width);
        }
    }
    void meet(const TextPiece& piece) {
        if (piece.kind == TextPiece::kLineFeed) mark(piece, 2);
    }
    void place(const TextPiece& piece, float advance) { mark(piece, advance); }
    void end_line() {
        caret.end_line();
        highlight.end_line();
    }
};

WDGTText::Text or_a_space(WDGTText::Text text) { return text.empty() ? u" " : text; }

bool is_odd(float number) {
    const float half = std::nearbyint(number) / 2;
    return half != std::floor(half);
}

// Spreads a line without widening its characters. The first stays, the last ends at its scaled
// right edge, and those between shift from one rule to the other by their share. At scale 1.25,
// the second of three, from 30 to 40, mixes 37.5 and 40 into 39 for its left, 47.5 and 50 into 49
// for its right. Starting at 1 also keeps a lone character from dividing by zero.
void justify(std::span<Vector3> line, float scale, std::size_t elements) {
    const std::size_t characters = line.size() / elements;
    for (std::size_t k = 1; k < characters; ++k) {
        const std::span<Vector3> character = line.subspan(k * elements, elements);
        const float x0 = character[0].x, x1 = character[elements / 2].x, width = x1 - x0;
        const float share = float(k) / float(characters - 1);
        const float left = std::nearbyint(glm::mix(x0 * scale, x1 * scale - width, share));
        const float right = std::nearbyint(glm::mix(x0 * scale + width, x1 * scale, share));
        for (std::size_t i = 0; i < elements; ++i) character[i].x = 2 * i < elements ? left : right;
    }
}

}  // namespace

void WDGTText::Align(std::span<Vector3> line, float printedWidth, int elements) const {
    const float room = float(rectWidth) - printedWidth;
    if (alignment == Alignment::Justified) {
        // Short lines stay as they are: a rect 200 wide stretches those from about 130 up to 198.
        if (printedWidth >= 0.65f * float(rectWidth) && room >= 2 && elements > 0) {
            justify(line, float(rectWidth) / printedWidth, std::size_t(elements));
        }
    } else if ((alignment == Alignment::Right || alignment == Alignment::Center) && room >= 0) {
        float padding = room;
        if (alignment == Alignment::Center) {
            padding /= 2;
            // In a rect 100 wide, a line of 79 leaves 21, and at scale 1 the padding goes from
            // 10.5 to 11. In one 101 wide, a line of 80 leaves 21 too, but both are odd and 10.5
            // stays.
            if (is_odd(room) != is_odd(float(rectWidth))) padding += fontScale / 2;
        }
        for (Vector3& vertex : line) vertex.x += padding;
    }
}

Vector2 WDGTText::CalculatePrintedSize(Text text, bool prepared) const {
    if (text.empty()) return Vector2(0);
    Measurer measurer(*this, text, prepared);
    measurer.stops_when_too_wide = false;
    walk(measurer);
    measurer.end_line();
    return {measurer.widest, measurer.y + finalLineHeight};
}

std::size_t WDGTText::CalculateOffsetToFit(Text text) const {
    if (text.empty() || regionWidth < 1) return 0;
    WDGTText one_line = *this;
    one_line.regionWidth = std::numeric_limits<int>::max();
    struct Widths : WidthWalk {
        using WidthWalk::WidthWalk;
        std::vector<std::pair<TextPiece, float>> pieces;
        void meet(const TextPiece&) {}
        void place(const TextPiece& piece, float advance) { pieces.emplace_back(piece, advance); }
        void end_line() {}
    } widths(one_line, text);
    walk(widths);

    float rest = float(regionWidth);
    // Goes back from the end to the first piece that no longer fits; the text behind it does. With
    // room for 25 and three characters of 10, the rest is 15, 5, then -5, so the tail starts at
    // the second. An exact fit still counts.
    for (auto last = widths.pieces.rbegin(); last != widths.pieces.rend(); ++last) {
        rest -= last->second;
        if (rest < 0) return last->first.end;
    }
    return 0;
}

WDGTText::CharacterPositions WDGTText::PrintApproximateCharacterPositions(Text text) const {
    StopFinder finder(*this, or_a_space(text));
    walk(finder);
    return {finder.lines.finish(), std::move(finder.indices)};
}

WDGTText::CharacterPositions WDGTText::PrintExactCharacterPositions(Text text) const {
    BoxFinder finder(*this, or_a_space(text));
    walk(finder);
    return {finder.lines.finish(), std::move(finder.indices)};
}

int WDGTText::GetApproximateCharacterIndex(const CharacterPositions& stops, Vector2 point) {
    // Pairs compare their first part first, so the nearest line wins and x decides only within it.
    // Without stops, `nearest` is the end and isn't read.
    const auto nearest = std::ranges::min_element(stops.verts, {}, [point](const Vector3& stop) {
        return std::pair(std::abs(stop.y - point.y), std::abs(stop.x - point.x));
    });
    return stops.verts.empty() ? 0 : stops.indices[std::size_t(nearest - stops.verts.begin())];
}

int WDGTText::GetExactCharacterIndex(const CharacterPositions& boxes, Vector2 point) {
    for (std::size_t i = 0; i < boxes.indices.size(); ++i) {
        const Vector3 &low = boxes.verts[2 * i], &high = boxes.verts[2 * i + 1];
        if (point.x >= low.x && point.x <= high.x && point.y >= low.y && point.y <= high.y) {
            return boxes.indices[i];
        }
    }
    return 0;
}

WDGTText::CaretAndSelection WDGTText::PrintCaretAndSelection(Text text, int start, int end) const {
    Selector selector(*this, or_a_space(text), start, end);
    walk(selector);
    // If no marked piece reached `end`, the caret goes to where the pen stopped. This must come
    // before `finish`, which aligns the last line.
    selector.add_caret();
    return {selector.caret.finish(), selector.highlight.finish()};
}

}  // namespace client
