// Afterimages: frozen, translucent copies of a skinned model (`ghost.h`), which fade.
//
//     hero:OpenMotionGhost(true, Color(0.4, 0.8, 1, 0.8), 0.05, 4, 0.5)
//     hero:CloseMotionGhost()
//     hero:OpenSkillGhost(0.75, 3, 2, 1, 0.2, 1.5)
//
// Ghosts that have faded are kept for the next time, and end with the component.
#pragma once

#include <string>
#include <vector>

#include "effects/model/ghost.h"
#include "effects/model/model_effect.h"

namespace client {

class Afterimages : public ModelEffect {
public:
    static constexpr int kMostGhosts = 100;  // a greater count is taken for this

    std::size_t live_count() const { return mGhostObj.size(); }
    void hide(bool hidden);  // ends those that there are; no more come meanwhile

    static void describe(engine::Describe<Afterimages>& c);

protected:
    Afterimages() : ModelEffect(Clock::kGame) {}

    // Shown, and the newest of the live ones. Null when the model has no copy to give.
    const Ghost* add_ghost(ModelData& model, engine::Vector3 position, engine::Quaternion rotation);
    void retire(std::size_t count);  // the oldest first
    void retire_all() { retire(mGhostObj.size()); }
    void shut_down();
    // Gives how many of them can no longer be seen.
    std::size_t fade_all(float by) const;

    static void make_transparent(engine::Material& material);

private:
    Ghost take_ghost(ModelData& model);
    void dismantle() final;

    std::vector<Ghost> mGhostObj, mGhostObjCache;
    bool hidden_ = false;
};

// A row along the forward of the model's object (a figure's front is its -x), each in a later pose
// of its animation. They fade together.
class SkillGhost final : public Afterimages {
public:
    struct Arguments {
        float mAlpha = 0.75f;
        int mMaxCntGhostObj = 3;
        float mLifeTime = 2, mFadeOutTime = 1, mCreateIntervalTime = 0.2f, mDeltaDis = 5;
    };
    void SetArg(ModelData& model, const Arguments& arguments);
    void Open();
    void Close() { shut_down(); }

    static void describe(engine::Describe<SkillGhost>& c);

private:
    bool show_on(ModelData& model, Moment time) override;
    void conclude() override { Close(); }
    void add_next(ModelData& model);

    Arguments args_;
    engine::Vector3 mRawPosition{0};
    engine::Quaternion mRawRotation = engine::kNoRotation;
    std::string mAniName;
    int mCurIndex = 0;
};

// A trail behind the model: one at every sample, at which all the earlier ones fade by a step.
class MotionGhost2 final : public Afterimages {
public:
    void SetArg(ModelData& model, bool useSoulModel, Color color, float sampleInterval,
                float maxCount, float delayCloseTime);
    void Open();   // the first comes five samples later
    void Close();  // no more come, and from the next sample on the others fade in every frame
    void RealClose() { shut_down(); }

    static void describe(engine::Describe<MotionGhost2>& c);

private:
    bool show_on(ModelData& model, Moment time) override;
    void conclude() override;
    void add_next(ModelData& model);

    Color mColor{1, 1, 1, 1};
    float mSampleInterval = 0.03f, mCurSampleTime = 0;
    float mDelayCloseTime = 1.5f, mCurDelayTime = 0;
    std::size_t mMaxCntGhostObj = 3;
    engine::Ref<engine::Shader> mTranspartShader;  // the soul model's, when that is wanted
    bool mOpen = false;
};

}  // namespace client
