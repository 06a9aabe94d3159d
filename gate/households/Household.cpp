#include "gate/households/Household.h"

#include <algorithm>
#include <array>
#include <ranges>
#include <span>
#include <string>
#include <vector>

#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/Friends.h"
#include "gate/server/Goods.h"
#include "gate/server/Lobby.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "gate/server/Quests.h"
#include "gate/server/Seasons.h"
#include "protocol/messages/activity/Activities.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/role/Progress.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemDetailTypeEnum;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

// ---- How much of it

struct Amounts {
    int Neighbours;
    int Friends;
    int Applications;  // to be a friend; as many others have applied to the club
    int Members;       // of the club, besides the player
    int Letters;
    int Races;
    int Days;
    std::int64_t Money;
    std::int64_t Experience;
    std::int32_t SegmentScore;
    std::int32_t Likes;
    int ItemStep;  // the player has one of every so many items
    int TaskStep;  // the player has done one of every so many tasks
    int StoryPoints;
};

constexpr Amounts kUsual{.Neighbours = 12,
                         .Friends = 7,
                         .Applications = 2,
                         .Members = 5,
                         .Letters = 4,
                         .Races = 10,
                         .Days = 3,
                         .Money = 12'480,
                         .Experience = 5'200,
                         .SegmentScore = 1'520,
                         .Likes = 36,
                         .ItemStep = 3,
                         .TaskStep = 3,
                         .StoryPoints = 4};
