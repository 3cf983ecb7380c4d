/*
 * Checks what an instance takes from the object it is given, and what it hands on when that object
 * is replaced. The first test casts a root with 299 direct children, then adds and removes
 * another, to tell what is settled by the cast from what is looked up afresh. The second puts one
 * object in another's place and compares parent, position and rotation.
 */
#include "model/instance.h"

#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using engine::SceneObject;
using engine::Vector3;
using InstanceTest = ClientTest;

SceneObject* child_of(SceneObject* parent, const std::string& name) {
    SceneObject* const child = SceneObject::create(name);
    child->transform().set_parent(&parent->transform());
    return child;
}

TEST_F(InstanceTest, WhatComesAndGoesBelowIsNoPartOfIt) {
    SceneObject* const root = SceneObject::create("0");
    for (int bone = 1; bone < 300; ++bone) child_of(root, std::to_string(bone));
    Instance instance;
    instance.Cast(root, false);
    EXPECT_FALSE(instance.Renderer());

    SceneObject* const rider = child_of(root, "rider");
    // The rider comes after Cast, so its renderer doesn't become the instance's, though a search
    // by name finds the rider while it hangs there.
    rider->add_component<engine::SkinnedMeshRenderer>();
    EXPECT_FALSE(instance.Renderer());
    EXPECT_TRUE(instance.GetBoneByName("rider"));
    rider->transform().set_parent(nullptr);
    EXPECT_FALSE(instance.GetBoneByName("rider"));

    EXPECT_TRUE(instance.GetBoneByName("256"));
    EXPECT_FALSE(instance.GetBoneByName("255"));
}

TEST_F(InstanceTest, AReplacementKeepsARotationOfItsOwn) {
    for (const float own : {0.0f, 30.0f}) {
        SceneObject* const parent = SceneObject::create();
        SceneObject *old = child_of(parent, "old"), *next = SceneObject::create();
        Instance instance;
        EXPECT_FALSE(instance.ReplaceInstanceObject(old));
        instance.set_LocalPos({1, 2, 3});
        instance.set_LocalRotate(engine::from_euler({0, 80, 0}));
        // Zero counts as no rotation: with 0 the new object takes over the old one's 80 degrees,
        // with 30 it keeps its 30.
        next->transform().set_local_euler_angles({0, own, 0});

        EXPECT_EQ(instance.ReplaceInstanceObject(next), old);
        EXPECT_EQ(next->transform().parent(), &parent->transform());
        EXPECT_EQ(instance.Pos(), Vector3(1, 2, 3));
        EXPECT_NEAR(next->transform().local_euler_angles().y, own ? own : 80, 0.01f);
    }
}

}  // namespace
}  // namespace client
