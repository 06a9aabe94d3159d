/*
 * These tests launch spells in a test zone and check where they fly, what they stay attached to,
 * how far they reach and which effects they play. The fixture prepares one sender, one target, one
 * spell template and one launch message; a test changes these, calls Cast() and then lets time
 * pass with Frame(), whose argument is in milliseconds. The template is shared with the running
 * spell, and one test changes it after the launch and expects the next frame to follow.
 */
#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

#include "tests/zone/replica/units/Made.h"
#include "zone/replica/units/LayerSpell.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

using Motion = SpellTemplate::MotionType;
using Shape = SpellTemplate::Shape;

class SpellsTest : public TestZone {
protected:
    // The base class has to go first, because the units and the template are put into its zone.
    void SetUp() override {
        TestZone::SetUp();
        sender = AddUnit(7, 1, {4, 6, 0.5f});
        target = AddUnit(8, 2, {4, 9, 0.5f});
        info = MakeRef<SpellTemplate>();
        info->ID = 90;
        // At 4 per second a spell covers 0.2 in a frame of 50 ms, 2 in half a second and 40 in ten
        // seconds.
        info->MSpeedSEC = 4;
        AddTemplate(*zone, info);
        add = MakeRef<AddSpellEvent>();
        add->launch_data = MakeRef<LaunchSpell>();
        add->launch_data->SpellID = 90;
        add->spell_id = 50;
        add->launcher_unit_id = add->sender_unit_id = 7;
        add->target_obj_id = 8;
        add->spell_pos = {4, 6, 1};
    }

    // The frame of 0 ms lets the zone act on the message while no time passes, so the caller sees
    // the spell at its start. Later casts in a test use id 50 again and expect the new spell under
    // it.
    Ref<LayerSpell> Cast() {
        zone->ProcessMessage(add);
        Frame(0);
        return zone->GetObject<LayerSpell>(50);
    }

    Ref<LayerUnit> sender, target;
    Ref<SpellTemplate> info;
    Ref<AddSpellEvent> add;
};

// The small tolerance leaves room for the rounding that adds up over as many as 200 frames.
void ExpectNear(const Vector3& is, const Vector3& should, const std::string& what) {
    EXPECT_LT(Vector3::Distance(is, should), 2e-3f) << what << " " << is.ToString();
}

}  // namespace

// All spells begin at (4, 6), look along +X, and fly 2 in half a second. Their target is 3 away along +Y.
TEST_F(SpellsTest, MoveAsTheirTemplateSays) {
    // A missile climbs evenly to the waist of its target: after 2 of the 3 units it has made two
    // thirds of the way from height 1. A cannon heads for target_pos instead and stays at height
    // 1.
    const float waist = target->WaistZ(), muzzle = sender->WaistZ() + 1;
    const struct {
        Motion Type;
        Vector3 Half, End;  // after half a second, and after ten
        bool HasTarget = true;
    } cases[] = {
        {Motion::Immovability, {4, 6, 1}, {4, 6, 1}},
        {Motion::Straight, {6, 6, 1}, {44, 6, 1}},
        {Motion::Forward, {6, 6, 1}, {44, 6, 1}},
        {Motion::Missile, {4, 8, 1 + (waist - 1) * 2 / 3}, {4, 9, waist}},
        {Motion::Missile, {6, 6, 1}, {44, 6, 1}, false},
        {Motion::SeekerMissile, {6, 6, 1}, {44, 6, 1}, false},
        {Motion::Cannon, {4, 8, 1}, {4, 9, 1}},
        {Motion::SelectTarget, {4, 6, 1}, {4, 6, 1}},
        {Motion::Binding, {4.5f, 6, muzzle}, {4.5f, 6, muzzle}},
        {Motion::BindingTarget, {4.5f, 9, waist + 1}, {4.5f, 9, waist + 1}},
    };
    for (const auto& one : cases) {
        const std::string name = std::to_string(static_cast<int>(one.Type));
        info->MType = one.Type;
        // Id 0 means no target. Both kinds of missile then fly straight on along +X, although
        // target_pos is still set.
        add->target_obj_id = one.HasTarget ? 8 : 0;
        add->target_pos = Vector3(4, 9, 1);
        const auto spell = Cast();
        ASSERT_NE(spell, nullptr);
        // Ten frames make half a second; the 190 below bring the total to ten seconds.
        for (int i = 0; i < 10; ++i) Frame(50);
        ExpectNear(spell->Position(), one.Half, name);
        for (int i = 0; i < 190; ++i) Frame(50);
        ExpectNear(spell->Position(), one.End, name);
        EXPECT_EQ(spell->FloatZ(), 0);
    }

    // The server moves the spell.
    zone->SetActorSyncMode(SyncMode::ForceByServer);
    // With the client in charge, this half second would take the spell to (6, 6, 1).
    info->MType = Motion::Straight;
    const auto spell = Cast();
    Frame(500);
    EXPECT_EQ(spell->Position(), Vector3(4, 6, 1));
}

