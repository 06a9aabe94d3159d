#pragma once

#include <string>
#include <string_view>

// What the channels of the chat are called, for the hub and for those who write there.
namespace Kavra::Data::ChatChannels {

// For everybody on the server with this id.
inline std::string OfLobby(std::string_view server) {
    return "lobby_" + std::string(server);
}

inline constexpr std::string_view kClub = "club_";
// For the members of the club with this uuid.
inline std::string OfClub(std::string_view club) {
    return std::string(kClub) + std::string(club);
}
// The uuid of the club whose channel this is; empty for other channels.
inline std::string_view ClubOf(std::string_view channel) {
    return channel.starts_with(kClub) ? channel.substr(kClub.size()) : std::string_view();
}

}  // namespace Kavra::Data::ChatChannels
