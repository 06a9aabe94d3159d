#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <unordered_map>
#include <utility>

#include "framework/io/messages/Messages.schema.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "gate/server/Lobby.h"
#include "gate/server/PlayerSession.h"

namespace Gate::Server {

// The code of an answer that grants what was asked for.
inline constexpr std::int32_t OK = Varnis::Protocol::Response::CODE_OK;

// Knows which function answers which request. Each file of services/ is a service of the lobby, and the build
// finds it: services/Signs.cpp has the function AddSigns, which adds what the service answers.
//
//     std::int32_t ChangeSign(Player& player, const ClientUpdateSignRequest& request,
//                             ClientUpdateSignResponse&) {
//         if (request.name.IsNullOrEmpty()) return KavraResponse::CODE_ERROR_NEW_SIGN;
//         player.Role->role_sign = request.name;
//         player.PushRole({RoleChangeField::Sign});
//         return OK;
//     }
//
//     void AddSigns(Services& services) {
//         services.Handle(ChangeSign);
//         services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { … });
//     }
//
// A handler returns the code of its answer, or nothing if that answer has none. `player` is the role that has
// sent the request, and is in the game; handlers that take a PlayerSession serve clients without a role, too.
// A message tells what the player wants; what he has and who he is, the server knows by itself. When a
// handler throws, the answer is 500. What a handler pushes arrives before its answer. Everything happens on
// the server's thread.
class Services {
public:
    using Before = std::function<void(std::function<void()> goOn)>;

    struct Handler {
        // Returns null for messages that want no answer.
        std::function<Ref<Object>(PlayerSession& session, const Ref<Object>& request)> Answer;
        // An answer of the same type, with this code and nothing else.
        std::function<Ref<Object>(std::int32_t code)> Refuse;
        // The answer is sent when all changes are on the disk.
        bool IsForGood;
        // Null for requests that can be answered at once.
        Before WaitFor = nullptr;
    };

    Services(Ref<const Varnis::IO::IExternalizableFactory> codec, Server::Lobby& lobby)
        : Lobby(lobby), codec_(std::move(codec)) {}

    Server::Lobby& Lobby;

    template <class Function>
    void Handle(Function answer) {
        Add(std::function(std::move(answer)), false);
    }
    // For money: the answer is only sent when all changes are on the disk, so that they outlive the server.
    template <class Function>
    void HandleForGood(Function answer) {
        Add(std::function(std::move(answer)), true);
    }

    // For requests that depend on something the server may not have heard yet. `before` is called first, and
    // calls `goOn` when the request can be answered. Later messages of the same client wait as well.
    template <class Function>
    void HandleAfter(Before before, Function answer) {
        Add(std::function(std::move(answer)), false, std::move(before));
    }

    // For notifies, which get no answer. `heard` takes a Player& and a const Ref<NTF>&, which it may keep.
    // Notifies of clients without a role in the game are dropped.
    template <class Function>
    void Hear(Function heard) {
        AddListener(std::function(std::move(heard)));
    }

    // Null when no service handles such messages.
    const Handler* Find(std::int32_t route) const {
        const auto found = handlers_.find(route);
        return found == handlers_.end() ? nullptr : &found->second;
    }

private:
    // Fills `response`. It is only called with a request and a response of the types that it was added with.
    using Fill = std::function<void(PlayerSession& session, const Object& request, Object& response)>;

    template <class Code, class Who, class REQ, class RSP>
    void Add(std::function<Code(Who&, const REQ&, RSP&)> answer, bool isForGood, Before before = nullptr) {
        constexpr bool needsPlayer = std::same_as<Who, Player>;
        const auto fill = [answer = std::move(answer)](PlayerSession& session, const Object& request,
                                                       Object& response) {
            const auto call = [&](auto& who) {
                auto& filled = static_cast<RSP&>(response);
                if constexpr (std::is_void_v<Code>)
                    answer(who, static_cast<const REQ&>(request), filled);
                else
                    filled.s2c_code = answer(who, static_cast<const REQ&>(request), filled);
            };
            if constexpr (needsPlayer)
                call(*session.InGame());
            else
                call(session);
        };
        AddAny(Varnis::TypeOf<REQ>(), Varnis::TypeOf<RSP>(), needsPlayer, fill, isForGood, std::move(before));
    }
    // What Add does for all types of requests, compiled once.
    void AddAny(const Varnis::TypeInfo& asked, const Varnis::TypeInfo& answered, bool needsPlayer, Fill fill,
                bool isForGood, Before before);

    template <class NTF>
    void AddListener(std::function<void(Player&, const Ref<NTF>&)> heard) {
        handlers_[codec_->GetTypeID(Varnis::TypeOf<NTF>())] = {
            [heard = std::move(heard)](PlayerSession& session, const Ref<Object>& notify) -> Ref<Object> {
                if (session.InGame() != nullptr) heard(*session.InGame(), notify.Cast<NTF>());
                return nullptr;
            },
            [](std::int32_t) { return Ref<Object>(); }, false, nullptr};
    }

    const Ref<const Varnis::IO::IExternalizableFactory> codec_;
    std::unordered_map<std::int32_t, Handler> handlers_;
};

// The way into the game, which every server has.
void AddLogins(Services& services);
// Adds all of services/. The build makes this function.
void AddAllServices(Services& services);

}  // namespace Gate::Server
