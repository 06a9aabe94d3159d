/*
 * Drives a client zone with messages, as a server would, and checks its state and the order of its
 * events. ProcessMessage only queues; the work happens in the next frame, and the fixture notes
 * each event as a line of text in `told`. The tests also cover requests with a time limit, batches
 * with broken messages, and zones that are disposed of by their own listeners or while another
 * thread is still sending. The last part does the same for a whole battle.
 */
#include <functional>
#include <gtest/gtest.h>
#include <thread>

#include "framework/core/util/Clock.h"
#include "framework/voxel/terrain/VoxelWorldManager.h"
#include "tests/framework/core/base/ErrorOf.h"
#include "tests/framework/core/threading/RecordedLog.h"
#include "tests/zone/replica/TestZone.h"
#include "zone/messages/SystemMessages.schema.h"
#include "zone/messages/UnitActions.schema.h"
#include "zone/replica/AbstractBattle.h"
#include "zone/replica/LayerFlag.h"
#include "zone/replica/LayerItem.h"

namespace Varnis::Game3D::Slave::Layer {

namespace {

// Null entries are kept, which one of the tests uses on purpose.
Ref<PackNotify> Pack(std::initializer_list<Ref<Protocol::NetMessage>> events) {
    const auto pack = MakeRef<PackNotify>();
    for (const auto& event : events) pack->events->Add(event);
    return pack;
}

// The item has 100 ms to live, which the checks of ExpireTimeMS build on.
Ref<AddItemEvent> AddItem(std::uint32_t id, std::int32_t templateID, const Vector3& pos) {
    const auto add = MakeRef<AddItemEvent>();
    add->Sync = MakeRef<SyncItemInfo>();
    add->Sync->ObjectID = id;
    add->Sync->TemplateID = templateID;
    add->Sync->pos = pos;
    add->Sync->ItemTotalTimeMS = 100;
    add->Sync->ItemExpireTimeMS = 100;
    return add;
}

Ref<RemoveObjectEvent> Remove(std::uint32_t id) {
    const auto remove = MakeRef<RemoveObjectEvent>();
    remove->object_id = id;
    return remove;
}

Ref<SyncEnvironmentVarEvent> SetVar(const char* key, std::int32_t value) {
    const auto set = MakeRef<SyncEnvironmentVarEvent>();
    set->Key = key;
    set->Value = value;
    return set;
}

// Notes all events of the zone.
class ZoneTest : public TestZone {
protected:
    // The listeners are added once the zone exists, so what happened while it entered the scene is
    // not noted. It may be called again in a test to get a new zone with new listeners.
    void SetUp() override {
        TestZone::SetUp();
        zone->ObjectEnter.Add([this](LayerZone&, const Ref<LayerZoneObject>& object) {
            told.push_back("enter " + object->ToString());
        });
        zone->ObjectLeave.Add([this](LayerZone&, const Ref<LayerZoneObject>& object) {
            // An object must already be disabled when others hear that it leaves. The question
            // mark would make the comparison fail if it were not.
            told.push_back("leave " + object->ToString() + (object->IsEnable() ? "?" : ""));
        });
        zone->DecorationChanged.Add([this](LayerZone&, const LayerEditorDecoration& decoration) {
            told.push_back(decoration.ToString() + (decoration.Enable() ? " opens" : " closes"));
        });
        zone->FlagTagChanged.Add([this](LayerZone&, const LayerFlag& flag) {
            told.push_back(flag.ToString() + " is " + flag.Tag().Str());
        });
        zone->MessageReceived.Add([this](LayerZone&, const Ref<Object>& message) {
            // Noted after the events that the message has caused, so the texts also show which
            // message led to what.
            told.push_back(std::string(message->GetType().Name()));
        });
    }

    // Hands over the notes and empties them, so each call returns only what is new since the last
    // one.
    std::vector<std::string> Told() { return std::exchange(told, {}); }

