#include "tools/pictures/Occasions.h"

#include <string>

#include "app/battle/session/GameManager.h"
#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/hud/GameTransitionArgs.h"
#include "app/screens/social/ImvoSdkManager.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/dialogs/CommonConfirmArgs.h"
#include "app/ui/dialogs/CommonRewardWnd.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RaceModule.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Random.h"
#include "protocol/messages/team/GameTeams.schema.h"
#include "tables/sheets/GameDataManager.h"

namespace Pictures {

using namespace Kavra::Data::Info;
using Kavra::Data::GameDataManager;
using Kavra::Data::Proto::SeasonRaceItem;
using Quen::GameGlobal;
using Varnis::MakeRef;
using Varnis::Ref;

namespace {

constexpr const char* kNames[] = {"小核桃",   "团子", "Christopher", "年糕", "豆角", "爱吃糖葫芦的小熊",
                                  "Dumpling", "米粒", "Walnut",      "泡芙", "芝麻", "可可"};

constexpr std::int32_t kCasualTeam = 1;

// The choice that the window for modes leaves in the client.
void Choose(PlayerNumMode players) {
    const auto data = GameGlobal::GameDataModule();
    data->GameMode = GameMode::REST;
    data->PlayerNumMode = players;
    data->CurrentTeamTemplateId = kCasualTeam;
}

Ref<Quen::IArgs> Question() {
    const auto question = MakeRef<Quen::CommonConfirmArgs>();
    question->Des = GameDataManager::Lang("mail_back_text");
    question->type = 2;
    return question;
}

Ref<Quen::IArgs> Rewards() {
    constexpr std::pair<std::int32_t, std::int64_t> things[] = {{2, 9'999'999}, {3, 30}, {4, 5}, {2021, 1}};
    const auto rewards = MakeRef<Quen::CommonRewardArgs>();
    for (const auto& [id, count] : things) {
        rewards->Rewards.push_back(MakeRef<Kavra::Data::Rows::Item>());
        rewards->Rewards.back()->id = id;
        rewards->Rewards.back()->num = count;
    }
    return rewards;
}

// Adds messages between the player and his friends to all three channels. Without friends there are none.
void Talk(ClientScreen& client) {
    using Varnis::Messaging::ChatMessage;
    using Varnis::Messaging::ChatType;
    const auto asked = GameGlobal::Client()->FriendModule->GetFriendList(false);
    client.Until([&] { return asked.IsCompleted(); });
    if (!asked.GetResult() || asked.GetResult()->Count() == 0) return;
    const std::vector<Ref<FriendInfo>> friends =
        Kavra::Client::Modules::FriendModule::GetSortedList(asked.GetResult())->ToArray();

    Quen::ImvoSdkManager& chat = Quen::ImvoSdkManager::Instance();
    const auto say = [&](ChatType type, const std::string& to, const Varnis::Text& uuid,
                         const QuenRoleInfo& face, const Varnis::Text& name, const char* words) {
        ChatMessage message;
        message.Type = type;
        message.Sender = uuid;
        message.Receiver = to;
        message.Content = GameDataManager::Lang(words);
        message.Extra = Varnis::Format(R"({{"uuid":"{0}","name":"{1}","iconId":{2},"iconFrameId":{3}}})",
                                       uuid, name, face.iconId, face.iconFrameId);
        chat.OnReceiveMessage(message);
    };
    const QuenRoleInfo& self = *GameGlobal::CharacterModule()->RoleInfo;
    const auto talk = [&](ChatType type, const std::string& to, const std::string& back, int people) {
        constexpr const char* kWords[] = {"快捷聊天1", "快捷聊天2", "快捷聊天3", "mail_back_text"};
        for (int i = 0; const char* const words : kWords) {
            const FriendInfo& one = *friends.at(static_cast<std::size_t>(i++ % people));
            say(type, back, one.RoleId, *one.QuenRoleInfo, one.RoleSnap->name, words);
            if (i == 2) say(type, to, self.uuid, self, self.name, "快捷聊天3");
        }
    };
    for (const std::string& channel : {chat.GetLobbyChannelId(), chat.GetClubChannelId()})
        talk(ChatType::Room, channel, channel, 4);
    talk(ChatType::Private, friends.front()->RoleId.Str(), self.uuid.Str(), 1);
}

}  // namespace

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
    race->isWin = race->isChampion = true;
    client->GameDataModule->CurrentRoundData.SeasonRaceItem = race;
    Quen::GameManager::Instance().ChampionRuntimePlayer = (*room->GameMembers)[0];
    Quen::GameManager::Instance().RunnersUp = {(*room->GameMembers)[3], (*room->GameMembers)[5]};
    Quen::GameManager::Instance().CompletedRound = 3;
}

void SetScore(std::int32_t score, std::int32_t formerSegment) {
    GameGlobal::RaceModule()->RaceInfo->segmentScore = score;
    GameDataManager::Instance().SetPreSegment(formerSegment);
}

void Run(std::int32_t title) {
    const auto client = GameGlobal::Client();
    client->GameDataModule->GameMode = GameMode::TIMING;
    client->GameDataModule->CurrentRoundData.CurrentMapId = UsualRace;
    client->RaceModule->RaceTime = 81'380;
    client->MatchModule->TitleIndex = title;
    Quen::MatchManager::Instance().Solo.IsTimed = true;
    client->RaceModule->RaceInfo->TimeTrial->TimeTrialResult->Put(UsualRace, 83'450);
}

Ref<Quen::IArgs> BringAbout(ClientScreen& client, Quen::UITag tag) {
    using enum Quen::UITag;
    switch (tag) {
        case GameChampion:
        case GameMultiCommonSuccess:
            PlayMatch(GameMode::RANK);
            return nullptr;
        case MapRandom:
            GameGlobal::GameDataModule()->CurrentRoundData.CurrentMapId = UsualRace;
            return nullptr;
        case GameAccounts:
            SetScore(1520, 14);
            return nullptr;
        case TimeingRaceAccounts:
            Run(0);
            return nullptr;
        case GameTransition:
            return MakeRef<Quen::GameTransitionArgs>(false);
        case Match: {
            Choose(PlayerNumMode::SINGLE);
            const auto asked = GameGlobal::Client()->GameMatchModule->StartSingleMatch(kCasualTeam);
            client.Until([&] { return asked.IsCompleted(); });
            return nullptr;
        }
        case OrganizeRoom:
            Choose(PlayerNumMode::MULTIPLE);
            Talk(client);
            return MakeRef<Quen::OrganizeRoomArgs>();
        case Chat:
        case HUD:
            Talk(client);
            return nullptr;
        case CommonConfirm:
            return Question();
        case CommonReward:
            return Rewards();
        default:
            return nullptr;
    }
}

}  // namespace Pictures
