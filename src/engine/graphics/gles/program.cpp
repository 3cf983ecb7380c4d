/*
 * Builds the OpenGL program of a shader pass for one `ProgramKey`. The source of each stage is
 * joined from defines, shared declarations and the pass's own code, whose `main` is renamed so
 * that a closing `main` can work around it. The constructor compiles and links, then sorts the
 * active uniforms into textures, which get their units here, and values for the caller to fill.
 * After a failure the shader is marked as broken and the program's name stays 0. `PassPrograms`
 * builds a variant at its first request and keeps it.
 */
#include "engine/graphics/gles/program.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "engine/application/log.h"
#include "engine/graphics/gles/gpu_pose.h"
#include "engine/graphics/shading/shader_time.h"

namespace engine::gles {
namespace {

// What both stages of every pass begin with.
constexpr std::string_view kBoth = R"(precision highp float;
precision highp int;
precision highp sampler2D;
precision highp samplerCube;
uniform mat4 _View, _Projection, _ViewProjection;
uniform vec4 _CameraPosition, _ClipPlanes, _ScreenSize, _Time;
float seconds_since(float moment) { return mod(_Time.y - moment, float(SHADER_PERIOD)); }
)";

// With bones the mesh's inputs take other names, and `position`, `normal` and `tangent` become
// plain variables. The pass's code reads the same names either way, and `kAfterVertex` fills them
// before it runs. The instanced matrix takes four locations, 6 to 9.
constexpr std::string_view kVertex = R"(#define varying out
#ifdef BONES_PER_VERTEX
layout(location = 0) in vec3 rest_position;
layout(location = 1) in vec3 rest_normal;
layout(location = 2) in vec4 rest_tangent;
vec3 position, normal;
vec4 tangent;
#else
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
#endif
layout(location = 3) in vec4 color;
layout(location = 4) in vec4 uv;
layout(location = 5) in vec4 uv2;
layout(location = 10) in vec4 bone_indices;
layout(location = 11) in vec4 bone_weights;  // heaviest first
#ifdef INSTANCED
layout(location = 6) in mat4 _ObjectToWorld;
#else
uniform mat4 _ObjectToWorld;
#endif
vec3 to_world(vec3 point) { return (_ObjectToWorld * vec4(point, 1.0)).xyz; }
vec3 to_world_direction(vec3 direction) { return mat3(_ObjectToWorld) * direction; }
vec4 to_clip(vec3 point) { return _ViewProjection * vec4(to_world(point), 1.0); }
)";

constexpr std::string_view kFragment = R"(#define varying in
layout(location = 0) out vec4 color_out;
)";

// The shader's own code stands between this and one of the two that follow.
constexpr std::string_view kBefore = "#define main own_main\n";

constexpr std::string_view kAfterVertex = R"(#undef main
#ifdef BONES_PER_VERTEX
uniform sampler2D _SkinPose;
mat3x4 skin_pose_matrix(float index) {
    int bone = min(int(index), textureSize(_SkinPose, 0).y * BONES_IN_ROW - 1);
    ivec2 at = ivec2(bone % BONES_IN_ROW * 3, bone / BONES_IN_ROW);
    return mat3x4(texelFetch(_SkinPose, at, 0), texelFetch(_SkinPose, at + ivec2(1, 0), 0),
                  texelFetch(_SkinPose, at + ivec2(2, 0), 0));
}
vec3 skin_pose_direction(vec3 direction, mat3x4 bend) {
    vec3 bent = vec4(direction, 0.0) * bend;
    return bent * inversesqrt(max(dot(bent, bent), 1e-20));
}
#endif
void main() {
#ifdef BONES_PER_VERTEX
    mat3x4 skin_bend = mat3x4(0.0);
    float skin_weight = 0.0;
    for (int i = 0; i < BONES_PER_VERTEX; ++i) {
        skin_bend += skin_pose_matrix(bone_indices[i]) * bone_weights[i];
        skin_weight += bone_weights[i];
    }
    if (skin_weight > 0.0) skin_bend /= skin_weight; else skin_bend = mat3x4(1.0);
    position = vec4(rest_position, 1.0) * skin_bend;
    normal = skin_pose_direction(rest_normal, skin_bend);
    tangent = vec4(skin_pose_direction(rest_tangent.xyz, skin_bend), rest_tangent.w);
#endif
    TAKE_INSTANCE_VECTORS
    own_main();
}
)";

