/*
 * Checks bones that swing behind their figure and a head that turns to a target. Spring bones are
 * built from hanging chains and a script that describes them, then the figure moves, frames pass
 * and the tips are compared with worked-out places. The head look tests set segments by script,
 * call Init and let the turn settle. Both kinds of controller bend the same bones that animation
 * poses, so many tests also remove them and expect the rest pose back.
 */
#include "model/springbone/head_look_controller.h"
#include "model/springbone/spring_bone_set_up.h"
#include "script/lua_script_mgr.h"
#include "tests/animation/animation_fixture.h"
#include "tests/support/allocations.h"

using namespace client;
using namespace engine;
using namespace testing;

namespace {

MATCHER_P(IsAt, place, "") {
    *result_listener << arg.x << ", " << arg.y << ", " << arg.z;
    // The tolerance of a millimetre at this scale covers rounding in the simulation, so IsAt suits
    // settled or single-step results.
    return glm::distance(arg, place) < 1e-3f;
}

class SpringBones : public AnimationTest {
protected:
    // Hangs from the figure in links of length 1. Gives the last.
    Transform& hang(const std::string& name, int bones, Vector3 from = Vector3(0)) {
        // The count includes the root: hang("tail", 3) makes tail, tail1 and tail2, and the last
        // one hangs at y -2. With a count of 1 the root itself is returned.
        Transform* bone = &child(figure->transform(), name);
        bone->set_local_position(from);
        for (int i = 1; i < bones; ++i) {
            bone = &child(*bone, name + std::to_string(i));
            bone->set_local_position({0, -1, 0});
        }
        return *bone;
    }

    // As a script describes them: `chain(root)` adds one to `info`.
    SpringBoneController* describe(const std::string& script,
                                   SpBoneQuality quality = SpBoneQuality::High) {
        auto info = std::make_shared<SpringBoneControllerInfo>();
        // The script fills the object through this global, so it has to be set before the script
        // runs and the controller is built only after it.
        scripts().GetLuaTable("_G").set("info", info);
        lua("function chain(root) local made = SpringBoneInfo.New() "
            "made.mRootBoneTransformNames = root info:AddSpringBoneInfo(made) return made end " +
            script);
        return add_spring_bones(figure->transform(), *info, quality);
    }

