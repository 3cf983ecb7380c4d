/*
 * Keeps what a surface sets for itself and falls back on its shader for the rest. Lookups go to
 * the material's own block first and then to the shader's initial values. Loading goes through
 * MaterialKind in order: read parses the file, make creates an empty material, and link fills it
 * from the parsed data. Writing takes the stored members, not the resolved ones, so that what
 * comes from the shader isn't fixed in the file.
 */
#include "engine/graphics/shading/material.h"

#include <nlohmann/json.hpp>

#include "engine/graphics/shading/describe_values.h"
#include "engine/json_text.h"
#include "engine/object/content_faults.h"
#include "engine/object/describe.h"

namespace engine {

Material::Material(Shader* shader) : shader_(shader) {
    // The name is taken only here; a later set_shader leaves it as it is.
    if (shader) set_name(shader->name());
}

Material::Material(const Material* original)
    : shader_(original->shader_),
      queue_(original->queue_),
      instancing_(original->instancing_),
      keywords_(original->keywords_),
      values_(original->values_) {
    // The base isn't copied by the list above, so the name is carried over by hand. The original
    // must not be null.
    set_name(original->name());
}

int Material::queue() const {
    // Zero counts as a queue of its own; a negative number means that there is none.
    if (queue_ >= 0) return queue_;
    return shader() ? shader()->queue() : 2000;
}

const ShaderValue* Material::find(Property property) const {
    if (const ShaderValue* own = values_.find(property)) return own;
    // Null comes back only when neither the material nor its shader knows the property.
    const ShaderProperty* known = shader() ? shader()->find_property(property) : nullptr;
    return known ? &known->initial : nullptr;
}

Vector4 Material::placement(Property texture) const {
    // The row holds the scale in x and y and the offset in z and w. Only the material's own values
    // are asked; without one the texture lies at scale 1 and offset 0.
    const ShaderValue* value = values_.find(property::placement_of(texture));
    return value ? value->rows()[0] : Vector4(1, 1, 0, 0);
}

Vector2 Material::texture_scale(Property texture) const {
    const Vector4 place = placement(texture);
    return {place.x, place.y};
}

Vector2 Material::texture_offset(Property texture) const {
    const Vector4 place = placement(texture);
    return {place.z, place.w};
}

// Scale and offset share one row, so the offset is read and written back along with the new scale.
// Scale (2, 2) at offset (0.5, 0) is stored as (2, 2, 0.5, 0).
void Material::set_texture_scale(Vector2 scale, Property texture) {
    set(property::placement_of(texture), Vector4(scale, texture_offset(texture)));
}

void Material::set_texture_offset(Vector2 offset, Property texture) {
    set(property::placement_of(texture), Vector4(texture_scale(texture), offset));
}

void Material::copy_values(const Material& other) {
    // The block is replaced, not merged: a value that only this material had is gone afterwards.
    // Name and instancing stay.
    values_ = other.values_;
    keywords_ = other.keywords_;
    queue_ = other.queue_;
}

// Covers the references of the base, the shader and those within the values. A new member that
// refers to an object has to be visited here too.
void Material::each_ref(const RefVisitor& visitor) {
    Asset::each_ref(visitor);
    visitor(shader_, class_of<Shader>());
    values_.each_ref(visitor);
}

void Material::describe(Describe<Material>& c) {
    c.base<Asset>();
    describe_values(c);
    // Both makers go by the name New: one takes a shader, the other a material to copy.
    c.function<[](Shader* shader) { return engine::make<Material>(shader); }>("New", "shader")
        .function<[](const Material& other) { return engine::make<Material>(&other); }>("New")
        .property<&Material::shader, &Material::set_shader>("shader")
        .property<&Material::queue, &Material::set_queue>("queue")
        .property<&Material::instancing, &Material::set_instancing>("instancing")
        .property<&Material::main_texture, &Material::set_main_texture>("mainTexture")
        .property<[](const Material& m) { return m.texture_scale(); },
                  [](Material& m, Vector2 scale) { m.set_texture_scale(scale); }>(
            "mainTextureScale")
        .property<[](const Material& m) { return m.texture_offset(); },
                  [](Material& m, Vector2 offset) { m.set_texture_offset(offset); }>(
            "mainTextureOffset")
        .property<[](const Material& m) { return m.get<Color>(property::kColor); },
                  [](Material& m, Color color) { m.set(property::kColor, color); }>("color")
        .property<[](const Material& m) { return m.shader() ? m.shader()->pass_count() : 0; }>(
            "passCount")
        .function<&Material::has_property>("HasProperty", "property")
        .function<[](const Material& m, std::string_view pass) {
            // Gives -1 when there is no shader to search.
            return m.shader() ? m.shader()->find_pass(pass) : -1;
        }>("FindPass", "pass")
        .function<[](const Material& m, Property p) { return m.texture_scale(p); }>(
            "GetTextureScale", "property")
        .function<[](const Material& m, Property p) { return m.texture_offset(p); }>(
            "GetTextureOffset", "property")
        .function<[](Material& m, Property p, Vector2 scale) { m.set_texture_scale(scale, p); }>(
            "SetTextureScale", "property, scale")
        .function<[](Material& m, Property p, Vector2 offset) { m.set_texture_offset(offset, p); }>(
            "SetTextureOffset", "property, offset")
        .function<[](Material& m, std::string_view k) { m.set_keyword(k, true); }>("EnableKeyword",
                                                                                   "keyword")
        .function<[](Material& m, std::string_view k) { m.set_keyword(k, false); }>(
            "DisableKeyword", "keyword")
        .function<[](const Material& m, std::string_view k) { return m.keywords().has(k); }>(
            "HasKeyword", "keyword")
        .function<[](Material& m, Material* other) {
            if (other) m.copy_values(*other);
        }>("CopyValues", "other");
}

// The try spans the whole body, so errors of the JSON library leave as ContentError, the same type
// as for a file whose top level isn't an object.
Json MaterialKind::read(std::span<const std::uint8_t> file) try {
    Json data = parse_json<Json>(file);
    if (!data.is_object()) throw ContentError("a material is a JSON object");
    return data;
} catch (const Json::exception& error) {
    throw ContentError(std::string("a material is a JSON object: ") + error.what());
}

Material* MaterialKind::make(Json&) { return engine::make<Material>(); }

// A member that the file lacks keeps the material's default. The faults of a list are caught entry
// by entry, so one is told as Material.numbers._Color and, if refuse returns, the entries after it
// are still read.
void MaterialKind::link(Material& material, Json& data, const References& refs) {
    // A fault is told with the place of its value.
    const auto try_to = [&refs](const std::string& place, const auto& read) {
        try {
            read();
        } catch (const std::exception& error) {
            ContentFaults::refuse(refs, "Material." + place + ": " + error.what());
        }
    };
    const auto read = [&](const char* name, const auto& take) {
        const auto found = data.find(name);
        if (found != data.end()) try_to(name, [&] { take(*found); });
    };
    const auto read_each = [&](const char* list, const auto& take) {
        read(list, [&](const Json& values) {
            for (const auto& [name, value] : values.items()) {
                try_to(std::string(list) + "." + name, [&] { take(name, value); });
            }
        });
    };

    read("shader", [&](const Json& stored) {
        const AnyRef shader = refs.read(stored, class_of<Shader>());
        // The cast relies on the class that refs.read was given, so the two must name the same
        // type.
        material.set_shader(static_cast<Shader*>(shader.object()));
    });
    read("queue", [&](const Json& stored) {
        std::int64_t queue = 0;
        read_value(stored, queue, refs);
        material.set_queue(static_cast<int>(queue));
    });
    read("instancing", [&](const Json& stored) {
        bool instancing = false;
        read_value(stored, instancing, refs);
        material.set_instancing(instancing);
    });
    // For an array, items() gives the index as the name, so a fault in the second keyword is told
    // at keywords.1.
    read_each("keywords", [&](const std::string&, const Json& keyword) {
        material.set_keyword(keyword.get<std::string>(), true);
    });
    read_each("numbers", [&](const std::string& name, const Json& numbers) {
        // Rounds up to whole rows and leaves zeros where numbers are lacking: 4 numbers make one
        // row, 5 make two, 16 make the four of a matrix. A bare number also has size 1, but
        // indexing it throws, and that is told as a fault.
        std::vector<Vector4> rows((numbers.size() + 3) / 4, Vector4(0));
        for (std::size_t i = 0; i < numbers.size(); ++i) {
            read_value(numbers[i], rows[i / 4][static_cast<int>(i % 4)], refs);
        }
        material.put(name, rows);
    });
    read_each("textures", [&](const std::string& name, const Json& texture) {
        const AnyRef found = refs.read(texture, class_of<Texture>());
        material.set(name, static_cast<Texture*>(found.object()));
    });

    // Has to match the reads above: a member that is read but not listed here would be told as
    // unread.
    static constexpr std::string_view kMembers[] = {"shader",   "queue",   "instancing",
                                                    "keywords", "numbers", "textures"};
    for (const auto& [name, value] : data.items()) {
        if (std::ranges::count(kMembers, name) == 0) {
            ContentFaults::tell_unread(refs, class_of<Material>(), name, kMembers);
        }
    }
}

std::vector<std::uint8_t> MaterialKind::write(const Material& material, const References& refs) {
    Json data = Json::object();
    refs.write(data["shader"], material.shader_);
    // Stores the material's own queue, not what queue() answers; otherwise the shader's queue
    // would turn into the material's own at the next load.
    if (material.queue_ >= 0) data["queue"] = material.queue_;
    if (material.instancing()) data["instancing"] = true;
    if (auto names = material.keywords().names(); !names.empty()) data["keywords"] = names;
    for (const PropertyBlock::Entry& entry : material.values().entries()) {
        const std::string& name = Property(entry.property).name();
        if (entry.value.is_texture()) {
            // Indexing creates the textures object at its first entry, so a material without
            // textures has no such member. The same goes for numbers.
            refs.write(data["textures"][name], entry.value.texture());
        } else {
            Json& numbers = data["numbers"][name] = Json::array();
            // A row gives four numbers, so [1, 0.5] in a file that was read comes back as [1, 0.5,
            // 0, 0].
            for (const Vector4& row : entry.value.rows()) {
                for (int i = 0; i < 4; ++i)
                    write_value(numbers.emplace_back(nullptr), row[i], refs);
            }
        }
    }
    const std::string text = data.dump(2);
    return {text.begin(), text.end()};
}

}  // namespace engine
