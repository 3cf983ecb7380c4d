/*
 * Decodes the pictures of a key on a worker pool and hands them back in `OnUpdate`. Requests
 * gather in `DecoderMap` until the key is started; then each gets an id, under which `started_`
 * keeps its material and callback, while the threads see only plain data. `deliver` joins the two
 * again by the id. Pixel buffers circulate between delivery and decoding through `used_`, which is
 * why that list has a lock.
 */
#include "resources/pictures/tex_decoder.h"

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "net/http/http_accessor.h"

namespace client {

TexDecoder::TexDecoder()
    : pool_("decodeThread_", [this](int thread) {
          VLog::Log("Create Thread for decode texture, id = {0}", thread);
          while (const auto work = pool_.next(thread)) pool_.finish(decode(*work), work->order);
      }) {}

TexDecoder::~TexDecoder() = default;

void TexDecoder::Start() {
    pool_.start(thread_count_, static_cast<std::size_t>(HttpAccessor::threadStackSize));
}

void TexDecoder::SetDecodeTextureThreadCount(int count) {
    constexpr int kMostThreads = 32;  // more than any phone has processors
    count = std::min(count, kMostThreads);
    // Zero, negative and smaller counts change nothing, and 40 is taken as 32. Before the pool
    // runs, the number is only kept for `Start`.
    if (count <= thread_count_) return;
    thread_count_ = count;
    if (pool_.running()) Start();
}

void TexDecoder::OnDestroy() {
    // The threads stop first, so that none can add a result after the results were dropped.
    pool_.stop();
    pool_.drop_requests();
    pool_.drop_results();
    DecoderMap.clear();
    started_.clear();
}

void TexDecoder::AddMultiDecodeInfo(const std::string& key, TextureDecoderRequestInfo request) {
    DecoderMap[key].push_back(std::move(request));
}

void TexDecoder::StartMultiDecode(const std::string& key, TexDecodePriority priority) {
    // UI becomes 0 and NORMAL 4. The subtraction is unsigned, so UI has to stay the greatest
    // enumerator, or the order would wrap round.
    const auto order =
        static_cast<std::uint64_t>(TexDecodePriority::UI) - static_cast<std::uint64_t>(priority);
    const auto found = DecoderMap.extract(key);
    if (found.empty()) {
        // Whoever started it hears all the same.
        started_[++last_id_] = {std::make_shared<Key>(Key{key, 1}), std::nullopt};
        return pool_.finish({last_id_}, order);
    }
    // The count is complete before the first picture starts, so it can't reach zero early.
    // Starting the same key again later makes a separate count.
    const auto shared = std::make_shared<Key>(Key{key, found.mapped().size()});
    for (TextureDecoderRequestInfo& request : found.mapped()) {
        started_[++last_id_].key = shared;
        start(last_id_, std::move(request), order);
    }
}

void TexDecoder::start(int id, TextureDecoderRequestInfo request, std::uint64_t order) {
    // Refused and damaged pictures are finished without pixels instead of being dropped, as the
    // key's count would otherwise never reach zero.
    try {
        const auto size = WebPConvert::GetTextureInfo(request.Jpg_buf, request.category);
        if (size && WebPConvert::accepts(*size)) {
            const auto format = WebPConvert::format_for(
                request.alpha,
                WebPConvert::UseRGB565(request.mainTxtPropertyName, request.lossless));
            pool_.request({id, order, std::move(request.Jpg_buf), *size, format}, order);
        } else {
            pool_.finish({id}, order);
        }
    } catch (const WebpError& failure) {
        pool_.finish({id, {}, failure.what()}, order);
    }
    started_[id].response = {std::move(request.Tex_name), std::move(request.mainTxtPropertyName),
                             std::move(request.Mat),      request.category,
                             std::move(request.Callback), {}};
}

// Runs on the pool's threads. Failures travel back as text, to be logged in `deliver`.
TexDecoder::Decoded TexDecoder::decode(const Work& work) {
    try {
        return {work.id, decode_webp(work.file, work.size.width, work.size.height, work.format,
                                     take_used())};
    } catch (const std::exception& failure) {
        return {work.id, {}, failure.what()};
    }
}

void TexDecoder::OnUpdate() {
    pool_.deliver(CommonConst::MaxOneFrameDecodeTextureCount,
                  [this](Decoded decoded) { deliver(std::move(decoded)); });
}

void TexDecoder::deliver(Decoded decoded) {
    auto found = started_.extract(decoded.id);
    if (found.empty()) return;
    auto& [key, response] = found.mapped();
    if (!decoded.error.empty()) {
        VLog::LogError("TexDecoder request Exception {0}, {1}", decoded.error, key->name);
    }
    if (response) response->image = std::move(decoded.image);
    // With three pictures `left` goes 2, 1, 0, and only the third result says that all are
    // complete.
    TexDecoderResult result{key->name, std::move(response), --key->left == 0};
    WebPConvert::DecodeWebPCallBack(result);
    if (result.response) keep_used(std::move(result.response->image));
}

WebpImage TexDecoder::take_used() {
    const std::lock_guard guard(used_lock_);
    if (used_.empty()) return {};
    WebpImage image = std::move(used_.back());
    used_.pop_back();
    return image;
}

void TexDecoder::keep_used(WebpImage image) {
    const std::lock_guard guard(used_lock_);
    const std::size_t wanted = static_cast<std::size_t>(thread_count_) + 1;  // one is delivered
    if (image.pixels && used_.size() < wanted) used_.push_back(std::move(image));
}

}  // namespace client
