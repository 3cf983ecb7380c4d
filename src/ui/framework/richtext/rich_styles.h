// The vocabulary of rich text: what the elements around a text or an image say about it.
// `docs/rich-text.md` has it for authors.
//
//     RichStyles styles(parser);
//     const UIRichText& style = styles.of_text(segment.atom);
//
// An inner element overrides an outer one, and a later attribute an earlier one; what is unknown is
// ignored. Each element is read once for texts and once for images, when first asked for. Styles
// live as long as their `RichStyles`, and look into the markup.
//
// Players write this: no number but an event's id lies beyond `kRichTextReach`.
#pragma once

#include <deque>
#include <optional>
#include <span>

#include "engine/graphics/fonts/font_style.h"
#include "ui/framework/richtext/mini_html_parser.h"
#include "ui/toolkit/controls/tweens/tween_letters.h"
#include "ui/toolkit/sprites/sprite_fill.h"
#include "ui/toolkit/text/text_styles.h"

namespace client {

inline constexpr int kRichTextReach = 16384;

enum class UIVAlign { UIAlign_AtDefault = -1, UIAlign_AtCenter, UIAlign_AtTop, UIAlign_AtBottom };

// What texts and images share.
struct UIRichStyle {
    UIVAlign align = UIVAlign::UIAlign_AtTop;
    int eventID = -1;  // negative: it can't be clicked
    std::string_view param;
    bool canScroll = false;  // dragging it scrolls the list around it
    bool scale = false;      // it shrinks while pressed
    bool hasPosition = false;
    Vector3 position{0};
    int depth = -1;
};

struct UIRichText : UIRichStyle {
    int fontSize = 18;
    std::string_view dynamicFontName, bitmapFontName;  // the second is empty for the first alone
    bool bold = false, italic = false, underLine = false, stroke = false;
    Color color{1, 1, 1, 1};
    bool useGradient = false;
    Color topColor{1, 1, 1, 1}, bottomColor{1, 1, 1, 1};

    TextEffect effectStyle = TextEffect::None;
    Color effectColor{0.5f, 0.5f, 0.5f, 1};
    float effectSize = 6, underlaySize = 1, offsetX = 0, offsetY = 0;
    bool inside_shadow = false;

    std::string_view bgAtlas, bgSprite;
    int bgWidth = -1, bgHeight = -1;  // unless positive, the text's own
    bool has_background() const { return !bgAtlas.empty() && !bgSprite.empty(); }

    std::span<const Color> tweenColorList;  // empty, or at least two
    float tweenColorDuration = 1;
    LetterQuads::Order tweenColorType = LetterQuads::Order::Forward;

    bool tweenLetters = false;
    float tweenLettersDuration = 1, tweenLettersDelay = 0;
    TweenType tweenLettersType = TweenType::Linear;
    UITweener::Style tweenLettersSl = UITweener::Style::PingPong;
    TweenLetters::AnimationProperties letters{.scale = Vector3(0)};

    engine::FontStyle fontStyle() const { return engine::FontStyle(int(bold) + 2 * int(italic)); }
};

struct UIRichImage : UIRichStyle {
    UIRichImage() { align = UIVAlign::UIAlign_AtCenter; }

    // Inner elements add frames to those of outer ones, which they share.
    struct Frame {
        std::string_view sprite;
        const Frame* before;
    };
    std::string_view atlasName, first_sprite;
    const Frame* last_frame = nullptr;
    int frame_count = 0;
    std::vector<std::string> spriteList() const;

    int width = 0, height = 0;
    float interval = 0.333f;  // seconds for each frame
    SpriteStyle::Type fillType = SpriteStyle::Type::Simple;
    bool ignoreBatch = false, isgray = false;
};

class RichStyles {
public:
    RichStyles(const MiniHtmlParser& parser, std::string_view defaultFont);

    const UIRichText& of_text(int atom) { return of(atom, texts_); }
    const UIRichImage& of_image(int atom) { return of(atom, images_); }

    // Whether any number didn't parse. It was read as 0.
    bool met_bad_int = false, met_bad_float = false;

    // Decimal, with a sign and blanks around it or without; a float has to be finite.
    static std::optional<int> ParseInt(std::string_view text);
    static std::optional<float> ParseFloat(std::string_view text);
    // "#RRGGBBAA", or fewer pairs; any character for the "#", and 0 for what is no digit.
    static Color GetColorFromString(std::string_view text);

private:
    class Value;
    using Attrs = std::span<const MiniHtmlParser::Attr>;

    template <typename Style>
    struct Table {
        std::deque<Style> styles{1};  // the first is that outside of all elements
        std::vector<const Style*> by_atom;
    };
    template <typename Style>
    const Style& of(int atom, Table<Style>& table);

    void apply(std::string_view element, Attrs attrs, UIRichStyle& style);
    void apply(std::string_view element, Attrs attrs, UIRichText& text);
    void apply(std::string_view element, Attrs attrs, UIRichImage& image);
    void apply_effect(bool shadow, Attrs attrs, UIRichText& text);
    void apply_tween_color(Attrs attrs, UIRichText& text);
    void apply_tween_letter(Attrs attrs, UIRichText& text);

    const MiniHtmlParser& parser_;
    Table<UIRichText> texts_;
    Table<UIRichImage> images_;
    std::deque<UIRichImage::Frame> frames_;
    std::deque<std::vector<Color>> color_lists_;
};

}  // namespace client
