/*
 * Drives the sky, the clouds and the image effects of the camera on its own object. enable finds
 * that camera and hangs two command buffers on it; update chooses the sky's shader and advances
 * clock and sky, and before_cull empties both buffers and refills them from the switches. Global
 * keywords tell shaders which parts are on, and they are set directly during recording, not by the
 * buffers. has_material and has_color_table make what the stages need on first use and keep it
 * until end.
 */
#include "scene/sky/environ_ctrl.h"

#include "engine/finite.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "render/divisors.h"
#include "render/stack/light_shafts.h"
#include "render/stack/sky_pass.h"
#include "scene/sky/sky_ctrl.h"
#include "scene/sky/time_ctrl.h"

namespace client {
namespace {

using engine::Keyword;
using engine::PixelFormat;
using engine::Property;
using engine::RenderTarget;
using engine::Vector3;

constexpr int kTableWidth = 1024, kTableHeight = 32;
// Eight bytes a texel: 1024 * 32 * 8 = 262144. The complaint in has_color_table spells this number
// out, so the two have to change together.
constexpr std::size_t kTableBytes = kTableWidth * kTableHeight * 8;

const Property kSpare = "_temp0", kPicture = "_temp1", kFullSky = "_temp2", kReducedSky = "_temp3",
               kLutTex = "_LutTex";
const Keyword kNightOn = "_NIGHT_ON", kNightOff = "_NIGHT_OFF", kSkyOff = "_SKY_OFF",
              kCloudOn = "_CLOUD_ON", kCloudOff = "_CLOUD_OFF", kBloom = "_BLOOM",
              kLightShaft = "_LIGHT_SHAFT", kColorGrading = "_COLORGRADING",
              kThinClouds = "_FOATCLOUD";

// Shared by all EnvironCtrl objects: fullscreenQUAD on one also ends the quad that another handed
// out.
engine::Ref<engine::Mesh> s_FullscreenQUAD;
const engine::Reset reset{s_FullscreenQUAD};

void set_keyword(Keyword keyword, bool on) { engine::shader_globals().keywords.set(keyword, on); }

}  // namespace

// ---- Its life ----

void EnvironCtrl::enable() {
    myCam = object().component<engine::Camera>();
    // Without a camera neither buffer is hung, and before_cull checks myCam again before it
    // records.
    if (!demands_.all_set(*this, {{"myCam", myCam}})) return;
    myCam->set_background({0, 0, 0, 10});
    myCam->force_intermediate = true;
    m_CmdBuffer1.hang(myCam.get(), engine::CameraEvent::kBeforeOpaque);
    m_CmdBuffer2.hang(myCam.get(), engine::CameraEvent::kBeforeEffects);
}

void EnvironCtrl::disable() {
    m_CmdBuffer1.take_down();
    m_CmdBuffer2.take_down();
    // The next map's sky goes by them too. Another one that is on sets its own in every frame.
    for (const Keyword keyword : {kNightOn, kNightOff, kSkyOff, kCloudOn, kCloudOff, kBloom,
                                  kLightShaft, kColorGrading, kThinClouds}) {
        set_keyword(keyword, false);
    }
}

void EnvironCtrl::end() {
    // These are the materials that has_material makes. skyMat isn't among them, because it is set
    // from outside and may be in use elsewhere.
    for (const auto* own :
         {&blitMat, &mat_copy, &bloomMaterial, &uberMaterial, &sunShaftsMaterial,
          &simpleSunClearMaterial, &moonShaftsMaterial, &simpleMoonClearMaterial}) {
        engine::destroy_now(own->get());
    }
    engine::destroy_now(LutTexHalf.get());
}

bool EnvironCtrl::has_material(engine::Ref<engine::Material>& material, std::string_view field,
                               const engine::Ref<engine::Shader>& shader) {
    // The shader is looked at only until the material exists, so assigning another one later
    // changes nothing here. A failure is logged under the shader's field name, since the shader is
    // what the scene has to supply.
    if (!material && demands_.all_set(*this, {{field, shader}})) {
        material = engine::make<engine::Material>(shader.get());
    }
    return bool(material);
}

bool EnvironCtrl::has_color_table() {
    if (LutTexHalf) return true;
    // The size is checked before load_raw, so the texture is filled with exactly the bytes it has
    // room for. Once LutTexHalf exists, a change of LutAsset goes unnoticed.
    if (!demands_.holds(*this, LutAsset && LutAsset->bytes().size() == kTableBytes, "LutAsset",
                        "is no table of 262144 bytes")) {
        return false;
    }
    LutTexHalf = engine::make<engine::Texture2D>(kTableWidth, kTableHeight,
                                                 engine::TextureFormat::kRgbaHalf);
    LutTexHalf->set_filter(engine::FilterMode::kBilinear);
    LutTexHalf->load_raw(LutAsset->bytes());
    LutTexHalf->apply();
    return true;
}

// ---- Its frame ----

void EnvironCtrl::update() {
    set_keyword(kThinClouds, mOpenPerlinCloud);
    // Only the shader about to be used is demanded, so leaving the other mode's shader unset logs
    // nothing.
    const Demands::Reference wanted =
        sky2D ? Demands::Reference("genSkyTextureShader", genSkyTextureShader)
              : Demands::Reference("shaderSky", shaderSky);
    const bool has_sky = demands_.all_set(*this, {{"skyMat", skyMat}, wanted});
    if (has_sky) skyMat->set_shader((sky2D ? genSkyTextureShader : shaderSky).get());
    // Neither the clock nor the sky waits for has_sky, so time goes on while the sky's material or
    // shader is missing.
    if (demands_.all_set(*this, {{"tCtrl", tCtrl}})) tCtrl->UpdateTime();
    if (demands_.all_set(*this, {{"sCtrl", sCtrl}})) sCtrl->UpdateSky();
    if (!has_sky || !sky2D) return;
    // Comes after UpdateSky, so that the copy is drawn with what this frame has put into skyMat.
    engine::Graphics::copy(engine::plain_texture(engine::PlainTexture::kBlack), sky2D.get(),
                           skyMat.get());
}

void EnvironCtrl::before_cull() {
    // Cleared before anything can return: a stage that is off or lacks a part then leaves an empty
    // buffer, not the commands of the frame before.
    m_CmdBuffer1->clear();
    m_CmdBuffer2->clear();
    if (!myCam) return;
    if (useSky || useClouds) record_sky_and_clouds();
    if (has_material(mat_copy, "shaderCopy", shaderCopy) &&
        has_material(uberMaterial, "shadermyUber", shadermyUber)) {
        record_effects();
    }
}

void EnvironCtrl::record_sky_and_clouds() {
    // Having no clock counts as day. By day with useSky on, only _NIGHT_OFF of the first three
    // keywords is set; with useSky off, only _SKY_OFF is. They are set ahead of the checks below,
    // so they change even when nothing gets recorded.
    const bool night = tCtrl && tCtrl->isNight;
    set_keyword(kNightOn, useSky && night);
    set_keyword(kNightOff, useSky && !night);
    set_keyword(kSkyOff, !useSky);
    set_keyword(kCloudOn, useClouds);
    set_keyword(kCloudOff, !useClouds);
    if (!demands_.all_set(*this, {{"skyboxMesh", skyboxMesh}, {"skyMat", skyMat}}) ||
        !has_material(blitMat, "shaderBlit", shaderBlit)) {
        return;
    }
    const SkyPass pass{
        .full_target = kFullSky,
        .reduced_target = kReducedSky,
        .down_scale = skyRTDownScale,
        .mesh = skyboxMesh.get(),
        .scale = skyboxScale,
        .material = skyMat.get(),
        .blit = blitMat.get(),
    };
    record_sky(*m_CmdBuffer1, *myCam, pass);
}

void EnvironCtrl::record_effects() {
    engine::CommandList& buffer = *m_CmdBuffer2;
    // The size is held at 1 x 1 or more, so that the temporaries below are never asked for with an
    // empty side.
    const StackFrame frame{buffer,
                           kPicture,
                           {std::max(myCam->pixel_width(), 1), std::max(myCam->pixel_height(), 1)},
                           myCam->allow_hdr ? default_hdr_format() : PixelFormat::kDefault};
    frame.take(kSpare, frame.size, frame.format);
    frame.take(kPicture, frame.size, frame.format);
    // The last pass writes to the camera, so it needs the picture in a texture of its own to read
    // from.
    buffer.copy(RenderTarget::camera(), kPicture, mat_copy.get());

    // Each effect returns the name of a temporary that the last pass still has to read, which is
    // why it is given back only after that pass. No value means that the effect is off or lacks a
    // part.
    const auto bloom = openBloom ? Bloom(frame) : std::nullopt;
    const auto shafts = openLightShaft ? RenderLightShaft(frame) : std::nullopt;
    // The table is asked for only behind the switch, so a scene that doesn't grade gets no
    // complaint about LutAsset.
    const bool grades = openColorGradding && has_color_table();
    // Set from the results and not from the switches: with openBloom on but its shader missing,
    // _BLOOM is off, and the last pass isn't told of a bloom that was never recorded.
    set_keyword(kBloom, bloom.has_value());
    set_keyword(kLightShaft, shafts.has_value());
    set_keyword(kColorGrading, grades);
    if (grades) uberMaterial->set(kLutTex, LutTexHalf.get());

    buffer.set_target(RenderTarget::camera());
    buffer.copy(kPicture, RenderTarget::camera(), uberMaterial.get(), 0);
    if (bloom) buffer.give_back_temporary(*bloom);
    if (shafts) buffer.give_back_temporary(*shafts);
    buffer.give_back_temporary(kPicture);
    // This name isn't taken in this function: record_sky_and_clouds passes it to the sky pass,
    // which records into the other buffer.
    buffer.give_back_temporary(kReducedSky);
}

std::optional<Property> EnvironCtrl::Bloom(StackFrame frame) {
    if (!has_material(bloomMaterial, "shadermyBloomCMB", shadermyBloomCMB)) return std::nullopt;
    // `frame` is a copy, so the format chosen for the bloom doesn't reach the other effects.
    frame.format = doHdr ? default_hdr_format() : PixelFormat::kDefault;
    // The ratio lowers one of the two divisors from 2 toward 1. 0 gives 2 and 2, -0.5 gives 1.5
    // for the width and 2 for the height, and 1 gives 2 and 1. Values beyond -1 and 1 act like
    // those ends.
    const PixelSize first{reduced(frame.size.width, 2 + std::clamp(anamorphicRatio, -1.0f, 0.0f)),
                          reduced(frame.size.height, 2 - engine::clamp01(anamorphicRatio))};
    return record_bloom(frame, *this, {first, kMostBloomLevels}, *bloomMaterial, *uberMaterial);
}

std::optional<Property> EnvironCtrl::RenderLightShaft(const StackFrame& frame) {
    // complete() has to hold before GameTime, Sun and Moon are used further down.
    if (!tCtrl || !tCtrl->complete()) return std::nullopt;
    const bool night = tCtrl->isNight;
    // Sun and moon have a pair of materials each, made from the same two shaders when that light
    // is first needed.
    auto& shafts = night ? moonShaftsMaterial : sunShaftsMaterial;
    auto& clear = night ? simpleMoonClearMaterial : simpleSunClearMaterial;
    if (!demands_.all_set(*this, {{"lightShaftsSettings", lightShaftsSettings}}) ||
        !has_material(shafts, "shaderLightShafts", shaderLightShafts) ||
        !has_material(clear, "shaderClearLightShafts", shaderClearLightShafts)) {
        return std::nullopt;
    }
    const LightShaftParam& look = *lightShaftsSettings;
    // Also used at night: the moon's gradients are evaluated at solarTime just like the sun's.
    const float height = tCtrl->GameTime->solarTime;
    const engine::Gradient& threshold = night ? look.thresholdColorMoon : look.thresholdColorSun;
    const engine::Gradient& color = night ? look.lightShaftsColorMoon : look.lightShaftsColorSun;
    const ShaftLight light{
        .shafts = *shafts,
        .clear = clear.get(),
        .place = place_in_view(*myCam, &(night ? tCtrl->Moon : tCtrl->Sun)->transform()),
        .threshold = threshold.evaluate(height),
        .color = color.evaluate(height),
    };
    return record_light_shafts(frame, look, light, radialBlurIterations, *uberMaterial);
}

engine::Mesh* EnvironCtrl::fullscreenQUAD() const {
    if (!myCam) return nullptr;
    const engine::Transform& eye = myCam->transform();
    // Half the height of the view at distance 1 from the eye. A field of view of 90 degrees gives
    // 1, one of 60 about 0.577.
    const float half_height = std::tan(glm::radians(myCam->field_of_view() / 2));
    engine::MeshData quad;
    quad.positions = {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}};
    for (const Vector3 corner : quad.positions) {
        const Vector3 aside = eye.right() * corner.x * myCam->aspect() + eye.up() * corner.y;
        quad.coordinates[0].emplace_back((corner.x + 1) / 2, (corner.y + 1) / 2, 0, 0);
        // The ray isn't normalized: its forward part is 1, so multiplying it by a view depth gives
        // the offset from the eye. With 90 degrees and an aspect of 2, the upper right corner gets
        // forward + 2 * right + up.
        quad.coordinates[1].emplace_back(eye.forward() + aside * half_height, 0);
    }
    // The last quad dies here, so a caller mustn't keep the returned pointer past the next call.
    engine::destroy_now(s_FullscreenQUAD.get());
    s_FullscreenQUAD = engine::make<engine::Mesh>();
    s_FullscreenQUAD->set_name("Fullscreen QUAD");
    s_FullscreenQUAD->assign(std::move(quad));
    s_FullscreenQUAD->set_triangles(0, std::array<std::int32_t, 6>{0, 1, 2, 0, 2, 3});
    return s_FullscreenQUAD.get();
}

