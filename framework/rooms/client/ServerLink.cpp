#include "framework/rooms/client/ServerLink.h"

#include <algorithm>
#include <utility>

#include "framework/rooms/client/MatchTransport.h"

namespace Varnis::Rooms {

namespace {

constexpr std::chrono::seconds kBetweenSignsOfLife{2};
// If the process was stopped for longer than this, it could not hear the server.
constexpr std::chrono::seconds kLongestFrame{1};

}  // namespace

void ServerLink::Receive() {
    if (!IsOpen()) return;
    isReceiving_ = true;
    line_->Poll(*this);
    isReceiving_ = false;
    if (!IsOpen()) line_.reset();
}

void ServerLink::Watch() {
    if (!IsOpen()) return;
    const std::chrono::nanoseconds now = network_.Now(), frame = now - std::exchange(lastLook_, now);
    if (frame > kLongestFrame) lastWord_ = std::min(now, lastWord_ + frame);
    if (now - lastSent_ >= kBetweenSignsOfLife) Send(ToServer::Alive, Nothing());
    if (now - lastWord_ >= Patience) Close("the server is silent");
}

void ServerLink::Close(std::string_view reason) {
    if (!IsOpen()) return;
    line_->Close();
    OnLost(reason);
    if (!isReceiving_) line_.reset();
}

void ServerLink::OnMessage(std::span<const std::uint8_t> message) {
    lastWord_ = network_.Now();
    if (message.empty() || !IsOpen()) return;
    const auto kind = static_cast<ToClient>(message.front());
    if (kind < ToClient::MatchStarted)
        Inbox.emplace_back(message.begin(), message.end());
    else if (Match)
        Match->OnMessage(kind, message.subspan(1));
}

void ServerLink::OnDatagram(std::span<const std::uint8_t> datagram) {
    lastWord_ = network_.Now();
    if (Match && IsOpen()) Match->OnDatagram(datagram);
}

void ServerLink::OnLost(std::string_view reason) {
    if (!IsOpen()) return;
    reason_ = reason.empty() ? "the connection has ended" : reason;
    if (Match) Match->End(reason_);
}

}  // namespace Varnis::Rooms
