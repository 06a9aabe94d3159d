/*
 * These tests follow a unit through its life in a zone: walking, jumping, hovering, taking fields
 * and buffs from messages, and leaving. The unit has id 7, to which Say() and the other messages
 * refer. Some messages go through the zone and take effect with the next Frame(), others are
 * handed over directly and are checked at once. Whether the client or the server moves the unit
 * depends on the sync mode, which several tests switch on the way. The last test runs its own
 * rounds of SetUp() and TearDown().
 */
#include <gtest/gtest.h>

#include "framework/core/components/BitSetFields.h"
#include "tests/zone/replica/units/Made.h"
#include "zone/replica/units/LayerSpell.h"
#include "zone/replica/units/ZeroGravityFlyComponent.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

using enum UnitActionStatus;

class UnitTest : public TestZone {
protected:
    // Tells the place of the unit on the server, and its state there.
    void Say(const Vector3& pos, UnitActionStatus state) {
        // Each call makes a new message with a single record, so a later call cannot change what
        // an earlier one has told.
        const auto told = MakeRef<SyncPosEvent>();
        UnitSyncPos record;
        record.Begin(7);
        record.SetPosition(pos);
        record.SetUnitMainState(static_cast<std::uint8_t>(state));
        told->readed_units_pos->Add(record);
        zone->ProcessMessage(told);
    }
};

}  // namespace

TEST_F(UnitTest, WalksAtItsOwnSpeedUntilItIsWhereTheServerHasIt) {
    const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    std::vector<UnitActionStatus> told;
    unit->OnActionChanged.Add(
        [&](LayerUnit&, UnitActionStatus state, const Ref<ObjectNotify>&) { told.push_back(state); });
    const float step = unit->MoveSpeedSEC() * 0.05f;
    // With a speed of 0, the next check would also pass for a unit that never moves.
    ASSERT_GT(step, 0.1f);
    Say({4.5f, 6, 0.5f}, Move);
    Frame(50);
    EXPECT_NEAR(unit->X(), 4 + step, 1e-4f);

    // On the server the unit has arrived. Here it still has to walk.
    Say({4.5f, 7, 0.5f}, Idle);
    // At least one frame runs, whatever the state is before it, and the limit of 100 ends the loop
    // if the unit never arrives.
    for (int frame = 0; frame < 100 && (frame == 0 || unit->CurrentState() == Move); ++frame) {
        const Vector3 before = unit->Position();
        Frame(50);
        // A longer way in one frame would mean that the unit has been put there instead of
        // walking.
        EXPECT_LE(Vector3::Distance(before, unit->Position()), step + 1e-4f);
    }
    // The height is left out, since only the place on the ground was asked for.
    EXPECT_EQ(Vector2(unit->Position()), Vector2(4.5f, 7));
    EXPECT_EQ(unit->CurrentState(), Idle);
    // Move and Idle make two changes. If another state, such as Idle, was reported before the
    // first Move, there are three.
    EXPECT_EQ(told.size(), 2u + (told.front() != Move)) << "each change once";

    // This place is too far away to walk there.
    Say({4.5f, 40, 0.5f}, Move);
    Frame(50);
    EXPECT_EQ(unit->Y(), 40);
    // Now even a place just 1 away is taken at once, together with the state.
    zone->SetActorSyncMode(SyncMode::ForceByServer);
    Say({4.5f, 39, 0.5f}, Idle);
    Frame(50);
    EXPECT_EQ(unit->Y(), 39);
    EXPECT_EQ(unit->CurrentState(), Idle);
}

TEST_F(UnitTest, FliesUpAndLands) {
    const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    // One frame lets the unit settle, so that the height read next is the one it has to land on.
    Frame(50);
    const float ground = unit->Z();
    const auto jump = About<UnitJumpEvent>();
    jump->ZSpeed = 5;
    jump->ZGravity = 10;
    zone->ProcessMessage(jump);
    Frame(50);
    EXPECT_TRUE(unit->IsFallingDown());
    float top = ground;
    int frames = 0;
    // Falling covers the whole jump, the way up as well as the way down.
    for (; unit->IsFallingDown() && frames < 100; ++frames) {
        Frame(50);
        top = std::max(top, unit->Z());
    }
    // A speed of 5 against a gravity of 10 is used up after half a second, at a height of 5 * 5 /
    // (2 * 10) = 1.25. Up and down take one second, or 20 frames of 50 ms. The tolerances allow
    // for the coarse steps and for the frame that ran before the counting.
    EXPECT_NEAR(top, ground + 1.25f, 0.3f);
    EXPECT_NEAR(frames, 20, 3);
    // The comparison is exact: landing has to put the unit on the ground itself, neither a little
    // above nor below.
    EXPECT_EQ(unit->Z(), ground);
}

