// Tweens of one value of a mesh renderer's shared material, in game time.
//
//     ground->add_component<SceneChangeAlpha>()->Init(0, 2, faded);
//
// `Init` gives the material the battle shader, and starts from the value that it has; without a
// material it does nothing. It replaces a running tween, whose callback is never called. The
// callback comes once, after the exact target is set or when the material has gone.
#pragma once

#include "effects/timed_value.h"

namespace engine {
class Material;
}

namespace client {

// The shared material of the object's mesh renderer; null without either.
engine::Material* shared_mesh_material(const engine::SceneObject& object);

class SceneTween : public TimedValue {
public:
    static void describe(engine::Describe<SceneTween>& c);

protected:
    SceneTween();
    ~SceneTween() override;

    // Gives the material that it will change; null when it hasn't started.
    engine::Material* start_tween(float duration, engine::LuaFunction callBack);

private:
    virtual void write(engine::Material& material, float share) = 0;
    bool show(Moment time) final;
    void conclude() final;

    float mDuration = 0;
    engine::Ref<engine::Material> mMaterial;
};

class SceneChangeColor : public SceneTween {
public:
    void Init(engine::Color dstColor, float duration, engine::LuaFunction callBack);

    static void describe(engine::Describe<SceneChangeColor>& c);

private:
    void write(engine::Material& material, float share) override;

    engine::Color mSrcColor, mDstColor;
};

class SceneChangeAlpha : public SceneTween {
public:
    void Init(float dstAlpha, float duration, engine::LuaFunction callBack);

    static void describe(engine::Describe<SceneChangeAlpha>& c);

private:
    void write(engine::Material& material, float share) override;

    engine::Color mSrcColor;
    float mDstAlpha = 1;
};

class SceneChangeIntensity : public SceneTween {
public:
    void Init(float dstIntensity, float duration, engine::LuaFunction callBack);

    static void describe(engine::Describe<SceneChangeIntensity>& c);

private:
    void write(engine::Material& material, float share) override;

    float mSrcIntensity = 0, mDstIntensity = 0;
};

}  // namespace client
