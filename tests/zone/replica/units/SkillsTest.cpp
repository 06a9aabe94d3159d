/*
 * Checks how a unit plays the skills that the server launches: the sequence of actions, their
 * times, errors, cooldowns and changes to the list of skills. Tell hands a message to the zone and
 * runs a frame of 0 ms, so the message is handled before any time passes, and later Frame calls
 * advance the skill. The fixture notes in started which action begins. Templates made by Add stay
 * shared with the zone, so tests can still set their fields before the launch.
 */
#include <gtest/gtest.h>

#include "tests/framework/core/base/ErrorOf.h"
#include "tests/zone/replica/units/Made.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

class SkillsTest : public TestZone {
protected:
    void SetUp() override {
        TestZone::SetUp();
        unit = AddUnit(7, 1, {4, 6, 0.5f});
        unit->OnSkillActionStart.Add([this](LayerUnit&, const UnitSkillAction& action) {
            started.push_back(action.CurrentActionIndex());
        });
    }

    Ref<SkillTemplate> Add(std::int32_t id, std::initializer_list<std::int32_t> timesMS) {
        const auto skill = MakeSkill(id, timesMS);
        AddTemplate(*zone, skill);
        return skill;
    }
    void Tell(const Ref<ObjectNotify>& message) {
        zone->ProcessMessage(message);
        Frame(0);
    }

    Ref<LayerUnit> unit;
    // The indices of actions, in the order in which they began.
    std::vector<int> started;
};

using Numbers = std::vector<int>;

}  // namespace

TEST_F(SkillsTest, ActionsFollowEachOther) {
    const auto skill = Add(90, {100, 200, 300});
    (*skill->ActionQueue)[0]->IsCancelable = true;
    const auto frame = MakeRef<UnitActionData_KeyFrame>();
    frame->FrameMS = 100;
    frame->ChangeStatus = MakeRef<UnitActionData_StatusChange>();
    frame->ChangeStatus->IsControlMoveable = true;
    (*skill->ActionQueue)[1]->KeyFrames->Add(frame);

    Tell(Launch(90));
    const auto action = unit->CurrentSkillAction();
    ASSERT_NE(action, nullptr);
    EXPECT_EQ(unit->CurrentState(), UnitActionStatus::Skill);
    EXPECT_EQ(unit->Skills().back()->Data(), skill) << "one that it had not";
    EXPECT_TRUE(action->Flags().IsCancelableByMove);
    EXPECT_EQ(action->TotalTimeMS(), 600);
    Frame(100);
    EXPECT_EQ(action->CurrentAction(), nullptr);
    // The next action begins in the next frame.
    Frame(50);
    EXPECT_FALSE(action->Flags().IsCancelableByMove);
    // The second action follows after 100 ms, so its key frame is due at 200. The frame that ends
    // there does not play it yet, but the one to 250 does.
    Frame(50);
    EXPECT_FALSE(action->Flags().IsControlMoveable);
    Frame(50);
    EXPECT_TRUE(action->Flags().IsControlMoveable);
    EXPECT_EQ(action->ExpirePercent(), 250 / 600.0f);
    // The times add up to 600, but the skill is still current after 650, and the frame to 700 lets
    // go of it.
    for (int i = 0; i < 8; ++i) Frame(50);
    EXPECT_EQ(unit->CurrentSkillAction(), action);
    Frame(50);
    EXPECT_EQ(unit->CurrentSkillAction(), nullptr);
    EXPECT_TRUE(action->IsDone());
    EXPECT_EQ(started, (Numbers{0, 1, 2}));
}

TEST_F(SkillsTest, TheServerSetsTheirTimesAndSkipsSome) {
    Add(90, {100, 200, 300});
    const auto fast = Launch(90);
    fast->fast_action_rate = 2;
    fast->bitMask.Set(2, true);
    fast->action_time_array = MakeRef<ArrayND<std::int32_t, 1>>(3);
    // These times replace 100, 200 and 300. The total is 1200 in spite of the rate of 2, which
    // makes the time run faster instead: 150 ms play 300 of the 400, and another 50 finish the
    // action.
    for (int i = 0; i < 3; ++i) (*fast->action_time_array)[i] = 400;
    Tell(fast);
    auto action = unit->CurrentSkillAction();
    EXPECT_EQ(action->TotalTimeMS(), 1200);
    Frame(150);
    EXPECT_NE(action->CurrentAction(), nullptr);

    const auto change = About<UnitSkillActionChangeEvent>();
    // Action 0 is still running, and the change goes straight to 2, so action 1 does not begin at
    // all.
    change->ActionIndex = 2;
    Tell(change);
    EXPECT_EQ(action->CurrentActionIndex(), 2);
    EXPECT_EQ(started, (Numbers{0, 2}));
    Frame(150);
    EXPECT_NE(action->CurrentAction(), nullptr);
    Frame(50);
    EXPECT_EQ(action->CurrentAction(), nullptr) << "at twice the speed";
    Tell(Launch(90));
    action = unit->CurrentSkillAction();
    started.clear();
    // An index without an action ends the skill.
    change->ActionIndex = 9;
    Tell(change);
    EXPECT_TRUE(action->IsDone());
    EXPECT_EQ(action->ExpirePercent(), 1);
    Frame(50);
    EXPECT_EQ(unit->CurrentSkillAction(), nullptr);
    EXPECT_EQ(started, Numbers{});

    Tell(Launch(90));
    action = unit->CurrentSkillAction();
    Tell(Launch(1));
    EXPECT_TRUE(action->IsDone()) << "another one takes its place";
    const auto stop = About<PlayerSkillStopEvent>();
    stop->SkillID = 1;
    Tell(stop);
    EXPECT_EQ(unit->CurrentSkillAction(), nullptr);
}

