#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "framework/core/threading/ThreadExecutor.h"
#include "framework/rooms/server/Referee.h"
#include "gate/server/Lobby.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/Characters.schema.h"

namespace Gate::Server {

// They compute the matches of this lobby out of the same ticks as its clients do, on a thread of their own.
// So the lobby knows by itself what has become of everybody, and nobody can tell it or the others anything
// else.
class Referees {
public:
    // What the lobby knows before it begins. Nothing of it changes any more.
    struct Match {
        Ref<Kavra::Data::Info::GameMatchRoomData> Room;
        bool HasSides = false;
        std::map<std::int32_t, Simulation::PlayerSkill> Skills;  // of people, by their numbers
    };
    // Of somebody for whom a round is over.
    struct Result {
        std::int32_t Player = 0;  // his number
        int Round = 0;
        std::int32_t Rank = 0;
        bool IsThrough = false;
    };

    explicit Referees(Lobby& lobby) : lobby_(lobby) {}
    ~Referees() { thread_.Shutdown(); }

    // `answer` gets the referee on his thread, `hear` all results on the server's.
    void Send(Match match, std::function<void(const Result& result)> hear,
              std::function<void(std::shared_ptr<Varnis::Rooms::Referee> referee)> answer);
    // Does it on the server's thread, when everything has been heard that any client can know by now.
    void AfterAll(std::function<void()> action);

private:
    Lobby& lobby_;
    Varnis::Concurrent::SingleThreadExecutor thread_;
};

}  // namespace Gate::Server
