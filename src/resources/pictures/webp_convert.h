// `WebPConvert`: makes textures of WebP pictures, and decides which size and format they get.
//
//     engine::Texture2D* icon =
//         WebPConvert::ConvertTextureImmediately(bytes, TextureCategory::UITexture, false, true);
//
// Scripts set for each category how much smaller its textures are to be. What can't be converted is
// null, and logged: a damaged file, or a picture of more than 1,048,576 pixels. Only questions
// about a damaged file throw `WebpError`. Large pictures go through `TexDecoder` instead. Main
// thread.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "resources/pictures/webp_image.h"

namespace client {

enum class TextureCategory { SceneTexture, ModelTexture, FxTexture, UITexture, OtherTexture };

// A picture that came from a decoder's thread. Without pixels, it couldn't be decoded.
struct TextureDecoderResponseInfo {
    std::string Tex_name;
    std::string mainTxtPropertyName;  // of the material, which the texture is for
    engine::Ref<engine::Material> Mat;
    TextureCategory category = TextureCategory::OtherTexture;
    std::function<void(const std::string& key, const TextureDecoderResponseInfo&)> Callback;
    WebpImage image;
};

// What the main thread gets at once: at most one picture of a key.
struct TexDecoderResult {
    std::string KeyName;
    std::optional<TextureDecoderResponseInfo> response;  // none for a key without any picture
    bool AllDecodeComplete = false;                      // it was the key's last one
};

class WebPConvert {
public:
    using Bytes = std::span<const std::uint8_t>;
    using Texture2D = engine::Texture2D;
    using TextureFormat = engine::TextureFormat;

    static std::string GetUsedWebpVersion();
    static bool HaveAlpha(Bytes bytes) { return read_webp_info(bytes).alpha; }
    // Scaled for the category. None for no bytes at all, which is logged.
    static std::optional<WebpInfo> GetTextureInfo(Bytes bytes, TextureCategory category);

    static Texture2D* ConvertTextureImmediately(Bytes bytes, TextureCategory category,
                                                bool useRGB565, bool noLongerReadable);
    static Texture2D* ConvertTextureImmediately(Bytes bytes, const WebpInfo& size, bool useRGB565,
                                                bool noLongerReadable);

    static TextureFormat format_for(bool alpha, bool useRGB565);
    // Whether textures for that property of a material may have 16 bits.
    static bool UseRGB565(std::string_view property, bool lossless);
    static bool UseRGB24();  // render/texture_formats.cpp

    // Whether a picture of that size is decoded at all.
    static bool accepts(const WebpInfo& size);

    // ---- Pictures from the decoder's threads ----

    // A texture of that name; null without pixels.
    static Texture2D* CreateTextureFromBytes(const WebpImage& image, std::string_view name,
                                             bool noLongerReadable = true);

    // Hands a picture to its material and its owner, by its category.
    static void DecodeWebPCallBack(const TexDecoderResult& result);

    // What the owners of model and effect textures do with theirs, and call `Callback` if there is
    // one. Effects also hear when all pictures of a key have come.
    using Handler = std::function<void(const TexDecoderResult&)>;
    static inline Handler HandleModelTextureCallBack;
    static inline Handler HandleFxTextureCallBack;
    static inline Handler effect_complete;

private:
    static const engine::Reset reset_;
};

}  // namespace client
