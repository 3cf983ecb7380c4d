#include "script/bound_classes.h"

#include <sstream>

#include "engine/object/class_info.h"

namespace client {
namespace {

const engine::ClassInfo* find_class(std::string_view name) {
    const std::size_t dot = name.find('.');
    const engine::ClassInfo* outer = engine::Classes::find(name.substr(0, dot));
    if (dot == std::string_view::npos || !outer) return outer;
    for (const auto nested : outer->nested()) {
        if (nested().name() == name.substr(dot + 1)) return &nested();
    }
    return nullptr;
}

}  // namespace

std::vector<BoundClass> known_classes(const std::vector<BoundClasses>& list) {
    std::vector<BoundClass> known;
    for (const BoundClasses& classes : list) {
        std::istringstream names{std::string(classes.names)};
        for (std::string name; names >> name;) {
            if (const auto* info = find_class(name)) known.push_back({classes.module, info});
        }
    }
    return known;
}

// The order counts: scripts may run while the last ones are still missing.

const std::vector<BoundClasses> first_classes{
    {"Engine", "SceneObject Transform Component Texture Texture2D"},
    {"",
     "UIRect UIWidget UILabel UISprite UIAnchor UITexture UISlider VLog UIBasicSprite "
     "UpdateRes UIPanel UIProgressBar UIEventListener UIDepthHelper"},
};

const std::vector<BoundClasses> queued_classes{
    {"",
     "Protocal JoystickInput UIFont UploadFile ScreenEffectBase UILabelSDFExt UIButton "
     "WDGTTools UIRoot UIInput UIOrthoCamera UISpriteAnimation UISpriteData UIStretch "
     "UITextList UITooltip UIViewport UIPolygon UIPolygon2 UIDrawCall UIToggle UILine UICamera "
     "SpringPosition TweenAlpha TweenColor UITweener TweenFOV TweenHeight TweenOrthoSize "
     "TweenPosition TweenRotation TweenScale TweenTransform TweenVolume TweenWidth "
     "TweenLetters TweenColorLetters RealMarker RealMarkerData RealSingleData SingleDataPair "
     "KeyData LanguageSelection UIWidgetContainer UIKeyNavigation TypewriterEffect "
     "UIButtonActivate UIButtonKeys UIButtonMessage UIButtonOffset UIButtonRotation UIButtonScale "
     "UICenterOnChild UICenterOnClick UIDragCamera UIDragDropContainer UIDragDropItem "
     "UIDragDropRoot UIDraggableCamera UIDragObject UIDragResize UIDragScrollView UIEventTrigger "
     "UIForwardEvents UIGrid UIImageButton UIPlayAnimation UIPlaySound UIPlayTween UISavedOption "
     "UIScrollBar UIScrollView UISoundVolume UIWrapContent "
     "UIRichlabel UIScrollViewSystem ExUIButton UIExFrameASprite WDGTMath UIFadeInOutPanel "
     "UIFocusToCirclePanel UIHelper UIProfiler WindowMarker GameUIPanelBase HUDText BlurScreen "
     "Util NetManager GameUIManager UIResourceManager ZDevice ModelData ModelDataManager "
     "FxStickMode HardWareQuality ModelRotateHelp BehaviourHelper HttpManager "
     "AttachFxBuildInfo AttachedFX CSceneFxManager FxManager SceneFxBuildInfo SceneFx "
     "VisualPropertyInfo TerrainHelper PoolManager ShaderManager CharacterShadow SyncResLoader "
     "InputEventManager AvatarManager MyAvatar ImageEffectManager MapInstance Aoi CommonConst "
     "BlinkObjectCustomFrame Veilcast Scene2DEffectManager SceneEnvironmentCtrl "
     "ShaderGlobalCtrl ProjectionShadowMap ProjectionSelfShadowMap MotionBlurScreenEffect "
     "CheckSupportStencil GrassGPUManager NoticePush ImagePicker SoundRecorder "
     "IflytekVoiceHelper HeartbeatThread UIFollowTarget StatHelper PlatformSDK "
     "UIScrollViewContent LevelZipManager UILoadPanel soundManager SoundPlayer "
     "CameraFacingBillboard UIAtlas SkyMgr AsyncResLoader ParticleClipHelper SpringBoneInfo "
     "SpringBoneControllerInfo HeadLookController CinemaCutsceneMgr SkeletalAnimLoader "
     "CSSleepManager ScrollUVHelper FracturedObject FracturedChunk FracturerHelper "
     "TimelineHelper TLEventProxy HDRHelper Decals SceneRealtimeShadow GrabPassHelper "
     "SceneBloomOptimized WebViewUtil CharacterPlaneShadow Singleton_NetManager Singleton_ZDevice "
     "Singleton_ModelDataManager Singleton_CSceneFxManager Singleton_FxManager "
     "Singleton_PoolManager Singleton_ShaderManager Singleton_InputEventManager "
     "Singleton_AvatarManager Singleton_MapInstance Singleton_Aoi "
     "Singleton_Scene2DEffectManager ImageEffectBase Singleton_ImagePicker "
     "Singleton_SoundRecorder Singleton_IflytekVoiceHelper Singleton_HeartbeatThread "
     "Singleton_CookieManagerSpace_CookieManager Singleton_PlatformSDK "
     "Singleton_LevelZipManager Singleton_soundManager Singleton_SoundPlayer VReflection"},
    {"Engine",
     "MeshFilter Mesh RenderTexture Light LineRenderer Camera Renderer SkinnedMeshRenderer "
     "MeshRenderer ParticleRenderer FlareLayer Material PropertyBlock Shader Texture CubeMap "
     "Font Physics RigidBody Collider MeshCollider BoxCollider TerrainCollider SphereCollider "
     "CapsuleCollider Animation Curve CurveKey AnimationClip Animator AnimatorController "
     "OverrideController AnimatorState AudioSource AudioClip AudioListener Time Input Device "
     "Application "
     "Screen QualitySettings RenderSettings Graphics ScreenCapture Layers Resources TextAsset "
     "Bundle Asset Gradient ColorKey AlphaKey Matrix4x4 Rect"},
    {"Profiling", "Profiler"},
    {"Navigation", "NavAgent NavHit NavMesh NavPath NavTriangles"},
    {"Scenes", "SceneLoader Scene"},
    {"Rendering", "CommandBuffer"},
    {"Playables", "PlayableAsset PlayableDirector PlayableBinding"},
    {"Timelines",
     "TimelineAsset AnimationTrack TimelineClip AnimationPlayableAsset ActivationTrack"},
    {"TimelineAsset", "TimelineAsset.EditorSettings"},
    {"Diagnostics", "Stopwatch"},
    {"WeatherSystem", "WeatherController"},
    {"CookieManagerSpace", "CookieManager"},
    {"StatManager", "PerformanceModule"},
    {"Cutscenes", "SetParentAction"},
    {"Skeletal", "SkeletonAnimation SkeletonRenderer"},
    {"UIRect", "UIRect.AnchorPoint"},
    {"UICamera", "UICamera.Touch UICamera.MouseOrTouch"},
    {"TweenLetters", "TweenLetters.AnimationProperties"},
    {"UIProfiler", "UIProfiler.ProfilerInfo"},
    {"WindowMarker", "WindowMarker.WindowRankInfo"},
    {"UIResourceManager", "UIResourceManager.LoadingDynamicTemplate"},
    {"HardWareQuality", "HardWareQuality.QualityInfo"},
    {"soundManager", "soundManager.ClipData"},
    {"Video", "VideoPlayer"},
};

}  // namespace client