// The pass's code runs for silhouettes too, so what it discards is missing from them; only its
// colour is replaced.
constexpr std::string_view kAfterFragment = R"(#undef main
uniform vec4 _SilhouetteColor;
void main() {
    own_main();
#ifdef SILHOUETTE
    color_out = _SilhouetteColor;
#endif
}
)";

std::string defines(const ShaderPass& pass, const ProgramKey& key) {
    std::string text;
    const auto define = [&](const std::string& name, int value) {
        // A 0 defines nothing, because the sources test these names with `#ifdef`, which a defined
        // 0 would pass.
        if (value) text += "#define " + name + " " + std::to_string(value) + "\n";
    };
    define("INSTANCED", key.instanced);
    define("SILHOUETTE", key.silhouette);
    define("BONES_PER_VERTEX", key.bones_per_vertex);
    define("BONES_IN_ROW", kBonesInRow);
    define("SHADER_PERIOD", kShaderPeriod);
    for (std::size_t i = 0; i < pass.keywords.size(); ++i) {
        // Bit i stands for the pass's keyword i: a key of 5 defines the first and the third. The
        // 64 bits limit how many a pass can have.
        define(pass.keywords[i].name(), int(key.keywords >> i & 1));
    }
    return text;
}

// Uniforms, or in an instanced draw inputs that the vertex stage hands on.
std::string instance_vectors(const Shader& shader, GLenum stage, bool instanced) {
    // The macro is defined even when nothing is taken, since the closing vertex `main` names it in
    // every variant.
    std::string text, taking = "#define TAKE_INSTANCE_VECTORS";
    GLuint location = kInstanceVectors;
    for (const Property property : shader.per_instance()) {
        const ShaderProperty* known = shader.find_property(property);
        const std::string type = known && known->kind == ShaderProperty::kFloat ? "float" : "vec4";
        const std::string& name = property.name();
        text += (instanced ? "flat varying " : "uniform ") + type + " " + name + ";\n";
        // The fragment stage only receives the values; inputs from the instance buffer exist in
        // the vertex stage alone.
        if (!instanced || stage != GL_VERTEX_SHADER) continue;
        text += "layout(location = " + std::to_string(location++) + ") in vec4 own" + name + ";\n";
        // For a vec4 called `_Tint` this adds `_Tint = vec4(own_Tint);`, while a float keeps just
        // the first component. All of it stays on one line, as the macro ends with the line.
        taking += " " + name + " = " + type + "(own" + name + ");";
    }
    return text + taking + "\n";
}

// Shaders and programs have matching pairs of functions for this. The text has at least one
// character, so an empty log still holds the zero at which it is cut.
template <auto Get, auto GetLog>
std::string message_of(GLuint name) {
    GLint length = 0;
    Get(name, GL_INFO_LOG_LENGTH, &length);
    std::string text(std::size_t(std::max(length, 1)), '\0');
    GetLog(name, length, nullptr, text.data());
    text.resize(text.find('\0'));
    return text;
}

// Returns the shader even when it failed, for the caller to attach and release. Failure shows in
// `fault`, which keeps the first message.
GLuint compile(GLenum stage, const ShaderPass& pass, const Shader& owner, const ProgramKey& key,
               std::string& fault) {
    const bool vertex = stage == GL_VERTEX_SHADER;
    const std::string head = defines(pass, key);
    const std::string vectors = instance_vectors(owner, stage, key.instanced);
    // The version has to come first in GLSL. The parts are views that needn't end in a zero, so
    // their lengths are passed along.
    const std::string_view parts[]{"#version 300 es\n",
                                   head,
                                   kBoth,
                                   vertex ? kVertex : kFragment,
                                   vectors,
                                   kBefore,
                                   vertex ? pass.vertex : pass.fragment,
                                   vertex ? kAfterVertex : kAfterFragment};
    const GLchar* texts[std::size(parts)];
    GLint lengths[std::size(parts)];
    for (std::size_t i = 0; i < std::size(parts); ++i) {
        texts[i] = parts[i].data();
        lengths[i] = GLint(parts[i].size());
    }
    const GLuint shader = glCreateShader(stage);
    glShaderSource(shader, GLsizei(std::size(parts)), texts, lengths);
    glCompileShader(shader);
    GLint done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (!done && fault.empty()) fault = message_of<glGetShaderiv, glGetShaderInfoLog>(shader);
    return shader;
}

