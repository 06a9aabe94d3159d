#include "client/modules/KavraClient.h"

#include "client/modules/AllModules.h"
#include "gate/client/GateClientManager.h"

namespace Kavra::Client {

namespace {

// The channel through which this build is published.
constexpr std::string_view Channel = "1";

}  // namespace

KavraClient::KavraClient() {
    Gate::Client::GateClientManager::Instance().ClientInfo->channel = Channel;
}

void KavraClient::OnInitModules() {
    Make(EventModule);
    Make(LoginModule);
    Make(MailModule);
    Make(CharacterModule);
    Make(AvatarModule);
    Make(BagModule);
    Make(StoreModule);
    Make(BattleModule);
    Make(ClubModule);
    Make(RankModule);
    Make(TeamModule);
    Make(GameTeamModule);
    Make(MatchModule);
    Make(RaceModule);
    Make(GachaModule);
    Make(ActivityModule);
    Make(TaskModule);
    Make(AchievementModule);
    Make(ChatModule);
    Make(InviteModule);
    Make(PlayerModule);
    Make(FriendModule);
    Make(RedPointModule);
    Make(SkillModule);
    Make(StoryModeModule);
    Make(SimulationTrainModule);
    Make(GameDataModule);
    Make(GameMatchModule);
    Make(GuideModule);
    Make(PrixGameModule);
    Make(FightAudioModule);
}

void KavraClient::Fire(std::int32_t eventID) {
    static_cast<void>(EventModule->Fire(eventID));
}
void KavraClient::Fire(std::int32_t eventID, Modules::EventModule::Args args) {
    static_cast<void>(EventModule->Fire(eventID, std::move(args)));
}

}  // namespace Kavra::Client
