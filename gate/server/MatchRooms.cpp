#include "gate/server/MatchRooms.h"

#include <algorithm>
#include <chrono>
#include <ranges>
#include <set>
#include <utility>

#include "framework/core/util/Guid.h"
#include "gate/server/MatchWait.schema.h"
#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "gate/server/Referees.h"
#include "gate/server/Skills.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "tables/sheets/RaceRows.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Proto::QuenRaceInfo;
using Kavra::Data::Table::Data::MatchRandom;

namespace Gate::Server {

namespace {

constexpr std::int32_t kUsualBand = 2;
const TimeSpan kTimeToCreate = TimeSpan::FromSeconds(15);
// How many times all clients are asked.
constexpr int kMostTries = 8;
// A race has one match, and another one when those who came first have left before the others. Each costs a
// referee, so nobody may begin matches without a pause.
const TimeSpan kBetweenReferees = TimeSpan::FromSeconds(1);
// A race is closed after this time, so that players whose clients have lost the battle are free again.
const TimeSpan kLongestRace = TimeSpan::FromMinutes(30);

bool IsWithin(const Ref<Array<std::int32_t>>& range, std::int32_t value) {
    return (*range)[0] <= value && value <= (*range)[1];
}

Ref<CLGameMatchRoomNty> NotifyOf(const Ref<GameMatchRoomData>& room) {
    auto notify = MakeRef<CLGameMatchRoomNty>();
    notify->GameMatchRoomData = room;
    return notify;
}

Ref<GameMatchRoomData> ForClients(GameMatchRoom& room) {
    auto data = MakeRef<GameMatchRoomData>(*room.CopyAsData());
    auto members = MakeRef<ArrayList<Ref<GameMember>>>();
    for (const Ref<GameMember>& member : *data->GameMembers) members->Add(MatchRooms::ForOthers(*member));
    data->GameMembers = members;
    return data;
}

}  // namespace

struct MatchRooms::Room {
    Text Id;
    std::int32_t Kind;  // the id of its row in the sheet T_Team
    GameMode Mode;
    Ref<MatchRandom> Band;
    Ref<GameMatchRoom> Members;
    std::vector<Party> Parties;

    std::vector<Text> Humans;  // in the order in which they came, without those who have left the race
    std::set<Text> Asked;
    int Tries = 0;
    ServerClock::Timer Timer = 0;

    bool IsRacing = false;
    std::set<Text> Entered;
    std::set<Text> Finished;
    // The data of the room when the race began.
    Ref<GameMatchRoomData> Racing;
    // The callback that waits for a referee.
    std::function<void(Referee referee)> Call;
    DateTime NextReferee;  // when he may come