// SelectTarget does not move by itself, so the new place can come just from the message. It is
// taken over at once: at speed 4, one frame would carry the spell no further than 0.2.
TEST_F(SpellsTest, AreWhereTheServerPutsThem) {
    info->MType = Motion::SelectTarget;
    const auto spell = Cast();
    const auto put = About<ObjectForceSyncPosEvent>(50);
    put->Pos = {8, 9, 2};
    put->Direction = 1;
    zone->ProcessMessage(put);
    Frame(50);
    EXPECT_EQ(spell->Position(), Vector3(8, 9, 2));
    EXPECT_EQ(spell->Direction(), 1);
}

TEST_F(SpellsTest, FlyOnWhenTheirTargetHasLeft) {
    for (const Motion type : {Motion::Missile, Motion::SeekerMissile}) {
        info->MType = type;
        // The first round removes unit 8, so the second one needs it again.
        target = AddUnit(8, 2, {4, 9, 0.5f});
        const auto missile = Cast();
        // After half a second the missile has not yet reached the target, which is 3 away.
        for (int i = 0; i < 10; ++i) Frame(50);
        const auto remove = MakeRef<RemoveObjectEvent>();
        remove->object_id = 8;
        zone->ProcessMessage(remove);
        const Vector3 last = missile->Position();
        // Twenty frames are one second, hence 4 more along +Y. The height is expected to stay as
        // it was when the target left.
        for (int i = 0; i < 20; ++i) Frame(50);
        ExpectNear(missile->Position(), last + Vector3(0, 4, 0), "the same way");
    }
}

// MSpeedAcc is the percentage of its speed by which a spell gets faster each second.
TEST_F(SpellsTest, GetFaster) {
    info->MType = Motion::Straight;
    info->MSpeedAcc = 100;
    const auto spell = Cast();
    for (int i = 0; i < 10; ++i) Frame(50);
    // 100 percent a second is 5 percent in a frame of 50 ms. A frame moves the spell first and
    // raises its speed afterwards, so the way is 0.2 * (1 + 1.05 + ... + 1.05^9), about 2.52.
    // Raising the speed first would give about 2.64, which is outside the tolerance.
    EXPECT_NEAR(spell->X(), 4 + 4 * (std::pow(1.05f, 10) - 1), 0.01f);
}

TEST_F(SpellsTest, StayWithTheirUnit) {
    info->MType = Motion::Binding;
    // On the floor the spell has the height of its sender, 0.5, and not the 1 from spell_pos.
    info->BodyVoxelAnchor = SpellTemplate_VoxelAnchor::Flooring;
    info->IsBindingDirection = true;
    add->launch_data->FromUnitBody = false;
    add->launch_data->LaunchSpellRadius = 2;
    // The angle is added to the direction of the sender. Looking along +X, a quarter turn puts the
    // spell 2 along +Y, at (4, 8). Once the sender stands at (10, 6) and looks along -X, the same
    // angle leads to (10, 4).
    add->launch_data->LaunchSpellAngle = std::numbers::pi_v<float> / 2;
    const auto spell = Cast();
    ExpectNear(spell->Position(), {4, 8, 0.5f}, "to the left");
    sender->ForceSyncPos({10, 6, 0.5f});
    sender->SetDirection(std::numbers::pi_v<float>, false);
    Frame(50);
    ExpectNear(spell->Position(), {10, 4, sender->Z()}, "moved and turned");
    EXPECT_EQ(spell->Direction(), sender->Direction());
    const auto remove = MakeRef<RemoveObjectEvent>();
    remove->object_id = 7;
    zone->ProcessMessage(remove);
    Frame(50);
    EXPECT_EQ(spell->Sender, sender);

    // Each spell launches the next one.
    std::weak_ptr<LayerSpell> first = spell.Shared();
    // 50 launches 51, 51 launches 52 and 52 launches 53, and each launcher is removed as soon as
    // its successor exists.
    for (std::uint32_t id = 51; id < 54; ++id) {
        add->sender_unit_id = id - 1;
        add->spell_id = id;
        zone->ProcessMessage(add);
        Frame(0);
        remove->object_id = id - 1;
        zone->ProcessMessage(remove);
        Frame(0);
    }
    // The local `spell` is the one owner left. If spells held on to the spell that launched them,
    // the last one would keep the whole row alive.
    EXPECT_EQ(spell.Shared().use_count(), 1) << "nobody keeps those before him";
}