    // A frame of this length is enough for one step of the simulation, while one of 0.001 s is
    // not.
    void step(int count = 1) { frames(count, 0.0167); }
};

TEST_F(SpringBones, LagBehindAndComeToRest) {
    Transform& tip = hang("tail", 3);
    // The first chain names a bone that isn't there. It is left out without harm to the other, so
    // one remains.
    SpringBoneController* controller =
        describe("chain('nothing') local c = chain('tail') c.mDamp, c.mElasticity = 0.2, 0.1");
    EXPECT_THAT(controller->GetSpBones(), SizeIs(1));
    figure->transform().set_position({0.5f, 0, 0});
    step();
    EXPECT_LT(tip.position().x, 0.2f);
    // A link keeps its length because the parent is turned and the bone isn't shifted.
    EXPECT_THAT(tip.local_position(), IsAt(Vector3(0, -1, 0))) << "its parent points at it";
    step(200);
    EXPECT_THAT(tip.position(), IsAt(Vector3(0.5f, -2, 0)));

    figure->transform().set_position({0, 0, 0});
    step();
    // Removal comes in the middle of a swing and has to put the bones back at once, with no frame
    // in between.
    remove_spring_bones(controller);
    EXPECT_THAT(tip.position(), IsAt(Vector3(0, -2, 0)));
}

TEST_F(SpringBones, GoByTheirValues) {
    // A tip that is drawn to (x, -1) from its root is brought back to the length of its link, 1,
    // so only the direction of that point is left.
    const auto leaning = [](float x) { return Vector3(glm::normalize(Vector2(x, -1)), 0); };
    // With no values the tip stays behind when the root moves by 1, which is -1 from the root. An
    // elasticity of 0.25 takes back a quarter of that, leaving -0.75, and the curve gives the same
    // since it falls to 0.25 at the end of the chain. The ball is at x -0.1 and its radius and
    // that of the bone add up to 0.5, so the tip is pushed out to 0.4.
    const struct {
        const char* values;
        float moved, seconds;
        Vector3 end;  // from the root
    } cases[]{
        {"", 1, 0.0167f, leaning(-1)},
        {"c.mInert = 1", 1, 0.0167f, leaning(0)},
        {"c.mStiffness = 1", 1, 0.0167f, leaning(0)},
        {"c.mElasticity = 0.25", 1, 0.0167f, leaning(-0.75f)},
        {"c.mElasticity, c.mElasticityCurve = 1, Engine.Curve.Linear(0, 1, 1, 0.25)", 1, 0.0167f,
         leaning(-0.75f)},
        {"", 1, 0.001f, leaning(0)},  // too short for a step: it is carried along
        {"c.mForce = Vector3(0.5, 0, 0)", 0, 0.0167f, leaning(0.5f)},
        {"c.mGravity = Vector3(0.5, 0, 0)", 0, 0.0167f, leaning(0)},
        {"c:CreateCollisionInfo(0, 'ball', 0.4, Vector3.zero, Vector3.zero, 1, 1, 0, 0) "
         "c.mRadius = 0.1",
         0, 0.0167f, leaning(0.4f)},
    };
    Transform& tip = hang("tail", 2);
    hang("ball", 1, {-0.1f, -1, 0});
    for (const auto& each : cases) {
        figure->transform().set_position({0, 0, 0});
        SpringBoneController* controller =
            describe(std::string("c = chain('tail') ") + each.values);
        // The figure moves only after the controller was made at the origin, so the whole distance
        // counts as movement.
        figure->transform().set_position({each.moved, 0, 0});
        frame(each.seconds);
        EXPECT_THAT(tip.position() - figure->transform().position(), IsAt(each.end)) << each.values;
        remove_spring_bones(controller);
    }
}

TEST_F(SpringBones, EndInNodesOfTheirOwnAndOutliveTheirBones) {
    Transform& tip = hang("tail", 4);
    SpringBoneController* controller =
        describe("c = chain('tail/tail1') c.mEndLength = 0.5 c:SetExclusion('tail3')");
    // The chain begins at tail1, leaves out tail3 and gets an extra node 0.5 beyond tail2. That
    // makes three nodes, the last at y -2.5. The reference follows later changes to the list.
    const auto& nodes = controller->GetSpBones()[0]->particles();
    ASSERT_THAT(nodes, SizeIs(3));
    EXPECT_THAT(nodes[2].m_Position, IsAt(Vector3(0, -2.5f, 0)));
    // This takes tail2 and the excluded bone below it. The next step has to drop the lost node and
    // not reach for a bone that is gone.
    destroy_now(&tip.parent()->object());
    step();
    EXPECT_THAT(nodes, SizeIs(2));
}

// Such as an effect, which then goes back to its pool.
TEST_F(SpringBones, LeaveAloneWhatHasMovedElsewhere) {
    Transform& tip = hang("tail", 2);
    Transform& ring = child(tip, "ring");
    Transform& stone = child(ring, "stone");
    describe("chain('tail').mForce = Vector3(0.1, 0, 0)");
    step();
    EXPECT_GT(ring.position().x, 0);
    // The ring leaves the chain along with the stone below it. From now on their places belong to
    // whoever moved them, though the chain still swings.
    ring.set_parent(nullptr);
    for (Transform* moved : {&ring, &stone}) moved->set_local_position({3, 3, 3});
    step(3);
    for (const Transform* moved : {&ring, &stone}) {
        EXPECT_THAT(moved->local_position(), IsAt(Vector3(3)));
    }
    EXPECT_GT(tip.position().x, 0.1f);
}

TEST_F(SpringBones, ShareABranchAndLeaveItAtRest) {
    Transform& tip = hang("tail", 3);
    for (const char* second : {"tail", "tail/tail1"}) {
        // The second controller starts while the first has already bent the bones. It must not
        // take that bend for the rest pose, and whichever goes last must still leave the tail
        // straight.
        for (const bool in_order : {true, false}) {
            SpringBoneController* a = describe("chain('tail').mForce = Vector3(0.1, 0, 0)");
            step(5);
            SpringBoneController* b = describe("chain('" + std::string(second) + "')");
            step(5);
            remove_spring_bones(in_order ? a : b);
            step(5);
            remove_spring_bones(in_order ? b : a);
            EXPECT_THAT(tip.position(), IsAt(Vector3(0, -2, 0))) << second << in_order;
        }
    }
}

TEST_F(SpringBones, TakeAsManyStepsAsTheQualityAllows) {
    Transform& tip = hang("tail", 2);
    // Full damping keeps no speed from one step to the next, so each step adds just the force of
    // 0.01 and the distance counts the steps. Three steps give 0.03.
    for (const auto& [quality, steps] : {std::pair{0, 1}, {1, 3}, {2, 3}, {5, 1}}) {
        SpringBoneController* controller = describe(
            "c = chain('tail') c.mDamp, c.mForce = 1, Vector3(0.01, 0, 0)", SpBoneQuality(quality));
        frame(0.1);
        // Time beyond the allowed steps has to be dropped. If it were kept, this short frame would
        // take more steps and the tip would be further on.
        frame(0.001);
        EXPECT_NEAR(tip.position().x, 0.01 * steps, 1e-4) << quality;
        remove_spring_bones(controller);
    }
}

TEST_F(SpringBones, JoinIntoStripsThatNoLegPassesThrough) {
    Transform& tip = hang("a", 3, {-0.5f, 0, 0});
    hang("b", 2, {0.5f, 0, 0});
    hang("leg", 1, {0, -0.6f, -0.1f});
    const std::string skirt =
        "for _, name in ipairs{'a', 'b'} do "
        "chain(name):CreateCollisionInfo(1, 'leg', 0.2, Vector3.zero, Vector3.zero, 1, 1, 0.2, 1) "
        "end ";
    // With the value 2 the leg slips between the two chains: it touches no single bone, and a1
    // stays at z 0.
    SpringBoneController* controller = describe(skirt + "info.mUseTriangleCollision = 2");
    step();
    EXPECT_EQ(tip.parent()->position().z, 0);
    remove_spring_bones(controller);

    controller = describe(skirt + "info.mUseTriangleCollision = 1");
    step();
    using Face = SpringBoneController::CollisionFace;
    // A corner is a pair of chain and node. The first two faces fill the square between the upper
    // links, and the third joins a2 to the last pair, because chain b is one node shorter.
    EXPECT_THAT(controller->faces(),
                ElementsAre(Face{{{0, 1}, {0, 0}, {1, 0}}}, Face{{{0, 1}, {1, 0}, {1, 1}}},
                            Face{{{0, 2}, {0, 1}, {1, 1}}}));
    // The push of 0.11 is shortened a little, as the link is brought back to length 1.
    EXPECT_NEAR(tip.parent()->position().z, -0.11f / std::hypot(1.0f, 0.11f), 1e-3);
    // A loop also joins the last chain to the first, which doubles the three faces.
    EXPECT_THAT(describe(skirt + "info.mUseTriangleCollision, info.mLoop = 1, 1")->faces(),
                SizeIs(6));
}

TEST_F(SpringBones, MeetCapsulesThatTaperOnlyForFaces) {
    // The negative scale must not turn the radius or the length negative.
    figure->transform().set_local_scale(Vector3(-2));
    auto* capsule = figure->add_component<SpBoneCapsuleCollision>();
    capsule->TailRadiusScale = 2;
    capsule->Height = 2;
    capsule->Reset();
    // For points the radius is 0.2 all along: with the 0.02 of the bone the side lies at 0.22, and
    // the cap below the end at -1 reaches -1.2. A point on the axis has no side to be pushed to
    // and stays where it is.
    EXPECT_THAT(capsule->ColliderByPoint({0.1f, 0.9f, 0}, 0.02f), IsAt(Vector3(0.22f, 0.9f, 0)));
    EXPECT_THAT(capsule->ColliderByPoint({0, -1.1f, 0}, 0), IsAt(Vector3(0, -1.2f, 0)));
    EXPECT_THAT(capsule->ColliderByPoint({0, 0.5f, 0}, 0), IsAt(Vector3(0, 0.5f, 0)));
    // The face lies flat at height y with its nearest corner 0.12 from the axis. The result is how
    // deep that corner is inside, or -1 without contact.
    const auto depth = [&](float y) {
        const auto contact = capsule->ColliderByFace({0.12f, y, 0}, {2, y, 1}, {2, y, -1});
        return contact ? contact->minDist : -1;
    };
    EXPECT_NEAR(depth(0), 0.13125 - 0.12, 1e-5);
    EXPECT_EQ(depth(0.9f), -1) << "the head is up";
    capsule->Height = 0;
    capsule->Reset();
    // Without height a ball of radius 0.2 is left, so the corner is 0.2 - 0.12 = 0.08 deep.
    EXPECT_NEAR(depth(0), 0.08, 1e-5);
}

class HeadLook : public SpringBones {
protected:
    HeadLook() {
        child(arm, "hand").set_local_position({-1, 0, 0});
        expose("look", look);
        lua("look:SetRootTransform(look.transform)");
    }

