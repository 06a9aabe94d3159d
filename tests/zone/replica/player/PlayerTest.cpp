/*
 * Checks what the player carries, whom he looks at, what he sends, and the agents that run with
 * him. Server messages go in through the zone, and what the player sends is read back from the
 * list sent. The slot and focus events given to PreQueueEvent are checked at once, while the guard
 * event given to ProcessMessage is checked after a Frame. Agent writes its callbacks into a diary
 * shared with the test, so one comparison of strings covers both what ran and in which order.
 */
#include "tests/zone/replica/units/Made.h"
#include "zone/messages/PlayerNotifies.schema.h"
#include "zone/messages/UnitActions.schema.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

// An agent that notes what happens to it.
class Agent : public Slave::Agent::AbstractAgent {
public:
    Agent(std::string name, std::string& diary, bool isDuplicate = false)
        : name_(std::move(name)), diary_(diary), isDuplicate_(isDuplicate) {
        OnStart.Add([this](auto&) { diary_ += name_ + " starts, "; });
        OnEnd.Add([this](auto&) { diary_ += name_ + " ends, "; });
    }

    bool isEnd = false;

    bool IsEnd() const override { return isEnd; }
    bool IsDuplicate() const override { return isDuplicate_; }

protected:
    void OnDispose() override { diary_ += name_ + " goes, "; }
    void BeginUpdate(std::int32_t) override { diary_ += name_ + ", "; }

private:
    std::string name_;
    std::string& diary_;
    bool isDuplicate_;
};

}  // namespace

TEST_F(TestZone, AgentsOfThePlayerStartAndEndWithTheNextFrame) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    std::string diary;
    // Each agent is added twice. The second call must return nullptr even for one that allows
    // duplicates, since that concerns other agents of the class and not the same object.
    const auto add = [&](const char* name, bool isDuplicate = false) {
        const auto agent = MakeRef<Agent>(name, diary, isDuplicate);
        EXPECT_EQ(player->Agents().Add(agent), agent);
        EXPECT_EQ(player->Agents().Add(agent), nullptr);
        return agent;
    };
    const auto next = [&] {
        diary.clear();
        Frame(50);
        return diary;
    };
    const auto a = add("A");
    EXPECT_EQ(diary, "");
    EXPECT_EQ(next(), "A starts, A, ");
    diary.clear();
    // A has started, yet it is disposed right inside Add and its OnEnd is not called: the diary
    // says "goes" without "ends".
    const auto b = add("B");
    EXPECT_EQ(diary, "A goes, ") << "of its class there is one";
    const auto c = add("C", true);
    EXPECT_EQ(next(), "B starts, C starts, B, C, ");
    EXPECT_EQ(player->Agents().Get<Agent>(), b);
    // The end takes two frames: in the first, B is merely left out of the updates; in the second,
    // it ends and is disposed before C is updated.
    b->isEnd = true;
    EXPECT_EQ(next(), "C, ");
    EXPECT_EQ(next(), "B ends, B goes, C, ");
    EXPECT_FALSE(player->Agents().Remove(b));
    EXPECT_EQ(c->Owner(), player.Get());

    const auto guard = About<PlayerGuardEvent>();
    // Once the guard is on, no agent stays. C is still updated in that frame, then ends, is
    // disposed and loses its owner.
    guard->set_guard(true);
    zone->ProcessMessage(guard);
    EXPECT_EQ(next(), "C, C ends, C goes, ");
    EXPECT_TRUE(player->IsGuard());
    EXPECT_EQ(player->Agents().Count(), 0);
    EXPECT_EQ(c->Owner(), nullptr);
}

