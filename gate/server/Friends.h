#pragma once

#include <string_view>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"

// How players see each other in lists, and who hears of it when somebody comes and goes.
namespace Gate::Server::Friends {

using Kavra::Data::Info::FriendInfo;
using Kavra::Data::Info::PlayerState;
using List = Varnis::ArrayList<Ref<FriendInfo>>;

// Those of a player who still exist.
std::vector<Player*> Of(const Player& player);

// What lists show of others, and nothing else, since everybody gets his list anew whenever one of his friends
// comes or goes: `RoleSnap` has the name and the last login, `QuenRoleInfo` sex, sign, head, frame and
// colour.
Ref<FriendInfo> Describe(const Player& player);
Ref<List> Describe(const std::vector<Player*>& players);

// Both of them. What one has asked the other is answered with it.
void Befriend(Player& player, Player& other);

// The flag for applications that the player has not seen yet.
inline constexpr std::string_view kBadge = "redFriend";
void SetBadge(Player& player, bool hasNew);

// Somebody who wants to be a friend. It lies in the mailbox until it is answered.
struct Application {
    Ref<Gate::Data::MailData> Mail;
    Player* From;
};
void Apply(const Player& from, Player& to);
// Without those of roles that are gone.
std::vector<Application> ApplicationsTo(const Player& player);
void Forget(Player& player, const Player& applicant);

// For who takes a player into a team or a race, or lets him go; his friends see it at once. Who enters the
// game is Empty and who leaves it is Offline, which happens by itself and before services with later names
// hear of it.
void SetState(Player& player, PlayerState state);

// Sends a player his own list anew.
void Push(const Player& player);

}  // namespace Gate::Server::Friends
