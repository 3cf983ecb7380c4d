/*
 * Plays a video by moving a clock on in each `update` and taking from the reader the picture that
 * is due. `showing_` lives from `prepare` to `stop`, but counts as prepared only once the reader
 * has delivered its facts. `wanted_` is what the caller asked for, while `running` says whether
 * clock and sound have been started. They differ during preparing and while the component is
 * disabled, and `update` brings them together again.
 */
#include "engine/video/video_player.h"

#include <algorithm>
#include <cmath>

#include "engine/application/awake_time.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/object/describe.h"
#include "engine/video/video_canvas.h"
#include "engine/video/video_reader.h"

namespace engine {
namespace {

// After a frame that took longer, seeking is quicker than decoding all that was missed.
constexpr double kMostToCatchUp = 2;

// Calls a copy: a handler may replace itself.
template <typename Handler, typename... Args>
void tell(Handler handler, const Args&... args) {
    if (handler) handler(args...);
}

}  // namespace

// What belongs to one opened file. The reader counts on through the rounds of a loop, so its time
// is `round_begins` + `time`: 4 seconds into the third round of a 10 second video, that is 20 + 4
// = 24.
struct VideoPlayer::Showing {
    explicit Showing(const std::string& path) : reader(path) {}
    ~Showing() { destroy_now(sound.get()); }

    void seek(double to) {
        // After a seek the reader, too, counts its rounds from 0.
        round_begins = 0;
        reader.seek(time = to);
    }

    VideoReader reader;
    VideoFacts facts;
    Ref<AudioClip> sound;
    VideoPicture picture;
    VideoCanvas canvas;