TEST_F(UnitTest, LandsWhereTheServerSetsItDown) {
    zone->SetActorSyncMode(SyncMode::ForceByServer);
    const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    const auto jump = About<UnitJumpEvent>();
    jump->ZSpeed = 5;
    jump->ZGravity = 10;
    zone->ProcessMessage(jump);
    // These heights are not those that the speed and gravity of the jump would give at 150 ms a
    // frame. The unit has to take them from the server and still count as falling.
    for (const float height : {0.2f, 0.8f, 1.25f, 1.25f, 0.8f, 0.2f}) {
        Say({4, 6, 0.5f + height}, Jump);
        Frame(150);
        EXPECT_TRUE(unit->IsFallingDown());
        EXPECT_FLOAT_EQ(unit->Z(), 0.5f + height);
    }
    // Nothing but this message ends the jump; the unit gets two frames to notice it.
    Say({4, 6, 0.5f}, Idle);
    Frame(150);
    Frame(150);
    EXPECT_FALSE(unit->IsFallingDown());
    // The client moves everything again.
    zone->SetActorSyncMode(SyncMode::MoveByClient_PreSkillByClient);
    // A speed left over from the jump would raise the unit by nearly 0.25 in the first of these
    // frames.
    for (int frame = 0; frame < 10; ++frame) {
        Frame(50);
        EXPECT_EQ(unit->Z(), 0.5f) << "he does not leap by himself";
    }
}

TEST_F(UnitTest, HoversInItsBandAsTheServerWants) {
    const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    const auto fields = About<ComponentFieldChangeEvent>();
    fields->ComponentTag = 1;
    fields->Fields = MakeRef<BitSetFields>();
    // Field 0 turns the hovering on. Field 1 is the lower edge of the band, counted from the
    // ground, and field 3 the upper one, which is expected at the height 20 itself.
    fields->Fields->SetField(0, true);
    fields->Fields->SetField(1, 1.0f);
    fields->Fields->SetField(3, 20.0f);
    zone->ProcessMessage(fields);
    Frame(50);
    EXPECT_EQ(unit->ZeroGravityFly(), nullptr) << "nobody has added any";

    const auto fly = unit->Components().AddComponentAs<ZeroGravityFlyComponent>();
    // The first message had no component to go to and has no later effect, so it is sent again.
    zone->ProcessMessage(fields);
    // Emptied here so that the check below sees only what this message causes.
    sent.clear();
    Frame(50);
    ASSERT_TRUE(unit->IsZeroGravityFly());
    // LocalPos keeps the height of the ground, while Z() includes the hovering.
    const float ground = unit->LocalPos().Upward();
    EXPECT_NEAR(unit->Z(), ground + 1, 1e-4f) << "lifted into the band";
    EXPECT_TRUE(sent.empty()) << "what the server has sent does not go back";
    // Each move lasts one second and starts where the last one ended. Speed 2 leads from ground +
    // 1 to ground + 3; 100 would go far beyond the band and stops at 20; -100 comes down again and
    // stops at the lower edge.
    for (const auto& [speed, end] : {std::pair(2.0f, ground + 3), {100.0f, 20.0f}, {-100.0f, ground + 1}}) {
        fly->ZMove(speed, 1000);
        Frame(50);
        EXPECT_NEAR(unit->Z(), end, 1e-3f);
    }

    // A change made here, unlike one from the server, has to be sent. The second frame shows that
    // it goes out once and not with every frame.
    fly->SyncableFields()->SetField(1, 2.0f);
    Frame(50);
    Frame(50);
    ASSERT_EQ(sent.size(), 1u);
    const auto change = sent[0].As<ComponentFieldChangeAction>();
    ASSERT_NE(change, nullptr);
    EXPECT_EQ(change->ComponentTag, 1);
    // Only the field that has changed is in the message.
    EXPECT_FALSE(change->Fields->ExistsField(0));
    EXPECT_EQ(change->Fields->GetField<float>(1), 2);
}

