/*
 * Builds a flat list of nodes from markup, all of it in the constructor. Each parsed segment gets
 * its resolved style and is appended as an image, or as text that is decoded into `characters_`,
 * cut at line breaks and measured with its fonts. Nodes hold pointers into `styles_` and spans
 * over `characters_`, so neither may move its elements while the document lives. Sizes taken from
 * sprites come later, from `measure_images`, once the atlases can be fetched.
 */
#include "ui/framework/richtext/rich_document.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/graphics/fonts/font.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/input/text_units.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/text/text_glyphs.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {
namespace {

constexpr std::size_t kMostNames = 64, kLongestName = 200;
// In pixels: 16,777,216 of them, shared by all dynamic runs of one document.
constexpr double kFontTextureArea = 4096.0 * 4096;

// The bytes are compared as unsigned, since a signed char would make those of UTF-8 letters
// negative, and so refuse them as control characters.
bool stays_in_its_folder(std::string_view name) {
    const auto leads_away = [](unsigned char c) { return c == '/' || c == '\\' || c < ' '; };
    return std::ranges::none_of(name, leads_away) && name.find("..") == name.npos;
}

bool is_listed(const std::set<std::string_view>& names, std::string_view name) {
    return name.size() <= kLongestName && names.contains(name);
}

// Lists the name, if it may be looked for.
bool admit(std::set<std::string_view>& names, std::string_view name) {
    // A name that is already listed passes even when the set is full; only new ones are turned
    // away then. The set keeps views, so the characters behind a name have to outlive it.
    if (is_listed(names, name)) return true;
    if (name.empty() || name.size() > kLongestName || names.size() == kMostNames) return false;
    return stays_in_its_folder(name) && names.insert(name).second;
}

MiniHtmlParser parsed(std::string_view markup) {
    MiniHtmlParser parser;
    parser.Parse(markup);
    return parser;
}

// Odd sizes go up by one: 33 gives 34, and -33 gives -32. The limit is even itself, so the result
// never leaves it.
int even_size(float size) {
    const int whole = std::clamp(WDGTMath::RoundToInt(size), -kRichTextReach, kRichTextReach);
    return whole + (whole & 1);
}

}  // namespace

// A code point above U+FFFF becomes two units, so the result can be longer than the span.
std::u16string units_of(std::span<const RichCharacter> characters) {
    std::u16string units;
    for (const RichCharacter& character : characters) units += text_units::of(character.code);
    return units;
}

// The members are initialized in the order of their declaration, which matters here: the parser
// reads `markup_`, and the styles take the parser's number of atoms and a view of `default_font_`.
RichDocument::RichDocument(std::string markup)
    : markup_(std::move(markup)),
      default_font_(UILabel::DefaultFontName()),
      parser_(parsed(markup_)),
      styles_(parser_, default_font_) {
    // The nodes' spans would dangle if this vector grew. A character takes at least one byte of
    // markup, so this room is enough.
    characters_.reserve(markup_.size());
    for (const auto& [text, atom] : parser_.segments()) {
        if (ends_early_) break;
        if (text.empty()) {
            TypeSetImage(styles_.of_image(atom));
        } else {
            TypeSetText(text, styles_.of_text(atom));
        }
    }
    // By now each style that a node uses has been resolved, and `styles_` no longer has to ask the
    // parser.
    parser_.Clear();
}

RichDocument::~RichDocument() = default;

// ---- Images ----

void RichDocument::TypeSetImage(const UIRichImage& image) {
    if (image.frame_count == 0) return;
    // Without a written size the sides are still 0 here, and `measure_images` fills them in. The
    // node stays even if its atlas is then refused, and keeps what size it has.
    nodes_.push_back(
        {UIRichType::RichTypeImage, &image, image.width, image.height, image.depth, {}});
    admit(mAtlasList, image.atlasName);
    has_positions_ |= image.hasPosition;
}

// They come in the order of the set, by name, and not as they are written.
std::vector<std::string> RichDocument::atlases() const {
    return std::vector<std::string>(mAtlasList.begin(), mAtlasList.end());
}

std::string_view RichDocument::atlas_name(std::string_view name) const {
    return is_listed(mAtlasList, name) ? name : std::string_view();
}

UIAtlas* RichDocument::atlas(std::string_view name) {
    const auto& get = ResCommon::instance().getAtlas;
    if (!get || !is_listed(mAtlasList, name)) return nullptr;
    // A null answer is kept as well, so a missing atlas isn't asked for again until
    // `measure_images` clears the map. The key is the caller's view and has to last until then.
    const auto [entry, is_new] = fetched_.try_emplace(name);
    if (is_new) entry->second = get(nullptr, name, {}, false);
    return entry->second.get();
}

// One side alone isn't enough: an image with width 40 and height 0 takes both from its sprite.
bool RichDocument::has_own_size(const UIRichImage& image) {
    return image.width != 0 && image.height != 0;
}

bool RichDocument::awaits_size(const UIRichNode& image) {
    if (has_own_size(image.image())) return false;
    const UIAtlas* const holder = atlas(image.image().atlasName);
    return !holder || holder->is_default();
}

