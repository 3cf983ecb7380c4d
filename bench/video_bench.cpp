// A video of 1280 x 720 against decoding, uploading and converting it by hand.
#include <EGL/egl.h>
#include <GLES3/gl3.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <list>
#include <thread>
#include <vector>

#include "bench/ratio.h"
#include "engine/application/time.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/graphics.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/video/ffmpeg.h"
#include "engine/video/video_player.h"
#include "tools/media_writer/video_writer.h"

namespace engine {
namespace {

// 300 pictures at 30 a second make 10 s of video.
constexpr int kWidth = 1280, kHeight = 720, kRate = 30, kFrames = 300;

// Decodes the first stream of a file, picture by picture. next() reuses one frame, so its result
// holds only until the next call on the same decoder.
class PlainDecoder {
public:
    explicit PlainDecoder(const std::string& path) {
        AVFormatContext* opened = nullptr;
        ffmpeg::check(FFMPEG(avformat_open_input)(&opened, path.c_str(), nullptr, nullptr));
        // The open call fills a plain pointer, which gets its owner only once the call has
        // succeeded.
        file_.reset(opened);
        const AVCodecParameters* const kind = file_->streams[0]->codecpar;
        codec_.reset(FFMPEG(avcodec_alloc_context3)(FFMPEG(avcodec_find_decoder)(kind->codec_id)));
        FFMPEG(avcodec_parameters_to_context)(codec_.get(), kind);
        FFMPEG(avcodec_open2)(codec_.get(), nullptr, nullptr);
    }
    const AVFrame& next() {
        // The decoder may want several packets before it gives a picture, so it is fed until one
        // comes out.
        while (FFMPEG(avcodec_receive_frame)(codec_.get(), frame_.get()) < 0) {
            ffmpeg::check(FFMPEG(av_read_frame)(file_.get(), packet_.get()));
            FFMPEG(avcodec_send_packet)(codec_.get(), packet_.get());
            // Lets go of the packet's data, so that the next read can use the same packet.
            FFMPEG(av_packet_unref)(packet_.get());
        }
        return *frame_;
    }

private:
    ffmpeg::Input file_;
    ffmpeg::Codec codec_;
    ffmpeg::Packet packet_{FFMPEG(av_packet_alloc)()};
    ffmpeg::Frame frame_{FFMPEG(av_frame_alloc)()};
};

// Draws in a context of its own, so that the engine's stays as it left it.
class PlainCanvas {
public:
    // Sets up the program, textures and framebuffer once and leaves them bound. show() relies on
    // that, and on this context being the current one.
    PlainCanvas() {
        // The corners come from gl_VertexID, without a vertex buffer: 0 to 3 give (0, 0), (1, 0),
        // (0, 1) and (1, 1). Turning y over puts the first row at the top. The matrix is written
        // by columns, so its first three numbers weigh the first plane. With that plane at 235/255
        // and the others at 0.502, each channel gets (0.9216 - 0.0627) * 1.164 = 1, which is
        // white.
        constexpr const char* kStages[]{R"(#version 300 es
            out vec2 place;
            void main() {
                place = vec2(gl_VertexID & 1, gl_VertexID >> 1);
                gl_Position = vec4(place.x * 2.0 - 1.0, 1.0 - place.y * 2.0, 0.0, 1.0);
            })",
                                        R"(#version 300 es
            precision highp float;
            in vec2 place;
            uniform sampler2D planes[3];
            out vec4 color;
            void main() {
                vec3 given = vec3(texture(planes[0], place).r, texture(planes[1], place).r,
                                  texture(planes[2], place).r) - vec3(0.0627, 0.502, 0.502);
                color = vec4(mat3(1.164, 1.164, 1.164, 0.0, -0.213, 2.112, 1.793, -0.533, 0.0) * given, 1.0);
            })"};
        const GLuint program = glCreateProgram();
        for (int i = 0; i < 2; ++i) {
            const GLuint stage = glCreateShader(i ? GL_FRAGMENT_SHADER : GL_VERTEX_SHADER);
            glShaderSource(stage, 1, &kStages[i], nullptr);
            glCompileShader(stage);
            glAttachShader(program, stage);
        }
        glLinkProgram(program);
        glUseProgram(program);
        constexpr GLint kUnits[]{0, 1, 2};
        glUniform1iv(glGetUniformLocation(program, "planes"), 3, kUnits);

        GLuint textures[4], framebuffer;
        glGenTextures(4, textures);
        for (int i = 0; i < 4; ++i) {
            glActiveTexture(GL_TEXTURE0 + i);
            glBindTexture(GL_TEXTURE_2D, textures[i]);
            // i % 3 is 0 for the first plane and for the target, which have the full size; planes
            // 1 and 2 have half of it, 640 x 360.
            glTexStorage2D(GL_TEXTURE_2D, 1, i < 3 ? GL_R8 : GL_RGBA8, kWidth >> (i % 3 > 0),
                           kHeight >> (i % 3 > 0));
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
            glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        }
        glGenFramebuffers(1, &framebuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, textures[3], 0);
        glViewport(0, 0, kWidth, kHeight);
        if (glGetError() != GL_NO_ERROR) throw std::runtime_error("the yardstick can't draw");
    }

