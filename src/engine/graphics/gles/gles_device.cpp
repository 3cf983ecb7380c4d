/*
 * Turns command lists into calls of OpenGL ES 3. `run` gives the list to a `CommandRunner`
 * together with this device, whose `target`, `viewport`, `clear`, `draw` and `section` do the
 * work. A draw finds its program and mesh, then sets the state, values, textures and places before
 * the mesh is drawn. The device remembers what it last set and skips calls that would change
 * nothing, so whoever changes the context elsewhere has to put it back or reset what is remembered
 * here.
 */
#include "engine/graphics/gles/gles_device.h"

#include <EGL/egl.h>
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <cstring>

#include "engine/application/application.h"
#include "engine/application/quality.h"
#include "engine/graphics/commands/run_commands.h"
#include "engine/graphics/gles/gpu_mesh.h"
#include "engine/graphics/gles/gpu_pose.h"
#include "engine/graphics/gles/program.h"
#include "engine/graphics/graphics.h"

namespace engine::gles {
namespace {

// A setting's number is its place in these tables, so the order of the entries must not change.
constexpr GLenum kCompares[]{GL_ALWAYS,  GL_NEVER,    GL_LESS,   GL_EQUAL, GL_LEQUAL,
                             GL_GREATER, GL_NOTEQUAL, GL_GEQUAL, GL_ALWAYS};
constexpr GLenum kStencilActions[]{GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                   GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
constexpr GLenum kBlends[]{GL_ZERO,
                           GL_ONE,
                           GL_DST_COLOR,
                           GL_SRC_COLOR,
                           GL_ONE_MINUS_DST_COLOR,
                           GL_SRC_ALPHA,
                           GL_ONE_MINUS_SRC_COLOR,
                           GL_DST_ALPHA,
                           GL_ONE_MINUS_DST_ALPHA,
                           GL_SRC_ALPHA_SATURATE,
                           GL_ONE_MINUS_SRC_ALPHA};
constexpr GLenum kBlendActions[]{GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN,
                                 GL_MAX};

// The word of OpenGL for a setting; numbers from a material can be anything.
template <std::size_t N>
GLenum word(const GLenum (&words)[N], int value) {
    // Numbers outside the table take the nearest end: for the five blend actions, -1 gives
    // GL_FUNC_ADD and 99 gives GL_MAX.
    return words[std::clamp(value, 0, int(N) - 1)];
}

void enable(GLenum what, bool on) { on ? glEnable(what) : glDisable(what); }

// Gives inputs of the vertex stage, from `first` on, `each` vectors for one instance after another.
void feed_instances(const BufferHandle& buffer, const Vector4* vectors, int instances, GLuint first,
                    GLuint each) {
    // A matrix has `each` = 4, so one instance takes 64 bytes and its four inputs start at 0, 16,
    // 32 and 48. The inputs are recorded in the vertex array that is bound, so the mesh's has to
    // be bound before.
    const auto stride = GLsizei(each * sizeof(Vector4));
    glBindBuffer(GL_ARRAY_BUFFER, buffer.get());
    // New storage each time lets the driver keep the old one for draws that still read it, instead
    // of waiting for them.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr{instances} * stride, vectors, GL_STREAM_DRAW);
    for (GLuint i = 0; i < each; ++i) {
        glEnableVertexAttribArray(first + i);
        glVertexAttribPointer(first + i, 4, GL_FLOAT, GL_FALSE, stride,
                              reinterpret_cast<const void*>(i * sizeof(Vector4)));
        // Moves on once per instance rather than once per vertex.
        glVertexAttribDivisor(first + i, 1);
    }
}

template <typename Function>
void look_up(Function*& function, const char* name) {
    function = reinterpret_cast<Function*>(eglGetProcAddress(name));
}

// Counts up and is not set back, so a later device gets another number and what was kept for an
// earlier one is not mistaken for its own. 0 stands for no device.
int last_device = 0;

}  // namespace

int& current_device() {
    static int number = 0;
    return number;
}

GlesDevice::GlesDevice(std::unique_ptr<Context> context) : context_(std::move(context)) {
    current_device() = ++last_device;
    GLint count = 0;
    glGetIntegerv(GL_NUM_EXTENSIONS, &count);
    for (GLuint i = 0; i < GLuint(count); ++i) {
        const auto* name = reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i));
        float_targets_ |= std::strcmp(name, "GL_EXT_color_buffer_float") == 0;
        half_targets_ |= std::strcmp(name, "GL_EXT_color_buffer_half_float") == 0;
        // The extension is checked first because eglGetProcAddress may return an address even for
        // a function that the driver doesn't support.
        if (std::strcmp(name, "GL_KHR_debug") == 0) {
            look_up(push_group_, "glPushDebugGroupKHR");
            look_up(pop_group_, "glPopDebugGroupKHR");
        }
    }
    instances_ = BufferHandle::make();
    instance_vectors_ = BufferHandle::make();
    // An input whose array is off reads this constant, so meshes without bone weights get zeros.
    glVertexAttrib4f(kBoneWeights, 0, 0, 0, 0);
    // Clearing heeds the scissor but not the viewport. The test stays on, and `viewport` sets both
    // to the same area, so that a clear keeps to that area too.
    glEnable(GL_SCISSOR_TEST);
    glFrontFace(GL_CW);
    glVertexAttrib4f(3, 1, 1, 1, 1);  // the colour of meshes without colours
    state_.values.fill(-1);           // so that everything is set once
    use(RenderState().fixed);
}