    double time = 0;          // in this round
    double round_begins = 0;  // as the reader counts
    bool running = false;     // clock and sound were started
    // When `time` was last brought up to date, by `AwakeTime`.
    double timed_at = 0;
};

VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::dismantle() {
    Component::dismantle();
    stop();
}

// The reader refuses videos shorter than a millisecond, so a length of 0 can only mean that the
// facts aren't there yet.
bool VideoPlayer::prepared() const { return length() > 0; }
int VideoPlayer::width() const { return showing_ ? showing_->facts.width : 0; }
int VideoPlayer::height() const { return showing_ ? showing_->facts.height : 0; }
double VideoPlayer::frame_rate() const { return showing_ ? showing_->facts.frame_rate : 0; }
double VideoPlayer::length() const { return showing_ ? showing_->facts.seconds : 0; }
double VideoPlayer::time() const { return showing_ ? showing_->time : 0; }

int VideoPlayer::frame() const {
    if (!prepared()) return 0;
    // Half a frame keeps rounding from giving the number before. At 25 frames a second, picture 3
    // may have the time 0.11999; with 0.02 added, that times 25 is 3.49 and becomes 3. The
    // remainder takes off the earlier rounds.
    const double half_a_frame = 0.5 / frame_rate();
    return number_cast<int>(std::fmod(showing_->picture.time + half_a_frame, length()) *
                            frame_rate());
}

void VideoPlayer::prepare() {
    if (!showing_) showing_ = std::make_unique<Showing>(path);
}

void VideoPlayer::play() {
    prepare();
    wanted_ = true;
    // When it isn't prepared yet, `wanted_` is enough: `begin_showing` starts it.
    if (!prepared() || showing_->running) return;
    if (time() >= length()) showing_->seek(0);
    // When inactive it is left to `update`, which starts it once it runs again.
    if (active()) start_sound();
}

void VideoPlayer::pause() {
    wanted_ = false;
    if (showing_) stop_sound();
}

void VideoPlayer::disable() {
    // `wanted_` stays as it is, so that playing goes on after enabling.
    if (showing_) stop_sound();
}

void VideoPlayer::stop() {
    pause();
    // Must come before the reset: `sounding_source` compares with the clip in `showing_`, which is
    // destroyed with it.
    if (AudioSource* const source = sounding_source()) source->set_clip(nullptr);
    showing_.reset();
}

void VideoPlayer::set_time(double seconds) {
    if (!prepared()) return;
    const bool running = showing_->running;
    stop_sound();
    // Negative times and NaN become 0. The upper limit lies half a frame before the end, at 9.98
    // for 10 seconds with 25 frames each, so that the last picture is still found.
    showing_->seek(seconds > 0 ? std::min(seconds, length() - 0.5 / frame_rate()) : 0);
    if (running) start_sound();
}

void VideoPlayer::draw(RenderTexture& onto, Vector2 share, Color around) {
    if (prepared()) showing_->canvas.draw(onto, share, around);
}

// ---- Sound ----

AudioSource* VideoPlayer::sounding_source() const {
    // If the source was given another clip in the meantime, it is left alone and the frames' clock
    // counts.
    const bool has_it = showing_ && showing_->sound && audio_source &&
                        audio_source->clip() == showing_->sound.get();
    return has_it ? audio_source.get() : nullptr;
}

void VideoPlayer::start_sound() {
    showing_->running = true;
    // Time spent paused or disabled must not count as passed in the next `advance`.
    showing_->timed_at = AwakeTime::now();
    if (!audio_source || !showing_->sound) return;
    audio_source->set_clip(showing_->sound.get());
    audio_source->stop();
    audio_source->set_loop(loop);
    audio_source->set_time(time());
    audio_source->play();
}

void VideoPlayer::stop_sound() {
    showing_->running = false;
    if (AudioSource* const source = sounding_source()) source->stop();
}

// ---- Each frame ----

void VideoPlayer::update() {
    if (!showing_) return;
    // The text is a copy, so it outlasts the reader that `stop` destroys. Stopping comes first, so
    // the handler may prepare another file at once.
    if (const std::string why = showing_->reader.error(); !why.empty()) {
        stop();
        return tell(on_error, this, why);
    }
    if (!prepared()) return begin_showing();
    if (wanted_ && !showing_->running) start_sound();
    const bool ended = wanted_ && advance();
    show_due_picture();
    // Told last, as the handler may stop the player, and `show_due_picture` needs `showing_`.
    if (ended) tell(on_end, this);
}

void VideoPlayer::begin_showing() {
    std::optional<VideoFacts> facts = showing_->reader.facts();
    if (!facts) return;
    showing_->facts = std::move(*facts);
    if (showing_->facts.sound) {
        showing_->sound = make<AudioClip>(*showing_->facts.sound, true);
        showing_->sound->set_name(path);
    }
    // The reader hands over its facts together with the first picture, which has the time 0. So it
    // is found here, before `on_prepared` is told.
    show_due_picture();
    if (wanted_) start_sound();
    tell(on_prepared, this);
}

bool VideoPlayer::advance() {
    Showing& now = *showing_;
    const double passed = AwakeTime::now() - std::exchange(now.timed_at, AwakeTime::now());
    now.time += passed;
    if (AudioSource* const source = sounding_source(); source && source->playing()) {
        // The sound tells the time within a round, and the frame's clock which round is meant.
        const double heard = source->time();
        // In a loop of 10 seconds the clock may say 10.01 when the sound is already at 0.03. The
        // remainder of -9.98 is 0.02, which gives 10.03, and the end of the round is noticed
        // below. Taking 0.03 itself would lose it.
        now.time = loop ? now.time + std::remainder(heard - now.time, length()) : heard;
        // Just after the start the sound may still be slightly behind, in the round before.
        now.time = std::max(now.time, 0.0);
        source->set_loop(loop);
    } else if (source) {
        source->set_time(now.time);  // faded out or paused: the picture goes on, and it follows
    }

    const bool ended = now.time >= length();
    if (ended && loop) {
        const double within = std::fmod(now.time, length());
        // 10.03 becomes a round that begins 10 later and 0.03 within it. Several rounds missed at
        // once are added together.
        now.round_begins += now.time - within;
        now.time = within;
    } else if (ended) {
        // Exactly the length, by which `play` knows that it has to begin again.
        now.time = length();
        pause();
    }
    if (passed > kMostToCatchUp) {
        // `time` stays, but the reader starts a new count with the seek.
        now.round_begins = 0;
        now.reader.seek(std::min(now.time, length() - 0.5 / frame_rate()));
    }
    return ended;
}

void VideoPlayer::show_due_picture() {
    Showing& now = *showing_;
    const double last = length() - 0.5 / frame_rate();  // never the next round's first
    // Without a new picture the canvas and the target keep the one they have.
    if (!now.reader.take(now.round_begins + std::min(now.time, last), now.picture)) return;
    now.canvas.set(now.picture);
    if (target) now.canvas.draw(*target);
}

void VideoPlayer::describe(Describe<VideoPlayer>& c) {
    using P = VideoPlayer;
    // Setting `time` goes through `set_time`, and so through its limits.
    c.base<Component>()
        .property<&P::path>("path")
        .property<&P::target>("target")
        .property<&P::audio_source>("audioSource")
        .property<&P::loop>("loop")
        .property<&P::on_prepared>("onPrepared")
        .property<&P::on_end>("onEnd")
        .property<&P::on_error>("onError")
        .property<&P::prepared>("prepared")
        .property<&P::playing>("playing")
        .property<&P::width>("width")
        .property<&P::height>("height")
        .property<&P::frame_rate>("frameRate")
        .property<&P::length>("length")
        .property<&P::time, &P::set_time>("time")
        .property<&P::frame>("frame")
        .function<&P::prepare>("Prepare")
        .function<&P::play>("Play")
        .function<&P::pause>("Pause")
        .function<&P::stop>("Stop");
}

}  // namespace engine
