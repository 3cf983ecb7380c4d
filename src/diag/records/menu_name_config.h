// `MenuNameConfig`: where the editor's menus have the client's tools.
#pragma once

namespace client {

struct MenuNameConfig {
    static constexpr int VAssetMenuPriority = 3000;

    static constexpr const char* AddTangentSpaceTest = "GameEditor/AddTangentSpaceTest";
    static constexpr const char* ShowUVWindow = "GameEditor/ShowUVWindow";
    static constexpr const char* CreateWindow = "GameEditor/CreateWindow";
    static constexpr const char* HideWireFrame = "GameEditor/HideWireFrame";
    static constexpr const char* ShowWireFrame = "GameEditor/ShowWireFrame";
    static constexpr const char* UVViewer = "GameEditor/UVViewer";
    static constexpr const char* ChangeAnimator2Animation = "GameEditor/ChangeAnimator2Animation";
    static constexpr const char* effectCheck = "GameEditor/effectCheck";
    static constexpr const char* CreateWeatherController = "GameEditor/CreateWeatherController";
    static constexpr const char* CreateRainOccluder = "GameEditor/CreateRainOccluder";
    static constexpr const char* Lightprobe = "GameEditor/Lightprobe";
    static constexpr const char* ShowMeshInfo = "GameEditor/ShowMeshInfo";
    static constexpr const char* SplitAlphaToSpecTex = "GameEditor/SplitAlphaToSpecTex";
    static constexpr const char* PostSceneReport = "GameEditor/PostSceneReport";
    static constexpr const char* NavMeshPainter = "GameEditor/NavMeshPainter";
    static constexpr const char* TerrainPainter = "GameEditor/TerrainPainter";
    static constexpr const char* TerrainPainterNew = "GameEditor/TerrainPainterNew";
    static constexpr const char* QuicklyChangeShader = "GameEditor/QuicklyChangeShader";
    static constexpr const char* QuicklyAddPointLight = "GameEditor/QuicklyAddPointLight";
    static constexpr const char* QuickSelectGlobalShaderGUI =
        "GameEditor/QuickSelectGlobalShaderGUI";
    static constexpr const char* Rotation90 = "GameEditor/Rotation90";
    static constexpr const char* ViewLightMapInformation = "GameEditor/ViewLightMapInformation";
    static constexpr const char* RenderIntoCubemap = "GameEditor/RenderIntoCubemap";
    static constexpr const char* ShowSkillDebugWindow = "GameEditor/ShowSkillDebugWindow";
    static constexpr const char* StartRunProfilerWindow = "GameEditor/StartRunProfilerWindow";
    static constexpr const char* WaterTool = "GameEditor/WaterTool";
    static constexpr const char* CheckStaticInfo = "GameEditor/CheckStaticInfo";
    static constexpr const char* GetModelInfo = "GameEditor/GetModelInfo";
    static constexpr const char* profiler = "GameEditor/profiler";
    static constexpr const char* UIProfiler = "GameEditor/UIProfiler";
    static constexpr const char* BuildSVC = "GameEditor/BuildSVC";
    static constexpr const char* BuildUpdateResBundle = "GameEditor/BuildUpdateResBundle";
    static constexpr const char* BuildSpine = "GameEditor/BuildSpine";
    static constexpr const char* GenerateClassWraps = "GameEditor/GenerateClassWraps";
    static constexpr const char* ClearLuaWraps = "GameEditor/ClearLuaWraps";
    static constexpr const char* ECGINC = "GameEditor/ECGINC";
    static constexpr const char* DCGINC = "GameEditor/DCGINC";
    static constexpr const char* Editcurve = "GameEditor/Editcurve";
    static constexpr const char* ClearPersistData = "GameEditor/ClearPersistData";
    static constexpr const char* OpenLogFilter = "GameEditor/OpenLogFilter";
    static constexpr const char* ResourceChecker = "GameEditor/ResourceChecker";
    static constexpr const char* ImageExporter = "GameEditor/ImageExporter";
    static constexpr const char* ClearPlayerPref = "GameEditor/ClearPlayerPref";
    static constexpr const char* WriteOutLineTangent = "GameEditor/WriteOutLineTangent";
    static constexpr const char* OpenApiDocument = "GameEditor/OpenApiDocument";
    static constexpr const char* OpenTool = "GameEditor/OpenTool";
    static constexpr const char* ResPackagAndDetection = "GameEditor/ResPackagAndDetection";
    static constexpr const char* OpenLogInEditor = "GameEditor/OpenLogInEditor";
    static constexpr const char* About = "GameEditor/About";
    static constexpr const char* CreateVirtualCamera = "GameEditor/CreateVirtualCamera";
    static constexpr const char* CreateFreeLookCamera = "GameEditor/CreateFreeLookCamera";
    static constexpr const char* CreateBlendListCamera = "GameEditor/CreateBlendListCamera";
    static constexpr const char* CreateStateDivenCamera = "GameEditor/CreateStateDivenCamera";
    static constexpr const char* CreateClearShotVirtualCamera =
        "GameEditor/CreateClearShotVirtualCamera";
    static constexpr const char* CreateDollyCameraWithPath = "GameEditor/CreateDollyCameraWithPath";
    static constexpr const char* CreateTargetGroupCamera = "GameEditor/CreateTargetGroupCamera";
    static constexpr const char* CreateMixingCamera = "GameEditor/CreateMixingCamera";
    static constexpr const char* Create2DCamera = "GameEditor/Create2DCamera";
    static constexpr const char* CreateDollyTrackWithCart = "GameEditor/CreateDollyTrackWithCart";
    static constexpr const char* ImportExamplePackage = "GameEditor/ImportExamplePackage";