// Once the number is 0, what meshes and textures still keep for this device no longer matches, and
// `DeviceResource::in` replaces it at its next use.
GlesDevice::~GlesDevice() {
    instances_ = {};
    instance_vectors_ = {};
    current_device() = 0;
}

GraphicsFeatures GlesDevice::features() const {
    const auto text = [](GLenum what) { return reinterpret_cast<const char*>(glGetString(what)); };
    GLint minor = 0, largest = 0;
    // The minor version decides the shader level below: 3.0 gives 35, 3.1 gives 45 and 3.2 gives
    // 50.
    glGetIntegerv(GL_MINOR_VERSION, &minor);
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largest);
    return {.name = text(GL_RENDERER),
            .version = text(GL_VERSION),
            .memory = 0,
            .pixel_fill_rate = -1,
            .largest_texture = largest,
            .shader_level = minor == 0   ? 35
                            : minor == 1 ? 45
                                         : 50,
            // Every device with OpenGL ES 3 has these.
            .image_effects = true,
            .stencil = true,
            .instancing = true,
            .half_float_textures = true,
            .half_float_targets = can_draw_into(PixelFormat::kArgbHalf),
            .packed_float_targets = can_draw_into(PixelFormat::kR11G11B10),
            .hdr_targets = can_draw_into(PixelFormat::kDefaultHdr),
            // What games ship in this format are plain pictures here, which every device takes.
            .astc_rgb = true,
            .astc_rgba = true};
}

void GlesDevice::run(const CommandList& list, DrawContext& context) {
    CommandRunner(list, context, Graphics::inverted_culling(), *this).run();
}

void GlesDevice::target(const TargetPair& targets) {
    const Texture* any = targets.color ? targets.color : targets.depth;
    // With nothing to draw into, `clear` and `draw` do nothing until a later call brings a usable
    // target. The same holds when there is no framebuffer for the pair.
    if (!any) {
        drawable_ = false;
        return;
    }
    // Always anew: the textures behind the same pair may have been remade.
    const GLuint frame = GpuTexture::framebuffer(targets);
    drawable_ = frame != 0;
    if (!drawable_) return;
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    targets_ = targets;
    // The old picture isn't wanted any more. Saying so spares graphics processors that work in
    // tiles from loading it first.
    if (targets.color && targets.color->take_discarded()) {
        const GLenum part = GL_COLOR_ATTACHMENT0;
        glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &part);
    }
    // A new target starts with its whole area; a smaller viewport has to be set after it.
    viewport({0, 0, float(any->width()), float(any->height())});
}

