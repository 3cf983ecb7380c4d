// `Material`: a shader with the values, keywords and queue that one kind of surface has.
//
//     Material* glass = make<Material>(Shader::find("Unlit/Tinted"));
//     glass->set("_Color", Color{0.5f, 1, 1, 0.3f});
//
// Values that the shader doesn't have are kept without harm, also across a change of the shader.
// Getters give the material's own value, else the shader's initial one. A material without a shader
// draws nothing.
#pragma once

#include "engine/graphics/shading/property_block.h"
#include "engine/graphics/shading/shader.h"

namespace engine {

class Material : public Asset, public HasValues<Material> {
public:
    explicit Material(Shader* shader = nullptr);
    explicit Material(const Material* original);  // a copy, name included

    Shader* shader() const { return shader_.get(); }
    void set_shader(Shader* shader) { shader_ = shader; }
    bool has_property(Property property) const {
        return shader_ && shader_->has_property(property);
    }

    // The shader's queue unless the material has one of its own; -1 gives it back.
    int queue() const;
    void set_queue(int queue) { queue_ = queue; }

    bool instancing() const { return instancing_; }
    void set_instancing(bool on) { instancing_ = on; }

    const KeywordSet& keywords() const { return keywords_; }
    void set_keyword(Keyword keyword, bool on) { keywords_.set(keyword, on); }

    Texture* main_texture() const { return get<Texture*>(property::kMainTex); }
    void set_main_texture(Texture* texture) { set(property::kMainTex, texture); }

    // How a texture is laid over the surface's coordinates.
    Vector2 texture_scale(Property texture = property::kMainTex) const;
    Vector2 texture_offset(Property texture = property::kMainTex) const;
    void set_texture_scale(Vector2 scale, Property texture = property::kMainTex);
    void set_texture_offset(Vector2 offset, Property texture = property::kMainTex);

    // Takes over the other's values, keywords and queue, not its shader.
    void copy_values(const Material& other);

    // What was set here, without the shader's initial values.
    const PropertyBlock& values() const { return values_; }
    const ShaderValue* find(Property property) const;
    void put(Property property, std::span<const Vector4> rows) { values_.put(property, rows); }
    void put(Property property, Texture* texture) { values_.put(property, texture); }

    void each_ref(const RefVisitor& visitor) override;
    static void describe(Describe<Material>& c);

private:
    friend struct MaterialKind;
    Vector4 placement(Property texture) const;

    Ref<Shader> shader_;
    int queue_ = -1;
    bool instancing_ = false;
    KeywordSet keywords_;
    PropertyBlock values_;
};

// Reads and writes `.material.json` files:
//
//     {"shader": {"asset": "tinted"}, "keywords": ["FOG_ON"], "queue": 3010,
//      "numbers": {"_Color": [1, 0, 0, 1]}, "textures": {"_MainTex": {"asset": "wood"}}}
struct MaterialKind {
    using Type = Material;
    static constexpr std::string_view suffix = ".material.json";
    static Json read(std::span<const std::uint8_t> file);
    static Material* make(Json& data);
    static void link(Material& material, Json& data, const References& refs);
    static std::vector<std::uint8_t> write(const Material& material, const References& refs);
};

}  // namespace engine
