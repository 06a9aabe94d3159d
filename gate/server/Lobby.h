#pragma once

#include <asio/io_context.hpp>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/util/Random.h"
#include "framework/io/LanguageManager.h"
#include "gate/server/LogFailure.h"
#include "gate/server/Players.h"
#include "gate/server/ServerClock.h"
#include "tables/sheets/GameDataManager.h"
#include "tables/sheets/UnkindWords.h"

namespace Gate::Server {

// Who hears of one kind of news. Those who raise them are in the middle of something, as a purchase that is
// paid already. So a listener that fails is logged, and harms neither them nor the other listeners. Only news
// that say MustSucceed fail with it: questions, and what has to be done before something else may happen.
template <class News>
class Listeners : public Varnis::Event<Player&, const News&> {
public:
    void operator()(Player& player, const News& news) const {
        if constexpr (requires { News::MustSucceed; })
            Varnis::Event<Player&, const News&>::operator()(player, news);
        else
            this->CallEach(LogFailure, player, news);
    }
};

// What the services of a running server share. Everything happens on its thread.
class Lobby {
public:
    struct Settings {
        // Read by this server's own services, and changed by nobody. Without them players only log in.
        std::shared_ptr<const Kavra::Data::GameDataManager> Tables;
        // For letters, by their language as in "zh_cn". Without them, these are keys.
        Varnis::HashMap<Text, Ref<Varnis::LanguageManager>> Texts;
        // In UTC. The clock stands there, and only Advance moves it.
        DateTime StandsAt;
    };

    Lobby(Server::Players& players, asio::io_context& context, Settings settings);
    ~Lobby();
    Lobby(const Lobby&) = delete;
    Lobby& operator=(const Lobby&) = delete;

    Server::Players& Players;
    ServerClock Clock;
    Varnis::Random Random;
    // In what players call themselves, and write for all to see.
    const Kavra::Data::UnkindWords UnkindWords;

    // InvalidOperationException for a server without.
    const Kavra::Data::GameDataManager& Tables() const;
    bool HasTables() const noexcept { return settings_.Tables != nullptr; }
    // In the language in which he played last.
    Text Lang(const Player& reader, const Text& key) const;
    bool Speaks(const Text& language) const {
        return !language.IsNull() && settings_.Texts.ContainsKey(language);
    }

    // From any thread: does it on the server's, behind all that was there before.
    void Post(std::function<void()> action);

    // Who hears of such news, and who raises them:
    //
    //     lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { Greet(player); });
    //     lobby.On<FlagChanged>()(player, FlagChanged{"fCount_bought", 1});
    template <class News>
    Listeners<News>& On() {
        return Get<Listeners<News>>();
    }

    // What a service remembers until the server ends, as teams and rooms; one of each type, made the first
    // time.
    template <class T>
    T& Get() {
        std::shared_ptr<void>& state = states_[typeid(T)];
        if (state == nullptr) {
            std::shared_ptr<T> made;
            if constexpr (std::is_constructible_v<T, Lobby&>)
                made = std::make_shared<T>(*this);
            else
                made = std::make_shared<T>();
            states_[typeid(T)] = made;
            return *made;
        }
        return *static_cast<T*>(state.get());
    }

private:
    void WaitForTheNextDay();

    asio::io_context& context_;
    const Settings settings_;
    std::unordered_map<std::type_index, std::shared_ptr<void>> states_;
};

}  // namespace Gate::Server
