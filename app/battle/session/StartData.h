#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/threading/Task.h"
#include "platform/lockstep/run/Runner.h"
#include "protocol/messages/match/MatchRooms.schema.h"
#include "simulation/model/frame/Frame.h"

namespace Quen {

// What runs begin with, out of the tables, the match room and the player's role. It stands in the FightInfo
// of the battle, where the next round finds what this one does not change.
class StartData {
public:
    using GameMatchRoom = Kavra::Data::Info::GameMatchRoomData;

    StartData() : Config(std::make_shared<Simulation::RuntimeConfig>()) {}

    const std::shared_ptr<Simulation::RuntimeConfig> Config;
    // The scene of the course.
    std::string Course;

    // Takes its place in the FightInfo of the FightBase that there is. True when that one is new.
    bool Begin();

    // ---- The next battle. False when there is no such course

    bool SetRound(const GameMatchRoom& room, int round);
    bool SetSingleGame(GameMatchRoom& room, int mapId, bool isStory);

    // ---- Who takes part, after that

    // All bots of the room.
    void TakeBots(const GameMatchRoom& room);
    // Those of them, in that order.
    void TakeBots(const GameMatchRoom& room, const std::vector<std::int32_t>& ids);
    // Those who go on, as the frame knows them. Others may have begun the round in there already.
    void TakeBots(const Simulation::Frame& frame);
    // The one that the player can use in a race, as the server knows it. Without an answer, he has none.
    static Varnis::Task<Simulation::PlayerSkill> GetSkillParam();
    void SetPlayer(Lockstep::RunMode mode, const Simulation::PlayerSkill& skill);

private:
    static constexpr int StoryOpponents = 31;
    static constexpr std::int32_t FirstStoryOpponent = 100001;

    // What the client shows of it.
    void TakeCourse(int mapId);
    static Simulation::RuntimePlayer MakeBot(const Kavra::Data::Info::GameMember& member);

    bool isOpen_ = false;  // no table says how many play
};

// The one with that user id, or null.
Varnis::Ref<Kavra::Data::Info::GameMember> FindMember(const StartData::GameMatchRoom& room, int userId);

}  // namespace Quen
