#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "framework/rooms/client/ServerLink.h"
#include "framework/rooms/wire/Messages.h"

namespace Varnis::Rooms {

struct ConnectSettings {
    // The port of the server, unless the address has one.
    std::string ApplicationId;
    // "host" or "host:port".
    std::string Server;
    // Proves to the server who this is.
    std::string Token;
    // Only carried along.
    std::string FixedRegion;
    int Protocol = 0;

    // For logs: without the token.
    std::string ToString() const;
};

struct RoomOptions {
    int MaxPlayers = Lockstep::MaxPlayers;
    Rooms::Properties Properties;
    // Only carried along.
    bool IsVisible = true;
    std::vector<std::string> ListedProperties;
    std::vector<std::string> Plugins;
};

// A player's way into rooms, where others play the same match:
//
//     RoomClient client;
//     client.OnDisconnected = [&](std::string_view reason) { GoBackToLobby(reason); };
//     client.Connect(settings, "ann", [&] { client.JoinRoom("17"); });
//     // In each frame:
//     if (client.IsConnected()) client.Service();
//     if (client.CurrentRoom() && client.CurrentRoom()->PlayerCount == 8) Start(client.Match());
//
// All of it happens on one thread. The callbacks run inside Service, which they may end by giving the client
// back. Whoever does so hears nothing more.
class RoomClient {
public:
    // Over the real network.
    RoomClient();
    // `network` has to outlive the client.
    explicit RoomClient(Network& network) : network_(network) {}
    ~RoomClient();
    RoomClient(const RoomClient&) = delete;
    RoomClient& operator=(const RoomClient&) = delete;

    // At each arrival at the server, also after Reconnect.
    std::function<void()> OnConnected;
    // The connection has ended, or none came about. IsConnected is true until this has returned.
    std::function<void(std::string_view reason)> OnDisconnected;
    // A room could not be created or joined, or the server speaks another version of this protocol.
    std::function<void(RoomError error)> OnRequestFailed;

    // False when the attempt could not begin, or the client is connected already.
    bool Connect(const ConnectSettings& settings, std::string nickname, std::function<void()> connected);
    // With what Connect got, and another proof of who this is: a new login makes a new one.
    bool Reconnect(std::string token);
    bool Reconnect();
    void Disconnect();
    // From the beginning of an attempt to the end of the connection.
    bool IsConnected() const noexcept { return link_ != nullptr; }
    void Service();

    // Each says whether the request was sent: not without a connection, and not in a room. A join waits up to
    // ten seconds for a room that does not exist yet; the same client may create it meanwhile.
    bool CreateRoom(const std::string& name, const RoomOptions& options = {});
    // Who looks on is not counted, and gets no player in the match.
    bool JoinRoom(const std::string& name, bool looksOn = false);
    bool LeaveRoom();

    // Null outside.
    const RoomState* CurrentRoom() const noexcept { return room_.get(); }
    // False outside. The last write counts for everybody.
    bool SetProperty(const std::string& key, const Property& value);
    // For StartParameters::NetworkClient, a new one for each run. Its end leaves the match, not the room.
    std::shared_ptr<Lockstep::Transport> Match() const;

private:
    void Handle(std::span<const std::uint8_t> message);
    bool CanEnterRoom() const noexcept { return link_ && link_->IsOpen() && hasArrived_ && !room_; }

    Network& network_;
    ConnectSettings settings_;
    std::string nickname_;
    std::shared_ptr<ServerLink> link_;
    bool hasArrived_ = false;
    std::unique_ptr<RoomState> room_;
    // Gone when a callback has given the client back.
    std::shared_ptr<bool> isAlive_ = std::make_shared<bool>(true);
};

}  // namespace Varnis::Rooms
