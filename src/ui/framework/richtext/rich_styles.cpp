/*
 * Resolves the style of a text or image by copying that of the enclosing element and applying the
 * element's own attributes to the copy. `of` does this once for each atom and table, and the
 * `apply` overload for the style's type picks the attributes that matter, passing on to the one
 * for `UIRichStyle` what texts and images share. `Value` converts one attribute by the type of the
 * field it goes into. Styles, frames and color lists lie in deques, because other objects keep
 * pointers to them while more are added.
 */
#include "ui/framework/richtext/rich_styles.h"

#include <algorithm>
#include <cmath>

#include "core/text/text.h"
#include "engine/number_text.h"

namespace client {
namespace {

using Text = std::string_view;

constexpr int kLargestFontSize = 256;
// No sprite is called anything so long, and each widget has a copy of its sprite's name.
constexpr std::size_t kLongestSpriteName = 256;

// One leading plus is dropped, so "+5" is read as "5". In "+-5" it stays, or the text would pass
// as -5.
template <typename Number>
std::optional<Number> signed_number(Text text) {
    text = trimmed(text);
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    return engine::parse_number<Number>(text);
}

int hex_digit(char c) {
    if (c >= '0' && c <= '9') return c - '0';
    // Setting bit 0x20 turns capitals into small letters, so 'F' and 'f' both give 15.
    const int letter = (c | 0x20) - 'a';
    return letter >= 0 && letter < 6 ? 10 + letter : 0;
}

// The number picks a range: 8 to 15 give `Outline8`, 16 to 31 `Outline16`, and anything below 8,
// negatives included, the plain outline.
TextEffect outline_of(int type) {
    return type < 8    ? TextEffect::Outline
           : type < 16 ? TextEffect::Outline8
           : type < 32 ? TextEffect::Outline16
                       : TextEffect::Outline32;
}

}  // namespace

// One attribute. `into` stores its value if it has that key, in the syntax of the field's type.
class RichStyles::Value {
public:
    // Holds only references, and so is made anew for each attribute in the loops below.
    Value(RichStyles& styles, const MiniHtmlParser::Attr& attr) : styles_(styles), attr_(attr) {}

    bool is(Text key) const { return attr_.key == key; }
    Text sprite_name() const { return attr_.value.substr(0, kLongestSpriteName); }
    // Not limited to the reach, for event ids; other whole numbers go through `whole`.
    int any_int() const { return checked(ParseInt(attr_.value), styles_.met_bad_int); }
    int whole() const { return std::clamp(any_int(), -kRichTextReach, kRichTextReach); }

    // Returns itself so that keys can be chained. The field's type selects the `read` overload at
    // compile time, so changing the type of a style's field also changes the syntax of its
    // attribute.
    template <typename Field>
    const Value& into(Text key, Field& field) const {
        if (is(key)) read(field);
        return *this;
    }

private:
    // A number that doesn't parse becomes 0 and replaces the inherited value; the flag remembers
    // that it happened.
    template <typename Number>
    static Number checked(std::optional<Number> number, bool& bad) {
        bad |= !number;
        return number.value_or(0);
    }
    // Words are matched exactly, case included. An unknown one leaves the inherited choice, unlike
    // a bad number, which resets its field to 0.
    template <typename Enum>
    void choose(Enum& field, std::initializer_list<std::pair<Text, Enum>> words) const {
        for (const auto& [word, choice] : words) {
            if (attr_.value == word) field = choice;
        }
    }

    void read(Text& field) const { field = attr_.value; }
    void read(int& field) const { field = whole(); }
    void read(float& field) const {
        // `ParseFloat` lets no NaN through, which the clamp would pass on unchanged.
        field = std::clamp<float>(checked(ParseFloat(attr_.value), styles_.met_bad_float),
                                  -kRichTextReach, kRichTextReach);
    }
    // Whatever isn't "true" switches the field off, even if an outer element had set it.
    void read(bool& field) const { field = in_lower_case(trimmed(attr_.value)) == "true"; }
    void read(Color& field) const { field = GetColorFromString(attr_.value); }
    void read(UIVAlign& field) const {
        choose(field, {{"top", UIVAlign::UIAlign_AtTop},
                       {"bottom", UIVAlign::UIAlign_AtBottom},
                       {"center", UIVAlign::UIAlign_AtCenter}});
    }
    void read(SpriteStyle::Type& field) const {
        using Type = SpriteStyle::Type;
        choose(field, {{"simple", Type::Simple},
                       {"sliced", Type::Sliced},
                       {"tiled", Type::Tiled},
                       {"filled", Type::Filled}});
    }
    // The overloads for `UIVAlign` and `SpriteStyle::Type` above win over this template, as exact
    // matches that aren't templates do.
    template <typename Enum>  // the others are written as numbers
    void read(Enum& field) const {
        field = Enum(whole());
    }