    static constexpr const char* CommitDepRes = "Assets/CommitDepRes";
    static constexpr const char* CommitStoryRes = "Assets/CommitStoryRes";
    static constexpr const char* DependenciesHelper = "Assets/DependenciesHelper";
    static constexpr const char* ReImportEncrpyShader = "Assets/ReImportEncrpyShader";
    static constexpr const char* CheckDepEffect = "Assets/CheckDepEffect";
    static constexpr const char* EffectPerformanceStandardInfo =
        "Assets/EffectPerformanceStandardInfo";
    static constexpr const char* ChangeSelectAnimator2Animation =
        "Assets/ChangeSelectAnimator2Animation";
    static constexpr const char* ExportModelNode = "Assets/ExportModelNode";
    static constexpr const char* ExportFbxMenu = "Assets/ExportFbxMenu";
    static constexpr const char* WirteAverageNormalToTangentToos =
        "Assets/WirteAverageNormalToTangentToos";
    static constexpr const char* BatchExportOperation = "Assets/BatchExportOperation";
    static constexpr const char* FindRefScene = "Assets/FindRefScene";
    static constexpr const char* FindRefModel = "Assets/FindRefModel";
    static constexpr const char* BuildSelectPanel = "Assets/BuildSelectPanel";
    static constexpr const char* BuildSelectRes = "Assets/BuildSelectRes";
    static constexpr const char* BuildOneIcon = "Assets/BuildOneIcon";
    static constexpr const char* BuildOneDynamic = "Assets/BuildOneDynamic";
    static constexpr const char* SingleModelPackage = "Assets/SingleModelPackage";
    static constexpr const char* PackCurrenScene = "Assets/PackCurrenScene";
    static constexpr const char* PackSelectedFx = "Assets/PackSelectedFx";
    static constexpr const char* CreateBlenderSettingAsset = "Assets/CreateBlenderSettingAsset";
    static constexpr const char* CreateNoiseSettingAsset = "Assets/CreateNoiseSettingAsset";
    static constexpr const char* CreateModelMaterialTexture = "Assets/CreateModelMaterialTexture";
    static constexpr const char* CreateModelMaterialTransparent =
        "Assets/CreateModelMaterialTransparent";
    static constexpr const char* CreateModelMaterialTransparentCutout =
        "Assets/CreateModelMaterialTransparentCutout";
    static constexpr const char* CreateSceneMaterialTexture = "Assets/CreateSceneMaterialTexture";
    static constexpr const char* CreateSceneMaterialTransparent =
        "Assets/CreateSceneMaterialTransparent";
    static constexpr const char* CreateSceneMaterialTransparentCutout =
        "Assets/CreateSceneMaterialTransparentCutout";
    static constexpr const char* CreateSceneMaterialFourTextures =
        "Assets/CreateSceneMaterialFourTextures";
    static constexpr const char* CreateParticleMaterialAdditive =
        "Assets/CreateParticleMaterialAdditive";
    static constexpr const char* CreateParticleMaterialAdditiveMask =
        "Assets/CreateParticleMaterialAdditiveMask";
    static constexpr const char* CreateParticleMaterialAlphaBlended =
        "Assets/CreateParticleMaterialAlphaBlended";
    static constexpr const char* CreateParticleMaterialAlphaBlendedMask =
        "Assets/CreateParticleMaterialAlphaBlendedMask";
    static constexpr const char* CreateParticleMaterialTransparentRim =
        "Assets/CreateParticleMaterialTransparentRim";
    static constexpr const char* CreateParticleMaterialVertexLitBlended =
        "Assets/CreateParticleMaterialVertexLitBlended";
    static constexpr const char* ChangeTgaToPng = "Assets/ChangeTgaToPng";
    static constexpr const char* SelectToTGA = "Assets/SelectToTGA";
    static constexpr const char* RemoveWhiteEdge = "Assets/RemoveWhiteEdge";
    static constexpr const char* ShowMeshConbinWindow = "Assets/ShowMeshConbinWindow";
    static constexpr const char* GenerateAtlasTool = "Assets/GenerateAtlasTool";

    static constexpr const char* CreateCutscene = "Window/CreateCutscene";
};

}  // namespace client
