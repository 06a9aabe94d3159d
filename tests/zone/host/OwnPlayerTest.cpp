#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

#include "base/geometry/VectorHelper.h"
#include "tests/zone/host/Watcher.h"
#include "zone/data/records/StateHelper.h"

namespace Varnis::Game3D::Host {

using enum Orbel::Data::Misc::UnitActionStatus;

// A player whose host is 200 ms away.
class OwnPlayer : public testing::Test {
protected:
    // Changes some skills in ways that no skill of the data has: one dashes ahead, one leaps up, and one
    // plays the same action twice.
    static const Ref<EditorTemplates>& Root() {
        static const auto& root = *new Ref<EditorTemplates>([] {
            auto read = LoadZones();
            const auto dash = MakeRef<Template::UnitActionData_KeyFrame>();
            dash->Move = MakeRef<Misc::StartMove>();
            dash->Move->SpeedSEC = 12;
            (*read->Templates().GetSkill(4)->ActionQueue)[0]->KeyFrames->Add(dash);
            const auto leap = MakeRef<Template::UnitActionData_KeyFrame>();
            leap->Move = MakeRef<Misc::StartMove>();
            leap->Move->SpeedSEC = 3;
            leap->Move->ZSpeedSEC = 9;
            (*read->Templates().GetSkill(3)->ActionQueue)[0]->KeyFrames->Add(leap);
            const auto cloud = read->Templates().GetSkill(5);
            cloud->IsSingleAction = true;
            cloud->CoolDownMS = 800;
            cloud->ActionQueue->Add((*cloud->ActionQueue)[0]);
            // Other units must not disturb the player.
            for (const int guard : {2, 3})
                read->Templates()
                    .GetUnit(guard)
                    ->Abilities->GetComponentAs<Template::UnitGuardAbility>(true)
                    ->GuardRange = 0;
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
    // Pushes the stick, and returns the length of each step.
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

    // The player steers a skill by the stick, and walks on before its last action is over.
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

TEST_F(OwnPlayer, TurnsAndJumpsAsSoonAsAStrikeIsOver) {
    const auto heard = PutBack();
    ann.Me().SendUnitLaunchSkill(1);
    Play(10);
    ASSERT_EQ(ann.Me().CurrentSkillAction(), nullptr);
    ann.Me().SendUnitAxisAngle(2, 0, 2);
    ann.Me().SendJump(2, 0);
    Play(1);
    EXPECT_EQ(ann.Me().Direction(), 2);
    EXPECT_TRUE(ann.Me().IsInAir());
    Play(40);
    EXPECT_FALSE(ann.Me().IsInAir());
    EXPECT_EQ(meadow.PlayerUnit("ann")->Direction, 2);
    EXPECT_EQ(std::ranges::count(ann.Heard, "UnitJumpEvent"), 1) << "all others see it";
    EXPECT_EQ(PutBack(), heard);
}

// Each jump begins in the frame after the landing, and everybody hears of it. In the air, no jump begins.
TEST_F(OwnPlayer, JumpsFromTheGroundOnly) {
    const auto heard = PutBack();
    int jumps = 0;
    for (int step = 0; step < 200; ++step) {
        jumps += !ann.Me().IsInAir() ? 1 : 0;
        ann.Me().SendJump(0, 6);
        Push(0.1f * static_cast<float>(step), 1);
    }
    Stand();
    Play(20);
    EXPECT_GT(jumps, 5);
    EXPECT_EQ(std::ranges::count(ann.Heard, "UnitJumpEvent"), jumps);
    EXPECT_EQ(PutBack(), heard);
}

TEST_F(OwnPlayer, GoesOnWithTheSameActionAsHisHost) {
    std::vector<int> begun;
    ann.Me().OnSkillActionStart.Add(
        [&](auto&, const auto& action) { begun.push_back(action.CurrentActionIndex()); });
    for (int use = 0; use < 3; ++use) {
        ann.Me().SendUnitLaunchSkill(5);
        Play(16);
    }
    Play(10);
    EXPECT_EQ(begun, (std::vector{1, 0, 1})) << "each once";
}

// Messages need between 200 and 250 ms, and this changes all the time.
class Striker : public OwnPlayer {
protected:
    static constexpr int kFrameMS = 10;

    // Only the strikes are tested. Comparing everything else would take minutes.
    Striker() {
        meadow.OnTold = nullptr;
        ann.Sees->MessageReceived.Clear();
    }

    void PlayFrames(int frames) {
        for (; frames > 0; --frames) {
            ann.Delay = 20 + random_.Next(6);
            ann.Frame(kFrameMS);
            if (++frame_ % 5 == 0) meadow.Update(5 * kFrameMS);
        }
    }
    Ref<Messages::UnitLaunchSkillRequest> Request() const {
        auto request = MakeRef<Messages::UnitLaunchSkillRequest>();
        request->object_id = ann.Me().ObjectID();
        request->SkillID = 1;
        return request;
    }
    void Count(const Ref<Messages::UnitLaunchSkillResponse>& answer) {
        ++(answer != nullptr && answer->IsLaunched ? stand_ : refused_);
    }

    int stand_ = 0;
    int refused_ = 0;

private:
    Varnis::Random random_{1};
    int frame_ = 0;
};

TEST_F(Striker, MayStrikeWheneverHisClientSaysSo) {
    int begun = 0;
    ann.Me().OnLaunchSkill.Add([&](auto&, auto&, auto&) { ++begun; });
    const auto skill = ann.Me().GetSkillState(1);
    int frame = 0;
    for (int strikes = 0; strikes < 400; PlayFrames(1)) {
        ASSERT_LT(++frame, 400 * 65) << "he has to wait";
        if (!skill->TryLaunch() || !Misc::StateHelper::IsControllable(ann.Me().CurrentState())) continue;
        ann.Me().SendUnitLaunchSkill(Request(), [this](const auto& answer) { Count(answer); });
        ASSERT_EQ(begun, ++strikes) << "in the frame in which he wants it";
    }
    PlayFrames(100);
    EXPECT_EQ(refused_, 0);
    EXPECT_EQ(stand_, 400);
    EXPECT_EQ(begun, 400) << "none began again";
}

TEST_F(Striker, IsRefusedWhenHeIsTooQuick) {
    const int pause = ann.Me().GetSkillState(1)->Data()->CoolDownMS;
    constexpr int Strikes = 100;
    for (int i = 0; i < Strikes; ++i) {
        ann.Me().SendActorRequest<Messages::UnitLaunchSkillResponse>(
            Request(), [this](const auto& answer) { Count(answer); }, 15000);
        PlayFrames(pause * 9 / 10 / kFrameMS);
    }
    PlayFrames(100);
    EXPECT_EQ(stand_ + refused_, Strikes);
    EXPECT_GE(refused_, Strikes / 10) << "he strikes no more than an honest one";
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

TEST_F(OwnPlayer, LeapsHigherThanHeJumps) {
    const auto heard = PutBack();
    const float ground = ann.Me().Position().Z;
    float highest = ground;
    ann.Me().SendUnitLaunchSkill(3);
    for (int step = 0; step < 60; ++step) {
        Play(1);
        highest = std::max(highest, OnHost().Z);
    }
    EXPECT_GT(highest, ground + 3);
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
    // The flight of the other player must be visible, not only its end.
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