void GlesDevice::viewport(const Rect& area) {
    if (area == viewport_) return;
    viewport_ = area;
    // Scripts set it too, through command buffers.
    const auto x = number_cast<GLint>(area.x), y = number_cast<GLint>(area.y);
    const auto width = number_cast<GLsizei>(area.width), height = number_cast<GLsizei>(area.height);
    glViewport(x, y, width, height);
    glScissor(x, y, width, height);
}

// A name opens a group and null closes the last one, so the calls have to come in pairs. The -1
// says that the name ends with a zero byte.
void GlesDevice::section(const char* name) {
    if (!push_group_ || !pop_group_) return;
    name ? push_group_(GL_DEBUG_SOURCE_APPLICATION_KHR, 0, -1, name) : pop_group_();
}

void GlesDevice::clear(const command::Clear& clear) {
    if (!drawable_) return;
    // OpenGL's masks hold for clearing too, so a draw that had depth writing off would keep the
    // depth from being cleared. Going through `use` keeps `state_` true, and the next draw sets
    // its own masks again.
    DrawState open = state_;
    open[Setting::kColorMask] = 15;
    open[Setting::kDepthWrite] = 1;
    open[Setting::kStencilWrite] = 255;
    use(open);
    // Stencil has no switch of its own here: it is cleared along with depth.
    GLbitfield parts = clear.depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0u;
    if (clear.color) {
        parts |= GL_COLOR_BUFFER_BIT;
        glClearColor(clear.value.r, clear.value.g, clear.value.b, clear.value.a);
    }
    glClear(parts);
}

// Settings are compared in groups because OpenGL takes several of them in one call. If one of a
// group differs, the whole group is set. A new setting has to be named in the `changed` of its
// group, or a change to it alone is missed.
void GlesDevice::use(const DrawState& state) {
    if (state == state_) return;
    const auto changed = [&](auto... settings) {
        return ((state[settings] != state_[settings]) || ...);
    };
    using S = Setting;
    if (changed(S::kSourceBlend, S::kDestinationBlend, S::kSourceAlphaBlend,
                S::kDestinationAlphaBlend, S::kBlendAction)) {
        // One times the new colour plus zero times the old is just the new colour. Blending is
        // switched off then, which saves reading the target.
        const bool plain = state[S::kSourceBlend] == int(Blend::kOne) &&
                           state[S::kSourceAlphaBlend] == int(Blend::kOne) &&
                           state[S::kDestinationBlend] == int(Blend::kZero) &&
                           state[S::kDestinationAlphaBlend] == int(Blend::kZero) &&
                           state[S::kBlendAction] == int(BlendAction::kAdd);
        enable(GL_BLEND, !plain);
        glBlendFuncSeparate(word(kBlends, state[S::kSourceBlend]),
                            word(kBlends, state[S::kDestinationBlend]),
                            word(kBlends, state[S::kSourceAlphaBlend]),
                            word(kBlends, state[S::kDestinationAlphaBlend]));
        glBlendEquation(word(kBlendActions, state[S::kBlendAction]));
    }
    if (changed(S::kCull)) {
        enable(GL_CULL_FACE, state[S::kCull] != int(Cull::kOff));
        glCullFace(state[S::kCull] == int(Cull::kFront) ? GL_FRONT : GL_BACK);
    }
    if (changed(S::kDepthTest, S::kDepthWrite)) {
        // Without the test nothing would be written either.
        enable(GL_DEPTH_TEST, state[S::kDepthTest] != int(Compare::kOff) || state[S::kDepthWrite]);
        glDepthFunc(word(kCompares, state[S::kDepthTest]));
        glDepthMask(state[S::kDepthWrite] != 0);
    }
    if (changed(S::kDepthSlope, S::kDepthOffset)) {
        // Either number alone is enough to need the offset.
        enable(GL_POLYGON_OFFSET_FILL, state[S::kDepthSlope] || state[S::kDepthOffset]);
        glPolygonOffset(float(state[S::kDepthSlope]), float(state[S::kDepthOffset]));
    }
    if (changed(S::kColorMask)) {
        const int mask = state[S::kColorMask];
        // From the highest bit down the mask is red, green, blue, alpha: 14 writes all but alpha,
        // and 15 writes everything.
        glColorMask((mask & 8) != 0, (mask & 4) != 0, (mask & 2) != 0, (mask & 1) != 0);
    }
    if (changed(S::kStencil, S::kStencilRead, S::kStencilWrite, S::kStencilTest, S::kStencilPass,
                S::kStencilFail, S::kStencilDepthFail)) {
        const int test = state[S::kStencilTest];
        // The test is needed when it can reject something or when an action changes the stencil,
        // since OpenGL writes no stencil with the test off. Action 0 is GL_KEEP, so three zeros
        // with a test that lets all pass leave nothing to do.
        enable(GL_STENCIL_TEST, (test != int(Compare::kAlways) && test != int(Compare::kOff)) ||
                                    state[S::kStencilPass] || state[S::kStencilFail] ||
                                    state[S::kStencilDepthFail]);
        glStencilFunc(word(kCompares, test), state[S::kStencil], GLuint(state[S::kStencilRead]));
        // OpenGL wants the actions in this order: stencil test failed, depth test failed, both
        // passed.
        glStencilOp(word(kStencilActions, state[S::kStencilFail]),
                    word(kStencilActions, state[S::kStencilDepthFail]),
                    word(kStencilActions, state[S::kStencilPass]));
        glStencilMask(GLuint(state[S::kStencilWrite]));
    }
    state_ = state;
}

