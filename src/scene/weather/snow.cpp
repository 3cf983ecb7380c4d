/*
 * Builds snowfall from a mesh dome and three particle emitters, and keeps them around a moving
 * transform. `InternalInit` makes the objects and materials bare and lists the assets they need;
 * `OnLoaded` then fills in textures and mesh by their position in that list. `Apply` writes
 * colours, rates and speeds straight to the materials and emitters, and stores the look, because
 * `late_update` needs its distances and angles again in every frame to place the emitters.
 */
#include "scene/weather/snow.h"

#include <cmath>

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Between;
using engine::Color;
using engine::Material;
using engine::ParticleSystem;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

constexpr float COLD_DOME_SCALE_CORRECTION = 6.5f;  // the mesh has a radius of 1 / 6.5
constexpr float PIECE_RANDOMIZE_DIR = 0.05f;
constexpr float PIECE_RANDOMIZE_ROT = 0.5f;
constexpr float PIECE_START_ROT = 20;

// As many as there may be are born within one lifetime.
void set_flow(ParticleSystem& system, float lifetime, int most, Vector3 box) {
    // Emitters get their numbers here on each `Apply`. `late_update` later reads the depth of the
    // box back from `shape.scale`, so the look's scale has to arrive there unchanged.
    system.start_lifetime = lifetime;
    system.max_particles = most;
    // With 200 flakes and a lifetime of 4 seconds, 50 are born per second: the first die just as
    // the 200th comes, so the limit is reached without gaps. A lifetime of 0 would divide by zero,
    // and gives a rate of 0 instead.
    system.rate = lifetime > 0 ? float(most) / lifetime : 0;
    system.shape.scale = box;
}

// Strength goes equally into the three colour channels, while the fourth stays 1.
Vector4 grey(float strength) { return {Vector3(strength), 1}; }

// Polar angles, in radians.
Vector3 on_sphere(float theta, float phi) {
    // Theta is measured from straight up and phi around that axis, from x towards z. Theta 0 gives
    // (0, 1, 0) whatever phi is; theta and phi of half pi give (0, 0, 1). The length is 1, so
    // callers can multiply it by a radius.
    return {std::sin(theta) * std::cos(phi), std::cos(theta), std::sin(theta) * std::sin(phi)};
}

void place(const engine::Component& thing, Vector3 position, engine::Quaternion rotation) {
    thing.transform().set_position(position);
    thing.transform().set_rotation(rotation);
}

}  // namespace

WeatherAssets Snow::InternalInit() {
    engine::Shader* const shader = WeatherSystemGeneralInterface::LoadShader("Weather/SnowPiece");
    // Flakes and streaks share a shader but need a material each, since their textures and tints
    // differ.
    snowStretchMat = engine::make<Material>(shader);
    snowPieceMat = engine::make<Material>(shader);

    ParticleSystem& fixed = add_streaks("SnowStretch_FIX");
    fixed.start_size = {0.2f, 0.4f};
    fixed.start_color = Color{1, 1, 1, 0.75f};
    // `late_update` turns this emitter with the player, but the velocities of the look keep to the
    // axes of the world.
    fixed.velocity_in_world = true;
    fixStretchPS = &fixed;

    ParticleSystem& tangent = add_streaks("SnowStretch_TAN");
    tangent.start_size_per_axis = {Vector2(0.35f, 0.5f), Vector2(0.7f, 1)};
    tangent.start_color = {{0.85f, 0.85f, 0.85f, 0.5f}, {1, 1, 1, 1}};
    tanStretchPS = &tangent;

    ParticleSystem& pieces = add_emitter("SnowPieces", snowPieceMat.get());
    pieces.start_size = {0.35f, 0.5f};
    pieces.start_rotation = PIECE_START_ROT;
    pieces.reverse_rotation = PIECE_RANDOMIZE_ROT;
    pieces.start_color = {{0.84f, 0.84f, 0.84f, 0.84f}, {1, 1, 1, 0.84f}};
    pieces.shape.random_direction = PIECE_RANDOMIZE_DIR;
    piecePS = &pieces;

    add_dome();
    // It stays off until the controller's `begin` switches it on, which requires the status
    // Complete, so the first snow has its textures and mesh.
    object().set_active(false);

    const engine::ClassInfo* const texture = &engine::class_of<engine::Texture2D>();
    // `OnLoaded` picks these by index, 0 to 4. A path inserted or moved here must be moved there
    // too.
    return {{"Textures/LayerTex.png", texture},
            {"Textures/MaskTex.png", texture},
            {"Textures/SnowPieceTex.png", texture},
            {"Textures/SnowStretchTex.png", texture},
            {"Models/ColdDome.asset", &engine::class_of<engine::Mesh>()}};
}

