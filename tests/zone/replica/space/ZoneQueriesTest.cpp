/*
 * Checks how the zone finds objects: units that a skill may hit, units and blocks that one
 * touches, items to pick up, areas and flags, and also the orders by distance. The parameter goes
 * to Enter and sets the space division. Both runs must give the same answers except where a test
 * compares GetParam(), because there the division itself decides what is found. Objects are added
 * by events and can be asked for at once, without a frame in between.
 */
#include <algorithm>

#include "tests/zone/replica/TestZone.h"
#include "zone/data/templates/CastTargets.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"
#include "zone/replica/space/ObjectSorters.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

// All tests run with and without a space division.
class ZoneQueriesTest : public TestZone, public testing::WithParamInterface<float> {
protected:
    void SetUp() override { Enter(Voxel::Data::Rows(48, std::string_view(Plane)), GetParam()); }

    Ref<LayerItem> AddItem(std::uint32_t id, std::int32_t templateID, const Vector3& pos,
                           std::uint8_t force = 1) {
        const auto add = MakeRef<AddItemEvent>();
        add->Sync = MakeRef<SyncItemInfo>();
        add->Sync->ObjectID = id;
        add->Sync->TemplateID = templateID;
        add->Sync->pos = pos;
        add->Sync->Force = force;
        zone->PreQueueEvent(add);
        return zone->GetObject<LayerItem>(id);
    }
};

}  // namespace

TEST_P(ZoneQueriesTest, FindWhoIsNearAndWhomHeMayHit) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    const auto enemy = AddUnit(8, 2, {13, 10, GroundZ});
    const auto friendly = AddUnit(9, 1, {12, 10, GroundZ});
    AddUnit(10, 2, {40, 40, GroundZ});
    const auto dead = AddUnit(11, 2, {11.5f, 10, GroundZ});
    // The mask names just the HP, whose value is left as the message creates it. Unit 11 then
    // stands in no expected list, although at a distance of 1.5 it is the nearest of all.
    const auto fields = MakeRef<UnitFieldChangedEvent>();
    fields->object_id = 11;
    fields->mask = UnitFieldChangedEvent::MASK_HP;
    zone->PreQueueEvent(fields);

    const std::pair<CastTarget, std::vector<LayerUnit*>> cases[] = {
        {CastTarget::Enemy, {enemy.Get()}},
        {CastTarget::Alias, {friendly.Get()}},
        {CastTarget::Self, {player.Get()}},
        {CastTarget::PetForMaster, {}},
        {CastTarget::EveryOne, {player.Get(), enemy.Get(), friendly.Get()}},
        {CastTarget::NA, {}},
        {CastTarget::AlliesExcludeSelf, {friendly.Get()}},
        {CastTarget::AlliesIncludeSelf, {player.Get(), friendly.Get()}},
        {CastTarget::EveryOneExcludeSelf, {enemy.Get(), friendly.Get()}},
        {CastTarget::Enemy_Player, {}},
    };
    for (const auto& [expect, targets] : cases) {
        SkillTemplate skill;
        skill.ExpectTarget = expect;
        skill.AttackShape->AttackRange = 5;
        std::vector<LayerUnit*> found;
        zone->GetSkillAttackableUnits(*player, skill, found);
        // The test relies on no order of the search, so the units are sorted by ID, as the
        // expected lists are.
        std::ranges::sort(found, {}, &LayerUnit::ObjectID);
        EXPECT_EQ(found, targets) << static_cast<int>(expect);
    }
    UnitInfo pet;
    pet.UType = UnitType::TYPE_PET;
    EXPECT_TRUE(IsTarget(CastTarget::PetForMaster, pet, false, true));
    EXPECT_FALSE(IsTarget(CastTarget::PetForMaster, pet, true, true)) << "itself";
    // The enemy stands 3 away: 5 reaches it and 2.9 falls just short. The friendly unit at 2 and
    // the dead one at 1.5 are nearer but do not count.
    EXPECT_EQ(zone->GetNearTarget(*player, 5, CastTarget::Enemy), enemy.Get());
    EXPECT_EQ(zone->GetNearTarget(*player, 2.9f, CastTarget::Enemy), nullptr);
}

