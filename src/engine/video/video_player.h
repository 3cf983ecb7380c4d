// `VideoPlayer`: plays a local MP4 file into a render texture, with its sound on an `AudioSource`.
//
//     VideoPlayer* player = screen->add_component<VideoPlayer>();
//     player->path = folder + "/intro.mp4";
//     player->target = texture;
//     player->audio_source = screen->add_component<AudioSource>();
//     player->on_prepared = [](VideoPlayer* ready) { ready->play(); };
//     player->prepare();
//
// A thread of its own opens and decodes the file. The picture is stretched over the whole target,
// and follows the sound's clock, or without a sound the frames', whatever the game's time scale;
// pictures that come late are dropped. While it is disabled it stands still, and then goes on.
//
// Events come in its frame step, and may do anything to it. After an error it is stopped.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {

class AudioSource;

class VideoPlayer : public Component {
public:
    VideoPlayer();
    ~VideoPlayer() override;

    std::string path;  // counts from the next preparing on
    Ref<RenderTexture> target;
    Ref<AudioSource> audio_source;  // gets the video's sound as its clip
    bool loop = false;

    std::function<void(VideoPlayer*)> on_prepared;  // the first picture is in the target
    std::function<void(VideoPlayer*)> on_end;       // also of each round of a loop
    std::function<void(VideoPlayer*, const std::string& why)> on_error;

    void prepare();
    void play();  // prepares it first if need be; after the end, from the beginning
    void pause();
    void stop();  // closes the file: it is no longer prepared, and the target keeps its picture

    bool prepared() const;
    bool playing() const { return prepared() && wanted_ && active(); }

    // All 0 until it is prepared.
    int width() const;
    int height() const;
    double frame_rate() const;
    double length() const;
    double time() const;
    void set_time(double seconds);  // only when it is prepared
    int frame() const;              // the number of the picture that is shown

    // That picture once more, in the middle of another target and over a share of it.
    void draw(RenderTexture& onto, Vector2 share, Color around);

    void update() override;
    void disable() override;

    static void describe(Describe<VideoPlayer>& c);

protected:
    void dismantle() override;

private:
    struct Showing;

    void begin_showing();
    bool advance();  // true at the end of a round
    void show_due_picture();
    AudioSource* sounding_source() const;  // null unless it has the video's sound
    void start_sound();
    void stop_sound();

    std::unique_ptr<Showing> showing_;  // from preparing to stopping
    bool wanted_ = false;               // to play
};

}  // namespace engine
