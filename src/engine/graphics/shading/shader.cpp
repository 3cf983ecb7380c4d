/*
 * Keeps a register of shaders by name and answers questions about their descriptions. Queue,
 * passes and tags all come from the variant that find_variant picks anew at each call, so the
 * answers can change with either level limit. A description comes from ShaderKind::read, and
 * ShaderKind::make turns it into a shader that registers itself.
 */
#include "engine/graphics/shading/shader.h"

#include <algorithm>
#include <map>

#include "engine/graphics/shading/describe_values.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/shading/shader_time.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

// Several shaders may have the same name, hence a multimap. It is never destroyed, so that shaders
// which die late in the process can still take themselves out.
std::multimap<std::string, Shader*, std::less<>>& loaded() {
    static auto* const shaders = new std::multimap<std::string, Shader*, std::less<>>;
    return *shaders;
}

}  // namespace

std::string_view find_tag(const ShaderTags& tags, std::string_view name) {
    const auto found = std::ranges::find(tags, name, &ShaderTags::value_type::first);
    return found == tags.end() ? std::string_view() : found->second;
}

Shader::Shader(ShaderDescription description) : description_(std::move(description)) {
    // Reads the member, since the parameter has been moved from by now.
    set_name(description_.name);
    loaded().emplace(description_.name, this);
}

Shader::~Shader() { Shader::hide(); }

// Goes by the pointer and not by the name, so that a namesake stays registered. A second call
// finds nothing to erase.
void Shader::hide() {
    std::erase_if(loaded(), [this](const auto& entry) { return entry.second == this; });
}

// An entry whose Ref tests false is passed over, and the next shader of that name gets its turn.
Shader* Shader::find(std::string_view name) {
    const auto [first, last] = loaded().equal_range(name);
    for (auto at = first; at != last; ++at) {
        if (Ref<Shader>(at->second)) return at->second;
    }
    return nullptr;
}

const ShaderProperty* Shader::find_property(Property property) const {
    const auto found =
        std::ranges::find(description_.properties, property, &ShaderProperty::property);
    return found == description_.properties.end() ? nullptr : &*found;
}

// The lower of the two limits holds: with 300 here and 200 for all, a variant of level 250 is
// passed over. A missing tag reads as empty, so asking for an empty value also finds variants
// without the tag.
int Shader::find_variant(std::string_view tag, std::string_view value) const {
    const int level = std::min(max_level_, shader_globals().max_level);
    for (std::size_t i = 0; i < description_.variants.size(); ++i) {
        const ShaderVariant& variant = description_.variants[i];
        if (variant.level > level) continue;
        if (tag.empty() || find_tag(variant.tags, tag) == value) return int(i);
    }
    return -1;
}

int Shader::queue() {
    const ShaderVariant* chosen = variant();
    // The same number that a ShaderVariant starts with.
    return chosen ? chosen->queue : 2000;
}

int Shader::pass_count() {
    const ShaderVariant* chosen = variant();
    return chosen ? static_cast<int>(chosen->passes.size()) : 0;
}

std::string_view Shader::pass_name(int pass) {
    // The range check also covers a shader without a variant, whose pass count is 0.
    return pass >= 0 && pass < pass_count() ? std::string_view(variant()->passes[pass].name)
                                            : std::string_view();
}

int Shader::find_pass(std::string_view name) {
    for (int pass = 0; pass < pass_count(); ++pass) {
        if (pass_name(pass) == name) return pass;
    }
    return -1;
}

std::string_view Shader::tag(std::string_view name) {
    const ShaderVariant* chosen = variant();
    return chosen ? find_tag(chosen->tags, name) : std::string_view();
}

// SetGlobalInt stores a float, so whole numbers beyond 16777216 may be rounded.
void Shader::describe(Describe<Shader>& c) {
    c.base<Asset>()
        .property<&Shader::max_level, &Shader::set_max_level>("maxLevel")
        .property<&Shader::supported>("supported")
        .property<&Shader::queue>("queue")
        .property<&Shader::pass_count>("passCount")
        .function<&Shader::find>("Find")
        .function<[](std::string_view name) { return Property(name).number(); }>("PropertyNumber")
        .function<&shader_time>("Time")
        .function<[](Property p, float v) { shader_globals().set(p, v); }>("SetGlobalFloat")
        .function<[](Property p, int v) { shader_globals().set(p, float(v)); }>("SetGlobalInt")
        .function<[](Property p, Vector4 v) { shader_globals().set(p, v); }>("SetGlobalVector")
        .function<[](Property p, Color v) { shader_globals().set(p, v); }>("SetGlobalColor")
        .function<[](Property p, const Matrix4x4& v) { shader_globals().set(p, v); }>(
            "SetGlobalMatrix")
        .function<[](Property p, Texture* v) { shader_globals().set(p, v); }>("SetGlobalTexture")
        .function<[](std::string_view k) { shader_globals().keywords.set(k, true); }>(
            "EnableKeyword")
        .function<[](std::string_view k) { shader_globals().keywords.set(k, false); }>(
            "DisableKeyword")
        .function<[](std::string_view k) { return shader_globals().keywords.has(k); }>(
            "HasKeyword");
}

ShaderDescription ShaderKind::read(std::span<const std::uint8_t> file) {
    return ShaderDescription::parse({reinterpret_cast<const char*>(file.data()), file.size()});
}

// Moves the description out, so the caller's is spent afterwards.
Shader* ShaderKind::make(ShaderDescription& description) {
    return engine::make<Shader>(std::move(description));
}

}  // namespace engine
