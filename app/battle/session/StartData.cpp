#include "app/battle/session/StartData.h"

#include <algorithm>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/DigitId.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/SkillModule.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "simulation/rules/match/RoundSetup.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

namespace Rounds = Kavra::Rounds;
using Fight::BattleRuns;
using Fight::FightBase;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMember;
using Simulation::EPlayerType;
using Simulation::PlayerSkill;
using Simulation::RuntimeConfig;
using Simulation::RuntimePlayer;
using Varnis::Ref;

Ref<GameMember> FindMember(const StartData::GameMatchRoom& room, int userId) {
    if (room.GameMembers)
        for (const Ref<GameMember>& member : *room.GameMembers)
            if (Rounds::UserIdOf(*member) == userId) return member;
    return nullptr;
}

bool StartData::Begin() {
    Fight::FightInfo& info = FightBase::Inst()->FightInfo;
    if (info.RuntimeConfig == Config) return false;
    info.RuntimeConfig = Config;
    info.StartParams.RuntimeConfig = Config;
    return true;
}

void StartData::TakeCourse(int mapId) {
    const auto row = GameDataManager::Instance().GetMapTemplate(mapId);
    Course = row->MapId.Str();
    Log().Info("mapid: " + Course);
    const auto& client = *GameGlobal::Client();
    client.GameDataModule->CurrentRoundData.CurrentMapId = mapId;
    client.RaceModule->GameMode = static_cast<Kavra::Client::Modules::RaceModule::GamePlayMode>(row->MapType);
    FightBase::Inst()->FightInfo.maiTaskConfig = nullptr;
}

bool StartData::SetRound(const GameMatchRoom& room, int round) {
    const GameDataManager& tables = GameDataManager::Instance();
    if (!Rounds::SetRound(*Config, tables, BattleRuns::Instance().Assets(), room, round)) return false;
    isOpen_ = Rounds::IsOpen(tables, room, round);
    sides_.clear();
    TakeCourse((*room.FixedMap)[round]);
    return true;
}

bool StartData::SetSingleGame(GameMatchRoom& room, int mapId, bool isStory) {
    const auto row = GameDataManager::Instance().GetMapTemplate(mapId);
    if (!row || !Rounds::SetCourse(*Config, BattleRuns::Instance().Assets(), *row)) return false;
    TakeCourse(mapId);
    Config->Seed = static_cast<int>(Engine::Application::Current().Loop().RealSeconds());
    Config->RoundCount = 0;
    Config->AIPlayers.clear();
    sides_.clear();
    Config->PlayerCount = Config->MaxPassCount = isStory ? StoryOpponents + 1 : 1;
    // Times can only be compared when all start from the same place.
    Config->vipId = isStory ? 0 : Rounds::UserIdOf(*(*room.GameMembers)[0]);
    if (!isStory) return true;
    for (int i = 0; i < StoryOpponents; ++i) {
        const Varnis::Text uuid = std::to_string(FirstStoryOpponent + i);
        const Ref<GameMember> bot = Kavra::Data::Info::GameTeamProto::CreateGameMemberAI(
            GameDataManager::Instance(), uuid, room.GameMembers->ToArray());
        room.GameMembers->Add(bot);
        Config->AIPlayers.push_back(MakeBot(*bot));
    }
    return true;
}

RuntimePlayer StartData::MakeBot(const GameMember& member) {
    return Rounds::MakeRunner(BattleRuns::Instance().Assets(), member);
}

void StartData::TakeBots(const GameMatchRoom& room) {
    Config->AIPlayers = Rounds::MakeBots(BattleRuns::Instance().Assets(), room);
    sides_ = Rounds::DealSides(*Config, room, nullptr);
}

void StartData::TakeBots(const GameMatchRoom& room, const Simulation::Frame& frame) {
    const auto& played = frame.RuntimeConfig();
    if (played.RoundCount >= Config->RoundCount) {
        Config->PlayerCount = played.PlayerCount;
        Config->AIPlayers = played.AIPlayers;
    } else {
        Rounds::TakeThosePassed(*Config, frame, isOpen_);
    }
    sides_ = Rounds::DealSides(*Config, room, &frame);
}

Varnis::Task<PlayerSkill> StartData::GetSkillParam() {
    PlayerSkill skill;
    const Ref<Kavra::Client::Modules::SkillModule> skills = GameGlobal::Client()->SkillModule;
    try {
        const std::int32_t id = co_await skills->GetTaskOnActiveSkill();
        const auto row = id > 0 ? GameDataManager::Instance().GetSkillById(id) : nullptr;
        if (row) {
            const float change =
                co_await skills->GetNotActiveSkillAdditionalSumByType(Kavra::Data::SkillTypes::kShorterWait);
            skill = Rounds::MakeSkill(*row, change);
        }
    } catch (const std::exception& exception) {
        Log().Warn(std::string("a battle without a skill: ") + exception.what());
    }
    co_return skill;
}

void StartData::SetPlayer(Lockstep::RunMode mode, const PlayerSkill& skill) {
    const auto& client = GameGlobal::Client();
    const int id = OwnDigitId();
    RuntimePlayer player = MakePlayer(BattleRuns::Instance().Assets(), EPlayerType::Player, id,
                                      client->CharacterModule->RoleInfo->name.Str());
    player.teamID = sides_[id];
    player.skill = skill;

    Fight::FightInfo& info = FightBase::Inst()->FightInfo;
    info.RuntimePlayer = std::move(player);
    info.ClientID = std::to_string(id);
    info.StartParams.GameMode = mode;
    info.StartParams.PlayerCount = Config->PlayerCount;
}

}  // namespace Quen
