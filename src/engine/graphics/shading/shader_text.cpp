// Reads the text that `shader.h` describes.

#include <algorithm>
#include <array>
#include <optional>
#include <tuple>

#include "engine/graphics/shading/shader.h"
#include "engine/number_text.h"

namespace engine {
namespace {

using Words = std::span<const std::string_view>;

// In each of these tables a word's place is the number that gets stored, so the order must be that
// of the enumeration: "less_equal" stands at 4, as Compare::kLessEqual does.
constexpr std::array<std::string_view, 9> kCompares{"off",       "never",         "less",
                                                    "equal",     "less_equal",    "greater",
                                                    "not_equal", "greater_equal", "always"};
constexpr std::array<std::string_view, 8> kStencilActions{
    "keep",          "zero",   "replace",       "rise_and_stay",
    "fall_and_stay", "invert", "rise_and_wrap", "fall_and_wrap"};
constexpr std::array<std::string_view, 11> kBlends{"zero",
                                                   "one",
                                                   "destination_color",
                                                   "source_color",
                                                   "one_minus_destination_color",
                                                   "source_alpha",
                                                   "one_minus_source_color",
                                                   "destination_alpha",
                                                   "one_minus_destination_alpha",
                                                   "source_alpha_saturate",
                                                   "one_minus_source_alpha"};
constexpr std::array<std::string_view, 5> kBlendActions{"add", "subtract", "reverse_subtract",
                                                        "min", "max"};
constexpr std::array<std::string_view, 3> kCulls{"off", "front", "back"};
constexpr std::array<std::string_view, 2> kSwitch{"off", "on"};
// read_property casts the place of a word to PlainTexture, so this order counts too.
constexpr std::array<std::string_view, 5> kPlainTextures{"white", "black", "gray", "normal",
                                                         "clear"};
// In the order of ShaderProperty::Kind, for the same reason.
constexpr std::array<std::string_view, 6> kPropertyKinds{"float", "int",    "vector",
                                                         "color", "matrix", "texture"};

// One line of settings: its word, the settings that its values go to, and the words for these.
struct SettingLine {
    std::string_view name;
    // read_setting stops at the first kCount, so the used ones must come first.
    std::array<Setting, 4> settings;  // up to kCount
    Words words;                      // none: numbers
};
using S = Setting;
// A row is all that a new setting needs for reading; only blend has a rule of its own in
// read_setting.
const SettingLine kSettingLines[] = {
    {"blend",
     {S::kSourceBlend, S::kDestinationBlend, S::kSourceAlphaBlend, S::kDestinationAlphaBlend},
     kBlends},
    {"blend_action", {S::kBlendAction, S::kCount, S::kCount, S::kCount}, kBlendActions},
    {"cull", {S::kCull, S::kCount, S::kCount, S::kCount}, kCulls},
    {"depth_test", {S::kDepthTest, S::kCount, S::kCount, S::kCount}, kCompares},
    {"depth_write", {S::kDepthWrite, S::kCount, S::kCount, S::kCount}, kSwitch},
    {"depth_offset", {S::kDepthSlope, S::kDepthOffset, S::kCount, S::kCount}, {}},
    {"color_mask", {S::kColorMask, S::kCount, S::kCount, S::kCount}, {}},
    {"stencil", {S::kStencil, S::kCount, S::kCount, S::kCount}, {}},
    {"stencil_read", {S::kStencilRead, S::kCount, S::kCount, S::kCount}, {}},
    {"stencil_write", {S::kStencilWrite, S::kCount, S::kCount, S::kCount}, {}},
    {"stencil_test", {S::kStencilTest, S::kCount, S::kCount, S::kCount}, kCompares},
    {"stencil_pass", {S::kStencilPass, S::kCount, S::kCount, S::kCount}, kStencilActions},
    {"stencil_fail", {S::kStencilFail, S::kCount, S::kCount, S::kCount}, kStencilActions},
    {"stencil_depth_fail",
     {S::kStencilDepthFail, S::kCount, S::kCount, S::kCount},
     kStencilActions},
};

// A tag may add to these or subtract from them: "Transparent+10" is 3010.
constexpr std::pair<std::string_view, int> kQueues[] = {{"Background", 1000},
                                                        {"Geometry", 2000},
                                                        {"AlphaTest", 2450},
                                                        {"Transparent", 3000},
                                                        {"Overlay", 4000}};

// Drops a leading plus, so that the "+10" of a queue reads as 10.
template <typename Number>
std::optional<Number> to_number(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    return parse_number<Number>(text);
}

// Goes through the text once, line by line. next_line splits a line into words_, and read_line
// acts on the first word; code blocks take their lines themselves, up to "end". Settings, keywords
// and code go to whatever pass() returns: the current pass, or shared_ while the variant has none.
class Reader {
public:
    explicit Reader(std::string_view text) : text_(text) {}

