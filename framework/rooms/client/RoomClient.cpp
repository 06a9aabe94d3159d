#include "framework/rooms/client/RoomClient.h"

#include <charconv>

#include "framework/rooms/client/MatchTransport.h"
#include "framework/rooms/sockets/SocketNetwork.h"

namespace Varnis::Rooms {

using Lockstep::BitStream;

namespace {

// Returns 0 if the text is no port.
std::uint16_t ToPort(std::string_view text) {
    std::uint16_t port = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), port);
    return error == std::errc() && end == text.data() + text.size() ? port : 0;
}

// Calls a copy of the callback, since it may replace itself or destroy its client.
template <class Callback, class... Arguments>
void Call(Callback callback, Arguments&&... arguments) {
    if (callback) callback(std::forward<Arguments>(arguments)...);
}

}  // namespace

std::string ConnectSettings::ToString() const {
    return "application " + ApplicationId + ", server " + Server + ", region " + FixedRegion + ", protocol " +
           std::to_string(Protocol);
}

RoomClient::RoomClient() : RoomClient(SocketNetwork::Instance()) {}

RoomClient::~RoomClient() {
    if (link_) link_->Close("the client has gone");
}

bool RoomClient::Connect(const ConnectSettings& settings, std::string nickname,
                         std::function<void()> connected) {
    if (IsConnected()) return false;
    settings_ = settings;
    nickname_ = std::move(nickname);
    OnConnected = std::move(connected);
    return Reconnect();
}

bool RoomClient::Reconnect(std::string token) {
    if (IsConnected()) return false;
    settings_.Token = std::move(token);
    return Reconnect();
}

bool RoomClient::Reconnect() {
    if (IsConnected()) return false;
    const std::size_t colon = settings_.Server.rfind(':');
    const std::string host = settings_.Server.substr(0, colon);
    const std::uint16_t port =
        ToPort(colon == std::string::npos ? settings_.ApplicationId
                                          : std::string_view(settings_.Server).substr(colon + 1));
    if (host.empty() || port == 0) return false;
    std::unique_ptr<ClientLine> line = network_.Open(host, port);
    if (!line) return false;
    hasArrived_ = false;
    link_ = std::make_shared<ServerLink>(network_, std::move(line));
    link_->Send(ToServer::Hello, Hello{WireVersion, nickname_, settings_.Token});
    return true;
}

void RoomClient::Disconnect() {
    if (!link_) return;
    room_.reset();
    link_->Close("the client has disconnected");
}

void RoomClient::Service() {
    if (!link_) return;
    const std::weak_ptr<bool> alive = isAlive_;
    const std::shared_ptr<ServerLink> link = link_;
    link->Receive();
    // Messages that arrived before the end of the connection still count.
    while (!link->Inbox.empty()) {
        const std::vector<std::uint8_t> message = std::move(link->Inbox.front());
        link->Inbox.pop_front();
        Handle(message);
        if (alive.expired()) return;
    }
    if (link->Match) link->Match->Acknowledge();
    link->Watch();
    if (link->IsOpen()) return;
    room_.reset();
    Call(OnDisconnected, link->LostReason());
    if (!alive.expired()) link_.reset();
}

void RoomClient::Handle(std::span<const std::uint8_t> message) {
    const auto kind = static_cast<ToClient>(message.front());
    RoomFailure failure;
    try {
        BitStream stream(message.subspan(1));
        switch (kind) {
            case ToClient::Welcome:
                hasArrived_ = true;
                break;
            case ToClient::EnteredRoom:
                room_ = std::make_unique<RoomState>(ReadContent<RoomState>(stream));
                break;
            case ToClient::RequestFailed:
                failure = ReadContent<RoomFailure>(stream);
                break;
            case ToClient::PlayerCount:
                if (room_) room_->PlayerCount = ReadContent<PlayerCount>(stream).Count;
                break;
            case ToClient::SetProperty: {
                auto change = ReadContent<PropertyChange>(stream);
                if (room_) room_->Properties.insert_or_assign(std::move(change.Key), std::move(change.Value));
                break;
            }
            default:
                break;
        }
    } catch (const std::exception&) {
        return link_->Close("the server sent what cannot be read");
    }
    if (kind == ToClient::Welcome) Call(OnConnected);
    if (kind == ToClient::RequestFailed) Call(OnRequestFailed, static_cast<RoomError>(failure.Error));
}

bool RoomClient::CreateRoom(const std::string& name, const RoomOptions& options) {
    if (!CanEnterRoom()) return false;
    link_->Send(ToServer::CreateRoom,
                RoomRequest{name, false, static_cast<std::uint8_t>(options.MaxPlayers), options.Properties});
    return true;
}

bool RoomClient::JoinRoom(const std::string& name, bool looksOn) {
    if (!CanEnterRoom()) return false;
    link_->Send(ToServer::JoinRoom, RoomRequest{name, looksOn, 0, {}});
    return true;
}

bool RoomClient::LeaveRoom() {
    if (!room_ || !link_->IsOpen()) return false;
    room_.reset();
    link_->Send(ToServer::LeaveRoom, Nothing());
    if (link_->Match) link_->Match->End("the room was left");
    return true;
}

bool RoomClient::SetProperty(const std::string& key, const Property& value) {
    if (!room_ || !link_->IsOpen()) return false;
    room_->Properties[key] = value;
    link_->Send(ToServer::SetProperty, PropertyChange{key, value});
    return true;
}

std::shared_ptr<Lockstep::Transport> RoomClient::Match() const {
    return std::make_shared<MatchTransport>(link_);
}

}  // namespace Varnis::Rooms
