#include "gate/server/MatchRooms.h"

#include "gate/server/Matches.h"
#include "gate/server/News.h"
#include "gate/server/Services.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "protocol/messages/match/Matches.schema.h"
#include "tables/sheets/KnownNumbers.h"
#include "tables/sheets/RaceRows.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;

namespace Gate::Server {

namespace {

constexpr std::int32_t ERROR = Varnis::Protocol::Response::CODE_ERROR;

std::int32_t OkIf(bool isDone) {
    return isDone ? OK : ERROR;
}

MatchRooms& RoomsOf(const Player& player) {
    return player.Lobby().Get<MatchRooms>();
}

// ---- The queue

// A client that asks without waiting has missed the end of its wait, so it is told again.
std::int32_t StopWaiting(Player& player) {
    MatchRooms& rooms = RoomsOf(player);
    if (rooms.LeaveQueue(player.Id())) return OK;
    if (!rooms.IsRacing(player.Id())) player.Push(MakeRef<CLGameMatchRoomNty>());
    return ERROR;
}

std::int32_t LeaveQueue(Player& player, const CLLeaveMatchReq&, CLLeaveMatchRsp&) {
    return StopWaiting(player);
}

std::int32_t CancelMatch(Player& player, const Match_ClientCancelMatchRequest&,
                         Match_ClientCancelMatchResponse&) {
    return StopWaiting(player);
}

// Enters the queue without a team.
std::int32_t EnterAlone(Player& player, const Match_ClientSingleMatchRequest& request,
                        Match_ClientSingleMatchResponse& answer) {
    const std::int32_t kind =
        request.isSingleBinghu ? Kavra::Data::Teams::kCurling : Kavra::Data::Teams::kRace;
    const GameMode mode = request.isSingleBinghu ? GameMode::CURLING : GameMode::REST;
    const std::int32_t code = Matches::MayStart(player, {&player}, mode, kind, answer);
    if (code != OK) return code;
    RoomsOf(player).Enter({
        .Members = {MatchRooms::MemberOf(player)},
        .Kind = player.Lobby().Tables().GetGameTeamTemplate(kind),
        .GameMode = mode,
        .PlayerNumMode = PlayerNumMode::SINGLE,
        .OnOver = [] {},
    });
    return OK;
}

// Battles begin at once on this machine, so nobody has to wait in a queue for one.
std::int32_t GetWaitingRank(Player& player, const CLGetWaitingRankReq&, CLGetWaitingRankRsp& answer) {
    if (!RoomsOf(player).IsWaiting(player.Id())) return ERROR;
    answer.Rank = 0;
    player.Push(MakeRef<CLGameMatchRoomWaitingDetsimNty>());
    return OK;
}

// ---- The battle

std::int32_t CreatedBattle(Player& player, const CLMatchCreateDetsimSuccessReq&,
                           CLMatchCreateDetsimSuccessRsp&) {
    return OkIf(RoomsOf(player).HasCreatedBattle(player.Id()));
}

std::int32_t CreatedRoom(Player& player, const Match_ClientCreateQRoomScRequest&,
                         Match_ClientCreateQRoomScResponse&) {
    return OkIf(RoomsOf(player).HasCreatedBattle(player.Id()));
}

std::int32_t EnteredBattle(Player& player, const CLSetGameMatchRoomStateReq&, CLSetGameMatchRoomStateRsp&) {
    return OkIf(RoomsOf(player).HasEnteredBattle(player.Id()));
}

// Also works before the race has begun, for a client that has not found the way to the others.
std::int32_t LeaveRoom(Player& player, const Match_ClientLeaveRoomRequest&, Match_ClientLeaveRoomResponse&) {
    return OkIf(RoomsOf(player).LeaveRace(player.Id()) || RoomsOf(player).LeaveQueue(player.Id()));
}

std::int32_t Call(Player& player, const Match_CLRaceChatReq& request, Match_CLRaceChatRsp&) {
    const auto row = player.Lobby().Tables().RaceChatTemplate.Get(request.ChatIndex);
    if (row == nullptr || row->Type != request.Type) return ERROR;
    auto notify = MakeRef<Match_LCRaceChatNotify>();
    notify->Type = request.Type;
    notify->ChatIndex = request.ChatIndex;
    // In a battle, players are known by this number.
    notify->RoleId = player.Role->digitID;
    return OkIf(RoomsOf(player).PushToRace(player.Id(), notify));
}

}  // namespace

void AddMatchRooms(Services& services) {
    services.Handle(LeaveQueue);
    services.Handle(CancelMatch);
    services.Handle(EnterAlone);
    services.Handle(GetWaitingRank);
    services.Handle(CreatedBattle);
    services.Handle(CreatedRoom);
    services.Handle(EnteredBattle);
    services.Handle(LeaveRoom);
    services.Handle(Call);

    Lobby& lobby = services.Lobby;
    lobby.On<RaceOver>().Add(
        [](Player& player, const RaceOver&) { RoomsOf(player).HasFinished(player.Id()); });
    lobby.On<Gone>().Add([](Player& player, const Gone&) {
        RoomsOf(player).LeaveQueue(player.Id());
        RoomsOf(player).LeaveRace(player.Id());
    });
}

}  // namespace Gate::Server