// Finds the program ahead of its first draw. The key names only the keywords and leaves bones,
// instancing and silhouette at their defaults.
void GlesDevice::build(ShaderPass& pass, const Shader& shader, std::uint64_t keywords) {
    PassPrograms::of(pass).find(pass, shader, {keywords});
    program_ = 0;  // a new program has been in use
}

void GlesDevice::draw(const DrawCall& call) {
    if (!drawable_) return;
    const DrawPlaces& places = call.places;
    // The same pass needs different programs depending on bones per vertex, instancing and
    // silhouette, so these are part of the key beside the keywords.
    const ProgramKey key{call.keywords, places.pose ? places.pose->bones_per_vertex : 0,
                         places.instanced, call.silhouette};
    Program& program = PassPrograms::of(*call.pass).find(*call.pass, *call.values.shader, key);
    if (!program.name()) return;

    // An upload in here binds the mesh's vertex array without telling `vertex_array_`. That does
    // no harm, as the comparison below is with the same mesh: its array is either bound again or
    // already bound.
    const GpuMesh& mesh = GpuMesh::of(*call.mesh);
    if (program_ != program.name()) {
        program_ = program.name();
        glUseProgram(program_);
    }
    use(call.state);
    // Uniforms go to the program in use, so this has to come after glUseProgram.
    set_values(program, call.values);
    set_textures(program, call.values);
    if (vertex_array_ != mesh.vertex_array()) {
        vertex_array_ = mesh.vertex_array();
        glBindVertexArray(vertex_array_);
    }
    // Comes after the mesh's vertex array is bound, because the instance inputs are recorded in
    // it.
    set_places(program, call);
    mesh.draw(call.sub_mesh, places);
    // The inputs were switched on in the mesh's own vertex array and would stay on there. A later
    // draw without instances, or without vectors of their own, would then read old instance data.
    for (GLuint i = 0; places.instanced && i < 4; ++i) {
        glDisableVertexAttribArray(kInstancePlace + i);
        glDisableVertexAttribArray(kInstanceVectors + i);
    }
}

