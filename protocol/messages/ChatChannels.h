#pragma once

#include <string>
#include <string_view>

#include "framework/core/util/TextOrder.h"

// The names of the chat's channels, for the hub and its clients.
namespace Kavra::Data::ChatChannels {

// The channel for everybody on the server with this id.
inline std::string OfLobby(std::string_view server) {
    return "lobby_" + std::string(server);
}

inline constexpr std::string_view kClub = "club_";
// The channel for the members of the club with this uuid.
inline std::string OfClub(std::string_view club) {
    return std::string(kClub) + std::string(club);
}
// The uuid of the club that has this channel; empty for other channels.
inline std::string_view ClubOf(std::string_view channel) {
    return channel.starts_with(kClub) ? channel.substr(kClub.size()) : std::string_view();
}

// True for commands to the game server, which nobody else gets to see: "gm", alone or with a blank behind it.
inline bool IsCommand(std::string_view text) {
    return Varnis::EqualsIgnoreCase(text.substr(0, text.find(' ')), "gm");
}

}  // namespace Kavra::Data::ChatChannels
