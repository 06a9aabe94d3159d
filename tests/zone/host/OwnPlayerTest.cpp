#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

#include "framework/geometry/VectorHelper.h"
#include "tests/zone/host/Watcher.h"

namespace Varnis::Game3D::Host {

using enum Orbel::Data::Misc::UnitActionStatus;

// A player whose host is 200 ms away.
class OwnPlayer : public testing::Test {
protected:
    // Who cheers dashes ahead, which no skill of the data does.
    static const Ref<EditorTemplates>& Root() {
        static const auto& root = *new Ref<EditorTemplates>([] {
            auto read = LoadZones();
            const auto dash = MakeRef<Template::UnitActionData_KeyFrame>();
            dash->Move = MakeRef<Misc::StartMove>();
            dash->Move->SpeedSEC = 12;
            (*read->Templates().GetSkill(4)->ActionQueue)[0]->KeyFrames->Add(dash);
            return read;
        }());
        return root;
    }

    OwnPlayer() {
        meadow.OnTold = [this] { ann.Remember(); };
        ann.Enter(meadow);
        while (ann.Sees->Actor() == nullptr) Play(1);
        Play(20);
    }
    ~OwnPlayer() override { EXPECT_EQ(ann.Fault, ""); }

    void Play(int steps) {
        for (; steps > 0; --steps) {
            ann.Frame(50);
            meadow.Update(50);
        }
    }
    // Returns how far each step has led.
    std::vector<float> Push(float angle, int steps) {
        std::vector<float> lengths;
        for (; steps > 0; --steps) {
            const Geometry::Vector2 before = ann.Me().Position();
            ann.Me().SendUnitAxisAngle(angle, 1, angle);
            Play(1);
            lengths.push_back(Geometry::Vector2::Distance(before, ann.Me().Position()));
        }
        return lengths;
    }
    void Stand() {
        ann.Me().SendUnitAxisAngle(ann.Me().Direction(), 0, ann.Me().Direction());
        Play(20);
    }
    std::ptrdiff_t PutBack() const { return std::ranges::count(ann.Heard, "UnitForceSyncPosEvent"); }
    Geometry::Vector3 OnHost() const { return meadow.PlayerUnit("ann")->Place(); }

    Zone meadow{*Root(), 1, "meadow", {.EditorDir = "build/art"}};
    Watcher ann{Root(), "ann", 1, 4};
};

TEST_F(OwnPlayer, IsNeverAheadOfWhatTheHostAllows) {
    const auto heard = PutBack();
    const float step = ann.Me().MoveSpeedSEC() * 0.05f;
    ASSERT_GT(step, 0.1f);
    for (const float angle : {0.0f, 1.6f, 3.1f, -1.5f, 0.7f}) {
        const auto lengths = Push(angle, 15);
        EXPECT_NEAR(*std::ranges::max_element(lengths), step, 1e-3f);
        EXPECT_GT(lengths.front(), 0) << "in the frame of the input";
        EXPECT_EQ(ann.Me().Direction(), angle);
    }
    ann.Me().SendJump(0, 6);
    Push(0, 1);
    EXPECT_TRUE(ann.Me().IsInAir());
    Push(0, 30);
    EXPECT_FALSE(ann.Me().IsInAir());
    Stand();
    EXPECT_EQ(OnHost(), ann.Me().Position());

    // Whirls about under the stick, and walks on before he has recovered.
    ann.Me().SendUnitLaunchSkill(2);
    EXPECT_EQ(ann.Me().CurrentState(), Skill);
    Play(10);
    EXPECT_GT(Push(1, 28).front(), 0);
    Play(2);
    ASSERT_NE(ann.Me().CurrentSkillAction(), nullptr);
    EXPECT_EQ(ann.Me().CurrentSkillAction()->CurrentActionIndex(), 2);
    const auto lengths = Push(2, 30);
    EXPECT_GT(*std::ranges::min_element(lengths), step / 2) << "without a pause";
    EXPECT_EQ(meadow.PlayerUnit("ann")->State, Move);
    Stand();
    EXPECT_EQ(OnHost(), ann.Me().Position());
    EXPECT_EQ(ann.Me().CurrentState(), Idle);
    EXPECT_EQ(PutBack(), heard) << "nothing was corrected";
}

TEST_F(OwnPlayer, DashesFasterThanHeWalks) {
    const auto heard = PutBack();
    const auto before = ann.Me().Position();
    ann.Me().SendUnitLaunchSkill(4);
    Play(40);
    EXPECT_NEAR(Geometry::Vector3::Distance(before, ann.Me().Position()), 6, 0.7f);
    EXPECT_EQ(ann.Me().Position(), OnHost());
    EXPECT_EQ(PutBack(), heard);
}

TEST_F(OwnPlayer, IsPutBackWhenHeIsTooFast) {
    const auto heard = PutBack();
    const auto start = ann.Me().Position();
    ann.Me().PreSetPos(start + Geometry::Vector3(9, 0, 0));
    Play(20);
    EXPECT_GT(PutBack(), heard);
    EXPECT_EQ(ann.Me().Position(), OnHost());
    EXPECT_LT(Geometry::Vector3::Distance(start, OnHost()), 1);
    EXPECT_GT(Push(0, 1).front(), 0) << "and goes on";
    Stand();
    EXPECT_EQ(ann.Me().Position(), OnHost());
}

TEST_F(OwnPlayer, IsPushedAwayByABlow) {
    Watcher bob{Root(), "bob", 2};
    meadow.OnTold = [&] {
        ann.Remember();
        bob.Remember();
    };
    bob.Enter(meadow);
    const auto play = [&](int steps) {
        for (; steps > 0; --steps) {
            bob.Frame(50);
            Play(1);
        }
    };
    play(2);
    const auto towards = [&] {
        return Geometry::VectorHelper::GetDegree(bob.Me().Position(), ann.Me().Position());
    };
    for (int step = 0; step < 400 && Geometry::Vector3::Distance(bob.Me().Position(), OnHost()) > 1.3f;
         ++step) {
        bob.Me().SendUnitAxisAngle(towards(), 1, towards());
        play(1);
    }
    const auto before = ann.Me().Position();
    ASSERT_LT(Geometry::Vector3::Distance(bob.Me().Position(), before), 1.5f);
    bob.Me().SendUnitLaunchSkill(1, ann.Me().ObjectID());
    // He is seen to fly away, and not only to arrive.
    for (int step = 0; step < 30; ++step) {
        const auto last = ann.Me().Position();
        play(1);
        EXPECT_LT(Geometry::Vector3::Distance(last, ann.Me().Position()), 0.5f);
    }
    EXPECT_EQ(bob.Fault, "");
    EXPECT_GT(Geometry::Vector3::Distance(before, ann.Me().Position()), 1);
    EXPECT_EQ(ann.Me().Position(), OnHost());
}

}  // namespace Varnis::Game3D::Host
