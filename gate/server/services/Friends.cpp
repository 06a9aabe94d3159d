#include "gate/server/Friends.h"

#include <algorithm>
#include <map>
#include <utility>

#include "framework/core/types/Value.h"
#include "framework/core/util/TextOrder.h"
#include "gate/server/Matches.h"
#include "gate/server/PerRole.h"
#include "gate/server/Services.h"
#include "protocol/messages/mail/Mails.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Gate::Data::MailData;
using Kavra::Data::Proto::QuenRaceInfo;

namespace Gate::Server {

namespace {

using Friends::Application;

constexpr std::size_t kMostFound = 20;
constexpr std::size_t kMostRecommended = 10;

std::int32_t Code(Friend_FriendCode code) {
    return static_cast<std::int32_t>(code);
}

bool IsFull(const Player& player) {
    return Friends::Of(player).size() >= Friend::MAX_FRIEND_COUNT;
}
bool AreFriends(const Player& player, const Player& other) {
    return std::ranges::count(Friends::Of(player), &other) > 0;
}

// ---- Applications

// Whom each player has refused, and on which day. For the rest of it they cannot ask him again: a few who do
// would leave no room for others.
struct Refusals : PerRole<std::map<Text, std::int64_t>> {
    using PerRole::PerRole;
};
bool HasRefused(const Player& player, const Player& applicant) {
    const auto& days = player.Lobby().Get<Refusals>()[player.Id()];
    const auto day = days.find(applicant.Id());
    return day != days.end() && day->second == player.Lobby().Clock.Day();
}

// The applications that the player answers. He sends whole mails back, of which only the uuid counts.
// Applications that are gone are left out, as when the two are friends by now.
std::vector<Application> Answered(const Player& player, const Ref<Array<Ref<MailData>>>& mails) {
    auto answered = Friends::ApplicationsTo(player);
    std::erase_if(answered, [&](const Application& one) {
        return std::ranges::none_of(*mails, [&](const auto& mail) { return mail->uuid == one.Mail->uuid; });
    });
    return answered;
}

std::int32_t Apply(Player& player, const CL_AddFriendReq& request, CL_AddFriendRsp& answer) {
    Player* const other = player.Lobby().Players.Find(request.RoleId);
    if (other == nullptr || other == &player) return answer.CODE_ERROR;
    if (AreFriends(player, *other)) return answer.CODE_ALREADY_FRIENDS;
    const auto open = Friends::ApplicationsTo(*other);
    if (std::ranges::count(open, &player, &Application::From) > 0 || HasRefused(*other, player))
        return answer.CODE_ALREADY_ASKED;
    if (IsFull(player)) return Code(Friend_FriendCode::MAX_FRIEND);
    if (IsFull(*other)) return Code(Friend_FriendCode::OTHER_MAX_FRIEND);
    // The other player has applied as well.
    if (std::ranges::count(Friends::ApplicationsTo(player), other, &Application::From) > 0) {
        Friends::Befriend(player, *other);
        return OK;
    }
    if (open.size() >= Friend::MAX_APPLY_COUNT) return Code(Friend_FriendCode::MAX_APPLY);
    const ServerClock& clock = player.Lobby().Clock;
    auto& today = player.Get<FriendApplyDay>();
    if (ServerClock::DayOf(today.Time) != clock.Day()) today.RoleIds->Clear();
    if (today.RoleIds->Count() >= Friend::MAX_APPLY_REQUEST_COUNT)
        return Code(Friend_FriendCode::MAX_APPLY_REQUEST);
    today.Time = clock.Seconds();
    today.RoleIds->Add(other->Id());
    Friends::Apply(player, *other);
    player.Lobby().Get<Refusals>()[player.Id()].erase(other->Id());
    return OK;
}

std::int32_t GetApplications(Player& player, const CL_GetApplyListReq&, CL_GetApplyListRsp& answer) {
    answer.Mails = MakeRef<ArrayList<Ref<MailData>>>();
    for (const Application& one : Friends::ApplicationsTo(player)) {
        auto annex = MakeRef<MailAnnexFriendApplyData>();
        annex->FriendInfo = Friends::Describe(*one.From);
        auto mail = MakeRef<MailData>(*one.Mail);
        mail->content = annex;
        answer.Mails->Add(mail);
    }
    Friends::SetBadge(player, false);
    return OK;
}

std::int32_t Accept(Player& player, const CL_AcceptApplyReq& request, CL_AcceptApplyRsp& answer) {
    const auto accepted = Answered(player, request.Mails);
    if (accepted.empty()) return answer.CODE_GONE;
    if (Friends::Of(player).size() + accepted.size() > Friend::MAX_FRIEND_COUNT)
        return Code(Friend_FriendCode::MAX_FRIEND);
    for (const Application& one : accepted)
        if (IsFull(*one.From)) return Code(Friend_FriendCode::OTHER_MAX_FRIEND);
    for (const Application& one : accepted) Friends::Befriend(player, *one.From);
    return OK;
}

std::int32_t Refuse(Player& player, const CL_RefuseApplyReq& request, CL_RefuseApplyRsp&) {
    for (const Application& one : Answered(player, request.Mails)) {
        Friends::Forget(player, *one.From);
        player.Lobby().Get<Refusals>()[player.Id()][one.From->Id()] = player.Lobby().Clock.Day();
    }
    return OK;
}

// ---- Friends

std::int32_t GetFriends(Player& player, const CL_GetFriendListReq&, CL_GetFriendListRsp& answer) {
    answer.FriendList = Friends::Describe(Friends::Of(player));
    return OK;
}

void Part(Player& player, Player& other) {
    const auto drop = [](Player& one, const Player& friendOfHis) {
        auto& friends = *one.Get<QuenFriendInfo>().FriendList;
        for (const auto& info : friends.ToArray())
            if (info->RoleId == friendOfHis.Id()) friends.Remove(info);
        Friends::Push(one);
    };
    drop(player, other);
    drop(other, player);
}

std::int32_t EndFriendship(Player& player, const CL_DelFriendReq& request, CL_DelFriendRsp& answer) {
    Player* const other = player.Lobby().Players.Find(request.RoleId);
    if (other == nullptr || !AreFriends(player, *other)) return answer.CODE_ERROR;
    Part(player, *other);
    return OK;
}

// ---- Finding others

std::vector<Player*> Others(const Player& player) {
    auto others = player.Lobby().Players.All();
    std::erase(others, &player);
    return others;
}

// Removes what a deleted role leaves with others. Its applications would pile up unseen in their mailboxes.
void LeaveNothing(Player& player, const RoleEnds&) {
    for (Player* const one : Others(player)) Friends::Forget(*one, player);
    for (Player* const one : Friends::Of(player)) Part(player, *one);
}

// Recommends players by chance, first those who are in the game.
std::int32_t Recommend(Player& player, const CL_GetRecommendListReq&, CL_GetRecommendListRsp& answer) {
    auto strangers = Others(player);
    const auto friends = Friends::Of(player);
    std::erase_if(strangers, [&](Player* one) { return std::ranges::count(friends, one) > 0; });
    for (std::size_t i = strangers.size(); i > 1; --i)
        std::swap(strangers[i - 1], strangers[player.Lobby().Random.Next(static_cast<std::int32_t>(i))]);
    std::ranges::stable_partition(strangers, &Player::IsInGame);
    strangers.resize(std::min(strangers.size(), kMostRecommended));
    answer.RecommendList = Friends::Describe(strangers);
    return OK;
}

// Finds players by a part of the name, in letters of either case, or by the whole number. Exact matches come
// first, however many players have longer names.
std::int32_t Search(Player& player, const CL_SearchPlayerdReq& request, CL_SearchPlayerdRsp& answer) {
    if (request.Value.IsNullOrEmpty()) return answer.CODE_ERROR;
    const std::string part = ToLower(request.Value);
    const auto isMeant = [&](const Player* one) {
        return one->Role->digitID == request.Value || ToLower(one->Role->name) == part;
    };
    auto found = Others(player);
    std::erase_if(found, [&](const Player* one) {
        return !isMeant(one) && ToLower(one->Role->name).find(part) == std::string::npos;
    });
    std::ranges::stable_partition(found, isMeant);
    found.resize(std::min(found.size(), kMostFound));
    answer.PlayerList = Friends::Describe(found);
    return OK;
}

// The people in the last race of each player.
struct LastRaces : PerRole<std::vector<Text>> {
    using PerRole::PerRole;
};

std::int32_t GetLastRacers(Player& player, const CL_GetLastMatchMemberReq&,
                           CL_GetLastMatchMemberRsp& answer) {
    std::vector<Player*> racers;
    for (const Text& id : player.Lobby().Get<LastRaces>()[player.Id()])
        if (Player* const racer = player.Lobby().Players.Find(id); racer != nullptr && racer != &player)
            racers.push_back(racer);
    answer.PlayerList = Friends::Describe(racers);
    return OK;
}

}  // namespace

void AddFriends(Services& services) {
    services.Handle(Apply);
    services.Handle(GetApplications);
    services.Handle(Accept);
    services.Handle(Refuse);
    services.Handle(GetFriends);
    services.Handle(EndFriendship);
    services.Handle(Recommend);
    services.Handle(Search);
    services.Handle(GetLastRacers);

    Lobby& lobby = services.Lobby;
    // Players who were in the game when the last server ended are not any more.
    for (Player* const player : lobby.Players.All())
        if (player->Look<QuenRaceInfo>().state != PlayerState::Offline)
            player->Get<QuenRaceInfo>().state = PlayerState::Offline;
    lobby.On<RoleBegan>().Add(
        [](Player& player, const RoleBegan&) { player.Get<QuenRaceInfo>().state = PlayerState::Offline; });
    lobby.On<RoleEnds>().Add(LeaveNothing);
    lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) {
        Matches::TellState(player.Lobby(), player.Id());
        Friends::Push(player);
    });
    lobby.On<LeftGame>().Add(
        [](Player& player, const LeftGame&) { Friends::SetState(player, PlayerState::Offline); });
    lobby.On<ScoreChanged>().Add([](Player& player, const ScoreChanged&) { Friends::PushToFriends(player); });
    lobby.On<RaceBegan>().Add([](Player& player, const RaceBegan& news) {
        player.Lobby().Get<LastRaces>()[player.Id()] = news.Racers;
    });
}

}  // namespace Gate::Server
