// `HUDText`: moves, turns, fades and scales its object by curves, as a number that floats up.
//
//     HUDText.begin(label.object, 1.2, nil, rise, pop, fade, function() recycle(label) end)
//
// It runs on real time, from where the object stood when it began, and ends in the frame after the
// one that reached its duration. All that are enabled are stepped at the start of the panels' pass,
// each once a frame. The end function may do anything, also begin the next animation.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"
#include "ui/framework/panels/hud_curves.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIWidget;

class HUDText : public engine::Component, public HudAnimation {
public:
    engine::LuaFunction luaCallBack;

    // Above 0, one that is begun while another runs keeps that one's origin, and blends over from
    // it during this share of its own duration.
    float lerp = 0;

    // These add the component where it is missing. The first begins again with the curves it has.
    static HUDText* begin(SceneObject& object);
    static HUDText* begin(SceneObject& object, float duration, HudCurves curves,
                          engine::LuaFunction ended);
    static HUDText* begin_without_blend(SceneObject& object, float duration, HudCurves curves,
                                        engine::LuaFunction ended);

    void stop() { stoped = true; }  // without a call of the end function
    void Restart();                 // from the origin

    static void UpdateHudText();

    void enable() override;
    void start() override;
    void disable() override;
    void end() override { luaCallBack = nullptr; }

    static void describe(engine::Describe<HUDText>& c);

private:
    struct Origin {
        Vector3 position, scale, angles;
        Ref<UIWidget> widget;
        float alpha;
        Ref<Camera> camera;
        float camera_size;
    };
    // The animation that is being left. It runs to its end within the blend, on game time.
    struct Blend {
        HudCurves curves;
        float from, time, duration;
        std::optional<float> speed = {};  // known once the new duration is
    };

    static ChangingList<HUDText>& sHUDTextList();
    void start_fresh();
    void CacheAttr();
    void play(float seconds, HudCurves curves, engine::LuaFunction ended);
    void OnUpdate();
    void advance_blend();
    void DoCurve(float time);
    float value_of(Curve HudCurves::*channel, float time) const;

    std::optional<Origin> origin_;
    std::optional<Blend> blend_;
    double startTime = 0, lastCurveTime = 0;
    bool stoped = false;
    std::optional<std::uint32_t> curFrame;
    ListPlace place_ = 0;
};

}  // namespace client
