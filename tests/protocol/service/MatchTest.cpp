/*
 * Checks teams and match rooms, above all the timed steps in which a room widens its search, adds
 * bots, offers to merge and gives up. The fixture replaces the timer: Room stores the next action
 * instead of running it, and Step runs it at once, so these tests need no waiting. The callbacks
 * write words into heard_, which records their order. The last test uses the real timer and
 * threads instead.
 */
#include <thread>

#include "framework/core/collections/ArrayList.h"
#include "protocol/messages/role/Roles.schema.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "protocol/service/GameMatchRoom.h"
#include "protocol/service/GameTeam.h"
#include "tests/protocol/data/Tables.h"

namespace Kavra::Data::Info {
namespace {

using namespace Varnis;
using State = GameMatchRoomState;

Ref<GameMember> Member(const Text& uuid, const Text& team = nullptr) {
    const auto role = MakeRef<QuenRoleInfo>();
    role->uuid = uuid;
    const Ref<GameMember> member = GameTeamProto::CreateGameMember(role, "logic", "session", 0, 0);
    member->GameTeamId = team;
    return member;
}

TEST(GameTeam, TheEarliestMemberLeads) {
    GameTeam team;
    team.Teamid = "t";
    team.MaxCount = 2;
    // An empty team is also a ready one.
    EXPECT_TRUE(team.IsEmpty() && team.IsAllReady());
    EXPECT_TRUE(team.AddGameTeamMember(Member("a")) && team.AddGameTeamMember(Member("b")));
    EXPECT_FALSE(team.AddGameTeamMember(Member("c")));
    team.ReElectLeader();
    EXPECT_EQ(team.GetLeader()->Role->uuid, "a");
    EXPECT_EQ(team.DelGameTeamMember("a")->GameTeamId, nullptr);
    EXPECT_EQ(team.DelGameTeamMember("a"), nullptr);
    EXPECT_TRUE(team.AddGameTeamMember(Member("d")));
    team.ReElectLeader();
    // "b" joined before "d", so it leads after "a" has left.
    EXPECT_EQ(team.GetLeader()->Role->uuid, "b");
    EXPECT_FALSE(team.IsAllReady());
    team.SetPrepare("d", true);
    // "b" was never prepared, so the leader does not hold the team up.
    EXPECT_TRUE(team.IsAllReady());

    const Ref<GameTeamData> data = team.CopyAsData();
    EXPECT_EQ(data->GameTeamMembers->Count(), 2);
    EXPECT_EQ((*data->GameTeamMembers->Find(2))->GameTeamId, "t");
    // A second call returns the same object, so its holders share one set of data.
    EXPECT_EQ(team.CopyAsData(), data);
}

class GameMatchRoomTest : public testing::Test {
protected:
    Ref<GameMatchRoom> Room(GameMatchRoom::Settings settings = {}) {
        settings.AddAICallback = [this](GameMatchRoom&) { heard_ += "ai "; };
        settings.TimeUpStopMatch = [this](GameMatchRoom&) { heard_ += "stop "; };
        // A test may bring its own merge callback; the other two are replaced in any case.
        if (!settings.MatchRoomCombinCallback)
            settings.MatchRoomCombinCallback = [this](GameMatchRoom&) { heard_ += "combine "; };
        return GameMatchProto::CreateGameMatchRoom(
            tables_, settings, [this](std::function<void()> action, std::chrono::milliseconds delay) {
                // Only the latest action is kept, so a second room takes over step_ from the
                // first.
                step_ = std::move(action);
                waited_ = delay.count();
            });
    }
    // Lets the time of the next step end.
    void Step() { std::exchange(step_, nullptr)(); }

