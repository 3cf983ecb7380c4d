// Effects that an author puts on a story's figures, with all their values. Each runs once it is
// active, on the materials that content lists or else on those it finds at its start. None gives a
// material its shader back.
#pragma once

#include <vector>

#include "effects/timed_value.h"
#include "engine/graphics/shading/property.h"

namespace engine {
class Material;
}

namespace client {

class CinemaMaterialEffect : public TimedValue {
public:
    std::vector<engine::Ref<engine::Material>> materials;

    static void describe(engine::Describe<CinemaMaterialEffect>& c);

protected:
    explicit CinemaMaterialEffect(Clock clock);
    ~CinemaMaterialEffect() override;

    // The figure's own copies: those of the child that is named like it, else of "b", "s" and "t".
    void gather_own_materials();
    void set_shader(std::string_view name);
    template <typename T>
    void set(engine::Property property, const T& value);
};

// Brightens, whatever the time scale.
class CinemaBlinkObject : public CinemaMaterialEffect {
public:
    CinemaBlinkObject() : CinemaMaterialEffect(Clock::kUnscaled) {}

    void SetArg(float dur, float to);
    void SetEnable(bool on);  // stays off when its first material has no intensity

    void start() override { gather_own_materials(); }
    static void describe(engine::Describe<CinemaBlinkObject>& c);

private:
    bool show(Moment time) override;
    void conclude() override;

    float duration = 0.3f, fromIntensity = 1, toIntensity = 6;
};

// Burns away everything skinned below it, by `detla` thirty times a second. It changes the shared
// materials, for all who use them.
class CinemaDisolveEffect : public CinemaMaterialEffect {
public:
    CinemaDisolveEffect() : CinemaMaterialEffect(Clock::kGame) {}

    void SetArg(float dur);

    void start() override;
    static void describe(engine::Describe<CinemaDisolveEffect>& c);

private:
    bool show(Moment time) override;

    float timer = 0.33f;  // until the next step
    engine::Color dissolveColorA{1, 1, 0, 1}, dissolveColorB{1, 0, 0.1333f, 1};
    float colorFactorA = 0.04f, flyThreshold = 0.3f, flyFactor = 3;
    int dissovleTexIndex = 3;
    float dissolveFactor = 0, detla = 0;
};

class CinemaFadeOutObject : public CinemaMaterialEffect {
public:
    CinemaFadeOutObject() : CinemaMaterialEffect(Clock::kGame) {}

    void SetArg(float beginAlpha, float endAlpha, float duration);

    void start() override;
    static void describe(engine::Describe<CinemaFadeOutObject>& c);

private:
    bool show(Moment time) override;
    void set_alpha(float alpha);

    float mBeginAlpha = 0, mEndAlpha = 1, mDuration = 2;
    engine::Color mOriginalColor{1, 1, 1, 1};
};

}  // namespace client
