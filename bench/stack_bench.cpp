/*
 * Times the screen effects in three ways: recording the HDR stack's commands, drawing them on an
 * offscreen device, and rendering a camera whose effects are all closed. The first two groups take
 * their stack from default_stack and set it against the same passes written out by hand, once as a
 * CommandList and once as plain OpenGL ES calls in Direct. Direct copies programs and values from
 * the stack's materials, so the stack has to be there before it. The groups that draw set a device
 * before anything else and drop it last.
 */
#include <GLES3/gl3.h>

#include <stdexcept>

#include "bench/ratio.h"
#include "bench/sample_shaders.h"
#include "engine/application/device.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/gles/program.h"
#include "engine/graphics/graphics.h"
#include "engine/lua/values.h"
#include "engine/scene/scene_object.h"
#include "render/effects/blurs/bloom_and_flares.h"
#include "render/effects/image_effect_manager.h"
#include "render/stack/hdr_helper.h"
#include "render/stack/screen_meshes.h"
#include "ui/toolkit/bridge/res_common.h"

namespace {

using namespace engine;
using client::HDRHelper;

// Each level halves the one before: 960 x 540 down to 30 x 16 for recording, 640 x 360 down to 20
// x 11 for drawing.
constexpr int kLevels = 6;  // of the bloom, at both sizes
constexpr const char* kCopy = "Hidden/ScreenStack/CopyStd";

// On a new camera, with every switch as it comes.
HDRHelper* default_stack() {
    bench::load_sample_shaders("screen_");
    client::ResCommon& bridge = client::ResCommon::instance();
    // Stubs that need no resources: nothing comes from a bundle, and a texture from bytes has the
    // wanted size and format but ignores the bytes.
    bridge.loadTextureFromBundle = [](auto) { return nullptr; };
    bridge.loadTextureFromBytes = [](auto, int width, int height, TextureFormat format) {
        auto* const table = make<Texture2D>(width, height, format);
        table->apply();
        return table;
    };
    SceneObject* const eye = SceneObject::create("eye");
    eye->add_component<Camera>();
    return eye->add_component<HDRHelper>();
}

const bench::Group recording([] {
    Screen::set_size(1920, 1080);
    HDRHelper* const stack = default_stack();
    Material *const bloom = stack->bloomMat.get(), *const uber = stack->lutMat.get();
    Material* const copy = make<Material>(Shader::find(kCopy));
    Mesh* const triangle = client::fullscreen_triangle();
    // The names become properties here, outside the timed part, so that building strings isn't
    // measured.
    const Property temp = "_temp", glow = "_BloomTex";
    const Keyword shared[]{"_LIGHT_SHAFT", "COLORGRADING"};  // with scenes
    std::vector<Property> down, up;
    for (int i = 0; i < kLevels; ++i) {
        down.emplace_back("_BloomMipDown" + std::to_string(i));
        up.emplace_back("_BloomMipUp" + std::to_string(i));
    }

    CommandList list;
    // Sets the source as the main texture before the draw that reads it. The material's pass is
    // picked by number.
    const auto pass = [&](Property from, const RenderTarget& to, Material* material, int number) {
        list.set(property::kMainTex, RenderTarget(from));
        list.set_target(to);
        list.draw_mesh(triangle, Matrix4x4(1), material, 0, number);
    };
    const auto by_hand = [&] {
        // The same list serves every turn and would otherwise grow with each.
        list.clear();
        list.take_temporary(temp, {1920, 1080, 0, PixelFormat::kR11G11B10});
        list.copy(RenderTarget::camera(), temp, copy, 0);
        for (std::size_t i = 0; i < kLevels; ++i) {
            const RenderTextureFormat format{960 >> i, 540 >> i, 0, PixelFormat::kR11G11B10};
            list.take_temporary(down[i], format);
            list.take_temporary(up[i], format);
            // The first level reads the full picture with pass 0, each later one its larger
            // neighbour with pass 1.
            pass(i == 0 ? temp : down[i - 1], down[i], bloom, i == 0 ? 0 : 1);
        }
        // Counts 4, 3, 2, 1, 0: the test comes before the decrement, which keeps the unsigned
        // index from wrapping. Level 5 gets no upward draw, since its downward image is the first
        // source.
        for (std::size_t i = kLevels - 1; i-- > 0;) {
            list.set(glow, RenderTarget(down[i]));
            pass(i == kLevels - 2 ? down[i + 1] : up[i + 1], up[i], bloom, 2);
        }
        // The largest upward image now holds the whole bloom, which the last pass adds to the
        // picture.
        list.set(glow, RenderTarget(up[0]));
        for (std::size_t i = 0; i < kLevels; ++i) {
            list.give_back_temporary(down[i]);
            list.give_back_temporary(up[i]);
        }
        for (const Keyword keyword : shared) list.set_keyword(keyword, false);
        pass(temp, RenderTarget::camera(), uber, 0);
        for (const Keyword keyword : shared) list.set_keyword(keyword, false);
        list.give_back_temporary(temp);
    };
    // Each side records once before the timing, so that there are two lists to compare.
    by_hand();
    stack->before_cull();
    const auto hung = stack->object().component<Camera>()->commands(CameraEvent::kBeforeEffects);
    // A ratio means something only if both sides record equally many commands. at(0) throws if the
    // stack hung no list on its camera.
    if (hung.at(0)->commands().size() != list.commands().size()) {
        throw std::runtime_error("the two lists differ");
    }
    bench::ratio(
        "recording the stack, to the same commands by hand", 2, [&] { stack->before_cull(); },
        by_hand);
});

// The camera's clear, the stack's passes and the way to the screen, by calls of OpenGL ES alone.
class Direct {
public:
    // Makes programs, targets and the triangle once, so that draw() is left with nothing but the
    // passes.
    Direct(int width, int height, HDRHelper& stack) {
        const Kept kept;
        copy_ = program(*make<Material>(Shader::find(kCopy)), 0);
        for (int pass = 0; pass < 3; ++pass) bloom_[pass] = program(*stack.bloomMat, pass);
        uber_ = program(*stack.lutMat, 0);

        screen_ = target(width, height, GL_RGBA8);
        picture_ = target(width, height, GL_R11F_G11F_B10F);
        // Only this target's texture is used: it becomes the depth and stencil of picture_, so
        // that the clear has the same three parts to fill.
        const Target depth = target(width, height, GL_DEPTH24_STENCIL8);
        glBindFramebuffer(GL_FRAMEBUFFER, picture_.frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D,
                               depth.texture, 0);
        temp_ = target(width, height, GL_R11F_G11F_B10F);
        table_ = target(1024, 32, GL_RGBA16F);
        for (int i = 0; i < kLevels; ++i) {
            // Level 0 is already half the size, hence i + 1: 640 x 360 for a picture of 1280 x
            // 720.
            down_[i] = target(width >> (i + 1), height >> (i + 1), GL_R11F_G11F_B10F);
            up_[i] = target(width >> (i + 1), height >> (i + 1), GL_R11F_G11F_B10F);
        }

        // One triangle larger than the screen. Its long edge runs along x + y = 2 through the
        // corner (1, 1), so the whole square from -1 to 1 is covered without a seam.
        const Vector3 corners[]{{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}};
        GLuint buffer = 0;
        glGenVertexArrays(1, &triangle_);
        glBindVertexArray(triangle_);
        glGenBuffers(1, &buffer);
        glBindBuffer(GL_ARRAY_BUFFER, buffer);
        glBufferData(GL_ARRAY_BUFFER, sizeof corners, corners, GL_STATIC_DRAW);
        glEnableVertexAttribArray(0);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, 0, nullptr);
    }

