/*
 * Turns a scene's stored light, fog, water and sky values into global shader values and keywords,
 * driven by the one table kRows. A row ties a field to its names and to a rule, and script
 * properties, set() and publish() all end in publish_row. A write goes through write_row, which
 * stores first because the rules read the fields back from the object; publish() skips the
 * storing, and publish_all runs through the whole table. The same rows are expanded at compile
 * time to describe the fields for content and the properties for scripts.
 */
#include "render/lighting/shader_global_values.h"

#include <variant>

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/textures/cube_map.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene_object.h"
#include "render/lighting/light_colors.h"
#include "render/lighting/shader_global_ctrl.h"

namespace client {
namespace {

using engine::Color;
using engine::Ref;
using engine::Vector3;
using engine::Vector4;
using V = ShaderGlobalValues;

const engine::Property kBlend = "_Duration";  // of the sky's material

// ---- Rules: what a write publishes, where that is more than the value itself ----

void global(engine::Property name, const auto& value) { engine::shader_globals().set(name, value); }

// Both keywords are written every time, so exactly one of the two is on afterwards, whatever was
// on before.
void switch_pair(engine::Keyword when_on, engine::Keyword when_off, bool on) {
    engine::shader_globals().keywords.set(when_on, on);
    engine::shader_globals().keywords.set(when_off, !on);
}

Vector4 shine(const V& v, const Color& color, float intensity) {
    // Squaring approximates the step from gamma to linear space, and the intensity is squared
    // along with the colour. A channel of 0.5 at intensity 1.4 gives 0.25 * 1.96 = 0.49 that way,
    // and 0.5 * 1.4 = 0.7 without mOpenLinear.
    const Vector4 c = channels_of(color);
    return v.mOpenLinear ? c * c * intensity * intensity : c * intensity;
}

void fog_switch(V& v) { engine::shader_globals().keywords.set("_VFOG", v.mOpenFog); }
// With a start of 30 and an end of 250 shaders get 1 / 220, about 0.0045. The result depends on
// both ends, so fog_start has to call this too.
void fog_range(V& v) { global("_GlobalFogEnd_Start_T", 1 / (v.gFogEnd - v.gFogStart)); }
void fog_start(V& v) {
    global("_GlobalFogStart", v.gFogStart);
    fog_range(v);
}
void fog_height(V& v) { global("_GlobalFogHeight_T", 1 / v.gFogHeight); }

void main_direction(V& v) {
    global("_GlobalMainLightDir", Vector4(engine::direction_of(v.gMainLightDir), 0));
}
// Colour and intensity share this rule because both published colours need the two of them. The
// first is scaled and then converted whatever mOpenLinear says; the second follows that switch
// through shine.
void main_light(V& v) {
    global("_GlobalMainLightColorLinear",
           linear_color(scaled(v.gMainLightColor, v.gMainLightIntensity)));
    global("_GlobalMainLightColor", shine(v, v.gMainLightColor, v.gMainLightIntensity));
}
void specular_light(V& v) {
    global("_GlobalSpecularLightColor", shine(v, v.gSpecularLightColor, v.gSpecualrLightIntensity));
}
void camera_light(V& v) {
    global("_GlobalCameraLightColorLinear", linear_color(v.gCameraLightColor));
}
// Direction and intensity travel in one vector, (0.3, 0.8, -0.6, 1) with the defaults, so a write
// of either publishes both.
void first_specular(V& v) {
    global("_GlobalSceneSpecularLight",
           Vector4(v.gSceneSpecularLightDir, v.gSceneSpecularLightIntensity));
}
void second_specular(V& v) {
    global("_GlobalSceneSpecularLight2",
           Vector4(v.gSceneSpecularLightDir2, v.gSceneSpecularLight2Intensity));
}
void time_light(V& v) {
    global("_GlobalTimeLightColor", scaled(v.gTimeLightColor, v.gTimeLightIntensity));
}
void model_time_light(V& v) {
    global("_GlobalModelTimeLightColor",
           scaled(v.gModelTimeLightColor, v.gModelTimeLightIntensity));
}
// Serves three rows, as ModelEnvColorLow is a second name for gModelAmbientColor: a write under
// one name replaces what the other reads.
void model_ambient(V& v) {
    global("_GlobalModelAmbientColor", scaled(v.gModelAmbientColor, v.gModelAmbientIntensity));
}

// The flow's values go out again with the switch, whether it is on or off. This can't loop, since
// their own rows name plain globals and don't lead back here.
void flow_switch(V& v) {
    switch_pair("_FLOW_ON", "_FLOW_OFF", v.mOpenFlow);
    v.publish(&V::gFlowNormal, &V::gFlow1DirectAndSpeed, &V::gFlow2DirectAndSpeed,
              &V::gFlowNormalStength, &V::gFlowGloss, &V::gFlowShininess);
}
void lut_switch(V& v) {
    engine::shader_globals().keywords.set("COLORGRADING", v.mOpenLut);
    switch_pair("_COLORGRADING_ON", "_COLORGRADING_OFF", v.mOpenLut);
}
void linear_switch(V& v) { switch_pair("_GAMMACORRECT_ON", "_GAMMACORRECT_OFF", v.mOpenLinear); }

// Sends nothing to the shaders: it looks up the material that skybox_blend writes to. Without a
// box, or with one that has no MeshRenderer, the material found before stays in use.
void skybox(V& v) {
    const auto* const renderer = v.mSkybox ? v.mSkybox->component<engine::MeshRenderer>() : nullptr;
    if (renderer) v.mSkyboxMat = renderer->shared_material();
}
// The material is the renderer's shared one, so whatever else uses it changes as well. Without a
// material the blend is only stored.
void skybox_blend(V& v) {
    if (v.mSkyboxMat) v.mSkyboxMat->set(kBlend, v.mSkyboxBlend);
}

// ---- The table ----

template <typename... T>
using FieldOf = std::variant<T V::*...>;
using Field = FieldOf<bool, float, Vector3, Vector4, Color, Ref<engine::Texture>,
                      Ref<engine::CubeMap>, Ref<engine::SceneObject>>;

// The constructors are implicit so that a row can just give a string, a function or nothing; at
// most one of the two pointers is then set.
struct Rule {
    constexpr Rule() = default;  // only stored
    constexpr Rule(const char* global) : global(global) {}
    constexpr Rule(void (*work)(V&)) : work(work) {}

