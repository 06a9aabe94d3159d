#include "app/battle/session/StartData.h"

#include <algorithm>
#include <array>

#include "app/battle/runtime/BattleRuns.h"
#include "app/battle/runtime/FightBase.h"
#include "app/battle/session/DigitId.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "client/data/GameDataManager.h"
#include "client/data/PointsToPass.h"
#include "client/data/TimeToGo.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/SkillModule.h"
#include "protocol/messages/team/GameTeamProto.h"
#include "simulation/rules/match/RoundSetup.h"

namespace Quen {

using Fight::BattleRuns;
using Fight::FightBase;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMember;
using Lockstep::Fixed;
using Simulation::EPlayerType;
using Simulation::PlayerSkill;
using Simulation::RuntimeConfig;
using Simulation::RuntimePlayer;
using Varnis::Ref;

namespace {

// Characters of people, round by round.
constexpr std::array<std::uint8_t, 3> kPlayerCounts = {32, 16, 8};
constexpr std::size_t kMostBots = 32;

int UserIdOf(const GameMember& member) {
    return ToDigitId(member.Role->digitID).value_or(0);
}

// The first of several, so that everybody in the room finds the same one.
const GameMember& BestDressed(const StartData::GameMatchRoom& room) {
    const auto value = [](const Ref<GameMember>& member) {
        const auto& avatar = member->Role->Avatar;
        return avatar && avatar->avatar ? GameDataManager::Instance().GetAvatarValue(*avatar->avatar) : 0;
    };
    return **std::ranges::max_element(*room.GameMembers, {}, value);
}

std::uint8_t ByteOf(int count) {
    return static_cast<std::uint8_t>(std::clamp(count, 0, 255));
}

}  // namespace

Ref<GameMember> FindMember(const StartData::GameMatchRoom& room, int userId) {
    if (room.GameMembers)
        for (const Ref<GameMember>& member : *room.GameMembers)
            if (ToDigitId(member->Role->digitID) == userId) return member;
    return nullptr;
}

bool StartData::Begin() {
    Fight::FightInfo& info = FightBase::Inst()->FightInfo;
    if (info.RuntimeConfig == Config) return false;
    info.RuntimeConfig = Config;
    info.StartParams.RuntimeConfig = Config;
    Config->StartTime = Kavra::Data::kCountDown;
    Config->isNormal = true;
    return true;
}

bool StartData::SetCourse(int mapId) {
    const auto row = GameDataManager::Instance().GetMapTemplate(mapId);
    if (!row) return false;
    const std::string name = row->MapId.Str();
    const auto* const map = BattleRuns::Instance().GetDetsimAsset("Map/" + name + "/" + name);
    if (map == nullptr) {
        Log().Error("there is no battle on the map " + name);
        return false;
    }
    Log().Info("mapid: " + name);
    Course = name;
    Simulation::SetMap(*Config, BattleRuns::Instance().Assets(), *map);
    Config->LevelType = static_cast<Simulation::LevelType>(row->MapType);
    Config->MaxTime = row->TimeLim;
    Config->WaitingTime = Kavra::Data::TimeToCountDown(*row);
    FightBase::Inst()->FightInfo.CameraTime = row->CameraTime;
    Config->levelSetId = row->MapLevelConfig;
    Config->TargetScore = Kavra::Data::PointsToPass(*row);
    const auto& client = *GameGlobal::Client();
    client.GameDataModule->CurrentRoundData.CurrentMapId = mapId;
    client.RaceModule->GameMode = static_cast<Kavra::Client::Modules::RaceModule::GamePlayMode>(row->MapType);
    FightBase::Inst()->FightInfo.maiTaskConfig = nullptr;
    return true;
}

bool StartData::SetRound(const GameMatchRoom& room, int round, int waiting) {
    if (!room.FixedMap || round >= room.FixedMap->Count() || !SetCourse((*room.FixedMap)[round]))
        return false;
    Config->Seed = room.RandomSeed;
    Config->RoundCount = round;
    Config->WaitingTime += waiting;
    Config->GameMode = Simulation::GameMode::CommonMatch;
    Config->MaxPassCount = room.MatchInfoTemplate ? ByteOf(room.MatchInfoTemplate->MatchCount) : 0;
    const auto& maps = room.MatchRandomTemplate ? room.MatchRandomTemplate->MatchMapId : nullptr;
    const auto row =
        maps && round < maps->Count() ? GameDataManager::Instance().GetMatchMap((*maps)[round]) : nullptr;
    isOpen_ = !row || static_cast<std::size_t>(round) >= kPlayerCounts.size();
    if (row) Config->MaxPassCount = ByteOf(row->MapPassCount);
    Config->PlayerCount =
        isOpen_ ? ByteOf(room.GameMembers->Count()) : kPlayerCounts[static_cast<std::size_t>(round)];
    Config->vipId = UserIdOf(BestDressed(room));
    return true;
}

bool StartData::SetSingleGame(GameMatchRoom& room, int mapId, bool isStory) {
    if (!SetCourse(mapId)) return false;
    Config->Seed = static_cast<int>(Engine::Application::Current().Loop().RealSeconds());
    Config->RoundCount = 0;
    Config->AIPlayers.clear();
    Config->PlayerCount = Config->MaxPassCount = isStory ? StoryOpponents + 1 : 1;
    Config->vipId = UserIdOf(*(*room.GameMembers)[0]);
    if (!isStory) return true;
    for (int i = 0; i < StoryOpponents; ++i) {
        const Varnis::Text uuid = std::to_string(FirstStoryOpponent + i);
        const Ref<GameMember> bot =
            Kavra::Data::Info::GameTeamProto::CreateGameMemberAI(GameDataManager::Instance(), uuid);
        room.GameMembers->Add(bot);
        Config->AIPlayers.push_back(MakeBot(*bot));
    }
    return true;
}

RuntimePlayer StartData::MakeBot(const GameMember& member) const {
    RuntimePlayer bot = MakePlayer(BattleRuns::Instance().Assets(), EPlayerType::AI, UserIdOf(member),
                                   member.Role->name.Str());
    if (GameGlobal::GameDataModule()->IsCuringMode())
        bot.teamID = static_cast<std::uint8_t>(member.DetsimFightTeamId);
    return bot;
}

void StartData::TakeBots(const GameMatchRoom& room) {
    Config->AIPlayers.clear();
    // A bot's id is the number of its character, too, and the first numbers are those of people.
    for (const Ref<GameMember>& member : *room.GameMembers)
        if (member->IsAI && UserIdOf(*member) >= Lockstep::MaxPlayers && Config->AIPlayers.size() < kMostBots)
            Config->AIPlayers.push_back(MakeBot(*member));
}

void StartData::TakeBots(const GameMatchRoom& room, const std::vector<std::int32_t>& ids) {
    Config->AIPlayers.clear();
    for (const std::int32_t id : ids)
        if (const Ref<GameMember> member = FindMember(room, id))
            Config->AIPlayers.push_back(MakeBot(*member));
}

void StartData::TakeBots(const Simulation::Frame& frame) {
    const auto& played = static_cast<const RuntimeConfig&>(frame.OwnConfig());
    if (played.RoundCount >= Config->RoundCount) {
        Config->PlayerCount = played.PlayerCount;
        Config->AIPlayers = played.AIPlayers;
        return;
    }
    if (isOpen_) Config->PlayerCount = ByteOf(static_cast<int>(frame.Global().GetPassPlayer(frame).size()));
    Config->AIPlayers = BotsOfNextRound(frame, Config->PlayerCount);
}

Varnis::Task<PlayerSkill> StartData::GetSkillParam() {
    PlayerSkill skill;
    const Ref<Kavra::Client::Modules::SkillModule> skills = GameGlobal::Client()->SkillModule;
    try {
        const std::int32_t id = co_await skills->GetTaskOnActiveSkill();
        const auto row = id > 0 ? GameDataManager::Instance().GetSkillById(id) : nullptr;
        if (row) {
            constexpr std::int32_t cooldowns = 4;
            const float change = co_await skills->GetNotActiveSkillAdditionalSumByType(cooldowns);
            skill.type = static_cast<Simulation::SkillType>(row->ActiveType);
            skill.maxCD = Fixed::FromFloat(row->CD + change);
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
    const auto& room = client->GameDataModule->GameMatchRoom;
    const Ref<GameMember> self = room ? FindMember(*room, id) : nullptr;
    if (self && client->GameDataModule->IsCuringMode())
        player.teamID = static_cast<std::uint8_t>(self->DetsimFightTeamId);
    player.skill = skill;

    Fight::FightInfo& info = FightBase::Inst()->FightInfo;
    info.RuntimePlayer = std::move(player);
    info.ClientID = std::to_string(id);
    info.StartParams.GameMode = mode;
    info.StartParams.PlayerCount = Config->PlayerCount;
}

}  // namespace Quen