bool RichDocument::measure_images() {
    // This lets go of the atlases held so far, so a pointer from `atlas` shouldn't be kept across
    // a measuring.
    fetched_.clear();
    bool changed = false;
    for (UIRichNode& node : nodes_) {
        if (node.richType != UIRichType::RichTypeImage || has_own_size(node.image())) continue;
        UIAtlas* const holder = atlas(node.image().atlasName);
        const auto s = holder ? holder->GetSprite(std::string(node.image().first_sprite)) : nullptr;
        // The node keeps the size it had, perhaps from an earlier measuring.
        if (!s) continue;
        // The padding counts as part of the sprite: 30 wide with 2 on the left and 1 on the right
        // makes 33, which at a pixel size of 1 ends as 34.
        const Vector2 size = Vector2(s->width, s->height) + Vector2(s->paddingLeft, s->paddingTop) +
                             Vector2(s->paddingRight, s->paddingBottom);
        const int width = even_size(size.x * holder->pixelSize());
        const int height = even_size(size.y * holder->pixelSize());
        changed |= width != std::exchange(node.width, width);
        changed |= height != std::exchange(node.height, height);
    }
    return changed;
}

// ---- Texts ----

void RichDocument::TypeSetText(std::string_view text, const UIRichText& style) {
    const std::u16string units = to_utf16(text);
    std::size_t first = characters_.size();
    // Closes the run that began at `first` and starts the next one at the end of `characters_`. An
    // empty run makes no node, so two breaks in a row give just two break nodes.
    const auto end_run = [&] {
        const Run run = Run(characters_).subspan(std::exchange(first, characters_.size()));
        if (run.empty()) return;
        CalculateTextWidth(run, style);
        if (style.has_background()) admit(mAtlasList, style.bgAtlas);
        has_positions_ |= style.hasPosition;
    };
    for (std::size_t at = 0; at < units.size() && !ends_early_;) {
        const char32_t code = engine::character_at(units, at);
        // For a backslash at the very end, `units[at + 1]` is the string's terminating zero, so it
        // is kept as a plain character.
        const bool spelled_break = code == '\\' && units[at + 1] == 'n';
        at += spelled_break ? 2 : engine::units_of(code);
        if (code == '\n' || spelled_break) {
            end_run();
            nodes_.emplace_back();
        } else {
            characters_.push_back({code, 0});
        }
    }
    end_run();
}

// Measures a run and appends its nodes. With a distance-field font, both that font and the dynamic
// one have to be there, or the run gets no node at all.
void RichDocument::CalculateTextWidth(Run run, const UIRichText& style) {
    if (style.bitmapFontName.empty()) return add_dynamic_run(run, style);
    if (!admit(fonts_, style.dynamicFontName) || !admit(fonts_, style.bitmapFontName)) return;
    UIFont* const font = UILabel::GetSDFFont(style.bitmapFontName, false);
    if (!font || !UILabel::GetDynamicFont(style.dynamicFontName)) return;

    WDGTText engine;
    engine.bitmapFont = &font->last();
    // A size of 18 with a font made at 36 gives a scale of 0.5.
    engine.fontScale = float(style.fontSize) / float(std::max(font->defaultSize(), 1));
    const TextGlyphs glyphs(engine);
    for (auto& [code, width] : run) {
        // For one thin space a label would take the dynamic font for its whole text.
        width = code == kThinSpace ? 0 : glyphs.width(code, 0, false);
    }
    // Width 0 marks a character that the distance-field font lacks. Neighbours of the same kind
    // stay together: widths 9, 9, 0, 0, 9 make a piece of two, a dynamic piece of two and a piece
    // of one.
    while (!run.empty() && !ends_early_) {
        const bool lacking = run[0].width == 0;
        const auto end = std::ranges::find_if(
            run, [&](const RichCharacter& other) { return (other.width == 0) != lacking; });
        const Run piece(run.begin(), end);
        run = run.subspan(piece.size());
        if (!lacking) {
            UIRichNode& node = AddNewTextNode(piece, style);
            node.useBitmap = node.has_font = true;
            ++node.depth;
            continue;
        }
        if (UIHelper::openInterceptChar) {
            VLog::Log("[key path] InterceptChar {0}", to_utf8(units_of(piece)));
        }
        add_dynamic_run(piece, style);
    }
}

// Each character is charged the square of its font size, repeated ones too. At size 256 that is
// 65,536 pixels, so a fresh document has room for 256 characters; a run of 300 is cut there and
// sets `ends_early_`, which stops the typesetting.
void RichDocument::add_dynamic_run(Run run, const UIRichText& style) {
    const double side = std::max(style.fontSize, 1);
    const double room = (kFontTextureArea - glyph_area_) / (side * side);
    if (double(run.size()) > room) {
        run = run.first(std::size_t(std::max(room, 0.0)));
        ends_early_ = true;
        if (run.empty()) return;
    }
    glyph_area_ += double(run.size()) * side * side;

    engine::Font* const font = admit(fonts_, style.dynamicFontName)
                                   ? UILabel::GetDynamicFont(style.dynamicFontName)
                                   : nullptr;
    // Without a font the node is still made, with widths of 0 and `has_font` false, and
    // `RichLines` then doesn't cut it.
    if (font) {
        // As labels print it on every screen, or lines would grow beyond their width.
        font->request(units_of(run), style.fontSize, style.fontStyle());
        const auto* const glyphs = font->glyphs(style.fontSize, style.fontStyle());
        for (auto& [code, width] : run) {
            const engine::Font::Glyph* const glyph = engine::Font::glyph(glyphs, code);
            width = glyph ? float(glyph->advance) : 0;
        }
    }
    AddNewTextNode(run, style).has_font = font != nullptr;
}

// The sum is rounded once, not each width: three characters of 5.4 give 16, not 15. The returned
// reference holds only until the next node is added.
UIRichNode& RichDocument::AddNewTextNode(Run run, const UIRichText& style) {
    float width = 0;
    for (const RichCharacter& character : run) width += character.width;
    nodes_.push_back({UIRichType::RichTypeText, &style, WDGTMath::RoundToInt(width), style.fontSize,
                      style.depth, run});
    return nodes_.back();
}

}  // namespace client
