// Finding who is near, and which grass is seen.
#include <cmath>
#include <random>

#include "bench/ratio.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/cameras/frustum.h"
#include "engine/scene/scene_object.h"
#include "scene/aoi.h"
#include "scene/grass/grass_gpu_manager.h"

namespace client {
namespace {

using namespace engine;

// The plain loop's sum goes here. A volatile write has to happen, so the compiler can't drop the
// loop as unused.
volatile long sink;

std::vector<Vector2> scattered(std::size_t count, float reach) {
    // The seed is fixed, so each run gets the same places, and with the same reach a smaller count
    // gets the first ones of a larger count.
    std::mt19937 dice(1);
    std::uniform_real_distribution<float> any(-reach, reach);
    std::vector<Vector2> places(count);
    for (Vector2& place : places) place = {any(dice), any(dice)};
    return places;
}

// Eight watchers pace up and down, each step far enough to count.
class Crowd {
public:
    explicit Crowd(std::size_t count) : markers_(scattered(count, 1000)) {
        // Dropping the singleton first gives each crowd an Aoi of its own. The earlier one lives
        // on through its crowd's shared pointer, so two crowds of different sizes can be stepped
        // in turns.
        Aoi::DestroyInstance();
        aoi_ = Shared::shared();
        aoi_->SetEnable(true);
        int id = 0;
        for (const Vector2 at : markers_) aoi_->AddEntity(false, AoiType::NPC, ++id, at);
        for (const Vector2 at : watchers_) {
            ids_.push_back(aoi_->AddEntity(true, AoiType::MainRole, ++id, at));
        }
    }

    void step() {
        // First 11 one way, then 11 back: after two steps the watchers are where they began, so
        // they don't drift away from the markers however often this runs.
        stride_ = -stride_;
        for (std::size_t i = 0; i < ids_.size(); ++i) {
            aoi_->EntityUpdate(ids_[i], watchers_[i] += stride_);
        }
        aoi_->OnUpdate();
    }

    void plain_loop() {
        near_.clear();
        for (const Vector2 watcher : watchers_) {
            for (const Vector2& marker : markers_) {
                // This is the square of the distance: below 1000 means within about 31.6, below
                // 400 within 20, and the flag marks the inner ring. Clearing near_ keeps its
                // memory, so later calls rarely allocate.
                const float distance = glm::dot(watcher - marker, watcher - marker);
                if (distance < 1000) near_.emplace_back(&marker, distance < 400);
            }
        }
    }

private:
    // Makes the inherited shared() public, since a crowd has to hold the pointer itself.
    struct Shared : Singleton<Aoi> {
        using Singleton::shared;
    };

    std::shared_ptr<Aoi> aoi_;
    std::vector<Vector2> markers_, watchers_ = scattered(8, 800);
    std::vector<int> ids_;
    std::vector<std::pair<const Vector2*, bool>> near_;
    Vector2 stride_{11, 0};
};

const bench::Group interest([] {
    Crowd few(1000), many(10'000);
    bench::ratio(
        "an Aoi step with 8 watchers and 10,000 markers, against a plain loop", 2,
        [&] { many.step(); }, [&] { many.plain_loop(); });
    // Ten times the markers may take twelve times as long: growth in proportion, and little more.
    bench::ratio(
        "an Aoi step with 10,000 markers, against one with 1,000", 12, [&] { many.step(); },
        [&] { few.step(); });
});

const bench::Group grass([] {
    auto* const data = make<GrassData>();
    std::vector<Vector4> spheres;
    for (const Vector2 at : scattered(5000, 150)) {
        GrassGroup& group = data->mGrassGroupList.emplace_back();
        group.position = {at.x, 0, at.y};
        group.boundRadius = 2;
        spheres.emplace_back(group.position, group.boundRadius);
    }
    auto* const camera = SceneObject::create()->add_component<Camera>();
    auto* const manager = SceneObject::create()->add_component<GrassGPUManager>();
    manager->MainCamera = camera;
    manager->InitData(&SceneObject::create()->transform(), data);

    const auto plain_loop = [&] {
        const Frustum frustum(camera->projection() * camera->view());
        std::array<Vector4, 6> planes;
        for (std::size_t i = 0; i < planes.size(); ++i) {
            // Divided by the length of its normal, a plane gives true distances that can be
            // compared with a radius: (0, 0, 2, 6) becomes (0, 0, 1, 3).
            planes[i] = frustum.planes()[i] / glm::length(Vector3(frustum.planes()[i]));
        }
        const Vector3 eye = camera->transform().position();
        long sum = 0;
        for (const Vector4& sphere : spheres) {
            // With a radius of 2, a centre 1 outside a plane still counts as seen, as -1 is not
            // below -2; one 3 outside does not.
            sum += std::ranges::none_of(planes, [&](const Vector4& plane) {
                return glm::dot(Vector3(plane), Vector3(sphere)) + plane.w < -sphere.w;
            });
            const float distance = glm::distance(Vector3(sphere), eye) - sphere.w;
            // Adds 0, 1 or 2 by how far off the sphere's near side is: 20 gives 1, and 40 gives 2.
            sum += (distance > 15) + (distance > 30);
        }
        sink = sum;
    };
    bench::ratio(
        "culling 5,000 groups of grass, against a plain loop", 1.5,
        [&] {
            // No frame is run here, so the camera's event is raised by hand before the update, and
            // both are timed.
            Camera::on_before_cull()(*camera);
            manager->update();
        },
        plain_loop);
});

}  // namespace
}  // namespace client
