#pragma once

#include <cstdint>
#include <vector>

#include "gate/server/ClubBook.schema.h"
#include "gate/server/Player.h"
#include "protocol/data/ClubEnums.schema.h"
#include "protocol/messages/club/Clubs.schema.h"

// Who is in which club. All members hear of each change.
namespace Gate::Server::Clubs {

using Kavra::Data::Info::ClubData;
using Kavra::Data::Info::ClubMemberData;
using Kavra::Data::Info::ClubPositions;
using Kavra::Data::Info::ClubSnap;

// The order in which they were founded.
std::vector<Ref<KeptClub>> All(const Lobby& lobby);
// Null when there is none.
Ref<KeptClub> Find(const Lobby& lobby, const Text& uuid);
Ref<KeptClub> Of(const Player& player);
// Null for who is not in it.
Ref<ClubMemberData> MemberOf(const KeptClub& club, const Text& roleId);

// ---- As clients get them, with how everybody looks now

Ref<ClubData> Show(const Lobby& lobby, const KeptClub& club);
Ref<ClubMemberData> Show(const Lobby& lobby, const ClubMemberData& member);
Ref<ClubSnap> SumUp(const Lobby& lobby, const KeptClub& club);

// ---- Changes

// With the player as its leader, who is in no other.
void Found(Player& player, const Ref<ClubData>& data);
// He is in none, and there is a place for him. What he has applied for elsewhere is forgotten.
void Join(Player& player, KeptClub& club);
// Who leads leaves it to the member of the highest rank. The last one closes the club.
void Leave(Player& player);
// The same for who is no player any more, without a word to anybody. False when the club is closed.
bool TakeOut(const Lobby& lobby, const KeptClub& club, const Text& roleId);

// Sends a player his club anew, or that he is in none.
void Push(const Player& player);
// To all members who are in the game.
void Tell(const Lobby& lobby, const KeptClub& club, const Ref<Object>& notify);
// Everything about the club.
void TellAll(const Lobby& lobby, const KeptClub& club);
// The points of the club, and those of a member.
void TellPoints(const Lobby& lobby, const KeptClub& club, const ClubMemberData& member);

}  // namespace Gate::Server::Clubs