TEST_F(TestZone, ThePlayerCarriesWhatTheServerSays) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    const PlayerItems& items = player->Items();
    EXPECT_EQ(items.Slots().size(), 8u);
    const auto put = [&](std::int32_t index, std::int32_t item, std::int32_t count) {
        const auto told = About<UnitSyncInventoryItemEvent>();
        told->Index = index;
        told->ItemTemplateID = item;
        told->Count = count;
        zone->PreQueueEvent(told);
    };
    put(1, 1, 3);
    put(3, 1, 2);
    put(4, 99, 2);
    put(8, 1, 1);
    put(-1, 1, 1);
    EXPECT_EQ(items.GetItem(1)->Count, 3);
    EXPECT_EQ(items.GetItemByTemplateID(1), items.GetItem(3)) << "the last one";
    EXPECT_TRUE(items.GetItem(4)->IsEmpty()) << "no such item";
    EXPECT_EQ(items.GetItem(8), nullptr);
    // A count of 0 empties the slot, so the search by template falls back to slot 1.
    put(3, 1, 0);
    EXPECT_EQ(items.GetItemByTemplateID(1), items.GetItem(1));

    const auto usable = zone->Templates().GetItem(1)->Abilities->GetComponentAs<ItemUseable>(false);
    ASSERT_NE(usable, nullptr);
    const auto before = std::exchange(usable->UseCoolDownTimeMS, 100);
    // The cooldown lasts 100 ms. The second use comes at 60 and starts it over, so after 120 ms in
    // all it stands at 60, where the first would have run out. One more frame makes it 120, and
    // the entry is gone.
    const auto use = About<UnitUseItemEvent>();
    use->ItemTemplateID = 1;
    zone->PreQueueEvent(use);
    Frame(60);
    zone->PreQueueEvent(use);
    Frame(60);
    ASSERT_NE(items.GetCoolDownItem(1), nullptr) << "it began anew";
    EXPECT_EQ(items.GetCoolDownItem(1)->PassTimeMS(), 60);
    Frame(60);
    EXPECT_EQ(items.GetCoolDownItem(1), nullptr);
    usable->UseCoolDownTimeMS = before;
}

TEST_F(TestZone, ThePlayerHasNoMoreSlotsThanAnybodyNeeds) {
    const auto lock = MakeRef<LockActorEvent>();
    lock->UnitData = MakeUnit(7, 1, {10, 10, GroundZ});
    // The size in the message is not taken as it is: the slots are capped, or this one would ask
    // for sixty million of them.
    lock->UnitData->fields->inventorySize = 60'000'000;
    zone->PreQueueEvent(lock);
    EXPECT_LE(zone->Actor()->Items().Slots().size(), 1000u);
}

TEST_F(TestZone, TheGuardLooksAtWhomTheServerNames) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    const auto other = AddUnit(8, 2, {12, 10, GroundZ});
    std::vector<Ref<LayerZoneObject>> seen;
    player->OnGuardFocusTarget.Add(
        [&](LayerPlayer&, const Ref<LayerZoneObject>& target, CastTarget) { seen.push_back(target); });
    // The handler runs when the ID changes, not when the object does. The first 0 is no change, 8
    // gives the unit, and the second 8 is no change again. No unit has the ID 9, so it gives
    // nullptr, and going from 9 to 0 tells nullptr once more.
    for (const std::uint32_t id : {0u, 8u, 8u, 9u, 0u}) {
        const auto focus = About<PlayerFocuseTargetEvent>();
        focus->targetUnitID = id;
        zone->PreQueueEvent(focus);
        EXPECT_EQ(player->TargetUnitID(), id);
    }
    EXPECT_EQ(seen, (std::vector<Ref<LayerZoneObject>>{other, nullptr, nullptr}));
}

TEST_F(TestZone, ThePlayerUsesWhatStandsAtAnIndex) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    const auto other = AddUnit(8, 2, {12, 10, GroundZ});
    sent.clear();
    for (const std::int32_t none : {-1, 100}) {
        EXPECT_EQ(player->SendUnitUseItemByIndex(none), nullptr);
        EXPECT_EQ(player->SendUnitLaunchSkillByIndex(none, *other), nullptr);
        EXPECT_EQ(player->SendUnitLaunchSkillByIndex(none), nullptr);
    }
    EXPECT_TRUE(sent.empty());
    EXPECT_EQ(player->SendUnitUseItemByIndex(2), player->Items().GetItem(2));
    EXPECT_EQ(LastSent<UnitUseItemAction>()->Index, 2);
    EXPECT_EQ(LastSent<UnitUseItemAction>()->Count, 1);
    // The index counts within the player's own list, but the request carries the ID of the skill's
    // template.
    const auto skill = player->Skills().at(1);
    EXPECT_EQ(player->SendUnitLaunchSkillByIndex(1, *other), skill);
    EXPECT_EQ(LastSent<UnitLaunchSkillRequest>()->SkillID, skill->Data()->ID);
    EXPECT_EQ(LastSent<UnitLaunchSkillRequest>()->TargetObjID, 8u);
}

// He pushes the stick, and follows somebody in the same frame.
TEST_F(TestZone, OnGuardTheStickIsNotSent) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    player->SendUnitAxisAngle(1, 1, 1);
    player->SendUnitFolloweTarget(8, false, 1, 2, 3, 0);
    Frame(50);
    EXPECT_EQ(LastSent<UnitAxisAction>(), nullptr);
}

TEST_F(TestZone, OneReadyIsEnough) {
    const auto player = AddPlayer(7, {10, 10, GroundZ});
    player->SendReady();
    player->SendReady();
    EXPECT_EQ(sent.size(), 1u);
}

}  // namespace Varnis::Game3D::Slave::Layer