    ShaderDescription read() {
        while (next_line()) {
            if (!words_.empty()) read_line();
        }
        // Only the name is required; a shader without variants gets through.
        if (shader_.name.empty()) fail("no shader named");
        for (ShaderVariant& variant : shader_.variants) {
            for (ShaderPass& pass : variant.passes) {
                // Defines go in at the very end, so they hold for all code, even for blocks that
                // stand before them. Each block begins with its own #line, so the added lines
                // don't shift the numbers in messages.
                pass.vertex.insert(0, defines_);
                pass.fragment.insert(0, defines_);
            }
        }
        return std::move(shader_);
    }

private:
    // Names the line taken last, with its file once a #line has given one.
    [[noreturn]] void fail(const std::string& why) const {
        const std::string file = file_ ? shader_.files[file_ - 1] + ", " : "";
        throw ContentError(file + "line " + std::to_string(line_) + ": " + why);
    }

    // Whether the line only says where the next one comes from.
    bool read_origin(std::string_view line) {
        if (!line.starts_with("#line ")) return false;
        // Skips the #, which split would take for the start of a remark.
        const auto words = split(line.substr(1));
        // Sixteen bits keep the number below kLinesPerFile, so that it can't run into the file's
        // part. A line that doesn't fit the form is no origin and changes nothing.
        const auto next = words.size() == 3 ? to_number<std::uint16_t>(words[1]) : std::nullopt;
        if (!next) return false;
        std::vector<std::string>& files = shader_.files;
        // Files count from 1, as 0 means that none is named. For a new name the search ends past
        // the last file, which is just the place that the name gets on the next line.
        file_ = std::size_t(std::ranges::find(files, words[2]) - files.begin()) + 1;
        if (file_ > files.size()) files.emplace_back(words[2]);
        line_ = *next - 1;
        return true;
    }

    // Keeps file and line for the messages of the GLSL compiler.
    std::string origin_in_code() const {
        // line_ is the line just read, and the directive speaks of the one after it: with file_ 2
        // and line_ 6 it says 200007.
        const std::size_t first = file_ * ShaderDescription::kLinesPerFile;
        return "#line " + std::to_string(first + std::size_t(line_) + 1) + "\n";
    }

    std::string_view take_line() {
        // Without a newline the rest of the text is the line, and the second min keeps the cut
        // within the text.
        const std::size_t end = std::min(text_.find('\n'), text_.size());
        std::string_view line = text_.substr(0, end);
        text_.remove_prefix(std::min(end + 1, text_.size()));
        ++line_;
        if (line.ends_with('\r')) line.remove_suffix(1);
        return line;
    }

    // Splits a line into words; a quoted one may hold spaces, and # begins a remark.
    static std::vector<std::string_view> split(std::string_view line) {
        // The words are views into the line and stay good as long as the text does. A # inside a
        // word is part of it; only one at a word's beginning starts a remark. A quote that isn't
        // closed runs to the end of the line.
        std::vector<std::string_view> words;
        for (std::size_t at = 0; (at = line.find_first_not_of(" \t", at)) < line.size();) {
            if (line[at] == '#') break;
            const bool quoted = line[at] == '"';
            const std::size_t begin = at + quoted;
            const std::size_t end =
                std::min(line.find_first_of(quoted ? "\"" : " \t", begin), line.size());
            words.push_back(line.substr(begin, end - begin));
            at = end + quoted;
        }
        return words;
    }

    bool next_line() {
        if (text_.empty()) return false;
        const std::string_view line = take_line();
        // The result doesn't matter here: such a line begins with #, so it splits into no words
        // and read skips it.
        read_origin(line);
        words_ = split(line);
        return true;
    }

