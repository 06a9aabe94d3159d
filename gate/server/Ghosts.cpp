#include "gate/server/Ghosts.h"

#include <algorithm>
#include <exception>
#include <map>
#include <vector>

#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "gate/server/Lobby.h"
#include "gate/server/LogFailure.h"
#include "gate/server/MailBox.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {

namespace {

// The clubs decide who is in which club, since the record of a player may be older. A club may be older, too:
// when several list a player, it is the one that his record names, or the first one.
void MendClubs(const Lobby& lobby) {
    std::map<Text, Text> clubs;
    for (const Ref<KeptClub>& club : Clubs::All(lobby))
        for (const Text& id : *club->Data->Member) {
            const Player* const player = lobby.Players.Find(id);
            if (player == nullptr) continue;
            const Text& uuid = club->Data->uuid;
            if (!clubs.emplace(id, uuid).second && player->Role->club_uuid == uuid) clubs[id] = uuid;
        }
    for (const Ref<KeptClub>& club : Clubs::All(lobby)) {
        for (const Text& id : club->Applicants->ToArray()) {
            const bool isTwice = std::ranges::count(*club->Applicants, id) > 1;
            if (lobby.Players.Find(id) != nullptr && !clubs.contains(id) && !isTwice) continue;
            club->Applicants->Remove(id);
            Clubs::Touch(lobby, *club);
        }
        for (const Text& id : club->Data->Member->ToArray()) {
            const auto own = clubs.find(id);
            if (own == clubs.end() || own->second != club->Data->uuid) Clubs::TakeOut(lobby, *club, id);
        }
        ClubData& data = *club->Data;
        if (data.Level < 1 || data.Level > lobby.Tables().ClubLevelTemplate.Count()) {
            data.Level = lobby.Tables().GetLevelByScore(data.TotalScore);
            Clubs::Touch(lobby, *club);
        }
        // After damage, there may have been nobody from the beginning.
        if (club->Data->Member->Count() > 0) continue;
        lobby.Players.Clubs.Remove(club->Data->uuid);
        Clubs::Touch(lobby, *club);
    }
    for (const Player* const player : lobby.Players.All()) {
        const auto club = clubs.find(player->Id());
        const Text uuid = club != clubs.end() ? club->second : Text();
        if (player->Role->club_uuid.View() == uuid.View()) continue;
        player->Role->club_uuid = uuid;
        player->Touch();
    }
}

bool IsGhost(const Player& player, const Ref<FriendInfo>& one) {
    return player.Lobby().Players.Find(one->RoleId) == nullptr;
}

void MendFriends(Player& player) {
    if (!player.Has<QuenFriendInfo>()) return;
    for (const Ref<FriendInfo>& one : player.Look<QuenFriendInfo>().FriendList->ToArray())
        if (IsGhost(player, one)) player.Get<QuenFriendInfo>().FriendList->Remove(one);
}

// Applications of ghosts go, and letters without content: an earlier version emptied them.
void MendLetters(Player& player) {
    if (!player.Has<MailBox>()) return;
    std::vector<Text> lost;
    for (const auto& [uuid, mail] : *player.Look<MailBox>().Mails) {
        const auto application = mail->content.As<MailAnnexFriendApplyData>();
        if (mail->content == nullptr || (application != nullptr && IsGhost(player, application->FriendInfo)))
            lost.push_back(uuid);
    }
    for (const Text& uuid : lost) player.Get<MailBox>().Mails->Remove(uuid);
}

}  // namespace

void ForgetGhosts(const Lobby& lobby) {
    MendClubs(lobby);
    for (Player* const player : lobby.Players.All()) {
        // What is wrong with one player must not keep the others out.
        try {
            MendFriends(*player);
            MendLetters(*player);
        } catch (const std::exception&) {
            LogFailure(std::current_exception());
        }
    }
}

}  // namespace Gate::Server
