// `Shader`: how surfaces are drawn. One readable text, `name.shader`, describes it:
//
//     shader "Unlit/Tinted"
//
//     property _MainTex texture white      # or black, gray, normal, clear
//     property _Color color 1 1 1 1        # also: float, int, vector, matrix
//     per_instance _Color                  # see below
//     define STEPS 4                       # for all its code; 1 without a value
//
//     variant                              # one or more; the first within the level is used
//     level 200
//     tag Queue Transparent+10
//     tag RenderType Transparent
//     blend source_alpha one_minus_source_alpha    # settings and code here are for each pass
//
//     pass "Normal"
//     depth_write off                              # and here for this one alone
//     keywords FOG_ON CLIP_2               # each becomes a #define while it is on
//     both                                 # GLSL ES 3 for both stages; ends with `end`
//         varying vec2 place;
//         uniform vec4 _Color;
//     end
//     vertex
//         void main() { place = uv.xy; gl_Position = to_clip(position); }
//     end
//     fragment
//         uniform sampler2D _MainTex;
//         void main() { color_out = texture(_MainTex, place) * _Color; }
//     end
//
// Settings: `blend` with the source's and the destination's factor, and two more where alpha
// differs; `blend_action`, `cull`, `depth_test`, `depth_write`, `depth_offset SLOPE CONSTANT`,
// `color_mask`, and `stencil`, `stencil_read`, `stencil_write`, `stencil_test`, `stencil_pass`,
// `stencil_fail`, `stencil_depth_fail`. Any value can be `[_Property]`. `render_state.h` has the
// words, in lower case with underscores. What the stages can use without declaring it stands in
// `gles/program.cpp`.
//
// `per_instance` names up to four floats or vectors in which the instances of one draw may differ.
// Both stages have them without declaring them.
//
// `#line 12 "file"` says where the next line was written, for messages. The writer of bundles puts
// these in as it resolves `include` and `twin` (`tools/bundle_writer/shader_sources.h`).
//
// All of this can be asked without a graphics context.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/graphics/shading/keyword.h"
#include "engine/graphics/shading/render_state.h"
#include "engine/graphics/shading/shader_value.h"

namespace engine {

struct ShaderProperty {
    enum Kind { kFloat, kInt, kVector, kColor, kMatrix, kTexture };
    Property property;
    Kind kind;
    ShaderValue initial;
    PlainTexture plain = PlainTexture::kWhite;  // for a texture property
};

using ShaderTags = std::vector<std::pair<std::string, std::string>>;

// The tag's value; empty when there is none.
std::string_view find_tag(const ShaderTags& tags, std::string_view name);

struct ShaderPass {
    std::string name;
    ShaderTags tags;
    RenderState state;
    std::vector<Keyword> keywords;
    std::string vertex, fragment;
    GpuSlot gpu;

    // Which of its keywords are on in either set, a bit for each.
    std::uint64_t keyword_bits(const KeywordSet& a, const KeywordSet& b) const {
        std::uint64_t bits = 0;
        for (std::size_t i = 0; i < keywords.size(); ++i) {
            bits |= std::uint64_t{a.has(keywords[i]) || b.has(keywords[i])} << i;
        }
        return bits;
    }
};

struct ShaderVariant {
    int level = 0;
    int queue = 2000;
    ShaderTags tags;
    std::vector<ShaderPass> passes;
};

struct ShaderDescription {
    std::string name;
    std::vector<ShaderProperty> properties;
    std::vector<Property> per_instance;
    static constexpr std::size_t kMostPerInstance = 4;
    std::vector<ShaderVariant> variants;

    // Those that `#line` named. Drivers lose a file's number, so in the code it is part of the
    // line's: line 7 of the second file is 200007.
    std::vector<std::string> files;
    static constexpr std::size_t kLinesPerFile = 100'000;

    // Any thread. Throws `ContentError` with the line when the text is wrong.
    static ShaderDescription parse(std::string_view text);
};

class Shader : public Asset {
public:
    explicit Shader(ShaderDescription description);
    ~Shader() override;

    // The shader of that name, if one is loaded.
    static Shader* find(std::string_view name);

    const std::vector<ShaderProperty>& properties() const { return description_.properties; }
    const std::vector<Property>& per_instance() const { return description_.per_instance; }
    const std::vector<std::string>& files() const { return description_.files; }
    const ShaderProperty* find_property(Property property) const;
    bool has_property(Property property) const { return find_property(property) != nullptr; }

    // The first variant within the greatest level of detail, this shader's own and the one that
    // holds for all; null when there is none.
    ShaderVariant* variant() { return variant_at(find_variant()); }
    int max_level() const { return max_level_; }
    void set_max_level(int level) { max_level_ = level; }

    // The place of the first that also has this value for this tag; without a tag, of any. -1 when
    // there is none.
    int find_variant(std::string_view tag = {}, std::string_view value = {}) const;
    ShaderVariant* variant_at(int place) {
        return place < 0 ? nullptr : &description_.variants[std::size_t(place)];
    }

    int queue();
    int pass_count();
    std::string_view pass_name(int pass);
    int find_pass(std::string_view name);  // -1 when there is none
    std::string_view tag(std::string_view name);

    // Whether it can be drawn here. A back end that fails to build it says so.
    bool supported() { return !broken_ && variant(); }
    void set_broken() { broken_ = true; }

    void hide() override;

    static void describe(Describe<Shader>& c);

private:
    ShaderDescription description_;
    int max_level_ = 1 << 30;
    bool broken_ = false;
};

// Reads `.shader` files from bundles.
struct ShaderKind {
    using Type = Shader;
    static constexpr std::string_view suffix = ".shader";
    static ShaderDescription read(std::span<const std::uint8_t> file);
    static Shader* make(ShaderDescription& description);
};

}  // namespace engine