// Its box lies flat: the third number of its scale is the height.
ParticleSystem& Snow::add_emitter(std::string_view name, Material* material) {
    engine::SceneObject* const child = engine::SceneObject::create(name);
    child->transform().set_parent(&transform(), false);
    ParticleSystem& system = *child->add_component<ParticleSystem>();
    // Nothing falls until `Apply` gives a lifetime and a rate.
    system.start_lifetime = 0;
    system.start_speed = 0;
    system.world_space = true;
    // The quarter turn about x lays the second axis of the box along the emitter's forward, which
    // is why `late_update` takes `scale.y` for its depth.
    system.shape.rotation = {90, 0, 0};
    child->component<engine::ParticleRenderer>()->set_shared_material(material);
    return system;
}

ParticleSystem& Snow::add_streaks(std::string_view name) {
    // Both kinds of streaks hang on this one material, so `stretchTint` colours them together.
    ParticleSystem& system = add_emitter(name, snowStretchMat.get());
    system.object().component<engine::ParticleRenderer>()->stretch = true;
    return system;
}

void Snow::add_dome() {
    coldDomeMat =
        engine::make<Material>(WeatherSystemGeneralInterface::LoadShader("Weather/ColdDome"));
    coldDomeMat->set("_SubUV", Vector4(1, 1, 0, 0));
    coldDomeMat->set("_MaskUVScrolling", Vector4(1, 1, 0, 0));
    engine::SceneObject* const dome = engine::SceneObject::create("ColdDome");
    dome->transform().set_parent(&transform(), false);
    // The filter is kept because its mesh only comes in `OnLoaded`; its transform also serves to
    // scale and move the dome.
    coldDome = dome->add_component<engine::MeshFilter>();
    dome->add_component<engine::MeshRenderer>()->set_shared_material(coldDomeMat.get());
}

void Snow::OnLoaded(const WeatherObjects& objects) {
    const auto texture = [&](std::size_t i) { return engine::as<engine::Texture2D>(objects[i]); };
    if (coldDomeMat) {
        // Both layers show the same picture, and differ only by the colour, tiling and scrolling
        // that `Apply` sets. As this method can run again after an update, it replaces assets and
        // creates nothing.
        coldDomeMat->set("_Layer0Tex", texture(0));
        coldDomeMat->set("_Layer1Tex", texture(0));
        coldDomeMat->set("_MaskTex", texture(1));
    }
    if (snowPieceMat) snowPieceMat->set_main_texture(texture(2));
    if (snowStretchMat) snowStretchMat->set_main_texture(texture(3));
    if (coldDome) coldDome->set_mesh(engine::as<engine::Mesh>(objects[4]));
}