void EnvironCtrl::describe(engine::Describe<EnvironCtrl>& c) {
    using E = EnvironCtrl;
    // The cloud switch has two names here, one through its setter and one for the field itself.
    // Either way the change shows at the next update, which sets the keyword from the field.
    c.base<Component>()
        .handler<&E::set_OpenPerlinCloud>("OpenPerlinCloud")
        .stored<&E::tCtrl>("tCtrl")
        .stored<&E::sCtrl>("sCtrl")
        .stored<&E::skyboxMesh>("skyboxMesh")
        .stored<&E::lightShaftsSettings>("lightShaftsSettings")
        .stored<&E::radialBlurIterations>("radialBlurIterations")
        .stored<&E::skyMat>("skyMat")
        .stored<&E::openLightShaft>("openLightShaft")
        .stored<&E::openBloom>("openBloom")
        .stored<&E::openColorGradding>("openColorGradding")
        .stored<&E::LutAsset>("LutAsset")
        .stored<&E::intensity>("intensity")
        .stored<&E::threshold>("threshold")
        .stored<&E::softKnee>("softKnee")
        .stored<&E::diffusion>("diffusion")
        .stored<&E::anamorphicRatio>("anamorphicRatio")
        .stored<&E::bloomColor>("bloomColor")
        .stored<&E::doHdr>("doHdr")
        .stored<&E::useSky>("useSky")
        .stored<&E::useClouds>("useClouds")
        .stored<&E::shaderSky>("shaderSky")
        .stored<&E::shaderBlit>("shaderBlit")
        .stored<&E::shaderClearLightShafts>("shaderClearLightShafts")
        .stored<&E::shaderLightShafts>("shaderLightShafts")
        .stored<&E::shadermyBloomCMB>("shadermyBloomCMB")
        .stored<&E::shadermyUber>("shadermyUber")
        .stored<&E::shaderCopy>("shaderCopy")
        .stored<&E::skyRTDownScale>("skyRTDownScale")
        .stored<&E::skyboxScale>("skyboxScale")
        .stored<&E::mOpenPerlinCloud>("mOpenPerlinCloud")
        .stored<&E::sky2D>("sky2D")
        .stored<&E::genSkyTextureShader>("genSkyTextureShader")
        .stored<&E::fogMat>("fogMat")
        .stored<&E::waterRender>("waterRender")
        .stored<&E::myTime>("myTime")
        .stored<&E::HDR>("HDR")
        .stored<&E::useFog>("useFog")
        .stored<&E::buildinSky>("buildinSky")
        .stored<&E::openFog>("openFog")
        .stored<&E::useSimpleCloud>("useSimpleCloud");
}

}  // namespace client