    // The message can use words_[0], because read_line runs only for lines that have a word.
    std::string_view word(std::size_t index) const {
        if (index >= words_.size()) fail("\"" + std::string(words_[0]) + "\" needs more");
        return words_[index];
    }

    int place_in(Words known, std::string_view word) const {
        const auto found = std::ranges::find(known, word);
        if (found == known.end()) fail("unknown word \"" + std::string(word) + "\"");
        return static_cast<int>(found - known.begin());
    }

    template <typename Number>
    Number number(std::string_view word) const {
        const auto value = to_number<Number>(word);
        if (!value) fail("expected a number, not \"" + std::string(word) + "\"");
        return *value;
    }

    // Begins a variant by itself when the text uses one without having said "variant".
    ShaderVariant& variant() {
        if (shader_.variants.empty()) begin_variant();
        return shader_.variants.back();
    }

    void begin_variant() {
        shader_.variants.emplace_back();
        // Nothing carries over from the variant before. With pass_ left as it was, the new
        // variant's first settings would go to the old one's last pass.
        shared_ = {};
        pass_ = nullptr;
    }

    // What stands before a variant's first pass holds for all of them.
    ShaderPass& pass() {
        // Has to come first. If a setting went to shared_ with no variant begun, the next "pass"
        // line would begin one and wipe it.
        variant();
        return pass_ ? *pass_ : shared_;
    }

    void read_line() {
        const std::string_view first = words_[0];
        if (first == "shader") {
            shader_.name = word(1);
        } else if (first == "property") {
            read_property();
        } else if (first == "per_instance") {
            std::vector<Property>& named = shader_.per_instance;
            for (std::size_t i = 1; i < words_.size(); ++i) {  // each pass may include the line
                // Repeated names are dropped before the count is checked, so the limit is on
                // different names.
                if (std::ranges::count(named, Property(words_[i])) == 0) named.push_back(words_[i]);
            }
            if (named.size() > ShaderDescription::kMostPerInstance)
                fail("more than 4 per instance");
        } else if (first == "define") {
            // "define STEPS 4" becomes "#define STEPS 4". Only one word is taken as the value, so
            // one with spaces needs quotes.
            defines_.append("#define ").append(word(1)).append(" ");
            defines_.append(words_.size() > 2 ? words_[2] : "1").append("\n");
        } else if (first == "variant") {
            begin_variant();
        } else if (first == "level") {
            variant().level = number<int>(word(1));
        } else if (first == "tag") {
            read_tag();
        } else if (first == "pass") {
            // The pointer is set anew for each pass, as the vector may move its elements when it
            // grows. The pass starts with copies of what is shared, so its own lines change it
            // alone. Tags aren't copied: those before the first pass belong to the variant.
            pass_ = &variant().passes.emplace_back();
            if (words_.size() > 1) pass_->name = words_[1];
            pass_->state = shared_.state;
            pass_->keywords = shared_.keywords;
            pass_->vertex = shared_.vertex;
            pass_->fragment = shared_.fragment;
        } else if (first == "keywords") {
            for (std::size_t i = 1; i < words_.size(); ++i) pass().keywords.push_back(words_[i]);
            // ShaderPass::keyword_bits shifts a 64-bit number by a keyword's place. The shared
            // keywords count towards each pass.
            if (pass().keywords.size() > 63) fail("more than 63 keywords");
        } else if (first == "both" || first == "vertex" || first == "fragment") {
            ShaderPass& into = pass();
            const std::string code = read_code();
            // Code is joined in the order of the text, so a "both" block has to stand before the
            // code that uses its declarations.
            if (first != "fragment") into.vertex += code;
            if (first != "vertex") into.fragment += code;
        } else {
            read_setting();
        }
    }

    void read_property() {
        ShaderProperty property{
            word(1), ShaderProperty::Kind(place_in(kPropertyKinds, word(2))), {}};
        if (property.kind == ShaderProperty::kTexture) {
            if (words_.size() > 3) {
                property.plain = PlainTexture(place_in(kPlainTextures, words_[3]));
            }
            property.initial.assign(nullptr);
        } else {
            const std::size_t rows = property.kind == ShaderProperty::kMatrix ? 4 : 1;
            // Values left out stay 0: "color 1 1" gives 1 1 0 0. Words beyond the 4, or 16 for a
            // matrix, are ignored.
            std::vector<Vector4> values(rows, Vector4(0));
            for (std::size_t i = 3; i < words_.size() && i - 3 < rows * 4; ++i) {
                // Fills row by row: the seventh number of a matrix has i = 9 and goes to
                // values[1][2].
                values[(i - 3) / 4][(i - 3) % 4] = number<float>(words_[i]);
            }
            property.initial.assign(values);
        }
        // Each pass may include the line.
        if (std::ranges::count(shader_.properties, property.property, &ShaderProperty::property))
            return;
        shader_.properties.push_back(std::move(property));
    }