TEST_F(SkillsTest, WhatCannotBeLaunchedIsAnError) {
    const auto single = Add(90, {100, 200});
    single->IsSingleAction = true;
    // Index 2 lies past the two actions, and 12345 is no known skill. The error comes out of the
    // frame that handles the message, so Tell would not do here. The frame after it must run
    // normally, which shows that the message is not tried again.
    for (const auto& launch : {Launch(90, 2), Launch(12345)}) {
        zone->ProcessMessage(launch);
        EXPECT_NE(ErrorOf([&] { Frame(50); }), "") << launch->skill_id;
        Frame(50);
    }
    Tell(Launch(90, 1));
    // With IsSingleAction the total is that of the launched action alone, 200 and not 300.
    EXPECT_EQ(unit->CurrentSkillAction()->TotalTimeMS(), 200);
    EXPECT_EQ(started, (Numbers{1}));
}

TEST_F(SkillsTest, CoolDown) {
    const auto skill = Add(90, {100, 300});
    skill->CoolDownMS = 1000;
    Tell(Launch(90));
    const auto state = unit->GetSkillState(90);
    ASSERT_GT(unit->FastCastRate(), 0);
    Frame(400);
    EXPECT_FLOAT_EQ(state->CDAmount(), 0.4f * unit->FastCastRate());
    EXPECT_FALSE(state->TryLaunch());

    const auto cool = About<PlayerCDEvent>();
    cool->set_is_all(true);
    cool->set_is_decrease_pct(true);
    // The quarter is one of the full time: with a cast rate of 1, 0.4 and 0.25 make 0.65. A
    // quarter of what is left would give 0.55.
    cool->decrease_pct = 0.25f;
    Tell(cool);
    EXPECT_FLOAT_EQ(state->CDAmount(), 0.65f);
    const auto active = About<PlayerSkillActiveChangedEvent>();
    active->Skills->Add({.SkillTemplateID = 90, .ST = SkillActiveState::DeactiveAndPause});
    Tell(active);
    // If the time ran, this would be more than the 350 ms that are left.
    Frame(1000);
    EXPECT_FLOAT_EQ(state->CDAmount(), 0.65f) << "it pauses";
    (*active->Skills)[0].ST = SkillActiveState::Active;
    Tell(active);
    // After clearing, there is no cooldown that could be decreased.
    cool->set_is_clear(true);
    Tell(cool);
    EXPECT_EQ(state->PassTimeMS(), 1000);
    EXPECT_TRUE(state->TryLaunch());

    // The cooldown of this skill is as long as its action.
    skill->IsSingleAction = skill->IsCoolDownWithAction = true;
    // Action 1 takes 300 ms, which counts here instead of the 1000 in CoolDownMS. It is the last
    // of two, so the next action is 0 again.
    Tell(Launch(90, 1));
    EXPECT_EQ(state->FullCDTimeMS(), 300);
    EXPECT_EQ(state->NextAction(), 0);
    Tell(Launch(90, 0));
    EXPECT_EQ(state->NextAction(), 1);
}

TEST_F(SkillsTest, ComeAndGo) {
    const auto ids = [&] {
        Numbers skills{unit->BaseSkillID()};
        for (const auto& skill : unit->Skills()) skills.push_back(skill->Data()->ID);
        return skills;
    };
    const auto changed = About<PlayerSkillChangedEvent>();
    changed->baseSkill = zone->Templates().GetSkill(1);
    for (const int id : {1, 2, 3}) changed->skills->Add(zone->Templates().GetSkill(id));
    Tell(changed);
    EXPECT_EQ(ids(), (Numbers{1, 1, 2, 3}));
    int changes = 0;
    // Added after the first message, so the setup of the list is not counted.
    unit->OnSkillChanged.Add([&](LayerUnit&) { ++changes; });
    const auto added = About<PlayerSkillAddedEvent>();
    // The unit has skill 2 already, so it moves to the end instead of standing there twice. As the
    // default it also becomes the base skill.
    added->Skill = zone->Templates().GetSkill(2);
    added->IsDefault = true;
    Tell(added);
    EXPECT_EQ(ids(), (Numbers{2, 1, 3, 2}));
    const auto removed = About<PlayerSkillRemovedEvent>();
    removed->SkillID = 2;
    Tell(removed);
    // The second removal finds nothing and tells nobody, so there are two changes: one for adding
    // and one for removing. Skill 2 was the base skill too, whose ID is now 0.
    Tell(removed);
    EXPECT_EQ(ids(), (Numbers{0, 1, 3}));
    EXPECT_EQ(changes, 2);
}

}  // namespace Varnis::Game3D::Slave::Layer
