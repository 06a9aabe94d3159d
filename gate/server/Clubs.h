#pragma once

#include <cstdint>
#include <vector>

#include "gate/server/ClubBook.schema.h"
#include "gate/server/Player.h"
#include "protocol/data/ClubEnums.schema.h"
#include "protocol/messages/club/Clubs.schema.h"

// The clubs and their members. All members are told of each change.
namespace Gate::Server::Clubs {

using Kavra::Data::Info::ClubData;
using Kavra::Data::Info::ClubMemberData;
using Kavra::Data::Info::ClubPositions;
using Kavra::Data::Info::ClubSnap;

// News: a player is about to leave his club, of his own will or not. He is still a member.
struct Leaves {};

// In no certain order: a new club can take the place of a closed one. For reading; whoever changes one of
// them calls Touch.
std::vector<Ref<KeptClub>> All(const Lobby& lobby);
// Marks a club that may have changed, or is about to, so that it is saved.
void Touch(const Lobby& lobby, const KeptClub& club);
// Null for an unknown club, and for a player without one. The others are marked.
Ref<KeptClub> Find(const Lobby& lobby, const Text& uuid);
Ref<KeptClub> Of(const Player& player);
// Null for a role that is not in the club.
Ref<ClubMemberData> MemberOf(const KeptClub& club, const Text& roleId);

// ---- Clubs as clients get them, with the present looks of all members

Ref<ClubData> Show(const Lobby& lobby, const KeptClub& club);
Ref<ClubMemberData> Show(const Lobby& lobby, const ClubMemberData& member);
Ref<ClubSnap> SumUp(const Lobby& lobby, const KeptClub& club);

// ---- Changes

// Makes the player the leader of a new club. He must be in no other one.
void Found(Player& player, const Ref<ClubData>& data);
// The player must be in no club, and this one must have a free place. His applications to all clubs are
// removed.
void Join(Player& player, KeptClub& club);
void ForgetApplications(const Player& player);
// When the leader leaves, the member of the highest rank takes over. When the last member leaves, the club is
// closed.
void Leave(Player& player);
// Removes a member, who may be a deleted role, and tells nobody. False when this has closed the club.
bool TakeOut(const Lobby& lobby, const KeptClub& club, const Text& roleId);
// Makes the member of the highest rank the leader. There must be one.
void ChooseLeader(ClubData& data);

// Sends the player his club, or that he is in none.
void Push(const Player& player);
// Sends a message to all members who are in the game.
void Tell(const Lobby& lobby, const KeptClub& club, const Ref<Object>& notify);
// Sends the whole club to all members.
void TellAll(const Lobby& lobby, const KeptClub& club);
// Sends the points of the club and of one member to all members.
void TellPoints(const Lobby& lobby, const KeptClub& club, const ClubMemberData& member);

}  // namespace Gate::Server::Clubs