    RichStyles& styles_;
    const MiniHtmlParser::Attr& attr_;
};

std::optional<int> RichStyles::ParseInt(Text text) { return signed_number<int>(text); }

std::optional<float> RichStyles::ParseFloat(Text text) {
    const std::optional<float> number = signed_number<float>(text);
    return number && std::isfinite(*number) ? number : std::nullopt;
}

// Starts as opaque black and overwrites a channel for each full pair: "#FF8000" gives red 1, green
// 128/255, blue 0 and leaves alpha at 1. A single digit left at the end is ignored.
Color RichStyles::GetColorFromString(Text text) {
    // Removes a whole character, which may be several bytes, so that the pairs begin in the right
    // place.
    text.remove_prefix(first_character(text).size());
    Color color{0, 0, 0, 1};
    for (float* channel : {&color.r, &color.g, &color.b, &color.a}) {
        if (text.size() < 2) break;
        *channel = float(16 * hex_digit(text[0]) + hex_digit(text[1])) / 255;
        text.remove_prefix(2);
    }
    return color;
}

std::vector<std::string> UIRichImage::spriteList() const {
    std::vector<std::string> names;
    // The chain runs from the newest frame to the oldest, hence the reversal below.
    for (const Frame* frame = last_frame; frame; frame = frame->before) {
        names.emplace_back(frame->sprite);
    }
    std::ranges::reverse(names);
    return names;
}

// The parser has to be done with its markup by now, since the tables get one slot for each of its
// atoms. Text outside of all elements uses the default font's name for both kinds of font.
RichStyles::RichStyles(const MiniHtmlParser& parser, Text defaultFont) : parser_(parser) {
    texts_.styles[0].dynamicFontName = texts_.styles[0].bitmapFontName = defaultFont;
    texts_.by_atom.resize(parser.atoms().size());
    images_.by_atom.resize(parser.atoms().size());
}

// Climbs from the atom to the nearest ancestor already resolved, then builds the styles back down
// from there. For a new atom 1 inside a new atom 0, `unread` is 1, 0: atom 0 is copied from the
// outermost style, then atom 1 from atom 0. A loop rather than recursion keeps deep nesting off
// the call stack.
template <typename Style>
const Style& RichStyles::of(int atom, Table<Style>& table) {
    std::vector<std::size_t> unread;  // the innermost first
    while (atom != MiniHtmlParser::kNoAtom && !table.by_atom[std::size_t(atom)]) {
        atom = parser_.atoms()[unread.emplace_back(atom)].parent;
    }
    const Style* style =
        atom == MiniHtmlParser::kNoAtom ? &table.styles[0] : table.by_atom[std::size_t(atom)];
    for (; !unread.empty(); unread.pop_back()) {
        const MiniHtmlParser::Atom& element = parser_.atoms()[unread.back()];
        // Adding to the end of a deque leaves its elements in place, so `style` and the pointers
        // in `by_atom` stay valid.
        Style& inner = table.styles.emplace_back(*style);
        apply(element.atom_name, parser_.attr_list(element), inner);
        style = table.by_atom[unread.back()] = &inner;
    }
    return *style;
}
// The template is defined only here, while the header's inline functions call it from other
// sources, so both versions are instantiated explicitly.
template const UIRichText& RichStyles::of(int, Table<UIRichText>&);
template const UIRichImage& RichStyles::of(int, Table<UIRichImage>&);

void RichStyles::apply(Text element, Attrs attrs, UIRichStyle& style) {
    // The element alone is enough, even without coordinates. An inner one that gives just x keeps
    // the outer y.
    style.hasPosition |= element == "position";
    for (const auto& attr : attrs) {
        const Value value(*this, attr);
        if (element == "event") {
            if (value.is("id")) style.eventID = value.any_int();
            value.into("param", style.param).into("scroll", style.canScroll);
            value.into("scale", style.scale);
        } else if (element == "position") {
            if (value.is("x")) style.position.x = float(value.whole());
            if (value.is("y")) style.position.y = float(value.whole());
        } else if (element == "depth" && value.is("value")) {
            style.depth = value.whole();
            // The first value counts here, and later attributes aren't read.
            break;
        }
    }
}

void RichStyles::apply(Text element, Attrs attrs, UIRichText& text) {
    // These elements have a "color" or "type" of their own meaning, so they return before the
    // general attributes.
    if (element == "shadow" || element == "stroke") {
        return apply_effect(element == "shadow", attrs, text);
    }
    if (element == "tweencolor") return apply_tween_color(attrs, text);
    if (element == "tweenletter") return apply_tween_letter(attrs, text);
    // An inner element can switch these on but never off.
    text.bold |= element == "b";
    text.italic |= element == "i";
    text.underLine |= element == "u";
    text.stroke |= element == "s";
    text.useGradient |= element == "gradient";
    for (const auto& attr : attrs) {
        const Value value(*this, attr);
        if (element == "font") {
            value.into("color", text.color).into("size", text.fontSize).into("align", text.align);
            value.into("name", text.dynamicFontName).into("bitmap", text.bitmapFontName);
            // Narrower than the general reach: 1000 becomes 256, and -5 becomes 0.
            text.fontSize = std::clamp(text.fontSize, 0, kLargestFontSize);
        } else if (element == "gradient") {
            value.into("top", text.topColor).into("bottom", text.bottomColor);
        } else if (element == "bg") {
            value.into("atlas", text.bgAtlas);
            value.into("width", text.bgWidth).into("height", text.bgHeight);
            if (value.is("sprite")) text.bgSprite = value.sprite_name();
        }
    }
    apply(element, attrs, static_cast<UIRichStyle&>(text));
}

// "size" means the underlay for a shadow but the outline for a stroke; a shadow gives its outline
// as "stroke". A stroke inside a shadow keeps the shadow, unless its "type" then picks a plain
// outline.
void RichStyles::apply_effect(bool shadow, Attrs attrs, UIRichText& text) {
    text.inside_shadow |= shadow;
    text.effectStyle = text.inside_shadow ? TextEffect::OutlineAndShadow : TextEffect::Outline;
    for (const auto& attr : attrs) {
        const Value value(*this, attr);
        value.into("color", text.effectColor);
        if (shadow) {
            value.into("size", text.underlaySize).into("stroke", text.effectSize);
            value.into("offsetx", text.offsetX).into("offsety", text.offsetY);
        } else {
            value.into("size", text.effectSize);
            if (value.is("type")) text.effectStyle = outline_of(value.whole());
        }
    }
}

// Both tweens spell their duration as the texts that exist do.
void RichStyles::apply_tween_color(Attrs attrs, UIRichText& text) {
    // Each element gets its own list, which isn't touched after this call, so the style's span
    // over it stays valid.
    std::vector<Color>& colors = color_lists_.emplace_back();
    for (const auto& attr : attrs) {
        const Value value(*this, attr);
        value.into("druation", text.tweenColorDuration).into("type", text.tweenColorType);
        if (value.is("color")) colors.push_back(GetColorFromString(attr.value));
    }
    // With fewer than two colors the list is empty, and it also replaces that of an outer element.
    if (colors.size() < 2) colors.clear();
    text.tweenColorList = colors;
}

void RichStyles::apply_tween_letter(Attrs attrs, UIRichText& text) {
    text.tweenLetters = true;
    TweenLetters::AnimationProperties& from = text.letters;
    for (const auto& attr : attrs) {
        const Value value(*this, attr);
        value.into("delay", text.tweenLettersDelay).into("druation", text.tweenLettersDuration);
        value.into("type", text.tweenLettersType).into("style", text.tweenLettersSl);
        value.into("method", from.animationOrder).into("overlap", from.overlap);
        value.into("randomx", from.randomness.x).into("randomy", from.randomness.y);
        value.into("rangex", from.offsetRange.x).into("rangey", from.offsetRange.y);
        value.into("posx", from.pos.x).into("posy", from.pos.y).into("alpha", from.alpha);
        value.into("rotx", from.rot.x).into("roty", from.rot.y).into("rotz", from.rot.z);
        value.into("scalex", from.scale.x)
            .into("scaley", from.scale.y)
            .into("scalez", from.scale.z);
        // A number, unlike the true-or-false attributes: "1" switches it on, while "true" doesn't
        // parse and counts as 0.
        if (value.is("randomness")) from.randomDurations = value.whole() != 0;
    }
}

void RichStyles::apply(Text element, Attrs attrs, UIRichImage& image) {
    // Elements that only concern text, such as a font, fall through to the shared attributes and
    // change nothing there.
    if (element != "sprite") return apply(element, attrs, static_cast<UIRichStyle&>(image));
    for (const auto& attr : attrs) {
        const Value value(*this, attr);
        value.into("width", image.width).into("height", image.height).into("align", image.align);
        value.into("atlas", image.atlasName).into("interval", image.interval);
        value.into("type", image.fillType).into("ignoreBatch", image.ignoreBatch);
        value.into("isgray", image.isgray);
        if (!value.is("sprite")) continue;
        // The count is inherited, so the first sprite of an outer element remains the first for
        // inner ones.
        if (image.frame_count++ == 0) image.first_sprite = value.sprite_name();
        // Each new frame points back to the one before and leaves it unchanged. Two elements with
        // sprites b and c inside one with a thus give a, b and a, c while sharing a.
        frames_.push_back({value.sprite_name(), image.last_frame});
        image.last_frame = &frames_.back();
    }
}

}  // namespace client