TEST_P(ZoneQueriesTest, FindWhatOneTouchesAndPicksUp) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    EXPECT_EQ(zone->TouchUnit(*player), nullptr) << "not himself";
    const auto other = AddUnit(8, 2, {12, 10, GroundZ});
    // Tries a place without moving him there: at 11.5 he would touch the unit at 12, while from 10
    // he does not.
    EXPECT_EQ(zone->TryTouchUnit(*player, {11.5f, 10, GroundZ}), other.Get());
    EXPECT_EQ(zone->TryTouchUnit(*player, {11.5f, 10, 5}), nullptr) << "above";
    EXPECT_EQ(zone->TouchUnit(*player), nullptr);

    const auto add = MakeRef<AddUnitEvent>();
    add->Sync = MakeUnit(9, 2, {10.5f, 10, GroundZ});
    add->Sync->SetStaticBlockable(true);
    zone->PreQueueEvent(add);
    EXPECT_EQ(zone->TouchStaticBlock(*player), zone->GetUnit(9).Get());
    // Only the search is elsewhere, and without a space division it is everywhere.
    EXPECT_EQ(zone->TryTouchStaticBlock(*player, {40, 40, GroundZ}) != nullptr, GetParam() <= 1);

    // This is set on the templates, so it also holds for items that lie there already.
    const auto isForAll = [&](bool value) {
        for (const int id : {1, 2})
            zone->Templates().GetItem(id)->Abilities->GetComponentAs<ItemPickable>(false)->DropForAll = value;
    };
    isForAll(false);
    const auto far = AddItem(20, 1, {13, 12, GroundZ});
    const auto near = AddItem(21, 2, {10.2f, 11.5f, GroundZ});
    AddItem(22, 1, {10, 10.9f, GroundZ}, 2);
    // Item 20 is about 3.6 away, 21 about 1.5 and 22 just 0.9, but 22 has the force 2 and is left
    // out while DropForAll is off. An int32 as the last argument is a template ID, which rules out
    // 21. A bool says whether items count that he does not touch.
    EXPECT_EQ(zone->GetNearPickableItem(*player, 4, true), near.Get());
    EXPECT_EQ(zone->GetNearPickableItem(*player, 4, std::int32_t{1}), far.Get());
    EXPECT_EQ(zone->GetNearPickableItem(*player, 4, false), nullptr) << "he touches none";
    isForAll(true);
    EXPECT_EQ(zone->GetNearPickableItem(*player, 4, false)->ObjectID(), 22u) << "that of others";
    player->ForceSyncPos({13, 12, GroundZ});
    EXPECT_EQ(zone->GetNearPickableItem(*player, 4, false), far.Get());

    // Areas are found through the space division, so without one even a place inside an area gives
    // nullptr.
    const LayerEditorArea* const area = zone->GetAreaByPos({14, 22, GroundZ});
    EXPECT_EQ(area != nullptr, GetParam() > 1);
    EXPECT_EQ(zone->GetAreaByPos({40, 40, GroundZ}), nullptr);
    EXPECT_EQ(zone->GetAreaByPos({-99, 400, GroundZ}), nullptr);
    const auto isPoint = [](const LayerEditorPoint&) { return true; };
    const auto points = zone->FindFlags<LayerEditorPoint>(isPoint);
    EXPECT_GT(points.size(), 2u);
    EXPECT_EQ(zone->GetNearZoneFlag<LayerEditorPoint>(points[1]->Position(), isPoint), points[1]);
    EXPECT_EQ(zone->FindRandomFlag<LayerEditorPoint>(zone->RandomN(), [](const auto&) { return false; }),
              nullptr);
}

TEST_P(ZoneQueriesTest, FindWhatWasAnnouncedBeforeTheScene) {
    beforeScene = [this] { AddItem(20, 1, {10, 11, GroundZ}); };
    // The framework has already called SetUp once, without the hook. This call enters again with
    // it, so the item is there before the scene and must be found all the same.
    SetUp();
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    EXPECT_EQ(zone->GetNearPickableItem(*player, 4, true), zone->GetObject<LayerItem>(20).Get());
}

INSTANTIATE_TEST_SUITE_P(Zones, ZoneQueriesTest, testing::Values(0, 4));

TEST_F(TestZone, ObjectsAreSortedByDistance) {
    std::vector<LayerUnit*> units;
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // The units 1 to 4 get the distances 3, NaN, 1 and 2. A plain comparison with NaN is false
    // both ways and would break the strict weak order that sort requires, so the sorters need a
    // fixed place for it: it counts as the farthest.
    for (const float x : {3.0f, nan, 1.0f, 2.0f})
        units.push_back(
            AddUnit(static_cast<std::uint32_t>(units.size()) + 1, 2, {10 + x, 10, GroundZ}).Get());
    const auto sorted = [&](const auto& order) {
        std::ranges::sort(units, order);
        std::string ids;
        for (const LayerUnit* const unit : units) ids += std::to_string(unit->ObjectID());
        return ids;
    };
    const Vector3 pos(10, 10, GroundZ);
    EXPECT_EQ(sorted(Helper::ObjectSorterNearest(pos)), "3412");
    EXPECT_EQ(sorted(Helper::ObjectSorterFarthest(pos)), "2143");
    // Sorted by how near their bodies are to one with a radius of 2.
    EXPECT_EQ(sorted(Helper::ObjectBodySorterNearest(pos, 2)), "4312");
    // Unit 4 at the distance 2 ranks as the nearest, before 3 at 1 and 1 at 3. The farthest order
    // is the exact reverse, NaN included.
    EXPECT_EQ(sorted(Helper::ObjectBodySorterFarthest(pos, 2)), "2134");
}

}  // namespace Varnis::Game3D::Slave::Layer