    Tables tables_;
    std::function<void()> step_;
    std::int64_t waited_ = 0;
    std::string heard_;
};

TEST_F(GameMatchRoomTest, WaitsWidensMergesAndGivesUp) {
    tables_.Info->MatchCount = 8;
    const Ref<GameMatchRoom> room =
        Room({.RoomId = "r", .MatchInfoTemplateId = 5, .MatchRandomTemplateId = 5});
    EXPECT_EQ(waited_, 5000);
    room->AddGameMember(Member("a"));
    Step();
    // Each step widens the range further: 100 - 10 is 90 and 200 + 20 is 220, then 90 - 30 is 60.
    EXPECT_EQ(room->MinELO(), 90);
    EXPECT_EQ(room->MaxELO(), 220);
    EXPECT_EQ(heard_, "");
    Step();
    EXPECT_EQ(room->MinELO(), 60);
    // 8 places less one human and two bots leave 5. The next entry, 3, is the new total of bots
    // and not an addition, so 4 are left then.
    EXPECT_EQ(room->GetLeftMemberCount(), 5) << "two AIs";
    // This does not last: the third step has to open the room for merging again.
    room->StopCombineRoom();
    Step();
    EXPECT_EQ(room->GetLeftMemberCount(), 4) << "three AIs now";
    EXPECT_TRUE(room->CanCombine());
    EXPECT_EQ(room->GameMathRoomCombinSate(), GameMathRoomCombinSate::COMBING);
    EXPECT_EQ(waited_, 20000);
    Step();
    EXPECT_EQ(heard_, "ai ai combine stop ");
    EXPECT_EQ(step_, nullptr);
}

TEST_F(GameMatchRoomTest, FillsUpWithAI) {
    tables_.Random->InsertAI = ArrayOf({2});
    const Ref<GameMatchRoom> room = Room();
    // The second "b" is not added, so three of the four places are taken.
    for (const char* const uuid : {"a", "b", "b", "c"}) room->AddGameMember(Member(uuid));
    EXPECT_TRUE(room->IsOpen(1) && !room->IsOpen(2));
    Step();
    // Two bots are asked for but only one place is free, so the room stops at four members.
    EXPECT_EQ(room->GameMatchRoomState(), State::FULL);
    EXPECT_EQ(room->GetNotAICount(), 3);
    EXPECT_EQ(step_, nullptr) << "a full room takes no further step";
    room->DelGameMember("a");
    EXPECT_TRUE(room->IsFree());
}

TEST_F(GameMatchRoomTest, MergesFromItsCallback) {
    // This room is made first, so that step_ belongs to the second one and Step drives only that.
    const Ref<GameMatchRoom> other = Room();
    const Ref<GameMatchRoom> room =
        Room({.MatchRoomCombinCallback = [&](GameMatchRoom& merged) { merged.TranslateTo(*other); }});
    room->AddGameMember(Member("a"));
    tables_.Random->InsertAI = nullptr;
    // Step throws on an empty action, so the room must not finish before the third step.
    for (int step = 0; step < 3; ++step) Step();
    EXPECT_NE(other->GetGameMember("a"), nullptr);
    EXPECT_EQ(room->GetGameMember("a"), nullptr);
    EXPECT_EQ(step_, nullptr);
}

// The callbacks may refer to the owner of the room.
TEST_F(GameMatchRoomTest, LetsGoOfItsCallbacks) {
    const auto owner = std::make_shared<int>();
    const Ref<GameMatchRoom> room = Room({.MatchRoomCombinCallback = [owner](GameMatchRoom&) {}});
    // The test holds one reference and the stored callback the other. Dismiss has to drop the
    // callback while the room itself is still alive.
    EXPECT_EQ(owner.use_count(), 2);
    room->Dismiss();
    EXPECT_EQ(owner.use_count(), 1);
}

TEST_F(GameMatchRoomTest, SplitsTeamsAndDrawsMaps) {
    tables_.Info->MatchCount = 6;
    tables_.Random->InsertAI = ArrayOf({2});
    const Ref<GameMatchRoom> room = Room();
    room->AddGameMember(Member("a1", "a"));
    room->AddGameMember(Member("b1", "b"));
    room->AddGameMember(Member("a2", "a"));
    room->AddGameMember(Member("b2", "b"));
    Step();
    const Ref<GameMatchRoomData> data = room->CopyAsData();
    std::string sides;
    for (const Ref<GameMember>& member : *data->GameMembers)
        sides += std::to_string(member->DetsimFightTeamId);
    // Members a1, b1, a2, b2 keep their teams together as 2, 1, 2, 1, and the two bots bring each
    // side to three.
    EXPECT_EQ(sides, "212112");

    room->InitRandomMap();
    const Array<std::int32_t>& maps = *room->CopyAsData()->FixedMap;
    // Map ids 7, 8 and 9 are drawn in turn. 7 gives 51, 8 has no list, and 9 offers only 51, which
    // is used, and 52.
    EXPECT_EQ(maps[0], 51) << "52 is not for AI";
    EXPECT_EQ(maps[1], 0);
    EXPECT_EQ(maps[2], 0) << "none is left";
    EXPECT_EQ(room->GetRandomMapId("", maps), 0);
}

TEST(GameMatchRoomThreads, MayBeDismissedWhileItSteps) {
    // Never freed, since the last steps may still read them on other threads.
    static Tables& tables = *new Tables;
    // With no waits the steps follow at once. The row is changed before the first room exists,
    // since later other threads may read it.
    tables.Random->WaitTime = ArrayOf({0, 0, 0, 0});
    for (int round = 0; round < 50; ++round) {
        const Ref<GameMatchRoom> room = GameMatchProto::CreateGameMatchRoom(tables, {});
        room->AddGameMember(Member("a"));
        // The pause grows from 0 to 490 microseconds, so Dismiss meets the steps at different
        // points. The test has no expectations of its own; it fails by crashing or hanging.
        std::this_thread::sleep_for(std::chrono::microseconds(round * 10));
        room->Dismiss();
    }
}

}  // namespace
}  // namespace Kavra::Data::Info
