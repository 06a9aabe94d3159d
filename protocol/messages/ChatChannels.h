#pragma once

#include <string>
#include <string_view>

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

}  // namespace Kavra::Data::ChatChannels