    std::vector<std::string> told;
};

using Texts = std::vector<std::string>;

}  // namespace

// Follows the state through single changes, a full update from the server and the passing of time.
TEST_F(ZoneTest, IsWhatItsMessagesSay) {
    const auto closed = MakeRef<DecorationChangedEvent>();
    closed->Name = "Fence";
    const auto tag = MakeRef<FlagTagChangedEvent>();
    tag->Name = "Gate";
    tag->Tag = "open";
    const auto objects = MakeRef<SyncObjectsEvent>();
    objects->Objects->Add(AddItem(21, 2, {5, 6, 0})->Sync);
    // Both changes are sent twice. The second one changes nothing, so it must only appear as a
    // message and not as another event.
    zone->ProcessMessage(
        Pack({AddItem(20, 1, {3, 4, 0}), objects, SetVar("round", 2), closed, closed, tag, tag}));
    zone->ProcessMessage(Remove(20));
    EXPECT_EQ(Told(), Texts{}) << "before the update";
    Frame(30);
    // The pack itself is not listed, only its contents in their order.
    EXPECT_EQ(Told(), (Texts{"enter [20]Apple", "AddItemEvent", "enter [21]Icicle", "SyncObjectsEvent",
                             "SyncEnvironmentVarEvent", "Fence closes", "DecorationChangedEvent",
                             "DecorationChangedEvent", "Gate is open", "FlagTagChangedEvent",
                             "FlagTagChangedEvent", "leave [20]Apple", "RemoveObjectEvent"}));
    EXPECT_EQ(zone->GetObject(20), nullptr);
    EXPECT_EQ(zone->GetEnvironmentVar("round"), Value(2));
    EXPECT_FALSE(zone->GetFlag<LayerEditorDecoration>("Fence")->IsStaticBlock());

    const auto item = zone->GetObject<LayerItem>(21);
    EXPECT_EQ(item->Position(), Vector3(5, 6, 0));
    // With cells of 4 by 4, the position (5, 6) is in the second cell of both axes. At x = 25 it
    // is the seventh cell, so the move below has to change the node.
    EXPECT_EQ(item->CurrentCellNode().SpaceCell(), zone->SpaceDiv()->GetSpaceCellNode(5, 6));
    // The server sends the whole state once more. The item only moves, and decorations that are not listed
    // open.
    objects->Objects->Clear();
    objects->Objects->Add(AddItem(21, 2, {25, 6, 0})->Sync);
    const auto flags = MakeRef<SyncFlagsEvent>();
    flags->ClosedDecorations->Add("Pond");
    // The tag is the same as before, but a full update tells of it anyway, unlike the repeated
    // single message above.
    flags->ChangedTags->Put("Gate", "open");
    zone->ProcessMessage(Pack({objects, flags}));
    Frame(30);
    EXPECT_EQ(Told(),
              (Texts{"SyncObjectsEvent", "Gate is open", "Fence opens", "Pond closes", "SyncFlagsEvent"}));
    EXPECT_EQ(item->CurrentCellNode().SpaceCell(), zone->SpaceDiv()->GetSpaceCellNode(25, 6));
    // The frame in which the item appears counts as well: 100 - 30 - 30 = 40. The 100 ms in the
    // second message must not start the time again.
    EXPECT_EQ(item->ExpireTimeMS(), 40) << "two frames, and no new time";
    Frame(30);
    Frame(30);
    // After four frames 120 ms have passed, but the values stop at 0 and 100.
    EXPECT_EQ(item->ExpireTimeMS(), 0);
    EXPECT_EQ(item->PassTimeMS(), 100);
}

// An id belongs to one object at a time. A newcomer replaces the old unit, except where the own
// player is concerned.
TEST_F(ZoneTest, WhoComesAgainTakesThePlaceOfTheOldOne) {
    const auto player = AddPlayer(7, {10, 10, 0.5f});
    AddUnit(8, 2, {12, 10, 0.5f});
    Told();
    AddUnit(8, 2, {14, 10, 0.5f});
    EXPECT_EQ(Told(), (Texts{"leave [8]Snowman", "enter [8]Snowman", "AddUnitEvent"}));
    // The player and the one Snowman that is left.
    EXPECT_EQ(zone->Units().Count(), 2);

    // The own player is not replaced by another unit with the same id. Only the server can remove him.
    AddUnit(7, 2, {14, 10, 0.5f});
    EXPECT_EQ(zone->GetUnit(7), player);
    Told();
    zone->ProcessMessage(Remove(7));
    // The second removal finds nobody. It is still heard as a message, but there is no second
    // leave.
    zone->ProcessMessage(Remove(7));
    Frame(30);
    EXPECT_EQ(Told(), (Texts{"leave " + player->ToString(), "RemoveObjectEvent", "RemoveObjectEvent"}));
    EXPECT_EQ(zone->Actor(), nullptr);
    EXPECT_EQ(zone->ActorID(), 0u);
    // The test still holds the player, so the object exists, but it must no longer be listed in
    // any cell.
    EXPECT_EQ(player->CurrentCellNode().SpaceCell(), nullptr);
}

namespace {
// The time of the test clock in ms. It stands outside the test so that the clock can be a lambda
// without captures.
std::int64_t now = 0;
}

// Three requests are made at time 0 with a limit of 3000 ms. One is answered, one sends a new
// request from its own callback, and one throws in it.
TEST_F(ZoneTest, RequestsEndWithAnAnswerOrWithoutOneInTime) {
    CUtils::SetTickClock([] { return now; });
    AddPlayer(7, {10, 10, 0.5f});
    // Lets the zone send what it has to send after the player was added, so that only the requests
    // are counted later.
    Frame(2000);
    sent.clear();
    Texts ends;
    const auto again = [&ends](const LayerZone::Request&) { ends.push_back("asked again"); };
    const auto ask = [&](const char* name) {
        const auto request = MakeRef<UnitLaunchSkillRequest>();
        // The name is copied because the callback runs long after `ask` has returned. The other
        // captures live as long as the test.
        const auto end = [&, name](const LayerZone::Request& ended) {
            ends.push_back(name + std::string(ended.IsTimeOut() ? " late" : " answered"));
            EXPECT_EQ(ended.IsTimeOut(), ended.ResponseMessage() == nullptr);
            // Sends a request while the zone is busy ending others, so the list of requests
            // changes during that work.
            if (name == std::string("first"))
                zone->SendRequest(MakeRef<UnitLaunchSkillRequest>(), again, 3000);
            if (name == std::string("third")) throw Exception("An error of its listener");
        };
        zone->SendRequest(request, end, 3000);
        return request->MessageID();
    };
    // An answer finds its request by the message id alone. The notes are emptied first and the
    // frame has no length, so only the answer itself can show up.
    const auto answer = [&](std::int32_t id) {
        const auto response = MakeRef<UnitLaunchSkillResponse>();
        response->object_id = 7;
        response->SetMessageID(id);
        zone->ProcessMessage(response);
        Told();
        Frame(0);
        EXPECT_EQ(Told(), Texts{"UnitLaunchSkillResponse"}) << "the player hears of it, too";
    };
    const std::int32_t first = ask("first"), second = ask("second");
    // Ids are given out in order.
    EXPECT_EQ(second, first + 1);
    EXPECT_EQ(sent.size(), 2u);
    ask("third");
    answer(second);
    EXPECT_EQ(ends, Texts{"second answered"});
    // Exactly 3000 ms are still in time; the requests end at 3001.
    now = 3000;
    Frame(2000);
    EXPECT_EQ(ends, Texts{"second answered"}) << "just in time";
    // Drops older log lines, so that only the error of the next frame is compared.
    RecordedLog::Take();
    now = 3001;
    Frame(2000);
    // Both end in the same frame in the order they were made. The exception of the third is logged
    // and does not reach the caller of the frame.
    EXPECT_EQ(ends, (Texts{"second answered", "first late", "third late"}));
    EXPECT_EQ(RecordedLog::Take(), Texts{"ERROR ZoneLayer.Request - An error of its listener"});
    // This answer comes after its request has ended. The message is heard, but the callback does
    // not run again.
    answer(first);
    EXPECT_EQ(ends.size(), 3u);
    // The new request was made at 3001, so its limit is 6001.
    now = 6002;
    Frame(2000);
    EXPECT_EQ(ends.back(), "asked again");

    const auto pong = MakeRef<Pong>();
    // The ping is the present time of the clock minus the time in the message.
    pong->ClientTimeDayOfMS = now - 120;
    zone->ProcessMessage(pong);
    Frame(0);
    EXPECT_EQ(zone->CurrentPing(), 120);
    // The clock is global, so the real one has to come back for other tests.
    CUtils::SetTickClock(nullptr);
}

// A broken message costs the rest of its batch, but not the zone. The next frame has to work as
// usual.
TEST_F(ZoneTest, GoesOnAfterMessagesThatMakeNoSense) {
    const auto again = MakeRef<ClientEnterScene>();
    again->sceneID = 2;
    const auto nowhere = MakeRef<SyncFlagsEvent>();
    nowhere->ChangedTags = nullptr;
    const auto unnamed = SetVar("a", 1);
    unnamed->Key = nullptr;
    // A second scene, a missing list, a missing key, an event without its data and no message at
    // all.
    for (const Ref<Object>& broken : {Ref<Object>(again), Ref<Object>(nowhere), Ref<Object>(unnamed),
                                      Ref<Object>(MakeRef<AddUnitEvent>()), Ref<Object>()}) {
        zone->ProcessMessage(SetVar("round", 1));
        zone->ProcessMessage(broken);
        zone->ProcessMessage(SetVar("round", 2));
        // The error comes out of the frame and not out of ProcessMessage, which only queues.
        EXPECT_ANY_THROW(Frame(30));
        EXPECT_EQ(zone->GetEnvironmentVar("round"), Value(1)) << "the rest of the batch is lost";
        zone->ProcessMessage(SetVar("round", 3));
        Frame(30);
        EXPECT_EQ(zone->GetEnvironmentVar("round"), Value(3));
    }

    // Messages about unknown objects are ignored.
    const auto lost = MakeRef<UnitJumpEvent>();
    lost->object_id = 99;
    RecordedLog::Take();
    // Inside a pack, null is skipped, while a null message on its own fails as shown above. The
    // variable at the end proves that the rest of the pack was still handled.
    zone->ProcessMessage(Pack({nullptr, lost, SetVar("round", 4)}));
    Frame(30);
    EXPECT_EQ(RecordedLog::Take(),
              Texts{"WARNNING ZoneClient - Can not find object : 99 Orbel.Data.Message.UnitJumpEvent"});
    EXPECT_EQ(zone->GetEnvironmentVar("round"), Value(4));
    // An unknown template gives no item, and no error either.
    zone->ProcessMessage(AddItem(20, 99, {}));
    Frame(30);
    EXPECT_EQ(zone->Items().Count(), 0) << "there is no such template";
}

// Any listener may dispose of the zone and drop the last reference to it. After that, no other listener may
// be called.
TEST_F(ZoneTest, EndsInTheMiddleOfAFrame) {
    using End = std::function<void()>;
    // Each entry adds a listener at another point of the frame. They look up `zone` only when
    // called, so each round gets the new one.
    const std::vector<std::pair<const char*, std::function<void(const End&)>>> places = {
        {"a task", [&](const End& end) { zone->QueueTask([end](LayerZone&) { end(); }); }},
        {"a message", [&](const End& end) { zone->MessageReceived.Add([end](auto&&...) { end(); }); }},
        {"somebody enters", [&](const End& end) { zone->ObjectEnter.Add([end](auto&&...) { end(); }); }},
        {"somebody leaves", [&](const End& end) { zone->ObjectLeave.Add([end](auto&&...) { end(); }); }},
        {"a unit updates",
         [&](const End& end) { zone->GetUnit(8)->OnActionChanged.Add([end](auto&&...) { end(); }); }},
        {"a timer", [&](const End& end) { zone->AddTimeDelayMS(1, [end](TimeTaskMS&) { end(); }); }},
    };
    for (const auto& [place, listen] : places) {
        SCOPED_TRACE(place);
        // The last round has left no zone, so this builds a new one for the next place.
        SetUp();
        AddUnit(8, 2, {12, 10, 0.5f});
        AddUnit(9, 2, {14, 10, 0.5f});
        int ends = 0, others = 0;
        listen([&] {
            ++ends;
            // The reference is taken before the last Ref of the test goes away. From then on only
            // the running frame keeps the zone alive, and it has to do so until this listener
            // returns.
            LayerZone& ended = *zone;
            zone = nullptr;
            ended.Dispose();
            // Calls to a zone that was disposed of must do nothing: the message is dropped and
            // there is no timer.
            ended.ProcessMessage(SetVar("round", 1));
            EXPECT_EQ(ended.AddTimeDelayMS(1, nullptr), nullptr);
        });
        // This timer is due after all others.
        zone->QueueTask([&](LayerZone& one) { one.AddTimeDelayMS(1, [&](TimeTaskMS&) { ++others; }); });
        const auto state = MakeRef<UnitForceSyncStateEvent>();
        state->object_id = 8;
        state->UnitMainState = static_cast<std::uint8_t>(UnitActionStatus::Chaos);
        // The pack sets off the remaining places: the item enters and leaves, and the new state
        // changes the action of unit 8.
        zone->ProcessMessage(Pack({AddItem(20, 1, {}), Remove(20), state}));
        // Watches the zone without keeping it alive. A normal Ref would hide whether the last
        // reference is really gone.
        const std::weak_ptr<LayerZone> watched = zone.Shared();
        LayerZone& running = *zone;
        running.BeginUpdate(30);
        // The listener may already have run in BeginUpdate. In that case the zone is gone and
        // `running` must not be touched.
        if (!watched.expired()) running.Update();
        // Several places would be reached more than once in this frame, such as the listener for
        // messages, so this also shows that the zone stops at once.
        EXPECT_EQ(ends, 1);
        EXPECT_EQ(others, 0);
        EXPECT_TRUE(watched.expired());
    }
}

// Messages may arrive at any time, even while the zone is disposed of.
TEST(ZoneThreads, BringMessagesAtAnyTime) {
    // A bare zone without a scene or a listener is enough, since only the queues matter here.
    const auto zone =
        MakeRef<LayerZone>(Orbel::Data::ZoneEditor::EditorTemplates::Create("nowhere", true), nullptr);
    // The lambda holds its own Ref, so the zone exists until this thread has ended, whatever the
    // other one does.
    std::thread network([zone] {
        for (int i = 0; !zone->IsDisposed(); ++i) {
            zone->ProcessMessage(SetVar("round", i));
            zone->QueueTask([](LayerZone&) {});
        }
    });
    // Goes on until the first variable has arrived, so the other thread is surely sending when the
    // zone is disposed of.
    while (zone->GetEnvironmentVar("round") == Value()) {
        zone->BeginUpdate(30);
        zone->Update();
    }
    zone->Dispose();
    network.join();
}

// Areas are widened to the cells that they touch, and positions are looked up by cell.
TEST_F(ZoneTest, AreasCoverWholeCells) {
    // 8 by 6 around (12, 20) becomes whole cells with a side of 4.
    const auto area = zone->GetFlag<LayerEditorArea>("Market");
    // Along x the area reaches from 8 to 16, and as 16 already belongs to the cell from 16 to 20,
    // it ends at 20. Along y it reaches from 17 to 23, which becomes 16 to 24.
    EXPECT_EQ(area->AABB(), Geometry::BoundingBox(8.0f, 16.0f, -0.5f, 20.0f, 24.0f, 1.5f));
    EXPECT_EQ(zone->GetAreaByPos({19, 23, 0}), area.Get());
    // The upper border is not part of the area, as 20 belongs to the next cell.
    EXPECT_EQ(zone->GetAreaByPos({20, 20, 0}), nullptr);

    // A plain LayerZone, because the one of the fixture would remove the areas and so avoid the
    // error.
    const auto uncut = MakeRef<LayerZone>(zone->DataRoot(), nullptr);
    const auto enter = MakeRef<ClientEnterScene>();
    enter->sceneID = 1;
    enter->spaceDivW = 1;
    EXPECT_EQ(ErrorOf([&] { uncut->PreQueueEvent(enter); }), "The zone has no cells for the area Market.");
    EXPECT_FALSE(uncut->IsLoaded());
}

// The scenes of data/, on the ground that the build has made for them.
TEST_F(ZoneTest, TheFactoryFindsTheGround) {
    // Replaces the factory of the fixture, which would give its artificial ground to each scene.
    ZoneSlaveFactory::SetFactory(MakeRef<ZoneSlaveFactory>());
    Voxel::Data::VoxelWorldManager::Instance();
    ZoneSlaveFactory::GameEditorRoot = "build/art";
    for (const std::int32_t scene : {1, 2}) {
        const auto real = ZoneSlaveFactory::Factory().CreateClientZoneLayer(zone->DataRoot(), nullptr);
        const auto enter = MakeRef<ClientEnterScene>();
        enter->sceneID = scene;
        enter->spaceDivW = 18;
        real->PreQueueEvent(enter);
        const auto* const start = real->FindFlagWithAbility<LayerEditorRegion, PlayerStartAbilityData>();
        ASSERT_NE(start, nullptr);
        Vector3 place = start->Position();
        // The start of the players has to be a place where one can stand, which also shows that
        // ground and scene fit together.
        EXPECT_TRUE(real->Terrain3D()->TryMoveTo(place));
    }
}

// The player is also a unit for GetUnit, but must not be counted as a LayerUnit here: two, not
// three.
TEST_F(ZoneTest, CountsObjectsUnderTheirOwnClass) {
    AddPlayer(1, {5, 5, GroundZ});
    AddUnit(2, 2, {9, 9, GroundZ});
    AddUnit(3, 2, {9, 9, GroundZ});
    const std::string counts = LayerObject::Alloc().ToString();
    EXPECT_NE(counts.find("/ 1 = LayerPlayer\n"), std::string::npos) << counts;
    EXPECT_NE(counts.find("/ 2 = LayerUnit\n"), std::string::npos) << counts;
}

namespace {

// The least that a battle needs: no network, and actions go nowhere.
class Battle : public Runtime::AbstractBattle {
public:
    explicit Battle(const Ref<EditorTemplates>& root) : AbstractBattle(root, "Battle") {}
    bool IsNet() const override { return false; }
    std::int64_t RecvPackages() const override { return 0; }
    std::int64_t SendPackages() const override { return 0; }
    void SendAction(const Ref<BattleAction>& /*action*/) override {}
};

}  // namespace

// The counterpart of the test above for a battle: a task drops the last Ref and disposes of it
// during Update.
TEST_F(ZoneTest, ATaskMayLetGoOfTheBattle) {
    Ref<Battle> battle = MakeRef<Battle>(zone->DataRoot());
    // Held separately, so that the zone can still be asked after the battle is gone.
    const Ref<LayerZone> kept = battle->Layer();
    int later = 0;
    battle->QueueTask([&](Runtime::AbstractBattle& one) {
        // The task goes on using `one` after this, so Update has to keep the battle alive while
        // its tasks run.
        battle = nullptr;
        one.Dispose();
        one.QueueTask([&](auto&) { ++later; });
    });
    // Already queued when the first task runs. Neither this one nor the task added after Dispose
    // may be called.
    battle->QueueTask([&](auto&) { ++later; });
    battle->Update();
    EXPECT_EQ(later, 0);
    EXPECT_TRUE(kept->IsDisposed());
    kept->SendAction(nullptr);  // there is no connection any more
}

}  // namespace Varnis::Game3D::Slave::Layer
