#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>

#include "framework/core/threading/ThreadExecutor.h"
#include "framework/rooms/server/Referee.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/Characters.schema.h"

namespace Gate::Server {

// Referees compute the matches of this lobby out of the same ticks as the clients, on a thread of their own.
// So the lobby knows the results by itself, and no client can invent others.
class Referees {
public:
    // What the lobby knows before a match begins. None of it changes any more.
    struct Match {
        Ref<Kavra::Data::Info::GameMatchRoomData> Room;
        std::map<std::int32_t, Simulation::PlayerSkill> Skills;  // of people, by their ids in the match
    };
    // Gets what each player has reached, by his id in the match.
    using Hear = std::function<void(std::int32_t player, const RoundPlayed& round)>;

    explicit Referees(Lobby& lobby) : lobby_(lobby) {}
    ~Referees() { thread_.Shutdown(); }

    // Makes a referee for a match. `answer` gets him on the referees' thread, or null after an error. `hear`
    // gets all results on the server's thread.
    void Send(Match match, Hear hear,
              std::function<void(std::shared_ptr<Varnis::Rooms::Referee> referee)> answer);
    // Runs the action on the server's thread, after the results of everything that a client can know by now.
    void AfterAll(std::function<void()> action);

private:
    Lobby& lobby_;
    Varnis::Concurrent::SingleThreadExecutor thread_;
};

}  // namespace Gate::Server
