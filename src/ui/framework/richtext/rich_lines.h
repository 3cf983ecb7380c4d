// `RichLines`: spreads nodes over lines, and says where each piece goes. What a piece is shown
// with is its user's business.
//
//     RichLines lines({.width = 300});
//     lines.GenerateLine(nodes, [](const UIRichNode& node, RichText text) { ... });  // its size
//     for (const Vector3& middle : lines.places(top_left, align, 2)) ...
//
// Nodes are fitted by their measured widths, but lines grow by the sizes that the pieces really
// got. An image wider than a line is left out; a character wider than a line ends everything.
#pragma once

#include <functional>
#include <optional>

#include "ui/framework/richtext/rich_document.h"

namespace client {

enum class UIHAlign { UIAlign_AtDefault = -1, UIAlign_AtCenter, UIAlign_AtLeft, UIAlign_AtRight };

using RichText = std::span<const RichCharacter>;

class RichLines {
public:
    struct Rules {
        int width = 0;
        bool wraps = true;         // else only line breaks end a line
        bool keeps_words = false;  // ideographs are cut anywhere even so
    };
    struct UIRichLine {
        std::int64_t Width = 0;
        int Height = 0;
    };
    struct Size {
        int width, height;
    };
    // Makes the piece for an image, or for that part of a text. None ends the lines there.
    using Make = std::function<std::optional<Size>(const UIRichNode&, RichText)>;

    explicit RichLines(Rules rules) : rules_(rules) {}

    void GenerateLine(std::span<const UIRichNode> nodes, const Make& make);

    const std::vector<UIRichLine>& lines() const { return mLineList; }
    // The middle of each piece, in the order of their making. An empty line is 18 high.
    std::vector<Vector3> places(Vector2 top_left, UIHAlign align, int interval) const;

    // How many characters from `start` on go into that room.
    std::size_t GetValidTextCount(RichText text, std::size_t start, std::int64_t room) const;

private:
    struct Piece {
        const UIRichStyle* style;
        Size size;
        std::size_t line;
    };

    std::int64_t room() const { return rules_.width - mLineList.back().Width; }
    bool fits(const UIRichNode& node) const { return !rules_.wraps || node.width <= room(); }
    bool isAlphet(RichCharacter character) const;
    void NewLine() { mLineList.emplace_back(); }

    // These give false when nothing more is to come.
    bool add_image(const UIRichNode& node, const Make& make);
    bool add_text(const UIRichNode& node, const Make& make);
    bool AddNode(const UIRichNode& node, std::optional<Size> size);

    Rules rules_;
    std::vector<UIRichLine> mLineList;
    std::vector<Piece> pieces_;
};

}  // namespace client
