// `TexDecoder`: decodes large WebP pictures on threads of its own.
//
//     TexDecoder& decoder = TexDecoder::Instance();
//     decoder.AddMultiDecodeInfo("fire", {.Tex_name = "spark", .Jpg_buf = bytes, .Mat = material,
//                                         .category = TextureCategory::FxTexture});
//     decoder.StartMultiDecode("fire", TexDecodePriority::PARTICLE);
//
// All pictures of one key are added first, then the key is started. Each comes back in a frame of
// its own by default, the most urgent first, and goes to its material by its category (see
// `webp_convert.h`). One that can't be decoded comes back too, without pixels. Main thread.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/data/bytes.h"
#include "core/singleton.h"
#include "engine/threads/worker_pool.h"
#include "resources/pictures/webp_convert.h"

namespace client {

enum class TexDecodePriority { NORMAL, PARTICLE, MODEL, SCENE, UI };

struct TextureDecoderRequestInfo {
    std::string Tex_name;
    std::string mainTxtPropertyName = {};
    Bytes Jpg_buf;       // the WebP file
    bool alpha = false;  // its transparency is kept
    engine::Ref<engine::Material> Mat;
    TextureCategory category = TextureCategory::OtherTexture;
    decltype(TextureDecoderResponseInfo::Callback) Callback = nullptr;
    bool lossless = false;  // never with 16 bits
};

class TexDecoder : public Singleton<TexDecoder> {
public:
    ~TexDecoder();

    void Start();
    // For good: there never get fewer.
    void SetDecodeTextureThreadCount(int count);

    void AddMultiDecodeInfo(const std::string& key, TextureDecoderRequestInfo request);
    void StartMultiDecode(const std::string& key, TexDecodePriority priority);

    void OnUpdate();
    void OnDestroy();  // nobody hears of what is still under way

private:
    friend class Singleton<TexDecoder>;
    TexDecoder();

    struct Key {
        std::string name;
        std::size_t left;
    };
    struct Request {
        std::shared_ptr<Key> key;
        std::optional<TextureDecoderResponseInfo> response;
    };
    // What the threads get and give: plain data.
    struct Work {
        int id;
        std::uint64_t order;
        Bytes file;
        WebpInfo size;
        engine::TextureFormat format;
    };
    struct Decoded {
        int id;
        WebpImage image = {};
        std::string error = {};
    };

    void start(int id, TextureDecoderRequestInfo request, std::uint64_t order);
    Decoded decode(const Work& work);
    void deliver(Decoded decoded);
    WebpImage take_used();
    void keep_used(WebpImage image);

    std::unordered_map<std::string, std::vector<TextureDecoderRequestInfo>> DecoderMap;
    std::unordered_map<int, Request> started_;
    int last_id_ = 0;
    int thread_count_ = 1;

    // Delivered pictures whose memory the threads use again: fresh memory would cost them a good
    // part of their time.
    std::mutex used_lock_;
    std::vector<WebpImage> used_;

    engine::WorkerPool<Work, Decoded> pool_;
};

}  // namespace client