    const char* global = nullptr;  // gets the value as it is
    void (*work)(V&) = nullptr;
};

// Bits, so that a row can combine them: kOfAuthors is 1 | 2 = 3. kNotForScripts only withholds the
// script property; C++ code can still write the field through set().
enum Trait : unsigned {
    kOnlyOnChange = 1,
    kNotForScripts = 2,
    kOfAuthors = kOnlyOnChange | kNotForScripts,
};

// The alternative that `field` holds also tells the value's type, and the code below relies on it.
// A type that FieldOf doesn't list has to be added there before a row can use it.
struct Row {
    std::string_view name;
    std::string_view stored;  // empty for a second name of the same field
    Field field;
    Rule rule = {};
    unsigned traits = 0;
};

// Fills two columns, the stored name and the pointer. The stored name is the member's own
// spelling, so renaming a member also renames it in content, unless its row spells out the old
// name.
#define FIELD(name) #name, &V::name
// clang-format off
constexpr Row kRows[] = {
    {"OpenFog",           FIELD(mOpenFog),           fog_switch},
    {"FogColor",          FIELD(gFogColor),          "_GlobalFogColor"},
    {"FogStart",          FIELD(gFogStart),          fog_start},
    {"FogEnd",            FIELD(gFogEnd),            fog_range},
    {"FogWeight",         FIELD(gFogWeight),         "_GlobalFogWeight", kOfAuthors},
    {"FogHeight",         FIELD(gFogHeight),         fog_height},
    {"FogHeightWeight",   FIELD(gFogHeighWeight),    "_GlobalFogHeightWeight"},
    {"FogDistanceWeight", FIELD(gFogDistanceWeight), "_GlobalFogDistanceWeight"},

    {"MainLightDir",                 FIELD(gMainLightDir),                 main_direction},
    {"MainLightColor",               FIELD(gMainLightColor),               main_light},
    {"MainLightIntensity",           FIELD(gMainLightIntensity),           main_light},
    {"SpecularLightColor",           FIELD(gSpecularLightColor),           specular_light},
    {"SpecularLightIntensity",       FIELD(gSpecualrLightIntensity),       specular_light},
    {"CameraLightColor",             FIELD(gCameraLightColor),             camera_light},
    {"SceneSpecularLightDir",        FIELD(gSceneSpecularLightDir),        first_specular},
    {"SceneSpecularLightIntensity",  FIELD(gSceneSpecularLightIntensity),  first_specular},
    {"SceneSpecularLight2Dir",       FIELD(gSceneSpecularLightDir2),       second_specular},
    {"SceneSpecularLight2Intensity", FIELD(gSceneSpecularLight2Intensity), second_specular},
    {"SceneLightColorIntensity",     FIELD(gSceneLightColorIntensity), "_SceneLightColorIntensity"},
    {"TimeLightColor",               FIELD(gTimeLightColor),               time_light},
    {"TimeLightIntensity",           FIELD(gTimeLightIntensity),           time_light},
    {"ModelTimeLightColor",          FIELD(gModelTimeLightColor),          model_time_light},
    {"ModelTimeLightIntensity",      FIELD(gModelTimeLightIntensity),      model_time_light},

    {"ModelAmbientColor",          FIELD(gModelAmbientColor),     model_ambient},
    {"ModelAmbientIntensity",      FIELD(gModelAmbientIntensity), model_ambient},
    {"ModelEnvColorLow",           "", &V::gModelAmbientColor,    model_ambient},
    {"LightAmbientColor",          FIELD(glightAmbientColor),     "_GlobalLightAmbientColor"},
    {"SHWeight",                   FIELD(gSHWeight),              "_GlobalSHWeight"},
    {"ModelSkyColor",              FIELD(gModelSkyColor)},
    {"ModelEquatorColor",          FIELD(gModelEquatorColor)},
    {"ModelGroundColor",           FIELD(gModelGroundColor)},
    {"ModelSkyColorIntensity",     FIELD(gModelSkyColorIntensity)},
    {"ModelEquatorColorIntensity", FIELD(gModelEquatorColorIntensity)},
    {"ModelGroundColorIntensity",  FIELD(gModelGroundColorIntensity)},
    {"cubemap",                    FIELD(mCubemap),               "_GlobalModelCubemap"},
    {"cubemapIntensity",           FIELD(mCubemapIntensity),      "_GlobalModelCubemapIntensity"},

    {"ShadowColor",      FIELD(gShadowColor),      "_SceneShadowColor",   kOnlyOnChange},
    {"BakedShadowColor", FIELD(mBakedShadowColor), "_VBakedShadowColor"},
    {"ShadowHeight",     FIELD(gShadowHeight),     "_SceneShadowOffsetY", kOfAuthors},
    {"TerrainHeight",    FIELD(gTerrainHeight),    "_GlobalTerrainHeight"},

    {"EnvRimColor",         FIELD(envRimColor),         "_EnvRimColor",           kOfAuthors},
    {"SceneHighLightColor", FIELD(sceneHighLightColor), "_O1SceneHighLightColor", kOfAuthors},
    {"SceneShadowColor",    FIELD(sceneShadowColor),    "_O1SceneShadowColor",    kOfAuthors},
    {"SceneAmbientColor",   FIELD(gSceneAmbientColor),  "_O1SceneAmbientColor",   kOfAuthors},
    {"SceneRampThreshold",  FIELD(gSceneRampThreshold), "_O1SceneRampThreshold",  kOfAuthors},
    {"SceneRampSmooth",     FIELD(gSceneRampSmooth),    "_O1SceneRampSmooth",     kOfAuthors},
    {"SceneOutline",        FIELD(gOutline),            "_SceneOutline",          kOfAuthors},
    {"SceneOutlineColor",   FIELD(gOutlineColor),       "_SceneOutlineColor",     kOfAuthors},

    {"OpenFlow",            FIELD(mOpenFlow),            flow_switch},
    {"FlowNormal",          FIELD(gFlowNormal),          "_GlobalFlowNormal"},
    {"Flow1DirectAndSpeed", FIELD(gFlow1DirectAndSpeed), "_GlobalFlow1DirectAndSpeed"},
    {"Flow2DirectAndSpeed", FIELD(gFlow2DirectAndSpeed), "_GlobalFlow2DirectAndSpeed"},
    {"FlowNormalStength",   FIELD(gFlowNormalStength),   "_GlobalFlowNormalStength"},
    {"FlowGloss",           FIELD(gFlowGloss),           "_GlobalFlowGloss"},
    {"FlowShininess",       FIELD(gFlowShininess),       "_GlobalFlowShininess"},

    {"OpenLut",         FIELD(mOpenLut),     lut_switch},
    {"OpenLinear",      FIELD(mOpenLinear),  linear_switch},
    {"OpenLightShaft",  FIELD(mOpenLightShaft)},
    {"OpenDynamicSky",  FIELD(mOpenDynamicSky)},

    {"Skybox",          FIELD(mSkybox),      skybox},
    {"SkyboxBlend",     FIELD(mSkyboxBlend), skybox_blend},
    {"BackGroundColor", FIELD(backgroundColor)},
};
// clang-format on
#undef FIELD

// ---- What the table drives ----

void publish_row(V& v, const Row& row) {
    // A function takes precedence over a global's name.
    if (row.rule.work) return row.rule.work(v);
    if (!row.rule.global) return;
    std::visit(
        [&]<typename T>(T V::*field) {
            // Textures and cube maps go out as a plain Texture pointer, null when none is set. A
            // type that fits neither branch publishes nothing, so its row needs a function.
            if constexpr (requires { (v.*field)->width(); }) {
                global(row.rule.global, static_cast<engine::Texture*>((v.*field).get()));
            } else if constexpr (requires { engine::shader_globals().set(0, v.*field); }) {
                global(row.rule.global, v.*field);
            }
        },
        row.field);
}

template <typename T>
void write_row(V& v, const Row& row, const T& value) {
    // T has to be exactly the field's type: std::get throws if the variant holds another
    // alternative.
    T& stored = v.*std::get<T V::*>(row.field);
    // If something else has overwritten the global meanwhile, writing an equal value doesn't bring
    // it back for such a row; publish() does, as it doesn't pass here.
    if ((row.traits & kOnlyOnChange) && stored == value) return;
    stored = value;
    publish_row(v, row);
}

// Compares the address of each row's field inside this very object, so `address` must point into
// `v`, at a field that has a row: the result is dereferenced unchecked. mSkyboxMat, for one, has
// no row. For gModelAmbientColor the first of its two rows is taken, which is enough because both
// have the same rule.
const Row& row_at(const V& v, const void* address) {
    return *std::ranges::find(kRows, address, [&](const Row& row) {
        return std::visit([&](auto field) -> const void* { return &(v.*field); }, row.field);
    });
}

// One row as compile-time constants. A property takes its accessors as template arguments, so each
// row needs a getter and a setter of its own, and the index supplies them.
template <std::size_t I>
struct Described {
    static constexpr const Row& row = kRows[I];
    static constexpr auto field = std::get<row.field.index()>(row.field);
    using Type = std::remove_reference_t<decltype(std::declval<V&>().*field)>;