TEST_F(UnitTest, TakesTheFieldsThatArrive) {
    const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    std::string told;
    unit->OnHPChanged.Add([&](LayerUnit& one, std::int32_t old, std::int32_t now) {
        told += std::to_string(old) + ">" + std::to_string(now) + " of " + std::to_string(one.MaxHP()) + " ";
    });
    unit->OnSpeedChanged.Add([&](LayerUnit&) { told += "speed "; });
    const auto fields = About<UnitFieldChangedEvent>();
    // The message always carries values for all of these fields, and the mask alone says which of
    // them count. The unit handles it directly, without a frame, and the result is what the
    // listeners wrote during this one call.
    const auto say = [&](std::uint32_t mask, std::int32_t hp) {
        fields->mask = mask;
        fields->currentHP = hp;
        fields->maxHP = 50;
        fields->dummy_7 = 9;
        fields->currentSpeed = 3;
        told.clear();
        unit->DoEvent(fields);
        return told;
    };
    using Fields = UnitFieldChangedEvent;
    // This sets the starting point; its result is not checked.
    say(Fields::MASK_HP | Fields::MASK_MAX_HP, 40);
    EXPECT_EQ(say(Fields::MASK_HP, 30), "40>30 of 50 ");
    // HP is in the mask but still 30, so only the speed is reported.
    EXPECT_EQ(say(Fields::MASK_HP | Fields::MASK_SPEED, 30), "speed ");
    // dummy_7 was 9 in each message so far, but never in the mask.
    EXPECT_EQ(unit->Dummy(7), 0);
    say(Fields::MASK_DUMMY_7, 0);
    EXPECT_EQ(unit->Dummy(7), 9);
    // The call before carried an HP of 0 without its bit in the mask, so the unit is still alive.
    EXPECT_EQ(unit->HP(), 30);
    EXPECT_TRUE(unit->IsActive());
    say(Fields::MASK_HP, 0);
    EXPECT_FALSE(unit->TouchObj()) << "one walks over the dead";
}

TEST_F(UnitTest, IsWhatItsBuffsMakeOfIt) {
    const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    std::vector<bool> states{true};
    // Before the first message the list has to stay as it was handed in.
    unit->GetMultiTimeLineStatus(states);
    EXPECT_EQ(states, std::vector{true}) << "nothing is known yet";
    const auto told = About<UnitSyncMultiTimeLine>();
    told->timelines = MakeRef<ArrayList<bool>>();
    for (const bool state : {false, true, false}) told->timelines->Add(state);
    zone->PreQueueEvent(told);
    unit->GetMultiTimeLineStatus(states);
    // The states are appended, so the `true` from the beginning stays in front.
    EXPECT_EQ(states, (std::vector{true, false, true, false}));
    // Only the second of the three states is true, so that is the one IsStun has to read.
    EXPECT_TRUE(unit->IsStun());
    EXPECT_FALSE(unit->IsInvincible()) << "beyond the last one";
}

TEST_F(UnitTest, WhoIsInTheWayDependsOnWhatHeIs) {
    // A monster is in the way if the server says so. Pets and triggers never are. For a building
    // the word of the server does not count, but its BodySize does: with 1 it blocks, with 0 it
    // does not.
    const struct {
        UnitType Type;
        float Size;
        bool IsSaid, IsSo;
    } cases[] = {
        {UnitType::TYPE_MONSTER, 1, true, true},   {UnitType::TYPE_MONSTER, 1, false, false},
        {UnitType::TYPE_PET, 1, true, false},      {UnitType::TYPE_TRIGGER, 1, true, false},
        {UnitType::TYPE_BUILDING, 1, false, true}, {UnitType::TYPE_BUILDING, 0, true, false},
    };
    const auto info = MakeRef<UnitInfo>();
    info->ID = 90;
    AddTemplate(*zone, info);
    for (const auto& one : cases) {
        // The template is changed in place, and each round adds unit 7 again, so that the new unit
        // is set up by the new values.
        info->UType = one.Type;
        info->BodySize = one.Size;
        const auto add = MakeRef<AddUnitEvent>();
        add->Sync = MakeUnit(7, 90, {4, 6, 0.5f});
        add->Sync->SetIsTouchObj(one.IsSaid);
        zone->PreQueueEvent(add);
        const auto unit = zone->GetUnit(7);
        EXPECT_EQ(unit->TouchObj(), one.IsSo) << static_cast<int>(one.Type);
        // The server repeats the same message.
        unit->DoSyncInfo(*add->Sync);
        // For a pet, taking over IsTouchObj just as it was sent would turn the right answer into a
        // wrong one here.
        EXPECT_EQ(unit->TouchObj(), one.IsSo) << static_cast<int>(one.Type);
    }
}