    void draw() {
        const Kept kept;
        glBindVertexArray(triangle_);
        glBindFramebuffer(GL_FRAMEBUFFER, picture_.frame);
        // glClear obeys the depth mask, so writing must be on for the clear. The passes need no
        // depth, and it goes off again.
        glDepthMask(GL_TRUE);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glDepthMask(GL_FALSE);
        // The picture is copied because the uber pass writes back into picture_, and a texture
        // can't be read while it is drawn into.
        pass(copy_, temp_, {picture_});
        for (int i = 0; i < kLevels; ++i) {
            pass(bloom_[i == 0 ? 0 : 1], down_[i], {i == 0 ? temp_ : down_[i - 1]});
        }
        for (int i = kLevels - 2; i >= 0; --i) {
            // The smaller image comes first and the downward one of the same size second. At i = 4
            // these are down_[5] and down_[4], at i = 3 up_[4] and down_[3].
            pass(bloom_[2], up_[i], {i == kLevels - 2 ? down_[i + 1] : up_[i + 1], down_[i]});
        }
        pass(uber_, picture_, {temp_, up_[0], table_});
        pass(copy_, screen_, {picture_});
        // Waits for the drawing itself; without it only the issuing of calls would be timed. The
        // engine's side does the same.
        glFinish();
        if (glGetError() != GL_NO_ERROR) throw std::runtime_error("the plain calls failed");
    }

private:
    // Beyond those that the device has used, whose textures it remembers.
    static constexpr GLint kFirstUnit = 8;