    // The degrees that the head has turned to the right, with a target so far to the right.
    float turn_for(float degrees) {
        // The target is so far away that the place of the head hardly changes the angle. Four
        // seconds of frames then let the turn settle.
        look->SetTargetPos(from_euler({0, degrees, 0}) * kForward * 1e5f);
        frames(40, 0.1);
        return glm::degrees(std::atan2(head.forward().x, head.forward().z));
    }

    Transform& head = child(child(hip, "neck"), "head");
    HeadLookController* look = figure->add_component<HeadLookController>();
};

TEST_F(HeadLook, BendsWithinItsLimitsAndNeverAddsUp) {
    // The first number after the names is an angle to ignore, then come the share to turn, how far
    // the turn may lag behind and its limit. For -100 the share gives 60, but at most 30 may be
    // missing, so it is 70. For 150 the same rule gives 120, cut to 80. With -0.5 the head turns
    // away by 20, and a bone that isn't found turns nothing.
    const struct {
        const char* segment;
        float target, turn;
    } cases[]{{"'hip', 'head', 0, 0.6, 30, 80", 40, 24},
              {"'hip', 'head', 0, 0.6, 30, 80", -100, -70},
              {"'hip/neck', 'head', 0, 0.6, 30, 80", 150, 80},
              {"'hip', 'head', 10, 0.6, 30, 80", 5, 0},
              {"'hip', 'head', 0, -0.5, 30, 80", 40, -20},
              {"'hip', 'crown', 0, 0.6, 30, 80", 40, 0}};
    for (const auto& each : cases) {
        // Earlier segments are cleared first, so each case is judged alone and a turn left over
        // from the last one would show.
        lua("look:ClearDatas() look:SetSegment(" + std::string(each.segment) + ", 5) look:Init()");
        EXPECT_NEAR(turn_for(each.target), each.turn, 0.05) << each.segment;
    }
    lua("look:SetSegment('head', 'head', 0, 1, 30, 80, 5)");
    EXPECT_NEAR(turn_for(40), 0, 0.05) << "it waits for Init";
    // The head is at x -1, so this target lies straight ahead and 45 degrees up.
    lua("look:Init() look:SetTargetPos(Vector3(-1, 5, 5))");
    frames(40, 0.1);
    EXPECT_THAT(head.forward(), IsAt(glm::normalize(Vector3(0, 1, 1))));
    destroy_now(look);
    EXPECT_THAT(head.forward(), IsAt(kForward));
}

TEST_F(HeadLook, SeveralBendOneBoneAndLeaveItStraight) {
    // Each of the two takes half of the 45 degrees and they add up. Taking either away first must
    // not leave its half in the bone.
    for (const int first : {0, 1}) {
        HeadLookController* both[2];
        for (HeadLookController*& each : both) {
            each = figure->add_component<HeadLookController>();
            each->SetTargetPos({1e5f, 0, 1e5f});
            expose("each", each);
            lua("each:SetRootTransform(look.transform) "
                "each:SetSegment('head', 'head', 0, 0.5, 90, 80, 5) each:Init()");
            frames(40, 0.1);
        }
        EXPECT_NEAR(glm::degrees(std::atan2(head.forward().x, head.forward().z)), 45, 0.05);
        destroy_now(both[first]);
        frames(2, 0.1);
        destroy_now(both[1 - first]);
        EXPECT_THAT(head.forward(), IsAt(kForward));
    }
}

TEST_F(HeadLook, LeavesChosenBonesPointingWhereTheyDid) {
    lua("look:SetSegment('hip', 'head', 0, 1, 0, 80, 5) look:SetNonAffectedBone('arm', 0.5) "
        "look:Init()");
    // Three bones from hip to head share the 60 degrees, 20 each. The arm hangs from the hip and
    // would follow with 20, but the 0.5 lets it keep half, so 10 remain.
    EXPECT_NEAR(turn_for(60), 60, 0.05);
    EXPECT_NEAR(hip.euler_angles().y, 20, 0.05);
    EXPECT_NEAR(arm.euler_angles().y, 10, 0.05);
}

TEST_F(HeadLook, AllocatesNothingInASteadyFrameWithFadesAndSpringBones) {
    if (!allocations_are_counted()) GTEST_SKIP();
    hang("a", 4), hang("b", 4, {1, 0, 0});
    describe(
        "info.mUseTriangleCollision = 1 chain('a') "
        "chain('b'):CreateCollisionInfo(0, 'hip', 1, Vector3.zero, Vector3.zero, 1, 1, 0, 0)");
    lua("look:SetSegment('hip', 'head', 0, 1, 0, 80, 5) look:SetNonAffectedBone('arm', 0) "
        "look:Init()");
    Animator* animator = add_animator();
    // Each fade takes half a second and only one step passes before the next, so every call also
    // breaks off a running fade.
    const auto act = [&] {
        for (const char* state : {"jump", "wave", "greet", "null", "walk"}) {
            animator->cross_fade(state, 0.5f);
            step();
        }
    };
    // Two rounds come first so that buffers can grow to their full size. Only the third is
    // counted.
    act();
    act();
    EXPECT_EQ(allocations_of(act), 0);
}

}  // namespace