constexpr Amounts kFull{.Neighbours = 128,
                        .Friends = Friend::MAX_FRIEND_COUNT,
                        .Applications = Friend::MAX_APPLY_COUNT,
                        .Members = 49,
                        .Letters = 99,
                        .Races = 20,
                        .Days = 30,
                        .Money = 99'999'999,
                        .Experience = 200'000,
                        .SegmentScore = 99'999,
                        .Likes = 99'999,
                        .ItemStep = 1,
                        .TaskStep = 1,
                        .StoryPoints = 1'000};

// ---- Words. Players may write in any language.

constexpr std::array kUsualNames = {"小核桃", "团子", "Chris",  "年糕", "豆角", "Dumpling",
                                    "芝麻",   "米粒", "Walnut", "泡芙", "可可", "Pip"};
// Words of four letters. A name consists of one word from each of the next two lists.
using Words = std::array<const char*, 8>;
constexpr Words kHow[] = {
    {"爱吃糖的", "跑得飞快", "圆圆滚滚", "摇摇晃晃", "笑嘻嘻的", "慢吞吞的", "胖乎乎的", "亮晶晶的"},
    {"Warm", "Wild", "Moon", "Mama", "Wise", "Many", "Calm", "Mint"}};
constexpr Words kWho[] = {
    {"大胖熊猫", "胡萝卜丁", "蓝色河马", "小笼汤包", "棉花糖球", "橘子汽水", "芝麻汤圆", "太空海豹"},
    {"Wolf", "Worm", "Swan", "Moth", "Mole", "Wasp", "Lamb", "Crow"}};

// A different name for each number. Long names have eight letters.
std::string NameOf(int number, bool isFull) {
    if (!isFull) return kUsualNames[number];
    const int language = number % 2, word = number / 2;
    return std::string(kHow[language][word % 8]) + kWho[language][word / 8];
}

constexpr const char* kSign = "摔倒了先笑，再爬起来。终点线见！";
constexpr const char* kLongSign = "每天晚饭以后都来跑三圈，谁想一起就来找我，跑得慢也没有关系哦！";
constexpr const char* kNotice = "周六晚上八点一起跑！";
constexpr const char* kLongNotice =
    "周六晚上八点一起跑俱乐部比赛，跑完在灯塔下面吃饼干！新来的朋友先打个招呼，第三把椅子会摇，坐的时候请小心"
    "一点，别摔着！";

// ---- One thing after the other

class Mover {
public:
    Mover(Player& player, bool isFull)
        : player_(player),
          lobby_(player.Lobby()),
          tables_(lobby_.Tables()),
          isFull_(isFull),
          amounts_(isFull ? kFull : kUsual) {}

    void MoveIn() {
        // Begins the first day now. Later it would take points and tasks away again.
        lobby_.On<DayBegan>()(player_, DayBegan{});
        FillBag();
        Dress(player_, 0);
        AddProfile();
        for (int i = 0; i < amounts_.Neighbours; ++i) neighbours_.push_back(&AddNeighbour(i));
        AddFriends();
        AddClubs();
        AddRaces();
        AddStory();
        AddSkills();
        AddLetters();
        DoTasks();
    }

private:
    static constexpr std::int32_t kCounters = Bag::VirtualMax;

    // ---- The player alone

    void FillBag() {
        Goods goods(Bags::kExperience, amounts_.Experience);
        int number = 0;
        for (const auto& [id, item] : tables_.ItemTemplates) {
            if (id == Bags::kExperience || item->AutoUse) continue;
            if (id <= kCounters)
                goods.Add(id, amounts_.Money);
            else if (number++ % amounts_.ItemStep == 0)
                goods.Add(id, 1);
        }
        Bags::Give(player_, goods, ItemSourceEnum::GM);
        // Pays for all products: month cards, piggy banks, and with them the gift for the first payment.
        if (!isFull_) return;
        for (const auto& product : tables_.RechargeTemplate.Values())
            lobby_.On<OrderPaid>()(player_, OrderPaid{*product});
    }

    // The last item of this kind that the player has, which is the most precious one. 0 when there is none.
    std::uint32_t Best(ItemDetailTypeEnum kind) const {
        std::uint32_t best = 0;
        for (const std::int32_t id : *tables_.GetItemDetailByType(kind))
            if (Bags::Count(player_, id) > 0) best = static_cast<std::uint32_t>(id);
        return best;
    }

    void AddProfile() {
        QuenRoleInfo& role = *player_.Role;
        role.role_sign = isFull_ ? kLongSign : kSign;
        role.iconId = Best(ItemDetailTypeEnum::Head);
        role.iconFrameId = Best(ItemDetailTypeEnum::AvatarFrame);
        role.show_title = Best(ItemDetailTypeEnum::Title);
        role.show_bg = Best(ItemDetailTypeEnum::BusinessCard);
        for (const std::int32_t tag : tables_.RoleTagTemplates.Keys())
            if (role.tags->Count() < (isFull_ ? 3 : 1)) role.tags->Add(static_cast<std::uint32_t>(tag));
        for (const std::int32_t id : *tables_.GetItemDetailByType(ItemDetailTypeEnum::Suit))
            if (role.show_avatars->Count() < (isFull_ ? 15 : 3) && Bags::Count(player_, id) > 0)
                role.show_avatars->Add(static_cast<std::uint32_t>(id));
        role.loginDayNum = static_cast<std::uint32_t>(amounts_.Days);
        for (const auto& activity : player_.Get<ActivityData>().ActivityInfoMap->Values())
            if (const auto* const days = tables_.ActivityTaskOpenTemplate.Find(activity->TemplateId))
                activity->TaskProgress = std::min(amounts_.Days, days->Count());
        AddFame(player_, 0);
    }

    void AddRaces() {
        constexpr std::int32_t places[] = {1, 4, 2, 16, 7, 1, 28, 3, 5, 1};
        const std::vector<std::int32_t> maps(tables_.MapTemplates.Keys().begin(),
                                             tables_.MapTemplates.Keys().end());
        for (int i = 0; i < amounts_.Races; ++i) {
            const std::int32_t place = places[i % std::size(places)];
            CLSubmitGameEndDataReq report;
            report.roleId = player_.Id();
            report.IsNewRace = true;
            report.forwardDistance = 800 + 17 * place;
            report.speedReborn = place / 3;
            report.raceItem = MakeRef<SeasonRaceItem>();
            SeasonRaceItem& race = *report.raceItem;
            race.seasonRaceId = Seasons::Current(lobby_);
            race.mapId = maps[i % maps.size()];
            race.GameMode = i % 3 == 0 ? GameMode::REST : GameMode::RANK;
            race.rank = place;
            race.time = lobby_.Clock.Seconds() - 40'000 * i;
            race.recordTime = 75 + 3 * place;
            race.mileage = report.forwardDistance;
            race.isWin = place < 5;
            race.isChampion = place == 1;
            report.GamePlayMode = tables_.GetMapTemplate(race.mapId)->MapType;
            player_.Get<QuenRaceInfo>().RaceList->Add(report.raceItem);
            lobby_.On<Raced>()(player_, Raced{report, race.seasonRaceId});
        }
    }

    void AddStory() {
        int left = amounts_.StoryPoints;
        for (const auto& [id, point] : tables_.StoryLevelPointTemplate) {
            if (left-- == 0) break;
            Flags::Set(player_, GameDataManager::GetStoryLevelPointVisitKey(id), 1);
            Flags::Set(player_, GameDataManager::GetStoryLevelIdKey(id), 1);
            for (const std::int32_t star : *point->RewardCond)
                Flags::Set(player_, GameDataManager::GetStoryLevelRewardKey(id, star), 1);
        }
        // A player who has got so far needs no guide.
        Flags::Set(player_, Guide::CurrentGuideIdKey, -1);
    }

    void AddSkills() {
        // Of the skills for races, the player takes the first one along.
        constexpr std::int32_t forRaces = 5, works = 1, atHome = 2;
        int number = 0, racing = 0;
        for (const auto& [id, skill] : tables_.SkillTemplates)
            if (number++ % amounts_.ItemStep == 0)
                Flags::Set(player_, GameDataManager::GetSkillFlagKey(id),
                           skill->Type == forRaces && racing++ > 0 ? atHome : works);
    }

    void AddLetters() {
        struct Letter {
            std::int32_t Id;
            std::vector<Value> Arguments;
            Goods Attached;
        };
        const Text cup = lobby_.Lang(player_, (*tables_.PrixGameTemplates.Values().begin())->Des);
        using namespace Kavra::Data::Letters;
        const Letter letters[] = {{kSeason,
                                   {lobby_.Lang(player_, Seasons::SegmentOf(player_)->Name)},
                                   Goods(2, 800).Add(3, 30).Add(4, 5)},
                                  {kCup, {cup, 1}, Goods(2, 480)},
                                  {kDays, {amounts_.Days}, {}},
                                  {kClubIn, {Clubs::Of(player_)->Data->Name}, {}},
                                  {kClubWeek, {amounts_.Likes, 3}, Goods(2, 300).Add(9, 40)},
                                  {kSorry, {}, Goods(3, 10)}};
        for (int i = 0; i < amounts_.Letters; ++i) {
            const Letter& letter = letters[i % std::size(letters)];
            Mails::Send(player_, letter.Id, letter.Attached, letter.Arguments);
        }
        // A letter with a code for a gift. No service sends one yet.
        const auto code = MakeRef<Data::MailData>();
        code->from = lobby_.Lang(player_, "mail_from_radio");
        code->title = lobby_.Lang(player_, "mail_code_title");
        code->text = "WINDMILL-2026";
        code->type = "keycode";
        code->content = MakeRef<MessageDataEx>();
        Mails::Send(player_, code);
        // Spreads the letters over the last days. None becomes so old that it would be thrown away.
        int hours = 0;
        for (const auto& mail : player_.Get<MailBox>().Mails->Values())
            mail->utcTime = mail->utcTime - TimeSpan::FromHours(hours += 4);
    }

    // Some tasks become ready, the rewards of some are taken, and the others are half done.
    void DoTasks() {
        std::vector<std::int32_t> later;
        for (const auto& [id, row] : tables_.TaskTemplate)
            if (isFull_ && row->ActivityId == 0 && Quests::Find(player_, id) == nullptr) later.push_back(id);
        Quests::Begin(player_, later);
        int number = 0;
        for (const auto& [id, row] : tables_.TaskTemplate) {
            const Ref<TaskInfo> task = Quests::Find(player_, id);
            if (task == nullptr) continue;
            const std::int64_t goal = (*row->Value2)[0];
            const bool isDone = ++number % amounts_.TaskStep == 0;
            if (isDone) task->status = number % 2 == 0 ? Quests::kReady : Quests::kTaken;
            (*task->process)[0] = isDone ? goal : std::max((*task->process)[0], goal / 2);
        }
        // The weekly gifts of all days up to today count as taken.
        for (const auto& [id, activity] : *player_.Get<ActivityData>().ActivityInfoMap) {
            if (const auto row = tables_.GetActivity(id); !row || !row->IsCycle) continue;
            for (std::int32_t day = 1; day <= activity->TaskProgress; ++day)
                for (const std::int32_t task : *tables_.GetActivityTaskOpen(id, day)->TaskList)
                    if (const auto own = Quests::Find(player_, task)) own->status = Quests::kTaken;
        }
    }

    // ---- Those around him

    void Dress(Player& player, int number) {
        Random random(number);
        const auto worn = tables_.GetRandomAvatar(random);
        const auto sex = static_cast<std::uint32_t>(tables_.GetAvatarSex(*worn));
        auto& avatar = *player.Role->Avatar;
        // The clothes that were worn so far become the outfit of the other sex.
        if (avatar.Sex != sex) avatar.OtherAvatar = avatar.avatar;
        avatar.avatar = worn;
        avatar.Sex = sex;
        Goods clothes;
        for (const std::uint32_t id : worn->Values())
            if (id != GameDataManager::DefaultSkeleton) clothes.Add(static_cast<std::int32_t>(id), 1);
        Bags::Give(player, clothes, ItemSourceEnum::GetAndNoShow);
    }

    // Sets what the boards rank. `place` counts from 0: the player is the first on all boards, and the others
    // follow.
    void AddFame(Player& player, int place) {
        const std::int32_t share = 1 + place;
        auto& races = player.Get<QuenRaceInfo>();
        races.segmentScore = amounts_.SegmentScore / share;
        for (const std::int32_t map : tables_.MapTemplates.Keys())
            races.TimeTrial->TimeTrialResult->Put(map, 61'380 + 1'270 * place);
        races.TimeTrial->raceCount = amounts_.Races;
        auto& likes = player.Get<QuenRankInfo>();
        likes.Like = amounts_.Likes / share;
        likes.LikeWeek = likes.Like / 2;
        likes.LikeWeekTime = lobby_.Clock.Seconds();
        for (const auto& cup : tables_.PrixGameTemplates.Values())
            Flags::Set(player, cup->pointsFlag, amounts_.SegmentScore / share);
    }

    Player& AddNeighbour(int number) {
        const std::string name = NameOf(number, isFull_);
        Players& players = lobby_.Players;
        Account& account = players.GetOrAdd("neighbour " + name);
        if (account.Roles->Count() > 0) return *players.Find((*account.Roles)[0]->Info->uuid);
        Player& neighbour = players.AddRole(account, name, 0);
        auto wishes = MakeRef<QuenRoleInfo>();
        wishes->sex = number % 2;
        lobby_.On<RoleBegan>()(neighbour, RoleBegan{wishes});
        Dress(neighbour, number + 1);
        neighbour.Role->role_sign = isFull_ ? kLongSign : kSign;
        Bags::Give(neighbour, Goods(Bags::kExperience, amounts_.Experience / (number + 2)),
                   ItemSourceEnum::GetAndNoShow);
        AddFame(neighbour, number + 1);
        return neighbour;
    }

    void AddFriends() {
        const std::span all(neighbours_);
        for (Player* const one : all.first(amounts_.Friends)) Friends::Befriend(player_, *one);
        for (Player* const one : all.subspan(amounts_.Friends, amounts_.Applications))
            Friends::Apply(*one, player_);
    }

    // The player leads a club with members and applicants. Each neighbour who is neither of these leads one
    // of his own.
    void AddClubs() {
        const std::span all(neighbours_);
        Ref<KeptClub> club = Found(player_, isFull_ ? "爱吃糖葫芦俱乐部" : "晚饭后散步", 0);
        for (Player* const one : all.first(amounts_.Members)) Clubs::Join(*one, *club);
        std::uint32_t place = 0;
        for (const auto& member : club->Data->MemberData->Values()) {
            ++place;
            member->TotalScore = member->TotalGamePoint = club->Data->TotalScore / 5 / place;
            member->WeekScore = member->WeekGamePoint = member->TotalScore / 10;
            member->WeekGameCount = member->WeekScore / 20;
        }
        for (Player* const one : all.subspan(amounts_.Members, amounts_.Applications))
            club->Applicants->Add(one->Id());
        int number = 0;
        for (Player* const one : all.subspan(amounts_.Members + amounts_.Applications))
            Found(*one, one->Role->name, ++number);
    }

    Ref<KeptClub> Found(Player& leader, const Text& name, int number) {
        using Kavra::Data::Table::Data::ClubIconType;
        const auto backgrounds = tables_.GetClubLogosByType(ClubIconType::logoBg),
                   logos = tables_.GetClubLogosByType(ClubIconType::logoIcon);
        auto data = MakeRef<ClubData>();
        data->Name = name;
        data->Notice = isFull_ ? kLongNotice : kNotice;
        data->LogoBg = backgrounds[number % backgrounds.Count()]->Id;
        data->Logo = logos[number % logos.Count()]->Id;
        data->JoinLevel = 1;
        data->AutoJoinLevel = isFull_ ? 19 : 4;
        data->Location = "内蒙古";
        Clubs::Found(leader, data);
        data->TotalScore = data->TotalGamePoints = (isFull_ ? 999'999 : 5'600) / (number + 1);
        data->WeekScore = data->WeekGamePoints = data->LastWeekGamePoints = data->TotalScore / 10;
        data->Level = tables_.GetLevelByScore(data->TotalScore);
        return Clubs::Of(leader);
    }

    Player& player_;
    Lobby& lobby_;
    const GameDataManager& tables_;
    const bool isFull_;
    const Amounts& amounts_;
    std::vector<Player*> neighbours_;
};

}  // namespace

void Furnish(Player& player, Household household) {
    if (household != Household::New) Mover(player, household == Household::Full).MoveIn();
}

}  // namespace Gate::Server