    static Type get(ShaderGlobalCtrl& scene) { return scene.*field; }
    static void set(ShaderGlobalCtrl& scene, Type value) { write_row(scene, row, value); }

    static void add_to(engine::Describe<ShaderGlobalCtrl>& c) {
        // Leaves out ModelEnvColorLow, whose field the row of ModelAmbientColor already stores.
        if constexpr (!row.stored.empty()) c.stored<field>(row.stored);
        // FogWeight, for one, is stored with the scene but gets no property.
        if constexpr (!(row.traits & kNotForScripts)) c.property<&get, &set>(row.name);
    }
};

}  // namespace

template <typename T>
void ShaderGlobalValues::set(T V::*field, std::type_identity_t<T> value) {
    // The member pointer becomes an address because addresses can be compared across rows of
    // different field types.
    write_row(*this, row_at(*this, &(this->*field)), value);
}
// The template's body is visible only in this file, so callers elsewhere can link only to the
// types instantiated here. Another field type needs a line of its own.
template void V::set(bool V::*, bool);
template void V::set(float V::*, float);
template void V::set(Vector3 V::*, Vector3);
template void V::set(Color V::*, Color);

void ShaderGlobalValues::publish_all() {
    // Has to come first: it finds mSkyboxMat, which the next line reads.
    publish(&V::mSkybox);
    // A stored 0 counts as nothing stored. The material's own value is taken over before the
    // SkyboxBlend row in the loop would overwrite it with 0. With a material at 0.4, a stored 0
    // becomes 0.4, while a stored 0.7 stays and is written to the material.
    if (mSkyboxMat && mSkyboxBlend == 0) mSkyboxBlend = mSkyboxMat->get<float>(kBlend);
    // Traits play no part here, so rows that publish only on change go out as well.
    for (const Row& row : kRows) publish_row(*this, row);
}

void ShaderGlobalValues::publish_at(const void* field) { publish_row(*this, row_at(*this, field)); }

void ShaderGlobalValues::describe_values(engine::Describe<ShaderGlobalCtrl>& c) {
    // The comma fold goes through the indices from left to right, so fields and properties are
    // registered in the table's order.
    [&]<std::size_t... I>(std::index_sequence<I...>) { (Described<I>::add_to(c), ...); }
    (std::make_index_sequence<std::size(kRows)>());
}

}  // namespace client