TEST_F(UnitTest, WhatHasLeftIsStillNamed) {
    auto unit = AddUnit(7, 1, {4, 6, 0.5f});
    const std::string name = unit->ToString();
    // Taken before the unit leaves, because its list of skills is empty afterwards.
    const auto skill = unit->Skills().at(1);
    const auto spell = MakeRef<LayerSpell>(MakeRef<SpellTemplate>(), SyncSpellInfo(), *zone, nullptr);
    spell->Launcher = unit;
    const auto buffs = About<UnitLaunchBuffEvent>();
    buffs->buffTemplateID = 1;
    unit->DoEvent(buffs);
    const auto buff = unit->GetBuff(1);
    const std::weak_ptr<LayerUnit> watched = unit.Shared();
    const auto remove = MakeRef<RemoveObjectEvent>();
    remove->object_id = 7;
    zone->ProcessMessage(remove);
    Frame(50);
    EXPECT_EQ(zone->GetUnit(7), nullptr);
    EXPECT_FALSE(unit->IsEnable());
    EXPECT_TRUE(unit->Skills().empty());
    EXPECT_EQ(unit->Position(), Vector3(4, 6, 0.5f));
    // From here on the test reaches the unit only through the skill, the buff and the spell, and
    // each of them must still be able to name it.
    unit = nullptr;
    EXPECT_EQ(skill->Owner().ToString(), name);
    EXPECT_EQ(buff->Owner().ToString(), name);
    EXPECT_EQ(spell->Launcher->ToString(), name);
}

// The zone ends while the unit is in the middle of an action.
TEST_F(UnitTest, AnyListenerMayEndTheZone) {
    const auto buff = MakeRef<BuffTemplate>();
    buff->ID = 90;
    // This is shorter than a frame of 50 ms, so several hits fall due within one frame.
    buff->HitIntervalMS = 10;
    buff->HitKeyFrame = MakeRef<BuffTemplate_KeyFrame>();
    buff->HitKeyFrame->Effect = MakeEffect("hit");
    const auto launchBuff = About<UnitLaunchBuffEvent>();
    launchBuff->buffTemplateID = 90;
    const auto pick = About<UnitStartPickObjectEvent>();
    const auto damage = About<UnitDamageEvent>();
    const auto change = About<UnitSkillActionChangeEvent>();
    change->ActionIndex = 2;
    // In each round, another one of the events that are raised here ends the zone.
    int events = 0;
    // The limit comes from the events of the round before. If 14 events are raised, rounds 1 to 14
    // end the zone at their own event, and round 15 runs undisturbed and is the last one.
    for (int end = 1; end <= events + 1; ++end) {
        SetUp();
        AddTemplate(*zone, buff);
        const auto unit = AddUnit(7, 1, {4, 6, 0.5f});
        events = 0;
        // Holds the zone beyond its end, for the listeners and for the check after the frames.
        const Ref<LayerZone> ended = zone;
        // Takes any arguments, so that one counter fits all listeners and the events of all kinds
        // share one sequence.
        const auto count = [&](auto&&...) {
            if (++events == end) ended->Dispose();
        };
        zone->MessageReceived.Add(count);
        unit->OnActionChanged.Add(count);
        unit->OnLaunchSkill.Add(count);
        unit->OnSkillActionStart.Add(count);
        unit->OnBuffAdded.Add(count);
        unit->OnDamage.Add(count);
        unit->OnStartPickObject.Add(count);
        // The messages and frames go on after the zone has ended, so each of them also has to cope
        // with a zone that is gone.
        for (const Ref<Object>& message :
             std::initializer_list<Ref<Object>>{launchBuff, Launch(2), change, damage, pick, launchBuff})
            zone->ProcessMessage(message);
        for (int frame = 0; frame < 3; ++frame) Frame(50);
        EXPECT_EQ(ended->IsDisposed(), events >= end);
        // The undisturbed round has to raise enough events, or the rounds before it would have
        // tested very little.
        if (end > events) EXPECT_GT(events, 12);
        TearDown();
    }
}

}  // namespace Varnis::Game3D::Slave::Layer