TEST_F(SpellsTest, ChainTwoUnitsAsLongAsBothAreThere) {
    info->MType = Motion::Chain;
    add->senderChain = true;
    const auto chain = Cast();
    ExpectNear(chain->Position(), sender->WaistPosition(), "begins at the sender");
    sender->ForceSyncPos({8, 6, 0.5f});
    target->ForceSyncPos({8, 12, 0.5f});
    Frame(50);
    ExpectNear(chain->Position(), sender->WaistPosition(), "follows him");
    ExpectNear(chain->DistancePos(), target->WaistPosition(), "reaches the target");
    EXPECT_NEAR(chain->Direction(), std::numbers::pi_v<float> / 2, 1e-5f);
    // Only the mask is set; currentHP keeps its default, which counts as the death of the target.
    const auto dies = About<UnitFieldChangedEvent>(8);
    dies->mask = UnitFieldChangedEvent::MASK_HP;
    zone->ProcessMessage(dies);
    sender->ForceSyncPos({9, 6, 0.5f});
    Frame(50);
    // The sender is at x = 9 by now, but the chain stays at 8 and its far end falls back onto its
    // start.
    EXPECT_EQ(chain->X(), 8);
    EXPECT_EQ(chain->DistancePos(), chain->Position());
}

TEST_F(SpellsTest, ShowHowFarTheyReach) {
    info->MType = Motion::AOE;
    info->AOEMType = SpellTemplate_AoeMotionType::Sine;
    info->BodySize = 3;
    info->ParabolaHeight = 2;
    const auto area = Cast();
    Frame(500);
    // After half a second the size is at the full BodySize and the height at the full
    // ParabolaHeight.
    EXPECT_FLOAT_EQ(area->BodySize(), 3);
    EXPECT_FLOAT_EQ(area->FloatZ(), 2);
    Frame(5000);
    EXPECT_NEAR(area->BodySize(), 0, 1e-5f);
    info->AOEMType = SpellTemplate_AoeMotionType::Linear;
    const auto growing = Cast();
    Frame(500);
    // Linear growth adds the speed to the size: 3 + 4 * 0.5 = 5.
    EXPECT_FLOAT_EQ(growing->BodySize(), 5);

    // The ray ends at the first enemy in its way.
    info->MType = Motion::Immovability;
    info->BodyShape = Shape::StripRayTouchEnd;
    // Turned to +Y, the ray points at the target 3 away.
    add->direction = std::numbers::pi_v<float> / 2;
    const auto ray = Cast();
    for (const auto& [expect, reach] : {std::pair(SkillTemplate_CastTarget::EveryOneExcludeSelf, 3.0f),
                                        {SkillTemplate_CastTarget::NA, 10.0f}}) {
        // The spell is already running, so this works only if each frame measures the ray anew by
        // the template. When nobody is expected, the ray passes the target and runs its full 10.
        info->ExpectTarget = expect;
        Frame(50);
        EXPECT_NEAR(ray->Distance(), reach, 1e-4f);
        ExpectNear(ray->DistancePos(), {4, 6 + reach, 1}, "ray");
    }

    info->BodyShape = Shape::LineToTarget;
    Frame(50);
    ExpectNear(ray->DistancePos(), target->WaistPosition(), "line");
}

TEST_F(SpellsTest, PlayTheirEffects) {
    ShownEffects shown(*zone);
    const auto frame = MakeRef<SpellTemplate_KeyFrame>();
    frame->FrameMS = 100;
    frame->Effect = MakeEffect("frame");
    info->KeyFrames->Add(frame);
    info->HitIntervalMS = 100;
    info->HitIntervalKeyFrame = MakeRef<SpellTemplate_KeyFrame>();
    info->HitIntervalKeyFrame->Effect = MakeEffect("hit");
    info->TargetEffect = MakeEffect("warn");
    Cast();
    EXPECT_EQ(shown.Take(), "warn8 hit50 ");
    // The key frame comes once, at 100 ms, while the hit repeats at 0, 100 and 200 ms. The frames
    // in between show nothing.
    for (const char* const shows : {"", "frame50 hit50 ", "", "hit50 "}) {
        Frame(50);
        EXPECT_EQ(shown.Take(), shows);
    }
    add->target_obj_id = 0;
    add->target_pos = Vector3(1, 2, 3);
    // With this flag the hit at the start is left out, and without a target the warning is shown
    // at a position instead of on a unit.
    info->HitOnExplosion = true;
    Cast();
    EXPECT_EQ(shown.Take(), "warn@ ");
}

}  // namespace Varnis::Game3D::Slave::Layer
