#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <unordered_map>
#include <utility>

#include "framework/io/stream/IExternalizableFactory.h"
#include "gate/server/PlayerSession.h"

namespace Gate::Server {

// Who answers which request of a player in the game. To add a service of the lobby, write its handlers in a
// file of services/, and name its function in AddAllServices:
//
//     void AddMailServices(Services& services) {
//         services.Handle<QueryMailRequest>([](PlayerSession& player, const Ref<QueryMailRequest>& request) {
//             auto response = MakeRef<QueryMailResponse>();
//             …
//             return response;
//         });
//     }
//
// Null is no answer, for those who answer later by player.Respond. Everything happens on the server's thread.
class Services {
public:
    using Handler = std::function<Ref<Object>(PlayerSession& player, const Ref<Object>& request)>;

    explicit Services(Ref<const Varnis::IO::IExternalizableFactory> codec) : codec_(std::move(codec)) {}

    template <class REQ, class Answer>
    void Handle(Answer answer) {
        handlers_[codec_->GetTypeID(Varnis::TypeOf<REQ>())] =
            [answer = std::move(answer)](PlayerSession& player, const Ref<Object>& request) -> Ref<Object> {
            return answer(player, request.Cast<REQ>());
        };
    }

    // Null when nobody answers such messages.
    const Handler* Find(std::int32_t route) const {
        const auto found = handlers_.find(route);
        return found == handlers_.end() ? nullptr : &found->second;
    }

private:
    const Ref<const Varnis::IO::IExternalizableFactory> codec_;
    std::unordered_map<std::int32_t, Handler> handlers_;
};

void AddAllServices(Services& services);

}  // namespace Gate::Server