void GlesDevice::set_places(const Program& program, const DrawCall& call) {
    const DrawPlaces& places = call.places;
    if (places.pose) GpuPose::bind(*places.pose);
    if (!places.instanced) {
        // The place is negative when the program has no such uniform.
        if (program.place() >= 0) {
            glUniformMatrix4fv(program.place(), 1, GL_FALSE, &(*places.first)[0][0]);
        }
        return;
    }
    feed_instances(instances_, &(*places.first)[0], places.count, kInstancePlace, 4);
    const std::vector<Property>& own = call.values.shader->per_instance();
    // The vectors lie instance by instance, with one for each per-instance property: with two
    // properties, instance 3 starts at vector 6.
    if (places.vectors && !own.empty()) {
        return feed_instances(instance_vectors_, places.vectors, places.count, kInstanceVectors,
                              GLuint(own.size()));
    }
    // Without vectors of their own all instances share the values of the draw. These constants
    // count only while the arrays of the inputs are off, which `draw` sees to after each instanced
    // call.
    for (GLuint i = 0; i < own.size(); ++i) {
        const Vector4 shared = call.values.first_row(own[i]);
        glVertexAttrib4fv(kInstanceVectors + i, &shared.x);
    }
}

void GlesDevice::set_values(Program& program, const DrawValues& values) {
    // Stamps stand for contents, so equal stamps and the same material mean that nothing has to be
    // looked up. A draw with a `source` or `over` gets null as `whose`, which rules out this short
    // cut, since those values are not covered by the stamps.
    const Program::Sources sources{values.block ? values.block->stamp() : 0,
                                   values.material->values().stamp(), shader_globals().stamp(),
                                   values.source || values.over ? nullptr : values.material};
    if (sources.whose && sources == program.sources) return;
    program.sources = sources;

    for (Uniform& uniform : program.uniforms()) {
        const ShaderValue* value = values.find(uniform.property);
        // OpenGL keeps uniforms with each program, so the stamp is kept with the program's uniform
        // as well. Stamp 0 means that no value was found, and then the uniform's initial value is
        // set.
        const std::uint64_t stamp = value ? value->stamp() : 0;
        if (stamp == uniform.stamp) continue;
        uniform.stamp = stamp;

        const std::span rows =
            value ? value->rows() : std::span<const Vector4>(&uniform.initial, 1);
        if (rows.empty()) continue;
        const auto* numbers = &rows[0][0];
        const auto count = GLsizei(rows.size());
        switch (uniform.type) {
            case GL_FLOAT:
                glUniform1f(uniform.location, numbers[0]);
                break;
            case GL_FLOAT_VEC2:
                glUniform2f(uniform.location, numbers[0], numbers[1]);
                break;
            case GL_FLOAT_VEC3:
                glUniform3f(uniform.location, numbers[0], numbers[1], numbers[2]);
                break;
            case GL_FLOAT_VEC4:
                // Arrays are cut to the shorter of the two lengths. Elements of the shader's array
                // beyond the value's end keep what they had.
                glUniform4fv(uniform.location, std::min(uniform.size, count), numbers);
                break;
            case GL_FLOAT_MAT4:
                // Four rows make a matrix, so 8 rows fill at most two.
                glUniformMatrix4fv(uniform.location, std::min(uniform.size, count / 4), GL_FALSE,
                                   numbers);
                break;
            case GL_INT:
            case GL_BOOL:
                // The fraction is dropped: 2.9 becomes 2, and 0.5 becomes 0, which is false for a
                // bool.
                glUniform1i(uniform.location, GLint(numbers[0]));
                break;
            default:
                break;
        }
    }
}

void GlesDevice::set_textures(Program& program, const DrawValues& values) {
    for (const Uniform& uniform : program.textures()) {
        const ShaderValue* value = values.find(uniform.property);
        Texture* texture = value ? value->texture() : nullptr;
        // Only the draw's own source picture can be read by its depth; other textures give their
        // colour.
        const bool depth = value && value == values.source && values.source_depth;
        // A picture can't be read while it is drawn into.
        if (!texture || texture == targets_.color || texture == targets_.depth) {
            texture = plain_texture(uniform.plain);
        }
        bind(uniform.unit, texture, depth);
    }
}

