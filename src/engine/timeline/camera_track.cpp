/*
 * When a run begins, CameraTrack resolves each shot's camera by name and gives the mixer a list of
 * views. For each time shown, the mixer picks one or two of them and a share, and passes these to
 * CameraBrain::follow(). The brain keeps all three and mixes pose and field of view from them, so
 * late_update() can do the same again without a new call from the mixer.
 */
#include "engine/timeline/camera_track.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/timeline/playable_director.h"

namespace engine {
namespace {

class CameraMixer : public TrackMixer {
public:
    struct View {
        TimeSpan span;
        Ref<VirtualCamera> camera;
    };

    CameraMixer(CameraBrain* brain, std::vector<View> views)
        : brain_(brain), views_(std::move(views)) {
        // show() relies on this order: it can stop at the first view that starts later, and of two
        // that overlap, the later start becomes `to`. The sort is stable, so views with equal
        // starts stay as written.
        std::ranges::stable_sort(views_, {}, [](const View& view) { return view.span.start; });
    }

    void show(double time) override {
        const View *from = nullptr, *to = nullptr, *ended_last = nullptr;
        for (const View& view : views_) {
            if (view.span.start > time) break;
            if (view.span.covers(time)) {
                // With three at once, the two that start last are blended and the earliest drops
                // out.
                from = std::exchange(to, &view);
            } else if (!ended_last || view.span.end >= ended_last->span.end) {
                ended_last = &view;
            }
        }
        if (!to) to = ended_last;
        if (!to) return release();
        // The blend runs from the later shot's start to whichever end comes first. With shots from
        // 0 to 10 and from 8 to 14, time 9 is halfway and gives 0.5, while 8.5 gives about 0.16.
        const double share =
            from ? glm::smoothstep(to->span.start, std::min(from->span.end, to->span.end), time)
                 : 1;
        if (brain_)
            brain_->follow(from ? from->camera.get() : nullptr, to->camera.get(), float(share));
    }

    void release() override {
        if (brain_) brain_->follow(nullptr, nullptr, 1);
    }

private:
    Ref<CameraBrain> brain_;
    std::vector<View> views_;
};

}  // namespace

void CameraBrain::follow(VirtualCamera* from, VirtualCamera* to, float share) {
    from_ = from;
    to_ = to;
    share_ = share;
    if (enabled()) late_update();
}

void CameraBrain::late_update() {
    if (!to_) return;
    // Without a `from_`, both sides of each mix are `to_`, so the share makes no difference.
    const VirtualCamera& from = from_ ? *from_ : *to_;
    const Transform &here = from.transform(), &there = to_->transform();
    const Quaternion rotation = glm::slerp(here.rotation(), there.rotation(), share_);
    transform().set_position(glm::mix(here.position(), there.position(), share_));
    transform().set_rotation(rotation);
    if (auto* const camera = object().component<Camera>()) {
        camera->set_field_of_view(glm::mix(from.field_of_view, to_->field_of_view, share_));
    }
}

const ClassInfo* CameraTrack::clip_class() const { return &class_of<CameraShot>(); }

std::unique_ptr<TrackMixer> CameraTrack::create(const PlayableDirector& director) const {
    std::vector<CameraMixer::View> views;
    for (const TimelineClip& clip : clips) {
        const auto* const shot = as<CameraShot>(clip.asset.get());
        auto* const camera =
            shot ? director.resolve<VirtualCamera>(shot->virtual_camera.name) : nullptr;
        if (camera) views.push_back({clip.span, camera});
    }
    return std::make_unique<CameraMixer>(director.object().component_in_children<CameraBrain>(true),
                                         std::move(views));
}

void VirtualCamera::describe(Describe<VirtualCamera>& c) {
    c.base<Component>().stored<&VirtualCamera::field_of_view>("fieldOfView");
}

void CameraBrain::describe(Describe<CameraBrain>& c) { c.base<Component>(); }

void CameraShot::describe(Describe<CameraShot>& c) {
    c.base<ClipAsset>().stored<&CameraShot::virtual_camera>("virtualCamera");
}

void CameraTrack::describe(Describe<CameraTrack>& c) { c.base<TrackAsset>(); }

}  // namespace engine
