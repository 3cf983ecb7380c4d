// `CommonConfig`: where the editor's tools find resources and leave their findings, within the
// project.
#pragma once

namespace client {

struct CommonConfig {
    static constexpr const char* ModelResDir = "_Resource/model/";
    static constexpr const char* ModelCommonTextureDir = "_Resource/model/auxTexture/commonTexture";
    static constexpr const char* ModelResDirWithAssets = "Assets/_Resource/model/";
    static constexpr const char* EffectResDir = "_Resource/Effect/";
    static constexpr const char* EffectResDirWithAssets = "Assets/_Resource/Effect/";
    static constexpr const char* SceneResDir = "_Resource/map/";
    static constexpr const char* SceneTestTool = "_Resource/map/TestTool";
    static constexpr const char* SceneResDirWithAssets = "Assets/_Resource/map/";
    static constexpr const char* EngineSceneResDirWithAssets = "Assets/_Resource/map/Scene/";
    static constexpr const char* EngineScene2ResDirWithAssets = "Assets/_Resource/map/Scene2/";
    static constexpr const char* ShaderResDir = "_Resource/Shader/";
    static constexpr const char* ShaderNotPackageResDir = "_Resource/ShaderNotPackage/";
    static constexpr const char* WepReportDir = "Assets/_Resource/WebReport/";
    static constexpr const char* EffectWhiteListFile =
        "Assets/_Resource/Config/EffectWhiteNameList.txt";
    static constexpr const char* TextureImportSettingJsonFile =
        "_Resource/Config/贴图规则匹配.json";

    static constexpr const char* CheckFileResultDir = "CheckFileResult/";
    static constexpr const char* ModelWrongFileNameResultPath =
        "CheckFileResult/ModelWrongFileName.log";
    static constexpr const char* EffectWrongFileNameResultPath =
        "CheckFileResult/EffectWroldFileName.log";
    static constexpr const char* EffectErrorLog = "EffectErrorLog.log";
    static constexpr const char* CheckModelErrorDir = "model_check_file";
    static constexpr const char* ModelErrorLog = "model_check_file/wrong_models.log";
};

}  // namespace client