    void read_tag() {
        const std::string_view name = word(1), value = word(2);
        (pass_ ? pass_->tags : variant().tags).emplace_back(name, value);
        // Only a variant has a queue; in a pass this is a tag like the others.
        if (name != "Queue" || pass_) return;
        // "Transparent+10" splits at 11 into "Transparent" and "+10", which makes 3000 + 10.
        // Without a sign the whole value is the base, a known name or a plain number, and the last
        // line adds nothing.
        const std::size_t sign = value.find_first_of("+-");
        const std::string_view base = value.substr(0, sign);
        const auto named =
            std::ranges::find(kQueues, base, &std::pair<std::string_view, int>::first);
        variant().queue = named != std::end(kQueues) ? named->second : number<int>(base);
        if (sign < value.size()) variant().queue += number<int>(value.substr(sign));
    }

    void read_setting() {
        const auto line = std::ranges::find(kSettingLines, words_[0], &SettingLine::name);
        if (line == std::end(kSettingLines)) {
            // Every first word that read_line doesn't know ends up here, so this also reports
            // misspelt words that were never meant as settings.
            fail("unknown word \"" + std::string(words_[0]) + "\"");
        }
        RenderState& state = pass().state;
        for (std::size_t i = 0; i < 4 && line->settings[i] != S::kCount; ++i) {
            // A blend of two factors is one for colours and alpha alike.
            std::size_t from = i + 1;
            // "blend one zero" has three words: for i = 2 the place 3 falls back to 1, and for i =
            // 3 the place 4 falls back to 2. With three factors only the last one falls back.
            if (from >= words_.size() && line->name == "blend" && i >= 2) from -= 2;
            set(state, line->settings[i], word(from), line->words);
        }
    }

    void set(RenderState& state, Setting setting, std::string_view word, Words known) const {
        std::int16_t& property = state.properties[std::size_t(setting)];
        if (word.starts_with('[') && word.ends_with(']')) {
            // "[_Cull]" loses its brackets, and the number of the name is kept. Whether the shader
            // declares such a property isn't checked here.
            property = std::int16_t(Property(word.substr(1, word.size() - 2)).number());
            state.from_material = true;
        } else {
            // Lets a pass put a fixed value over a property that it got from the shared settings.
            property = -1;
            state.fixed[setting] =
                known.empty() ? number<std::int16_t>(word) : std::int16_t(place_in(known, word));
        }
    }

    std::string read_code() {
        std::string code = origin_in_code();
        // Kept for the message below, which would otherwise name the end of the text and not the
        // line where the block began.
        const std::pair begin(file_, line_);
        while (!text_.empty()) {
            const std::string_view line = take_line();
            // The words serve only to find "end", which may be indented or have a remark after it.
            // Lines such as #if split into nothing, yet they are copied whole.
            const auto words = split(line);
            if (words.size() == 1 && words[0] == "end") return code;
            // An origin with a file's name is replaced by the form with a number alone, the one
            // that carries the file within it.
            code += read_origin(line) ? origin_in_code() : std::string(line) + "\n";
        }
        std::tie(file_, line_) = begin;
        fail("code without an \"end\"");
    }

    std::string_view text_;
    std::size_t file_ = 0;  // none is named
    int line_ = 0;
    std::string defines_;
    // Views into the text, so read_line can still ask for its first word after read_code has gone
    // on to later lines.
    std::vector<std::string_view> words_;
    ShaderDescription shader_;
    ShaderPass shared_;  // what each pass of the variant begins with
    // Within the last variant's passes; null until its first "pass" line.
    ShaderPass* pass_ = nullptr;
};

}  // namespace

// Each call needs a new Reader, since read moves the result out of it.
ShaderDescription ShaderDescription::parse(std::string_view text) { return Reader(text).read(); }

}  // namespace engine
