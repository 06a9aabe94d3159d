#include "gate/server/Ghosts.h"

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

// The clubs decide who is in which club, since the record of a player may be older.
void MendClubs(const Lobby& lobby) {
    std::map<Text, Text> clubs;
    for (const Ref<KeptClub>& club : Clubs::All(lobby)) {
        for (const Text& id : club->Applicants->ToArray()) {
            if (lobby.Players.Find(id) != nullptr) continue;
            club->Applicants->Remove(id);
            Clubs::Touch(lobby, *club);
        }
        for (const Text& id : club->Data->Member->ToArray()) {
            const bool isMember =
                lobby.Players.Find(id) != nullptr && clubs.emplace(id, club->Data->uuid).second;
            if (!isMember) Clubs::TakeOut(lobby, *club, id);
        }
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
