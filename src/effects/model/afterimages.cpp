/*
 * Leaves fading copies of a model behind or ahead of it. `SkillGhost` sets up a row from the place
 * where it was opened, each ghost further on in the animation; `MotionGhost2` takes a sample of
 * the moving model at intervals. Both add through `add_ghost`, which appends to `mGhostObj`, so
 * the oldest ghost is at the front. `retire` takes ghosts from there into `mGhostObjCache`, from
 * which `take_ghost` serves the next request. `SetArg` must come before `Open`, and `show_on` then
 * returns false once the effect is over.
 */
#include "effects/model/afterimages.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "model/model_data.h"
#include "resources/shaders/shader_manager.h"

namespace client {

using engine::Material;
using engine::Vector3;

Ghost Afterimages::take_ghost(ModelData& model) {
    // Else an earlier copy has other parts, or lacks clips.
    if (model.HaveChangedFashion() || !model.GetAllAnimationLoadCompleted()) {
        mGhostObjCache.clear();
        return Ghost::of(model);
    }
    // Cached ghosts whose object is gone are dropped on the way to the first usable one.
    while (!mGhostObjCache.empty()) {
        Ghost cached = std::move(mGhostObjCache.front());
        mGhostObjCache.erase(mGhostObjCache.begin());
        if (cached) return cached;
    }
    // With nothing cached, the oldest live ghost is doubled; the model itself is copied only when
    // there is none.
    return !mGhostObj.empty() && mGhostObj.front() ? mGhostObj.front().twin() : Ghost::of(model);
}

// Null while hidden or when no ghost could be made. The pointer leads into `mGhostObj`, so use it
// before the list changes again.
const Ghost* Afterimages::add_ghost(ModelData& model, Vector3 position,
                                    engine::Quaternion rotation) {
    Ghost ghost = hidden_ ? Ghost() : take_ghost(model);
    if (!ghost) return nullptr;
    ghost.transform().set_position(position);
    ghost.transform().set_rotation(rotation);
    ghost.transform().set_local_scale(transform().world_scale());
    ghost.set_shown(true);
    return &mGhostObj.emplace_back(std::move(ghost));
}

void Afterimages::hide(bool hidden) {
    hidden_ = hidden;
    // Showing again doesn't bring these back; only ghosts added afterwards appear.
    if (hidden) retire_all();
}

// Retires the oldest ones. A count above the size is cut: 5 with 3 ghosts retires 3. Ghosts whose
// object is gone are erased without entering the cache.
void Afterimages::retire(std::size_t count) {
    const auto last = mGhostObj.begin() + std::ptrdiff_t(std::min(count, mGhostObj.size()));
    for (auto ghost = mGhostObj.begin(); ghost != last; ++ghost) {
        if (!*ghost) continue;
        ghost->set_shown(false);
        ghost->transform().set_local_position(Vector3(-10000));
        mGhostObjCache.push_back(std::move(*ghost));
    }
    mGhostObj.erase(mGhostObj.begin(), last);
}

void Afterimages::shut_down() {
    retire_all();
    set_enabled(false);
    mModel = nullptr;
}

// Returns how many ghosts have at least one material at an alpha of 0.01 or less. They stay in the
// list; as the oldest fade out first, a caller may pass the number to `retire`.
std::size_t Afterimages::fade_all(float by) const {
    std::size_t faded = 0;
    for (const Ghost& ghost : mGhostObj) {
        bool gone = false;
        ghost.each_material([&](Material& material) {
            const float alpha = material.get<Color>(ShaderManager::ColorId).a - by;
            set_alpha(material, ShaderManager::ColorId, alpha);
            gone |= alpha <= 0.01f;
        });
        faded += gone;
    }
    return faded;
}

void Afterimages::make_transparent(Material& material) {
    // The alpha that `fade_all` lowers needs a shader that blends.
    material.set_shader(ShaderManager::Instance().GetTransparentVersion(material.shader()));
    if (material.has_property(ShaderManager::IntensityId))
        material.set(ShaderManager::IntensityId, 1.0f);
}

void Afterimages::dismantle() {
    mGhostObj.clear();
    mGhostObjCache.clear();
    ModelEffect::dismantle();
}

void Afterimages::describe(engine::Describe<Afterimages>& c) { c.base<ModelEffect>(); }

// ---- For a skill ----

void SkillGhost::SetArg(ModelData& model, const Arguments& arguments) {
    mModel = &model;
    args_ = arguments;
    // Also changes the spacing of the poses, since `add_next` divides by this number.
    args_.mMaxCntGhostObj = std::min(args_.mMaxCntGhostObj, kMostGhosts);
}

void SkillGhost::Open() {
    if (!model()) return Close();
    retire_all();
    mCurIndex = 0;
    // If the model plays nothing now, the name is empty and `show_on` adds no ghosts.
    mAniName = model()->GetCurrentAnimationName();
    // The row starts from here even if the model moves on.
    mRawPosition = transform().position();
    mRawRotation = transform().rotation();
    begin();
}

bool SkillGhost::show_on(ModelData& model, Moment time) {
    // With an interval of 0.1 the ghosts are due at 0, 0.1, 0.2 and so on. One at most is added
    // per frame, so after a long frame the rest follow in the next ones.
    const bool due = time.now >= float(mCurIndex) * args_.mCreateIntervalTime;
    if (due && mCurIndex < args_.mMaxCntGhostObj && !mAniName.empty()) add_next(model);
    if (time.now >= args_.mLifeTime - args_.mFadeOutTime) {
        // The steps add up to 1 over the fade-out time, so a ghost that starts at an alpha of 0.5
        // is gone halfway through.
        fade_all(number(engine::Time::delta() / args_.mFadeOutTime));
    }
    return time.now < args_.mLifeTime;
}

void SkillGhost::add_next(ModelData& model) {
    // Counted before the ghost is made, so a hidden one still uses up its place. The first stands
    // one `mDeltaDis` ahead, not on the starting point.
    const auto place = float(++mCurIndex);
    const Vector3 offset = mRawRotation * engine::kForward * number(args_.mDeltaDis * place);
    const Ghost* const ghost = add_ghost(model, mRawPosition + offset, mRawRotation);
    if (!ghost) return;
    // With at most 3 ghosts the poses are at 1/5, 2/5 and 3/5 of the clip.
    ghost->pose(model.GetCurrentAnimationName(), place / float(args_.mMaxCntGhostObj + 2));
    ghost->each_material([this](Material& material) {
        make_transparent(material);
        // Needed for reused ghosts as well, whose alpha had faded.
        set_alpha(material, ShaderManager::ColorId, args_.mAlpha);
    });
}

void SkillGhost::describe(engine::Describe<SkillGhost>& c) { c.base<Afterimages>(); }

// ---- In motion ----

void MotionGhost2::SetArg(ModelData& model, bool useSoulModel, Color color, float sampleInterval,
                          float maxCount, float delayCloseTime) {
    mModel = &model;
    mTranspartShader =
        useSoulModel ? ShaderManager::Instance().FindShader("K5/ModelEffect/SoulModel") : nullptr;
    mColor = number(color);
    mSampleInterval = number(sampleInterval);
    // A negative count gives 0, and so does NaN, because 0 is the first argument of `std::max`.
    // Converting either to `std::size_t` directly would be undefined.
    mMaxCntGhostObj = std::size_t(std::min(std::max(0.0f, maxCount), float(kMostGhosts)));
    mDelayCloseTime = delayCloseTime;
}

void MotionGhost2::Open() {
    if (!model()) return RealClose();
    retire_all();
    mOpen = true;
    // Delays the first ghost by five intervals: with 0.1 the time runs from -0.4 to 0.1, which
    // takes 0.5 seconds.
    mCurSampleTime = -4 * mSampleInterval;
    begin();
}

// Only stops the sampling. The ghosts go on fading for `mDelayCloseTime`, after which `show_on`
// returns false.
void MotionGhost2::Close() {
    mCurDelayTime = 0;
    mOpen = false;
}

bool MotionGhost2::show_on(ModelData& model, Moment) {
    mCurSampleTime += engine::Time::delta();
    const bool sample = mCurSampleTime >= mSampleInterval;
    // Fades before the new ghost is added, which so starts at its full colour. With a maximum of 4
    // each sample takes 0.2, and a ghost of alpha 1 is retired at the fifth.
    if (sample) retire(fade_all(1 / float(mMaxCntGhostObj + 1)));
    // Once closed, the sample time is no longer reset, so from the next due sample on the ghosts
    // fade in every frame.
    if (!mOpen) return (mCurDelayTime += engine::Time::delta()) < mDelayCloseTime;
    if (sample) {
        if (live_count() > mMaxCntGhostObj) retire(live_count() - mMaxCntGhostObj);
        mCurSampleTime = 0;
        add_next(model);
    }
    return true;
}

void MotionGhost2::add_next(ModelData& model) {
    const Ghost* const ghost = add_ghost(model, transform().position(), transform().rotation());
    if (!ghost) return;
    const std::string animation = model.GetCurrentAnimationName();
    if (model.GetAnimateLength(animation) > 0) {
        ghost->pose(animation, model.GetCurrentAnimationNormalizedTime());
    }
    ghost->each_material([this](Material& material) {
        if (mTranspartShader) {
            material.set_shader(mTranspartShader.get());
        } else {
            make_transparent(material);
            if (material.has_property(ShaderManager::CutOffId))
                material.set(ShaderManager::CutOffId, 0.05f);
        }
        // Sets the alpha too, which restores a ghost that had faded before it was reused.
        material.set(ShaderManager::ColorId, mColor);
    });
}

void MotionGhost2::conclude() {
    // Warns only if the effect was still open; one that was closed or shut down ends quietly.
    if (mOpen && mModel) VLog::LogWarning("SceneObject is null!! Close motion ghost !!");
    RealClose();
}

void MotionGhost2::describe(engine::Describe<MotionGhost2>& c) { c.base<Afterimages>(); }

}  // namespace client
