// `BundleBuildConfig`: how the editor builds bundles. Qualities are those of compressed textures,
// from 0 to 100; "K17" and "K14" are the games that share the tools.
#pragma once

namespace client {

struct BundleBuildConfig {
    struct BaseConfig {
        static constexpr bool IsRebuildWhenBuildOne = false;
        static constexpr bool DefaultForceClearOldBundle = false;
    };

    struct EffectConfig {
        static constexpr int CommonQuality = 40, CommonAlphaQuality = 80;
        static constexpr int K17Quality = 40, K17AlphaQuality = 80;
    };

    struct ModelConfig {
        static constexpr bool CreatePrefabBundleRebuild = true;
        static constexpr int CommonQuality = 60, CommonAlphaQuality = 45;
        static constexpr int CommonNormalQuality = 80, CommonNormalAlphaQuality = 45;
        static constexpr int K17ModelQuality = 60, K17ModelAlphaQuality = 45;
        static constexpr int K17ModelNormalQuality = 80, K17ModelNormalAlphaQuality = 45;
        static constexpr int K14AlphaQuality = 45;
    };

    struct SceneConfig {
        static constexpr const char* UploadProfilerUrl =
            "https://report.example/upload/packageSize";
        static constexpr int transformGroupCount = 4;
        static constexpr int CommonQuality = 40, CommonAlphaQuality = 75;
        static constexpr int K17Quality = 40, K17AlphaQuality = 75;
    };

    struct LayoutConfig {
        static constexpr bool BuildIconRebuild = false;
        static constexpr int CommonQuality = 80, CommonAlphaQuality = 80;
        static constexpr int K17Quality = 80, K17AlphaQuality = 80;
    };

    struct SkillEffectConfig {
        static constexpr int CommonQuality = 40, CommonAlphaQuality = 80;
        static constexpr int K17Quality = 90, K17AlphaQuality = 80;
    };
};

}  // namespace client
