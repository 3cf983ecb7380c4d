// Characters of 60 bones, from their clock to the matrices that bend their meshes.
#include <cmath>

#include "bench/ratio.h"
#include "engine/animation/animator.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/anim/gpu_skinning_player_component.h"

namespace engine {
namespace {

// A bone's parent has a lower number than the bone itself, so a single pass in order of number can
// build paths, transforms and world matrices. Bones 1, 10, 20, 30, 40 and 50 hang from bone 0, the
// others from the bone before them.
constexpr int kBones = 60;
constexpr float kKeysInSecond = 30, kFrameTime = 1.0f / 60;

// A trunk with six limbs.
int parent_of(int bone) { return bone == 0 ? -1 : bone % 10 == 0 ? 0 : bone - 1; }

// Every bone moves and turns at every key.
struct Motion {
    // The end of the motion has a key of its own: one second gives 31 keys, from 0 to 1.0, and so
    // 31 * 60 = 1860 entries in each array.
    explicit Motion(int seconds)
        : count(seconds * int(kKeysInSecond) + 1), seconds(float(seconds)) {
        for (int i = 0; i < count * kBones; ++i) {
            const float angle = std::sin(float(i / kBones) * 0.2f + float(i % kBones));
            positions.emplace_back(0, 0.1f + angle / 100, 0);
            rotations.push_back(from_euler({30 * angle, 10 * angle, 0}));
        }
    }

    int count;
    float seconds;
    // Bone 5 at key 2 is at 2 * 60 + 5 = 125, and its next key is 60 entries further on.
    std::vector<Vector3> positions;  // key by key
    std::vector<Quaternion> rotations;
};

// A fraction of the clip in [0, 1). Characters 0, 1, 2 and 3 get 0, 0.618, 0.236 and 0.854, so
// that neighbours are at different keys.
float start_of(std::size_t character) { return std::fmod(float(character) * 0.618f, 1.0f); }

// In seconds, which makes 60,000 steps of kFrameTime: a fading crowd is measured in the midst of
// its fade, while both clips still count.
constexpr float kFadeTime = 1000;

// The engine's side of the comparison: real scene objects, with an Animator that moves the bones
// and a renderer that makes matrices of them. Characters share one controller, clip and mesh, but
// have bones of their own.
class Crowd {
public:
    // The keys are copied into a clip and not kept, so a temporary Motion will do. "walk" and
    // "run" play the same clip, which makes a fade cost two samplings without a second set of
    // keys.
    Crowd(const Motion& keys, std::size_t characters, bool fading = false) {
        AnimationClip* const clip = clip_of(keys);
        auto* const controller = make<AnimatorController>(
            std::vector<AnimatorController::Layer>{{{{"walk", clip, true}, {"run", clip, true}}}});
        MeshData data;
        data.positions.resize(3);
        data.bone_weights.assign(3, {{}, {1, 0, 0, 0}});
        // One for each bone that a skin gets below. They are identities, yet PlainCrowd multiplies
        // by its own as well, to have the same work.
        data.bind_poses.assign(kBones, Matrix4x4(1));
        auto* const mesh = make<Mesh>();
        mesh->assign(std::move(data));

        while (skins_.size() < characters) {
            SceneObject* const character = SceneObject::create();
            std::vector<Ref<Transform>> bones;
            for (int bone = 0; bone < kBones; ++bone) {
                // The name is the bone's number, since the clip finds its targets by paths of such
                // names.
                bones.emplace_back(&SceneObject::create(std::to_string(bone))->transform());
                bones.back()->set_parent(bone ? bones[parent_of(bone)].get()
                                              : &character->transform());
            }
            auto* const animator = character->add_component<Animator>();
            animator->set_controller(controller);
            animator->play("walk", 0, start_of(skins_.size()));
            if (fading) animator->cross_fade("run", kFadeTime);
            animator->set_enabled(false);  // two crowds take turns
            animators_.push_back(animator);
            skins_.push_back(character->add_component<SkinnedMeshRenderer>());
            skins_.back()->set_mesh(mesh);
            skins_.back()->set_bones(std::move(bones));
        }
    }

    // Animators go first, since the skins read the transforms that they have just moved. It can be
    // const because what changes lies in the scene objects.
    void operator()() const {
        for (Animator* animator : animators_) animator->step(kFrameTime);
        for (const SkinnedMeshRenderer* skin : skins_) skin->pose();
    }

