#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "client/rounds/Rounds.h"
#include "framework/core/threading/Task.h"
#include "platform/lockstep/run/Runner.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

// Collects what a run begins with from the design tables, the match room and the player's role, and puts it
// into the FightInfo of the battle. What a round does not change stays for the next one.
class StartData {
public:
    using GameMatchRoom = Kavra::Data::Info::GameMatchRoomData;

    StartData() : Config(std::make_shared<Simulation::RuntimeConfig>()) {}

    const std::shared_ptr<Simulation::RuntimeConfig> Config;
    // The name of the scene that shows the course.
    std::string Course;

    // Puts Config into the FightInfo of FightBase::Inst(). False when it is there already.
    bool Begin();

    // ---- The next battle. False when there is no such course

    bool SetRound(const GameMatchRoom& room, int round);
    bool SetSingleGame(GameMatchRoom& room, int mapId, bool isStory);

    // ---- Who takes part, after that

    // All bots of the room.
    void TakeBots(const GameMatchRoom& room);
    // The bots that go on to the next round, as `frame` knows them. It may be in that round already, when
    // other clients were faster.
    void TakeBots(const GameMatchRoom& room, const Simulation::Frame& frame);
    // The skill that the player can use in a race, as the server knows it. Without an answer, he has none.
    static Varnis::Task<Simulation::PlayerSkill> GetSkillParam();
    void SetPlayer(Lockstep::RunMode mode, const Simulation::PlayerSkill& skill);

private:
    static constexpr int StoryOpponents = 31;
    static constexpr std::int32_t FirstStoryOpponent = 100001;

    // Notes what the client shows of the course: its scene, the flight over it, and its kind.
    void TakeCourse(int mapId);
    static Simulation::RuntimePlayer MakeBot(const Kavra::Data::Info::GameMember& member);

    bool isOpen_ = false;  // no table says how many players take part
    // Empty also after a return to the match: the server sets the sides of all players.
    Kavra::Rounds::Sides sides_;
};

// The member of `room` with that user id, or null.
Varnis::Ref<Kavra::Data::Info::GameMember> FindMember(const StartData::GameMatchRoom& room, int userId);

}  // namespace Quen
