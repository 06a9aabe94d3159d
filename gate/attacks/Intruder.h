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

// A connection to a gate or a game server, for somebody who keeps to no rule. What he waits for raises an
// error when it does not come within some seconds, or when he is thrown out. One thread may hear while
// another one speaks.
class Intruder {
public:
    Intruder(const Target& target, std::uint16_t port);
    // Without a trace: thousands of ended connections would use up the ports of this machine.
    ~Intruder();
    Intruder(const Intruder&) = delete;
    Intruder& operator=(const Intruder&) = delete;

    // Introduces himself, and gives what the server says to that.
    template <class Answer>
    Ref<Answer> Greet(const Ref<Object>& user) {
        return Handshake(user).template Cast<Answer>();
    }
    // Bytes of any kind.
    void Write(std::span<const std::uint8_t> bytes) { client_.Write(bytes); }
    // A request, whose answer he need not hear.
    void Say(const Ref<Object>& request);
    // The next message of that type; all others before it are lost.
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
    // The next message, whatever it is.
    Ref<Object> Next();
    // Ends the waits of other threads, too.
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
    // By which matches know him.
    std::int32_t Number() const noexcept { return number_; }
    // Proves to the server of the rooms who he is.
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
