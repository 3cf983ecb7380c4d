// `SyncResLoader`: one asset by the name of its bundle, at once. For content that can't wait; all
// other comes in batches (see `www_loader_batch.h`).
//
//     SyncResLoader::LoadTextureFromBundle("ui/noise.kessab")
//
// Textures, cube maps and materials are common: the first call loads them, and all get the same.
// Whatever can't be loaded is null, and logged. Main thread.
#pragma once

#include <string>

#include "engine/graphics/textures/texture_2d.h"

namespace engine {
class AnimationClip;
class Animator;
class Bundle;
class CubeMap;
class Material;
class SceneObject;
}  // namespace engine

namespace client {

class SyncResLoader {
public:
    // For the caller to unload. Without a copy on this device, tells whether there is one to be
    // downloaded.
    static engine::Bundle* LoadBundle(const std::string& resName, bool& resNeedDownLoad);

    // The original, to make copies of.
    static engine::SceneObject* LoadSceneObjectFromBundle(const std::string& resName);
    // The clip `resName` of the bundle `resFile`.
    static engine::AnimationClip* LoadAnimationClipFromBundle(const std::string& resName,
                                                              const std::string& resFile);
    static engine::AnimationClip* LoadAnimationClipFromBundleInternal(const std::string& resName,
                                                                      const std::string& resFile,
                                                                      bool& resNeedDownLoad);
    // Gives the animator the bundle's first controller, if it has one.
    static void LoadAnimatorFromBundle(engine::Animator* animator, const std::string& resFile);
    // The common one, or a copy of it.
    static engine::Material* LoadMaterialFromBundle(const std::string& resFile, bool getCopy);
    static engine::Texture* LoadTextureFromBundle(const std::string& resName);
    static engine::CubeMap* LoadCubemapFromBundle(const std::string& resName);
    // From a bundle that holds nothing but the pixels.
    static engine::Texture* LoadTextureFromBytes(const std::string& resName, int width, int height,
                                                 engine::TextureFormat format);

    // From a picture file: the newest copy below "misc", or a new texture each time from one of the
    // installed package.
    static engine::Texture* LoadTexture(const std::string& resName);
    static engine::Texture* LoadTextureFromPng(const std::string& resName);

    static void describe(engine::Describe<SyncResLoader>& c);
};

}  // namespace client
