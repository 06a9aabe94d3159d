#include <functional>
#include <map>

#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/ui/UIManager.h"
#include "client/data/GameDataManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "framework/core/util/Random.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::Proto::QuenRaceInfo;
using Kavra::Data::Proto::SeasonRaceItem;
using Quen::GameGlobal;
using Quen::UIManager;
using Quen::UITag;
using Varnis::MakeRef;
using Varnis::Ref;

namespace {

// ---- A match, as it has been

constexpr const char* kNames[] = {"小核桃",   "团子", "Christopher", "年糕", "豆角", "爱吃糖葫芦的小熊",
                                  "Dumpling", "米粒", "Walnut",      "泡芙", "芝麻", "可可"};

// The player is the first of them.
void PlayMatch(GameMode mode) {
    const auto client = GameGlobal::Client();
    const auto& mine = client->CharacterModule->RoleInfo;
    const auto room = MakeRef<GameMatchRoomData>();
    room->GameMembers = MakeRef<Varnis::ArrayList<Ref<GameMember>>>();
    Varnis::Random random(4);
    const auto add = [&](const Ref<QuenRoleInfo>& role) {
        const auto member = MakeRef<GameMember>();
        member->Role = role;
        member->IsAI = role != mine;
        room->GameMembers->Add(member);
    };
    add(mine);
    for (const char* const name : kNames) {
        const auto role = MakeRef<QuenRoleInfo>();
        role->uuid = name;
        role->name = name;
        role->digitID = std::to_string(room->GameMembers->Count());
        role->Avatar = MakeRef<AvatarInfo>();
        role->Avatar->avatar = GameDataManager::Instance().GetRandomAvatar(random);
        role->iconId = 0;
        add(role);
    }
    client->GameDataModule->GameMode = mode;
    client->GameDataModule->GameMatchRoom = room;
    const auto race = MakeRef<SeasonRaceItem>();
    race->rank = 1;
    client->GameDataModule->CurrentRoundData.SeasonRaceItem = race;
    Quen::GameManager::Instance().ChampionRuntimePlayer = (*room->GameMembers)[0];
    Quen::GameManager::Instance().CompletedRound = 2;
}

void SetScore(std::int32_t score, std::int32_t formerSegment) {
    GameGlobal::RaceModule()->RaceInfo->segmentScore = score;
    GameDataManager::Instance().SetPreSegment(formerSegment);
}

// Out of the player's last races.
void KeepRaces(ClientScreen& client) {
    client.Server().WithPlayers([](Gate::Server::Players& players) {
        constexpr std::int32_t Places[] = {1, 4, 2, 16, 7, 1, 28, 3, 5, 1};
        for (Gate::Server::Player* const player : players.All())
            for (const std::int32_t place : Places) {
                const auto race = MakeRef<SeasonRaceItem>();
                race->rank = place;
                race->isChampion = place == 1;
                race->isWin = place < 4;
                race->mapId = 1000 + place % 5 + 1;
                race->GameMode = place % 3 == 0 ? GameMode::REST : GameMode::RANK;
                race->mileage = 800 + 17 * place;
                race->recordTime = 75 + 3 * place;
                race->time = 1'715'700'000 - 40'000 * player->Get<QuenRaceInfo>().RaceList->Count();
                player->Get<QuenRaceInfo>().RaceList->Add(race);
            }
    });
}

void Run(std::int32_t title) {
    const auto client = GameGlobal::Client();
    client->GameDataModule->GameMode = GameMode::TIMING;
    client->GameDataModule->CurrentRoundData.CurrentMapId = 1001;
    client->RaceModule->RaceTime = 81'380;
    client->MatchModule->TitleIndex = title;
    client->RaceModule->RaceInfo->TimeTrial->TimeTrialResult->Put(1001, 83'450);
}

// ---- Pictures

struct Scene {
    const char* Name;
    std::function<void(ClientScreen&)> Play;
    double Seconds = 1.5;
};

void Open(UITag tag) {
    UIManager::Instance().OpenUI(tag);
}

const std::vector<Scene>& Scenes() {
    static const std::vector<Scene> all = {
        {"champion",
         [](ClientScreen&) {
             PlayMatch(GameMode::RANK);
             Open(UITag::GameChampion);
         },
         2.8},
        {"side",
         [](ClientScreen&) {
             PlayMatch(GameMode::CURLING);
             Quen::MatchManager::Instance().passPlayerIds = {2, 4, 5, 7};
             Open(UITag::GameChampion);
         },
         2.8},
        {"accounts",
         [](ClientScreen&) {
             SetScore(1520, 14);
             Open(UITag::GameAccounts);
         },
         6},
        {"success",
         [](ClientScreen&) {
             PlayMatch(GameMode::RANK);
             Open(UITag::GameMultiCommonSuccess);
         }},
        {"players",
         [](ClientScreen& client) {
             PlayMatch(GameMode::RANK);
             Open(UITag::GameMultiCommonSuccess);
             client.Settle(0.5);
             client.Player().Tap("currentRoundBtn");
         }},
        {"record",
         [](ClientScreen&) {
             Run(0);
             Open(UITag::TimeingRaceAccounts);
         }},
        {"king",
         [](ClientScreen&) {
             Run(1);
             Open(UITag::TimeingRaceAccounts);
         }},
        {"run",
         [](ClientScreen&) {
             Run(2);
             Open(UITag::TimeingRaceAccounts);
         }},
        {"records",
         [](ClientScreen& client) {
             KeepRaces(client);
             Open(UITag::CompetitionSeasonInfo);
         }},
        {"season-rewards",
         [](ClientScreen& client) {
             SetScore(1520, 15);
             Open(UITag::GameReward);
             client.Settle(0.5);
             client.Player().Tap("leftTab/sortList/1");
         }},
        {"rank-rewards",
         [](ClientScreen&) {
             SetScore(1520, 15);
             Open(UITag::GameReward);
         }},
    };
    return all;
}

}  // namespace

void DrawResults(const std::filesystem::path& folder, bool isEnglish, const Window::Screen& screen) {
    ClientScreen client(screen, isEnglish);
    client.LogIn(isEnglish ? "Chestnut" : "栗子糖");
    for (const Scene& scene : Scenes()) {
        scene.Play(client);
        client.Settle(scene.Seconds);
        client.Save(folder / (std::string(scene.Name) + ".png"));
        UIManager::Instance().CloseAll(true);
    }
}

}  // namespace Pictures
