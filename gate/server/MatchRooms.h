#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "framework/rooms/server/Referee.h"
#include "gate/server/Lobby.h"
#include "protocol/service/GameMatchRoom.h"

namespace Gate::Server {

using Kavra::Data::Info::GameMember;

// Rooms in which players gather until a race can begin, and those that race. A room that is full asks one
// client after the other to create the battle, until one has done so; then all are told to start. When nobody
// does, it gives up.
//
// Everybody is in one room at most, and who enters another one leaves the first.
class MatchRooms {
public:
    // Those who enter together, and leave together as long as the room gathers others.
    struct Party {
        std::vector<Ref<GameMember>> Members;
        Ref<Kavra::Data::Table::Data::T_Team> Kind;
        Kavra::Data::Info::GameMode GameMode{};
        Kavra::Data::Info::PlayerNumMode PlayerNumMode{};
        // Once: they race now, or have left.
        std::function<void()> OnOver;
    };

    explicit MatchRooms(Lobby& lobby);
    ~MatchRooms();

    // A player for a team or a room, with his role itself.
    static Ref<GameMember> MemberOf(const Player& player);
    // The same without the rest of his role, as it goes to clients.
    static Ref<GameMember> ForOthers(const GameMember& member);

    void Enter(Party party);
    // False for who is in no room that waits, or in none that races.
    bool LeaveQueue(const Text& roleId);
    bool LeaveRace(const Text& roleId);

    bool IsWaiting(const Text& roleId) const;
    bool IsRacing(const Text& roleId) const;
    // Nobody else may take him out of a race that is not over for him. It is when he has reported so, or says
    // that he is ready for the next one.
    bool IsRunning(const Text& roleId) const;
    void HasFinished(const Text& roleId);

    // The name of the server that has the rooms for the battles, which clients are told.
    void SetBattleServer(Text name) { battleServer_ = std::move(name); }
    bool HasRoom(const Text& roomId) const { return rooms_.contains(roomId); }
    // How many people race there, or are about to.
    int CountPeople(const Text& roomId) const;
    // Whether this player races there, or is about to.
    bool IsIn(const Text& roomId, const Text& roleId) const;
    // For the battle of this room, as soon as it has begun here; null when it never does. On any thread.
    using Referee = std::shared_ptr<Varnis::Rooms::Referee>;
    void SendReferee(const Text& roomId, std::function<void(Referee referee)> answer);
    // A client says that it has created the battle. False when it was not asked to.
    bool HasCreatedBattle(const Text& roleId);
    // The client is in the battle, and need not be told again. False when there is none.
    bool HasEnteredBattle(const Text& roleId);
    // His race has begun, and he was never in the battle.
    bool IsExpectedInBattle(const Text& roleId) const;
    // His client computes another match than most others. Whatever he reports of it does not count.
    void HasGoneAstray(const Text& roomId, const Text& digitId);
    bool IsAstray(const Text& roleId) const;
    // Everything that a client has missed, also that he waits no longer.
    void ComeBack(const Player& player);
    // To all who race with this player, himself too. False when he does not.
    bool PushToRace(const Text& roleId, const Ref<Object>& notify) const;

private:
    struct Room;
    using Action = void (MatchRooms::*)(Room& room);

    Room* RoomOf(const Text& roleId) const;
    Room& RoomFor(const Party& party);
    Room& Open(const Party& party, const Ref<Kavra::Data::Table::Data::MatchRandom>& band);
    // For later: nothing when the room is gone by then.
    std::function<void()> With(const Room& room, Action action);

    void Changed(Room& room);
    void AskForBattle(Room& room);
    void Begin(Room& room);
    void Merge(Room& room);
    void GiveUp(Room& room);
    void SendReferee(const Room& room, std::function<void(Referee referee)> answer);
    void Close(Room& room);

    // Tells a player that he waits no longer, as soon as he is there.
    void EndWait(const Text& roleId, const Ref<Object>& notify);
    // To all humans in it.
    void Push(const Room& room, const Ref<Object>& notify) const;
    void PushTo(const Text& roleId, const Ref<Object>& notify) const;

    Lobby& lobby_;
    Text battleServer_;
    std::map<Text, std::unique_ptr<Room>> rooms_;
    std::map<Text, Room*> byRole_;
};

}  // namespace Gate::Server