void GlesDevice::bind(int unit, Texture* texture, bool depth) {
    if (unit >= kBonesUnit) return;
    GpuTexture& gpu = GpuTexture::of(*texture);
    const GLuint name = gpu.readable(depth);
    // The depth flag is compared too, since one texture can be bound for its colour or for its
    // depth.
    const Bound wanted{gpu.number(), depth};
    if (bound_[std::size_t(unit)] == wanted) return;
    bound_[std::size_t(unit)] = wanted;
    glActiveTexture(GLenum(GL_TEXTURE0 + unit));
    glBindTexture(gpu.kind(), name);
}

bool GlesDevice::read(RenderTexture& from, int x, int y, int width, int height,
                      std::span<Color32> pixels) {
    if (width <= 0 || height <= 0 || pixels.size() < std::size_t(width) * std::size_t(height)) {
        return false;
    }
    GpuTexture& gpu = GpuTexture::of(from);
    // Only the reading side is bound, so drawing goes on into the same target.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, gpu.readable_framebuffer());
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    switch (from.format().pixels) {
        case PixelFormat::kDepth:
            return false;
        case PixelFormat::kDefaultHdr:
        case PixelFormat::kArgbHalf:
        case PixelFormat::kRHalf:
        case PixelFormat::kRFloat:
        // OpenGL ES gives out float pictures as floats, not as bytes, so they are converted here.
        case PixelFormat::kR11G11B10: {
            std::vector<Vector4> floats(std::size_t(width) * std::size_t(height));
            glReadPixels(x, y, width, height, GL_RGBA, GL_FLOAT, floats.data());
            for (std::size_t i = 0; i < floats.size(); ++i) {
                // Adding a half rounds to the nearest: 0.5 becomes 127.5, then 128. Clamping first
                // keeps bright values such as 2.0 at 255, where the cast to a byte would otherwise
                // not fit.
                const Vector4 c = glm::clamp(floats[i], 0.0f, 1.0f) * 255.0f + 0.5f;
                pixels[i] = {std::uint8_t(c.x), std::uint8_t(c.y), std::uint8_t(c.z),
                             std::uint8_t(c.w)};
            }
            break;
        }
        default:
            glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    }
    return glGetError() == GL_NO_ERROR;
}

void GlesDevice::present(RenderTexture& screen) {
    // Without a window nothing else tells the driver to draw: it would gather frame upon frame.
    if (context_->width() == 0) return glFlush();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, GpuTexture::of(screen).readable_framebuffer());
    // The window stays bound for drawing after this, so the next picture has to begin with
    // `target`, which binds its framebuffer anew.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    // The scissor would cut the copy to the last viewport.
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, screen.width(), screen.height(), 0, 0, context_->width(),
                      context_->height(), GL_COLOR_BUFFER_BIT, GL_LINEAR);
    glEnable(GL_SCISSOR_TEST);
    // Without a pace of its own the game goes as fast as the screen.
    const int fewest = Application::target_frame_rate > 0 ? 0 : 1;
    constexpr int kMost = 4;  // scripts set the number, and the frame waits for that many
    // With no target frame rate, 0 waits become 1; with one, 0 stays 0. A setting of 10 becomes 4
    // in both cases.
    context_->show(std::clamp(Quality::screen_waits, fewest, kMost));
}

bool GlesDevice::can_draw_into(PixelFormat format) const {
    switch (format) {
        case PixelFormat::kDefaultHdr:
        case PixelFormat::kArgbHalf:
        case PixelFormat::kRHalf:
            // Either extension allows drawing into 16-bit floats. 32-bit floats and the packed
            // format below need the full float extension.
            return float_targets_ || half_targets_;
        case PixelFormat::kRFloat:
        case PixelFormat::kR11G11B10:
            return float_targets_;
        default:
            return true;
    }
}

}  // namespace engine::gles
