/*
 * Plays a sound by decoding pieces of a quarter second into a ring of OpenAL buffers queued on one
 * source. The feeder's thread fills all streams, then rests up to 50 ms, while other threads steer
 * and ask. `decoding_` is held through a whole `fill`, so the decoder has one user at a time;
 * `lock_` guards the rest and is let go while decoding, so that callers needn't wait for it.
 * Buffers that have been played are taken back, and their lengths add up to the position.
 */
#include "engine/audio/sound_stream.h"

#include <AL/al.h>

#include <algorithm>
#include <chrono>

#include "engine/audio/sound_device.h"

namespace engine {
namespace {

ALint ask(ALuint source, ALenum what) {
    ALint answer = 0;
    alGetSourcei(source, what, &answer);
    return answer;
}

}  // namespace

SoundStream::SoundStream(unsigned source, Sound sound, std::int64_t first_frame, bool loop)
    : sound_(std::move(sound)),
      next_frame_(first_frame),
      source_(source),
      played_(first_frame),
      end_(sound_.format.frames),
      loop_(loop) {
    alGenBuffers(kPieces, buffers_.data());
}

void SoundStream::set_loop(bool loop) {
    const std::lock_guard guard(lock_);
    if (std::exchange(loop_, loop) == loop) return;
    // More may be needed after all, now that the sound goes round. The end becomes that of the
    // round being heard: at position 250 of a 100-frame sound it is 300.
    drained_ = false;
    // The next round may be queued already.
    end_ = (position() / sound_.format.frames + 1) * sound_.format.frames;
}

void SoundStream::set_paused(bool paused) {
    const std::lock_guard guard(lock_);
    paused_ = paused;
    take_back_played();
    // With an empty queue there is nothing to start or halt; `queue` starts the source with the
    // next piece, unless `paused_` is set.
    if (queued_ > 0) (paused ? alSourcePause : alSourcePlay)(source_);
}

std::optional<std::int64_t> SoundStream::frame() {
    const std::lock_guard guard(lock_);
    const std::int64_t now = position();
    if (!damage_.empty() || (!loop_ && now >= end_)) return {};
    return now % sound_.format.frames;
}

std::string SoundStream::damage() {
    const std::lock_guard guard(lock_);
    return damage_;
}

void SoundStream::close() {
    const std::lock_guard guard(lock_);
    alSourceRewind(source_);
    // OpenAL refuses to delete buffers that are still attached to a source, so they are detached
    // first, which in turn needs a stopped source.
    alSourcei(source_, AL_BUFFER, 0);
    alDeleteBuffers(kPieces, buffers_.data());
    source_ = 0;
}

bool SoundStream::closed() {
    const std::lock_guard guard(lock_);
    return source_ == 0;
}

bool SoundStream::running_dry() {
    const std::lock_guard guard(lock_);
    return wants_piece() && queued_ < 2;
}

void SoundStream::fill() {
    const std::lock_guard decoding(decoding_);
    std::unique_lock guard(lock_);
    while (wants_piece()) {
        const bool loop = loop_;
        guard.unlock();
        try {
            const std::span<const float> samples = decode_piece(loop);
            guard.lock();
            // Asks `loop_` again, not the copy: if looping was switched on during decoding, a
            // short piece isn't the last one.
            drained_ = samples.size() < piece_.size() && !loop_;
            // `close` may have come while the lock was open; the source may then serve another
            // voice, and the piece is dropped.
            if (source_ && !samples.empty()) queue(samples);
        } catch (const std::exception& error) {
            guard.lock();
            damage_ = error.what();
        }
    }
}

std::span<const float> SoundStream::decode_piece(bool loop) {
    const SoundFormat& format = sound_.format;
    if (!decoder_) {
        decoder_ = sound_.open();
        if (next_frame_ > 0) decoder_->seek(next_frame_);
        // At 44,100 Hz in stereo that is 11,025 frames or 22,050 samples.
        piece_.resize(std::size_t(format.rate / kPiecesPerSecond * format.channels));
    }
    std::span<float> rest = piece_;
    // A short loop may go round several times in one piece: 4,000 frames fill 11,025 as 4,000,
    // 4,000 and 3,025.
    while (!rest.empty()) {
        if (next_frame_ == format.frames) {
            if (!loop) break;
            decoder_->seek(next_frame_ = 0);
        }
        const auto frames =
            std::min<std::int64_t>(std::ssize(rest) / format.channels, format.frames - next_frame_);
        decoder_->read(rest.first(std::size_t(frames * format.channels)));
        rest = rest.subspan(std::size_t(frames * format.channels));
        next_frame_ += frames;
    }
    return std::span(piece_).first(piece_.size() - rest.size());
}

bool SoundStream::wants_piece() {
    if (!source_ || drained_ || !damage_.empty()) return false;
    take_back_played();
    return queued_ < kPieces;
}

void SoundStream::take_back_played() {
    // Asked before the count: once stopped, all pieces count as played and are taken off below. In
    // the other order, the source could stop in between, and rewinding would make leftover pieces
    // wait to be played again.
    const bool ran_dry = ask(source_, AL_SOURCE_STATE) == AL_STOPPED;
    for (int count = ask(source_, AL_BUFFERS_PROCESSED); count > 0; --count, --queued_) {
        ALuint buffer;
        alSourceUnqueueBuffers(source_, 1, &buffer);
        played_ += lengths_[std::size_t(oldest_)];
        oldest_ = (oldest_ + 1) % kPieces;
    }
    if (ran_dry) alSourceRewind(source_);  // else whatever is queued next counts as played
}

void SoundStream::queue(std::span<const float> samples) {
    take_back_played();
    // With `oldest_` 3 and `queued_` 4, the piece goes to place 7 % 5 = 2.
    const auto place = std::size_t((oldest_ + queued_++) % kPieces);
    lengths_[place] = std::ssize(samples) / sound_.format.channels;
    alBufferData(buffers_[place], device_format(sound_.format.channels), samples.data(),
                 ALsizei(samples.size_bytes()), sound_.format.rate);
    alSourceQueueBuffers(source_, 1, &buffers_[place]);
    // Only a source not yet started, or rewound after running dry: playing one that already plays
    // would start its queue over.
    if (!paused_ && ask(source_, AL_SOURCE_STATE) == AL_INITIAL) alSourcePlay(source_);
}

std::int64_t SoundStream::position() {
    // The offset counts from the oldest piece still queued, played or not, so it adds to
    // `played_`. It is read before the state, since it falls to 0 when the source stops.
    const ALint offset = ask(source_, AL_SAMPLE_OFFSET);
    if (ask(source_, AL_SOURCE_STATE) != AL_STOPPED) return played_ + offset;
    take_back_played();
    return played_;
}

StreamFeeder::StreamFeeder() : thread_("sound streams", Thread::kUsualStack, [this] { run(); }) {}

StreamFeeder::~StreamFeeder() {
    const std::lock_guard guard(lock_);
    ending_ = true;
    wake_.notify_one();
}

void StreamFeeder::add(std::shared_ptr<SoundStream> stream) {
    const std::lock_guard guard(lock_);
    streams_.push_back(std::move(stream));
    added_ = true;
    wake_.notify_one();
}

void StreamFeeder::catch_up() {
    const std::lock_guard guard(lock_);
    for (const auto& stream : streams_) {
        if (stream->running_dry()) stream->fill();
    }
}

void StreamFeeder::run() {
    constexpr std::chrono::milliseconds kRest{50};
    const auto called = [this] { return added_ || ending_; };
    Streams in_hand;
    std::unique_lock guard(lock_);
    while (!ending_) {
        added_ = false;
        in_hand = streams_;
        // Comes after the copy, so that a closed stream held by nobody else is destroyed by
        // `clear` below, outside the lock.
        std::erase_if(streams_, [](const auto& stream) { return stream->closed(); });
        guard.unlock();
        for (const auto& stream : in_hand) stream->fill();
        in_hand.clear();
        guard.lock();
        if (streams_.empty()) {
            wake_.wait(guard, called);
        } else {
            wake_.wait_for(guard, kRest, called);
        }
    }
}

}  // namespace engine