    struct Target {
        GLuint texture, frame;
        int width, height;
    };
    // Remembers the program and vertex array in use and puts them back at the end of the scope, so
    // that the engine finds both as it left them.
    struct Kept {
        GLint program, mesh;
        Kept() {
            glGetIntegerv(GL_CURRENT_PROGRAM, &program);
            glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &mesh);
        }
        ~Kept() {
            glUseProgram(GLuint(program));
            glBindVertexArray(GLuint(mesh));
        }
    };

    // Builds the variant of a pass that the material's keywords select and copies the material's
    // values into it once, as they don't change between draws. The uniform calls act on the
    // program in use, so the new one has to be in use once built. programs_ keeps it alive, and
    // with it the returned name.
    GLuint program(const Material& material, int number) {
        const ShaderPass& pass = material.shader()->variant()->passes.at(std::size_t(number));
        gles::Program& made = *programs_.emplace_back(std::make_unique<gles::Program>(
            pass, *material.shader(),
            gles::ProgramKey{pass.keyword_bits(material.keywords(), {})}));
        for (const gles::Uniform& uniform : made.uniforms()) {
            const auto value = material.get<Vector4>(uniform.property);
            if (uniform.type == GL_FLOAT) glUniform1f(uniform.location, value.x);
            if (uniform.type == GL_FLOAT_VEC4) glUniform4fv(uniform.location, 1, &value.x);
        }
        GLint unit = kFirstUnit;
        // The names get units 8, 9 and 10, in the order in which pass() is given its sources. A
        // name that the shader lacks has location -1, which OpenGL ignores.
        for (const char* name : {"_MainTex", "_BloomTex", "_LutTex"}) {
            glUniform1i(glGetUniformLocation(made.name(), name), unit++);
        }
        return made.name();
    }

    static Target target(int width, int height, GLenum format) {
        Target made{0, 0, width, height};
        glGenTextures(1, &made.texture);
        // Binding on the first unit of its own leaves the engine's texture units alone.
        glActiveTexture(GL_TEXTURE0 + kFirstUnit);
        glBindTexture(GL_TEXTURE_2D, made.texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, format, width, height);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
        // Clamping keeps the blurs from pulling in colour from the opposite edge.
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glGenFramebuffers(1, &made.frame);
        glBindFramebuffer(GL_FRAMEBUFFER, made.frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, made.texture,
                               0);
        return made;
    }

    static void pass(GLuint program, const Target& into, std::initializer_list<Target> sources) {
        glBindFramebuffer(GL_FRAMEBUFFER, into.frame);
        // The viewport doesn't follow the framebuffer, and the levels differ in size, so it is set
        // for each pass.
        glViewport(0, 0, into.width, into.height);
        glUseProgram(program);
        GLenum unit = GL_TEXTURE0 + kFirstUnit;
        for (const Target& source : sources) {
            glActiveTexture(unit++);
            glBindTexture(GL_TEXTURE_2D, source.texture);
        }
        glDrawArrays(GL_TRIANGLES, 0, 3);
    }

    std::vector<std::unique_ptr<gles::Program>> programs_;
    GLuint copy_, bloom_[3], uber_, triangle_ = 0;
    Target screen_, picture_, temp_, table_, down_[kLevels], up_[kLevels];
};

const bench::Group drawing([] {
    Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
    Screen::set_size(1280, 720);
    HDRHelper* const stack = default_stack();
    const auto render = [camera = stack->object().component<Camera>()] {
        camera->render();
        glFinish();
    };
    // A frame before Direct is built, so that it copies the materials as a rendered frame leaves
    // them.
    render();
    {
        // The inner scope destroys Direct's programs while the device and its context still exist.
        Direct direct(1280, 720, *stack);
        bench::ratio("drawing the stack, to the same passes as calls of OpenGL ES", 1.1, render,
                     [&] { direct.draw(); });
    }
    Graphics::set_device(nullptr);
});

const bench::Group closed_effects([] {
    using Effects = client::ImageEffectManager;
    Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
    Screen::set_size(1280, 720);
    bench::load_sample_shaders("screen_");
    Camera* const bare = SceneObject::create("bare")->add_component<Camera>();
    Camera* const eye = SceneObject::create("eye")->add_component<Camera>();
    eye->object().set_tag("MainCamera");
    auto* const bloom = eye->object().add_component<client::BloomAndFlares>();
    // Opens each effect and renders with it, then closes it and renders again. What is timed is
    // thus what effects leave behind after use, not a camera that never had them.
    for (const bool open : {true, false}) {
        const Vector2 middle(0.5f);
        Effects::GrayScreenEffect(open);
        Effects::BlurScreenEffect(open, 2, 3, 0.6f);
        Effects::MotionBlurScreenEffect(open);
        Effects::ScreenDistortionEffect(open, middle, 0.01f, 1.34f, 0.1f, 0, {});
        Effects::ScreenDistortionEffect2(open, middle, 0.1f, 0.01f, 1.34f, 0.1f, 0, 2, {});
        Effects::MaskScreenDistortionEffect(open, 0.15f, 0.01f, 0, 10, false, "noise", 4, 1);
        Effects::ScreenWaveEffect(open, 1, middle, 60, 10, 1, 1);
        bloom->set_enabled(open);
        eye->render();
    }
    bench::ratio(
        "a camera with every effect added and closed, to one without", 1.05,
        [&] {
            // Belongs to the effects' cost in each frame, so it is timed on this side alone.
            Effects::Update();
            eye->render();
            glFinish();
        },
        [&] {
            bare->render();
            glFinish();
        });
    Graphics::set_device(nullptr);
});

}  // namespace
