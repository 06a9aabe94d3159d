#pragma once

#include <algorithm>
#include <asio/awaitable.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"
#include "gate/server/Budget.h"
#include "gate/server/Complaints.h"

namespace Gate::Server {

using Varnis::Object;
using Varnis::Ref;
namespace Wire = Varnis::Wire;

// What the servers do wrong, so that tests see how clients deal with it.
struct Faults {
    bool NoHeartbeats = false;       // heartbeats of clients get no answer
    bool NoAnswers = false;          // neither requests nor logins get an answer
    std::int32_t AnswerDelayMS = 0;  // before every answer
};

// The server's end of a client's connection. Everything happens on the thread of its socket. The callbacks
// are set before Serve, and must not own the connection.
//
// A client that sends much is not punished but read more slowly, so that its messages wait on its own side.
// The same happens to a client that does not read what it is sent.
class Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(asio::ip::tcp::socket socket, const Ref<const Varnis::IO::IExternalizableFactory>& codec,
               Complaints& complaints, const Faults& faults, std::chrono::milliseconds silence = kSilence);

    // A client is cut when it has not introduced itself after this time, or has sent no whole package for
    // three times as long. Honest clients send one every few seconds.
    static constexpr std::chrono::seconds kSilence{10};

    // Called before each package is handled, and before OnClosed.
    std::function<void()> OnTurn;
    // Gets the client's first package; a second one of its kind ends the connection. The listener answers
    // by Acknowledge, at once or later.
    std::function<void(const Ref<Object>& user)> OnHandshake;
    // Gets every message. Messages that come while it is empty are dropped.
    std::function<void(Wire::RecvMessage& message)> OnMessage;
    std::function<void()> OnClosed;
    // The client's player is known, see Trust.
    std::function<void()> OnTrusted;

    // Reads until the connection ends. Invalid bytes and silence end it, too.
    asio::awaitable<void> Serve();
    // True until the client has introduced itself by a handshake.
    bool IsStranger() const { return OnHandshake != nullptr; }

    void Acknowledge(const Ref<Object>& token);
    void Respond(std::uint32_t sendID, const Ref<Object>& response);
    // `isAsked` tells that the client's own request has led to this, so that it counts like an answer.
    void Push(const Ref<Object>& notify, bool isAsked = false) {
        Send(Wire::MessageType::MSG_NOTIFY, 0, notify, isAsked);
    }
    void Request(std::uint32_t sendID, const Ref<Object>& request) {
        Send(Wire::MessageType::MSG_RPC_REQUEST_S2C, sendID, request, false);
    }

    // Tells the client the reason. What the client still sends is dropped, and the connection ends soon.
    void Kick(std::string_view reason);
    // Closes the connection at once; unsent messages are lost.
    void Close();
    // Handles no more messages of the client before this moment.
    void PauseUntil(Budget::Clock::time_point moment) { pausedUntil_ = std::max(pausedUntil_, moment); }
    // Counts all packages from now on for the client's account, whose connections share `packages`. It has to
    // outlive them. When the account has used too much, this connection waits as well.
    void CountFor(Budget& packages);
    // From now on the client may send long packages. For clients whose player is known.
    void Trust();
    // The client's address; unspecified when the connection has ended.
    asio::ip::address Address() const;
    // The address and port of this machine to which the client has connected; unspecified when the connection
    // has ended.
    asio::ip::tcp::endpoint Place() const;

private:
    // False when the connection has ended.
    bool TakeArrived();
    bool IsPaused() const;
    void CheckSilence();
    void Handle(Wire::RecvMessage& package);
    // Sends an answer as the faults want it: at once, later, or never.
    void Answer(std::function<void()> send);
    void Send(Wire::MessageType type, std::uint32_t sendID, const Ref<Object>& message, bool isAsked);
    void Send(const Wire::SystemMessage& message);
    void Write();
    asio::awaitable<void> WriteAll();

    asio::ip::tcp::socket socket_;
    Complaints& complaints_;
    const Faults& faults_;
    std::optional<Wire::RecvMessage> received_;  // empty after a kick
    Wire::SendMessage sending_;
    const std::chrono::milliseconds silence_;
    asio::steady_timer check_;
    int silentChecks_ = 0;
    Budget packagesOfStranger_;
    Budget* packages_ = &packagesOfStranger_;
    Budget::Clock::time_point pausedUntil_{};
    asio::steady_timer pause_;
    std::vector<std::uint8_t> unsent_;  // not handed to the socket yet
    std::size_t unsentBytes_ = 0;       // with those that are being written
    bool isWriting_ = false;
    bool isTrusted_ = false;
    bool isKicked_ = false;
    bool hasGone_ = false;  // nothing more can be sent
};

}  // namespace Gate::Server