    const std::vector<SkinnedMeshRenderer*>& skins() const { return skins_; }

private:
    static AnimationClip* clip_of(const Motion& keys) {
        ClipData clip;
        std::vector<std::string> paths;
        for (int bone = 0; bone < kBones; ++bone) {
            // The path starts below the character, whose child is bone 0: bone 11 becomes
            // "0/10/11". The parent's path is already in the list.
            paths.push_back((bone ? paths[parent_of(bone)] + "/" : "") + std::to_string(bone));
            ClipData::Track moves{paths.back(),
                                  ClipTarget::Property::kPosition,
                                  ClipData::Interpolation::kLinear,
                                  {},
                                  {}};
            // Copied while it is still empty, so that the track of rotations takes over the path
            // and the interpolation but no values. Its times follow once they are complete.
            ClipData::Track turns = moves;
            turns.property = ClipTarget::Property::kRotation;
            for (int key = 0; key < keys.count; ++key) {
                const Vector3 p = keys.positions[key * kBones + bone];
                const Quaternion q = keys.rotations[key * kBones + bone];
                moves.times.push_back(float(key) / kKeysInSecond);
                // Values lie flat, three numbers to a key here and four for a rotation, in step
                // with the times.
                moves.values.insert(moves.values.end(), {p.x, p.y, p.z});
                turns.values.insert(turns.values.end(), {q.x, q.y, q.z, q.w});
            }
            turns.times = moves.times;
            clip.tracks.insert(clip.tracks.end(), {moves, turns});
        }
        return make<AnimationClip>(clip);
    }

    std::vector<Animator*> animators_;
    std::vector<SkinnedMeshRenderer*> skins_;
};

// The least work that gives the same kind of result: sample, mix, multiply down the bones, with
// everything in arrays and no objects. It is what Crowd is measured against.
class PlainCrowd {
public:
    // It keeps a reference to the keys, which have to outlive it. Start times are fractions of the
    // clip, as Crowd's are, and become seconds here.
    PlainCrowd(const Motion& keys, std::size_t characters, bool fading = false)
        : keys_(keys),
          fading_(fading),
          bind_poses_(kBones, Matrix4x4(1)),
          results_(characters * kBones) {
        while (times_.size() < characters) times_.push_back(start_of(times_.size()) * keys.seconds);
    }

    void operator()() {
        // Advanced once for the whole crowd. It is both the progress of the fade and the time in
        // the coming clip, which therefore starts at 0 for everyone.
        faded_ += kFrameTime;
        Matrix4x4* result = results_.data();
        for (float& time : times_) {
            // Wraps to the start of the clip, which keeps the time below its length.
            time = std::fmod(time + kFrameTime, keys_.seconds);
            const Moment now(keys_, time), coming(keys_, std::fmod(faded_, keys_.seconds));
            Matrix4x4 world[kBones];
            for (int bone = 0; bone < kBones; ++bone) {
                Vector3 position = now.position(bone);
                Quaternion rotation = now.rotation(bone);
                if (fading_) {
                    // After 6000 steps, or 100 seconds, a tenth of the pose is the coming clip's.
                    const float share = faded_ / kFadeTime;
                    position = glm::mix(position, coming.position(bone), share);
                    rotation = mixed(rotation, coming.rotation(bone), share);
                }
                const Matrix4x4 local = pose_matrix(position, rotation, Vector3(1));
                // The parent's matrix was written earlier in this same loop, thanks to the order
                // of the bones.
                world[bone] = bone ? world[parent_of(bone)] * local : local;
                *result++ = world[bone] * bind_poses_[bone];
            }
        }
    }

private:
    // Blends the four components and scales them back to unit length, which spares the
    // trigonometry of a blend along the arc.
    static Quaternion mixed(Quaternion from, Quaternion to, float share) {
        return glm::normalize(from * (1 - share) + to * share);
    }

    // A place between two neighbouring keys, worked out once and then used for all bones of a
    // character.
    struct Moment {
        // At 0.55 s, 16.5 keys have gone by: key is 16 * 60 = 960 and share is 0.5. The limit of
        // count - 2 leaves a following key to read even at the very end, where share becomes 1.
        // Since share is computed from key, key has to be declared before it.
        Moment(const Motion& keys, float time)
            : keys(keys),
              key(std::min(int(time * kKeysInSecond), keys.count - 2) * kBones),
              share(time * kKeysInSecond - float(key / kBones)) {}
        Vector3 position(int bone) const {
            return glm::mix(keys.positions[key + bone], keys.positions[key + kBones + bone], share);
        }
        Quaternion rotation(int bone) const {
            return mixed(keys.rotations[key + bone], keys.rotations[key + kBones + bone], share);
        }
        const Motion& keys;
        int key;
        float share;
    };