void Snow::Apply(const SnowLook& look) {
    look_ = look;
    if (coldDome) {
        // A radius of 13 becomes a scale of 84.5, and the mesh's own radius of 1 / 6.5 brings that
        // back to 13.
        coldDome->transform().set_local_scale(
            Vector3(look.coldDomeRadius * COLD_DOME_SCALE_CORRECTION));
    }
    if (coldDomeMat) {
        coldDomeMat->set("_Layer0Color", grey(look.layer0Strength));
        coldDomeMat->set("_Layer1Color", grey(look.layer1Strength));
        coldDomeMat->set("_Layer0UVScolling",
                         Vector4(look.layer0TilingU, look.layer0TilingV, look.layer0ScrollingU,
                                 look.layer0ScrollingV));
        coldDomeMat->set("_Layer1UVScolling",
                         Vector4(look.layer1TilingU, look.layer1TilingV, look.layer1ScrollingU,
                                 look.layer1ScrollingV));
        coldDomeMat->set("_EffectColor", look.coldDomeEffectColor);
    }
    if (snowStretchMat) snowStretchMat->set("_ModulateColor", look.stretchTint);
    if (snowPieceMat) snowPieceMat->set("_ModulateColor", look.pieceTint);

    if (fixStretchPS) {
        set_flow(*fixStretchPS, look.fixStretchLifetime, look.fixStretchMax,
                 look.fixStretchEmitterScale);
        fixStretchPS->velocity = {look.fixStretchMinSpeed, look.fixStretchMaxSpeed};
    }
    if (tanStretchPS) {
        set_flow(*tanStretchPS, look.tanStretchLifetime, look.tanStretchMax,
                 look.tanStretchEmitterScale);
        tanStretchPS->velocity = {look.tanStretchMinSpeed, look.tanStretchMaxSpeed};
    }
    if (piecePS) {
        set_flow(*piecePS, look.pieceLifetime, look.pieceMax, look.pieceEmitterScale);
        piecePS->start_speed = {look.pieceMinSpeed, look.pieceMaxSpeed};
    }
}

void Snow::late_update() {
    if (!heightRef || !movingRef) return;
    const Vector3 here = movingRef->position(), forward = movingRef->forward();
    // The pitch is dropped, so looking up or down doesn't lift the emitters: a forward of (0,
    // -0.6, 0.8) becomes (0, 0, 1).
    const Vector3 ahead = engine::direction_of({forward.x, 0, forward.z});
    const engine::Quaternion facing = engine::rotation_between(engine::kForward, ahead);

    if (coldDome) {
        coldDome->transform().set_position({here.x, heightRef->position().y, here.z});
    }
    if (fixStretchPS) {  // the box begins at the player
        // A box is placed by its centre. With a depth of 20 the centre goes 10 ahead, and the box
        // reaches from 0 to 20.
        const float depth = fixStretchPS->shape.scale.y;
        place(*fixStretchPS, here + ahead * (depth / 2) + engine::kUp * look_.fixStretchHeight,
              facing);
    }
    if (tanStretchPS) {
        // This direction is in the axes of the world: when the player turns, the centre of the
        // sphere swings round with `ahead`, but the offset from it stays. The rotation points the
        // emitter's up away from the centre, so the box lies against the sphere.
        const Vector3 out = on_sphere(look_.tanStretchTheta, look_.tanStretchPhi);
        place(*tanStretchPS,
              here + ahead * float(look_.tanStretchDistance) + out * look_.tanStretchRadius,
              engine::rotation_between(engine::kUp, out));
    }
    if (piecePS) {
        const Vector3 out = on_sphere(look_.pieceDirectionTheta, look_.pieceDirectionPhi);
        // Here the same kind of angles count in the player's axes: x to the right, y up in the
        // world, z along the view with its pitch. The rotation below therefore tilts the box by
        // `out` first and then turns it by `facing`.
        const Vector3 seen = movingRef->right() * out.x + engine::kUp * out.y + forward * out.z;
        place(*piecePS, here + ahead * float(look_.pieceDistance) + seen * look_.pieceRadius,
              facing * engine::rotation_between(engine::kUp, out));
    }
}

void Snow::end() {
    // `engine::make` created these for this component, so they are destroyed with it. The textures
    // and the mesh came from the loader and are left alone.
    for (const auto& material : {coldDomeMat, snowPieceMat, snowStretchMat}) {
        engine::destroy(material.get());
    }
}

void Snow::describe(engine::Describe<Snow>& c) { c.base<Weather>(); }

}  // namespace client
