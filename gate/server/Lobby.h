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

// The listeners to one kind of news. News is raised in the middle of other work, such as a purchase that is
// already paid. So an error in a listener is logged, and disturbs neither the caller nor the other listeners.
// It only reaches the caller for news with a member MustSucceed: for questions, and for what has to be done
// before something else may happen.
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

// What the services of a running server share. Everything happens on the server's thread.
class Lobby {
public:
    struct Settings {
        // The design tables, which nobody changes. Without them players can log in, but there are no
        // services.
        std::shared_ptr<const Kavra::Data::GameDataManager> Tables;
        // Texts of letters, by their language as in "zh_cn". For other languages, letters show the keys of
        // the texts.
        Varnis::HashMap<Text, Ref<Varnis::LanguageManager>> Texts;
        // In UTC. If it is set, the clock stands there, and only Advance moves it.
        DateTime StandsAt;
    };

    Lobby(Server::Players& players, asio::io_context& context, Settings settings);
    ~Lobby();
    Lobby(const Lobby&) = delete;
    Lobby& operator=(const Lobby&) = delete;

    Server::Players& Players;
    ServerClock Clock;
    Varnis::Random Random;
    // Words that must not appear in names and in what players write for all to see.
    const Kavra::Data::UnkindWords UnkindWords;

    // Whether the last run had got to a day far ahead of this machine's clock, from which this one does not
    // go on. Then whatever is kept with a later date is to be dated to now, so that today does not begin
    // anew, and the next days do; see DateToNow.
    bool WasAhead() const noexcept { return wasAhead_; }

    // InvalidOperationException for a server without tables.
    const Kavra::Data::GameDataManager& Tables() const;
    bool HasTables() const noexcept { return settings_.Tables != nullptr; }
    // The text of this key in the language in which the reader has last logged in.
    Text Lang(const Player& reader, const Text& key) const;
    bool Speaks(const Text& language) const {
        return !language.IsNull() && settings_.Texts.ContainsKey(language);
    }

    // Runs the action on the server's thread, after everything that waits there already. From any thread.
    void Post(std::function<void()> action);

    // The listeners to this kind of news. Services add their own, or call it to raise the news:
    //
    //     lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { Greet(player); });
    //     lobby.On<FlagChanged>()(player, FlagChanged{"fCount_bought", 1});
    template <class News>
    Listeners<News>& On() {
        return Get<Listeners<News>>();
    }

    // What a service remembers until the server ends, as teams and rooms. There is one object of each type,
    // made by the first call.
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
    // Time never runs back by itself. Only a start can end what a wrong clock has done to it.
    void BeginTime();
    void WaitForTheNextDay();

    asio::io_context& context_;
    const Settings settings_;
    bool wasAhead_ = false;
    std::unordered_map<std::type_index, std::shared_ptr<void>> states_;
};

}  // namespace Gate::Server