    const Motion& keys_;
    bool fading_;
    float faded_ = 0;
    std::vector<float> times_;
    std::vector<Matrix4x4> bind_poses_, results_;
};

const bench::Group characters([] {
    const Motion keys(1), long_keys(10);
    for (const auto& [count, limit] : {std::pair{100, 2.0}, {1000, 3.0}}) {
        const Crowd crowd(keys, count);
        PlainCrowd plain(keys, count);
        bench::ratio(std::to_string(count) + " animated characters, against a loop over arrays",
                     limit, std::cref(crowd), std::ref(plain));
    }
    const Crowd fading(keys, 100, true);
    PlainCrowd plain(keys, 100, true);
    bench::ratio("100 characters between two clips, against a loop over arrays", 1.5,
                 std::cref(fading), std::ref(plain));
    // 301 keys a track against 31, with the same bones and characters: what differs is the cost of
    // finding the keys around a moment.
    const Crowd slow(long_keys, 100), quick(keys, 100);
    bench::ratio("clips ten times as long, against short ones", 1.2, std::cref(slow),
                 std::cref(quick));
});

// One second of frames, of which the processor never reads any.
client::GPUSkinningAnimation* baked_record() {
    auto* const record = make<client::GPUSkinningAnimation>();
    record->bones.resize(kBones);
    record->textureWidth = record->pixels_per_frame();
    // A row of the texture for each of the 30 frames, as the width is that of one frame.
    record->textureHeight = int(kKeysInSecond);
    client::GPUSkinningClip& walk = record->clips.emplace_back();
    walk.length = 1;
    walk.fps = int(kKeysInSecond);
    walk.wrapMode = client::GPUSkinningWrapMode::Loop;
    walk.frames.resize(std::size_t(walk.fps));
    return record;
}

// Each crowd is stepped, and then culled, sorted and recorded by a camera of its own.
const bench::Group baked_characters([] {
    constexpr std::size_t kCount = 500;
    auto* const material = make<Material>(make<Shader>(ShaderDescription::parse(
        "shader Baked1\nper_instance _GPUSkinning_FrameIndex_PixelSegmentation\n"
        "pass\nvertex\nend\nfragment\nend\n")));
    // Each camera sees a single layer, so that the two crowds can stand in the same places and
    // still be rendered apart.
    const auto camera_for = [](int layer) {
        auto* const camera = SceneObject::create()->add_component<Camera>();
        camera->transform().set_position({0, 0, -100});
        camera->set_layers(1u << layer);
        return camera;
    };
    const Crowd animated(Motion(1), kCount);
    Mesh* const mesh = animated.skins()[0]->mesh();
    // Crowd's mesh has vertices but no triangles, which rendering needs. Its characters share the
    // mesh, so once is enough.
    mesh->set_triangles(0, std::array{0, 1, 2});

    auto* const record = baked_record();
    auto* const matrices = make<TextAsset>(
        std::vector<std::uint8_t>(std::size_t(record->textureWidth * record->textureHeight * 8)));
    std::vector<client::GPUSkinningPlayer*> players;
    for (SkinnedMeshRenderer* skin : animated.skins()) {
        // Rows of 25: number 26 stands at (1, 0, 1). Both versions of a character get the same
        // place, so the cameras have the same to cull and sort.
        const Vector3 place(players.size() % 25, 0, players.size() / 25);
        skin->transform().set_position(place);
        skin->set_shared_material(material);
        auto* const baked =
            SceneObject::create()->add_component<client::GPUSkinningPlayerComponent>();
        baked->transform().set_position(place);
        baked->object().set_layer(1);
        baked->Init(record, mesh, material, matrices);
        baked->Player()->set_NormalizedTime(start_of(players.size()));
        players.push_back(baked->Player());
    }
    Camera *const of_animated = camera_for(0), *const of_baked = camera_for(1);
    bench::ratio(
        "a frame of 500 baked models, against 500 with animators", 0.2,
        [&] {
            // The players are stepped directly, as the animators are in Crowd, and no bone is
            // posed on this side.
            for (client::GPUSkinningPlayer* player : players) player->Update(kFrameTime);
            of_baked->render();
        },
        [&] { animated(), of_animated->render(); });
});

}  // namespace
}  // namespace engine