    // Curling has one round with two sides.
    bool IsCurling() const { return Mode == GameMode::CURLING || Mode == GameMode::CLUBCURLING; }
};

MatchRooms::MatchRooms(Lobby& lobby) : lobby_(lobby) {}
MatchRooms::~MatchRooms() = default;

Ref<GameMember> MatchRooms::MemberOf(const Player& player) {
    const std::int32_t score = player.Look<QuenRaceInfo>().segmentScore;
    return GameTeamProto::CreateGameMember(player.Role, nullptr, nullptr, score, score);
}

Ref<GameMember> MatchRooms::ForOthers(const GameMember& member) {
    auto shown = MakeRef<GameMember>(member);
    shown->Role = Server::ForOthers(*member.Role);
    return shown;
}

MatchRooms::Room* MatchRooms::RoomOf(const Text& roleId) const {
    const auto found = byRole_.find(roleId);
    return found == byRole_.end() ? nullptr : found->second;
}

bool MatchRooms::IsIn(const Text& roomId, const Text& roleId) const {
    const Room* const room = RoomOf(roleId);
    return room != nullptr && room->Id == roomId;
}

bool MatchRooms::IsWaiting(const Text& roleId) const {
    const Room* const room = RoomOf(roleId);
    return room != nullptr && !room->IsRacing;
}

bool MatchRooms::IsRacing(const Text& roleId) const {
    const Room* const room = RoomOf(roleId);
    return room != nullptr && room->IsRacing;
}

bool MatchRooms::IsRunning(const Text& roleId) const {
    return IsRacing(roleId) && !RoomOf(roleId)->Finished.contains(roleId);
}

void MatchRooms::HasFinished(const Text& roleId) {
    if (!IsRacing(roleId)) return;
    RoomOf(roleId)->Finished.insert(roleId);
    Matches::TellState(lobby_, roleId);
}

// ---- Gathering

void MatchRooms::Enter(Party party) {
    std::vector<Text> ids;
    for (const Ref<GameMember>& member : party.Members) ids.push_back(member->Role->uuid);
    for (const Text& id : ids)
        if (!LeaveQueue(id)) LeaveRace(id);
    Room& room = RoomFor(party);
    for (const Ref<GameMember>& member : party.Members) room.Members->AddGameMember(member);
    for (const Text& id : ids) {
        room.Humans.push_back(id);
        byRole_[id] = &room;
        if (Player* const player = lobby_.Players.Find(id)) player->Get<MatchWait>().IsWaiting = true;
    }
    room.Parties.push_back(std::move(party));
    for (const Text& id : ids) Matches::TellState(lobby_, id);
    Changed(room);
}

// The highest level and rating of a party count, so that nobody takes strong friends along to beginners.
MatchRooms::Room& MatchRooms::RoomFor(const Party& party) {
    std::int32_t level = 0, rating = 0;
    for (const Ref<GameMember>& member : party.Members) {
        level = std::max(level, member->Role->Level);
        rating = std::max(rating, member->ELO);
    }
    for (const auto& room : rooms_ | std::views::values) {
        if (!room->IsRacing && room->Kind == party.Kind->Id && room->Mode == party.GameMode &&
            IsWithin(room->Band->Level, level) && room->Members->MinELO() <= rating &&
            rating <= room->Members->MaxELO() &&
            room->Members->IsOpen(static_cast<std::int32_t>(party.Members.size())))
            return *room;
    }
    const auto band = lobby_.Tables().GetMatchRandomByRoleLevelAndELO(level, rating);
    return Open(party, band != nullptr ? band : lobby_.Tables().GetMatchRandom(kUsualBand));
}

MatchRooms::Room& MatchRooms::Open(const Party& party, const Ref<MatchRandom>& band) {
    const Text id = CUtils::NewGuid();
    Room& room = *(rooms_[id] = std::make_unique<Room>());
    room.Id = id;
    room.Kind = party.Kind->Id;
    room.Mode = party.GameMode;
    room.Band = band;
    const auto callback = [&](Action action) {
        return [call = With(room, action)](GameMatchRoom&) { call(); };
    };
    const auto& maps = party.Kind->FixedMap;
    room.Members = GameMatchProto::CreateGameMatchRoom(
        lobby_.Tables(),
        {.RoomId = id,
         .MatchInfoTemplateId = party.Kind->MatchInfo,
         .MatchRandomTemplateId = band->Id,
         .TeamType = party.Kind->Type,
         .FixedMap = maps != nullptr && maps->Count() > 0 ? maps : nullptr,
         .GameMode = party.GameMode,
         .PlayerNumMode = party.PlayerNumMode,
         .MatchRoomCombinCallback = callback(&MatchRooms::Merge),
         .AddAICallback = callback(&MatchRooms::Changed),
         .TimeUpStopMatch = callback(&MatchRooms::GiveUp)},
        [&clock = lobby_.Clock](std::function<void()> action, std::chrono::milliseconds delay) {
            clock.After(TimeSpan::FromMilliseconds(delay.count()), std::move(action));
        });
    room.Members->SetDetsimAppId(battleServer_);
    return room;
}

std::function<void()> MatchRooms::With(const Room& room, Action action) {
    return [this, id = room.Id, action] {
        const auto found = rooms_.find(id);
        if (found != rooms_.end()) (this->*action)(*found->second);
    };
}

void MatchRooms::Changed(Room& room) {
    if (room.Members->GameMatchRoomState() == GameMatchRoomState::FULL) {
        room.Members->InitRandomMap();
        room.Members->SetGameMatchRoomState(GameMatchRoomState::WAITING);
    }
    updates_.Tell(room.Id, With(room, &MatchRooms::TellNews));
}

// Those in a full room hear of it first, and are then asked for the battle.
void MatchRooms::TellNews(Room& room) {
    Push(room, NotifyOf(ForClients(*room.Members)));
    if (room.Members->GameMatchRoomState() == GameMatchRoomState::WAITING && room.Tries == 0)
        AskForBattle(room);
}

bool MatchRooms::LeaveQueue(const Text& roleId) {
    if (!IsWaiting(roleId)) return false;
    Room& room = *RoomOf(roleId);
    const auto found = std::ranges::find_if(room.Parties, [&](const Party& party) {
        return std::ranges::any_of(party.Members,
                                   [&](const auto& member) { return member->Role->uuid == roleId; });
    });
    const Party party = std::move(*found);
    room.Parties.erase(found);
    std::vector<Text> ids;
    for (const Ref<GameMember>& member : party.Members) {
        const Text& id = ids.emplace_back(member->Role->uuid);
        room.Members->DelGameMember(id);
        std::erase(room.Humans, id);
        byRole_.erase(id);
        EndWait(id, NotifyOf(nullptr));
    }
    if (room.Humans.empty())
        Close(room);
    else
        Changed(room);
    party.OnOver();
    for (const Text& id : ids) Matches::TellState(lobby_, id);
    return true;
}

// Moves all humans of this room to another one, if one suits them. The other room gets its bots by itself.
void MatchRooms::Merge(Room& room) {
    const auto count = static_cast<std::int32_t>(room.Humans.size());
    const auto found = std::ranges::find_if(rooms_, [&](const auto& entry) {
        const Room& other = *entry.second;
        return &other != &room && !other.IsRacing && other.Kind == room.Kind && other.Mode == room.Mode &&
               other.Members->MinELO() <= room.Members->MaxELO() &&
               room.Members->MinELO() <= other.Members->MaxELO() && other.Members->IsOpen(count);
    });
    if (found == rooms_.end()) return;
    Room& other = *found->second;
    for (const Party& party : room.Parties)
        for (const Ref<GameMember>& member : party.Members) other.Members->AddGameMember(member);
    for (const Text& id : room.Humans) byRole_[id] = &other;
    std::ranges::move(room.Humans, std::back_inserter(other.Humans));
    std::ranges::move(room.Parties, std::back_inserter(other.Parties));
    room.Humans.clear();
    Close(room);
    Changed(other);
}

void MatchRooms::GiveUp(Room& room) {
    for (const Text& id : room.Humans) EndWait(id, MakeRef<CLGameMatchRoomStopMatchNty>());
    const std::vector<Party> parties = std::move(room.Parties);
    Close(room);
    for (const Party& party : parties) party.OnOver();
}

void MatchRooms::Close(Room& room) {
    const std::vector<Text> humans = std::move(room.Humans);
    for (const Text& id : humans) byRole_.erase(id);
    lobby_.Clock.Cancel(room.Timer);
    if (room.Call) room.Call(nullptr);
    room.Members->Dismiss();
    rooms_.erase(Text(room.Id));
    for (const Text& id : humans) Matches::TellState(lobby_, id);
}

// ---- The battle

void MatchRooms::AskForBattle(Room& room) {
    // After enough tries the room gives up, since the players' windows have no way back any more.
    if (room.Tries++ == kMostTries) return GiveUp(room);
    for (const Text& id : room.Humans)
        if (const Player* const player = lobby_.Players.Find(id)) AskForBattle(room, *player);
    room.Timer = lobby_.Clock.After(kTimeToCreate, With(room, &MatchRooms::AskForBattle));
}

void MatchRooms::AskForBattle(Room& room, const Player& player) {
    if (!player.IsInGame()) return;
    room.Asked.insert(player.Id());
    player.Push(MakeRef<CLGameMatchRoomCreateDetsimRoomNty>());
}

bool MatchRooms::HasCreatedBattle(const Text& roleId) {
    Room* const room = RoomOf(roleId);
    if (room == nullptr || !room->Asked.contains(roleId)) return false;
    if (!room->IsRacing) Begin(*room);
    return true;
}

void MatchRooms::Begin(Room& room) {
    lobby_.Clock.Cancel(room.Timer);
    room.Timer = lobby_.Clock.After(kLongestRace, With(room, &MatchRooms::EndRace));
    room.IsRacing = true;
    room.Members->SetGameMatchRoomState(GameMatchRoomState::GAME);
    updates_.TellLate(room.Id);
    room.Racing = ForClients(*room.Members);
    if (room.Humans.size() > 1) Push(room, MakeRef<CLGameMatchRoomStartGameNty>());

    const auto maps = room.Racing->FixedMap->AsSpan();
    const std::vector<Text> humans = room.Humans;
    std::vector<std::int32_t> passing;
    if (const auto& rounds = room.Band->MatchMapId)
        for (const std::int32_t round : *rounds)
            passing.push_back(lobby_.Tables().GetMatchMap(round)->MapPassCount);
    const std::vector<Party> parties = std::exchange(room.Parties, {});
    for (const Party& party : parties) {
        const RaceBegan news{.GameMode = party.GameMode,
                             .PlayerNumMode = party.PlayerNumMode,
                             .TeamTemplate = party.Kind->Id,
                             .Maps = {maps.begin(), room.IsCurling() ? maps.begin() + 1 : maps.end()},
                             .Members = room.Racing->GameMembers->Count(),
                             .Racers = humans,
                             .Passing = passing};
        for (const Ref<GameMember>& member : party.Members) {
            Player* const player = lobby_.Players.Find(member->Role->uuid);
            if (player == nullptr) continue;
            lobby_.On<RaceBegan>()(*player, news);
        }
        party.OnOver();
    }
    SendReferee(room);
    for (const Text& id : humans) {
        // Players who are not connected learn it when they come back, or that the race is over.
        Player* const player = lobby_.Players.Find(id);
        if (player != nullptr && player->IsInGame()) player->Get<MatchWait>().IsWaiting = false;
        Matches::TellState(lobby_, id);
    }
}

void MatchRooms::SendReferee(const Text& roomId, std::function<void(Referee)> answer) {
    const auto found = rooms_.find(roomId);
    if (found == rooms_.end()) return answer(nullptr);
    // The battle room that still waits has ended.
    if (const auto former = std::exchange(found->second->Call, std::move(answer))) former(nullptr);
    SendReferee(*found->second);
}

void MatchRooms::SendReferee(Room& room) {
    if (!room.IsRacing || !room.Call || lobby_.Clock.Now() < room.NextReferee) return;
    room.NextReferee = lobby_.Clock.Now() + kBetweenReferees;
    lobby_.Clock.After(kBetweenReferees, With(room, &MatchRooms::SendReferee));
    Referees::Match match{.Room = room.Racing, .Skills = {}};
    std::map<std::int32_t, Text> people;
    for (const Text& id : room.Humans) {
        const Player* const player = lobby_.Players.Find(id);
        if (player == nullptr) continue;
        const std::int32_t number = std::stoi(player->Role->digitID.Str());
        match.Skills[number] = Skills::InRace(*player);
        people[number] = id;
    }
    const auto hear = [this, roomId = room.Id, people](std::int32_t number, const RoundPlayed& round) {
        const auto known = people.find(number);
        Player* const player = known != people.end() && IsIn(roomId, known->second)
                                   ? lobby_.Players.Find(known->second)
                                   : nullptr;
        if (player != nullptr) lobby_.On<RoundPlayed>()(*player, round);
    };
    lobby_.Get<Referees>().Send(std::move(match), hear, std::exchange(room.Call, nullptr));
}

bool MatchRooms::HasEnteredBattle(const Text& roleId) {
    if (!IsRacing(roleId)) return false;
    RoomOf(roleId)->Entered.insert(roleId);
    return true;
}

bool MatchRooms::IsExpectedInBattle(const Text& roleId) const {
    return IsRacing(roleId) && !RoomOf(roleId)->Entered.contains(roleId);
}

bool MatchRooms::LeaveRace(const Text& roleId, bool isExcused) {
    if (!IsRacing(roleId)) return false;
    Room& room = *RoomOf(roleId);
    isExcused = isExcused || !room.Entered.contains(roleId);
    std::erase(room.Humans, roleId);
    byRole_.erase(roleId);
    if (room.Humans.empty()) Close(room);
    Matches::TellState(lobby_, roleId);
    if (Player* const player = lobby_.Players.Find(roleId))
        lobby_.On<RaceLeft>()(*player, RaceLeft{isExcused});
    return true;
}

// Closes a room whose race has lasted too long. That is nobody's doing, so all are excused.
void MatchRooms::EndRace(Room& room) {
    const std::vector<Text> humans = room.Humans;
    for (const Text& id : humans) LeaveRace(id, true);
}

void MatchRooms::ComeBack(Player& player) {
    Room* const room = RoomOf(player.Id());
    const bool hasWaited =
        std::exchange(player.Get<MatchWait>().IsWaiting, room != nullptr && !room->IsRacing);
    if (room == nullptr) {
        // Without a wait, a client keeps the room of its last race, which the window of the results reads.
        if (hasWaited) player.Push(NotifyOf(nullptr));
        return;
    }
    player.Push(NotifyOf(room->IsRacing ? room->Racing : ForClients(*room->Members)));
    if (room->IsRacing && !room->Entered.contains(player.Id()))
        player.Push(MakeRef<CLGameMatchRoomStartGameNty>());
    if (room->Members->GameMatchRoomState() == GameMatchRoomState::WAITING) AskForBattle(*room, player);
}

// ---- Pushes

bool MatchRooms::PushToRace(const Text& roleId, const Ref<Object>& notify) const {
    if (!IsRacing(roleId)) return false;
    Push(*RoomOf(roleId), notify);
    return true;
}

void MatchRooms::EndWait(const Text& roleId, const Ref<Object>& notify) {
    Player* const player = lobby_.Players.Find(roleId);
    if (player == nullptr || !player->IsInGame()) return;
    player->Get<MatchWait>().IsWaiting = false;
    player->Push(notify);
}

void MatchRooms::Push(const Room& room, const Ref<Object>& notify) const {
    for (const Text& id : room.Humans) PushTo(id, notify);
}

void MatchRooms::PushTo(const Text& roleId, const Ref<Object>& notify) const {
    if (const Player* const player = lobby_.Players.Find(roleId)) player->Push(notify);
}

}  // namespace Gate::Server