    void show(const AVFrame& frame) {
        for (int i = 0; i < 3; ++i) {
            glActiveTexture(GL_TEXTURE0 + i);
            // A decoder may pad its rows, so linesize can exceed the width. The length counts
            // pixels, which are one byte each here; without it the rows would shear.
            glPixelStorei(GL_UNPACK_ROW_LENGTH, frame.linesize[i]);
            glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, kWidth >> (i > 0), kHeight >> (i > 0), GL_RED,
                            GL_UNSIGNED_BYTE, frame.data[i]);
        }
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        glFinish();
    }
};

// Takes the display that is current when it is made, so a context must be in use by then. No
// surface is needed, as the drawing goes into framebuffers.
struct GlContext {
    EGLContext context;
    EGLDisplay display = eglGetCurrentDisplay();
    void use() const { eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context); }
};

const bench::Group playing([] {
    const std::string path =
        std::filesystem::temp_directory_path() / ("video_bench" + std::to_string(getpid()));
    // A pattern that moves with each frame, so that the pictures differ. The bytes wrap around: x
    // = 255 in frame 1 gives 258, stored as 2.
    const auto waves = [](int frame, int x, int y) {
        return Color32{std::uint8_t(x + 3 * frame), std::uint8_t(y - frame),
                       std::uint8_t((x ^ y) & 0xf0), 255};
    };
    // The stream is a temporary, so the file is closed and complete after this statement.
    std::ofstream(path, std::ios::binary)
        << tools::mp4_file({kWidth, kHeight, kRate, kFrames, waves, {}});

    Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
    constexpr EGLint kVersion[]{EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    // Reads the current context, so the device must be set before.
    const GlContext ours{eglGetCurrentContext()};
    // Shares nothing with the engine's context, so the two can't touch each other's textures or
    // programs.
    const GlContext plain{eglCreateContext(ours.display, nullptr, EGL_NO_CONTEXT, kVersion)};
    plain.use();
    PlainCanvas canvas;

    double clock = 0;
    Time::set_clock([&clock] { return clock; });
    auto* const player = SceneObject::create()->add_component<VideoPlayer>();
    player->path = path;
    player->target = make<RenderTexture>(RenderTextureFormat{kWidth, kHeight});
    player->loop = true;
    // Stops the run on an error, as the loops below would otherwise wait for a picture that never
    // comes.
    player->on_error = [](VideoPlayer*, const std::string& why) {
        std::fprintf(stderr, "%s\n", why.c_str());
        std::abort();
    };
    // Starts the video afresh. The clock stands still until the player is prepared, so loading
    // takes no playing time.
    const auto begin = [&] {
        ours.use();
        player->stop();
        player->play();
        while (!player->prepared()) Frame::run();
        clock += 0.5 / kRate;  // into the middle of a picture, where rounding decides nothing
    };
    // Moves the clock by one picture and runs frames until the player shows another. Testing for a
    // change, not for a larger number, also holds where the loop goes back to the start.
    const auto show = [&](int count) {
        for (int i = 0; i < count; ++i) {
            const int shown = player->frame();
            clock += 1.0 / kRate;
            while (player->frame() == shown) Frame::run();
            glFinish();
        }
    };

    // From the first picture, 299 steps lead to the three hundredth. The other side opens the file
    // anew each turn, as begin() restarts the player.
    bench::ratio(
        "300 frames of video, against decoding, uploading and converting by hand", 1.2,
        [&] { begin(), show(kFrames - 1); },
        [&] {
            plain.use();
            PlainDecoder decoder(path);
            for (int i = 0; i < kFrames; ++i) canvas.show(decoder.next());
        });

    // As many as the player's thread has ready, which gets its time between the turns.
    constexpr int kReady = 4;
    // Each picture in memory of its own, as the player's are: one alone would stay in the cache.
    std::list<PlainDecoder> decoders;
    // These point to frames owned by the decoders, which a list never moves as it grows.
    std::vector<const AVFrame*> frames;
    while (frames.size() < kReady) frames.push_back(&decoders.emplace_back(path).next());
    begin();
    // Plays on from turn to turn without a restart, which the loop setting allows. The pause lets
    // the player's thread decode ahead, so decoding stays out of the measured time.
    bench::ratio(
        "a video's share of the main thread, against uploading and converting", 1.3,
        [&] { ours.use(), show(kReady); },
        [&] {
            plain.use();
            for (const AVFrame* frame : frames) canvas.show(*frame);
        },
        [] { std::this_thread::sleep_for(std::chrono::milliseconds(40)); });

    // The last turn may have left the other context current, and the player belongs to the
    // engine's.
    ours.use();
    player->stop();
    std::filesystem::remove(path);
});

}  // namespace
}  // namespace engine
