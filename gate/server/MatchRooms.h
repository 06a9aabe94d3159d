#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "framework/rooms/server/Referee.h"
#include "gate/server/Lobby.h"
#include "gate/server/Updates.h"
#include "protocol/service/GameMatchRoom.h"

namespace Gate::Server {

using Kavra::Data::Info::GameMember;

// Rooms in which players gather until a race can begin, and in which they race. When a room is full, all its
// clients are asked to create the battle, until one has done so; then all are told to start. When none does,
// the room is closed.
//
// A player is in one room at most. A player who enters another one leaves the first.
class MatchRooms {
public:
    // Players who enter together. They also leave together, as long as the room waits for others.
    struct Party {
        std::vector<Ref<GameMember>> Members;
        Ref<Kavra::Data::Table::Data::T_Team> Kind;
        Kavra::Data::Info::GameMode GameMode{};
        Kavra::Data::Info::PlayerNumMode PlayerNumMode{};
        // Called once, when the race has begun or the party has left.
        std::function<void()> OnOver;
    };

    explicit MatchRooms(Lobby& lobby);
    ~MatchRooms();

    // The player as a member of a team or a room. It has the role itself, with private data.
    static Ref<GameMember> MemberOf(const Player& player);
    // The same member for clients, with only those data of his role that others may see.
    static Ref<GameMember> ForOthers(const GameMember& member);

    void Enter(Party party);
    // False for a role that is in no waiting room, or in no race. Who is excused loses no points.
    bool LeaveQueue(const Text& roleId);
    bool LeaveRace(const Text& roleId, bool isExcused = false);

    bool IsWaiting(const Text& roleId) const;
    bool IsRacing(const Text& roleId) const;
    // True until the race is over for the player: when he has reported that, or says that he is ready for the
    // next one. Before, nobody else may take him out of his race.
    bool IsRunning(const Text& roleId) const;
    void HasFinished(const Text& roleId);

    // The name of the server for the battle rooms, which clients are told.
    void SetBattleServer(Text name) { battleServer_ = std::move(name); }
    bool HasRoom(const Text& roomId) const { return rooms_.contains(roomId); }
    // Whether this player is in the room.
    bool IsIn(const Text& roomId, const Text& roleId) const;
    // Gives a referee for the battle of this room to `answer` when the race has begun, at most one in a
    // second. Null when the race never begins, and when somebody else asks before he comes. `answer` can be
    // called on any thread.
    using Referee = std::shared_ptr<Varnis::Rooms::Referee>;
    void SendReferee(const Text& roomId, std::function<void(Referee referee)> answer);
    // A client reports that it has created the battle. False when it was not asked to.
    bool HasCreatedBattle(const Text& roleId);
    // A client reports that it is in the battle, and is not told to start any more. False when the player
    // does not race.
    bool HasEnteredBattle(const Text& roleId);
    // True when the player's race has begun, but his client is not in the battle yet.
    bool IsExpectedInBattle(const Text& roleId) const;
    // Sends a client that has come back everything it has missed, also that its wait is over. In a full room,
    // it is asked for the battle at once.
    void ComeBack(Player& player);
    // Sends a message to all players in the race of this player, and to himself. False when he does not race.
    bool PushToRace(const Text& roleId, const Ref<Object>& notify) const;

private:
    struct Room;
    using Action = void (MatchRooms::*)(Room& room);

    Room* RoomOf(const Text& roleId) const;
    Room& RoomFor(const Party& party);
    Room& Open(const Party& party, const Ref<Kavra::Data::Table::Data::MatchRandom>& band);
    // For a later call, which does nothing when the room is gone by then.
    std::function<void()> With(const Room& room, Action action);

    void Changed(Room& room);
    void AskForBattle(Room& room);
    static void AskForBattle(Room& room, const Player& player);
    void TellNews(Room& room);
    void Begin(Room& room);
    void Merge(Room& room);
    void GiveUp(Room& room);
    void SendReferee(Room& room);
    void EndRace(Room& room);
    void Close(Room& room);

    // Tells a player that his wait is over, if he is in the game. Otherwise ComeBack tells him.
    void EndWait(const Text& roleId, const Ref<Object>& notify);
    // Sends a message to all people in the room.
    void Push(const Room& room, const Ref<Object>& notify) const;
    void PushTo(const Text& roleId, const Ref<Object>& notify) const;

    Lobby& lobby_;
    Text battleServer_;
    std::map<Text, std::unique_ptr<Room>> rooms_;
    std::map<Text, Room*> byRole_;
    // Whoever comes to a room or leaves it has all in it sent the whole room.
    Updates updates_{lobby_, {64, 1}};
};

}  // namespace Gate::Server
