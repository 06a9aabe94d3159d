#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "app/core/Singleton.h"
#include "client/modules/KavraClient.h"

namespace Quen {

// The client that the game has now: null before the start, and between a log-out and the next client.
class CurrentClient : public Singleton<CurrentClient> {
public:
    using Client = Kavra::Client::KavraClient;

    const Varnis::Ref<Client>& Get() const noexcept { return client_; }
    // Raises Begins, unless `client` is null.
    void Set(Varnis::Ref<Client> client);

    Varnis::Event<Client&> Begins;

private:
    Varnis::Ref<Client> client_;
};

// The way to listen to the client and its modules. Each log-out ends the client with all of its listeners;
// this class subscribes them to the next client. The class that listens has it as a member, and hears nothing
// more once that is destroyed:
//
//     class CoinBar : public Varnis::ListenerOwner {
//     public:
//         CoinBar() {
//             client_.Register<&CoinBar::OnDressUp>(EventConstants::OnDressUp, this);
//             client_.Register<&CoinBar::OnItems>(ClientEvents::Items, this);
//             client_.Follow([this](KavraClient&) { ShowNothing(); });
//         }
//
//     private:
//         void OnDressUp();
//         void OnItems(const Ref<ItemChangeShowNotify>& notify);
//         void ShowNothing();
//
//         ClientFollower client_;
//     };
class ClientFollower {
public:
    using Client = CurrentClient::Client;

    ClientFollower() = default;
    ClientFollower(const ClientFollower&) = delete;
    ClientFollower& operator=(const ClientFollower&) = delete;

    // Calls `begin` with the present client, if there is one, and with each later one before it connects.
    void Follow(std::function<void(Client&)> begin);

    // Listens to an event of the client, by its number. The method takes the event's argument or none, and
    // may return a task.
    template <auto Method, class Owner>
    void Register(std::int32_t eventId, Owner* owner) {
        Follow([this, eventId, owner](Client& client) {
            client.Register(eventId, Handle::ListenerOf<Method>(owner).OwnedBy(*life_));
        });
    }
    // Listens to an Event or EventHandle that `where` finds in the client, see ClientEvents.h.
    template <auto Method, class Owner, std::invocable<Client&> Where>
    void Register(Where where, Owner* owner) {
        Follow([this, where = std::move(where), owner](Client& client) {
            auto& event = where(client);
            event.Add(ListenerFor<Method>(event, owner).OwnedBy(*life_));
        });
    }

    // The same for functions.
    template <class Call>
    void Register(std::int32_t eventId, Call call) {
        Follow([this, eventId, call = std::move(call)](Client& client) {
            client.Register(eventId, ListenerFor(Handle(), call).OwnedBy(*life_));
        });
    }
    template <std::invocable<Client&> Where, class Call>
    void Register(Where where, Call call) {
        Follow([this, where = std::move(where), call = std::move(call)](Client& client) {
            auto& event = where(client);
            event.Add(ListenerFor(event, call).OwnedBy(*life_));
        });
    }

    // Ends all subscriptions. New ones can follow.
    void Stop();

private:
    struct Life : Varnis::ListenerOwner {};
    using Handle = Kavra::Client::Modules::EventModule::Handle;

    template <auto Method, class Owner, class... Args>
    static auto ListenerFor(const Varnis::Event<Args...>&, Owner* owner) {
        return Varnis::Listener<Args...>::template Of<Method>(owner);
    }
    template <auto Method, class Owner, class T>
    static auto ListenerFor(const Kavra::Client::EventHandle<T>&, Owner* owner) {
        return Kavra::Client::EventHandle<T>::template ListenerOf<Method>(owner);
    }

    template <class Call, class... Args>
    static auto ListenerFor(const Varnis::Event<Args...>&, const Call& call) {
        return Varnis::Listener<Args...>(call);
    }
    template <class Call, class T>
    static auto ListenerFor(const Kavra::Client::EventHandle<T>&, const Call& call) {
        return std::conditional_t<std::invocable<const Call&, const T&>, Kavra::Client::EventHandle1<T>,
                                  Kavra::Client::EventHandle0>(call);
    }

    // Owns the listeners in the client: they hear nothing more once it is destroyed.
    std::unique_ptr<Life> life_ = std::make_unique<Life>();
    std::vector<Varnis::Subscription> followed_;
};

}  // namespace Quen
