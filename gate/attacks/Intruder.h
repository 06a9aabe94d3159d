#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/base/Text.h"
#include "framework/net/TcpClient.h"
#include "framework/net/wire/RecvMessage.h"
#include "framework/net/wire/SendMessage.h"
#include "gate/attacks/Target.h"

namespace Gate::Attacks {

using Varnis::Object;
using Varnis::Ref;
using Varnis::Text;

// A connection to a gate or a game server that keeps to no rule of honest clients. Waiting raises an error
// when nothing comes for some seconds, or when the server ends the connection. One thread may receive while
// another one sends.
class Intruder {
public:
    Intruder(const Target& target, std::uint16_t port);
    // Resets the connection. One that is closed properly keeps its port in use for a while, and after
    // thousands of them this machine would have no port left.
    ~Intruder();
    Intruder(const Intruder&) = delete;
    Intruder& operator=(const Intruder&) = delete;

    // Sends the handshake, and returns the server's answer to it.
    template <class Answer>
    Ref<Answer> Greet(const Ref<Object>& user) {
        return Handshake(user).template Cast<Answer>();
    }
    // Sends any bytes, which need not be a message.
    void Write(std::span<const std::uint8_t> bytes) { client_.Write(bytes); }
    // Sends a request without waiting for its answer.
    void Say(const Ref<Object>& request);
    // Waits for the next message of this type, and drops all others before it.
    template <class Message>
    Ref<Message> Hear() {
        while (true)
            if (const auto message = Next().template As<Message>()) return message;
    }
    template <class Answer>
    Ref<Answer> Ask(const Ref<Object>& request) {
        Say(request);
        return Hear<Answer>();
    }
    // Waits for the next message of any type.
    Ref<Object> Next();
    // Also ends the waits of other threads.
    void Close() { client_.Close(); }

private:
    Ref<Object> Handshake(const Ref<Object>& user);
    Varnis::Wire::RecvMessage& Receive();

    Varnis::Net::TcpClient client_;
    Varnis::Wire::SendMessage sending_;
    Varnis::Wire::RecvMessage receiving_;
    std::uint32_t lastId_ = 0;
    std::vector<std::uint8_t> received_;
    std::span<const std::uint8_t> unread_;
};

// An intruder with an account, whose role of the same name is in the game.
class Member : public Intruder {
public:
    Member(const Target& target, const std::string& name);

    const Text& RoleId() const noexcept { return roleId_; }
    // The player's id in matches.
    std::int32_t Number() const noexcept { return number_; }
    // Proves the player's identity to the server of the battle rooms.
    const Text& Token() const noexcept { return token_; }

private:
    struct Entry {
        std::uint16_t Port = 0;
        Text Account;
        Text Token;
    };
    static Entry PassGate(const Target& target, const std::string& name);
    Member(const Target& target, const std::string& name, const Entry& entry);

    Text token_;
    Text roleId_;
    std::int32_t number_ = 0;
};

}  // namespace Gate::Attacks
