#include "engine/graphics/gles/program.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "engine/application/log.h"

namespace engine::gles {
namespace {

// What both stages of every pass begin with.
constexpr std::string_view kBoth = R"(precision highp float;
precision highp int;
precision highp sampler2D;
precision highp samplerCube;
uniform mat4 _View, _Projection, _ViewProjection;
uniform vec4 _CameraPosition, _ClipPlanes, _ScreenSize, _Time;
)";

constexpr std::string_view kVertex = R"(#define varying out
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
layout(location = 3) in vec4 color;
layout(location = 4) in vec4 uv;
layout(location = 5) in vec4 uv2;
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

template <auto Get, auto GetLog>
std::string message_of(GLuint name) {
    GLint length = 0;
    Get(name, GL_INFO_LOG_LENGTH, &length);
    std::string text(std::size_t(std::max(length, 1)), '\0');
    GetLog(name, length, nullptr, text.data());
    text.resize(text.find('\0'));
    return text;
}

GLuint compile(GLenum stage, const std::string& head, const std::string& code, std::string& fault) {
    const std::string_view own = stage == GL_VERTEX_SHADER ? kVertex : kFragment;
    const std::string_view parts[]{"#version 300 es\n", head, kBoth, own, code};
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
    if (!done) fault = message_of<glGetShaderiv, glGetShaderInfoLog>(shader);
    return shader;
}

// Compilers say where a fault is as "0:200007", which becomes "clip.inc:7".
std::string with_file_names(std::string text, const std::vector<std::string>& files) {
    for (std::size_t at = 0; (at = text.find("0:", at)) != text.npos; ++at) {
        std::size_t number = 0;
        const char* const begin = text.data() + at;
        const char* const end = std::from_chars(begin + 2, text.data() + text.size(), number).ptr;
        const std::size_t file = number / ShaderDescription::kLinesPerFile;
        if (file == 0 || file > files.size()) continue;
        const std::string place =
            files[file - 1] + ":" + std::to_string(number % ShaderDescription::kLinesPerFile);
        text.replace(at, std::size_t(end - begin), place);
        at += place.size() - 1;
    }
    return text;
}

bool is_texture(GLenum type) {
    return type == GL_SAMPLER_2D || type == GL_SAMPLER_CUBE || type == GL_SAMPLER_2D_SHADOW;
}

}  // namespace

Program::Program(const ShaderPass& pass, const Shader& shader, std::uint64_t keywords,
                 bool instanced) {
    std::string head = instanced ? "#define INSTANCED 1\n" : "";
    for (std::size_t i = 0; i < pass.keywords.size(); ++i) {
        if (keywords >> i & 1) head += "#define " + pass.keywords[i].name() + " 1\n";
    }
    std::string fault;
    ProgramHandle made = ProgramHandle::make();
    for (const auto& [stage, code] : {std::pair(GL_VERTEX_SHADER, &pass.vertex),
                                      std::pair(GL_FRAGMENT_SHADER, &pass.fragment)}) {
        const GLuint compiled = compile(GLenum(stage), head, *code, fault);
        glAttachShader(made.get(), compiled);
        glDeleteShader(compiled);  // once the program goes
    }
    GLint done = 0;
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
    glUseProgram(name());

    GLint count = 0;
    glGetProgramiv(name(), GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        GLchar text[256];
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(name(), i, sizeof text, nullptr, &size, &type, text);
        const std::string_view full = text;
        const Property property = full.substr(0, full.find('['));
        Uniform uniform{property.number(), glGetUniformLocation(name(), text), type, size};
        if (property == property::kObjectToWorld) {
            place_ = uniform.location;
        } else if (is_texture(type)) {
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

Program& PassPrograms::find(const ShaderPass& pass, const Shader& shader, std::uint64_t keywords,
                            bool instanced) {
    for (const Entry& entry : entries_) {
        if (entry.keywords == keywords && entry.instanced == instanced) return *entry.program;
    }
    entries_.push_back(
        {keywords, instanced, std::make_unique<Program>(pass, shader, keywords, instanced)});
    return *entries_.back().program;
}

}  // namespace engine::gles
