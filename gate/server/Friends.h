#pragma once

#include <string_view>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "gate/server/Player.h"
#include "protocol/data/GameEnums.schema.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"

// The friends of players: how lists show them, their applications, and who is told when a friend comes or
// goes.
namespace Gate::Server::Friends {

using Kavra::Data::Info::FriendInfo;
using Kavra::Data::Info::PlayerState;
using List = Varnis::ArrayList<Ref<FriendInfo>>;

// The friends of a player, without deleted roles.
std::vector<Player*> Of(const Player& player);

// A player as lists show him. `RoleSnap` has only the name and the last login, and `QuenRoleInfo` only sex,
// sign, head, frame and colour: a player gets his whole list again whenever one of his friends comes or goes,
// so it has to be short.
Ref<FriendInfo> Describe(const Player& player);
Ref<List> Describe(const std::vector<Player*>& players);

// Makes two players friends of each other, and removes their applications to each other.
void Befriend(Player& player, Player& other);

// The flag for applications that the player has not seen yet.
inline constexpr std::string_view kBadge = "redFriend";
void SetBadge(Player& player, bool hasNew);

// A player's wish to become a friend. Its mail stays in the mailbox until it is answered.
struct Application {
    Ref<Gate::Data::MailData> Mail;
    Player* From;
};
void Apply(const Player& from, Player& to);
// Without applications of deleted roles.
std::vector<Application> ApplicationsTo(const Player& player);
void Forget(Player& player, const Player& applicant);

// Sets what friends see of a player, and tells them when it has changed. When a team or a race has changed,
// call Matches::TellState instead, which finds out the state.
void SetState(Player& player, PlayerState state);

// Sends the player his list of friends.
void Push(const Player& player);
// Sends his friends their lists, which show something new of him.
void PushToFriends(const Player& player);

}  // namespace Gate::Server::Friends
