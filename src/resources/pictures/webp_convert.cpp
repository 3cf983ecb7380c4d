/*
 * Decides the size and format of textures made from WebP files, makes them, and routes pictures
 * that were decoded on threads. An immediate conversion runs through size, acceptance, format,
 * decoding and texture in one call. `TexDecoder` asks the same questions before it decodes, and
 * comes back in through `DecodeWebPCallBack`. The handlers are static, so all results share them.
 */
#include "resources/pictures/webp_convert.h"

#include <webp/decode.h>

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/text/format.h"
#include "engine/math.h"
#include "platform/zdevice.h"

namespace client {
namespace {

using engine::TextureFormat;

constexpr std::int64_t kMaxPixels = 1 << 20;

float scale_of(TextureCategory category) {
    switch (category) {
        case TextureCategory::SceneTexture:
            return CommonConst::SceneWebpScale;
        case TextureCategory::ModelTexture:
            return CommonConst::ModelWebpScale;
        case TextureCategory::FxTexture:
            return CommonConst::FxWebpScale;
        case TextureCategory::UITexture:
            return CommonConst::UIWebpScale;
        case TextureCategory::OtherTexture:
            break;
    }
    return 1;
}

// What `convert` makes; null, with a logged error, when the file is damaged.
template <typename Convert>
engine::Texture2D* unless_damaged(Convert convert) {
    // Only `WebpError` becomes null here; other exceptions, such as a failed allocation, pass
    // through.
    try {
        return convert();
    } catch (const WebpError& error) {
        VLog::LogError(error.what());
        return nullptr;
    }
}

void set_scene_texture(const TexDecoderResult& result) {
    const TextureDecoderResponseInfo& response = *result.response;
    engine::Texture2D* const texture =
        WebPConvert::CreateTextureFromBytes(response.image, result.KeyName);
    // Without pixels there is no texture, and the material keeps what it had.
    if (!texture) return;
    texture->set_filter(engine::FilterMode::kBilinear);
    texture->set_wrap(engine::WrapMode::kClamp);
    texture->set_anisotropy(0);
    response.Mat->set_main_texture(texture);
}

void set_ui_texture(const TexDecoderResult& result) {
    const TextureDecoderResponseInfo& response = *result.response;
    // A material that already has a main texture keeps it, so of several pictures for one material
    // the first that succeeds stays. Asking before the texture is made avoids making one for
    // nothing.
    if (response.Mat->main_texture()) return;
    engine::Texture2D* const texture =
        WebPConvert::CreateTextureFromBytes(response.image, response.Mat->name());
    if (!texture) return;
    texture->set_filter(engine::FilterMode::kBilinear);
    response.Mat->set_main_texture(texture);
}

}  // namespace

const engine::Reset WebPConvert::reset_{HandleModelTextureCallBack, HandleFxTextureCallBack,
                                        effect_complete};

std::string WebPConvert::GetUsedWebpVersion() { return format("{0:X}", WebPGetDecoderVersion()); }

std::optional<WebpInfo> WebPConvert::GetTextureInfo(Bytes bytes, TextureCategory category) {
    if (bytes.empty()) {
        VLog::LogWarningOrError("Webp GetTextureInfo, lData is null");
        return std::nullopt;
    }
    WebpInfo info = read_webp_info(bytes);
    const float scale = scale_of(category);
    // A scale of 0.5 turns 512 into 256. The lower bound of 1 keeps a tiny picture or a small
    // scale from giving an empty size.
    info.width = std::max(engine::number_cast<int>(static_cast<float>(info.width) * scale), 1);
    info.height = std::max(engine::number_cast<int>(static_cast<float>(info.height) * scale), 1);
    return info;
}

bool WebPConvert::accepts(const WebpInfo& size) {
    // The switches are read at the first call and kept, so they must be set before it. With none
    // of them on, no size is accepted.
    static const bool used = CommonConst::Scene2dUseWebp || CommonConst::EffectUseWebp ||
                             CommonConst::UIUseWebp || CommonConst::ModelUseWebp;
    // The product is taken in 64 bits, because large sides would overflow an int. 1024 x 1024 is
    // just accepted, 1024 x 1025 is not.
    if (used && std::int64_t{size.width} * size.height <= kMaxPixels) return true;
    VLog::LogWarning(
        "Too big texture covert from webp, default buffer is not big enough! width={0}, height={1}",
        size.width, size.height);
    return false;
}

TextureFormat WebPConvert::format_for(bool alpha, bool useRGB565) {
    // Transparency goes before the wish for 16 bits, since RGB565 has no room for it.
    if (alpha) return TextureFormat::kRgba32;
    if (useRGB565) return TextureFormat::kRgb565;
    return UseRGB24() ? TextureFormat::kRgb24 : TextureFormat::kRgba32;
}

bool WebPConvert::UseRGB565(std::string_view property, bool lossless) {
    if (lossless) return false;
    // Properties that begin with "_Normal" get 16 bits only where `Is1024M` holds. Any other name,
    // even an empty one, may have them unless the picture is lossless.
    return !property.starts_with("_Normal") || ZDevice::Instance().Is1024M();
}

engine::Texture2D* WebPConvert::ConvertTextureImmediately(Bytes bytes, TextureCategory category,
                                                          bool useRGB565, bool noLongerReadable) {
    // This guard catches a damaged header. Damage found while decoding is caught and logged in the
    // other overload, so one failure isn't logged twice.
    return unless_damaged([&]() -> engine::Texture2D* {
        const std::optional<WebpInfo> info = GetTextureInfo(bytes, category);
        if (!info) return nullptr;
        return ConvertTextureImmediately(bytes, *info, useRGB565, noLongerReadable);
    });
}

engine::Texture2D* WebPConvert::ConvertTextureImmediately(Bytes bytes, const WebpInfo& size,
                                                          bool useRGB565, bool noLongerReadable) {
    if (!accepts(size)) return nullptr;
    // Transparency is taken from `size` here, whereas `TexDecoder` goes by what its request says.
    const TextureFormat wanted = format_for(size.alpha, useRGB565);
    return unless_damaged([&] {
        return CreateTextureFromBytes(decode_webp(bytes, size.width, size.height, wanted), "",
                                      noLongerReadable);
    });
}

engine::Texture2D* WebPConvert::CreateTextureFromBytes(const WebpImage& image,
                                                       std::string_view name,
                                                       bool noLongerReadable) {
    if (!image.pixels) return nullptr;
    auto* const texture = engine::make<engine::Texture2D>(image.width, image.height, image.format);
    texture->set_name(name);
    texture->set_full_size(image.full_size);
    texture->load_raw(image.bytes());
    texture->apply(!noLongerReadable);
    return texture;
}

void WebPConvert::DecodeWebPCallBack(const TexDecoderResult& result) {
    const auto& response = result.response;
    // A key without any picture has no response and counts as an effect: it skips the material's
    // branch and, being complete, goes straight to `effect_complete`.
    const TextureCategory category = response ? response->category : TextureCategory::FxTexture;
    if (category == TextureCategory::ModelTexture) {
        // Also when the material has ended meanwhile: templates count their textures.
        if (HandleModelTextureCallBack) HandleModelTextureCallBack(result);
    } else if (response && response->Mat) {
        if (category == TextureCategory::FxTexture) {
            if (HandleFxTextureCallBack) HandleFxTextureCallBack(result);
        } else {
            if (category == TextureCategory::SceneTexture) set_scene_texture(result);
            if (category == TextureCategory::UITexture) set_ui_texture(result);
            // Comes after the texture was set, so the callback can find it on the material. It is
            // called for a picture without pixels too, and has to check for that.
            if (response->Callback) response->Callback(result.KeyName, *response);
        }
    }
    // Also when the last material has ended meanwhile: the effect waits for this.
    if (category == TextureCategory::FxTexture && result.AllDecodeComplete && effect_complete) {
        effect_complete(result);
    }
}

}  // namespace client
