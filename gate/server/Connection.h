#pragma once

#include <algorithm>
#include <asio/awaitable.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/log/Logger.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"
#include "gate/server/Budget.h"

namespace Gate::Server {

// A household has one address of the old kind, and as many as it likes of the new one.
std::string NetworkOf(const asio::ip::address& address);

using Varnis::Object;
using Varnis::Ref;
namespace Wire = Varnis::Wire;

// What the servers do wrong, because somebody wants to see what clients make of it.
struct Faults {
    bool NoHeartbeats = false;       // does not answer those of clients
    bool NoAnswers = false;          // neither to requests nor to those who want to enter
    std::int32_t AnswerDelayMS = 0;  // before every answer
};

// The server's end of a client's connection. Everything happens on the thread of its socket. The callbacks
// are set before Serve, and do not hold the connection.
//
// Nobody is punished for asking much: he is read more slowly, and what he has sent waits on his side. The
// same holds for who does not read what he is told.
class Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(asio::ip::tcp::socket socket, const Ref<const Varnis::IO::IExternalizableFactory>& codec,
               const Ref<Varnis::Log::Logger>& log, const Faults& faults,
               std::chrono::milliseconds silence = kSilence);

    // Whoever has said nothing whole for three times as long is cut. Honest clients do so every few seconds.
    static constexpr std::chrono::seconds kSilence{10};

    // The client's first package; a second one of its kind ends the connection. It gets the token for the
    // acknowledgement, at once or later, by Acknowledge.
    std::function<void(const Ref<Object>& user)> OnHandshake;
    // Every message. They are dropped as long as there is nobody for them.
    std::function<void(Wire::RecvMessage& message)> OnMessage;
    std::function<void()> OnClosed;

    // Reads until the connection ends. Faulty bytes end it, too, and so does silence.
    asio::awaitable<void> Serve();
    // The client has not introduced itself.
    bool IsStranger() const { return OnHandshake != nullptr; }

    void Acknowledge(const Ref<Object>& token);
    void Respond(std::uint32_t sendID, const Ref<Object>& response);
    void Push(const Ref<Object>& notify) { Send(Wire::MessageType::MSG_NOTIFY, 0, notify); }
    void Request(std::uint32_t sendID, const Ref<Object>& request) {
        Send(Wire::MessageType::MSG_RPC_REQUEST_S2C, sendID, request);
    }

    // Tells the client why, and closes the connection behind that.
    void Kick(std::string_view reason);
    // At once.
    void Close();
    // Handles nothing more of the client before that.
    void PauseUntil(Budget::Clock::time_point moment) { pausedUntil_ = std::max(pausedUntil_, moment); }
    // The client may send long packages: he has a player.
    void Trust() { isTrusted_ = true; }
    // Unspecified when it has ended.
    asio::ip::address Address() const;
    // Where the client has found this machine; the same.
    asio::ip::tcp::endpoint Place() const;

private:
    // False when the connection has ended.
    bool TakeArrived();
    bool IsPaused() const;
    void CheckSilence();
    void Handle(Wire::RecvMessage& package);
    // An answer comes when and if the faults want it.
    void Answer(std::function<void()> send);
    void Send(Wire::MessageType type, std::uint32_t sendID, const Ref<Object>& message);
    void Send(const Wire::SystemMessage& message);
    void Write();
    asio::awaitable<void> WriteAll();

    asio::ip::tcp::socket socket_;
    const Ref<Varnis::Log::Logger> log_;
    const Faults& faults_;
    Wire::RecvMessage received_;
    Wire::SendMessage sending_;
    const std::chrono::milliseconds silence_;
    asio::steady_timer check_;
    int silentChecks_ = 0;
    Budget packages_;
    Budget::Clock::time_point pausedUntil_{};
    asio::steady_timer pause_;
    std::vector<std::uint8_t> unsent_;  // behind what is being written
    std::size_t unsentBytes_ = 0;       // with that
    bool isWriting_ = false;
    bool isTrusted_ = false;
    bool isKicked_ = false;
};

}  // namespace Gate::Server