// Compilers say where a fault is as "0:200007", which becomes "clip.inc:7".
std::string with_file_names(std::string text, const std::vector<std::string>& files) {
    for (std::size_t at = 0; (at = text.find("0:", at)) != text.npos; ++at) {
        std::size_t number = 0;
        const char* const begin = text.data() + at;
        const char* const end = std::from_chars(begin + 2, text.data() + text.size(), number).ptr;
        // The part above `kLinesPerFile` counts files from 1, and the rest is the line. Numbers
        // without a known file are left as they are.
        const std::size_t file = number / ShaderDescription::kLinesPerFile;
        if (file == 0 || file > files.size()) continue;
        const std::string place =
            files[file - 1] + ":" + std::to_string(number % ShaderDescription::kLinesPerFile);
        text.replace(at, std::size_t(end - begin), place);
        // Steps over the inserted text, less the one that the loop adds, so that a "0:" inside it
        // isn't replaced again.
        at += place.size() - 1;
    }
    return text;
}

bool is_texture(GLenum type) {
    return type == GL_SAMPLER_2D || type == GL_SAMPLER_CUBE || type == GL_SAMPLER_2D_SHADOW;
}

}  // namespace

Program::Program(const ShaderPass& pass, const Shader& shader, const ProgramKey& key) {
    std::string fault;
    // Stays local until linking succeeds, so a failed program is deleted on return.
    ProgramHandle made = ProgramHandle::make();
    for (const int stage : {GL_VERTEX_SHADER, GL_FRAGMENT_SHADER}) {
        const GLuint compiled = compile(GLenum(stage), pass, shader, key, fault);
        glAttachShader(made.get(), compiled);
        glDeleteShader(compiled);  // once the program goes
    }
    GLint done = 0;
    // After a compile fault linking is skipped and `done` stays 0, which keeps the compiler's
    // message for the log.
    if (fault.empty()) {
        glLinkProgram(made.get());
        glGetProgramiv(made.get(), GL_LINK_STATUS, &done);
        if (!done) fault = message_of<glGetProgramiv, glGetProgramInfoLog>(made.get());
    }
    if (!done) {
        const_cast<Shader&>(shader).set_broken();
        log_error("shader " + shader.name() + ", pass \"" + pass.name +
                  "\": " + with_file_names(fault, shader.files()));
        return;
    }
    handle_ = std::move(made);
    // glUniform1i below writes to the program in use.
    glUseProgram(name());

    GLint count = 0;
    glGetProgramiv(name(), GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        GLchar text[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(name(), i, sizeof text, nullptr, &size, &type, text);
        const std::string_view full = text;
        // Arrays are reported with an index, such as `_Points[0]`, but the property is the name
        // before the bracket.
        const Property property = full.substr(0, full.find('['));
        Uniform uniform{property.number(), glGetUniformLocation(name(), text), type, size};
        if (property == property::kObjectToWorld) {
            place_ = uniform.location;
        } else if (full == "_SkinPose") {
            // Checked before samplers in general, so the pose keeps its fixed unit and stays out
            // of `textures_`.
            glUniform1i(uniform.location, kBonesUnit);
        } else if (is_texture(type)) {
            // Units count up from 0 in the order of `textures_`. The program remembers them, so
            // they are set just this once.
            uniform.unit = int(textures_.size());
            const ShaderProperty* known = shader.find_property(property);
            if (known) uniform.plain = known->plain;
            glUniform1i(uniform.location, uniform.unit);
            textures_.push_back(uniform);
        } else {
            if (property.name().ends_with("_ST")) uniform.initial = {1, 1, 0, 0};
            uniforms_.push_back(uniform);
        }
    }
}

Program& PassPrograms::find(const ShaderPass& pass, const Shader& shader, const ProgramKey& key) {
    for (const Entry& entry : entries_) {
        if (entry.key == key) return *entry.program;
    }
    // Programs are held by pointer, so references given out stay good while the list grows. One
    // that failed is kept as well, and isn't compiled again for the same key.
    entries_.push_back({key, std::make_unique<Program>(pass, shader, key)});
    return *entries_.back().program;
}

}  // namespace engine::gles
