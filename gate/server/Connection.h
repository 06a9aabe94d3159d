#pragma once

#include <asio/awaitable.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/steady_timer.hpp>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "framework/core/log/Logger.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"

namespace Gate::Server {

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
class Connection : public std::enable_shared_from_this<Connection> {
public:
    Connection(asio::ip::tcp::socket socket, const Ref<const Varnis::IO::IExternalizableFactory>& codec,
               const Ref<Varnis::Log::Logger>& log, const Faults& faults);

    // The client's first package; a second one of its kind ends the connection. It gets the token for the
    // acknowledgement, at once or later, by Acknowledge.
    std::function<void(const Ref<Object>& user)> OnHandshake;
    // Every message. They are dropped as long as there is nobody for them.
    std::function<void(Wire::RecvMessage& message)> OnMessage;
    std::function<void()> OnClosed;

    // Reads until the connection ends. Faulty bytes end it, too, and ten seconds without a handshake.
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

private:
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
    asio::steady_timer handshakeLimit_;
    std::deque<std::vector<std::uint8_t>> unsent_;
    std::size_t unsentBytes_ = 0;  // with what the packages take besides
    bool isWriting_ = false;
    bool isKicked_ = false;
};

}  // namespace Gate::Server
