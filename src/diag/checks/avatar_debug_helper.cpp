/*
 * Lets a developer tune the camera, shadow, mirror and faded border of a shown avatar while the
 * game runs. `Init` hands over the avatar and notes where its camera stands. The setters only
 * store values in the fields, which `describe` also makes known by name; `update` then carries the
 * fields to the avatar each frame, as long as debugging is on.
 */
#include "diag/checks/avatar_debug_helper.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/transform.h"
#include "model/avatar/my_avatar.h"

namespace client {

// A null avatar detaches the helper: `update` then does nothing. The camera's position is the base
// from which `offset` is measured, so it must be noted before the first `update`.
void AvatarDebugHelper::Init(std::shared_ptr<MyAvatar> shown) {
    avatar = std::move(shown);
    avatarCam = avatar ? avatar->GetAvatarCamera() : nullptr;
    if (avatarCam) initCamerePos = avatarCam->transform().position();
}

void AvatarDebugHelper::SetShadowArg(Color color, Vector4 direction, float fall_off) {
    shadowColor = color;
    lightDir = direction;
    shadowFallOff = fall_off;
    // The next `update` sees that this differs from the avatar's state and switches the shadow on.
    openShadow = true;
}

void AvatarDebugHelper::SetMirrorArg(float plane_offset, bool clip, bool fades, float length,
                                     float alpha) {
    mirrorPlaneOffset = plane_offset;
    openClip = clip;
    fadeOut = fades;
    fadeLength = length;
    mirrorAlpha = alpha;
    openMirror = true;
}

void AvatarDebugHelper::update() {
    // Switching `enableDebug` off undoes nothing: the avatar keeps what it was last given.
    if (!enableDebug || !avatar) return;
    tune_camera();
    tune_shadow();
    tune_mirror();
    tune_border();
}

void AvatarDebugHelper::tune_camera() {
    if (!avatarCam) return;
    engine::Transform& place = avatarCam->transform();
    // Runs once, even while `openDebugCamera` is off, so that the fields start from the real view
    // and later edits aren't overwritten. With a base of (0, 1, 5) and the camera now at (0, 1.5,
    // 3), `offset` becomes (0, 0.5, -2).
    if (!std::exchange(initedCamArg, true)) {
        offset = place.position() - initCamerePos;
        eulerAngle = place.euler_angles();
        farclip = avatarCam->far_plane();
    }
    if (!openDebugCamera) return;
    // Back to the base first, so that every frame starts from the same place and offsets can't add
    // up.
    place.set_position(initCamerePos);
    avatar->SetCameraArg(offset, eulerAngle, farclip);
}

void AvatarDebugHelper::tune_shadow() {
    Vector4 dir = engine::direction_of(lightDir);
    // With a w of 0 it is a direction, which translations leave alone, and not a point.
    dir.w = 0;
    // While the shadow is on, edits reach the shaders through the globals in each frame. The
    // avatar is only called when the switch itself changes, so a new `useWorldPosForFallOff`
    // counts from the next switching.
    if (avatar->GetOpenShadow()) {
        engine::ShaderGlobals& globals = engine::shader_globals();
        globals.set("_UIShadowColor", shadowColor);
        globals.set("_UIShadowLightDirection", dir);
        globals.set("_UIShadowFallOff", shadowFallOff);
    }
    if (openShadow == avatar->GetOpenShadow()) return;
    avatar->SetOpenShadow(openShadow, shadowColor, dir, shadowFallOff, useWorldPosForFallOff);
}

void AvatarDebugHelper::tune_mirror() {
    // When the mirror was just switched off, the avatar's is still open and one more call has to
    // close it. While it is on, the call is repeated each frame, which is how edits show.
    if (!openMirror && !avatar->GetOpenMirror()) return;
    avatar->SetOpenMirror(openMirror, mirrorPlaneOffset, openClip, fadeOut, /*useEffect=*/true,
                          fadeLength, mirrorAlpha, /*alwaysUpdate=*/true);
}

void AvatarDebugHelper::tune_border() {
    if (openBoderTransparent) {
        avatar->OpenBorderTransparent(true, bodertop, boderdown, boderleft, boderright, alphadelta);
    } else {
        avatar->OpenBorderTransparent(false, 0, 0, 0, 0);
    }
}

void AvatarDebugHelper::describe(engine::Describe<AvatarDebugHelper>& c) {
    using A = AvatarDebugHelper;
    // The four fields set at run time, `avatar`, `avatarCam`, `initCamerePos` and `initedCamArg`,
    // are left out. The strings are the names that values are stored under, so a renamed member
    // should keep its string.
    c.base<engine::Component>()
        .stored<&A::enableDebug>("enableDebug")
        .stored<&A::openDebugCamera>("openDebugCamera")
        .stored<&A::offset>("offset")
        .stored<&A::eulerAngle>("eulerAngle")
        .stored<&A::farclip>("farclip")
        .stored<&A::openShadow>("openShadow")
        .stored<&A::shadowColor>("shadowColor")
        .stored<&A::lightDir>("lightDir")
        .stored<&A::shadowFallOff>("shadowFallOff")
        .stored<&A::useWorldPosForFallOff>("useWorldPosForFallOff")
        .stored<&A::openMirror>("openMirror")
        .stored<&A::mirrorPlaneOffset>("mirrorPlaneOffset")
        .stored<&A::openClip>("openClip")
        .stored<&A::fadeOut>("fadeOut")
        .stored<&A::fadeLength>("fadeLength")
        .stored<&A::mirrorAlpha>("mirrorAlpha")
        .stored<&A::openBoderTransparent>("openBoderTransparent")
        .stored<&A::bodertop>("bodertop")
        .stored<&A::boderdown>("boderdown")
        .stored<&A::boderleft>("boderleft")
        .stored<&A::boderright>("boderright")
        .stored<&A::alphadelta>("alphadelta");
}

}  // namespace client
