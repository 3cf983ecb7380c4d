// `RichDocument`: a rich label's markup as nodes: runs of text with the width of each character,
// images, and line breaks, in written order. It makes no widgets.
//
//     RichDocument document(markup);
//     getAtlases(document.atlases(), [&] { document.measure_images(); });
//
// A run is split where its distance-field font lacks characters, which the dynamic font draws.
//
// Names of atlases and fonts become paths. One that could lead elsewhere counts as missing, and so
// do all beyond the first 64 of a kind. The nodes end early where the dynamic fonts would have to
// render more than their texture holds.
#pragma once

#include <map>
#include <set>
#include <string>

#include "ui/framework/richtext/rich_styles.h"

namespace client {

class UIAtlas;
class UIFont;

struct RichCharacter {
    char32_t code;
    float width;
};

enum class UIRichType { RichTypeNull, RichTypeText, RichTypeImage, RichTypeNewLine };

struct UIRichNode {
    UIRichType richType = UIRichType::RichTypeNewLine;
    const UIRichStyle* style = nullptr;
    int width = 0, height = 0;
    int depth = -1;  // its style's, and one more with `useBitmap`

    std::span<const RichCharacter> characters;
    bool useBitmap = false;
    bool has_font = false;  // else all its widths are 0

    const UIRichText& text() const { return static_cast<const UIRichText&>(*style); }
    const UIRichImage& image() const { return static_cast<const UIRichImage&>(*style); }
};

std::u16string units_of(std::span<const RichCharacter> characters);

class RichDocument {
public:
    explicit RichDocument(std::string markup);
    RichDocument(const RichDocument&) = delete;
    ~RichDocument();

    const std::vector<UIRichNode>& nodes() const { return nodes_; }
    const RichStyles& styles() const { return styles_; }
    bool has_positions() const { return has_positions_; }
    bool ends_early() const { return ends_early_; }

    std::vector<std::string> atlases() const;  // of its images and backgrounds
    // That name, or none for one that counts as missing.
    std::string_view atlas_name(std::string_view name) const;
    // Through `ResCommon`, which is asked once for each, and anew with each measuring.
    UIAtlas* atlas(std::string_view name);

    // Once the atlases are there: images that lack a side take both from their first sprite. Gives
    // whether that has changed any, as it may once more when an atlas has come late.
    bool measure_images();
    bool awaits_size(const UIRichNode& image);  // its atlas isn't there, or another stands in

private:
    using Run = std::span<RichCharacter>;
    using Names = std::set<std::string_view>;

    static bool has_own_size(const UIRichImage& image);
    void TypeSetImage(const UIRichImage& image);
    void TypeSetText(std::string_view text, const UIRichText& style);
    void CalculateTextWidth(Run run, const UIRichText& style);
    void add_dynamic_run(Run run, const UIRichText& style);
    UIRichNode& AddNewTextNode(Run run, const UIRichText& style);

    const std::string markup_, default_font_;
    MiniHtmlParser parser_;
    RichStyles styles_;
    std::vector<RichCharacter> characters_;  // never grows beyond its first room
    std::vector<UIRichNode> nodes_;
    Names mAtlasList, fonts_;
    std::map<std::string_view, Ref<UIAtlas>> fetched_;
    double glyph_area_ = 0;
    bool has_positions_ = false, ends_early_ = false;
};

}  // namespace client
