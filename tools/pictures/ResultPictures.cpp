#include <functional>
#include <vector>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/StoryModeArgs.h"
#include "app/ui/UIManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/RaceModule.h"
#include "tables/sheets/GameDataManager.h"
#include "tools/pictures/ClientScreen.h"
#include "tools/pictures/Occasions.h"
#include "tools/pictures/Pictures.h"

namespace Pictures {

using Kavra::Data::Info::GameMode;
using Quen::UIManager;
using Quen::UITag;

namespace {

// ---- Pictures

struct Scene {
    const char* Name;
    std::function<void(ClientScreen&)> Play;
    double Seconds = 1.5;
};

void Open(UITag tag) {
    UIManager::Instance().OpenUI(tag);
}

// The player has two of the three stars if he has won, otherwise none.
void EndStory(bool isWin) {
    constexpr std::int32_t kPlace = 103;
    const auto place = Kavra::Data::GameDataManager::Instance().GetStoryLevelPoint(kPlace);
    const auto result = Varnis::MakeRef<Quen::StoryModeArgs>();
    result->PointId = kPlace;
    result->MapId = place->MapId;
    result->IsWin = isWin;
    if (isWin) result->CompeteCondId = {(*place->RewardCond)[0], (*place->RewardCond)[1]};
    result->WhyLost = Kavra::Data::GameDataManager::Lang("story_late");
    UIManager::Instance().OpenUI(UITag::StoryMode, result);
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
             Quen::MatchManager::Instance().Results.passPlayerIds = {2, 4, 5, 7};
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
        {"cup",
         [](ClientScreen&) {
             PlayMatch(GameMode::PrixTimingGame);
             Quen::GameGlobal::GameDataModule()->CurrentTeamTemplateId = 1001;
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
        {"run-late",
         [](ClientScreen&) {
             Run(2);
             Quen::GameGlobal::RaceModule()->RaceTime = 180'000;
             Open(UITag::TimeingRaceAccounts);
         }},
        {"run-cut-off",
         [](ClientScreen&) {
             Run(2);
             Quen::MatchManager::Instance().Solo.IsTimed = false;
             Open(UITag::TimeingRaceAccounts);
         }},
        {"story", [](ClientScreen&) { EndStory(true); }, 4},
        {"story-lost", [](ClientScreen&) { EndStory(false); }, 4},
        {"records", [](ClientScreen&) { Open(UITag::CompetitionSeasonInfo); }},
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
