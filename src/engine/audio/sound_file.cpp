/*
 * Reads Ogg and WAV bytes in memory through libsndfile, and encodes samples into such bytes.
 * `MemoryFile` answers the library's file calls from a shared byte vector, and `FileDecoder`
 * checks what the bytes are before it opens them that way. Reading a sound opens one decoder just
 * to learn the format, then leaves a function that makes a new decoder, with its own place, over
 * the same bytes at each call.
 */
#include "engine/audio/sound_file.h"

#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <mutex>
#include <stdexcept>
#include <string_view>

namespace engine {
namespace {

using Bytes = std::vector<std::uint8_t>;

// The library's handle on bytes in memory. They are written to only in the mode for that.
class MemoryFile {
public:
    MemoryFile(std::shared_ptr<Bytes> bytes, int mode, SF_INFO& info) : bytes_(std::move(bytes)) {
        static SF_VIRTUAL_IO calls{length, seek, read, write, tell};
        static std::mutex lock;  // the library keeps why an opening failed in one place for all
        const std::lock_guard guard(lock);
        // The library gets `this` and calls back with it while opening already, so `bytes_` and
        // `place_` must be set by now, and the object must stay where it is until it is closed.
        handle_ = sf_open_virtual(&calls, mode, &info, this);
        if (!handle_) throw std::runtime_error(sf_strerror(nullptr));
    }
    ~MemoryFile() { sf_close(handle_); }
    MemoryFile(const MemoryFile&) = delete;

    SNDFILE* handle() const { return handle_; }

private:
    static MemoryFile& of(void* self) { return *static_cast<MemoryFile*>(self); }
    static sf_count_t length(void* self) { return sf_count_t(of(self).bytes_->size()); }
    static sf_count_t tell(void* self) { return of(self).place_; }

    static sf_count_t seek(sf_count_t offset, int whence, void* self) {
        const sf_count_t from = whence == SEEK_CUR   ? tell(self)
                                : whence == SEEK_END ? length(self)
                                                     : 0;
        // Keeps the place between 0 and the length, which `read` and `write` rely on. With 100
        // bytes and the place at 30, an offset of -50 from there leads to 0, and one of 200 to
        // 100.
        return of(self).place_ = from + std::clamp(offset, -from, length(self) - from);
    }
    static sf_count_t read(void* to, sf_count_t count, void* self) {
        count = std::clamp<sf_count_t>(count, 0, length(self) - tell(self));
        std::copy_n(of(self).bytes_->begin() + tell(self), count, static_cast<std::uint8_t*>(to));
        of(self).place_ += count;
        return count;
    }
    static sf_count_t write(const void* from, sf_count_t count, void* self) {
        Bytes& bytes = *of(self).bytes_;
        // Grows only when the write reaches beyond the end. Going back to rewrite 44 bytes at the
        // start of 1000 leaves 1000.
        bytes.resize(std::size_t(std::max(length(self), tell(self) + count)));
        std::copy_n(static_cast<const std::uint8_t*>(from), count, bytes.begin() + tell(self));
        of(self).place_ += count;
        return count;
    }

    std::shared_ptr<Bytes> bytes_;
    sf_count_t place_ = 0;
    SNDFILE* handle_;
};

// The library knows dozens of other kinds, whose readers downloaded bytes have no business with.
std::shared_ptr<Bytes> only_ogg_or_wav(std::shared_ptr<Bytes> bytes) {
    const std::string_view text(reinterpret_cast<const char*>(bytes->data()), bytes->size());
    if (text.starts_with("OggS")) {
        const std::string_view first_page = text.substr(0, 64);  // its packet names the codec
        for (const char* codec : {"vorbis", "OpusHead"}) {
            if (first_page.find(codec) != first_page.npos) return bytes;
        }
        throw std::runtime_error("it is an Ogg file, but holds neither Vorbis nor Opus");
    }
    if (text.size() > 12 && text.starts_with("RIFF") && text.substr(8, 4) == "WAVE") return bytes;
    throw std::runtime_error("it is neither an Ogg nor a WAV file");
}

class FileDecoder final : public SoundDecoder {
public:
    explicit FileDecoder(std::shared_ptr<Bytes> bytes)
        : file_(only_ogg_or_wav(std::move(bytes)), SFM_READ, info_) {
        // `file_` has filled `info_` by now. Throwing here still closes the file, as `file_` is
        // complete.
        if (format().playable()) return;
        throw std::runtime_error("it has " + std::to_string(info_.channels) + " channels, " +
                                 std::to_string(info_.frames) + " frames and a rate of " +
                                 std::to_string(info_.samplerate));
    }

    SoundFormat format() const { return {info_.channels, info_.samplerate, info_.frames}; }

    void read(std::span<float> samples) override {
        const auto wanted = sf_count_t(samples.size());
        // This call counts single samples, not frames. Since nobody asks beyond the end, fewer
        // than wanted means damage.
        if (sf_read_float(file_.handle(), samples.data(), wanted) != wanted) {
            throw std::runtime_error("it breaks off");
        }
        limit(samples);
    }
    void seek(std::int64_t frame) override {
        if (sf_seek(file_.handle(), frame, SEEK_SET) < 0) throw std::runtime_error("it breaks off");
    }

private:
    // Must stay declared before `file_`, whose constructor fills it in: the other way round, the
    // zeroing would come after and wipe the format.
    SF_INFO info_{};
    MemoryFile file_;
};

}  // namespace

Sound read_sound_file(Bytes file) {
    const auto bytes = std::make_shared<Bytes>(std::move(file));
    Sound sound{{}, [bytes] { return std::make_unique<FileDecoder>(bytes); }};
    try {
        // When this throws, the format keeps its 0 frames and so isn't playable, while `open`
        // throws the reason again to whoever calls it.
        sound.format = FileDecoder(bytes).format();
    } catch (const std::runtime_error&) {
        // Whoever opens it hears the same.
    }
    return sound;
}

Bytes write_sound_file(SoundFileKind kind, int channels, int rate, std::span<const float> samples) {
    SF_INFO info{};
    info.channels = channels;
    info.samplerate = rate;
    info.format = kind == SoundFileKind::kOgg ? SF_FORMAT_OGG | SF_FORMAT_VORBIS
                                              : SF_FORMAT_WAV | SF_FORMAT_PCM_16;
    const auto bytes = std::make_shared<Bytes>();
    {
        // The inner block matters: closing the file writes what the library still holds back and
        // completes the header, and that must happen before `bytes` is moved out.
        const MemoryFile file(bytes, SFM_WRITE, info);
        // Without clipping, samples beyond full scale could wrap around to the opposite sign when
        // they become 16-bit integers.
        sf_command(file.handle(), SFC_SET_CLIPPING, nullptr, SF_TRUE);
        constexpr std::size_t kAtOnce = 8192;  // the Vorbis encoder takes them onto its stack
        // 20,000 samples go as 8192, 8192 and 3616. With none the loop is skipped, so
        // `samples[done]` never reaches into an empty span.
        for (std::size_t done = 0; done < samples.size(); done += kAtOnce) {
            const auto count = sf_count_t(std::min(kAtOnce, samples.size() - done));
            if (sf_write_float(file.handle(), &samples[done], count) != count) {
                throw std::runtime_error(sf_strerror(file.handle()));
            }
        }
    }
    return std::move(*bytes);
}

}  // namespace engine
