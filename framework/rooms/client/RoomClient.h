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
    // The port of the server, if `Server` names none.
    std::string ApplicationId;
    // "host" or "host:port".
    std::string Server;
    // Proves to the server who the player is.
    std::string Token;
    // These two are only shown in logs.
    std::string FixedRegion;
    int Protocol = 0;

    // For logs: without the token.
    std::string ToString() const;
};

struct RoomOptions {
    int MaxPlayers = Lockstep::MaxPlayers;
    Rooms::Properties Properties;
    // The server does not get the following options.
    bool IsVisible = true;
    std::vector<std::string> ListedProperties;
    std::vector<std::string> Plugins;
};

// Connects a player to a server of rooms. All members of a room play the same match:
//
//     RoomClient client;
//     client.OnDisconnected = [&](std::string_view reason) { GoBackToLobby(reason); };
//     client.Connect(settings, "ann", [&] { client.JoinRoom("17"); });
//     // In each frame:
//     if (client.IsConnected()) client.Service();
//     if (client.CurrentRoom() && client.CurrentRoom()->PlayerCount == 8) Start(client.Match());
//
// Use it on one thread only. The callbacks run within Service and may destroy the client; no other callback
// is called then.
class RoomClient {
public:
    // Connects over the real network.
    RoomClient();
    // `network` has to outlive the client.
    explicit RoomClient(Network& network) : network_(network) {}
    ~RoomClient();
    RoomClient(const RoomClient&) = delete;
    RoomClient& operator=(const RoomClient&) = delete;

    // Called when the server has accepted the client, also after Reconnect.
    std::function<void()> OnConnected;
    // Called when the connection has ended, or if connecting has failed. IsConnected is still true in this
    // callback.
    std::function<void(std::string_view reason)> OnDisconnected;
    // Called if a room could not be created or joined, or if the server speaks another version of this
    // protocol.
    std::function<void(RoomError error)> OnRequestFailed;

    // Begins to connect; `connected` becomes OnConnected. False if the attempt cannot begin, or if the client
    // is connected already.
    bool Connect(const ConnectSettings& settings, std::string nickname, std::function<void()> connected);
    // Connects again as the last Connect did, with a new token if one is given. Each login makes a new token.
    bool Reconnect(std::string token);
    bool Reconnect();
    void Disconnect();
    // True from the beginning of an attempt to the end of the connection.
    bool IsConnected() const noexcept { return link_ != nullptr; }
    void Service();

    // CreateRoom and JoinRoom return whether the request was sent: false without a connection, and inside a
    // room. JoinRoom waits up to ten seconds for a room that does not exist yet. The same client may create
    // it meanwhile.
    bool CreateRoom(const std::string& name, const RoomOptions& options = {});
    // With `looksOn`, the client only watches: it does not count as a player, and controls nobody in the
    // match.
    bool JoinRoom(const std::string& name, bool looksOn = false);
    bool LeaveRoom();

    // Null outside a room.
    const RoomState* CurrentRoom() const noexcept { return room_.get(); }
    // Sets a value that all members of the room share. If several members set it, the last write counts.
    // False outside a room.
    bool SetProperty(const std::string& key, const Property& value);
    // Returns the transport for StartParameters::NetworkClient. Each run needs a new one. Destroying it
    // leaves the match, but not the room.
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
    // Expires when a callback has destroyed the client.
    std::shared_ptr<bool> isAlive_ = std::make_shared<bool>(true);
};

}  // namespace Varnis::Rooms
