// Declares the names that the examples in the headers of framework/rooms use.

#include "framework/rooms/client/RoomClient.h"
#include "framework/rooms/server/LocalRooms.h"

using namespace Varnis::Rooms;

namespace {

void GoBackToLobby(std::string_view reason);
void Start(const std::shared_ptr<Lockstep::Transport>& match);
void RoomClientExample(const ConnectSettings& settings) {
#include "framework/rooms/client/RoomClient.h.example"
}
void LocalRoomsExample() {
#include "framework/rooms/server/LocalRooms.h.example"
}

}  // namespace
